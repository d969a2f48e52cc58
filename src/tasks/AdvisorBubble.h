#pragma once

#include <string>

#include "engine/widgets/Pointer.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// What an advisor says. A tap folds it up to three dots, when it covers something, and another one opens it again. With
// a button in it, it stays open: nobody would find that again.
class AdvisorBubble : public ViewModelBehavior {
public:
    void Say(const std::string& titleText, const std::string& contentText);  // Opens it.
    bool IsOpen() const;
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OnClick();
    void SetOpen(bool value);

    Ref<Widget> contents, dots;
    Ref<Label> title, content;
    float growWhenOpen = 0;
};

// For a bubble that covers a list: whoever drags it drags the list below, and a tap is still one at the bubble.
class AdvisorBubbleDragItem : public View, public IPointerReceiver {
public:
    Ref<ScrollView> List;

    void OnDragStart(const PointerState& pointer) override;
    void OnDrag(const PointerState& pointer, Vector2 movement) override;
    void OnDragEnd(const PointerState& pointer) override;
};

}  // namespace Verantis::Pavilo
