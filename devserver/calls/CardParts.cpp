/*
 * Turns parts of a card into the whole card, or sells the player the parts that are still missing.
 * Buying only fills up the parts; the whole card comes from redeeming them in a call of its own.
 */
#include <cmath>

#include "devserver/Catalogue.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Payment.h"
#include "devserver/events/SeasonEvents.h"

namespace DevServer {

namespace {

JsonObject RedeemParts(Request& request, int64_t id) {
    const JsonObject* part = FindCard(request.World, id, "part");
    // Takes one full set and leaves parts beyond it. With too few, AddCards returns false and
    // nothing is handed out.
    if (!part || !AddCards(request, id, -Whole(*part, "parts"))) return {{"success", false}};
    const int64_t whole = Whole(*part, "redeem_card_id");
    AddCards(request, whole, 1);
    ReplacePrize(request, id);
    return {{"success", true},
            {"new_card", CardAnswer(request, whole)},
            {"part_card_id", id},
            {"new_part_count", Holding(request, id).at("count")}};
}

JsonObject CompleteParts(Request& request, int64_t id) {
    constexpr double WorthOfDiamond = 250;
    const JsonObject* part = FindCard(request.World, id, "part");
    if (!part) RefusePurchase("This card has no parts.");
    const int64_t count = Whole(Holding(request, id), "count");
    const int64_t missing = Whole(*part, "parts") - count;
    // Checked before paying, so the price below is for at least one part.
    if (missing < 1 || count < Whole(*part, "min_parts")) RefusePurchase("The missing parts are not for sale.");
    // Rounded up below: 3 missing parts worth 100 each make 300 / 250 = 1.2, which costs 2
    // diamonds.
    const double price = static_cast<double>(Whole(*part, "normalized") * missing) / WorthOfDiamond;
    Pay(request, Currency::Premium, static_cast<int64_t>(std::ceil(price)));
    AddCards(request, id, missing);
    return Bought(request, JsonObject{{"new_count", count + missing}});
}

}  // namespace

static const Answers knownCardParts([](Calls& calls) {
    calls.Add("trade", "getCardParts",
              [](Request& request) { return List(Object(request.State(), "cards"), "parts"); });
    calls.Add("trade", "redeemParts", RedeemParts);
    calls.Add("Payment", "completeCardParts", CompleteParts);
});

}  // namespace DevServer
