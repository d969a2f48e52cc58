/*
 * Lays out a text in lines and draws it as textured triangles. The constructor runs the steps in a
 * fixed order: read the letters, join them, measure, break into lines, shrink or cut to the room,
 * align. Letters stay in text order throughout and lines are ranges of indices into them, so Caret
 * and OffsetAt can translate between bytes of the source and places on the screen. Positions count
 * from the start of a line until AlignLines makes them final. Draw keeps its triangles and writes
 * them again only when its placement changes.
 */
#include "engine/draw/Text.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "engine/data/Text.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/WritingDirection.h"

namespace Engine {

namespace {

constexpr char32_t Dots = U'…';
constexpr char32_t Joiner = U'\u2060';       // Is not to be seen, and keeps brackets from being marks.
constexpr char32_t SoftHyphen = U'\u00AD';   // Is seen where a line ends with it.
constexpr char32_t LeftToRight = U'\u200E';  // Is not to be seen: numbers behind it stay on the right.
constexpr float Tolerance = 0.01F;           // Rounding must not push a letter into the next line.

// What stands in brackets changes how the letters after it look.
struct Markup {
    // A stack of colours whose bottom, 0, stands for the ink of the style. No mark can push a 0,
    // because Take sets the lowest byte to 0xFF.
    std::vector<uint32_t> inks{0};
    bool bold = false;

    static std::optional<uint32_t> Hex(std::string_view digits) {
        uint32_t value = 0;
        for (const char digit : digits) {
            // Setting bit 0x20 turns capitals into small letters and leaves digits as they are, so
            // "F" and "f" both give 15.
            const size_t worth = std::string_view("0123456789abcdef").find(static_cast<char>(digit | 0x20));
            if (worth == std::string_view::npos) return std::nullopt;
            value = value << 4 | static_cast<uint32_t>(worth);
        }
        return value;
    }

