/*
 * Trims, splits and replaces on plain bytes, converts numbers through charconv, which ignores the
 * locale, and handles Unicode through utf8proc. CodePoints and Utf8 are the two ends of the
 * Unicode part: LowerCase decodes, maps each code point and encodes again, and NameContains builds
 * on it. Malformed numbers give nullopt, malformed UTF-8 gives U+FFFD.
 */
#include "engine/data/Text.h"

#include <utf8proc.h>

#include <algorithm>
#include <array>
#include <charconv>

namespace Engine {

namespace {

constexpr std::string_view Blanks = " \t\r\n\f\v";

constexpr char LowerAscii(char letter) {
    return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter - 'A' + 'a') : letter;
}

template <class T>
std::optional<T> Parse(std::string_view text) {
    text = Trim(text);
    // from_chars takes no plus sign, so one is dropped here. In "+-5" it stays and makes the parse
    // fail.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // from_chars stops at the first character that doesn't fit: "12x" reads 12 but leaves end at
    // the x. A number out of range sets error, so it is refused too.
    const bool whole = error == std::errc() && end == text.data() + text.size() && !text.empty();
    return whole ? std::optional(value) : std::nullopt;
}

template <class T>
std::string ShortestText(T number) {
    std::array<char, 400> buffer{};
    // Plain digits from 0.00001 up to just below 1e15, an exponent outside: 1e14 gives
    // 100000000000000, 1e15 gives 1e+15. Zero needs its own case, being below the lower bound.
    const auto format = std::abs(number) < 1e15 && (number == 0 || std::abs(number) >= 1e-5)
                            ? std::chars_format::fixed
                            : std::chars_format::general;
    const auto [end, error] = std::to_chars(buffer.data(), buffer.data() + buffer.size(), number, format);
    return {buffer.data(), end};
}

}  // namespace

std::string_view Trim(std::string_view text) {
    const size_t begin = text.find_first_not_of(Blanks);
    // Without this, a text of blanks only would make substr throw.
    if (begin == std::string_view::npos) return {};
    return text.substr(begin, text.find_last_not_of(Blanks) - begin + 1);
}

std::vector<std::string> Split(std::string_view text, char separator) {
    std::vector<std::string> parts;
    for (size_t end = text.find(separator); end != std::string_view::npos; end = text.find(separator)) {
        parts.emplace_back(text.substr(0, end));
        text.remove_prefix(end + 1);
    }
    parts.emplace_back(text);
    return parts;
}

std::string Join(const std::vector<std::string>& parts, std::string_view separator) {
    std::string text;
    for (const std::string& part : parts) {
        // Compares addresses, not contents, so equal parts still get a separator between them.
        if (&part != &parts.front()) text += separator;
        text += part;
    }
    return text;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string result;
    // An empty text would be found at 0 forever, so it skips the loop. The search goes on behind
    // each match and doesn't look at what was inserted: "aaa" with "aa" replaced by "b" gives
    // "ba".
    for (size_t found = what.empty() ? std::string_view::npos : text.find(what); found != std::string_view::npos;
         found = text.find(what)) {
        result.append(text.substr(0, found)).append(with);
        text.remove_prefix(found + what.size());
    }
    return result.append(text);
}

bool EqualIgnoringCase(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b, {}, LowerAscii, LowerAscii);
}

std::optional<int64_t> ParseWhole(std::string_view text) { return Parse<int64_t>(text); }
std::optional<double> ParseNumber(std::string_view text) { return Parse<double>(text); }
std::string NumberText(double number) { return ShortestText(number); }
std::string NumberText(float number) { return ShortestText(number); }

std::string NumberText(double number, int decimals) {
    // With a sign, a point and at most 50 decimals that makes 361 characters, which fit.
    std::array<char, 400> text{};  // The largest number has 309 digits.
    const auto end =
        std::to_chars(text.begin(), text.end(), number, std::chars_format::fixed, std::min(decimals, 50)).ptr;
    return {text.begin(), end};
}

char32_t NextLetter(std::string_view text, size_t& offset) {
    utf8proc_int32_t letter = 0;
    const auto* const bytes = reinterpret_cast<const utf8proc_uint8_t*>(text.data() + offset);
    const utf8proc_ssize_t read = utf8proc_iterate(bytes, static_cast<utf8proc_ssize_t>(text.size() - offset), &letter);
    // utf8proc gives a negative count for a broken sequence; moving on by one byte keeps the
    // callers' loops from standing still. The offset must lie before the end of the text.
    offset += static_cast<size_t>(std::max<utf8proc_ssize_t>(read, 1));
    return read > 0 ? static_cast<char32_t>(letter) : U'\uFFFD';
}

std::u32string CodePoints(std::string_view utf8) {
    std::u32string letters;
    for (size_t offset = 0; offset < utf8.size();) letters += NextLetter(utf8, offset);
    return letters;
}

std::string Utf8(std::u32string_view codePoints) {
    std::string result;
    for (const char32_t letter : codePoints) {
        std::array<utf8proc_uint8_t, 4> bytes{};
        const utf8proc_ssize_t size = utf8proc_encode_char(static_cast<utf8proc_int32_t>(letter), bytes.data());
        // A value above U+10FFFF has size 0 and is left out.
        result.append(bytes.begin(), bytes.begin() + size);
    }
    return result;
}

std::string AsciiText(std::string_view utf8) {
    std::string result;
    for (const char32_t letter : CodePoints(utf8)) result += letter < 128 ? static_cast<char>(letter) : '?';
    return result;
}

std::string LowerCase(std::string_view utf8) {
    std::u32string letters = CodePoints(utf8);
    for (char32_t& letter : letters) letter = static_cast<char32_t>(utf8proc_tolower(utf8proc_int32_t(letter)));
    return Utf8(letters);
}

// Nobody sees the soft hyphens of a name, or types them.
bool NameContains(std::string_view name, std::string_view typed) {
    constexpr std::string_view SoftHyphen = "\u00AD";
    // A typed text of blanks only is trimmed to nothing and matches every name.
    return LowerCase(Replace(name, SoftHyphen, "")).find(LowerCase(Trim(typed))) != std::string::npos;
}

std::string WithoutMark(std::string text) {
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    return text;
}

LetterKind KindOf(char32_t letter) {
    // Unicode counts these as control characters, which would end as Other below.
    const bool control = (letter >= U'\t' && letter <= U'\r') || letter == U'\u0085';  // Line breaks and tabs.
    if (control) return LetterKind::Space;
    const utf8proc_category_t category = utf8proc_category(static_cast<utf8proc_int32_t>(letter));
    // The ranges rely on the order of utf8proc's category enum, where the members of each group
    // stand together. Combining marks, Roman numeral signs and fractions such as ½ fall in none of
    // them and come out as Other.
    if (category >= UTF8PROC_CATEGORY_LU && category <= UTF8PROC_CATEGORY_LO) return LetterKind::Letter;
    if (category == UTF8PROC_CATEGORY_ND) return LetterKind::Digit;
    if (category >= UTF8PROC_CATEGORY_PC && category <= UTF8PROC_CATEGORY_PO) return LetterKind::Punctuation;
    if (category >= UTF8PROC_CATEGORY_SM && category <= UTF8PROC_CATEGORY_SO) return LetterKind::Symbol;
    const bool space = category >= UTF8PROC_CATEGORY_ZS && category <= UTF8PROC_CATEGORY_ZP;
    return space ? LetterKind::Space : LetterKind::Other;
}

}  // namespace Engine
