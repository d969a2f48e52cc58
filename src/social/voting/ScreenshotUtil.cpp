/*
 * Captures the park through its camera, turns the picture into JPEG data as Base64 text and back
 * into a texture, and hashes that text for the upload.
 */
#include "social/voting/ScreenshotUtil.h"

#include <algorithm>
#include <stdexcept>

#include "backend/IUserManager.h"
#include "core/IConfig.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/data/Hash.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"

namespace Verantis::Pavilo {

Picture ScreenshotUtil::TakeScreenshot() {
    const Renderer& screen = Application::Current().GetRenderer();
    // Multiplies before dividing, because whole numbers would lose the proportions: 1920 x 1080
    // gives 1080 * 1200 / 1920 = 675. The two limits of 1 prevent a division by zero and a picture
    // of height 0.
    const int height = std::max(1, screen.Height() * FixedWidth / std::max(1, screen.Width()));
    return Need(Camera::Watching(Layer::Park)).Capture(FixedWidth, height);
}

std::string ScreenshotUtil::EncodeTexture(const Picture& picture) {
    constexpr int Quality = 75;
    return Base64(picture.EncodeJpeg(Quality));
}

std::shared_ptr<const Texture> ScreenshotUtil::DecodeTexture(const std::string& base64) {
    const auto file = FromBase64(base64);
    if (!file) throw std::runtime_error("the picture is no Base64 text");
    return Application::Current().GetLibrary().Adopt(std::make_shared<Texture>("screenshot", *file));
}

std::string ScreenshotUtil::GetHash(const std::string& base64) {
    const int player = Need(Service<IUserManager>()->User()).Id;
    // The order of id, text and salt is part of the result.
    return Hex(Sha1(std::to_string(player) + base64 + Service<IConfig>()->GetValue("signature/salt")));
}

}  // namespace Verantis::Pavilo
