/*
 * Keeps how many of each card a player has: "count" in hand and "built" in the park, in a holding
 * that is made on first use. AddCards changes the hand, PlayCard and TakeBackCard move cards
 * between hand and park, and CountOwned adds up both. Other checks tell whether there is room for
 * a card. The calls at the end give clients the cards of the day, their library and the price of
 * unlocking.
 */
#include <algorithm>
#include <map>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/events/SeasonEvents.h"

namespace DevServer {

namespace {

// Who has lived in the park from the beginning never was a card.
void CountResidents(Request& request) {
    std::map<int64_t, int64_t> residents;
    for (const Json& animal : List(OwnPark(request), Animals.Records)) {
        ++residents[Whole(PrototypeOf(request.World, Animals, animal.as_object()), "card_id")];
    }
    for (const auto& [card, count] : residents) {
        JsonObject& holding = Holding(request, card);
        // The larger number stays, so asking again adds nothing: three lions raise 0 to 3 and then
        // leave it at 3.
        holding["built"] = std::max(count, Whole(holding, "built"));
    }
}

JsonObject LibraryCards(Request& request) {
    // This may add holdings, so it has to come before the library is put into the answer.
    CountResidents(request);
    JsonObject& cards = Object(request.State(), "cards");
    return {{"library", List(cards, "library")}, {"unlocked_cards", List(cards, "unlocked")}};
}

JsonObject UnlockOption(Request& request) {
    // A copy, so that the identifier doesn't end up in the data of the world.
    JsonObject price = request.World.Data("buy-options").at("unlock_card").as_object();
    price["identifier"] = "unlock_card";
    return price;
}

// Parts have a list of their own; all else goes to the library. The reference points into that
// list, so adding another holding may make it invalid: don't keep it across such calls.
JsonObject& HoldingOf(World& world, int64_t player, int64_t card) {
    JsonObject& cards = Object(world.GetPlayer(player).Change(), "cards");
    JsonList& holdings = List(cards, FindCard(world, card, "part") ? "parts" : "library");
    if (JsonObject* known = Find(holdings, "id", card)) return *known;
    holdings.push_back(JsonObject{{"id", card}, {"count", 0}, {"built", 0}});
    return holdings.back().get_object();
}

// Cards from the park that have been sold pass nothing on to those that come now.
void ForgetSold(JsonObject& holding) {
    // This is still the count before new cards arrive. If three were returned and only one is
    // left, "returned" falls to 1, and "worn" is cut to the same length.
    const int64_t count = Whole(holding, "count");
    holding["returned"] = std::min(count, Whole(holding, "returned"));
    Json* worn = holding.if_contains("worn");
    if (worn && std::ssize(worn->as_array()) > count) worn->as_array().resize(static_cast<size_t>(count));
}

}  // namespace

JsonObject& Holding(Request& request, int64_t card) { return HoldingOf(request.World, request.Player(), card); }

// Joins the card of the catalogue with the holding of the player, whose values win where both have
// the same key.
JsonObject CardAnswer(Request& request, int64_t card) {
    const JsonObject* known = FindCard(request.World, card);
    JsonObject answer = known ? *known : JsonObject();
    for (const auto& [key, value] : Holding(request, card)) answer[key] = value;
    return answer;
}

bool AddCards(Request& request, int64_t card, int64_t amount) {
    return AddCards(request.World, request.Player(), card, amount);
}

// A negative amount takes cards away. If there aren't enough, the count stays as it is and the
// answer is false.
bool AddCards(World& world, int64_t player, int64_t card, int64_t amount) {
    JsonObject& holding = HoldingOf(world, player, card);
    const int64_t count = Whole(holding, "count") + amount;
    if (count < 0) return false;
    // Has to run before the new count is stored, or the new cards would pass for returned ones.
    if (amount > 0) ForgetSold(holding);
    holding["count"] = count;
    holding["last_action"] = world.Now();
    return true;
}

// Looks only in the library, so parts give 0. Unlike Holding, it adds no record for a card the
// player never had.
int64_t CountOwned(World& world, int64_t player, int64_t card) {
    const JsonObject* holding = Find(List(Object(world.GetPlayer(player).Change(), "cards"), "library"), "id", card);
    return holding ? Whole(*holding, "count") + Whole(*holding, "built") : 0;
}

bool HasPlentyOf(World& world, int64_t player, int64_t card) {
    constexpr int64_t Plenty = 4;
    return CountOwned(world, player, card) >= Plenty;
}

template <class IsInReach>
static bool HasHome(Request& request, const JsonObject& animal, const IsInReach& isInReach) {
    // Categories are sets of bits, and one in common is enough: a home with 6 takes an animal with
    // 2, but not one with 1.
    return std::ranges::any_of(Cards(request.World), [&](const Json& each) {
        const JsonObject& card = each.as_object();
        const std::string type = Text(card, "type");
        return (type == "enclosure" || type == "enclosure_building") && Whole(card, "level") <= Level(request) &&
               (Whole(card, "category") & Whole(animal, "category")) != 0 && isInReach(card);
    });
}

bool CanBeHoused(Request& request, const JsonObject& animal) {
    return HasHome(request, animal, [](const JsonObject&) { return true; });
}

// An enclosure only has to be within the player's level, but an enclosure building must be owned
// already, in hand or in the park.
bool CanMoveInSoon(Request& request, const JsonObject& animal) {
    return HasHome(request, animal, [&](const JsonObject& home) {
        return Text(home, "type") == "enclosure" || CountOwned(request.World, request.Player(), Whole(home, "id")) > 0;
    });
}

// Things for enclosures need a fitting enclosure in the park, while for an animal it is enough
// that a home is within the level. Cards that no rule names always have a place.
bool HasPlaceFor(Request& request, const JsonObject& card) {
    const std::string type = Text(card, "type");
    if (type == "animal") return CanBeHoused(request, card);
    if (Text(card, "name") == "employee_dna") return HasBuilding(request.World, request.Player(), "museum");
    if (type != "enclosure_object" && type != "enclosure_decoration" && type != "enclosure_attachment") return true;
    return HasEnclosure(request, Whole(card, "category"));
}

// Null means that none was in hand, and then nothing is moved. "placed" counts each time a card is
// played and, unlike "built", doesn't fall when it is taken back.
Json PlayCard(Request& request, int64_t card) {
    if (!AddCards(request, card, -1)) return nullptr;
    JsonObject& holding = Holding(request, card);
    holding["built"] = Whole(holding, "built") + 1;
    holding["placed"] = Whole(holding, "placed") + 1;
    return CardAnswer(request, card);
}

// "returned" has to rise after AddCards, which first cuts it to the old count: with an empty hand,
// a card noted earlier would be forgotten at once.
Json TakeBackCard(Request& request, int64_t card, int64_t amount) {
    AddCards(request, card, amount);
    JsonObject& holding = Holding(request, card);
    holding["built"] = std::max(int64_t{0}, Whole(holding, "built") - amount);
    holding["returned"] = Whole(holding, "returned") + amount;
    return CardAnswer(request, card);
}

// Meant for after PlayCard has lowered the count. New cards go first: of 3 with 1 returned,
// playing one leaves 2 and gives false. Once the last 1 is played, 1 is more than 0, which gives
// true and sets "returned" to 0.
bool PlaysReturnedCard(Request& request, int64_t card) {
    JsonObject& holding = Holding(request, card);
    const int64_t left = Whole(holding, "count");
    const bool wasReturned = Whole(holding, "returned") > left;
    if (wasReturned) holding["returned"] = left;
    return wasReturned;
}

static const Answers knownCardCalls([](Calls& calls) {
    calls.Add("Shop", "getAllCards", [](Request& request, const Json&, bool) { return CardsOfToday(request.World); });
    calls.Add("Shop", "getLibraryCards", LibraryCards);
    calls.Add("Shop", "getUnlockCardPrice", UnlockOption);
});

}  // namespace DevServer
