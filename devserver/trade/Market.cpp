/*
 * Keeps the shared table of trade offers and moves the cards that lie in them. Insert takes a card
 * out of the maker's stock; it leaves the offer again either through Exchange, to the partner, or
 * through ReturnCard, back to the maker. No timer ends an offer: OffersAt sweeps out what has
 * ended whenever somebody looks, and Offers does so for the present moment. Pointers and
 * references into the table therefore hold only until the next sweep or insertion.
 */
#include "devserver/trade/Market.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Statistics.h"
#include "devserver/friends/Friends.h"

namespace DevServer {

namespace {

// For a neighbour this succeeds and changes nothing, since the lookup cuts the expression short.
// For a player the result of AddCards counts, which is how taking a card with a negative amount
// can fail.
bool Give(World& world, int64_t player, int64_t card, int64_t amount) {
    return FindNeighbour(world, player) || AddCards(world, player, card, amount);
}

Json RequestedIn(const JsonObject& offer) {
    return Whole(offer, "requested") == AnyPart ? Json() : offer.at("requested");
}

// As the popups about offers that came to nothing read it.
JsonObject Describe(World& world, const JsonObject& offer, int64_t other) {
    return {{"id", offer.at("id")},
            {"offered_card", offer.at("offered")},
            {"requested_card", RequestedIn(offer)},
            {"username", ReadProfile(world, other).Name}};
}

// It was for a friend who is none any longer.
bool IsForNobody(World& world, const JsonObject& offer) {
    const int64_t to = Whole(offer, "to");
    // Only an open offer can lose its addressee. One that rests keeps its slot occupied even if
    // the friendship ends meanwhile.
    return IsOpen(offer) && to != Anybody && !AreFriends(world, Whole(offer, "from"), to);
}

// Whoever hasn't read of the offer yet never will. False: the friend knows of it.
bool TakeNewsBack(World& world, const JsonObject& offer) {
    const int64_t to = Whole(offer, "to");
    if (to == Anybody || FindNeighbour(world, to)) return false;
    JsonList& all = List(world.GetPlayer(to).Change(), "notifications");
    // The two sizes tell whether a notification with the id of this offer was still there to be
    // removed.
    const size_t before = all.size();
    RemoveIf(all, [&](const Json& news) {
        return TypeOf(news.as_object()) == NotificationType::TradeOffer &&
               Whole(news.at("params").as_object(), "id") == Whole(offer, "id");
    });
    return all.size() < before;
}

// Closes the offer but leaves it in the table. A player's slot stays occupied for another 1800
// seconds; a neighbour's offer ends at the given time itself, so a sweep at that time or later
// drops it. As the state is no longer "new", that sweep gives no card back.
void Rest(World& world, JsonObject& offer, const char* state, int64_t time) {
    offer["state"] = state;
    offer["ends"] = FindNeighbour(world, Whole(offer, "from")) ? time : time + SecondsOfRest;
}

// May run once for an offer, and only if it wasn't accepted: after Exchange the card belongs to
// the partner.
void ReturnCard(World& world, const JsonObject& offer) {
    Give(world, Whole(offer, "from"), Whole(offer, "offered"), 1);
}

void CountTrade(World& world, int64_t player) {
    if (!FindNeighbour(world, player)) Count(world, player, "trades");
}

// Removes what this player has offered, in whatever state, together with the cards in it. Offers
// made to the player aren't touched here.
const Farewell knownFarewell([](World& world, int64_t player) {
    RemoveIf(Offers(world), [player](const Json& offer) { return Whole(offer.at("from")) == player; });
});

// The list isn't needed: the call is made for its sweep, which sends the notifications about ended
// offers.
const DueNews knownMarket([](Request& request) { Offers(request.World); });

}  // namespace

JsonList& OffersAt(World& world, int64_t time) {
    const auto hasEnded = [&](const Json& offer) {
        return Whole(offer.at("ends")) <= time || IsForNobody(world, offer.get_object());
    };
    Document& market = world.GetShared("trade");
    if (!market.Read().contains("offers")) market.Change()["offers"] = JsonList();
    JsonList& offers = List(market.Change(), "offers");
    JsonList ended;
    // What has ended is copied and taken out of the table before cards and notifications go out,
    // so no lookup finds these offers any more.
    std::ranges::copy_if(offers, std::back_inserter(ended), hasEnded);
    RemoveIf(offers, hasEnded);
    for (const Json& each : ended) {
        const JsonObject& offer = each.get_object();
        // A closed offer holds no card. That it is gone from the table is all it takes to free the
        // slot.
        if (!IsOpen(offer)) continue;
        TakeNewsBack(world, offer);
        ReturnCard(world, offer);
        if (IsForNobody(world, offer)) {  // Who could have wanted it is no friend any more.
            Notify(world, Whole(offer, "from"), NotificationType::TradeOfferDeclined,
                   JsonObject{{"offered_card", offer.at("offered")}, {"requested_card", RequestedIn(offer)}});
            continue;
        }
        Notify(world, Whole(offer, "from"), NotificationType::TradedCardReturned,
               JsonObject{{"offer_card", offer.at("offered")}, {"request_card", RequestedIn(offer)}});
    }
    return offers;
}

bool IsOpen(const JsonObject& offer) { return Text(offer, "state") == "new"; }

bool IsOpenTo(const JsonObject& offer, int64_t player) {
    const int64_t to = Whole(offer, "to");
    return IsOpen(offer) && Whole(offer, "from") != player && (to == Anybody || to == player);
}

bool IsTradable(World& world, int64_t card) {
    const JsonObject* part = FindCard(world, card, "part");
    return part && Flag(*part, "in_trade");
}

bool Satisfies(World& world, const JsonObject& offer, int64_t card) {
    if (Whole(offer, "requested") != AnyPart) return Whole(offer, "requested") == card;
    // IsTradable comes first because it also proves that the catalogue has the card, whose rarity
    // is read next.
    return IsTradable(world, card) &&
           FindCard(world, card)->at("rarity") == FindCard(world, Whole(offer, "offered"))->at("rarity");
}

bool Insert(World& world, JsonObject offer) {
    const int64_t to = Whole(offer, "to");
    // The only step that can fail comes first: without the card there is neither a notification
    // nor an offer.
    if (!Give(world, Whole(offer, "from"), Whole(offer, "offered"), -1)) return false;
    if (to != Anybody) {
        Notify(world, to, NotificationType::TradeOffer,
               JsonObject{{"id", offer.at("id")},
                          {"offer_card", offer.at("offered")},
                          {"request_card", RequestedIn(offer)},
                          {"friend", JsonObject{{"username", ReadProfile(world, Whole(offer, "from")).Name}}}});
    }
    offer["state"] = "new";
    Offers(world).push_back(std::move(offer));
    return true;
}

bool Exchange(World& world, JsonObject& offer, int64_t partner, int64_t card, int64_t time) {
    const int64_t maker = Whole(offer, "from");
    // Taking the partner's card is the one step that may fail, so nothing has changed when this
    // returns false. Callers make sure beforehand that the offer is open to the partner.
    if (!Give(world, partner, card, -1)) return false;
    Give(world, partner, Whole(offer, "offered"), 1);
    Give(world, maker, card, 1);
    TakeNewsBack(world, offer);
    Rest(world, offer, "accepted", time);
    CountTrade(world, maker);
    CountTrade(world, partner);
    RememberFriend(world, maker, "trade", partner);
    RememberFriend(world, partner, "trade", maker);
    Notify(world, maker, NotificationType::CardsTraded,
           JsonObject{{"friend", JsonObject{{"username", ReadProfile(world, partner).Name}}},
                      {"lost_card", offer.at("offered")},
                      {"gained_card", card}});
    return true;
}

void TakeBack(World& world, JsonObject& offer) {
    ReturnCard(world, offer);
    Rest(world, offer, "canceled", world.Now());
    // If the news of the offer could still be removed, the friend needn't hear of the cancellation
    // either.
    if (const int64_t to = Whole(offer, "to"); to != Anybody && !TakeNewsBack(world, offer)) {
        Notify(world, to, NotificationType::TradeOfferCancelled, Describe(world, offer, Whole(offer, "from")));
    }
}

void TurnDown(World& world, int64_t player, int64_t id, int64_t time) {
    JsonList& offers = OffersAt(world, time);
    const JsonObject* offer = Find(offers, "id", id);
    if (!offer || !IsOpen(*offer) || Whole(*offer, "to") != player) return;
    ReturnCard(world, *offer);
    TakeNewsBack(world, *offer);
    Notify(world, Whole(*offer, "from"), NotificationType::TradeOfferDeclined, Describe(world, *offer, player));
    // Removed outright instead of resting, so the maker's slot is free at once. This comes last
    // because the pointer leads into this list.
    Remove(offers, "id", id);
}

}  // namespace DevServer
