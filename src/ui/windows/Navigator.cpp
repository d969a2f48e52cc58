/*
 * Turns Navigate messages into windows that appear and vanish over the park, and keeps the window
 * in front, the stack it covers and the list of open types in step. ShowWindow finds or makes the
 * view, prepares it while it is inactive, has MakeRoomFor hide or deactivate the others, and only
 * then activates and announces it. CloseWindow takes this back and returns to the window covered
 * last. The overlay follows the mode of the window in front.
 */
#include "ui/windows/Navigator.h"

#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/PlayAnimation.h"
#include "engine/widgets/Widget.h"
#include "ui/popups/Popups.h"
#include "ui/popups/TapShield.h"
#include "ui/windows/CoveringWindow.h"

namespace Verantis::Core {

namespace {

Ref<Navigator> instance;

// The balances lie between these two, see Screen.xml.
constexpr int DepthBelowBalances = 4;
constexpr int DepthAboveBalances = 5;

// It stays as it is, but nobody sees or touches it until it appears again.
void Hide(const BaseWindow& window) {
    // The host stays active, which is why IsOpen still answers true for a covered window.
    auto& animation = Need(window.Host().Get<PlayAnimation>());
    animation.Sample(0);
    animation.Play(false);  // It may have been about to appear.
}

}  // namespace

static const Views<Navigator> knownNavigator;

Navigator* Navigator::Instance() { return instance.Get(); }
bool Navigator::IsWindowOpen() { return instance && instance->currentBaseWindow; }

// One that another has replaced was never closed.
bool Navigator::IsOpen(TypeId window) {
    const View* view = instance ? FindView(instance->windows->Host(), window) : nullptr;
    return view && view->Host().Active();
}

bool Navigator::IsOverlayShown() const { return modalOverlay->Shown(); }

std::function<void()> Navigator::WayBack() { return IsWindowOpen() ? instance->currentBaseWindow->WayBack() : nullptr; }

void Navigator::Bind(Bindings& bind) { bind("WindowOverlay", modalOverlay)("Windows", windows); }

void Navigator::OnAwake() {
    instance = this;
    bus->Subscribe<Navigate>(this, &Navigator::HandleNavigation);
    bus->Subscribe<ToggleOverlayMessage>(this, [this](const ToggleOverlayMessage& message) {
        // Without ShowOverlay the mode in the message is ignored, since NonModal is what hides the
        // overlay.
        ShowOverlay(message.ShowOverlay ? message.ModalityMode : WindowMode::NonModal);
    });
    bus->Subscribe<DeInitializeApplicationMessage>(this, &Navigator::Forget);
}

// A restart: the next player must not see what the last one has done or typed.
void Navigator::Forget() {
    // Walks a copy, as CloseWindow erases from openWindows. With A covered by B, A goes first and
    // leaves the stack, so closing B finds nothing to bring back.
    for (const TypeId type : std::vector(openWindows)) CloseWindow(type);
    // Closing only deactivates a view, so what it holds would outlive the restart.
    for (SceneObject* window : windows->Host().Children()) window->DestroyLater();
}

void Navigator::HandleNavigation(const Navigate& target) {
    if (target.Action == NavigateAction::Show) {
        ShowWindow(target);
    } else {
        CloseWindow(target.ScreenType);
    }
}

void Navigator::TellThatItIsClosed() {
    bus->Publish(
        ShowTextMessage(this, Loca::Get("window_missing_text"), Loca::Get("window_missing_title"), "door_closed"));
}

void Navigator::ShowWindow(const Navigate& target) {
    auto* window = dynamic_cast<BaseWindow*>(FindOrMakeView(windows->Host(), target.ScreenType));
    if (!window) return TellThatItIsClosed();
    window->SetWindowAction(target.WindowAction);
    // Read before the host is switched off, or it would be false each time. A covered window
    // counts as shown, so it gets neither fade-in nor tap shield.
    const bool isShown = window->Host().Active();
    window->Host().SetActive(false);  // It begins anew with what it is to show now.
    window->PrepareOpening(target.ShowFadeIn && !isShown);
    const bool isNew = !Contains(openWindows, target.ScreenType);
    if (isNew) openWindows.push_back(target.ScreenType);
    MakeRoomFor(*window);
    // Set before the window is activated, because activating it may already navigate on; the
    // comparison afterwards notices that.
    currentBaseWindow = window;
    ShowOverlay(window->Mode());
    window->Host().SetActive(true);
    if (currentBaseWindow != window) return;  // It has led elsewhere at once.
    // The type is listed and the overlay set by now, so CloseWindow has to take both back; it also
    // brings back a covered window.
    if (!window->IsInitialized()) return CloseWindow(target.ScreenType);
    if (target.ShowFadeIn && !isShown) bus->Publish(ShieldTapsMessage(this));  // Nobody has seen it yet.
    const bool letsNewsWait = target.WindowAction && target.WindowAction->LetsNewsWait;
    bus->Publish(WindowOpenedMessage(this, target.ScreenType, letsNewsWait));
}

void Navigator::MakeRoomFor(const BaseWindow& window) {
    // A covered window that is asked for again leaves the stack first, or it would be in front and
    // waiting at once.
    std::erase_if(covered, [&](const Ref<BaseWindow>& each) { return each.Get() == &window; });
    if (!dynamic_cast<const CoveringWindow*>(&window)) {
        covered.clear();
        for (SceneObject* other : windows->Host().Children()) {
            if (other != &window.Host()) other->SetActive(false);
        }
    } else if (currentBaseWindow && currentBaseWindow.Get() != &window) {
        // If B covers A and C then covers B, the stack is A, B: closing C brings back B, and
        // closing B brings back A.
        Hide(*currentBaseWindow);
        covered.push_back(currentBaseWindow);
    }
}

void Navigator::ShowCovered() {
    // The caller must make sure that the stack isn't empty. The window was never deactivated, so
    // it only has to be made visible, without a fade-in.
    currentBaseWindow = covered.back();
    covered.pop_back();
    currentBaseWindow->PrepareOpening(false);
    ShowOverlay(currentBaseWindow->Mode());
}

void Navigator::CloseWindow(TypeId type) {
    std::erase(openWindows, type);
    View* window = FindView(windows->Host(), type);
    if (!window) return;
    std::erase_if(covered, [&](const Ref<BaseWindow>& each) { return each.Get() == window; });
    if (currentBaseWindow.Get() == window) {
        currentBaseWindow = nullptr;
        modalOverlay->SetShown(false);
        if (!covered.empty()) ShowCovered();
    }
    window->Host().SetActive(false);
    Need(Input::Current()).IgnoreSecondClick();
    bus->Publish(WindowClosedMessage(this, type));
}

void Navigator::ShowOverlay(WindowMode mode) {
    modalOverlay->SetShown(mode != WindowMode::NonModal);
    if (mode == WindowMode::ResourcesUsable) modalOverlay->Depth = DepthBelowBalances;
    if (mode == WindowMode::FullyModal) modalOverlay->Depth = DepthAboveBalances;
}

void Navigator::CloseCurrentWindow() {
    if (currentBaseWindow) currentBaseWindow->OnCloseClicked();
}

}  // namespace Verantis::Core
