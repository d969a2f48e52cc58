#pragma once

#include "engine/base/Task.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/Pointer.h"
#include "engine/widgets/View.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Core {

// The one bubble that shows the texts of all tooltips. It hangs to the right of the finger and down, as far as the
// screen allows, and stays a while after the finger has let go.
class ToolTipBubble : public View {
public:
    float TouchDelay = 1;            // Seconds of holding until the header shows…
    float TouchExtendTextDelay = 1;  // …and then the body.
    float DisplayTime = 3;           // After that it goes; the next press ends it at once.
    Vector2 BorderOffset{16, 16};    // Room to the edges of the screen.

    void Press(const ToolTip& tip, const PointerState& pointer);
    void Tap(const ToolTip& tip, const PointerState& pointer);  // Shows all at once.
    void LetGo(const ToolTip& tip);
    void Forget(const ToolTip& tip);

    void Bind(Bindings& bind) override;
    void OnCreated() override;
    void OnLateFrame() override;

private:
    void Begin(const ToolTip& tip, const PointerState& pointer);
    bool ShowHeader();  // False: there is nothing to tell.
    Task ShowWhileHeld(int pointer);
    Task HideSoon();
    void Grow(float seconds);
    void Hide();

    Ref<const ToolTip> current;
    bool showing = false;
    Vector2 finger;  // In the space of the interface.
    Ref<Panel> room;
    Ref<Container> content;
    Ref<Label> header, textBody;
};

}  // namespace Verantis::Core
