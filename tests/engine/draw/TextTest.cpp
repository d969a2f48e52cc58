/*
 * Measures text and compares one layout with another, so that hardly an expected number depends on
 * the font itself. Broken reads the carets of a finished layout and turns them back into a string
 * with marks, which lets the tests on line breaks compare plain text. The other tests ask for
 * sizes, line counts, carets and letter widths. They share one font through Style(), but each
 * works on its own copy of the style and may change it.
 */
#include "engine/draw/Text.h"

#include <gtest/gtest.h>

#include "engine/data/Files.h"
#include "engine/draw/Font.h"

namespace Engine {
namespace {

// The function given to the font holds its own share of the fallback, so the caller need not keep
// it. A font file that is not there ends the test at value() with an exception.
std::shared_ptr<const Font> ReadFont(const char* path, std::shared_ptr<const Font> fallback = nullptr) {
    return std::make_shared<Font>(ReadFile(path).value(), [fallback] { return fallback; });
}

TextStyle Style() {
    // Read on the first call and kept for all later ones. The style around it is made anew each
    // time, so a changed Size or Fit stays within its test.
    static const std::shared_ptr<const Font> font =
        ReadFont("/usr/share/fonts/truetype/quicksand/Quicksand-Bold.ttf",
                 ReadFont("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf"));
    TextStyle style;
    style.Face = font;
    style.Size = 20;
    return style;
}

// The text as it is broken, with "|" in front of each new line.
std::string Broken(const std::string& text, const TextStyle& style, Vector2 room) {
    const TextLayout layout(text, style, room);
    std::string broken;
    float line = 0;
    for (size_t offset = 0; offset < text.size(); ++offset) {
        const float y = layout.Caret(offset).y;
        // The y of a caret falls from line to line, so a lower one means that a new line has
        // begun. The comparison starts at 0: a first line below that would get a mark as well.
        if (y < line) broken += '|';
        line = y;
        broken += text[offset];
    }
    return broken;
}

TEST(TextTest, BreaksLinesToTheWidth) {
    TextStyle style = Style();
    const float width = TextLayout("sleeping lion", style).Size().x;
    // The room is just as wide as "sleeping lion". A space or a hyphen stays at the end of the
    // line it closes, and "12-fold" goes over whole. A word wider than the room is cut between
    // letters: the 24 letters of the double hippopotamus become 10, 10 and 4. Two line feeds in a
    // row leave an empty line.
    const std::pair<std::string, std::string> cases[] = {
        {"sleeping lion", "sleeping lion"},          {"a sleeping lion", "a sleeping |lion"},
        {"a\nlion\n\nb", "a\n|lion\n|\n|b"},         {"hippopotamushippopotamus", "hippopotam|ushippopot|amus"},
        {"well-fed sleeping", "well-fed |sleeping"}, {"sleepy well-fed", "sleepy well-|fed"},
        {"behind it 3x lion", "behind it |3x lion"}, {"3 hippopotamus", "3 |hippopotam|us"},
        {"sleeping 12-fold", "sleeping |12-fold"},
    };
    for (const auto& [text, broken] : cases) EXPECT_EQ(Broken(text, style, {width, 500}), broken);
    const float wide = TextLayout("the sleeping old lion", style).Size().x;
    // A short last word does not stand alone: "lion" goes down to "roars" although it had room
    // above, and "2" goes along with its "lions". A long last word may stand alone, a line feed in
    // the text is kept where it is, and the words before a line feed are treated like those at the
    // end.
    const std::pair<std::string, std::string> ends[] = {
        {"the sleeping old lion roars", "the sleeping old |lion roars"},
        {"the sleeping 2 lions roar", "the sleeping |2 lions roar"},
        {"the sleeping old lion hippopotamus", "the sleeping old lion |hippopotamus"},
        {"the sleeping old lion\nroars", "the sleeping old lion\n|roars"},
        {"the sleeping old lion roars\na", "the sleeping old |lion roars\n|a"},
    };
    for (const auto& [text, broken] : ends) EXPECT_EQ(Broken(text, style, {wide, 500}), broken);
    EXPECT_EQ(TextLayout("a<br>b", style).LineCount(), 2);
    EXPECT_EQ(TextLayout("ends with a line feed\n", style).LineCount(), 2);
}

TEST(TextTest, LongWordsMayBeDivided) {
    const TextStyle style = Style();
    // The soft hyphen between the halves is seen only where the line is broken at it.
    const std::string word = "hippo\u00ADpotamus";
    // "potamus" is the wider half, so "hippo-" fits above it and the size of the whole is exactly
    // this width.
    const float width = TextLayout("potamus", style).Size().x;
    EXPECT_EQ(TextLayout(word, style, {width, 500}).LineCount(), 2);
    EXPECT_EQ(TextLayout(word, style, {width, 500}).Size().x, width);
    EXPECT_NEAR(TextLayout(word, style).Size().x, TextLayout("hippopotamus", style).Size().x, 1);
    const float tooNarrow = TextLayout("hippo", style).Size().x;
    EXPECT_EQ(TextLayout(word, style, {tooNarrow, 500}).LineCount(), 3) << "the hyphen needs room, too";
    const float withHyphen = TextLayout("sleeping hippo-", style).Size().x;
    // "hippo-" would fit behind "sleeping", but the text needs two lines either way, so the word
    // stays whole.
    EXPECT_EQ(Broken("sleeping " + word, style, {withHyphen, 500}), "sleeping |" + word) << "it takes no further line";
}

TEST(TextTest, MarkupTakesNoRoom) {
    const TextStyle style = Style();
    const Vector2 plain = TextLayout("red lion", style).Size();
    // The last [-] has nothing left to close and still takes no room.
    EXPECT_EQ(TextLayout("[FF0000]red[-] lion[-]", style).Size(), plain);
    EXPECT_GT(TextLayout("[b]red[/b] lion", style).Size().x, plain.x);
    EXPECT_GT(TextLayout("[reddish] lion", style).Size().x, plain.x) << "what is no mark is text";
    TextStyle typed = style;
    typed.Markup = false;
    const std::string marked = "[FF0000]red[-]<br> lion";
    EXPECT_GT(TextLayout(marked, typed).Size().x, plain.x);
    // WithoutMarkup makes a text that is drawn letter by letter even where markup is on. The
    // height is compared too, so its <br> must not break the line.
    EXPECT_EQ(TextLayout(WithoutMarkup(marked), style).Size(), TextLayout(marked, typed).Size());
}

TEST(TextTest, FitsIntoItsRoom) {
    TextStyle style = Style();
    const std::string text = "A very long name of a zoo that does not fit";
    // One line high and too narrow for the text, which therefore goes beyond it as long as no fit
    // is set.
    const Vector2 room{200, TextLayout("A", style).Size().y};
    EXPECT_GT(TextLayout(text, style, room).Size().y, room.y);
    for (const TextFit fit : {TextFit::Shrink, TextFit::Ellipsis}) {
        style.Fit = fit;
        const TextLayout layout(text, style, room);
        EXPECT_EQ(layout.LineCount(), fit == TextFit::Shrink ? 2 : 1) << "two small lines fit as well";
        EXPECT_LE(layout.Size().x, room.x);
        // Fitting must not overdo it: a text shrunk or cut far more than needed would stay below
        // 160 of the 200.
        EXPECT_GT(layout.Size().x, room.x * 0.8F);
        EXPECT_LE(layout.Size().y, room.y + 0.01F);
    }

    const float line = TextLayout("A", style).LineHeight();
    // The style still has Ellipsis from the last round of the loop. The room lacks a tenth for the
    // second line, so that line is dropped.
    EXPECT_EQ(TextLayout("Ada\nBen", style, {200, 2 * line - 0.1F}).LineCount(), 1);

    style.Fit = TextFit::Shrink;
    const std::string endless(10'000, 'W');
    EXPECT_LE(TextLayout(endless, style, room).Size().y, room.y);
    const float full = TextLayout("A", style).LineHeight();
    const float word = TextLayout("hippopotamus", style).Size().x;
    // At 0.9 of its width the word needs letters only a little smaller, so the text shrinks. At
    // 0.5 they would be half as large, so they keep their size and the word is broken instead. A
    // text of a single word is shrunk even at 0.6.
    EXPECT_LT(TextLayout("a hippopotamus", style, {word * 0.9F, 500}).LineHeight(), full) << "keeps the word whole";
    EXPECT_EQ(TextLayout("a hippopotamus", style, {word * 0.5F, 500}).LineHeight(), full) << "breaks it";
    EXPECT_EQ(TextLayout("hippopotamus", style, {word * 0.6F, 500}).LineCount(), 1) << "alone it may be small";
}

TEST(TextTest, CaretAndLetterFindEachOther) {
    TextStyle style = Style();
    style.Align = TextAlign::Center;
    const std::string text = "Bär und Löwe\nund Panda";
    const TextLayout layout(text, style, {300, 100});
    // Goes one past the last byte, because the caret may also stand behind the last letter.
    for (size_t offset = 0; offset <= text.size(); ++offset) {
        // In UTF-8 the later bytes of a letter begin with the bits 10. "ä" is C3 A4, and A4 & C0
        // is 80, so only its first byte is tried.
        if (offset < text.size() && (text[offset] & 0xC0) == 0x80) continue;  // Inside a letter.
        const Vector2 caret = layout.Caret(offset);
        // Since y grows upwards, 5 less is further down in the same line, and the 0.1 lies just
        // right of the caret.
        EXPECT_EQ(layout.OffsetAt({caret.x + 0.1F, caret.y - 5}), offset);
    }
    // Points outside of the text go to the nearest end: above and left to its beginning, below and
    // right to its last place.
    EXPECT_EQ(layout.OffsetAt({-50, 50}), 0);
    EXPECT_EQ(layout.OffsetAt({500, -500}), text.size());
}

TEST(TextTest, TakesMissingLettersFromTheFallback) {
    const TextStyle style = Style();
    const auto fallback = ReadFont("/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf");
    EXPECT_EQ(style.Face->Advance(U'Ж'), fallback->Advance(U'Ж'));
    // A letter that the font has itself must not come from the fallback.
    EXPECT_NE(style.Face->Advance(U'W'), fallback->Advance(U'W'));
    EXPECT_LT(style.Face->Kerning(U'A', U'V'), 0);
    EXPECT_GT(style.Face->Advance(U'🦁'), 0.2F) << "a box: nobody knows this one";
    EXPECT_EQ(style.Face->Advance(U'\u200D'), 0) << "it only joins others";
}

TEST(TextTest, TheToneOfAHandTakesNoRoom) {
    const auto symbols = ReadFont("/usr/share/fonts/truetype/ancient-scripts/Symbola_hint.ttf");
    // The tone is a character of its own that follows the hand and colours it, so it must not move
    // on what comes next.
    EXPECT_GT(symbols->Advance(U'👍'), 0);
    EXPECT_EQ(symbols->Advance(U'🏽'), 0);
}

// What is written from the right stands so, inside of other texts too, and the caret goes along.
TEST(TextTest, WritesFromTheRight) {
    const std::string name = "נועה";
    const TextLayout alone(name, Style());
    float before = alone.Size().x + 1;
    // Each of the four letters takes two bytes, so the carets are at 0, 2, 4, 6 and 8. They go
    // from the right edge to 0, and the extra 1 in "before" lets the first one pass as smaller.
    for (size_t offset = 0; offset <= name.size(); offset += 2) {
        const Vector2 caret = alone.Caret(offset);
        EXPECT_LT(caret.x, before);
        EXPECT_EQ(alone.OffsetAt(caret), offset);
        before = caret.x;
    }
    EXPECT_EQ(before, 0);

    const TextLayout sentence(name + " has helped you", Style());
    EXPECT_LT(sentence.Caret(2).x, sentence.Caret(name.size() + 1).x) << "the sentence begins at the left";
    EXPECT_LT(sentence.Caret(4).x, sentence.Caret(2).x);
    EXPECT_EQ(TextLayout("Von " + name, Style()).Caret(0).x, 0) << "this one too";
    // By the usual rules for mixed directions, a number behind a word written from the right would
    // stand at its left. A name that went through WithoutMarkup must keep the date at its right.
    const std::string dated = WithoutMarkup(name) + " 29.12. Good morning";
    EXPECT_LT(TextLayout(dated, Style()).Caret(2).x, TextLayout(dated, Style()).Caret(dated.find("12")).x);
    EXPECT_LT(TextLayout("ليلى", Style()).Size().x, TextLayout("ل ي ل ى", Style()).Size().x * 0.8F) << "joined";
}

TEST(TextTest, SurvivesBrokenInput) {
    EXPECT_THROW(Font("no font at all"), std::runtime_error);
    EXPECT_EQ(TextLayout("text without a font", {}).Size(), Vector2{});
    EXPECT_EQ(TextLayout("", Style()).LineCount(), 1);
    // C3 lacks its second byte, FF never occurs in UTF-8, and the text ends before the third byte
    // of E2 82. Reading must neither stop there nor run past the end.
    EXPECT_GT(TextLayout("\xC3 broken \xFF bytes \xE2\x82", Style()).Size().x, 0);
}

}  // namespace
}  // namespace Engine
