// Staff is hired for a number of days, into slots of which most must be bought first.
#include <algorithm>
#include <array>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Staff.h"

namespace DevServer {

namespace {

struct Trade {
    const char* Name;
    int64_t Level;
};
// The order matters: Offers numbers its entries by it, and the slots of players store these
// numbers. A trade put in between would turn hired staff into somebody else.
constexpr std::array Trades{Trade{"trash", 1}, Trade{"plant", 2}, Trade{"care", 3}, Trade{"cashier", 1},
                            Trade{"dna", 12}};

// Coins for each day half the usual price of that level; a month is cheaper. Experts take diamonds.
JsonObject OfferOf(int64_t id, const Trade& trade, bool expert, int64_t days) {
    // A month costs 24 days. For a usual price of 101, a normal employee costs (101 * 7 + 1) / 2 =
    // 354 coins a week, half a coin rounded up; an expert costs one diamond for each day to pay,
    // so 7 or 24.
    const int64_t daysToPay = days == 30 ? 24 : days;
    const int64_t price = expert ? daysToPay : (UsualPrice(trade.Level) * daysToPay + 1) / 2;
    return {{"id", id},
            {"name", std::string(trade.Name) + (expert ? "_expert" : "_normal")},
            {"type", trade.Name},
            {"quality", expert ? 2 : 1},
            {"duration", days},
            {"price_id", id},
            {"price", price},
            {"currency", expert ? "premium" : "default"},
            {"level", trade.Level},
            {"normalized", price}};
}

// Built anew for each use, with ids from 1 in the order of the loops: 1 is trash for 7 days, 2 is
// trash for 30, 3 is plant for 7. The ten normal offers come first, so experts have 11 to 20.
JsonList Offers() {
    JsonList offers;
    for (const bool expert : {false, true}) {
        for (const Trade& trade : Trades) {
            for (const int64_t days : {7, 30}) {
                offers.push_back(OfferOf(static_cast<int64_t>(offers.size()) + 1, trade, expert, days));
            }
        }
    }
    return offers;
}

// The result points into the list of the caller, which must outlive it.
const JsonObject& FindOffer(JsonList& offers, int64_t id) {
    const JsonObject* offer = Find(offers, "id", id);
    if (!offer) RefusePurchase("There is no such employee.");
    return *offer;
}

struct SlotPrice {
    int64_t Price;
    const char* Currency;
};
// The slot with id 1 has the first price, and so on. A price of 0 means that the slot is open from
// the start.
constexpr std::array SlotPrices{SlotPrice{0, "default"},     SlotPrice{2500, "default"}, SlotPrice{7500, "default"},
                                SlotPrice{20000, "default"}, SlotPrice{30, "premium"},   SlotPrice{60, "premium"}};

// Adds the slots that a player lacks and leaves the others alone, so it may be called at any time.
// Once the list is full it doesn't grow, and references to its slots survive further calls.
JsonList& EmployeeSlots(Request& request) {
    JsonList& slots = List(request.State(), "employees");
    while (slots.size() < SlotPrices.size()) {
        const SlotPrice& price = SlotPrices[slots.size()];
        slots.push_back(JsonObject{{"id", slots.size() + 1}, {"locked", price.Price > 0}, {"employee_id", nullptr}});
    }
    return slots;
}

JsonObject EmployeeSlotAnswer(Request& request, const JsonObject& slot) {
    JsonObject answer = slot;
    const SlotPrice& price = SlotPrices.at(static_cast<size_t>(Whole(slot, "id")) - 1);
    answer["price_id"] = Whole(slot, "id");
    answer["price"] = price.Price;
    answer["currency"] = price.Currency;
    answer["level"] = 1;
    // Clients get the seconds that are left instead of the time on the server's clock, and only
    // while somebody works here.
    answer.erase("expires");
    if (Whole(slot, "employee_id") > 0) {
        answer["employee_delta_expires"] = Whole(slot, "expires") - request.World.Now();
    }
    return answer;
}

// Needs "left" in the slot, so Dismiss sets it before calling this.
void TellWhoHasLeft(Request& request, const JsonObject& slot) {
    JsonList offers = Offers();
    JsonObject news = FindOffer(offers, Whole(slot, "left"));
    // A copy of the plain offer, taken before the fields of the slot join it.
    news["employee_price"] = news;
    news["employee_id"] = slot.at("left");
    news["employee_slot"] = slot.at("id");
    Notify(request.World, request.Player(), NotificationType::EmployeeExpired, news);
}

// Whose time is over leaves, and the player is told.
void Dismiss(Request& request) {
    for (Json& each : EmployeeSlots(request)) {
        JsonObject& slot = each.as_object();
        const int64_t employee = Whole(slot, "employee_id");
        // Skips free slots, whose null reads as 0, and those whose time still runs.
        if (employee == 0 || Whole(slot, "expires") > request.World.Now()) continue;
        // Only the employee is cleared: "expires" stays, because Remind measures the absence by it
        // and WorkOfStaff the last hours of work.
        slot["employee_id"] = nullptr;
        slot["left"] = employee;
        slot["reminder"] = request.World.Now() + SecondsOfDay;
        TellWhoHasLeft(request, slot);
    }
}

// Any slot and either quality will do: an expert in one place replaces a normal employee who left
// another.
bool HasStaffFor(Request& request, const std::string& trade) {
    JsonList offers = Offers();
    return std::ranges::any_of(EmployeeSlots(request), [&](const Json& slot) {
        const JsonObject* employee = Find(offers, "id", Member(slot.as_object(), "employee_id"));
        return employee && Text(*employee, "type") == trade;
    });
}

// While nobody does their work the player is told again: after one day, two, four, eight …
void Remind(Request& request) {
    const int64_t now = request.World.Now();
    const auto isUnread = [](const Json& news) {
        return TypeOf(news.as_object()) == NotificationType::EmployeeExpired;
    };
    // One unread message is enough; the reminders wait until it is gone.
    if (std::ranges::any_of(List(request.State(), "notifications"), isUnread)) return;
    JsonList offers = Offers();
    for (Json& each : EmployeeSlots(request)) {
        JsonObject& slot = each.as_object();
        const JsonObject* left = Find(offers, "id", Member(slot, "left"));
        if (!left || Whole(slot, "employee_id") > 0 || now < Whole(slot, "reminder")) continue;
        if (HasStaffFor(request, Text(*left, "type"))) continue;
        // The next wait is as long as the absence so far, which doubles it: on day 4 after the end
        // it is 4 days, so the next message is due on day 8.
        slot["reminder"] = now + std::max(SecondsOfDay, now - Whole(slot, "expires"));
        TellWhoHasLeft(request, slot);
    }
}

JsonList SlotAnswers(Request& request) {
    // Comes first, so that nobody whose time is over is shown with seconds below zero.
    Dismiss(request);
    JsonList answers;
    for (const Json& slot : EmployeeSlots(request)) answers.push_back(EmployeeSlotAnswer(request, slot.as_object()));
    return answers;
}

// The slot belongs to the player's state, so what callers change in it is kept.
JsonObject& FindEmployeeSlot(Request& request, int64_t id) {
    JsonObject* slot = Find(EmployeeSlots(request), "id", id);
    if (!slot) RefusePurchase("There is no such place.");
    return *slot;
}

// A card that hires this employee pays for it.
void PayEmployee(Request& request, const JsonObject& employee) {
    // Tries each matching card until one can be taken away. Offers start at 1, so cards without an
    // employee, which read as 0, don't match. Only without such a card do the price and the level
    // count.
    for (const Json& card : Cards(request.World)) {
        const JsonObject& known = card.as_object();
        if (Whole(known, "employee_id") != Whole(employee, "id")) continue;
        if (AddCards(request, Whole(known, "id"), -1)) return;
    }
    const Currency currency = CurrencyNamed(Text(employee, "currency"));
    Pay(request, currency, Whole(employee, "price"), Whole(employee, "level"));
}

JsonObject BuyEmployee(Request& request, int64_t slotId, int64_t employeeId) {
    JsonList offers = Offers();
    const JsonObject& employee = FindOffer(offers, employeeId);
    JsonObject& slot = FindEmployeeSlot(request, slotId);
    if (Flag(slot, "locked") || Whole(slot, "employee_id") > 0) RefusePurchase("This place is not free.");
    // Paying comes before the slot changes, so that a refused purchase leaves it free.
    PayEmployee(request, employee);
    slot["employee_id"] = employeeId;
    slot["expires"] = request.World.Now() + Whole(employee, "duration") * SecondsOfDay;
    return Bought(request, EmployeeSlotAnswer(request, slot));
}

JsonObject BuyEmployeeSlot(Request& request, int64_t slotId) {
    JsonObject& slot = FindEmployeeSlot(request, slotId);
    if (!Flag(slot, "locked")) RefusePurchase("This place is yours already.");
    // FindEmployeeSlot has found this id, so the index is within the prices.
    const SlotPrice& price = SlotPrices.at(static_cast<size_t>(slotId) - 1);
    Pay(request, CurrencyNamed(price.Currency), price.Price);
    slot["locked"] = false;
    return Bought(request, EmployeeSlotAnswer(request, slot));
}

}  // namespace

// Counts the jobs done since the given time, by type of trade. Two hours are 7200 / 300 = 24 jobs,
// or 72 for an expert. The limit of 30 holds for one person, so it is reached after two and a half
// hours, and an expert's team can do 90.
JsonObject WorkOfStaff(Request& request, int64_t begin) {
    constexpr int64_t SecondsForAJob = 300;
    constexpr int64_t Most = 30;  // Their descriptions say so.
    const int64_t end = request.World.Now();
    JsonList offers = Offers();
    JsonObject work;
    for (const Json& each : EmployeeSlots(request)) {
        const JsonObject& slot = each.as_object();
        const bool isTaken = Whole(slot, "employee_id") > 0;
        // Who has left since the beginning still worked for a part of the time, so an empty slot
        // counts its last employee.
        const JsonObject* employee = Find(offers, "id", Member(slot, isTaken ? "employee_id" : "left"));
        if (!employee) continue;
        const std::string type = Text(*employee, "type");
        const int64_t people = Whole(*employee, "quality") == 2 ? 3 : 1;       // An expert comes with two colleagues.
        const int64_t worked = std::min(end, Whole(slot, "expires")) - begin;  // Less than nothing: they left before.
        work[type] = Whole(work, type) + people * std::clamp<int64_t>(worked / SecondsForAJob, 0, Most);
    }
    return work;
}

static const DueNews knownFarewells(Dismiss);
static const DueNews knownReminders(Remind);

static const Answers knownEmployeeCalls([](Calls& calls) {
    calls.Add("employees", "getEmployees", [](Request&) { return Offers(); });
    calls.Add("employees", "getEmployeeSlots", SlotAnswers);
    calls.Add("Payment", "buyEmployee", BuyEmployee);
    calls.Add("Payment", "buyEmployeeSlot", BuyEmployeeSlot);
});

}  // namespace DevServer
