#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/data/EnumNames.h"
#include "engine/data/Json.h"

// Records list their members once; the list reads, writes, fills and copies them.
//
//     struct VOPrice {
//         int Id = 0;
//         Currency Kind{};
//         void Fields(JsonFields& json) { json("id", Id)("currency", Kind); }
//     };
//     VOPrice price = ReadJson<VOPrice>(text);      FillFromJson(price, Json::Parse(text));      WriteJson(price);
//
// Reading is tolerant: keys match exactly, else without regard to case; unknown keys are skipped; an absent member
// keeps its value; numbers may come as texts and texts as numbers; flags are true for true, 1 and "1"; enumerations
// come by number or name, an unknown name is logged and reads as the first one; an empty list stands for an empty map
// or for no record at all, and an empty object for an empty list. Null empties what can be empty (texts, lists, maps,
// optionals, pointers) and leaves the rest as it is. A broken item of a list or map is logged with its place and
// skipped; any other misfit throws JsonError. Lists and maps that hold something already grow.
//
// A record may have `void AfterRead()`, run when its members have been read. A type may read and write itself with
// `void FromJson(const Json&)` and `Json ToJson() const`. A record held by pointer may choose its class by the shape
// of the JSON with `static std::unique_ptr<Record> Create(const Json&)`; its Fields is virtual then.
namespace Engine {

class JsonSource;
struct JsonType;

struct JsonField {
    std::string_view key;
    void* member;
    const JsonType* type;
    void (*conversion)();
};

class JsonFields {
public:
    template <class T>
    JsonFields& operator()(std::string_view key, T& member);

    // Read by a function of the record's own: json("delta", Deadline, AsDeadline). Never written.
    template <class T>
    JsonFields& operator()(std::string_view key, T& member, std::type_identity_t<T (*)(const Json&)> conversion);

    // Read by a function that changes the record: json("donation", *this, ReadDonation). Never written or copied.
    template <class T>
    JsonFields& operator()(std::string_view key, T& record, std::type_identity_t<void (*)(const Json&, T&)> setter);

private:
    friend class JsonFieldList;
    explicit JsonFields(std::vector<JsonField>& fields) : fields(fields) {}
    std::vector<JsonField>& fields;
};

enum class JsonLists { Append, Replace };  // What becomes of the items that a list or map holds already.

template <class T>
void FillFromJson(T& target, const Json& json, JsonLists lists = JsonLists::Append);
template <class T>
T ReadJson(std::string_view text);  // From a value: json.As<T>().
template <class T>
std::string WriteJson(const T& value);
template <class T>
Json ToJson(const T& value);

// Copies every member that both records list under the same key with the same type.
template <class From, class To>
void CopyFields(const From& from, To& to);

}  // namespace Engine

#include "engine/data/JsonRecordDetail.h"  // IWYU pragma: export
