#include "social/voting/ScreenshotOverlay.h"

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/widgets/PlayAnimation.h"
#include "park/view/InputManager.h"
#include "social/voting/ScreenshotUtil.h"
#include "ui/hud/PictureModeMessages.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

static const Views<ScreenshotOverlay> known;

namespace {

// Taps select nothing, drags move the park.
class Framing : public InputMode {
public:
    bool IsHotZone(Cell) const override { return false; }
};

}  // namespace

void ScreenshotOverlay::Bind(Bindings& bind) {
    bind("Background", background)("Shutter", shutter)("TakeScreenshot", &ScreenshotOverlay::TakeScreenshot);
    bind("Hide", &ScreenshotOverlay::OnCloseClicked);
}

void ScreenshotOverlay::Init() {
    inProgress = false;
    background->SetShown(true);
    shutter->SetShown(false);
    Service<InputManager>()->StartInputMode(std::make_shared<Framing>());
    bus->Publish(PictureModeMessage(this, true));
}

void ScreenshotOverlay::DeInit() {
    const Service<InputManager> input;
    if (dynamic_cast<const Framing*>(input->GetCurrentInputMode().get())) input->StopInputMode(InputModeStop::Cancel);
    bus->Publish(PictureModeMessage(this, false));
}

// Not in the middle of a picture.
void ScreenshotOverlay::OnCloseClicked() {
    if (!inProgress) BaseWindow::OnCloseClicked();
}

void ScreenshotOverlay::TakeScreenshot() try {
    if (inProgress) return;
    Picture picture = ScreenshotUtil::TakeScreenshot();
    inProgress = true;
    Application::Current().Tasks.Start(this, Develop(std::move(picture)));  // It goes on when the finder is closed.
} catch (const std::runtime_error& error) {                                 // Some old graphics cards can't.
    Logger::Log(std::string("[Contest]No picture: ") + error.what(), LogLevel::Warning);
    bus->Publish(ShowErrorMessage(this, Loca::Get("voting_no_picture")));
}

Task ScreenshotOverlay::Develop(Picture picture) {
    constexpr float flash = 0.6F;
    const Ref<IScreenshotReceiver> receiver = WindowAction ? WindowAction->Receiver : nullptr;
    const auto file = InBackground([picture = std::move(picture)] { return ScreenshotUtil::EncodeTexture(picture); });
    Service<ISoundManager>()->PlaySound(Sounds::Shutter);
    background->SetShown(false);
    shutter->SetShown(true);
    shutter->SetAlpha(1);
    TweenTo(shutter->Host(), WidgetAlpha, {0}, {.Duration = flash, .Shape = Ease::QuadraticIn});
    co_await Seconds(flash);
    co_await Done(file);
    inProgress = false;
    BaseWindow::OnCloseClicked();
    if (!receiver) co_return;
    receiver->ReceiveScreenshot(file.get());
    receiver->ScreenshotVisualEffectsDone();
}

}  // namespace Verantis::Pavilo
