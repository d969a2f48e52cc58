#include "social/voting/ScreenshotOverlay.h"

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/SoundManager.h"
#include "engine/app/Application.h"
#include "engine/base/Background.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/PlayAnimation.h"
#include "park/view/InputManager.h"
#include "social/voting/ScreenshotUtil.h"
#include "ui/hud/PictureModeMessages.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

static const Views<ScreenshotOverlay> knownScreenshotOverlay;

namespace {

constexpr float Flash = 0.6F;  // Seconds.

// Taps select nothing, drags move the park, and its signs are hidden as in all modes but the usual one.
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
    // Whatever the player does in the park ends when a window opens, and this is one.
    Start(RunAfter(NextFrame(), [] { Service<InputManager>()->StartInputMode(std::make_shared<Framing>()); }));
    bus->Publish(PictureModeMessage(this, true));
}

void ScreenshotOverlay::DeInit() {
    const Service<InputManager> input;
    if (dynamic_cast<const Framing*>(input->GetCurrentInputMode().get())) input->StopInputMode(InputModeStop::Cancel);
    bus->Publish(PictureModeMessage(this, false));
}

// Not in the middle of a picture.
void ScreenshotOverlay::OnCloseClicked() {
    if (!inProgress) ActionWindow::OnCloseClicked();
}

void ScreenshotOverlay::TakeScreenshot() {
    if (std::exchange(inProgress, true)) return;
    Service<ISoundManager>()->PlaySound(Sounds::Shutter);
    background->SetShown(false);
    Start(KeepParkStill());
    Application::Current().Tasks.Start(this, Develop());  // It goes on when the finder is closed.
}

Task ScreenshotOverlay::KeepParkStill() {
    for (const Ref<Camera> eye = Camera::Watching(Layer::Park); eye; co_await NextFrame()) eye->Still = true;
}

Task ScreenshotOverlay::Develop() {
    const Ref<IScreenshotReceiver> receiver = WindowAction ? WindowAction->Receiver : nullptr;
    // The park is drawn for the screen and for the picture, and the flash is drawn, but only one of them in a frame.
    for (int frame = 0; frame < 2; ++frame) co_await NextFrame();
    const std::optional<Picture> picture = TryToTakePicture();
    co_await NextFrame();
    shutter->SetShown(true);
    shutter->SetAlpha(1);
    TweenTo(shutter->Host(), WidgetAlpha, {0}, {.Duration = Flash, .Shape = Ease::QuadraticIn});
    auto file = InBackground([&picture] { return picture ? ScreenshotUtil::EncodeTexture(*picture) : ""; });
    co_await Seconds(Flash);
    co_await Done(file);
    inProgress = false;
    ActionWindow::OnCloseClicked();
    if (!receiver || !picture) co_return;
    receiver->ReceiveScreenshot(file.get());
    receiver->ScreenshotVisualEffectsDone();
}

// Some old graphics cards can't.
std::optional<Picture> ScreenshotOverlay::TryToTakePicture() try {
    return ScreenshotUtil::TakeScreenshot();
} catch (const std::runtime_error& error) {
    Logger::Log(std::string("[Contest]No picture: ") + error.what(), LogLevel::Warning);
    bus->Publish(ShowErrorMessage(this, Loca::Get("voting_no_picture")));
    return std::nullopt;
}

}  // namespace Verantis::Pavilo
