#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::string_view Trim(std::string_view text);                           // White space at both ends.
std::vector<std::string> Split(std::string_view text, char separator);  // "a,,b" has three parts, "" has one.
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view what, std::string_view with);  // Every occurrence.
bool EqualIgnoringCase(std::string_view a, std::string_view b);  // For keys and names: ASCII letters.

// Numbers and texts, the same in every locale. Parsing takes the whole text (blanks around it are fine) or nothing.
std::optional<int64_t> ParseWhole(std::string_view text);
std::optional<double> ParseNumber(std::string_view text);
std::string NumberText(double number);  // The shortest text that reads back the same: "0.5", "50".
std::string NumberText(float number);
std::string NumberText(double number, int decimals);  // "0.50"

// Unicode. Broken bytes of a UTF-8 text read as U+FFFD, one each.
char32_t NextLetter(std::string_view text, size_t& offset);  // The one at the offset, which moves behind it.
std::u32string CodePoints(std::string_view utf8);
std::string Utf8(std::u32string_view codePoints);
std::string AsciiText(std::string_view utf8);  // "Zoë" becomes "Zo?".
std::string LowerCase(std::string_view utf8);
bool NameContains(std::string_view name, std::string_view typed);  // As people search: in letters of any case.
std::string WithoutMark(std::string text);                         // The byte-order mark that some files begin with.

enum class LetterKind { Letter, Digit, Punctuation, Symbol, Space, Other };
LetterKind KindOf(char32_t letter);

}  // namespace Engine
