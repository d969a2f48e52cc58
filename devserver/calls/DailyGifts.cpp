#include "devserver/calls/DailyGifts.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Boosters.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/PaymentServer.h"
#include "devserver/events/MiniEvents.h"

namespace DevServer {

namespace {

constexpr int64_t DaysToACard = 5;
constexpr int64_t DaysToSilver = 3;
constexpr int64_t DaysToGold = 7;

// Another one each time, of those that the player could buy.
int64_t ChooseGift(Request& request, int64_t number) {
    std::vector<int64_t> choice;
    for (const Json& card : Cards(request.World)) {
        const JsonObject& each = card.as_object();
        const bool isGift = Flag(each, "in_giftshop") && Whole(each, "level") <= Level(request);
        if (isGift && HasPlaceFor(request, each)) choice.push_back(Whole(each, "id"));
    }
    return choice.at(static_cast<size_t>(number) % choice.size());
}

// Who was away for a week is missed.
void WelcomeBack(Request& request, int64_t daysAway) {
    constexpr int64_t Missed = 7;
    constexpr int64_t Amount = 3;
    if (daysAway < Missed) return;
    const int64_t card = ChooseGift(request, daysAway);
    AddCards(request, card, Amount);
    Notify(request.World, request.Player(), NotificationType::InactivityGift,
           JsonObject{{"giftCard", card}, {"giftAmount", Amount}});
}

// Whoever plays while the event runs is told that their next daily booster is a better one. It is, when they come back,
// even if the event is over by then.
int64_t PromisedQuality(Request& request, bool isSameDay) {
    Json& promised = request.State()["next_daily_booster"];
    const int64_t now = static_cast<int64_t>(MiniEventValue(request.World, "booster_set_loyalty_quality", 1));
    const int64_t best = std::max(now, Whole(promised));
    promised = isSameDay ? best : now;
    return best;
}

BoosterQuality BoosterOfDay(int64_t inRow) {
    const bool isFirst = inRow == 2;  // Coming back pays from the first time on.
    if (isFirst || inRow % DaysToGold == 0) return BoosterQuality::Gold;
    return inRow % DaysToSilver == 0 ? BoosterQuality::Silver : BoosterQuality::Bronze;
}

}  // namespace

void GiveDailyGifts(Request& request) {
    const int64_t today = Today(request.World);
    JsonObject& state = request.State();
    const int64_t last = Whole(state, "last_day");
    state["last_day"] = today;
    const int64_t quality = PromisedQuality(request, last == today);
    if (last == 0 || last == today) return;
    PayDailyDiamonds(request, today - last);
    WelcomeBack(request, today - last);

    Json& daysInRow = Object(state, "statistics")["played_in_row"];
    const int64_t days = last + 1 == today ? Whole(daysInRow) + 1 : 1;
    daysInRow = days;
    const auto given = std::max(BoosterOfDay(days), static_cast<BoosterQuality>(quality));
    AddBooster(state, given);
    RemoveIf(List(state, "notifications"), [](const Json& news) {  // Of the packs of days that are over.
        return TypeOf(news.as_object()) == NotificationType::DailyBooster;
    });
    Notify(request.World, request.Player(), NotificationType::DailyBooster,
           JsonObject{{"quality", static_cast<int64_t>(given)}});
    if (days % DaysToACard != 0) return;
    const int64_t card = ChooseGift(request, today);
    AddCards(request, card, 1);
    Notify(request.World, request.Player(), NotificationType::FreeCards, JsonObject{{"cards", JsonList{card}}});
}

// Many players don't close the game for weeks: it sleeps with their device.
static const DueNews knownDailyGifts([](Request& request) {
    if (request.World.HasCalendar) GiveDailyGifts(request);
});

}  // namespace DevServer
