#pragma once

// How members of each type are read and written; part of JsonRecord.h.
namespace Engine {

struct JsonType {
    void (*read)(const JsonSource& source, void* member, void (*conversion)());
    void (*write)(std::string& text, const void* member);  // Null for what is only read.
    void (*copy)(const void* from, void* to);              // Null for what is not copied.
};

using ListFields = void (*)(void* record, JsonFields& fields);

// A value while it is read: knows its place, for messages.
class JsonSource {
public:
    struct Context;

    bool IsNull() const;
    bool IsEmptyList() const;
    bool IsEmptyText() const;
    bool ReplacesLists() const;
    bool Flag() const;
    int64_t Whole(int64_t lowest, int64_t highest) const;
    double Number() const;
    void Text(std::string& target) const;
    int64_t Enum(const EnumTable* table) const;
    Json Shared() const;  // Keeps the whole text's values alive: for a look, not to be stored.
    Json Copy() const;
    void Record(void* record, ListFields fields) const;

    size_t ListSize() const;
    // Both catch and log what an item throws; it is skipped then.
    void EachItem(void (*read)(const JsonSource& item, void* list), void* list) const;
    void EachMember(void (*read)(const JsonSource& item, std::string_view key, void* map), void* map) const;
    int64_t KeyNumber() const;

    [[noreturn]] void Fail(const std::string& problem) const;

    static void Read(const Json& json, JsonLists lists, void (*read)(const JsonSource& source, void* target),
                     void* target);

private:
    JsonSource(const boost::json::value& value, Context& context, const JsonSource* parent = nullptr,
               std::string_view key = {}, size_t index = 0)
        : value(value), context(context), parent(parent), key(key), index(index) {}
    std::string Place() const;
    std::string Misfit(const std::string& problem) const;  // Says where it is and what stands there.
    template <class Read>
    void ReadOrSkip(const Read& read) const;