    // The length of the mark that the text begins with; 0 when it is just text.
    size_t Take(std::string_view text) {
        if (text.starts_with("[-]")) {
            // The bottom stays, so a surplus [-] does no harm and Read can take the last ink
            // without asking.
            if (inks.size() > 1) inks.pop_back();
            return 3;
        }
        if (text.starts_with("[b]") || text.starts_with("[/b]")) {
            // Bold is a switch and not a stack: one [/b] ends it after any number of [b].
            bold = text[1] == 'b';
            return bold ? 3 : 4;
        }
        // A colour takes exactly eight bytes: "[ff8000]" becomes 0xFF8000FF. Brackets that hold
        // anything else stay text.
        if (text.size() < 8 || text[0] != '[' || text[7] != ']') return 0;
        const std::optional<uint32_t> rgb = Hex(text.substr(1, 6));
        if (!rgb) return 0;
        inks.push_back(*rgb << 8 | 0xFF);
        return 8;
    }
};

// Scripts without blanks between words may be broken behind each letter.
bool MayBreakBehind(char32_t letter) {
    return letter == U'-' || letter == U'–' || letter == SoftHyphen || letter >= 0x2E80;
}

}  // namespace

static bool EndsFromRight(std::string_view text) {
    char32_t last = 0;
    for (size_t offset = 0; offset < text.size();) last = NextLetter(text, offset);
    return IsWrittenFromRight(last);
}

// Puts a joiner behind each opening bracket, so that Read finds neither a mark nor a line break
// there. Read drops the joiner again, so it takes no room. Going byte by byte is fine, as no part
// of a longer UTF-8 letter equals a bracket.
std::string WithoutMarkup(std::string_view text) {
    std::string plain;
    for (const char letter : text) {
        plain += letter;
        if (letter == '[' || letter == '<') plain += "\u2060";
    }
    if (EndsFromRight(text)) plain += "\u200E";
    return plain;
}

TextLayout::TextLayout(std::string_view text, const TextStyle& style, Vector2 room) : style(style) {
    // Without a font there are no lines, which is what Draw, Caret and OffsetAt test for.
    if (!style.Face) return;
    Read(text);
    // Comes before Measure, because a joined letter is another code with its own advance.
    Join();
    Measure();
    Break(room.x);
    if (style.Fit == TextFit::Shrink) Shrink(room);
    if (style.Fit != TextFit::Overflow) Cut(room);  // Some are too long even when they are tiny.
    // Comes last: breaking lines sets x anew from 0 and would undo the alignment.
    AlignLines(room.x);
}

void TextLayout::Read(std::string_view text) {
    Markup markup;
    size_t offset = 0;
    while (offset < text.size()) {
        const auto start = static_cast<uint32_t>(offset);
        if (const size_t length = style.Markup ? markup.Take(text.substr(offset)) : 0) {
            offset += length;
        } else if (style.Markup && text.substr(offset).starts_with("<br>")) {
            offset += 4;
            letters.push_back({U'\n', start, 0, false});
        } else if (const char32_t code = NextLetter(text, offset); code != U'\r' && code != Joiner) {
            letters.push_back({code == U'\t' ? U' ' : code, start, markup.inks.back(), markup.bold});
        }
    }
    textEnd = static_cast<uint32_t>(text.size());
}

void TextLayout::Join() {
    const auto isFromRight = [](const Letter& letter) { return IsWrittenFromRight(letter.code); };
    if (std::ranges::none_of(letters, isFromRight)) return;
    std::u32string text;
    for (const Letter& letter : letters) text += letter.code;
    direction = IsMostlyFromRight(text) ? Direction::FromRight : Direction::Mixed;
    // The codes are copied back by index, so the text must keep its length here.
    JoinLetters(text);
    for (size_t index = 0; index < letters.size(); ++index) letters[index].code = text[index];
}

float TextLayout::LineHeight() const {
    return style.Face ? style.Face->LineHeight() * style.Size * style.LineSpacing : 0;
}

void TextLayout::Measure() {
    for (size_t index = 0; index < letters.size(); ++index) {
        Letter& letter = letters[index];
        // These get no advance. TakeLine adds the width of a hyphen where a line ends with a soft
        // one.
        if (letter.code == U'\n' || letter.code == SoftHyphen || letter.code == LeftToRight) continue;
        float share = style.Face->Advance(letter.code) + (letter.bold ? BoldShare : 0);
        // Kerning goes into the advance of the letter on the left of the pair. All is computed
        // afresh from the size, so Shrink can measure again and again.
        if (index + 1 < letters.size()) share += style.Face->Kerning(letter.code, letters[index + 1].code);
        letter.advance = share * style.Size + style.LetterSpacing;
    }
}

// A word stays whole, and a number beside what it counts, if that takes no further line.
void TextLayout::Break(float width) {
    // The first pass allows every division and so finds the lowest number of lines. If it divides
    // anything, a second pass forbids that. When this takes more lines, say 4 instead of 3, or
    // breaks a word, the third pass brings the first result back.
    mayDivide = true;
    TakeLines(width);
    if (!DividesAny()) return;
    const size_t needed = lines.size();
    mayDivide = false;
    TakeLines(width);
    if (!brokenWord && lines.size() <= needed) return;
    mayDivide = true;
    TakeLines(width);
}

bool TextLayout::DividesAny() const {
    return std::ranges::any_of(lines, [this](const Line& line) {
        // A line that starts with a blank can end right there, and has no letter before its end to
        // look at.
        if (line.ending != Ending::Broken || line.end == line.first) return false;
        // A line that breaks at a blank ends before it, and one that breaks at a hyphen ends
        // behind it, so both places are asked.
        return letters[line.end - 1].code == SoftHyphen || IsBehindNumber(line.end - 1) || IsBehindNumber(line.end);
    });
}

bool TextLayout::IsBehindNumber(size_t blank) const {
    const auto isDigit = [](char32_t letter) { return letter >= U'0' && letter <= U'9'; };
    if (blank == 0 || (letters[blank].code != U' ' && letters[blank].code != U'-')) return false;
    // For "3x apples" the blank is at 2 and "x" at 1, so the digit is looked for at 0.
    const size_t last = blank > 1 && letters[blank - 1].code == U'x' ? blank - 2 : blank - 1;  // "3x"
    return isDigit(letters[last].code);
}

void TextLayout::TakeLines(float width) {
    lines.clear();
    brokenWord = false;
    size_t next = 0;
    // Runs at least once, so even an empty text has one line, with a height and a place for the
    // caret. A line feed at the very end gives an empty line below it.
    do {
        lines.push_back(TakeLine(next, width));
    } while (lines.back().ending != Ending::Text);
    if (style.Markup) JoinLastWord(width);  // What players type doesn't jump while they do.
    const auto widest = std::ranges::max_element(lines, [](const Line& a, const Line& b) { return a.width < b.width; });
    size = {widest->width, LineHeight() * static_cast<float>(lines.size())};
}

// Where the line's last words may part from the others; its start when there is no such place.
size_t TextLayout::LastBlank(const Line& line) const {
    size_t index = line.end;
    while (index > line.first && (index == line.end || letters[index].code != U' ' || IsBehindNumber(index))) --index;
    return index;
}

// A short word that would be alone in the last line of a paragraph gets company from the line above.
void TextLayout::JoinLastWord(float width) {
    for (size_t index = 1; index < lines.size(); ++index) {
        Line& above = lines[index - 1];
        Line& last = lines[index];
        if (above.ending != Ending::Broken || last.ending == Ending::Broken) continue;
        // The line above must have ended at a blank, not inside a word, and the last line must be
        // a single word.
        if (letters[above.end].code != U' ' || LastBlank(last) != last.first) continue;
        const size_t blank = LastBlank(above);
        const float rest = letters[blank].x;
        // The width of the moved word with the blank before it, plus the last word. With 100
        // above, the blank at 70 and a last word of 20, this is 50, and the lines become 70 and
        // 50. A last line longer than the one above is refused.
        const float joined = above.width - rest + last.width;
        if (joined > rest || joined > width) continue;
        above = {above.first, blank, 0, rest};
        size_t next = blank + 1;
        // Reads on to the end of the paragraph without a limit, which sets x and the ending again.
        last = TakeLine(next, Unlimited);
    }
}

// Takes letters from `next` on until the width is used up, and leaves `next` at the start of the line below.
TextLayout::Line TextLayout::TakeLine(size_t& next, float width) {
    const size_t first = next;
    const float hyphen = style.Face->Advance(U'-') * style.Size;
    Line best{first, first};  // Up to the last place where the line may be broken.
    // As long as this equals `first`, no place to break has been found.
    size_t behindBest = first;
    float x = 0;
    for (size_t index = first; index < letters.size(); ++index) {
        Letter& letter = letters[index];
        // Letters read beyond the break get their x again when the next line takes them.
        letter.x = x;
        if (letter.code == U'\n') {
            next = index + 1;
            return {first, index, 0, x, Ending::LineFeed};
        }
        // A blank where the line may part is not held against the width. It belongs to neither
        // line: with advances of 10 and a width of 35, "ab cd" gives a line of width 20, and the
        // next starts at "c".
        if (letter.code == U' ' && (mayDivide || !IsBehindNumber(index))) {
            best = {first, index, 0, x};
            // The first letter is taken even when it is too wide, or TakeLines would never come to
            // an end.
            behindBest = index + 1;
        } else if (x + letter.advance > width + Tolerance && index > first) {
            // Without a place to break, the word is torn here. Break and Shrink read this flag to
            // try something better.
            brokenWord |= behindBest == first;
            next = behindBest == first ? index : behindBest;
            return behindBest == first ? Line{first, index, 0, x} : best;
        }
        x += letter.advance;
        const bool divides = letter.code == SoftHyphen || IsBehindNumber(index);  // "4-fold"
        if (!MayBreakBehind(letter.code) || (divides && !mayDivide)) continue;
        // A soft hyphen needs room for the hyphen that will be seen. At x = 50 with a hyphen of 5
        // and a width of 52 the place is passed over, and an earlier one stands.
        const float end = letter.code == SoftHyphen ? x + hyphen : x;
        if (end > width + Tolerance) continue;
        best = {first, index + 1, 0, end};
        behindBest = index + 1;
    }
    next = letters.size();
    return {first, next, 0, x, Ending::Text};
}

void TextLayout::Shrink(Vector2 room) {
    constexpr float Step = 0.95F;
    const float smallest = style.Size * 0.4F;
    float word = 0;
    float longest = 0;
    for (const Letter& letter : letters) {
        // Sums up the letters between places where a line may break, to find the longest piece
        // that must stay whole.
        word = letter.code == U' ' || letter.code == U'\n' || MayBreakBehind(letter.code) ? 0 : word + letter.advance;
        longest = std::max(longest, word);
    }
    // One endless word must not make all the others tiny.
    const bool isAlone = std::ranges::none_of(letters, [](const Letter& letter) { return letter.code == U' '; });
    // With a room of 100, a word of 140 would fit at 0.7 of its size, so shrinking goes on for its
    // sake; one of 150 would not, and may stay broken. A word on its own gets down to half.
    const bool keepsWords = longest * (isAlone ? 0.5F : 0.7F) < room.x;
    // Ends after 18 steps at the latest, as 0.95 to the 18th is just below 0.4.
    while (((brokenWord && keepsWords) || size.x > room.x + Tolerance || size.y > room.y + Tolerance) &&
           style.Size > smallest) {
        style.Size *= Step;
        style.LetterSpacing *= Step;
        Measure();
        Break(room.x);
    }
}

void TextLayout::Cut(Vector2 room) {
    const float height = static_cast<float>(lines.size()) * LineHeight();
    if (height <= room.y + Tolerance || lines.size() < 2) return;
    const float most = std::max(1.0F, (room.y + Tolerance) / LineHeight());
    // At least one line stays, even if it is too high. For a room of 50 and lines of 20 it is two.
    const size_t fitting = std::min(static_cast<size_t>(most), lines.size() - 1);
    const float dots = style.Face->Advance(Dots) * style.Size;
    Line& last = lines[fitting - 1];
    size_t end = last.first;
    float x = 0;
    // Fills the last line again, now with room for the dots, so it may take in part of a word that
    // had gone below. As more lines follow, a line feed or the lack of room stops this before the
    // letters run out.
    for (; letters[end].code != U'\n' && x + letters[end].advance + dots <= room.x; ++end) {
        letters[end].x = x;
        x += letters[end].advance;
    }
    while (end > last.first && letters[end - 1].code == U' ') x = letters[--end].x;
    letters.resize(end + 1);
    // The dots take the offset of the first letter they replace, so a click on their left half
    // leads to that place in the source.
    letters[end] = {Dots, letters[end].offset, letters[end > 0 ? end - 1 : 0].ink, false, x, dots};
    last = {last.first, end + 1, 0, x + dots, Ending::Text};
    lines.resize(fitting);
    size.y = LineHeight() * static_cast<float>(fitting);
    size.x = std::max(size.x, last.width);
}

void TextLayout::OrderLetters(const Line& line) {
    std::u32string text;
    for (size_t index = line.first; index < line.end; ++index) text += letters[index].code;
    // The letters stay in text order; just their x follows the order in which they are seen. This
    // starts at 0, so AlignLines must add its shift afterwards.
    const LineOrder order = OrderOfLine(text, direction == Direction::FromRight);
    float x = 0;
    for (const size_t place : order.FromLeft) {
        Letter& letter = letters[line.first + place];
        letter.code = text[place];
        letter.fromRight = order.IsFromRight[place];
        letter.x = x;
        x += letter.advance;
    }
}

void TextLayout::AlignLines(float width) {
    // An unlimited width leaves nothing to align to, so the widest line stands in for it.
    const float room = std::isinf(width) ? size.x : width;
    for (Line& line : lines) {
        if (direction != Direction::FromLeft) OrderLetters(line);
        const float rest = room - line.width;
        if (style.Align == TextAlign::Center) line.x = rest / 2;
        if (style.Align == TextAlign::Right) line.x = rest;
        const auto begin = letters.begin() + static_cast<ptrdiff_t>(line.first);
        const auto end = letters.begin() + static_cast<ptrdiff_t>(line.end);
        const auto isBlank = [](const Letter& letter) { return letter.code == U' '; };
        const auto blanks = static_cast<float>(std::count_if(begin, end, isBlank));
        // The last line of a paragraph keeps its natural blanks. Stretching adds up from letter to
        // letter, which fits only where text order is also the order from left to right.
        const bool stretched = style.Align == TextAlign::Justified && line.ending == Ending::Broken && blanks > 0 &&
                               direction == Direction::FromLeft;
        float shift = line.x;
        for (auto letter = begin; letter != end; ++letter) {
            letter->x += shift;
            // With a rest of 30 and three blanks, what follows them moves by 10, 20 and 30.
            if (stretched && isBlank(*letter)) shift += rest / blanks;
        }
        if (stretched) line.width = room;
    }
}

float TextLayout::CaretIn(const Line& line, size_t index) const {
    // The caret stands where a letter begins, which is the right edge of one written from the
    // right.
    if (index < line.end) return letters[index].x + (letters[index].fromRight ? letters[index].advance : 0);
    const bool endsLeft = line.end > line.first && letters[line.end - 1].fromRight;
    return endsLeft ? letters[line.end - 1].x : line.x + line.width;
}

Vector2 TextLayout::Caret(size_t offset) const {
    if (lines.empty()) return {};
    const auto found = std::lower_bound(letters.begin(), letters.end(), offset,
                                        [](const Letter& letter, size_t wanted) { return letter.offset < wanted; });
    const auto index = static_cast<size_t>(found - letters.begin());
    auto line = lines.end() - 1;
    while (line != lines.begin() && line->first > index) --line;
    return {CaretIn(*line, index), -LineHeight() * static_cast<float>(line - lines.begin())};
}

size_t TextLayout::OffsetAt(Vector2 point) const {
    if (lines.empty()) return 0;
    // Points above or below the text count for the first or last line.
    const float row = std::clamp(-point.y / LineHeight(), 0.0F, static_cast<float>(lines.size()) - 1);
    const Line& line = lines[static_cast<size_t>(row)];
    size_t index = line.first;
    if (direction == Direction::FromLeft) {
        while (index < line.end && letters[index].x + letters[index].advance / 2 < point.x) ++index;
    } else {
        // Where directions mix, x doesn't rise with the index, so all caret places of the line are
        // compared. The earlier one wins a tie.
        const auto distance = [&](size_t each) { return std::abs(CaretIn(line, each) - point.x); };
        for (size_t each = line.first; each <= line.end; ++each)
            index = distance(each) < distance(index) ? each : index;
    }
    return index < letters.size() ? letters[index].offset : textEnd;
}

// --- Drawing

// Puts letters on the pixels of the screen: upright text on whole ones, so that it is crisp.
class TextLayout::Pen {
public:
    Pen(const Placement& placement, std::vector<Run>& runs) : placement(placement), runs(runs) {
        const auto near = [](Vector2 a, Vector2 b) { return (a - b).Length() < 0.001F; };
        // Both axes must match those of the screen, unturned and without a stretch of their own.
        upright = near(placement.right, {1, 0}) && near(placement.below, {0, 1});
    }

