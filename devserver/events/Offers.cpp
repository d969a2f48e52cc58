// Special offers: each day there is one, at weekends there are two. Their prices follow from the catalogue and the
// bank, so that nobody can sell dearer what came with them.
#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Rewards.h"
#include "devserver/events/SeasonEvents.h"

namespace DevServer {

namespace {

constexpr int64_t PauseForBeginners = 900;  // Seconds until a new player's next question.
constexpr size_t ChoiceOfOffers = 5;        // Those that fit best to the player's level.

// --- What things are worth, in coins

int64_t WorthOfBooster(World& world, int64_t quality) {
    for (const Json& booster : world.Data("boosters").as_array()) {
        if (Whole(booster.at("quality")) != quality) continue;
        // Prices in diamonds become coins here, so that boosters and cards can be added up.
        return Whole(booster.at("price")) * (booster.at("currency") == "premium" ? CoinsPerDiamond(world) : 1);
    }
    throw std::runtime_error("there is no such booster");
}

// Adds coins, diamonds at their rate in coins, and each thing times its amount. Whatever isn't a
// card is taken for a booster, with its value as the quality.
int64_t Worth(World& world, const std::string& payout) {
    const JsonObject contents = ReadRewards(payout);
    int64_t sum = Whole(contents, "balance_gain") + Whole(contents, "balance_premium_gain") * CoinsPerDiamond(world);
    for (const Json& thing : contents.at("rewards").as_array()) {
        const int64_t value = Whole(thing.at("value"));
        const bool isCard = thing.at("type") == "card";
        const int64_t worth = isCard ? Whole(*FindCard(world, value), "normalized") : WorthOfBooster(world, value);
        sum += worth * Whole(thing.at("amount"));
    }
    return sum;
}

// --- The offers of a day

JsonObject Compose(World& world, const JsonObject& plan) {
    const int64_t worth = Worth(world, Text(plan, "payout"));
    const int64_t unit = Text(plan, "currency") == "premium" ? CoinsPerDiamond(world) : 1;
    // Rounds up to whole units, while the discounted price below rounds down, but never under 1.
    // With 100 coins to a diamond, a worth of 1050 gives 11 diamonds, and 30 percent off makes 11
    // * 70 / 100 = 7.
    const int64_t original = (worth + unit - 1) / unit;
    const int64_t price = std::max(int64_t{1}, original * (100 - Whole(plan, "discount")) / 100);
    return {{"id", world.NewId()},    {"name", plan.at("name")},         {"identifier", plan.at("name")},
            {"behaviour", "default"}, {"payout", plan.at("payout")},     {"seen", false},
            {"price", price},         {"currency", plan.at("currency")}, {"original_price", original}};
}

JsonList Choose(Request& request, int64_t day) {
    JsonList plans = ReadTable(request.World, "offers");
    RemoveIf(plans, [level = Level(request)](const Json& plan) { return Whole(plan.at("level")) > level; });
    // Keeps the last rows, so the table has to be sorted by rising level for these to be the
    // nearest to the player's.
    if (plans.size() > ChoiceOfOffers) plans.erase(plans.begin(), plans.end() - ChoiceOfOffers);
    const bool isWeekend = day % 7 == 2 || day % 7 == 3;  // The first of all days was a Thursday.
    JsonList offers;
    while (!plans.empty() && offers.size() < (isWeekend ? 2 : 1)) {
        const int64_t chosen = Dice(static_cast<int64_t>(plans.size()), {day, request.Player()});
        offers.push_back(Compose(request.World, plans[static_cast<size_t>(chosen)].as_object()));
        // Without this the second offer of a weekend could be the same as the first.
        plans.erase(plans.begin() + chosen);
    }
    return offers;
}

JsonList& OffersOfToday(Request& request) {
    const int64_t today = Today(request.World);
    const JsonObject held = Object(request.State(), "prime_offers");
    // The day is compared first, as a player without offers yet has no list to look into. An empty
    // list is chosen anew on each call, so a beginner who reaches the level of a plan gets an
    // offer on the same day. Otherwise the stored list stays, because composing again would give
    // new ids and buyOffer couldn't find the old ones.
    if (Whole(held, "day") != today || held.at("offers").as_array().empty()) {
        JsonList offers = Choose(request, today);
        request.State()["prime_offers"] = JsonObject{{"day", today}, {"offers", std::move(offers)}};
    }
    return List(Object(request.State(), "prime_offers"), "offers");
}

// --- Answers

JsonObject GetOffers(Request& request) {
    const int64_t left = LeftOfToday(request.World);
    // A copy, so that the seconds left go into the answer and not into the player's state.
    JsonList offers = OffersOfToday(request);
    for (Json& offer : offers) offer.as_object()["expires"] = left;
    // Without offers clients ask again after 900 seconds at most, since the player may have
    // reached the needed level by then.
    return {{"time_till_next_offer", offers.empty() ? std::min(left, PauseForBeginners) : left}, {"offers", offers}};
}

JsonObject BuyOffer(Request& request, int64_t id) {
    // After midnight this call replaces the list, so an id from the day before is no longer found.
    const JsonObject* found = Find(OffersOfToday(request), "id", id);
    if (!found) throw ServerException("This offer has ended.");
    // Copied because found points into the player's state, and paying and giving work on the same
    // request.
    const JsonObject offer = *found;
    const Currency currency = CurrencyNamed(Text(offer, "currency"));
    const int64_t price = Whole(offer, "price");
    if (Money(request, currency) < price) throw ServerException("You can't afford this offer.");
    Pay(request, currency, price);
    const JsonObject contents = GiveRewards(request, Text(offer, "payout"));
    for (const Json& thing : contents.at("rewards").as_array()) {
        const bool isCard = thing.at("type") == "card";
        // Cards from an offer count for the running season event, but as kept: LoseEventMoney
        // takes their money back when the player no longer owns them.
        if (isCard) EarnEventMoneyWhileKept(request, Whole(thing.at("value")), Whole(thing.at("amount")));
    }
    return {{"data", contents}};
}

}  // namespace

static const Answers knownOffers([](Calls& calls) {
    calls.Add("primeOffer", "getOffers", GetOffers);
    calls.Add("primeOffer", "buyOffer", BuyOffer);
    calls.Add("primeOffer", "setOfferSeen", [](Request& request, int64_t id) {
        // Writes through the pointer into the stored list, so the mark lasts as long as that day's
        // offers. An unknown id changes nothing.
        if (JsonObject* offer = Find(OffersOfToday(request), "id", id)) (*offer)["seen"] = true;
    });
});

}  // namespace DevServer
