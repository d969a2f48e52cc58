/*
 * Gives players back a part of the diamonds they spend during certain days of the year. The
 * payment watch adds each premium payment inside such a period to the player's record and plans a
 * payout for PayStart. The plan carries no sum: its handler finds the period again by its start
 * and works the sum out from the record. Periods are computed anew from the table whenever they
 * are needed, so the start kept in the record is what ties spending to a period.
 */
#include "devserver/events/ShopDays.h"

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/PaymentServer.h"
#include "engine/data/DateTime.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

constexpr int64_t AnnouncedFor = SecondsOfDay;
constexpr int64_t PayoutAfter = SecondsOfDay / 2;
constexpr int64_t PayoutLasts = SecondsOfDay;

const JsonList& AllShopDays(World& world) {
    return world.Data("all shop days", [](World& data) { return Json(ReadTable(data, "shop-days")); }).as_array();
}

// A row names no year, so it yields a period for whichever year is asked. With 3 days the period
// ends 72 hours after its start, pays from hour 84 and is gone at hour 108.
ShopDays Read(const JsonObject& row, int year) {
    const auto begin = Engine::DateTime::Parse(std::to_string(year) + "-" + Text(row, "begins")).value();
    ShopDays days{.Theme = Text(row, "theme"), .Start = begin.UnixSeconds()};
    days.End = days.Start + Whole(row, "days") * SecondsOfDay;
    days.PayStart = days.End + PayoutAfter;
    days.PayEnd = days.PayStart + PayoutLasts;
    for (const auto& [amount, percent] : row.at("payback").as_object()) {
        days.Payback.push_back({Engine::ParseWhole(amount).value(), Whole(percent)});
    }
    return days;
}

// --- What players spend

JsonObject& SpendingOf(JsonObject& player, const ShopDays& days) {
    // The record holds one period at a time. If it belongs to another start, it begins again at
    // zero, so diamonds of an earlier period don't count twice. The result refers into the
    // player's state.
    JsonObject& spending = Object(player, "shop_days");
    if (Whole(spending, "start") != days.Start) spending = JsonObject{{"start", days.Start}, {"spent", 0}};
    return spending;
}

const Later PayOut("pay out cash-back", [](World& world, int64_t, const JsonObject& plan) {
    const int64_t id = Whole(plan, "player");
    const auto days = ShopDays::At(world, Whole(plan, "start"));
    if (!days || !IsPlayer(world, id)) return;
    JsonObject& player = world.GetPlayer(id).Change();
    const int64_t amount = days->CashBack(Whole(SpendingOf(player, *days), "spent"));
    if (amount == 0) return;
    // Given before the level is checked: whoever is below it gets the diamonds too, just without
    // the notification.
    AddDiamonds(player, amount);
    if (ReadProfile(world, id).Level < WholeConstant(world, "blackfriday_min_level")) return;  // They know of no sale.
    Notify(world, id, NotificationType::CashBack, JsonObject{{"amount", amount}, {"type", days->Theme}});
});

static const PaymentWatch knownWatch([](Request& request, Currency currency, int64_t price) {
    const int64_t now = request.World.Now();
    const auto days = ShopDays::At(request.World, now);
    // At also finds days that are merely announced or being paid out, so the borders are checked
    // here: a payment at Start counts, one at End doesn't.
    if (currency != Currency::Premium || !days || now < days->Start || now >= days->End) return;
    JsonObject& spending = SpendingOf(request.State(), *days);
    spending["spent"] = Whole(spending, "spent") + price;
    PayOut.Plan(request.World, days->PayStart, {{"player", request.Player()}, {"start", days->Start}});
});

// When the days are over, only those hear of them who get something back.
Json GetShopDayEvent(Request& request) {
    const int64_t now = request.World.Now();
    const auto days = ShopDays::At(request.World, now);
    if (!days) return nullptr;
    const int64_t spent = Whole(SpendingOf(request.State(), *days), "spent");
    if (now >= days->End && days->CashBack(spent) == 0) return nullptr;
    JsonList payback;
    for (const ShopDays::Tier& tier : days->Payback) {
        payback.push_back(JsonObject{{"Amount", tier.Amount}, {"Payback", tier.Percent}});
    }
    return JsonObject{{"type", days->Theme},
                      {"amount", spent},
                      {"startDeltaTime", days->Start - now},
                      {"endDeltaTime", days->End - now},
                      {"startPayDeltaTime", days->PayStart - now},
                      {"endPayDeltaTime", days->PayEnd - now},
                      {"isActive", now >= days->Start && now < days->End},
                      {"payback", payback}};
}

}  // namespace

// Clients work it out by the same rule. Who has not reached the first tier gets its part nevertheless.
int64_t ShopDays::CashBack(int64_t spent) const {
    // Needs at least one tier, and tiers in rising order, as the last one reached wins. With 10
    // percent from 100 and 20 percent from 500, 600 spent bring back 120, and 55 bring 5, as the
    // division rounds down.
    int64_t percent = Payback.front().Percent;
    for (const Tier& tier : Payback) {
        if (tier.Amount <= spent) percent = tier.Percent;
    }
    return spent * percent / 100;
}

std::optional<ShopDays> ShopDays::At(World& world, int64_t time) {
    const int year = Engine::DateTime::FromUnixSeconds(time).Year();
    // Periods may cross New Year: in January a row of last year may still run, and on December 31
    // one of next year may be announced. If periods overlap, the first match wins.
    for (const int each : {year - 1, year, year + 1}) {
        for (const Json& row : AllShopDays(world)) {
            ShopDays days = Read(row.as_object(), each);
            if (time >= days.Start - AnnouncedFor && time < days.PayEnd) return days;
        }
    }
    return std::nullopt;
}

static const Answers knownShopDays([](Calls& calls) {
    calls.Add("seasonalEvents", "getShopDayEvent", GetShopDayEvent);
});

}  // namespace DevServer
