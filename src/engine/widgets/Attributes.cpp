/*
 * Turns the text of layout attributes into typed values and ties them to the members and events of
 * a control. Each name that a class lists goes through Find, which looks up the given attribute
 * and remembers the name. ReportUnknown compares the given attributes with those remembered names,
 * so it has to run after the listing. Events get a function that calls an operation by name when
 * they are raised.
 */
#include "engine/widgets/Attributes.h"

#include <algorithm>
#include <charconv>
#include <numeric>

#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/View.h"

namespace Engine {

// --- Values

namespace {

template <class T>
bool ReadWhole(std::string_view text, T& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // Text left over after the number counts as an error, so "12px" is refused. Leading spaces and
    // a plus sign are refused as well, since from_chars does not skip them.
    return error == std::errc() && end == text.data() + text.size();
}

std::vector<std::string_view> Words(std::string_view text) {
    std::vector<std::string_view> words;
    for (size_t begin = 0; begin < text.size();) {
        // At the last word find returns npos, which min turns into the end of the text. Several
        // spaces in a row give no empty words.
        const size_t end = std::min(text.find(' ', begin), text.size());
        if (end > begin) words.push_back(text.substr(begin, end - begin));
        begin = end + 1;
    }
    return words;
}

bool ReadNumbers(std::string_view text, std::vector<float>& numbers) {
    for (const std::string_view word : Words(text)) {
        // Reads straight into the new element. After a failure the list keeps what was read so
        // far, so callers must not use it.
        if (!ReadWhole(word, numbers.emplace_back())) return false;
    }
    return true;
}

}  // namespace

bool ReadValue(std::string_view text, bool& value) {
    value = text == "true";
    return value || text == "false";
}

bool ReadValue(std::string_view text, int& value) { return ReadWhole(text, value); }
bool ReadValue(std::string_view text, float& value) { return ReadWhole(text, value); }

bool ReadValue(std::string_view text, Vector2& value) {
    std::vector<float> numbers;
    if (!ReadNumbers(text, numbers) || numbers.empty() || numbers.size() > 2) return false;
    // A single number is both front and back, so it fills both directions.
    value = {numbers.front(), numbers.back()};
    return true;
}

bool ReadValue(std::string_view text, Edges& value) {
    std::vector<float> n;
    if (!ReadNumbers(text, n) || (n.size() != 1 && n.size() != 2 && n.size() != 4)) return false;
    // Two numbers go across and down: "10 20" gives 10 left, 20 top, 10 right and 20 bottom.
    value = n.size() == 4 ? Edges{n[0], n[1], n[2], n[3]} : Edges{n.front(), n.back(), n.front(), n.back()};
    return true;
}

bool ReadValue(std::string_view text, Color& value) {
    // The skin's names are tried first, before the text is read as hexadecimal digits.
    if (const auto named = Services().Colors.find(text); named != Services().Colors.end()) {
        value = named->second;
        return true;
    }
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return false;
    uint32_t rgba = 0;
    const auto [end, error] = std::from_chars(text.data() + 1, text.data() + text.size(), rgba, 16);
    if (error != std::errc() || end != text.data() + text.size()) return false;
    // Six digits get full opacity: "#336699" becomes 336699FF.
    value = Color::FromHex(text.size() == 9 ? rgba : rgba << 8 | 0xFF);
    return true;
}

// Where nobody provides art and fonts, as in small tests, everything is right.
bool ReadValue(std::string_view text, SpritePointer& value) {
    value = FindSprite(std::string(text));
    if (value || text.empty() || !Services().FindSprite) return true;
    // Returns false, yet leaves a value that the caller can show in place of the missing sprite.
    value = Sprite::Placeholder();
    return false;
}

bool ReadValue(std::string_view text, std::shared_ptr<const Font>& value) {
    value = FindFont(std::string(text));
    return value || !Services().FindFont;
}

// "center" and "fill" count for the directions that the other words leave open. "middle" is the vertical center.
bool ReadValue(std::string_view text, Alignment& value) {
    // Kept aside until all words are read, so their order does not matter: "top fill" and "fill
    // top" both give Start vertically and Fill horizontally.
    std::optional<Align> rest;
    value = {};
    for (const std::string_view word : Words(text)) {
        if (word == "left" || word == "right") {
            value.Horizontal = word == "left" ? Align::Start : Align::End;
        } else if (word == "top" || word == "bottom") {
            value.Vertical = word == "top" ? Align::Start : Align::End;
        } else if (word == "middle") {
            value.Vertical = Align::Center;
        } else if (word == "center" || word == "fill") {
            rest = word == "center" ? Align::Center : Align::Fill;
        } else {
            return false;
        }
    }
    if (!value.Horizontal) value.Horizontal = rest;
    if (!value.Vertical) value.Vertical = rest;
    return true;
}

// --- Attributes

Attributes::Attributes(SceneObject& control, const std::vector<GivenAttribute>& given, Report report)
    : control(control), given(given), report(std::move(report)) {}

// The last one counts: what an element says comes after the defaults of the skin.
const GivenAttribute* Attributes::Find(const char* name) {
    // Remembered even if the layout does not give it, as ReportUnknown also draws its suggestions
    // from here. Only a view is kept, so the name must outlive this object, as a literal does.
    known.emplace_back(name);
    const auto found = std::find_if(given.rbegin(), given.rend(),
                                    [name](const GivenAttribute& attribute) { return attribute.Name == name; });
    return found == given.rend() ? nullptr : &*found;
}

void Attributes::Refuse(const GivenAttribute& attribute, const char* reason) const {
    report(attribute.Place, attribute.Name + "=\"" + attribute.Text + "\"" + reason);
}

void Attributes::ReportUnknown() const {
    for (const GivenAttribute& attribute : given) {
        if (Contains(known, attribute.Name)) continue;
        report(attribute.Place,
               "there is no attribute \"" + attribute.Name + "\" here" + DidYouMean(attribute.Name, known));
    }
}

std::function<void()> Attributes::Operation(const GivenAttribute& attribute) {
    // "ToggleEraTab jurassic" splits into the operation and the text "jurassic". Without a space
    // both minimums yield the length of the text, which leaves the second part empty.
    const size_t space = std::min(attribute.Text.find(' '), attribute.Text.size());
    const std::string operation = attribute.Text.substr(0, space);
    const std::string text = attribute.Text.substr(std::min(space + 1, attribute.Text.size()));
    operations.push_back({operation, attribute.Place});
    // Runs when the event is raised, perhaps long after the layout was read. It therefore owns
    // copies of both strings and tests its Ref to the control before use.
    return [object = Ref(&control), operation, text] {
        if (object && !CallOperation(*object, operation, text)) {
            LogWarning("No view around " + object->Name() + " has an operation " + operation);
        }
    };
}

// --- Names

namespace {

// How many letters must be changed, added or removed to make one name of the other.
size_t Distance(std::string_view a, std::string_view b) {
    // Only one row of the edit distance table is kept: row[j] is the distance between the letters
    // of a read so far and the first j letters of b. It starts as 0, 1, 2 and so on, the cost of
    // adding them all.
    std::vector<size_t> row(b.size() + 1);
    std::iota(row.begin(), row.end(), size_t{0});
    for (size_t i = 0; i < a.size(); ++i) {
        // Saves the value up and to the left, which the row is about to overwrite.
        size_t diagonal = std::exchange(row[0], i + 1);
        for (size_t j = 0; j < b.size(); ++j) {
            const size_t replaced = diagonal + (std::tolower(a[i]) == std::tolower(b[j]) ? 0 : 1);
            diagonal = row[j + 1];
            // The cheapest of replacing, adding and removing a letter; diagonal by now holds the
            // value from the row above.
            row[j + 1] = std::min({replaced, row[j] + 1, diagonal + 1});
        }
    }
    return row.back();
}

}  // namespace

std::string DidYouMean(std::string_view name, const std::vector<std::string_view>& known) {
    const auto nearer = [name](std::string_view a, std::string_view b) {
        return Distance(name, a) < Distance(name, b);
    };
    const auto nearest = std::ranges::min_element(known, nearer);
    // The allowance grows with the name: five letters allow 5 / 3 + 1 = 2 changes, so "Titel"
    // still suggests "Title". With no known names there is nothing to suggest.
    if (nearest == known.end() || Distance(name, *nearest) > name.size() / 3 + 1) return {};
    return " (did you mean \"" + std::string(*nearest) + "\"?)";
}

}  // namespace Engine
