#pragma once

#include <optional>
#include <string>

#include "engine/draw/Sprite.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class IScreenshotReceiver {
public:
    virtual ~IScreenshotReceiver() = default;
    virtual void ReceiveScreenshot(const std::string& base64) = 0;  // A JPEG file.
    virtual void ScreenshotVisualEffectsDone() = 0;                 // After that; the finder is closed again.
};

class ScreenshotAction : public BaseWindowAction {
public:
    explicit ScreenshotAction(IScreenshotReceiver* receiver) : Receiver(receiver) {}
    Ref<IScreenshotReceiver> Receiver;
};

// The finder of a camera over the bare park, which the player moves and zooms as always, and its shutter.
class ScreenshotOverlay : public ActionWindow<ScreenshotAction> {
public:
    static constexpr const char* Frame = nullptr;
    WindowMode Mode() const override { return WindowMode::NonModal; }
    void OnCloseClicked() override;
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override;

private:
    void TakeScreenshot();
    static Task KeepParkStill();
    Task Develop();  // And hand the picture over.
    std::optional<Picture> TryToTakePicture();

    Ref<Widget> background, shutter;
    bool inProgress = false;
};

}  // namespace Verantis::Pavilo
