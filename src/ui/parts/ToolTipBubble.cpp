/*
 * Shows the texts of one tooltip at a time beside the finger. Press and Tap both go through Begin,
 * which ends whatever ran before; then Press waits in a task for header and body, while Tap shows
 * both at once and starts the countdown to hiding. OnLateFrame places the bubble for as long as it
 * is showing.
 */
#include "ui/parts/ToolTipBubble.h"

#include <algorithm>

#include "engine/app/Application.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/PlayAnimation.h"

namespace Verantis::Core {

static const Views<ToolTipBubble> knownToolTipBubble;

void ToolTipBubble::Bind(Bindings& bind) {
    bind("Room", room)("Content", content)("Header", header)("TextBody", textBody);
    bind.Setting("touchDelay", TouchDelay).Setting("touchExtendTextDelay", TouchExtendTextDelay);
    bind.Setting("displayTime", DisplayTime).Setting("borderOffset", BorderOffset);
}

void ToolTipBubble::OnCreated() { Host().Get<Widget>()->SetAlpha(0); }

// --- The finger

void ToolTipBubble::Press(const ToolTip& tip, const PointerState& pointer) {
    Begin(tip, pointer);
    Start(ShowWhileHeld(pointer.Id));
}

void ToolTipBubble::Tap(const ToolTip& tip, const PointerState& pointer) {
    Begin(tip, pointer);
    if (!ShowHeader()) return;
    textBody->SetShown(!textBody->Text().empty());
    Grow(0);
    Start(HideSoon());
}

void ToolTipBubble::Begin(const ToolTip& tip, const PointerState& pointer) {
    // The old task has to stop first, or it could still show or hide something for the new tip.
    // Hide clears current, so the new tip is set only after it.
    StopTasks();
    Hide();
    current = &tip;
    finger = Interface::PointOn(*Host().Parent(), pointer.Position);
}

void ToolTipBubble::LetGo(const ToolTip& tip) {
    if (!(current == &tip)) return;
    StopTasks();
    // Before the header has shown, stopping the task is enough. With the default delays, a release
    // after 1.5 seconds leaves the header without its body, for 3 more seconds.
    if (showing) Start(HideSoon());
}

void ToolTipBubble::Forget(const ToolTip& tip) {
    if (!(current == &tip)) return;
    StopTasks();
    Hide();
}

// --- The bubble

bool ToolTipBubble::ShowHeader() {
    const ToolTip::Parts texts = current->GetTexts();
    if (texts.Header.empty()) return false;
    header->SetText(texts.Header);
    textBody->SetText(texts.Body);
    // Hidden before measuring, so that the bubble first fits the header alone; Tap and
    // ShowWhileHeld show the body later and call Grow again.
    textBody->SetShown(false);
    Grow(0);
    showing = true;
    TweenTo(Host(), WidgetAlpha, {1}, {.Duration = 0.15F, .RealTime = true});
    return true;
}

Task ToolTipBubble::ShowWhileHeld(int pointer) {
    co_await RealSeconds(TouchDelay);
    if (!ShowHeader()) co_return;
    // Only once the header shows: a shorter press still counts as a click.
    Need(Input::Current()).CancelClick(pointer);
    if (textBody->Text().empty()) co_return;
    co_await RealSeconds(TouchExtendTextDelay);
    textBody->SetShown(true);
    Grow(0.25F);
}

Task ToolTipBubble::HideSoon() {
    const Clock& clock = Application::Current().Time;
    const double end = clock.RealTime() + DisplayTime;
    co_await NextFrame();  // The press that this release ended doesn't count.
    co_await Until([&clock, end] { return clock.RealTime() >= end || Need(Input::Current()).AnythingPressedNow(); });
    Hide();
}

void ToolTipBubble::Grow(float seconds) {
    const Edges& frame = room->Hints.Margin;
    const Vector2 size = content->PreferredSize() + Vector2{frame.Across(), frame.Down()};
    if (seconds <= 0) return Host().Get<Widget>()->SetSize(size);
    TweenTo(Host(), WidgetSize, {size.x, size.y}, {.Duration = seconds, .Shape = Ease::CubicOut, .RealTime = true});
}

void ToolTipBubble::Hide() {
    current = nullptr;
    // Fades out only if it was showing, but current is cleared in either case, so a later LetGo or
    // Forget of that tip does nothing.
    if (!std::exchange(showing, false)) return;
    TweenTo(Host(), WidgetAlpha, {0}, {.Duration = 0.15F, .RealTime = true});
}

// To the right of the finger and below it, but always inside the screen, also while it grows.
void ToolTipBubble::OnLateFrame() {
    if (!showing) return;
    const Vector2 size = Host().Get<Widget>()->Size();
    const Rectangle screen = Host().Parent()->Get<Widget>()->LocalArea();
    // The position is the upper left corner, with y pointing up. On a screen from 0 to 1000 with a
    // border of 16, a bubble 300 wide may start at 684 at most, so a finger at 900 gives 684. One
    // 200 high needs its top at 216 or above. If it is too large for the screen, the left and top
    // borders win.
    const float right = screen.Right() - BorderOffset.x - size.x;
    const float low = screen.y + BorderOffset.y + size.y;
    Host().SetLocalPosition({std::max(screen.x + BorderOffset.x, std::min(finger.x, right)),
                             std::min(screen.Top() - BorderOffset.y, std::max(finger.y, low)), 0});
}

}  // namespace Verantis::Core
