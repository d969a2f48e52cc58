/*
 * Checks the text helpers: enum names in both directions, splitting and joining, numbers as text,
 * and Unicode. Most tests are tables of input and expected result, where an empty optional means
 * that the input was refused.
 */
#include "engine/data/Text.h"

#include <gmock/gmock.h>

#include "engine/data/EnumNames.h"

namespace Engine {
namespace {

using testing::ElementsAre;

// The values leave a gap at 2 and start at 1, so a name cannot be found by using the value as an
// index.
enum class Rarity { Common = 1, Rare = 3, Unique = 4 };
ENUM_NAMES(Rarity, Common, Rare, Unique)

TEST(EnumNames, GoBothWays) {
    // A list of names is combined into one value, 1 and 4 into 5, even if no member has it.
    // Numbers pass without a check for membership, hence 99, but one unknown word refuses the
    // whole list.
    const struct {
        const char* text;
        bool ignoreCase;
        std::optional<Rarity> expected;
    } cases[] = {
        {"Rare", false, Rarity::Rare},    {"rare", false, std::nullopt}, {"rARE", true, Rarity::Rare},
        {"3", false, Rarity::Rare},       {"99", false, Rarity(99)},     {" Common , Unique ", false, Rarity(5)},
        {"Common,x", true, std::nullopt}, {"", true, std::nullopt},
    };
    for (const auto& test : cases) EXPECT_EQ(ParseEnum<Rarity>(test.text, test.ignoreCase), test.expected) << test.text;
    EXPECT_EQ(EnumName(Rarity::Unique), "Unique");
    EXPECT_EQ(EnumName(Rarity(99)), "99");
    EXPECT_FALSE(IsEnumMember(Rarity(99)));
    EXPECT_THAT(EnumValues<Rarity>(), ElementsAre(Rarity::Common, Rarity::Rare, Rarity::Unique));
}

TEST(Text, SplitsAndJoins) {
    EXPECT_THAT(Split("a,,b", ','), ElementsAre("a", "", "b"));
    EXPECT_THAT(Split("", ','), ElementsAre(""));
    // An empty first piece still gets its separator.
    EXPECT_EQ(Join({"", "a", "b"}, ", "), ", a, b");
    // The replaced text is not searched again, which would never end here; each of the three
    // letters simply becomes two.
    EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
    EXPECT_EQ(Replace("abc", "", "x"), "abc");
    EXPECT_EQ(Trim(" \r\n a b\t"), "a b");
    EXPECT_EQ(Trim(" "), "");
}

TEST(Text, ReadsAndWritesNumbers) {
    const std::pair<const char*, std::optional<double>> numbers[] = {
        {"55.5", 55.5}, {" +3 ", 3}, {"-1e3", -1000}, {"1,5", {}}, {"", {}}, {"12px", {}}, {"+-1", {}}, {"0x10", {}}};
    for (const auto& [text, number] : numbers) EXPECT_EQ(ParseNumber(text), number) << text;
    EXPECT_EQ(ParseWhole("-17"), -17);
    EXPECT_EQ(ParseWhole("5.0"), std::nullopt);
    // Too large for 64 bits: refused, not cut to the nearest limit.
    EXPECT_EQ(ParseWhole("99999999999999999999"), std::nullopt);
    const std::pair<double, const char*> texts[] = {
        {0.5, "0.5"}, {50, "50"}, {-0.1, "-0.1"}, {123456789, "123456789"}, {1e300, "1e+300"}, {1e-9, "1e-09"}};
    for (const auto& [number, text] : texts) EXPECT_EQ(NumberText(number), text);
    // Widened to double, 0.1F is about 0.100000001; the text must be the shortest one for a float.
    EXPECT_EQ(NumberText(0.1F), "0.1");
}

TEST(Text, KnowsUnicode) {
    EXPECT_EQ(CodePoints("aä€😀"), U"aä€😀");
    EXPECT_EQ(Utf8(U"aä€😀"), "aä€😀");
    // A stray byte and a sequence cut off by the end each become one replacement character.
    EXPECT_EQ(CodePoints("a\xff\xc3"), U"a\uFFFD\uFFFD");
    // One question mark stands for one code point, not for each of its bytes.
    EXPECT_EQ(AsciiText("Zoë 😀"), "Zo? ?");
    EXPECT_EQ(LowerCase("ÄÖ Zoo ΣЖ"), "äö zoo σж");
    // The soft hyphen, the case and the outer spaces are ignored, but a space within the search
    // text counts, as the next line shows.
    EXPECT_TRUE(NameContains("Spring\u00ADbrunnen", " GBRU "));
    EXPECT_FALSE(NameContains("Springbrunnen", "brunnen in"));
    const std::pair<char32_t, LetterKind> kinds[] = {
        {U'ß', LetterKind::Letter},      {U'語', LetterKind::Letter},    {U'٣', LetterKind::Digit},
        {U'«', LetterKind::Punctuation}, {U'€', LetterKind::Symbol},     {U'😀', LetterKind::Symbol},
        {U'\t', LetterKind::Space},      {U'\u00A0', LetterKind::Space}, {U'\x1b', LetterKind::Other}};
    for (const auto& [letter, kind] : kinds) EXPECT_EQ(KindOf(letter), kind) << uint32_t(letter);
}

}  // namespace
}  // namespace Engine
