#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/draw/Sprite.h"

namespace Verantis::Pavilo {

// The player's picture of the park, and the form in which it travels: a JPEG file as Base64 text, with a signature over
// exactly this text.
class ScreenshotUtil {
public:
    static constexpr int FixedWidth = 1200;

    static Picture TakeScreenshot();  // What the park's camera sees, in the proportions of the screen.

    static std::string EncodeTexture(const Picture& picture);  // Takes long: see engine/base/Background.h.
    static std::shared_ptr<const Texture> DecodeTexture(const std::string& base64);  // Throws std::runtime_error.

    static std::string GetHash(const std::string& base64);
};

}  // namespace Verantis::Pavilo
