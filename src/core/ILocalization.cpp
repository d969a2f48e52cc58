/*
 * Lets code without constructor parameters reach the game's texts, and fills in their
 * placeholders. The Loca calls ask the service locator for ILocalization each time, so they also
 * work while it hands out none: a text then falls back to its key, and Has says no. The player's
 * chosen language lives in the settings, apart from the loaded texts. ReplaceTokens needs no
 * service and works on its own copy of the text.
 */
#include "core/ILocalization.h"

#include <unordered_set>

#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"

namespace Verantis::Core {

namespace {

constexpr const char* ChosenLanguageKey = "tambm_language";

// The placeholder that the text begins with; empty: another one.
std::string_view PlaceholderOf(std::string_view name, std::string_view text) {
    const auto wrapped = [&](std::string_view before, std::string_view after) {
        const size_t length = before.size() + name.size() + after.size();
        const std::string_view found = text.substr(0, length);
        // Near the end of the text substr hands over less than asked for, so the length is
        // compared first. For the name "card", the text "[card] wins" gives "[card]", 6
        // characters.
        const bool fits = found.size() == length && found.starts_with(before) && found.ends_with(after) &&
                          found.substr(before.size(), name.size()) == name;
        return fits ? found : std::string_view();
    };
    // The text must not be empty here. ReplaceTokens stops only at $, [ or %, so the default case
    // is the percent sign.
    switch (text.front()) {
        case '$':
            return wrapped("$", "");
        case '[':
            return wrapped("[", "]");
        default:
            return wrapped("%%", "%%");
    }
}

}  // namespace

const std::string& Loca::Get(const std::string& key) {
    const ILocalization* texts = Service<ILocalization>();
    return texts ? texts->GetString(key) : KeyAsText(key);
}

std::string Loca::Get(const std::string& key, const TextTokens& tokens) { return ReplaceTokens(Get(key), tokens); }

bool Loca::Has(const std::string& key) {
    const ILocalization* texts = Service<ILocalization>();
    return texts && texts->HasKey(key);
}

std::string Loca::Language() {
    const ILocalization* texts = Service<ILocalization>();
    return texts ? texts->Language() : "";
}

std::string Loca::LanguageFor(const std::string& wanted) {
    std::string byPlayer = Application::Current().GetSettings().Text(ChosenLanguageKey);
    if (!byPlayer.empty()) return byPlayer;
    const Platform& device = Application::Current().Device;
    const std::string_view chosen = device.Kind == DeviceKind::Phone ? "" : Trim(wanted);
    return chosen.empty() ? device.SystemLanguage : std::string(chosen);
}

void Loca::ChooseLanguage(const std::string& language) {
    Settings& settings = Application::Current().GetSettings();
    settings.SetText(ChosenLanguageKey, language);
    settings.TrySave();
}

std::string Loca::ChosenLanguage() { return Application::Current().GetSettings().Text(ChosenLanguageKey, Language()); }

// What was filled in is not looked at again: a player may be called "$price".
std::string ReplaceTokens(std::string text, const TextTokens& tokens) {
    for (size_t place = 0; (place = text.find_first_of("$[%", place)) != std::string::npos;) {
        // Without a match the search moves on by one character, which finds "%%card%%" within
        // "%%%card%%".
        size_t next = place + 1;
        for (const auto& [name, value] : tokens) {
            // "$" has no closing mark, so the name "card" also fits the beginning of "$cardname".
            // To be found, the longer name has to stand first among the tokens.
            const size_t length = PlaceholderOf(name, std::string_view(text).substr(place)).size();
            if (length == 0) continue;
            text.replace(place, length, value.Text);
            next = place + value.Text.size();
            break;
        }
        place = next;
    }
    return text;
}

const std::string& KeyAsText(std::string_view key) {
    static std::unordered_set<std::string> keys;
    // The set doesn't move its elements when it grows, so references handed out earlier stay
    // valid. A key seen before gives the entry it already has.
    return *keys.emplace(Trim(key)).first;
}

}  // namespace Verantis::Core
