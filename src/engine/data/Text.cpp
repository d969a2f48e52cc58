#include "engine/data/Text.h"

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
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    const bool whole = error == std::errc() && end == text.data() + text.size() && !text.empty();
    return whole ? std::optional(value) : std::nullopt;
}

template <class T>
std::string ShortestText(T number) {
    std::array<char, 400> buffer{};
    const auto format = std::abs(number) < 1e15 && (number == 0 || std::abs(number) >= 1e-5)
                            ? std::chars_format::fixed
                            : std::chars_format::general;
    const auto [end, error] = std::to_chars(buffer.data(), buffer.data() + buffer.size(), number, format);
    return {buffer.data(), end};
}

}  // namespace

std::string_view Trim(std::string_view text) {
    const size_t begin = text.find_first_not_of(Blanks);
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
        if (&part != &parts.front()) text += separator;
        text += part;
    }
    return text;
}

std::string Replace(std::string_view text, std::string_view what, std::string_view with) {
    std::string result;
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

char32_t NextLetter(std::string_view text, size_t& offset) {
    constexpr char32_t Broken = 0xFFFD;
    const auto first = static_cast<unsigned char>(text[offset++]);
    if (first < 0x80) return first;
    const size_t following = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
    if (first < 0xC2 || first > 0xF4 || offset + following > text.size()) return Broken;
    char32_t letter = first & (0x3F >> following);
    for (size_t index = 0; index < following; ++index) {
        const auto byte = static_cast<unsigned char>(text[offset + index]);
        if ((byte & 0xC0) != 0x80) return Broken;
        letter = letter << 6 | (byte & 0x3F);
    }
    const bool overlong = (following == 2 && letter < 0x800) || (following == 3 && letter < 0x10000);
    if (overlong || letter > 0x10FFFF || (letter >= 0xD800 && letter < 0xE000)) return Broken;
    offset += following;
    return letter;
}

}  // namespace Engine
