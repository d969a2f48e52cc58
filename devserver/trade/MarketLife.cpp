/*
 * Lets neighbours take part in the market. For a player's offer a neighbour is picked and a plan
 * made; when it falls due, the neighbour looks the offer up again and trades, turns it down or
 * leaves it. Besides that, neighbours put in offers of their own once a day, asking for parts that
 * the player owns. Cards and offers change hands through the functions of Market alone.
 */
#include "devserver/trade/MarketLife.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/friends/Friends.h"
#include "devserver/trade/Market.h"

namespace DevServer {

namespace {

// Parts that pass, in the order of the catalogue.
template <class Condition>
std::vector<int64_t> PartsWhere(World& world, Condition condition) {
    std::vector<int64_t> parts;
    for (const Json& card : Cards(world)) {
        const int64_t id = Whole(card.at("id"));
        if (IsTradable(world, id) && condition(card.get_object())) parts.push_back(id);
    }
    return parts;
}

// The card has to be in the catalogue, as the pointer found is followed without a check.
int64_t Worth(World& world, int64_t card) { return Whole(*FindCard(world, card), "normalized"); }

// Nobody gives more than they get, nor the same. Whoever would take anything gets something in any case.
std::vector<int64_t> FairFor(World& world, const JsonObject& offer) {
    const int64_t gained = Whole(offer, "offered");
    std::vector<int64_t> others = PartsWhere(world, [&](const JsonObject& card) {
        return Whole(card, "id") != gained && Satisfies(world, offer, Whole(card, "id"));
    });
    const auto worth = [&](int64_t card) { return Worth(world, card); };
    // The limit is the worth of what the neighbour gets. If the offer takes any part, it rises to
    // the cheapest candidate where needed: for a part worth 5 and candidates worth 8 and 12 it
    // becomes 8, and the first one stays. For a named part the list may end up empty.
    int64_t most = worth(gained);
    if (Whole(offer, "requested") == AnyPart && !others.empty())
        most = std::max(most, worth(*std::ranges::min_element(others, {}, worth)));
    std::erase_if(others, [&](int64_t card) { return worth(card) > most; });
    return others;
}

const Later Consider("consider a trade", [](World& world, int64_t time, const JsonObject& plan) {
    const int64_t neighbour = Whole(plan, "neighbour");
    // The plan holds ids only, because the offer may be gone, closed or taken by the time it is
    // due.
    JsonObject* offer = Find(OffersAt(world, time), "id", plan.at("offer"));
    if (!offer || !IsOpenTo(*offer, neighbour)) return;
    const int64_t id = Whole(*offer, "id");
    const std::vector<int64_t> fair = FairFor(world, *offer);
    // This refuses only an offer made to this very neighbour. TurnDown ignores one that is for
    // all, which stays open.
    if (fair.empty()) return TurnDown(world, neighbour, id, time);
    Exchange(world, *offer, neighbour, OneOf(fair, {id}), time);
});

}  // namespace

void LetNeighbourConsider(World& world, const JsonObject& offer) {
    const int64_t to = Whole(offer, "to");
    const int64_t neighbour = to == Anybody ? Whole(OneOf(Neighbours(world), {Whole(offer, "id")}).at("id")) : to;
    const JsonObject* known = FindNeighbour(world, neighbour);
    // An offer to another player gets no plan; it waits for that player.
    if (!known) return;
    Consider.Plan(world, world.Now() + Whole(*known, "answers_after") * SecondsOfMinute,
                  {{"neighbour", neighbour}, {"offer", offer.at("id")}});
}

void LetNeighboursWish(World& world, int64_t player) {
    constexpr int64_t StrangersPerDay = 12;
    const int64_t today = Today(world);
    JsonObject& state = world.GetPlayer(player).Change();
    if (Whole(state, "day_of_wishes") == today) return;
    std::vector<int64_t> owned;
    for (const Json& part : List(Object(state, "cards"), "parts")) {
        if (Whole(part.at("count")) > 0 && IsTradable(world, Whole(part.at("id"))))
            owned.push_back(Whole(part.at("id")));
    }
    // Leaves before the day is noted, so a player who gets a first tradable part later today still
    // sees wishes today.
    if (owned.empty()) return;
    state["day_of_wishes"] = today;
    std::vector<int64_t> makers = FriendsOf(world, player);
    // Friends who are players themselves make their own offers. The neighbours among them come in
    // addition to the twelve draws below.
    std::erase_if(makers, [&](int64_t each) { return !FindNeighbour(world, each); });
    for (int64_t each = 0; each < StrangersPerDay; ++each) {
        makers.push_back(Whole(OneOf(Neighbours(world), {player, today, each}).at("id")));
    }
    for (const int64_t maker : makers) {
        const int64_t id = world.NewId();
        // The last number of the key, 1, 2 or 3, keeps the three draws for one offer apart.
        const int64_t wanted = OneOf(owned, {id, 1});
        const Json& rarity = FindCard(world, wanted)->at("rarity");
        const std::vector<int64_t> others = PartsWhere(world, [&](const JsonObject& card) {
            const int64_t other = Whole(card, "id");
            // For a wanted part worth 10, parts of the same rarity worth up to 20 may be offered.
            return card.at("rarity") == rarity && other != wanted && Worth(world, other) <= 2 * Worth(world, wanted);
        });
        if (others.empty()) continue;
        // Needs no check, since giving a card never fails for a neighbour. The end is drawn from
        // the start of tomorrow on, so that these offers don't all vanish together.
        Insert(world, {{"id", id},
                       {"from", maker},
                       {"slot", 0},
                       {"to", Anybody},
                       {"offered", OneOf(others, {id, 2})},
                       {"requested", wanted},
                       {"ends", (today + 1) * SecondsOfDay + Dice(SecondsOfDay, {id, 3})}});
    }
}

}  // namespace DevServer
