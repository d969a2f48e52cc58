#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

// Gives an enumeration its names, in the order of the list. Stands right behind the enumeration, in its namespace:
//
//     enum class CardRarity { Common = 1, Rare = 3 };
//     ENUM_NAMES(CardRarity, Common, Rare)
//
//     EnumName(CardRarity::Rare) == "Rare";  ParseEnum<CardRarity>("rare", IgnoreCase) == CardRarity::Rare;
#define ENUM_NAMES(Type, ...)                                                \
    [[maybe_unused]] inline const ::Engine::EnumTable& EnumTableOf(Type) {   \
        using enum Type;                                                     \
        static const ::Engine::EnumTable table(#__VA_ARGS__, {__VA_ARGS__}); \
        return table;                                                        \
    }

namespace Engine {

struct EnumEntry {
    std::string name;
    int64_t value;
};

class EnumTable {
public:
    template <class T>
    EnumTable(std::string_view names, std::initializer_list<T> members) {
        for (const T member : members) entries.push_back({NextName(names), static_cast<int64_t>(member)});
    }

    const std::vector<EnumEntry>& Entries() const { return entries; }
    const std::string* NameOf(int64_t value) const;
    // A name, a number, or a comma list of names, whose values are combined.
    std::optional<int64_t> Parse(std::string_view text, bool ignoreCase) const;

private:
    static std::string NextName(std::string_view& names);
    std::vector<EnumEntry> entries;
};

inline constexpr bool IgnoreCase = true;

template <class T>
concept NamedEnum = std::is_enum_v<T> && requires { EnumTableOf(T{}); };

// The name, or the number's digits for a value without one.
template <NamedEnum T>
std::string EnumName(T value) {
    const std::string* name = EnumTableOf(value).NameOf(static_cast<int64_t>(value));
    return name ? *name : std::to_string(static_cast<int64_t>(value));
}

template <NamedEnum T>
bool IsEnumMember(T value) {
    return EnumTableOf(value).NameOf(static_cast<int64_t>(value)) != nullptr;
}

// Numbers are taken as they are, members or not; nothing for a text that is neither name nor number.
template <NamedEnum T>
std::optional<T> ParseEnum(std::string_view text, bool ignoreCase = false) {
    const auto value = EnumTableOf(T{}).Parse(text, ignoreCase);
    return value ? std::optional(static_cast<T>(*value)) : std::nullopt;
}

template <NamedEnum T>
std::vector<T> EnumValues() {
    std::vector<T> values;
    for (const EnumEntry& entry : EnumTableOf(T{}).Entries()) values.push_back(static_cast<T>(entry.value));
    return values;
}

}  // namespace Engine
