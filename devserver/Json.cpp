/*
 * Reads JSON leniently: what is missing or of an unsuitable kind becomes 0, an empty text, null or
 * an empty list instead of an exception. Number is the base of Whole and Flag, and Member that of
 * the lookups. Object and List, in contrast, change their parent, and return references into it
 * for the caller to fill.
 */
#include "devserver/Json.h"

#include <charconv>

namespace DevServer {

double Number(const Json& value) {
    if (value.is_double()) return value.get_double();
    if (value.is_int64()) return static_cast<double>(value.get_int64());
    if (value.is_uint64()) return static_cast<double>(value.get_uint64());
    if (value.is_bool()) return value.get_bool() ? 1 : 0;
    double number = 0;
    if (value.is_string()) {
        const std::string_view text = value.get_string();
        // Reads as far as the text is a number: "12 coins" gives 12, while "coins" leaves the 0.
        std::from_chars(text.data(), text.data() + text.size(), number);
    }
    return number;
}

int64_t Whole(const Json& value) {
    // Taken directly, since a double holds whole numbers exactly only up to 2^53.
    if (value.is_int64()) return value.get_int64();
    constexpr double Limit = 9e18;
    const double number = Number(value);
    // Beyond the limit the cast would be undefined. NaN fails both comparisons and gives 0, too;
    // 2.7 gives 2.
    return number > -Limit && number < Limit ? static_cast<int64_t>(number) : 0;
}

std::string Text(const Json& value) {
    if (value.is_string()) return std::string(value.get_string());
    return value.is_null() ? "" : boost::json::serialize(value);
}

bool Flag(const Json& value) {
    // "true" and "1" count as set, "false" and "0" don't.
    return value.is_string() ? value.get_string() == "true" || Number(value) != 0 : Number(value) != 0;
}

const Json& Member(const JsonObject& object, std::string_view key) {
    static const Json missing;
    const Json* value = object.if_contains(key);
    return value ? *value : missing;
}

const JsonList& ReadList(const JsonObject& object, std::string_view key) {
    static const JsonList none;
    const Json& member = Member(object, key);
    return member.is_array() ? member.get_array() : none;
}

// The library makes room for one more before it looks whether there is one, and moves what others hold.
static Json& KnownOrNew(JsonObject& parent, std::string_view key) {
    Json* known = parent.if_contains(key);
    return known ? *known : parent[key];
}

JsonObject& Object(JsonObject& parent, std::string_view key) {
    Json& member = KnownOrNew(parent, key);
    // A member of another kind is replaced, and its old value is lost.
    return member.is_object() ? member.get_object() : member.emplace_object();
}

JsonList& List(JsonObject& parent, std::string_view key) {
    Json& member = KnownOrNew(parent, key);
    return member.is_array() ? member.get_array() : member.emplace_array();
}

JsonObject* Find(JsonList& list, std::string_view key, const Json& value) {
    for (Json& item : list) {
        // The kind counts as well: the text "7" doesn't match the number 7. A null value matches
        // objects that lack the key.
        if (item.is_object() && Member(item.get_object(), key) == value) return &item.get_object();
    }
    return nullptr;
}

bool Remove(JsonList& list, std::string_view key, const Json& value) {
    for (auto item = list.begin(); item != list.end(); ++item) {
        if (!item->is_object() || Member(item->get_object(), key) != value) continue;
        // Erasing invalidates the iterator, so only the first match is removed.
        list.erase(item);
        return true;
    }
    return false;
}

}  // namespace DevServer
