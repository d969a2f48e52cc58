#include "engine/data/JsonRecord.h"

#include <algorithm>
#include <boost/json.hpp>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Object.h"
#include "engine/data/Text.h"

namespace Engine {

static constexpr size_t LongestQuote = 60;  // Of a value that does not fit, in messages.

// The members of one record while it is at work. Lists of nested records share a vector, one behind the other.
class JsonFieldList {
public:
    JsonFieldList(std::vector<JsonField>& all, void* record, ListFields list) : all(all), begin(all.size()) {
        JsonFields fields(all);
        list(record, fields);
        end = next = all.size();
        next = begin;
    }
    JsonFieldList(const JsonFieldList&) = delete;
    JsonFieldList& operator=(const JsonFieldList&) = delete;
    ~JsonFieldList() { all.resize(begin); }

    size_t Size() const { return end - begin; }
    const JsonField& At(size_t index) const { return all[begin + index]; }

    // Members mostly arrive in the order in which the record lists them: the next one is tried first.
    const JsonField* Find(std::string_view key) {
        if (next < end && all[next].key == key) return &all[next++];
        const auto first = all.begin() + static_cast<std::ptrdiff_t>(begin);
        const auto last = all.begin() + static_cast<std::ptrdiff_t>(end);
        auto found = std::find_if(first, last, [key](const JsonField& field) { return field.key == key; });
        if (found == last) {
            found =
                std::find_if(first, last, [key](const JsonField& field) { return EqualIgnoringCase(field.key, key); });
        }
        if (found == last) return nullptr;
        next = static_cast<size_t>(found - all.begin()) + 1;
        return &*found;
    }

private:
    std::vector<JsonField>& all;
    size_t begin, end, next;
};

struct JsonSource::Context {
    std::shared_ptr<boost::json::value> root;
    JsonLists lists;
    std::vector<JsonField> fields;
};

void JsonSource::Read(const Json& json, JsonLists lists, void (*read)(const JsonSource&, void*), void* target) {
    Context context{json.node, lists, {}};
    read(JsonSource(json.Value(), context), target);
}

bool JsonSource::IsNull() const { return value.is_null(); }
bool JsonSource::IsEmptyList() const { return value.is_array() && value.get_array().empty(); }
bool JsonSource::IsEmptyText() const { return value.is_string() && value.get_string().empty(); }
bool JsonSource::ReplacesLists() const { return context.lists == JsonLists::Replace; }
Json JsonSource::Copy() const { return Json::Copy(value); }
Json JsonSource::Shared() const {
    return Json(std::shared_ptr<boost::json::value>(context.root, const_cast<boost::json::value*>(&value)));
}

bool JsonSource::Flag() const {
    if (value.is_bool()) return value.get_bool();
    if (value.is_int64()) return value.get_int64() == 1;
    return value.is_string() && value.get_string() == "1";
}

int64_t JsonSource::Whole(int64_t lowest, int64_t highest) const {
    std::optional<int64_t> number;
    if (value.is_int64()) {
        number = value.get_int64();
    } else if (value.is_string()) {
        number = ParseWhole(value.get_string());
    } else if (value.is_double() && std::abs(value.get_double()) < 9e18) {
        number = static_cast<int64_t>(std::nearbyint(value.get_double()));
    }
    if (!number || *number < lowest || *number > highest) Fail("a whole number that fits is expected");
    return *number;
}

double JsonSource::Number() const {
    if (value.is_double()) return value.get_double();
    if (value.is_number()) return value.to_number<double>();
    const auto number = value.is_string() ? ParseNumber(value.get_string()) : std::nullopt;
    if (!number) Fail("a number is expected");
    return *number;
}

void JsonSource::Text(std::string& target) const {
    if (value.is_string()) {
        target.assign(value.get_string().data(), value.get_string().size());
    } else if (value.is_structured()) {
        Fail("a text is expected");
    } else {
        target = Shared().Text();
    }
}

// A word that only a newer client knows must not cost the player the whole record.
int64_t JsonSource::Enum(const EnumTable* table) const {
    if (!table || !value.is_string()) return Whole(INT64_MIN, INT64_MAX);
    if (const auto member = table->Parse(value.get_string(), IgnoreCase)) return *member;
    const EnumEntry& first = table->Entries().front();
    LogWarning(Misfit("one of the known names is expected") + "; it reads as " + first.name);
    return first.value;
}

void JsonSource::Record(void* record, ListFields list) const {
    if (IsNull() || IsEmptyList()) return;
    if (!value.is_object()) Fail("an object is expected");
    JsonFieldList fields(context.fields, record, list);
    for (const auto& member : value.get_object()) {
        const JsonField* found = fields.Find(member.key());
        if (!found) continue;
        const JsonField field = *found;  // Nested records may move the list.
        field.type->read(JsonSource(member.value(), context, this, member.key()), field.member, field.conversion);
    }
}

size_t JsonSource::ListSize() const {
    if (value.is_object() && value.get_object().empty()) return 0;
    if (!value.is_array()) Fail("a list is expected");
    return value.get_array().size();
}

// Use of a missing object is no fault of the item's and goes on to the caller.
template <class Read>
void JsonSource::ReadOrSkip(const Read& read) const {
    try {
        read();
    } catch (const MissingObject&) {
        throw;
    } catch (const std::exception& error) {
        LogWarning("Skipped " + Place() + " of a JSON text: " + error.what());
    }
}

void JsonSource::EachItem(void (*read)(const JsonSource&, void*), void* list) const {
    if (ListSize() == 0) return;
    size_t position = 0;
    for (const boost::json::value& item : value.get_array()) {
        const JsonSource source(item, context, this, {}, position++);
        source.ReadOrSkip([&] { read(source, list); });
    }
}

void JsonSource::EachMember(void (*read)(const JsonSource&, std::string_view, void*), void* map) const {
    if (!value.is_object()) Fail("an object is expected");
    for (const auto& member : value.get_object()) {
        const JsonSource source(member.value(), context, this, member.key());
        source.ReadOrSkip([&] { read(source, member.key(), map); });
    }
}

int64_t JsonSource::KeyNumber() const {
    const auto number = ParseWhole(key);
    if (!number) Fail("a number is expected as key");
    return *number;
}

std::string JsonSource::Place() const {
    if (!parent) return "$";
    return parent->Place() + (parent->value.is_array() ? "[" + std::to_string(index) + "]" : "." + std::string(key));
}

std::string JsonSource::Misfit(const std::string& problem) const {
    return Place() + ": " + problem + ", not " + Shared().Compact().substr(0, LongestQuote);
}

void JsonSource::Fail(const std::string& problem) const { throw JsonError(Misfit(problem)); }

void JsonText::AppendRecord(std::string& text, void* record, ListFields list) {
    std::vector<JsonField> all;
    const JsonFieldList fields(all, record, list);
    char separator = '{';
    for (size_t i = 0; i < fields.Size(); ++i) {
        const JsonField& field = fields.At(i);
        if (!field.type->write) continue;
        text += std::exchange(separator, ',');
        Append(text, field.key);
        text += ':';
        field.type->write(text, field.member);
    }
    text += separator == '{' ? "{}" : "}";
}

void JsonDetail::CopyFields(void* from, ListFields fromFields, void* to, ListFields toFields) {
    std::vector<JsonField> all;
    const JsonFieldList sources(all, from, fromFields);
    std::vector<JsonField> others;
    JsonFieldList targets(others, to, toFields);
    for (size_t i = 0; i < sources.Size(); ++i) {
        const JsonField& source = sources.At(i);
        const JsonField* target = targets.Find(source.key);
        const bool sameType = target && source.type->copy && source.type->copy == target->type->copy;
        if (sameType) source.type->copy(source.member, target->member);
    }
}

}  // namespace Engine
