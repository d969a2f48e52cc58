/*
 * Sells three things for the player's own park: another strip of land, new charges for an
 * enclosure object and the immediate end of a building site. Each call finds its record in the
 * park, takes the price with Pay, changes the record in place and answers with Bought, which
 * carries the new balance. Pay and RefusePurchase leave by throwing, so the lines after them run
 * only when the purchase goes on.
 */
#include <algorithm>
#include <cmath>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "devserver/events/MiniEvents.h"

namespace DevServer {

namespace {

// Each expansion adds a strip at one of three edges, six times at the most. The street lies at the fourth.
constexpr int64_t Strip = 20;
// The bound is tested before the strip is added: from -50 an edge may still move to -70, and at
// -70 it is refused.
constexpr int64_t Lowest = -70;
constexpr int64_t Highest = 220;

// Any direction other than nw, ne and se fails the test and is refused, so the lines below need to
// tell only these three apart.
void Grow(JsonObject& park, const std::string& direction) {
    const auto change = [&park](const char* key, int64_t by) { park[key] = Whole(park, key) + by; };
    const bool fits = direction == "nw"   ? Whole(park, "cell_x") > Lowest
                      : direction == "ne" ? Whole(park, "cell_y") > Lowest
                      : direction == "se" ? Whole(park, "cell_x") + Whole(park, "cell_width") < Highest
                                          : false;
    if (!fits) RefusePurchase("The park can't grow there.");
    change(direction == "ne" ? "cell_height" : "cell_width", Strip);
    // The origin is the lower corner, so growing towards it must move it as well. With cell_x 10
    // and a width of 60, nw gives -10 and 80, and the far edge stays at 70. For se the greater
    // width is enough.
    if (direction == "nw") change("cell_x", -Strip);
    if (direction == "ne") change("cell_y", -Strip);
    // This number picks the name of the next fee and also raises what the till at the entrance can
    // hold.
    change("expansions", 1);
}

JsonObject ExpandPark(Request& request, const std::string& buyOption, const std::string& direction) {
    JsonObject& whole = OwnPark(request);
    JsonObject& park = Object(whole, "park");
    // After two expansions only expand_park_fee2 and expand_park_fee2_free fit, so the steps can
    // only be bought in their order.
    const std::string fee = "expand_park_fee" + std::to_string(Whole(park, "expansions"));
    if (buyOption != fee && buyOption != fee + "_free") RefusePurchase("This is not the next expansion.");
    Pay(request, buyOption);
    Grow(park, direction);
    Count(request, "zoo_extensions");
    // It comes after Grow, so the journal gets the new size.
    Remember(
        request, "expansion",
        {{"width", std::to_string(Whole(park, "cell_width"))}, {"height", std::to_string(Whole(park, "cell_height"))}});
    return Bought(request, ParkRecord(whole, request.Player()));
}

JsonObject RechargeEnclosureObject(Request& request, int64_t id) {
    JsonObject* object = Find(OwnRecords(request, EnclosureObjects), "id", id);
    if (!object) RefusePurchase("There is no such object.");
    Pay(request, "recharge_enclosure_object_fee");
    const int64_t charges = WholeConstant(request.World, "enclosure_object_misc_big_fodder");
    (*object)["charges"] = Whole(*object, "charges") + RefillCharges(request.World, charges);
    return Bought(request, RecordAnswer(request.World, *object));
}

// What clients show: a fee, and more for each started stretch of hours.
JsonObject FinishBuilding(Request& request, int64_t id) {
    JsonObject* building = Find(OwnRecords(request, Buildings), "id", id);
    const int64_t now = request.World.Now();
    if (!building || Whole(*building, "completion_time") <= now) RefusePurchase("This building is already up.");
    const JsonObject& constants = request.World.Data("constants").as_object();
    const int64_t left = Whole(*building, "completion_time") - now;
    // With 18600 seconds left, 5.17 hours become 6, and a cap of 4 hours would make that 2
    // stretches. The check above leaves at least one second, so at least one stretch is paid. The
    // lower limit of 1 keeps a cap of 0 from dividing by zero.
    const double hours = std::ceil(static_cast<double>(left) / SecondsOfHour);
    const double stretches = std::ceil(hours / std::max(1.0, Number(constants, "finish_building_hour_cap")));
    const JsonObject& fee = request.World.Data("buy-options").at("finish_building_fee").as_object();
    const double price = stretches * Number(constants, "finish_building_hour_cap_increase") + Number(fee, "price");
    Pay(request, Currency::Premium, static_cast<int64_t>(price));
    (*building)["completion_time"] = now;
    // A completion time equal to now already counts as finished, so the building works at once.
    return Bought(request, RecordAnswer(request.World, *building));
}

}  // namespace

static const Answers knownParkPurchases([](Calls& calls) {
    calls.Add("Payment", "expandPark", ExpandPark);
    calls.Add("Payment", "rechargeEnclosureObject", RechargeEnclosureObject);
    calls.Add("Payment", "finishBuilding", FinishBuilding);
});

}  // namespace DevServer
