#pragma once

#include <vector>

#include "tasks/tutorial/TutorialRecords.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
class Label;
class Widget;
}  // namespace Engine

namespace Verantis::Pavilo {

class Tutorial;
class TutorialButton;
class TutorialStep;

// An arrow that points at a button, wherever that goes.
class TutorialPointer : public ViewModelBehavior {
public:
    void PointAt(TutorialButton* button, const PointerConfig& config);  // Null: it rests.
    void Bind(Bindings& bind) override;
    void OnLateFrame() override;

protected:
    void OnAwake() override;

private:
    Ref<SceneObject> picture;
    Ref<TutorialButton> target;
    PointerConfig config;
    double visibleFrom = 0;
};

// Leads new players by the hand: an advisor tells what to do next, arrows point at the buttons for it, and all others
// around them are out of reach until then.
class TutorialGuide : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void OnTimerTick() override;

private:
    bool MayTouch(const SceneObject& control) const;
    const SceneObject* Front() const;  // What the player has before him: a window or the park's menu. Null: a popup.
    void ShowText(const Tutorial* tutorial, bool inWindow);
    void ShowPointers(const TutorialStep* step, const SceneObject* front);
    TutorialPointer& PointerAt(size_t index);

    Ref<Widget> bubble, pointers;
    Ref<Label> headline, text;
    Ref<SceneObject> next;
    Template pointer;
    std::vector<Ref<TutorialPointer>> made;
    std::string shown;  // The key of the text.
    bool wasNeeded = false;
};

}  // namespace Verantis::Pavilo
