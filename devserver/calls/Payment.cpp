/*
 * Keeps the player's two balances and takes prices from them. Pay by the name of a buy option
 * looks up currency, price and level and hands them to the other Pay, which does the checks, takes
 * the money and tells each PaymentWatch note. A refusal is thrown as a Decline, so what callers do
 * after Pay happens only once the price is paid. Bought makes the answer for a success, with the
 * same keys and the new balance.
 */
#include "devserver/calls/Payment.h"

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/PaymentServer.h"
#include "devserver/friends/FriendHelp.h"

namespace DevServer {

namespace {

// The numbers go to the client as error_reason, so they can't be rearranged freely. Bought uses 0
// for no error.
enum class Failure { Level = 1, Coins = 2, Premium = 3, Invalid = 4 };

[[noreturn]] void Fail(Failure failure, const std::string& text) {
    throw Decline(JsonObject{{"result", 1}, {"detail", text}, {"error_reason", static_cast<int>(failure)}});
}

JsonList BuyOptions(Request& request) {
    JsonList options;
    int64_t id = 0;
    for (const auto& [identifier, option] : request.World.Data("buy-options").as_object()) {
        JsonObject entry = option.as_object();
        // The ids are places in the table, counted from 1, so an option put in before others
        // shifts theirs. Pay goes by the identifier and is not touched by that.
        ++id;
        entry["identifier"] = identifier;
        entry["price_id"] = id;
        entry["buy_option_id"] = id;
        if (identifier == "complete_all_friend_jobs") entry["price"] = PriceOfAllJobs(request);
        options.push_back(entry);
    }
    return options;
}

JsonObject ExchangeMoney(Request& request, int64_t amount) {
    // The upper bound leaves the products below room in 64 bits: even a million coins for each
    // diamond would make only 10^15.
    if (amount < 1 || amount > 1'000'000'000) RefusePurchase("The amount is not valid.");
    Pay(request, "exchange", amount);
    // Pay throws if the diamonds don't suffice, so the coins must come after it.
    Money(request, Currency::Coins) += amount * CoinsPerDiamond(request.World);
    return Bought(request);
}

// The offers that have a picture of their own.
JsonObject PaymentEvent(Request& request) {
    JsonObject answer = Bought(request);
    const StoreEvent event = CurrentStoreEvent(request.World, request.State());
    const bool hasPicture = event.Name == "coinsOnTop" || event.Name == "flatrate";
    const int64_t paid = Whole(Object(request.State(), "payments"), "latest");
    const bool hasJustPaid = request.World.Now() - paid < SecondsOfDay;  // Who has isn't asked for more.
    // An empty name means that there is nothing to show, though start and duration are filled in
    // all the same. After a payment this lasts a full day.
    answer["name_clean"] = request.World.HasCalendar && hasPicture && !hasJustPaid ? event.Name : "";
    answer["start"] = event.Start;
    answer["duration"] = event.End - request.World.Now();
    return answer;
}

}  // namespace

int64_t& Money(Request& request, Currency currency) {
    JsonObject& balance = Object(request.State(), "balance");
    Json& money = balance[currency == Currency::Coins ? "balance" : "balance_premium"];
    // Callers get a reference to change the balance by, so the stored value itself must be an
    // int64. A missing entry has just been created as null and is turned into a number here too.
    if (!money.is_int64()) money = Whole(money);
    return money.get_int64();
}

JsonObject Balance(Request& request) {
    return {{"balance", Money(request, Currency::Coins)}, {"balance_premium", Money(request, Currency::Premium)}};
}

void Pay(Request& request, Currency currency, int64_t price, int64_t level) {
    const Failure poor = currency == Currency::Coins ? Failure::Coins : Failure::Premium;
    // Without this a negative price would add money.
    if (price < 0) RefusePurchase("The price is not valid.");
    // The level is checked first: who lacks both level and money is told about the level.
    if (Level(request) < level) Fail(Failure::Level, "");
    if (Money(request, currency) < price) Fail(poor, "");
    Money(request, currency) -= price;
    // The notes run after the money is gone, and for a price of 0 as well.
    for (const PaymentWatch::Note note : PaymentWatch::All()) note(request, currency, price);
}

void Pay(Request& request, const std::string& buyOption, int64_t amount) {
    const Json* option = request.World.Data("buy-options").as_object().if_contains(buyOption);
    if (!option) RefusePurchase("This is not for sale.");
    // The option's price is for one piece: a price of 5 and an amount of 3 cost 15. The level
    // doesn't grow with the amount.
    Pay(request, CurrencyNamed(Text(option->at("currency"))), Whole(option->at("price")) * amount,
        Whole(option->at("min_level")));
}

JsonObject Bought(Request& request, const Json& data) {
    JsonObject answer{{"result", 0}, {"balance", Balance(request)}, {"detail", ""}, {"error_reason", 0}};
    if (!data.is_null()) answer["data"] = data;
    return answer;
}

void RefusePurchase(const std::string& text) { Fail(Failure::Invalid, text); }

static const Answers knownPayment([](Calls& calls) {
    calls.Add("user", "getBalance", Balance);
    calls.Add("user", "getPaymentConfig", [](Request& request) { return request.World.Data("packages"); });
    calls.Add("user", "getPaymentOnceConfig", [](Request& request) {
        // Who has paid before gets a package with nothing in it instead of an error.
        if (HasPaid(request.State())) return JsonObject{{"cards", JsonList()}, {"coins", 0}, {"name", ""}};
        return request.World.Data("starter-package").as_object();
    });
    calls.Add("Payment", "getBuyOptions", BuyOptions);
    calls.Add("Payment", "exchangeMoney", ExchangeMoney);
    calls.Add("Payment", "getPaymentEvent", PaymentEvent);
});

}  // namespace DevServer
