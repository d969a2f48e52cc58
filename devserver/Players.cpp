/*
 * Tells who the players are and when two names count as the same. Neighbours come from a table and
 * the others from their saved state, and both end as a Profile whose level is worked out from
 * experience. Names pass through Unicode normal forms and a table of letters that look alike, so
 * PlayerCalled compares what a reader would see. PlainText prepares whatever else players write.
 * Lookups try the neighbours first, so their ids and names take precedence over those of accounts.
 */
#include "devserver/Players.h"

#include <utf8proc.h>

#include <algorithm>
#include <cstdlib>
#include <memory>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "engine/base/Contains.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// Since when neighbours have been playing.
int64_t Founded(World& world) {
    // The first question writes the moment down and later ones read it, so all neighbours grow
    // from one fixed start.
    Document& shared = world.GetShared("world");
    if (!shared.Read().contains("founded")) shared.Change()["founded"] = world.Now();
    return Whole(shared.Read(), "founded");
}

// They play a little each day: the next level takes as many days as they have levels. No two are equally far.
int64_t ExperienceOfNeighbour(World& world, const JsonObject& neighbour) {
    // The clock can be moved back before the founding; days then stay at 0 instead of taking
    // experience away.
    const int64_t days = std::max(int64_t{0}, world.Now() - Founded(world)) / SecondsOfDay;
    const int64_t level = Whole(neighbour, "level");
    const int64_t wholeLevel = ExperienceOf(level + 1) - ExperienceOf(level);
    // From 0 to 59 per cent of a level as a head start. 37 and 60 share no divisor, so ids less
    // than 60 apart get different values: 7 gives 19, 8 gives 56.
    const int64_t percent = Whole(neighbour, "id") * 37 % 60;
    // With level 4, 100 points to the next level, id 7 and 8 days, this adds 19 and 200 to the
    // start of level 4. Multiplying first keeps the fractions of a level that a single day brings.
    // The level in the table must not be 0.
    return ExperienceOf(level) + wholeLevel * percent / 100 + days * wholeLevel / level;
}

// The table names the avatar by its card, so the id is looked up; 0 stands for a name that no card
// has. The level can be higher than the one in the table, as it follows from the grown experience.
Profile ProfileOfNeighbour(World& world, const JsonObject& neighbour) {
    const JsonList& cards = Cards(world);
    const auto avatar =
        std::ranges::find(cards, neighbour.at("avatar"), [](const Json& card) { return card.at("name"); });
    const int64_t experience = ExperienceOfNeighbour(world, neighbour);
    return {Whole(neighbour, "id"), Text(neighbour, "username"), LevelAt(experience),
            avatar == cards.end() ? 0 : Whole(avatar->at("id")), experience};
}

}  // namespace

const JsonList& Neighbours(World& world) {
    return world.Data("neighbours as rows", [](World& data) { return Json(ReadTable(data, "neighbours")); }).as_array();
}

// The pointer leads into the list that Neighbours returns.
const JsonObject* FindNeighbour(World& world, int64_t id) {
    const JsonList& all = Neighbours(world);
    const auto neighbour = std::ranges::find(all, id, [](const Json& each) { return Whole(each.at("id")); });
    return neighbour == all.end() ? nullptr : &neighbour->get_object();
}

// Whatever is not "de" counts as English, a state without an account too.
const char* LanguageCodeOf(World& world, int64_t player) {
    const Json& account = Member(world.GetPlayer(player).Read(), "account");
    return account.is_object() && Text(account.get_object(), "language_code") == "de" ? "de" : "en";
}
const char* LanguageOf(World& world, int64_t player) {
    // The string_view makes this compare letters; two plain pointers would be compared by address.
    return LanguageCodeOf(world, player) == std::string_view("de") ? "German" : "English";
}

// An account has to exist, or at() throws. A state without a level counts as no experience.
Profile ReadProfile(World& world, int64_t player) {
    if (const JsonObject* neighbour = FindNeighbour(world, player)) return ProfileOfNeighbour(world, *neighbour);
    const JsonObject& state = world.Glance(player);
    const JsonObject& account = state.at("account").as_object();
    const Json& level = Member(state, "level");
    const int64_t experience = level.is_object() ? Whole(level.get_object(), "xp") : 0;
    return {player, Text(account, "username"), LevelAt(experience), Whole(account, "avatar_id"), experience};
}

// The same player gets the same card as long as the catalogue stays as it is: with 5 animals in
// the shop, player 12 gets the one at index 2. There must be at least one.
int64_t FirstAvatar(World& world, int64_t player) {
    std::vector<int64_t> animals;
    for (const Json& card : Cards(world)) {
        if (Text(card.at("type")) == "animal" && Flag(card.at("in_shop"))) animals.push_back(Whole(card.at("id")));
    }
    return animals.at(static_cast<size_t>(player) % animals.size());
}

bool IsPlayer(World& world, int64_t id) {
    if (FindNeighbour(world, id)) return true;
    const std::vector<int64_t> players = world.Players();
    // Glance is asked only about ids that are in the list of players.
    return Engine::Contains(players, id) && Whole(world.Glance(id).at("account").as_object(), "role") != DeletedRole;
}

