#pragma once

#include <functional>
#include <memory>
#include <string>

#include "engine/base/Math.h"

namespace Engine {

class Texture;

constexpr float BoldShare = 1 / 24.0F;  // A bold letter is thicker and wider by this share of its size.

// One font file. Letters that it lacks come from the fallback, and what that lacks too is a box. All measures are
// shares of the font size.
class Font {
public:
    // Throws std::runtime_error when the file is no font.
    using Source = std::function<std::shared_ptr<const Font>()>;  // Asked when the first letter is missing.
    // So that the font goes with another.
    struct Fitting {
        float Size = 1;     // Its letters are drawn so much larger.
        float Thicker = 0;  // Its strokes, by a share of the size.
    };
    explicit Font(std::string file, Source fallback = nullptr, Fitting fitting = {1, 0});
    Font(const Font&) = delete;
    ~Font();

    float Ascent() const { return ascent; }    // From the base line up…
    float Descent() const { return descent; }  // …and down.
    float LineHeight() const { return lineHeight; }
    float Advance(char32_t letter) const;
    float Kerning(char32_t left, char32_t right) const;  // What the pair moves together: mostly negative.

    // How a letter is to look on the screen, in pixels.
    struct Look {
        float size = 0;
        float shift = 0;    // Share of a pixel that it stands right of a whole one.
        float outline = 0;  // Draws the letter grown by this.
        bool bold = false;
    };
    // A letter in one of the textures that all fonts share, valid for the current frame.
    struct Glyph {
        const Texture* page = nullptr;  // Null for a blank.
        Rectangle area;                 // Pixels of the page.
        Vector2 offset;                 // Of its upper left from the pen on the base line, y down.
    };
    const Glyph& Render(char32_t letter, const Look& look) const;

private:
    struct Face;
    const Font& Owner(char32_t letter) const;  // Itself, or the fallback that has the letter.

    std::unique_ptr<Face> face;
    mutable Source fallbackSource;
    mutable std::shared_ptr<const Font> fallback;
    float ascent;
    float descent;
    float lineHeight;
};

}  // namespace Engine
