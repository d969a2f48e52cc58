/*
 * Opens and closes windows with an animation, where the host has one. PrepareOpening sets the
 * first picture and FrameLateInit starts the fade; closing plays the animation first, and only its
 * end publishes the Navigate message.
 */
#include "ui/windows/BaseWindow.h"

#include "engine/widgets/PlayAnimation.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

void BaseWindow::BindFrame(Bindings& bind) { bind("OnCloseClicked", &BaseWindow::OnCloseClicked); }

void BaseWindow::FrameAwake() {
    if (auto* animation = Host().Get<PlayAnimation>()) {
        animation->Finished.Connect(this, &BaseWindow::OnAnimFinished);
    }
}

void BaseWindow::PrepareOpening(bool withFadeIn) {
    closing = false;
    showFadeIn = withFadeIn && !Host().Active();
    auto* animation = Host().Get<PlayAnimation>();
    if (!animation) return;
    // Done while the window is still hidden, so that its first picture is already the right one.
    if (!Host().Active()) animation->Sample(withFadeIn ? 0 : 1);
    if (!showFadeIn) animation->Play();  // It may have been about to close.
}

std::function<void()> BaseWindow::WayBack() {
    // The action is taken now, not when the way back is used, so the window returns to what it
    // showed at this point.
    return [self = Ref(this), action = CurrentAction()] {
        if (!self) return;
        self->bus->Publish(
            Navigate(self.Get(), TypeId::OfObject(*self), NavigateAction::Show, action, /*ShowFadeIn=*/false));
    };
}

void BaseWindow::FrameInit() {
    Listen<CloseCurrentWindowMessage>([this] {
        // Each window listens, but only the current one may react.
        if (Navigator::Instance()->CurrentBaseWindow() == this) OnCloseClicked();
    });
}

void BaseWindow::FrameLateInit() {
    if (showFadeIn) FadeIn();
}

void BaseWindow::FadeIn() {
    auto* animation = Host().Get<PlayAnimation>();
    if (animation && !closing) animation->Play();
}

void BaseWindow::OnCloseClicked() {
    auto* animation = Host().Get<PlayAnimation>();
    if (!animation) return PublishClose();
    if (std::exchange(closing, true)) return;
    animation->Play(false);
}

void BaseWindow::OnAnimFinished() {
    // Finished also comes after the fade-in, which must not close the window.
    if (closing) PublishClose();
}

void BaseWindow::PublishClose() { bus->Publish(Navigate(this, TypeId::OfObject(*this), NavigateAction::Close)); }

}  // namespace Verantis::Core