    const boost::json::value& value;
    Context& context;
    const JsonSource* parent;
    std::string_view key;
    size_t index;
};

namespace JsonText {
void Append(std::string& text, bool flag);
void Append(std::string& text, int64_t number);
void Append(std::string& text, uint64_t number);
void Append(std::string& text, double number);
void Append(std::string& text, float number);
void Append(std::string& text, std::string_view value);
void Append(std::string& text, const Json& value);
void AppendRecord(std::string& text, void* record, ListFields fields);
}  // namespace JsonText

// The names in here are nobody else's business.
namespace JsonDetail {

void CopyFields(void* from, ListFields fromFields, void* to, ListFields toFields);

template <class T>
inline constexpr bool IsOptional = false;
template <class T>
inline constexpr bool IsOptional<std::optional<T>> = true;
template <class T>
concept JsonPointer = requires(T pointer) {
    pointer.get();
    typename T::element_type;
};
template <class T>
concept JsonMap = requires {
    typename T::mapped_type;
    typename T::key_type;
};
template <class T>
concept JsonList = requires(T list) {
    list.emplace_back();
    list.pop_back();
} && !std::is_same_v<T, std::string>;
template <class T>
concept JsonRecord = requires(T record, JsonFields& fields) { record.Fields(fields); };
template <class T>
concept ReadsItself = requires(T value, const Json& json) { value.FromJson(json); };
template <class T>
concept WritesItself = requires(const T value) { value.ToJson(); };

template <class Pointer>
concept ChoosesClass = requires(const Json& json) { Pointer(Pointer::element_type::Create(json)); };

template <class T>
inline constexpr int64_t HighestOf =
    sizeof(T) == sizeof(int64_t) ? std::numeric_limits<int64_t>::max() : int64_t(std::numeric_limits<T>::max());

template <class T>
void ReadValue(const JsonSource& source, T& target);
template <class T>
void WriteValue(std::string& text, const T& value);

template <class T>
void FieldsOf(void* record, JsonFields& fields) {
    static_cast<T*>(record)->Fields(fields);
}

template <class T>
void ReadRecord(const JsonSource& source, T& record) {
    source.Record(&record, FieldsOf<T>);
    if constexpr (requires { record.AfterRead(); }) record.AfterRead();
}

template <class T>
void ReadPointer(const JsonSource& source, T& pointer) {
    using Element = typename T::element_type;
    if (source.IsNull() || source.IsEmptyList()) return pointer.reset();
    if constexpr (ChoosesClass<T>) {
        pointer = Element::Create(source.Shared());
    } else if (!pointer) {
        pointer = T(new Element());
    }
    if (pointer) ReadValue(source, *pointer);
}

template <class T>
void ReadOptional(const JsonSource& source, std::optional<T>& target) {
    const bool none =
        source.IsNull() || (JsonRecord<T> && source.IsEmptyList()) || (std::is_arithmetic_v<T> && source.IsEmptyText());
    if (none) return target.reset();
    ReadValue(source, target ? *target : target.emplace());
}

template <class T>
void ReadList(const JsonSource& source, T& list) {
    if (source.IsNull() || source.ReplacesLists()) list.clear();
    if (source.IsNull()) return;
    list.reserve(list.size() + source.ListSize());
    source.EachItem(
        [](const JsonSource& item, void* target) {
            T& list = *static_cast<T*>(target);
            typename T::value_type value{};
            ReadValue(item, value);
            if constexpr (JsonPointer<typename T::value_type>) {
                if (!value) return;  // No record, no item.
            }
            list.push_back(std::move(value));
        },
        &list);
}

template <class T>
void ReadMap(const JsonSource& source, T& map) {
    if (source.IsNull() || source.ReplacesLists()) map = T();
    if (source.IsNull() || source.IsEmptyList()) return;
    source.EachMember(
        [](const JsonSource& item, std::string_view key, void* target) {
            T& map = *static_cast<T*>(target);
            typename T::mapped_type value{};
            ReadValue(item, value);
            if constexpr (std::is_integral_v<typename T::key_type>) {
                map[static_cast<typename T::key_type>(item.KeyNumber())] = std::move(value);
            } else {
                map[typename T::key_type(key)] = std::move(value);
            }
        },
        &map);
}

template <class T>
const EnumTable* TableOf() {
    if constexpr (NamedEnum<T>) {
        return &EnumTableOf(T{});
    } else {
        return nullptr;
    }
}

template <class T>
void ReadValue(const JsonSource& source, T& target) {
    if constexpr (std::is_same_v<T, Json>) {
        target = source.Copy();
    } else if constexpr (ReadsItself<T>) {
        target.FromJson(source.Shared());
    } else if constexpr (std::is_same_v<T, bool>) {
        target = source.Flag();
    } else if constexpr (std::is_same_v<T, std::string>) {
        source.Text(target);
    } else if constexpr (IsOptional<T>) {
        ReadOptional(source, target);
    } else if constexpr (JsonPointer<T>) {
        ReadPointer(source, target);
    } else if constexpr (JsonMap<T>) {
        ReadMap(source, target);
    } else if constexpr (JsonList<T>) {
        ReadList(source, target);
    } else if constexpr (JsonRecord<T>) {
        ReadRecord(source, target);
    } else if (source.IsNull()) {
        return;
    } else if constexpr (std::is_enum_v<T>) {
        target = static_cast<T>(source.Enum(TableOf<T>()));
    } else if constexpr (std::is_floating_point_v<T>) {
        target = static_cast<T>(source.Number());
    } else {
        static_assert(std::is_integral_v<T>, "give the type a Fields, or FromJson and ToJson");
        target = static_cast<T>(source.Whole(static_cast<int64_t>(std::numeric_limits<T>::lowest()), HighestOf<T>));
    }
}

template <class T>
void WriteMap(std::string& text, const T& map) {
    char separator = '{';
    for (const auto& [key, value] : map) {
        text += std::exchange(separator, ',');
        if constexpr (std::is_integral_v<typename T::key_type>) {
            JsonText::Append(text, std::string_view(std::to_string(key)));
        } else {
            JsonText::Append(text, std::string_view(key));
        }
        text += ':';
        WriteValue(text, value);
    }
    text += separator == '{' ? "{}" : "}";
}

template <class T>
void WriteList(std::string& text, const T& list) {
    char separator = '[';
    for (const auto& item : list) {
        text += std::exchange(separator, ',');
        WriteValue<typename T::value_type>(text, item);
    }
    text += separator == '[' ? "[]" : "]";
}

template <class T>
void WriteValue(std::string& text, const T& value) {
    if constexpr (std::is_same_v<T, Json> || std::is_same_v<T, bool> || std::is_floating_point_v<T>) {
        JsonText::Append(text, value);
    } else if constexpr (WritesItself<T>) {
        JsonText::Append(text, value.ToJson());
    } else if constexpr (std::is_enum_v<T>) {
        JsonText::Append(text, static_cast<int64_t>(value));
    } else if constexpr (std::is_integral_v<T>) {
        JsonText::Append(text, static_cast<std::conditional_t<std::is_signed_v<T>, int64_t, uint64_t>>(value));
    } else if constexpr (std::is_convertible_v<T, std::string_view>) {
        JsonText::Append(text, std::string_view(value));
    } else if constexpr (IsOptional<T> || JsonPointer<T>) {
        if (value) return WriteValue(text, *value);
        text += "null";
    } else if constexpr (JsonMap<T>) {
        WriteMap(text, value);
    } else if constexpr (JsonList<T>) {
        WriteList(text, value);
    } else {
        // Listing the members needs a changeable record, writing them changes nothing.
        JsonText::AppendRecord(text, const_cast<T*>(&value), FieldsOf<T>);
    }
}

template <class T>
void ReadMember(const JsonSource& source, void* member, void (*)()) {
    ReadValue(source, *static_cast<T*>(member));
}
template <class T>
void WriteMember(std::string& text, const void* member) {
    WriteValue(text, *static_cast<const T*>(member));
}
template <class T>
void CopyMember(const void* from, void* to) {
    if constexpr (std::is_copy_assignable_v<T>) *static_cast<T*>(to) = *static_cast<const T*>(from);
}
template <class T>
void ConvertMember(const JsonSource& source, void* member, void (*conversion)()) {
    *static_cast<T*>(member) = reinterpret_cast<T (*)(const Json&)>(conversion)(source.Shared());
}
template <class T>
void SetMember(const JsonSource& source, void* record, void (*setter)()) {
    reinterpret_cast<void (*)(const Json&, T&)>(setter)(source.Shared(), *static_cast<T*>(record));
}

template <class T>
inline constexpr JsonType PlainType{ReadMember<T>, WriteMember<T>, CopyMember<T>};
template <class T>
inline constexpr JsonType ConvertedType{ConvertMember<T>, nullptr, CopyMember<T>};
template <class T>
inline constexpr JsonType SetterType{SetMember<T>, nullptr, nullptr};

}  // namespace JsonDetail

template <class T>
inline constexpr bool CanBeNone = std::is_same_v<T, Json> || JsonDetail::IsOptional<T> || JsonDetail::JsonPointer<T> ||
                                  JsonDetail::JsonMap<T> || JsonDetail::JsonList<T>;

template <class T>
JsonFields& JsonFields::operator()(std::string_view key, T& member) {
    fields.push_back({key, &member, &JsonDetail::PlainType<T>, nullptr});
    return *this;
}
template <class T>
JsonFields& JsonFields::operator()(std::string_view key, T& member,
                                   std::type_identity_t<T (*)(const Json&)> conversion) {
    fields.push_back({key, &member, &JsonDetail::ConvertedType<T>, reinterpret_cast<void (*)()>(conversion)});
    return *this;
}
template <class T>
JsonFields& JsonFields::operator()(std::string_view key, T& record,
                                   std::type_identity_t<void (*)(const Json&, T&)> setter) {
    fields.push_back({key, &record, &JsonDetail::SetterType<T>, reinterpret_cast<void (*)()>(setter)});
    return *this;
}

template <class T>
void FillFromJson(T& target, const Json& json, JsonLists lists) {
    JsonSource::Read(
        json, lists,
        [](const JsonSource& source, void* value) { JsonDetail::ReadValue(source, *static_cast<T*>(value)); }, &target);
}
template <class T>
T Json::As() const {
    T value{};
    FillFromJson(value, *this);
    return value;
}
template <class T>
T ReadJson(std::string_view text) {
    return Json::Parse(text).As<T>();
}
template <class T>
std::string WriteJson(const T& value) {
    std::string text;
    JsonDetail::WriteValue(text, value);
    return text;
}
template <class T>
Json ToJson(const T& value) {
    return Json::Parse(WriteJson(value));
}
template <class From, class To>
void CopyFields(const From& from, To& to) {
    JsonDetail::CopyFields(const_cast<From*>(&from), JsonDetail::FieldsOf<From>, &to, JsonDetail::FieldsOf<To>);
}

}  // namespace Engine