    // `point` in pixels from the corner, on the base line.
    void Write(const Font& font, char32_t letter, Font::Look look, Vector2 point, uint32_t ink) {
        const Vector2 origin = placement.origin;
        if (upright) {
            // Rounds x to quarters of a pixel: 10.3 becomes 10.25, so the glyph is rendered with a
            // shift of 0.25 and set at 10. That needs no more than four shifts for a letter. The
            // origin is taken off again because Add puts it back.
            const float x = std::floor((origin.x + point.x) * 4 + 0.5F) / 4;
            look.shift = x - std::floor(x);
            point = Vector2{std::floor(x), std::floor(origin.y + point.y + 0.5F)} - origin;
        }
        const Font::Glyph& glyph = font.Render(letter, look);
        if (!glyph.page) return;
        // A new run starts at each change of page, even back to an earlier one. This keeps the
        // order of writing, so effects stay below the letters.
        if (runs.empty() || runs.back().page != glyph.page) runs.push_back({glyph.page, {}, {}});
        Add(runs.back(), glyph, point + glyph.offset, ink);
    }

private:
    void Add(Run& run, const Font::Glyph& glyph, Vector2 corner, uint32_t ink) {
        const Vector2 unit{1 / static_cast<float>(run.page->Width()), 1 / static_cast<float>(run.page->Height())};
        const Rectangle& area = glyph.area;
        // Taken before the corners are added, so that the second glyph of a run gets the indices
        // 4, 5, 6, 6, 7, 4.
        const int first = static_cast<int>(run.vertices.size());
        for (const Vector2 share : {Vector2{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
            const Vector2 inside{share.x * area.width, share.y * area.height};
            const Vector2 point = corner + inside;
            run.vertices.push_back({placement.origin + placement.right * point.x + placement.below * point.y,
                                    {(area.x + inside.x) * unit.x, (area.y + inside.y) * unit.y},
                                    ink});
        }
        for (const int step : {0, 1, 2, 2, 3, 0}) run.indices.push_back(first + step);
    }

    const Placement& placement;
    std::vector<Run>& runs;
    bool upright;
};

void TextLayout::Draw(Canvas& canvas, const Matrix& place, Vector2 corner, Color tint) const {
    if (lines.empty()) return;
    const Vector3 origin = canvas.ToScreen().Point(place.Point({corner.x, corner.y, 0}));
    const Vector3 along = canvas.ToScreen().Direction(place.right);
    const Vector3 down = canvas.ToScreen().Direction(-place.up);
    // Pixels for one unit of text height. Both axes are divided by it, so a sideways stretch stays
    // in `right`.
    const float scale = std::hypot(down.x, down.y);
    if (scale == 0) return;
    // The atlas generation is part of the comparison, so the triangles are written again when it
    // changes.
    const Placement placement{
        {origin.x, origin.y}, {along.x / scale, along.y / scale}, {down.x / scale, down.y / scale}, scale, tint,
        canvas.Opacity(),     GlyphAtlas::Shared().Generation()};
    if (!(placement == shown)) {  // Most texts stand still: they keep their triangles.
        shown = placement;
        runs.clear();
        if (style.Effect != TextEffect::None) Write(canvas, true);
        Write(canvas, false);
    }
    for (const Run& run : runs) canvas.Triangles(run.page, run.vertices, run.indices);
}

void TextLayout::Write(const Canvas& canvas, bool effect) const {
    Pen pen(shown, runs);
    const float reach = effect ? style.EffectSize * shown.scale : 0;
    const float outline = style.Effect == TextEffect::Outline ? reach : 0;
    const Vector2 shadow = style.Effect == TextEffect::Shadow ? Vector2{reach / 2, reach} : Vector2{};
    const float fontHeight = style.Face->Ascent() + style.Face->Descent();
    // Centers the font's height in the line: with a line of 30, a size of 20, an ascent of 0.8 and
    // a descent of 0.2, the base line is at 5 + 16 = 21.
    float baseLine = (LineHeight() - fontHeight * style.Size) / 2 + style.Face->Ascent() * style.Size;
    for (const Line& line : lines) {
        for (size_t index = line.first; index < line.end; ++index) {
            const Letter& letter = letters[index];
            const bool isHyphen = letter.code == SoftHyphen;
            if (letter.code == LeftToRight) continue;
            // A soft hyphen shows up only as the last letter of a line that was broken there.
            if (isHyphen && (index + 1 < line.end || line.ending != Ending::Broken)) continue;
            const Color own = effect ? style.EffectInk : letter.ink ? Color::FromHex(letter.ink) : style.Ink;
            pen.Write(*style.Face, isHyphen ? U'-' : letter.code, {style.Size * shown.scale, 0, outline, letter.bold},
                      Vector2{letter.x, baseLine} * shown.scale + shadow, canvas.Pack(own * shown.tint));
        }
        baseLine += LineHeight();
    }
}

}  // namespace Engine
