/*
 * Answers the clients' calls about trading: what the slots hold, which offers there are, and how
 * to make, accept, decline or cancel one. Making and accepting run alike: a free slot is paid for,
 * the wish is checked, and Market moves the cards. No slot has a record of its own; it is occupied
 * as long as the shared table has an entry with the player and the slot in it, be it open or
 * resting. RefusePurchase doesn't return, and the code after it relies on that.
 */
#include <algorithm>
#include <tuple>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Payment.h"
#include "devserver/friends/Friends.h"
#include "devserver/trade/Market.h"
#include "devserver/trade/MarketLife.h"
#include "engine/base/Contains.h"
#include "src/store/PriceOfTime.h"

namespace DevServer {

namespace {

// --- Slots: data/trade-slots.json lists them, and the offers of a player lie in them.

const JsonList& Slots(World& world) {
    return world.Data("slots of trade", [](World& data) { return Json(ReadTable(data, "trade-slots")); }).as_array();
}

// Null means that the slot is free. Closed offers are found as well, so a resting slot counts as
// taken, while the sweep in Offers has already dropped those whose rest is over. The pointer holds
// until the table changes.
JsonObject* FindOfferIn(Request& request, int64_t slot) {
    for (Json& each : Offers(request.World)) {
        JsonObject& offer = each.get_object();
        if (Whole(offer, "from") == request.Player() && Whole(offer, "slot") == slot) return &offer;
    }
    return nullptr;
}

// Takes the price of the slot, which is free.
const JsonObject& PayForSlot(Request& request, const std::string& identifier) {
    for (const Json& each : Slots(request.World)) {
        const JsonObject& slot = each.get_object();
        // The client names a kind of slot, and the first free one with that identifier is taken.
        if (Text(slot, "identifier") != identifier || FindOfferIn(request, Whole(slot, "id"))) continue;
        Pay(request, CurrencyNamed(Text(slot, "currency")), Whole(slot, "price"), Whole(slot, "min_level"));
        return slot;
    }
    // Reached as well when no slot has this identifier.
    RefusePurchase("This slot is taken.");
}

JsonObject SlotAnswer(Request& request, const JsonObject& slot) {
    JsonObject answer = slot;
    answer["type"] = "card";
    answer["buy_option_id"] = answer["price_id"] = slot.at("id");
    const JsonObject* offer = FindOfferIn(request, Whole(slot, "id"));
    // A free slot is answered with its entry from the table of slots, the type and the two ids
    // alone.
    if (!offer) return answer;
    const int64_t to = Whole(*offer, "to");
    answer["trade_offer_id"] = offer->at("id");
    answer["state"] = offer->at("state");
    // One moment under two names: an open offer runs out then, a resting slot is free again. With
    // an end at 5000 and the clock at 4400 the client gets 600.
    answer[IsOpen(*offer) ? "expires_delta" : "occupied_delta"] = Whole(*offer, "ends") - request.World.Now();
    answer["user_id"] = request.Player();
    answer["is_personal"] = to != Anybody;
    answer["username"] = to == Anybody ? Json() : Json(ReadProfile(request.World, to).Name);
    answer["amount"] = 1;
    answer["offer_card"] = JsonObject{{"card_id", offer->at("offered")}};
    if (Whole(*offer, "requested") != AnyPart) answer["request_card"] = JsonObject{{"card_id", offer->at("requested")}};
    return answer;
}

JsonList GetSlots(Request& request) {
    JsonList answer;
    for (const Json& slot : Slots(request.World)) answer.push_back(SlotAnswer(request, slot.get_object()));
    return answer;
}

JsonObject GetInsertPrice(Request& request) {
    // If every slot is occupied, the price of the first one is shown nevertheless. The table of
    // slots must not be empty.
    const JsonObject* first = &Slots(request.World).front().get_object();
    for (const Json& slot : Slots(request.World)) {
        if (FindOfferIn(request, Whole(slot.at("id")))) continue;
        first = &slot.get_object();
        break;
    }
    return {{"price", *first}, {"identifier", first->at("identifier")}};
}

JsonObject Accelerate(Request& request, int64_t slot) {
    const JsonObject* offer = FindOfferIn(request, slot);
    // An open offer can't be hurried along; only the rest after a trade or a cancellation can be
    // bought off.
    if (!offer || IsOpen(*offer)) RefusePurchase("This slot isn't resting.");
    const float factor = Constant(request.World, "trade_slot_accelerate_fac");
    const float power = Constant(request.World, "trade_slot_accelerate_pow");
    // The price follows from the seconds that are left now, so it falls as the slot rests.
    const auto seconds = static_cast<float>(Whole(*offer, "ends") - request.World.Now());
    Pay(request, Currency::Premium, Verantis::Pavilo::PriceOfTime(seconds, factor, power));
    // Without this entry FindOfferIn finds nothing, which makes the slot free. No card is lost, as
    // a closed offer holds none.
    Remove(Offers(request.World), "id", offer->at("id"));
    return Bought(request);
}

// --- Offers

JsonObject OfferAnswer(World& world, const JsonObject& offer) {
    // Times are given as seconds from now, and a request for any part as null. AddToGroup works on
    // this form, not on the stored offer, and counts on the amount being 1 at first.
    return {{"id", offer.at("id")},
            {"expires_delta", Whole(offer, "ends") - world.Now()},
            {"state", offer.at("state")},
            {"user_id", offer.at("from")},
            {"is_personal", Whole(offer, "to") != Anybody},
            {"username", ReadProfile(world, Whole(offer, "from")).Name},
            {"amount", 1},
            {"offer_id", offer.at("offered")},
            {"request_id", Whole(offer, "requested") == AnyPart ? Json() : offer.at("requested")}};
}

// Those who offer the same for the same stand together, without a name: the player trades with any of them.
void AddToGroup(JsonList& answer, const JsonObject& offer) {
    for (Json& each : answer) {
        JsonObject& group = each.get_object();
        if (group.at("offer_id") != offer.at("offer_id") || group.at("request_id") != offer.at("request_id")) continue;
        // An offer made to this player keeps an entry and id of its own.
        if (Flag(group, "is_personal")) continue;
        group["id"] = group["user_id"] = 0;
        group["amount"] = Whole(group, "amount") + 1;
        // The group lasts as long as its last offer: three that end in 100, 300 and 200 seconds
        // give an amount of 3 and 300 seconds.
        group["expires_delta"] = std::max(Whole(group, "expires_delta"), Whole(offer, "expires_delta"));
        return;
    }
    answer.push_back(offer);
}

// Offers of the first cards for the others. Those for this player come first.
JsonList GetOffers(Request& request, bool grouped, bool onlyFriends, bool withoutAny,
                   const std::vector<int64_t>& offered, const std::vector<int64_t>& requested) {
    const auto contains = [](const std::vector<int64_t>& cards, const Json& card) {
        return Engine::Contains(cards, Whole(card));
    };
    // Comes before the loop, so that today's new offers show at once and the table doesn't grow
    // while it is being walked through.
    LetNeighboursWish(request.World, request.Player());
    JsonList answer;
    for (const Json& each : Offers(request.World)) {
        const JsonObject& offer = each.get_object();
        const bool wantsAny = Whole(offer, "requested") == AnyPart;
        if (!IsOpenTo(offer, request.Player()) || !contains(offered, offer.at("offered"))) continue;
        // An offer that takes any part is left out only if the client asks for that; the list of
        // requested cards doesn't matter to it. Any other must ask for a card in that list.
        if (wantsAny ? withoutAny : !contains(requested, offer.at("requested"))) continue;
        if (onlyFriends && !AreFriends(request.World, request.Player(), Whole(offer, "from"))) continue;
        const JsonObject entry = OfferAnswer(request.World, offer);
        grouped && !Flag(entry, "is_personal") ? AddToGroup(answer, entry) : answer.push_back(entry);
    }
    // Stable, so both the personal offers and the rest keep the order in which they were
    // collected.
    std::ranges::stable_partition(answer, [](const Json& offer) { return Flag(offer.at("is_personal")); });
    return answer;
}

JsonObject Traded(Request& request, int64_t lost, int64_t gained) {
    return Bought(request, JsonObject{{"traded", true},
                                      {"lost_card", CardAnswer(request, lost)},
                                      {"gained_card", CardAnswer(request, gained)}});
}

// The player gives the part for what is offered, and the slot that this took rests.
JsonObject Accept(Request& request, JsonObject& offer, int64_t given, const JsonObject& slot) {
    World& world = request.World;
    // Both are read before the exchange, because the reference may not outlast it: a neighbour's
    // offer ends at this very moment and is swept by the next call of Offers, and adding an entry
    // can move the others.
    const int64_t gained = Whole(offer, "offered");
    const int64_t maker = Whole(offer, "from");
    if (!Exchange(world, offer, request.Player(), given, world.Now())) RefusePurchase("You have no such part.");
    // The accepting player's side of the trade, there only to keep the slot occupied for its rest.
    // It begins as accepted, so its sweep returns no card and sends no notification.
    Offers(world).push_back(JsonObject{{"id", world.NewId()},
                                       {"from", request.Player()},
                                       {"slot", slot.at("id")},
                                       {"to", maker},
                                       {"offered", given},
                                       {"requested", gained},
                                       {"state", "accepted"},
                                       {"ends", world.Now() + SecondsOfRest}});
    return Traded(request, given, gained);
}

// Of what an offer for any part takes, the one that the player has most of. All parts of a card are broken up last.
int64_t MostSpare(Request& request, const JsonObject& offer) {
    // Tuples compare from left to right: first whether the part is spare, then the count, then the
    // id. If a card takes 4 parts and the player has exactly 4 of it but 2 of another such card,
    // the latter wins with {true, 2, id} over {false, 4, id}. With 5 of the first, that one is
    // spare, too, and wins. The starting value has the id 0, which remains when nothing fits.
    std::tuple<bool, int64_t, int64_t> best;
    for (const Json& part : List(Object(request.State(), "cards"), "parts")) {
        const int64_t id = Whole(part.at("id"));
        const int64_t count = Whole(part.at("count"));
        if (count == 0 || !Satisfies(request.World, offer, id)) continue;
        const bool isSpare = count != Whole(*FindCard(request.World, id), "parts");
        best = std::max(best, {isSpare, count, id});
    }
    return std::get<2>(best);
}

// The player has seen what is offered for what: nothing else is traded.
JsonObject AcceptOffer(Request& request, int64_t id, int64_t offered, int64_t requested, const std::string& slotType) {
    // Comes before the lookup of the offer, since the search for a free slot goes through Offers
    // and may change the table under a pointer.
    const JsonObject& slot = PayForSlot(request, slotType);
    JsonObject* offer = Find(Offers(request.World), "id", id);
    // Clients may send a negative number for any part: -1 becomes 0, which is AnyPart, while 17
    // stays 17.
    const int64_t wanted = std::max(requested, AnyPart);
    if (!offer || !IsOpenTo(*offer, request.Player()) || Whole(*offer, "offered") != offered ||
        Whole(*offer, "requested") != wanted) {
        RefusePurchase("This offer is gone.");
    }
    const int64_t given = wanted == AnyPart ? MostSpare(request, *offer) : wanted;
    // Only an offer for any part gets here with 0. For a named part Exchange finds out whether the
    // player has it.
    if (given == 0) RefusePurchase("You have no such part.");
    return Accept(request, *offer, given, slot);
}

// The client sends the id of the friendship, not of the friend; a negative one means that the
// offer is for all. A tie that isn't a full friendship is refused like one that doesn't exist.
int64_t PartnerOf(Request& request, int64_t friendship) {
    if (friendship < 0) return Anybody;
    for (const JsonObject& tie : TiesOf(request.World, request.Player())) {
        if (Whole(tie, "id") == friendship && StateOf(tie) == TieState::Friends) return OtherOf(tie, request.Player());
    }
    RefusePurchase("This friend is gone.");
}

// Finds the first open offer that fits from both sides: each must ask for what the other gives. A
// wish to give 5 for 9 meets an offer of 9 for 5, or one of 9 for any part if 5 is tradable and as
// rare as 9.
JsonObject* FindMatch(Request& request, const JsonObject& wish) {
    for (Json& each : Offers(request.World)) {
        JsonObject& offer = each.get_object();
        const int64_t to = Whole(wish, "to");
        // A wish meant for one friend is matched with that friend's offers only. A wish for all
        // may also meet an offer made to this player personally.
        if (to != Anybody && Whole(offer, "from") != to) continue;
        if (IsOpenTo(offer, request.Player()) && Satisfies(request.World, offer, Whole(wish, "offered")) &&
            Satisfies(request.World, wish, Whole(offer, "offered"))) {
            return &offer;
        }
    }
    return nullptr;
}

JsonObject InsertOffer(Request& request, int64_t offered, int64_t requested, const std::string& slotType, bool random,
                       int64_t friendship, bool failIfNoMatch) {
    World& world = request.World;
    const JsonObject& slot = PayForSlot(request, slotType);
    const int64_t wanted = random ? AnyPart : requested;
    // With a random request the wanted value is AnyPart, which is no card and would fail the
    // check.
    if (!IsTradable(world, offered) || !(random || IsTradable(world, wanted))) {
        RefusePurchase("This card can't be traded.");
    }
    constexpr int64_t DaysOpen = 2;
    // Serves as the wish in FindMatch first and enters the table only if nothing matches. The
    // state is missing because Insert sets it.
    const JsonObject offer{{"id", world.NewId()},
                           {"from", request.Player()},
                           {"slot", slot.at("id")},
                           {"to", PartnerOf(request, friendship)},
                           {"offered", offered},
                           {"requested", wanted},
                           {"ends", world.Now() + DaysOpen * SecondsOfDay}};
    // A match is traded at once, and this offer is dropped: Accept leaves a resting entry in the
    // slot instead.
    if (JsonObject* match = FindMatch(request, offer)) return Accept(request, *match, offered, slot);
    if (failIfNoMatch) RefusePurchase("This offer is gone.");
    if (!Insert(world, offer)) RefusePurchase("You have no such part.");
    // Works on the local object, as Insert has put a copy into the table.
    LetNeighbourConsider(world, offer);
    return Bought(request, JsonObject{{"traded", false}, {"lost_card", CardAnswer(request, offered)}});
}

JsonObject CancelOffer(Request& request, int64_t id) {
    JsonObject* offer = Find(Offers(request.World), "id", id);
    // An unknown id, somebody else's offer or a closed one changes nothing. The closed one matters
    // most: its card would be given back a second time.
    if (!offer || Whole(*offer, "from") != request.Player() || !IsOpen(*offer)) return {{"success", false}};
    const int64_t card = Whole(*offer, "offered");
    TakeBack(request.World, *offer);
    return {{"success", true}, {"card", CardAnswer(request, card)}};
}

}  // namespace

// The calls that charge the player are registered under "Payment", the others under "trade".
static const Answers knownTradeCalls([](Calls& calls) {
    calls.Add("trade", "getTradeSlots", GetSlots);
    calls.Add("trade", "getInsertPrice", GetInsertPrice);
    calls.Add("trade", "getOffers", GetOffers);
    calls.Add("trade", "cancelOffer", CancelOffer);
    calls.Add("trade", "declineOffer",
              [](Request& request, int64_t id) { TurnDown(request.World, request.Player(), id, request.World.Now()); });
    calls.Add("Payment", "insertTradeOffer", InsertOffer);
    calls.Add("Payment", "acceptTradeOffer", AcceptOffer);
    calls.Add("Payment", "accelerateTradeSlot", Accelerate);
});

}  // namespace DevServer
