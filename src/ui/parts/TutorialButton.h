#pragma once

#include "core/MessageBus.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"
#include "tasks/tutorial/ITutorialManager.h"

namespace Engine {
class PropertyTween;
}

namespace Verantis::Pavilo {

// Names a control for the tutorial: <MenuButton view="TutorialButton" tutorial="shop" …/> The control does its work all
// the same.
class TutorialButton : public View, public IPointerReceiver {
public:
    std::string Id;
    std::string SubId;         // For those that are many of a kind: "animal" for the card of an animal.
    void Animate(bool value);  // For attention.
    Vector3 Middle() const;
    bool IsInView() const;  // Not on another page.
    bool AwaitsTouch() const;
    // The one in there, if there is one.
    static void Name(const SceneObject& around, const std::string& subId);
    static void MarkInUse(const SceneObject& around, bool value);

    void Bind(Bindings& bind) override;
    void OnClick(const PointerState& pointer) override;
    void PublishDelayed();  // Tells of a click at the end of the frame, when all that it did has happened.

private:
    void Publish();
    Ref<PropertyTween> pulse;
    bool inUse = false;  // The player has touched it already.
};

// Marks a part of the interface in which only the buttons of a tutorial's current step may be used.
class TutorialProvider : public View {
public:
    TutorialType Type{};
    void Bind(Bindings& bind) override;
};

// A control in there that may always be used.
class TutorialAlwaysActiveButton : public View {};

// What calls for attention in there: it is away while the tutorial does, unless that is about it.
class ExcludeFromTutorial : public View {};

}  // namespace Verantis::Pavilo
