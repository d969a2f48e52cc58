#include <vector>

#include "devserver/Calls.h"
#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Payment.h"
#include "devserver/events/SeasonEvents.h"
#include "src/events/bargain/BargainPrice.h"

// Every day each player is offered a card of their level for less. It stays the same when they reach the next one.
namespace DevServer {

namespace {

constexpr double Factors[] = {0.8, 0.75, 0.7, 0.65};  // Selling brings half the price: nobody earns by a bargain.

// What players collect, and what is worth a look at their level. Nothing that brings the event's money: who sold it
// again would have that for next to nothing, and boosters with it.
bool IsWorthwhile(World& world, const JsonObject& card, int64_t level) {
    const std::string type = Text(card, "type");
    return (type == "animal" || type == "decoration") && Flag(card, "in_shop") && Whole(card, "level") <= level &&
           Whole(card, "normalized") >= UsualPrice(level) / 3 && EventMoneyOf(world, Whole(card, "id")) == 0;
}

JsonObject ChooseBargain(Request& request) {
    const int64_t level = Level(request);
    std::vector<int64_t> choice;
    for (const Json& card : Cards(request.World)) {
        if (IsWorthwhile(request.World, card.as_object(), level)) choice.push_back(Whole(card.as_object(), "id"));
    }
    if (choice.empty()) return {};
    const auto choose = [&](const auto& from) {
        return OneOf(from, {Today(request.World), request.Player(), static_cast<int64_t>(std::size(from))});
    };
    return {{"id", Today(request.World)}, {"card_id", choose(choice)}, {"faktor", choose(Factors)}};
}

bool IsOfToday(Request& request, const JsonObject& bargain) { return Whole(bargain, "id") == Today(request.World); }

JsonObject CurrentBargain(Request& request) {
    if (Level(request) < WholeConstant(request.World, "bargain_min_level")) {
        return {{"timer_delta_time", 0}, {"next_bargain_delta_time", SecondsOfHour}};
    }
    JsonObject bargain = Object(request.State(), "bargain");
    const bool isNew = !IsOfToday(request, bargain);
    if (isNew) Object(request.State(), "bargain") = bargain = ChooseBargain(request);
    const int64_t untilMidnight = LeftOfToday(request.World);
    bargain["timer_delta_time"] = bargain.empty() ? 0 : untilMidnight;
    bargain["next_bargain_delta_time"] = untilMidnight;
    bargain["new"] = isNew;
    return bargain;
}

// What was offered yesterday isn't sold today, and neither is what the player hasn't seen yet.
JsonObject BuyBargain(Request& request, int64_t amount) {
    constexpr int64_t MostAtOnce = 999;
    const JsonObject bargain = Object(request.State(), "bargain");
    const JsonObject* card = FindCard(request.World, Whole(bargain, "card_id"));
    if (!card || !IsOfToday(request, bargain)) throw ServerException("This bargain is over.");
    if (amount < 1 || amount > MostAtOnce) throw ServerException("The amount is not valid.");
    const Currency currency = CurrencyNamed(Text(*card, "currency"));
    const int64_t price = Verantis::Pavilo::BargainPrice(Number(bargain, "faktor"), Whole(*card, "price") * amount);
    if (Money(request, currency) < price) throw ServerException("This costs more than you have.");
    Pay(request, currency, price);
    AddCards(request, Whole(*card, "id"), amount * Whole(*card, "stack_size"));
    EarnEventMoneyWhileKept(request, Whole(*card, "id"), amount);
    return {{"balance", Balance(request)}, {"data", CardAnswer(request, Whole(*card, "id"))}};
}

}  // namespace

static const Answers knownBargainCalls([](Calls& calls) {
    calls.Add("bargain", "getCurrentBargain", CurrentBargain);
    calls.Add("bargain", "buyBargain", BuyBargain);
});

}  // namespace DevServer
