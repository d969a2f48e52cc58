#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/draw/Canvas.h"

namespace Engine {

class Font;

enum class TextAlign : unsigned char { Left, Center, Right, Justified };
enum class TextEffect : unsigned char { None, Shadow, Outline };
enum class TextFit : unsigned char { Overflow, Shrink, Ellipsis };  // When the room is too small.

struct TextStyle {
    std::shared_ptr<const Font> Face;
    float Size = 28;  // Of the font, in interface units.
    Color Ink{0.2F, 0.16F, 0.13F, 1};
    TextEffect Effect = TextEffect::None;
    Color EffectInk{0, 0, 0, 0.5F};
    float EffectSize = 2;     // Width of the outline, distance of the shadow.
    float LetterSpacing = 0;  // Between letters, in interface units.
    float LineSpacing = 1;    // Times the height that the font gives to a line.
    TextAlign Align = TextAlign::Left;
    TextFit Fit = TextFit::Overflow;
    bool Markup = true;  // "[RRGGBB]", "[-]", "[b]", "[/b]" and "<br>". Off for what players type.
};

// A text that stands as it is among others with markup: "Thank you, " + WithoutMarkup(player) + "!"
std::string WithoutMarkup(std::string_view text);

// A text broken into lines. It is measured without drawing, and drawn crisp at every scale. Points are in interface
// units from the upper left corner of the room, y up: all of the text lies below 0.
class TextLayout {
public:
    static constexpr float Unlimited = std::numeric_limits<float>::infinity();

    TextLayout() = default;
    // Lines are broken and aligned to the width of the room; in unlimited room, to the widest line.
    TextLayout(std::string_view text, const TextStyle& style, Vector2 room = {Unlimited, Unlimited});

    Vector2 Size() const { return size; }  // What the lines take.
    size_t LineCount() const { return lines.size(); }
    float LineHeight() const;
    // The upper end of the text cursor in front of the letter that begins at this byte of the text, and back.
    Vector2 Caret(size_t offset) const;
    size_t OffsetAt(Vector2 point) const;

    // `place` leads from interface units to the world, `corner` is the upper left of the room.
    void Draw(Canvas& canvas, const Matrix& place, Vector2 corner, Color tint = {}) const;

private:
    struct Letter {
        char32_t code;
        uint32_t offset;  // Of its first byte in the text.
        uint32_t ink;     // 0xRRGGBBAA by markup; 0: the style's.
        bool bold;
        float x = 0;  // From the start of its line.
        float advance = 0;
        bool fromRight = false;  // What follows stands left of it.
    };
    enum class Ending : unsigned char { Broken, LineFeed, Text };
    struct Line {
        size_t first, end;  // Letters, without the blank or line feed at which it was broken.
        float x = 0;
        float width = 0;
        Ending ending = Ending::Broken;
    };
    enum class Direction : unsigned char { FromLeft, Mixed, FromRight };

    // Where the text stands on the screen, and what it looks like there.
    struct Placement {
        Vector2 origin, right, below;
        float scale = 0;  // Pixels per interface unit.
        Color tint;
        float opacity = 1;
        unsigned letters = 0;  // Generation of the textures that hold them.
        bool operator==(const Placement&) const = default;
    };
    struct Run {
        const Texture* page;
        std::vector<Vertex> vertices;
        std::vector<int> indices;
    };
    class Pen;

    void Read(std::string_view text);
    void Join();
    void Measure();
    void Break(float width);
    void TakeLines(float width);
    bool DividesAny() const;
    bool IsBehindNumber(size_t blank) const;
    size_t LastBlank(const Line& line) const;
    void JoinLastWord(float width);
    Line TakeLine(size_t& next, float width);
    void Shrink(Vector2 room);
    void Cut(Vector2 room);
    void OrderLetters(const Line& line);
    float CaretIn(const Line& line, size_t index) const;
    void AlignLines(float width);
    void Write(const Canvas& canvas, bool effect) const;

    TextStyle style;
    std::vector<Letter> letters;
    std::vector<Line> lines;
    Vector2 size;
    uint32_t textEnd = 0;
    Direction direction = Direction::FromLeft;  // Of most letters.
    bool brokenWord = false;                    // One is longer than a line.
    bool mayDivide = true;                      // Words, where a soft hyphen says so, and behind numbers.
    mutable Placement shown;
    mutable std::vector<Run> runs;  // The triangles for that.
};

}  // namespace Engine
