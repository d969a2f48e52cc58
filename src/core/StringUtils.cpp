/*
 * Writes numbers, percentages and byte counts in the style of the player's language, and turns
 * condition lists into JSON. The localized separator for thousands is the only text looked up; the
 * decimal mark and the form of the percent sign are derived from it.
 */
#include "core/StringUtils.h"

#include <array>
#include <cmath>

#include "core/ILocalization.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

const std::string& Separator() { return Loca::Get("string_format_separator_thousand"); }

// Languages that group by points write decimals behind a comma.
const char* DecimalMark() { return Separator() == "." ? "," : "."; }

// Groups the digits by three from the right.
std::string Group(std::string digits) {
    // Going from right to left keeps the places still to come valid. "1234567" gets separators at
    // 4 and then at 1; the loop ends at 3 or less, so none is ever put in front.
    for (size_t place = digits.size(); place > 3;) digits.insert(place -= 3, Separator());
    return digits;
}

}  // namespace

std::string StringUtils::FormatWhole(int64_t value) {
    // Negated as an unsigned number, because the smallest int64_t has no positive counterpart and
    // negating it directly would overflow.
    const uint64_t magnitude = value < 0 ? -static_cast<uint64_t>(value) : static_cast<uint64_t>(value);
    return (value < 0 ? "-" : "") + Group(std::to_string(magnitude));
}

std::string StringUtils::FormatNumber(float value) {
    // The sign is taken off first, or Group would count it as a digit: -123456 would become
    // "-,123,456".
    const std::string text = NumberText(std::abs(value));
    const size_t mark = text.find('.');
    const std::string sign = value < 0 ? "-" : "";
    if (mark == std::string::npos) return sign + Group(text);
    return sign + Group(text.substr(0, mark)) + DecimalMark() + text.substr(mark + 1);
}

// …and a blank before the sign, which stays on the line of its number.
const char* StringUtils::PercentSign() { return Separator() == "." ? "\u00A0%" : "%"; }

std::string StringUtils::BytesToString(int64_t byteCount) {
    constexpr std::array Units{"B", "KB", "MB", "GB", "TB", "PB", "EB"};
    auto amount = static_cast<double>(byteCount);
    size_t unit = 0;
    // 1536 is divided once and gives "1.5KB". Even the largest int64_t needs only six divisions,
    // which ends at "EB", the last unit.
    for (; std::abs(amount) >= 1024; amount /= 1024) ++unit;
    const double rounded = std::round(amount * 10) / 10;
    return Replace(NumberText(rounded), ".", DecimalMark()) + Units.at(unit);
}

Json StringUtils::StringToJson(const std::string& conditions) {
    constexpr std::array Members{"type", "value", "amount", "data"};
    Json list = Json::List();
    if (conditions.empty()) return list;
    for (const std::string& condition : Split(conditions, ';')) {
        const std::vector<std::string> fields = Split(condition, ':');
        Json object = Json::Object();
        // Fields beyond the fourth are ignored, and members without a field are not set: "a:1:2"
        // gives an object without "data". The values stay texts.
        for (size_t i = 0; i < std::min(fields.size(), Members.size()); ++i) object.Set(Members[i], fields[i]);
        list.Append(object);
    }
    return list;
}

}  // namespace Verantis::Core
