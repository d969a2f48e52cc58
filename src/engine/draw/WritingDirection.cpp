/*
 * Finds out with FriBidi in which direction letters run, and prepares them for drawing from left
 * to right. JoinLetters and OrderOfLine both build an `Analysis`, whose types and levels the later
 * library calls need, and both change the given text in place, letter for letter. The direction of
 * a whole text is decided apart from that, by its first letter and by a count.
 */
#include "engine/draw/WritingDirection.h"

#include <fribidi.h>

#include <algorithm>
#include <new>
#include <numeric>

namespace Engine {

namespace {

// The library returns the highest level plus one, so 0 can only mean failure.
void CheckMemory(FriBidiLevel result) {
    if (result == 0) throw std::bad_alloc();
}

// What the library works out about a text.
struct Analysis {
    // `letters` points into the text, which must therefore outlive the analysis and keep its
    // length.
    Analysis(std::u32string& text, FriBidiParType direction)
        : length(static_cast<FriBidiStrIndex>(text.size())),
          letters(reinterpret_cast<FriBidiChar*>(text.data())),
          types(text.size()),
          levels(text.size()) {
        std::vector<FriBidiBracketType> brackets(text.size());
        fribidi_get_bidi_types(letters, length, types.data());
        fribidi_get_bracket_types(letters, length, types.data(), brackets.data());
        CheckMemory(
            fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()));
        // The call has replaced a direction left open by the one it found.
        base = direction;
    }

    FriBidiStrIndex length;
    FriBidiChar* letters;
    std::vector<FriBidiCharType> types;
    std::vector<FriBidiLevel> levels;
    FriBidiParType base;
};
static_assert(sizeof(char32_t) == sizeof(FriBidiChar));

}  // namespace

bool IsWrittenFromRight(char32_t letter) {
    // The later ranges hold the joined forms of Arabic letters, so the answer stays the same after
    // JoinLetters.
    return (letter >= 0x590 && letter < 0x900) || (letter >= 0xFB1D && letter < 0xFE00) ||
           (letter >= 0xFE70 && letter < 0xFEFF) || (letter >= 0x10800 && letter < 0x11000);
}

// The interface's own texts are written from the left, whoever is named in them: first, or with a name longer than the
// rest.
bool IsMostlyFromRight(const std::u32string& text) {
    const auto isLetter = [](char32_t letter) { return FRIBIDI_IS_LETTER(fribidi_get_bidi_type(letter)); };
    const auto first = std::ranges::find_if(text, isLetter);
    if (first == text.end() || !IsWrittenFromRight(*first)) return false;
    // A tie counts as from the left: with three Hebrew and three Latin letters, 6 > 6 fails.
    return 2 * std::ranges::count_if(text, IsWrittenFromRight) > std::ranges::count_if(text, isLetter);
}

void JoinLetters(std::u32string& text) {
    const Analysis analysis(text, FRIBIDI_PAR_ON);
    std::vector<FriBidiArabicProp> joining(text.size());
    fribidi_get_joining_types(analysis.letters, analysis.length, joining.data());
    fribidi_join_arabic(analysis.types.data(), analysis.length, analysis.levels.data(), joining.data());
    // This flag asks for joined forms without ligatures, so no letter is swallowed and places in
    // the text stay valid.
    fribidi_shape_arabic(FRIBIDI_FLAG_SHAPE_ARAB_PRES, analysis.levels.data(), analysis.length, joining.data(),
                         analysis.letters);
}

LineOrder OrderOfLine(std::u32string& line, bool fromRight) {
    Analysis analysis(line, fromRight ? FRIBIDI_PAR_RTL : FRIBIDI_PAR_LTR);
    fribidi_shape_mirroring(analysis.levels.data(), analysis.length, analysis.letters);
    std::vector<FriBidiStrIndex> places(line.size());
    // The library moves these numbers as it would the letters: "ab" and two Hebrew letters in a
    // line from the left give 0, 1, 3, 2.
    std::iota(places.begin(), places.end(), 0);
    CheckMemory(fribidi_reorder_line(FRIBIDI_FLAGS_DEFAULT, analysis.types.data(), analysis.length, 0, analysis.base,
                                     analysis.levels.data(), nullptr, places.data()));
    LineOrder order{{places.begin(), places.end()}, {}};
    for (const FriBidiLevel level : analysis.levels) order.IsFromRight.push_back(FRIBIDI_LEVEL_IS_RTL(level) != 0);
    return order;
}

}  // namespace Engine
