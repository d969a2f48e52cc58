// What the player does with what lives in the park beside the animals: litter, landmarks, characters.
#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/ParkActions.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "devserver/events/MiniEvents.h"
#include "devserver/events/SeasonEvents.h"

namespace DevServer {

namespace {

// Clients count on by themselves, so they may be some pieces ahead.
void CollectWaste(const Step& step) {
    constexpr double MostAhead = 30;
    JsonObject& park = Object(step.Park(), "park");
    const double left = Number(park, "waste") - 1;
    // A stored count of 0 still lets thirty more pieces through and refuses the thirty-first,
    // which would make -31. The count may stay below zero: Live in the simulation adds new litter
    // on top, so the lead is worked off with time.
    Require(left >= -MostAhead, "There is no litter.");
    park["waste"] = left;
    Count(step.Client, "trash_picked");
    step.Grant(step.Constant("xp_per_trash_unit"));
}

void FillEnclosureObject(const Step& step) {
    JsonObject& object = step.Record(EnclosureObjects, Whole(step.Action, "enclosure_object_id"));
    const int64_t card = Whole(step.Action, "card_id");
    const JsonObject* known = FindCard(step.World(), card);
    const JsonList& kinds = Table(step.World(), "fodder");
    // Card and fodder meet by their name. If no card was found, known is null and the test is
    // false for each kind, so the search ends in the refusal below and not in a read through null.
    const auto fodder = std::ranges::find_if(
        kinds, [known](const Json& kind) { return known && kind.at("name") == known->at("name"); });
    Require(fodder != kinds.end(), "This is no fodder.");
    // Both checks stand before TakeCard, so a refusal here comes before the card is touched. One
    // charge left is enough to be refused.
    Require(Whole(object, "charges") < 1, "It is full enough.");
    step.TakeCard(card);
    object["charges"] = Whole(object, "charges") + RefillCharges(step.World(), Whole(fodder->at("charges")));
    step.Answer(object);
}

// --- Landmarks and characters give something now and then

void RewardPlayer(const Step& step, const JsonObject& prototype) {
    const int64_t coins = Whole(prototype, "reward_coins");
    JsonList rewards;
    // Coins are listed only when there are some, experience even when it is 0.
    if (coins > 0) rewards.push_back(JsonObject{{"type", "money"}, {"value", coins}});
    step.Earn(static_cast<double>(coins));
    const int64_t experience = Whole(prototype, "reward_xp");
    rewards.push_back(JsonObject{{"type", "xp"}, {"value", experience}});
    step.Result["rewards"] = JsonObject{{"rewards", rewards}};
    step.Grant(static_cast<double>(experience));
}

void CollectLandmark(const Step& step) {
    JsonObject& landmark = step.Record(Landmarks);
    const JsonObject& prototype = PrototypeOf(step.World(), Landmarks, landmark);
    // Null stands for a landmark without a limit: it passes the check below and is never counted
    // down.
    const Json charges = Member(landmark, "charges_left");
    Require(Whole(landmark, "reward_time") <= step.World().Now(), "There is nothing to collect yet.");
    Require(charges.is_null() || Whole(charges) > 0, "It has run empty.");
    if (!charges.is_null()) landmark["charges_left"] = Whole(charges) - 1;
    // The next time counts from now, not from the old reward_time, so waiting saves nothing up.
    // With a duration of 3600, whoever comes two hours late gets one reward and waits another
    // hour.
    landmark["reward_time"] = step.World().Now() + Whole(prototype, "reward_duration");
    step.Answer(landmark);
    RewardPlayer(step, prototype);
    // This has to follow RewardPlayer, or a balance set while it hands out the coins would stay in
    // the answer.
    step.Result.erase("balance");  // Clients add the coins that a landmark gives themselves.
    if (EarnEventMoney(step.Client, Whole(prototype, "card_id")) > 0) {
        // The entry is appended to the list which RewardPlayer has put into the result, so it
        // can't be moved above that call.
        List(Object(step.Result, "rewards"), "rewards").push_back(JsonObject{{"type", "seasonal"}});
    }
}

JsonObject RechargeLandmark(Request& request, int64_t id) {
    JsonObject* landmark = Find(OwnRecords(request, Landmarks), "id", id);
    if (!landmark) throw ServerException("There is no such landmark.");
    const JsonObject& prototype = PrototypeOf(request.World, Landmarks, *landmark);
    const Currency currency = CurrencyNamed(Text(prototype, "charge_currency"));
    const int64_t price = Whole(prototype, "charge_price");
    const bool isEmpty = Whole(*landmark, "charges_left") < 1;
    // The money is checked here although Pay checks it too: this way a lack of it ends in the same
    // plain refusal as the other two reasons, not in the Decline that Pay throws.
    if (!Flag(prototype, "chargeable") || !isEmpty || Money(request, currency) < price) {
        throw ServerException("This landmark can't be recharged.");
    }
    Pay(request, currency, price);
    (*landmark)["charges_left"] = Member(prototype, "charges");
    return {{"data", JsonObject{{"id", id}, {"charges_left", landmark->at("charges_left")}}}};
}

void AddNpc(const Step& step) {
    const int64_t card = Whole(step.Action, "card_id");
    for (const Json& each : Prototypes(step.World()).at(Characters.Prototypes).as_array()) {
        const JsonObject& prototype = each.as_object();
        // The first prototype with this card wins. TakeCard comes only after a match, so an
        // unknown card falls through to the refusal at the end with nothing taken.
        if (Whole(prototype, "card_id") != card) continue;
        step.TakeCard(card);
        JsonObject character = NewRecord(step.World(), Characters, prototype, {});
        // The store is asked only if GrantForPlacing says no. Both steps come before the character
        // is copied into the park's list, because later changes to this local record would not
        // reach it.
        if (!step.GrantForPlacing(card)) step.TakeFromStore(Characters, character);
        step.Records(Characters).push_back(character);
        step.Result["npc"] = RecordAnswer(step.World(), character);
        return;
    }
    throw Refused("There is no such character.");
}

void UseNpc(const Step& step) {
    JsonObject& character = step.Record(Characters, Whole(step.Action, "id"));
    Require(Whole(character, "cooldown_expires") <= step.World().Now(), "It needs a rest.");
    const JsonObject& prototype = PrototypeOf(step.World(), Characters, character);
    character["cooldown_expires"] = step.World().Now() + Whole(prototype, "cooldown");
    // The answer is made after the cooldown is set, so that the client learns the new time.
    step.Result["npc"] = RecordAnswer(step.World(), character);
    RewardPlayer(step, prototype);
}

void RemoveNpc(const Step& step) {
    // This is a copy on purpose: Remove deletes the record from the list while it is still
    // comparing with this id, and a reference would then point into what is being deleted.
    const JsonObject character = step.Record(Characters, Whole(step.Action, "id"));
    step.ReturnCard(Whole(PrototypeOf(step.World(), Characters, character), "card_id"));
    step.Store(Characters, character);
    Remove(step.Records(Characters), "id", character.at("id"));
}

const ParkActions knownParkLifeActions{{"collectWaste", CollectWaste},
                                       {"fillEnclosureObject", FillEnclosureObject},
                                       {"collectLandmarkReward", CollectLandmark},
                                       {"addNpc", AddNpc},
                                       {"useNpc", UseNpc},
                                       {"removeNpc", RemoveNpc}};

// This one is a call of its own with the landmark's id as its argument, while the functions in the
// table above are park actions that work on a Step.
const Answers knownLandmarks([](Calls& calls) { calls.Add("park", "rechargeLandmark", RechargeLandmark); });

}  // namespace

}  // namespace DevServer
