#pragma once

#include <concepts>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/data/EnumNames.h"
#include "engine/widgets/Services.h"
#include "engine/widgets/Widget.h"

namespace Engine {

class SceneObject;

// One attribute of an element, and the file and line that say so.
struct GivenAttribute {
    std::string Name, Text, Place;
};

// Reads the text of an attribute. False: it makes no sense.
bool ReadValue(std::string_view text, bool& value);
bool ReadValue(std::string_view text, int& value);
bool ReadValue(std::string_view text, float& value);
bool ReadValue(std::string_view text, Vector2& value);  // "10 20", or one number for both.
bool ReadValue(std::string_view text, Edges& value);    // One number, "across down", or "left top right bottom".
bool ReadValue(std::string_view text, Color& value);    // "#RRGGBB", "#RRGGBBAA", or a colour of the skin.
bool ReadValue(std::string_view text, SpritePointer& value);
bool ReadValue(std::string_view text, std::shared_ptr<const Font>& value);
bool ReadValue(std::string_view text, Alignment& value);  // "left", "top right", "center", "middle", "top fill".
inline bool ReadValue(std::string_view text, std::string& value) {
    value = text;
    return true;
}
template <NamedEnum T>
bool ReadValue(std::string_view text, T& value) {
    const auto read = ParseEnum<T>(text, IgnoreCase);
    value = read.value_or(T{});
    return read.has_value();
}
template <class T>
bool ReadValue(std::string_view text, std::optional<T>& value) {  // An empty text means none.
    value.reset();
    return text.empty() || ReadValue(text, value.emplace());
}

// Where the attributes that a layout gives and the members that a class lists meet:
//
//     void Grid::ListAttributes(Attributes& has) {
//         Container::ListAttributes(has);
//         has("columns", Columns)("cell", Cell)("change", Changed);
//     }
//
// An event's attribute names the operation to call, and may add a text for it: click="ToggleEraTab jurassic".
class Attributes {
public:
    using Report = std::function<void(const std::string& place, const std::string& problem)>;
    Attributes(SceneObject& control, const std::vector<GivenAttribute>& given, Report report);

    template <class T>
    Attributes& operator()(const char* name, T& member) {
        return Setter(name, [&member](T value) { member = std::move(value); });
    }
    template <class... Arguments>
    Attributes& operator()(const char* name, Event<Arguments...>& event) {
        const GivenAttribute* found = Find(name);
        if (found) event.Connect([call = Operation(*found)](Arguments...) { call(); });
        return *this;
    }
    // For what is more than a member: has.Setter("text", [this](std::string key) { SetKey(key); }).
    template <class Set>
    Attributes& Setter(const char* name, Set set) {
        return Read(name, std::function(std::move(set)));
    }
    void ReportUnknown() const;  // What nobody has asked for.

    struct Called {
        std::string Operation, Place;
    };
    const std::vector<Called>& Operations() const { return operations; }

private:
    template <class T>
    Attributes& Read(const char* name, const std::function<void(T)>& set) {
        const GivenAttribute* found = Find(name);
        if (!found) return *this;
        std::remove_cvref_t<T> value{};
        constexpr bool IsSprite = std::same_as<std::remove_cvref_t<T>, SpritePointer>;
        const bool sound = ReadValue(found->Text, value);
        if (!sound) Refuse(*found, IsSprite ? ": there is no such sprite" : " makes no sense");
        if (sound || IsSprite) set(std::move(value));  // Of a missing sprite the placeholder.
        return *this;
    }
    const GivenAttribute* Find(const char* name);
    std::function<void()> Operation(const GivenAttribute& given);
    void Refuse(const GivenAttribute& given, const char* reason) const;

    SceneObject& control;
    const std::vector<GivenAttribute>& given;
    Report report;
    std::vector<std::string_view> known;
    std::vector<Called> operations;
};

// " (did you mean "Title"?)", or nothing when no name is near.
std::string DidYouMean(std::string_view name, const std::vector<std::string_view>& known);

}  // namespace Engine
