#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/Namespace.h"
#include "core/StringUtils.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

// What takes the place of a placeholder. Numbers get the player's separators; an id is handed over as a text.
struct TokenValue {
    TokenValue(std::string text) : Text(std::move(text)) {}
    TokenValue(const char* text) : Text(text) {}
    TokenValue(std::integral auto number) : Text(StringUtils::FormatNumber(number)) {}
    TokenValue(float number) : Text(StringUtils::FormatNumber(number)) {}

    std::string Text;
};

// Names and their values for the placeholders of a text: {{"card", "Lion"}, {"price", 1250}}.
using TextTokens = std::vector<std::pair<std::string, TokenValue>>;

// The texts of the game in the player's language, by key.
class ILocalization {
public:
    virtual ~ILocalization() = default;

    // An unknown key is its own text.
    virtual const std::string& GetString(const std::string& key) const = 0;
    // "$price", "[price]" and "%%price%%" are replaced by the value of "price".
    virtual std::string GetString(const std::string& key, const TextTokens& tokens) const = 0;
    // Hands the text over now, or as soon as the texts are there, as long as the owner lives.
    virtual void GetStringLazyInit(const Object* owner, std::function<void(const std::string&)> show,
                                   const std::string& key, const TextTokens& tokens = {}) = 0;
    virtual bool HasKey(const std::string& key) const = 0;
    virtual bool LocaIsLoaded() const = 0;  // From the first complete load on.
    virtual void LoadLoca(const std::string& language) = 0;
    virtual const std::string& Language() const = 0;  // Of the texts, by its English name.
};

// The same for code without constructor parameters: Loca::Get("alert_button_ok").
class Loca {
public:
    static const std::string& Get(const std::string& key);
    static std::string Get(const std::string& key, const TextTokens& tokens);
    static bool Has(const std::string& key);
    // For what must be told before the texts are there.
    static std::string GetOr(const std::string& key, const std::string& otherwise) {
        return Has(key) ? Get(key) : otherwise;
    }
    static std::string Language();
    // Players get the language of their phone until they choose another one. Elsewhere one may be wanted, by its
    // English name.
    static std::string LanguageFor(const std::string& wanted);
    static void ChooseLanguage(const std::string& language);  // Counts from the next start on.
    static std::string ChosenLanguage();
};

// Texts with their placeholders filled in. Where two fit, the first one does.
std::string ReplaceTokens(std::string text, const TextTokens& tokens);
// What stands for an unknown key, for as long as the client runs.
const std::string& KeyAsText(std::string_view key);

}  // namespace Verantis::Core
