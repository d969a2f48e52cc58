#include "engine/data/EnumNames.h"

#include <algorithm>

#include "engine/data/Text.h"

namespace Engine {

std::string EnumTable::NextName(std::string_view& names) {
    const size_t comma = names.find(',');
    const std::string_view name = Trim(names.substr(0, comma));
    names.remove_prefix(comma == std::string_view::npos ? names.size() : comma + 1);
    return std::string(name);
}

const std::string* EnumTable::NameOf(int64_t value) const {
    const auto found = std::ranges::find(entries, value, &EnumEntry::value);
    return found == entries.end() ? nullptr : &found->name;
}

std::optional<int64_t> EnumTable::Parse(std::string_view text, bool ignoreCase) const {
    if (const auto number = ParseWhole(text)) return number;
    int64_t combined = 0;
    for (const std::string& part : Split(text, ',')) {
        const std::string_view name = Trim(part);
        const auto found = std::ranges::find_if(entries, [&](const EnumEntry& entry) {
            return ignoreCase ? EqualIgnoringCase(entry.name, name) : entry.name == name;
        });
        if (found == entries.end()) return std::nullopt;
        combined |= found->value;
    }
    return combined;
}

}  // namespace Engine
