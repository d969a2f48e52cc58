/*
 * Deals card packs, lets players turn the cards over and hands out what they found. Packs wait
 * under "cards" in the player's tree until OpenBooster takes one out, chooses its cards and stores
 * them as "booster_game"; there is one such game at a time. RevealCard then uses up the tries,
 * BuyTry adds one when none is left, and EndGame gives the cards that are face up and empties the
 * game, which makes room for the next pack. All steps after the opening go through Game, which
 * checks that the id belongs to the open pack.
 */
#include "devserver/calls/Boosters.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <optional>
#include <utility>

#include "devserver/Catalogue.h"
#include "devserver/Chance.h"
#include "devserver/Life.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"
#include "devserver/events/MiniEvents.h"
#include "engine/data/Hash.h"

// A booster holds eight cards, face down. The player turns over four, buys further tries, and gets what is face up. It
// makes no difference which place is tapped: what lies there is decided then, so that nobody can look it up before.
namespace DevServer {

namespace {

constexpr size_t CardsInBooster = 8;
constexpr int64_t Reveals = 4;
constexpr int64_t LevelsAhead = 5;   // Some cards come before the player could buy them.
constexpr int64_t LevelOfParts = 4;  // From then on clients show the way to them.
// With the count of bought tries starting at 0 in each pack, they cost 3, 6, 9 and so on.
constexpr int64_t FirstTry = 3;      // In diamonds; each further one costs so much more.

// One entry for each pack, so three packs of one quality are three entries. It is the stored list
// itself: what callers add or remove is changed in the player's tree.
JsonList& Unopened(JsonObject& player) { return List(Object(player, "cards"), "boosters"); }

// An unknown quality throws. OpenBooster and BuyBooster ask for the rules first, so nothing has
// been taken or paid by then.
const JsonObject& Rules(World& world, int64_t quality) {
    for (const Json& rules : world.Data("boosters").as_array()) {
        if (Whole(rules.at("quality")) == quality) return rules.as_object();
    }
    throw ServerException("There is no such card pack.");
}

JsonObject BoosterEntry(JsonObject& player, int64_t quality) {
    const auto count = std::ranges::count_if(
        Unopened(player), [=](const Json& booster) { return Whole(booster.as_object(), "quality_id") == quality; });
    return {{"quality_id", quality}, {"quality", quality}, {"count", count}};
}

// Packs and tries share this shape of a price; just the amount and the currency differ.
JsonObject FullPrice(int64_t amount, const Json& currency) {
    return {{"price_id", 0},  {"price", amount}, {"currency", currency},
            {"min_level", 0}, {"normalized", 0}, {"identifier", ""}};
}

// Of a day's boosters for coins each costs a third more than the first: nobody lives by selling what is in them.
JsonObject& BoughtToday(Request& request) {
    const int64_t today = Today(request.World);
    JsonObject& bought = Object(request.State(), "boosters_bought");
    // The count starts anew with the first question on another day. Always come through here,
    // since the stored count may still be that of an earlier day.
    if (Whole(bought, "day") != today) bought = JsonObject{{"day", today}, {"count", 0}};
    return bought;
}
int64_t BoosterPrice(Request& request, const JsonObject& rules) {
    const int64_t price = Whole(rules, "price");
    const bool isForCoins = CurrencyNamed(Text(rules, "currency")) == Currency::Coins;
    // The third is rounded down before it is multiplied: a pack for 100 coins costs 100, then 133,
    // then 166. Packs for other currencies keep their price.
    return isForCoins ? price + price / 3 * Whole(BoughtToday(request), "count") : price;
}

// --- What is in it

std::string ChooseRarity(const JsonObject& shares) {
    int64_t all = 0;
    for (const auto& [rarity, share] : shares) all += Whole(share);
    // The shares are weights and needn't add up to 100. With common 70, uncommon 25 and rare 5, a
    // draw of 80 leaves 10 after common and -15 after uncommon, so it is uncommon.
    int64_t chosen = Engine::SecureNumber(1, all);
    for (const auto& [rarity, share] : shares) {
        chosen -= Whole(share);
        if (chosen <= 0) return std::string(rarity);
    }
    return "common";
}

// Goes from unique to rare to uncommon to common, and stays there. Any other word also becomes
// common.
std::string NextLower(const std::string& rarity) {
    return rarity == "unique" ? "rare" : rarity == "rare" ? "uncommon" : "common";
}

// For a part, the card that it is redeemed for; any other card stands for itself. Ownership and
// room are judged by this card.
int64_t WholeCardOf(const JsonObject& card) {
    return Whole(card, Text(card, "type") == "part" ? "redeem_card_id" : "id");
}

// Characters and rare things are nice once, and so are their parts. Animals like company, but not too much of it. Of
// common things there are never enough.
bool HasEnoughOf(Request& request, const JsonObject& card) {
    // The type comes from the whole card, so a part of an animal is treated as an animal, but the
    // rarity is the part's own. An uncommon npc passes the first test by and is enough once, like
    // rare things; common things other than animals are never enough.
    const int64_t whole = WholeCardOf(card);
    const std::string type = Text(*FindCard(request.World, whole), "type");
    const std::string rarity = Text(card, "rarity");
    if (type == "animal" || (type != "npc" && rarity == "uncommon")) {
        return HasPlentyOf(request.World, request.Player(), whole);
    }
    return rarity != "common" && CountOwned(request.World, request.Player(), whole) > 0;
}

// A card of level 12 can turn up from player level 7 on, if it is marked for boosters and there is
// a place for the whole card. Parts must wait for LevelOfParts besides.
bool MayBeIn(Request& request, const JsonObject& card) {
    if (Text(card, "type") == "part" && Level(request) < LevelOfParts) return false;
    return Flag(card, "in_booster") && Whole(card, "level") <= Level(request) + LevelsAhead &&
           HasPlaceFor(request, *FindCard(request.World, WholeCardOf(card)));
}

// Where nothing of a kind is left, the next lower one takes its place. What the player has is drawn again some times,
// so that most is new.
int64_t ChooseContent(Request& request, const std::string& rarity, JsonList& others) {
    std::vector<int64_t> choice;
    for (const Json& each : Cards(request.World)) {
        const JsonObject& card = each.as_object();
        const bool fits = MayBeIn(request, card) && Text(card, "rarity") == rarity && !HasEnoughOf(request, card);
        // No card is twice in a pack. Ids are compared, so a part and its whole card may still lie
        // side by side.
        if (fits && !Find(others, "id", card.at("id"))) choice.push_back(Whole(card, "id"));
    }
    // The way down ends at common, so this relies on common cards that fit and aren't in the pack
    // yet.
    if (choice.empty()) return ChooseContent(request, NextLower(rarity), others);
    int64_t card = 0;
    // Up to four draws, and the last one stays even if the player has it. If half of the choice is
    // owned, an owned card comes out about once in sixteen times.
    for (int draws = 0; draws < 4; ++draws) {
        card = choice[RandomBelow(choice.size())];
        if (CountOwned(request.World, request.Player(), WholeCardOf(*FindCard(request.World, card))) == 0) break;
    }
    return card;
}

enum class Luck { New, Company, Any };

// That is new to the zoo, or a part of it; company for one that lives there; or whichever.
std::optional<int64_t> ChooseAnimal(Request& request, const std::function<bool(const JsonObject& card)>& suits,
                                    Luck luck = Luck::New) {
    std::vector<int64_t> choice;
    for (const Json& each : Cards(request.World)) {
        const JsonObject& card = each.as_object();
        const int64_t whole = WholeCardOf(card);
        // The whole card has to be an animal, so parts of animals get through as well. Callers who
        // want no parts must say so in suits.
        const bool fits = MayBeIn(request, card) && FindCard(request.World, whole, "animal") && suits(card);
        const bool isOwned = CountOwned(request.World, request.Player(), whole) > 0;
        // For New this asks for cards that are not owned, for Company for owned ones, and both
        // leave out what the player has enough of. Any skips this test altogether.
        const bool isWanted = isOwned == (luck == Luck::Company) && !HasEnoughOf(request, card);
        if (fits && (isWanted || luck == Luck::Any)) choice.push_back(Whole(card, "id"));
    }
    // Nothing suits: the caller decides what comes instead.
    if (choice.empty()) return {};
    return choice[RandomBelow(choice.size())];
}

// The first one is to make friends: the last card turned over is a new animal.
std::optional<int64_t> ChooseGreeting(Request& request) {
    // The flag is set with the question, so there is one chance for a greeting, even if no new
    // animal is found then.
    if (std::exchange(request.State()["was_greeted"], true) == true) return {};
    return ChooseAnimal(request, [](const JsonObject& card) { return Text(card, "type") == "animal"; });
}

// Best a new animal, or else company for one, or a part. Whoever has them all can sell what is as rare.
int64_t ChoosePromised(Request& request, const std::string& rarity, JsonList& others) {
    const auto isMeant = [&](const JsonObject& card) {
        return Text(card, "rarity") == rarity && !Find(others, "id", card.at("id"));
    };
    const auto isWhole = [&](const JsonObject& card) { return isMeant(card) && Text(card, "type") == "animal"; };
    // Of any rarity above common, not just the promised one. It needn't compare with the others:
    // at most the greeting is there, and that is an animal the player doesn't own.
    const auto isCompany = [&](const JsonObject& card) {
        return Text(card, "type") == "animal" && Text(card, "rarity") != "common";
    };
    auto animal = ChooseAnimal(request, isWhole);
    if (!animal) animal = ChooseAnimal(request, isCompany, Luck::Company);
    // New whole animals of this rarity were ruled out by the first search, so what this one finds
    // is a part.
    if (!animal) animal = ChooseAnimal(request, isMeant);
    if (!animal) animal = ChooseAnimal(request, isWhole, Luck::Any);
    // When not even an owned animal of this rarity suits, the place is filled like the others,
    // which may end at a lower rarity.
    return animal ? *animal : ChooseContent(request, rarity, others);
}

// Something to hope for, where nothing is promised.
std::optional<int64_t> ChooseCommonAnimal(Request& request) {
    const auto isMeant = [](const JsonObject& card) {
        return Text(card, "type") == "animal" && Text(card, "rarity") == "common";
    };
    const auto animal = ChooseAnimal(request, isMeant);
    // May be empty, too; OpenBooster then fills the place with ordinary content.
    return animal ? animal : ChooseAnimal(request, isMeant, Luck::Company);
}

// --- The game

JsonObject& Game(Request& request, int64_t id) {
    JsonObject& game = Object(request.State(), "booster_game");
    // A late call for a pack that is already finished fails here instead of changing the one that
    // is open now.
    if (game.empty() || Whole(game, "id") != id) throw ServerException("This card pack is not open.");
    return game;
}

int64_t CardsLeft(JsonObject& game) {
    return std::ranges::count_if(List(game, "cards"), [](const Json& card) { return !Flag(card.at("revealed")); });
}

JsonObject TryPrice(JsonObject& game) { return FullPrice(FirstTry * (1 + Whole(game, "tries")), "premium"); }

JsonObject Face(Request& request, int64_t game, const Json& card) {
    JsonObject answer{{"id", 0}};  // Nobody knows what lies face down.
    // The whole answer is replaced by the known card, so "revealed" and "booster_id" have to be
    // set after it.
    if (Flag(card.at("revealed"))) answer = *FindCard(request.World, Whole(card.at("id")));
    answer["revealed"] = card.at("revealed");
    answer["booster_id"] = game;
    return answer;
}

JsonObject GameAnswer(Request& request, JsonObject& game) {
    JsonList cards;
    for (const Json& card : List(game, "cards")) cards.push_back(Face(request, Whole(game, "id"), card));
    return {{"available", true},
            {"reveals_left", game.at("reveals_left")},
            {"cards_left", CardsLeft(game)},
            {"price", TryPrice(game)},
            {"cards", cards},
            {"names", game.at("cards")}};
}

JsonObject GetOpenBooster(Request& request) {
    JsonObject& game = Object(request.State(), "booster_game");
    // While a pack is open, the client gets its state and can go on with it; packs and prices are
    // told only when there is none.
    if (!game.empty()) return GameAnswer(request, game);
    JsonList boosters, prices;
    for (const Json& rules : request.World.Data("boosters").as_array()) {
        const JsonObject booster = BoosterEntry(request.State(), Whole(rules.at("quality")));
        // Kinds of which the player has none are left out here, but their prices are listed all
        // the same, since they can be bought.
        if (Whole(booster, "count") > 0) boosters.push_back(booster);
        JsonObject price = FullPrice(BoosterPrice(request, rules.as_object()), rules.at("currency"));
        price["quality"] = rules.at("quality");
        prices.push_back(price);
    }
    return {{"available", false}, {"boosters", boosters}, {"booster_prices", prices}};
}

JsonObject OpenBooster(Request& request, int64_t quality) {
    JsonObject& player = request.State();
    const JsonObject& rules = Rules(request.World, quality);
    // The open game is asked about first. In the other order a refused call would cost the player
    // a pack.
    if (!Object(player, "booster_game").empty() || !Remove(Unopened(player), "quality_id", quality)) {
        return {{"success", false}};
    }
    JsonList cards;
    const auto add = [&cards](int64_t card) { cards.push_back(JsonObject{{"id", card}, {"revealed", false}}); };
    const std::optional<int64_t> greeting = ChooseGreeting(request);
    // The greeting must be added before all others, because "shows_first" means the first card in
    // the list.
    if (greeting) add(*greeting);
    if (const std::string promised = Text(rules, "promised"); !promised.empty()) {
        add(ChoosePromised(request, promised, cards));
    } else if (const auto animal = greeting ? std::nullopt : ChooseCommonAnimal(request)) {
        add(*animal);
    }
    // Fills what the chosen cards leave free: with a greeting and a promised card, six more are
    // drawn.
    while (cards.size() < CardsInBooster) {
        add(ChooseContent(request, ChooseRarity(rules.at("rarities").as_object()), cards));
    }
    player["booster_game"] = JsonObject{{"id", request.World.NewId()},
                                        {"reveals_left", Reveals},
                                        {"tries", 0},
                                        {"cards", cards},
                                        {"shows_first", greeting.has_value() || Flag(rules, "shows_promised")}};
    return {{"success", true}};
}

JsonObject RevealCard(Request& request, int64_t id, int64_t slot) {
    JsonObject& game = Game(request, id);
    const int64_t left = CardsLeft(game);
    if (Whole(game, "reveals_left") < 1 || left < 1) return {{"error", "There is nothing to turn over."}};
    // With one turn left, the first card that is still face down is taken. If chance has already
    // shown the animal at the front, this is simply the next one.
    const bool showsFirst = Flag(game, "shows_first") && Whole(game, "reveals_left") == 1;
    int64_t chosen = showsFirst ? 1 : Engine::SecureNumber(1, left);
    for (Json& card : List(game, "cards")) {
        // Counts off only cards that are face down. If chosen is 3 and the first two cards are
        // face up, the third and fourth bring it to 2 and 1, and the fifth is turned over.
        if (Flag(card.at("revealed")) || --chosen > 0) continue;
        card.as_object()["revealed"] = true;
        game["reveals_left"] = Whole(game, "reveals_left") - 1;
        return {{"error", ""},
                {"reveals_left", game.at("reveals_left")},
                {"cards_left", left - 1},
                {"price", TryPrice(game)},
                {"card", Face(request, id, card)},
                {"nr", slot}};
    }
    // Not reached as long as chosen is at most CardsLeft, which counts by the same flag.
    throw std::logic_error("a card that is face down was not found");
}

JsonList RevealRandomCards(Request& request, int64_t id) {
    JsonList revealed;
    // The number is read once at the start, because RevealCard lowers the stored one with each
    // card.
    for (int64_t left = Whole(Game(request, id), "reveals_left"); left > 0; --left) {
        revealed.push_back(RevealCard(request, id, 0));
    }
    return revealed;
}

// Money is paid out, everything else joins the player's cards.
JsonList EndGame(Request& request, int64_t id) {
    JsonObject& game = Game(request, id);
    // Turns that are left over don't matter once all cards are face up.
    if (Whole(game, "reveals_left") > 0 && CardsLeft(game) > 0)
        throw ServerException("Turn over all your cards first.");
    // A copy, because the next line empties the game that the list belongs to. Don't use game
    // after that.
    const JsonList cards = List(game, "cards");
    request.State()["booster_game"] = JsonObject();
    JsonList won;
    for (const Json& each : cards) {
        // What is still face down is lost.
        if (!Flag(each.at("revealed"))) continue;
        const int64_t card = Whole(each.at("id"));
        const JsonObject& known = *FindCard(request.World, card);
        if (Text(known, "type") == "money") {
            Money(request, Currency::Coins) += Whole(known, "normalized");
            won.push_back(known);
        } else {
            AddCards(request, card, 1);
            won.push_back(CardAnswer(request, card));
        }
    }
    return won;
}

// --- Purchases

JsonObject BuyBooster(Request& request, int64_t quality) {
    const JsonObject& rules = Rules(request.World, quality);
    const Currency currency = CurrencyNamed(Text(rules, "currency"));
    // The price is asked before the count goes up, so the first pack of a day costs the plain
    // price.
    Pay(request, currency, BoosterPrice(request, rules));
    if (currency == Currency::Coins) BoughtToday(request)["count"] = Whole(BoughtToday(request), "count") + 1;
    const auto amount =
        static_cast<int64_t>(std::nearbyint(MiniEventValue(request.World, "booster_multiply_amount", 1)));
    const auto better = static_cast<int64_t>(MiniEventValue(request.World, "booster_set_quality", 0));
    // An event can raise the quality but not lower it: whoever buys quality 3 while an event sets
    // 2 still gets 3. The answer names what was given, not what was asked for.
    const int64_t given = std::max(quality, better);
    // All these packs come for the one price paid above.
    for (int64_t each = 0; each < amount; ++each) AddBooster(request.State(), static_cast<BoosterQuality>(given));
    return Bought(request,
                  JsonObject{{"booster", JsonObject{{"quality_id", given}, {"quality", given}, {"count", amount}}}});
}

JsonObject BuyTry(Request& request, int64_t id) {
    JsonObject& game = Game(request, id);
    // Only when no turn is left, so setting the number to 1 below takes none away.
    if (Whole(game, "reveals_left") > 0 || CardsLeft(game) == 0) RefusePurchase("You don't need another try.");
    Pay(request, Currency::Premium, Whole(TryPrice(game), "price"));
    // Raised after paying, since TryPrice reckons with the tries bought before this one.
    game["tries"] = Whole(game, "tries") + 1;
    game["reveals_left"] = 1;
    return Bought(request, JsonObject{{"reveal_left", true}});
}

}  // namespace

// The way for other features to give a pack, too. It adds one entry and leaves an open game alone.
void AddBooster(JsonObject& player, BoosterQuality quality) {
    Unopened(player).push_back(JsonObject{{"quality_id", static_cast<int64_t>(quality)}});
}

static const Answers knownBoosters([](Calls& calls) {
    calls.Add("Booster", "getBoosterCount", [](Request& request) {
        // OpenBooster has already taken the open pack out of the list, so it is added to the count
        // here.
        const bool isOneOpen = !Object(request.State(), "booster_game").empty();  // Its cards wait to be taken.
        return JsonObject{{"booster_count", std::ssize(Unopened(request.State())) + (isOneOpen ? 1 : 0)}};
    });
    calls.Add("Booster", "getOpenBooster", GetOpenBooster);
    calls.Add("Booster", "openBooster", OpenBooster);
    calls.Add("Booster", "revealCard", RevealCard);
    calls.Add("Booster", "revealRandomBoosterCards", RevealRandomCards);
    calls.Add("Booster", "endBoosterGame", EndGame);
    calls.Add("Payment", "buyBooster", BuyBooster);
    calls.Add("Payment", "buyBoosterTry", BuyTry);
});

}  // namespace DevServer