namespace {

// By one of the forms that Unicode knows.
std::string Normalized(const std::string& text, utf8proc_uint8_t* (*form)(const utf8proc_uint8_t*)) {
    const auto* const letters = reinterpret_cast<const utf8proc_uint8_t*>(text.c_str());
    // The library allocates the result with malloc, hence free. It returns null for text that is
    // not valid UTF-8, which becomes an empty string here.
    const std::unique_ptr<utf8proc_uint8_t, void (*)(void*)> made(form(letters), std::free);
    return made ? reinterpret_cast<const char*>(made.get()) : "";
}

// Cyrillic, Greek and Armenian letters, and the Latin ones that look the same. Capitals and small letters differ in
// that: "Том" isn't "Tom", but "ТОМ" is "TOM".
char32_t AsLatin(char32_t letter) {
    // A letter and its twin share a position in the two strings, so both must be extended at the
    // same place.
    constexpr std::u32string_view Others = U"АВЕЅІЈКМНОРСТУХԚԜаеѕіјорсухһԁԛԝӏΑΒΕΖΗΙΚΜΝΟΡΤΥΧαικνορυՕօոսհ";
    constexpr std::u32string_view Latin = U"ABESIJKMHOPCTYXQWaesijopcyxhdqwlABEZHIKMNOPTYXaikvopuOonuh";
    static_assert(Others.size() == Latin.size());
    const size_t place = Others.find(letter);
    return place == std::u32string_view::npos ? letter : Latin[place];
}

bool IsSeen(char32_t letter) {
    const Engine::LetterKind kind = Engine::KindOf(letter);
    return kind != Engine::LetterKind::Space && kind != Engine::LetterKind::Other;
}

void JoinBlanks(std::u32string& text) {
    for (char32_t& letter : text) {
        if (Engine::KindOf(letter) == Engine::LetterKind::Space) letter = U' ';
    }
    const auto areBlanks = [](char32_t first, char32_t second) { return first == U' ' && second == U' '; };
    // Only neighbouring blanks are merged: "Anna" keeps both n, while "a   b" becomes "a b".
    text.erase(std::ranges::unique(text, areBlanks).begin(), text.end());
}

}  // namespace

// Compatibility forms and case are folded in one step, which also drops characters that Unicode
// calls ignorable.
std::string WithoutCase(const std::string& name) {
    return std::string(Engine::Trim(Normalized(name, utf8proc_NFKC_Casefold)));
}

std::string NameAsSeen(const std::string& name) {
    constexpr char32_t EmptyBraille = U'\u2800';
    // Taken apart first, so that a letter with an accent shows its base to AsLatin: a Cyrillic Ё
    // becomes Е and two dots, then a Latin E, and WithoutCase joins them again.
    std::u32string letters = Engine::CodePoints(Normalized(name, utf8proc_NFKD));
    std::ranges::replace(letters, EmptyBraille, U' ');
    JoinBlanks(letters);
    // Must come before case is folded. "ТОМ" in small letters would be "том", whose т and м have
    // no twin in the table.
    std::ranges::transform(letters, letters.begin(), AsLatin);
    return std::ranges::any_of(letters, IsSeen) ? WithoutCase(Engine::Utf8(letters)) : "";
}

// Who is called exactly so comes first: some names are older than the rule that they must look different.
int64_t PlayerCalled(World& world, const std::string& name) {
    const std::string seen = NameAsSeen(name);
    for (const Json& neighbour : Neighbours(world)) {
        if (NameAsSeen(Text(neighbour.at("username"))) == seen) return Whole(neighbour.at("id"));
    }
    const Json& names = Member(world.GetShared("accounts").Read(), "user_names");
    if (!names.is_object()) return 0;
    if (const int64_t exactly = Whole(names.get_object(), name)) return exactly;
    // Names are stored as they were written, so each is brought to its visible form for the
    // comparison.
    for (const auto& [each, id] : names.get_object()) {
        if (NameAsSeen(each) == seen) return Whole(id);
    }
    return 0;
}

std::string PlainText(std::string_view text, size_t mostLetters, Lines lines) {
    const auto isControl = [lines](char32_t letter) {
        if (letter == '\n' && lines == Lines::Many) return false;
        // These characters switch the direction of writing and could turn around the text that
        // follows them.
        const bool turnsText = (letter >= 0x202A && letter <= 0x202E) || (letter >= 0x2066 && letter <= 0x2069);
        return letter < ' ' || (letter >= 0x7F && letter < 0xA0) || letter == 0x2028 || letter == 0x2029 || turnsText;
    };
    std::u32string letters = Engine::CodePoints(Engine::Trim(text));
    std::erase_if(letters, isControl);
    if (lines == Lines::One) JoinBlanks(letters);
    // Cut last, so that removed characters do not count, and by code points, so that no UTF-8
    // sequence is split.
    return Engine::Utf8(std::u32string_view(letters).substr(0, mostLetters));
}

}  // namespace DevServer
