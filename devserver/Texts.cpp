/*
 * Looks up texts in a player's language and puts that language's separator into numbers.
 */
#include "devserver/Texts.h"

#include "devserver/Players.h"
#include "devserver/World.h"

namespace DevServer {

Texts TextsFor(World& world, int64_t player) { return ReadTexts(world.GetFolders().Texts, LanguageOf(world, player)); }

std::string TextFor(World& world, int64_t player, const std::string& key) {
    const Texts texts = TextsFor(world, player);
    const auto text = texts.find(key);
    return text == texts.end() ? "" : text->second;
}

std::string NumberText(const Texts& texts, int64_t number) {
    std::string digits = std::to_string(number);
    // Goes from the right, so that places further left stay valid: with a comma, 1234567 gets one
    // at 4, then at 1, and ends as 1,234,567.
    for (size_t place = digits.size(); place > 3;) {
        digits.insert(place -= 3, texts.at("string_format_separator_thousand"));
    }
    return digits;
}

}  // namespace DevServer
