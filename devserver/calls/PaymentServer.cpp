/*
 * Answers two form requests of the store: which offer a player has now, and a signed receipt that
 * is to be credited. A receipt passes the signature, then the lookup of buyer and package, then
 * the list of transactions already credited; after that come the starter package, the diamonds and
 * the cards. That order matters, because crediting sets the mark of having paid, on which the
 * starter package and the offers depend. The player's "payments" object is shared by all of this:
 * it holds the transactions, and what is left of diamonds that are paid out by the day.
 */
#include "devserver/calls/PaymentServer.h"

#include <algorithm>

#include "devserver/Life.h"
#include "devserver/calls/Boosters.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Notifications.h"
#include "engine/base/Contains.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"

// The house's payment server: checks receipts of the trial store and credits what was bought, each receipt once.
namespace DevServer {

// The number is looked up in the list of players first, so the world is asked only for somebody it
// has listed.
JsonObject* FindPlayer(World& world, int64_t id) {
    const std::vector<int64_t> players = world.Players();
    return Engine::Contains(players, id) ? &world.GetPlayer(id).Change() : nullptr;
}

// Changes the balance and nothing else: the news about it is up to whoever calls this.
void AddDiamonds(JsonObject& player, int64_t amount) {
    JsonObject& balance = Object(player, "balance");
    balance["balance_premium"] = Whole(balance, "balance_premium") + amount;
}

namespace {

// What proves that a request comes from a client of the house: config_dev.xml and config_fake.xml have it, too.
constexpr const char* PaymentSecret = "trialnomoney";

// Broken text and JSON that is no object both become an empty object, so that ReceivePayment
// refuses them by its ordinary checks rather than by an exception.
JsonObject Parse(const std::string& text) {
    boost::json::error_code error;
    const Json value = boost::json::parse(text, error);
    return !error && value.is_object() ? value.get_object() : JsonObject();
}

std::string Refuse(const std::string& code, const std::string& message) {
    return boost::json::serialize(JsonObject{{"Result", ""}, {"ErrorCode", code}, {"Message", message}});
}
std::string Accept(const char* result) { return boost::json::serialize(JsonObject{{"Result", result}}); }

bool IsSigned(const Calls::Form& form) {
    std::string text = PaymentSecret;
    // The values are joined without anything between them, so the order of these names is part of
    // the signature: user "5" and game "zoo" add "5zoo" to the text.
    for (const char* name : {"user", "game", "country", "server", "payMethod", "packageId", "receipt_id"}) {
        text += Field(form, name);
    }
    return Engine::Hex(Engine::Md5(text)) == Field(form, "hash");
}

// The first package with this value wins. An empty value finds nothing, so a form that lacks the
// field never matches a package.
const JsonObject* FindPackage(World& world, std::string_view member, const std::string& value) {
    for (const Json& package : world.Data("packages").as_array()) {
        if (!value.empty() && Text(package.as_object(), member) == value) return &package.as_object();
    }
    return nullptr;
}

// --- Events: the first purchase brings more; afterwards another offer comes every few days.

constexpr int64_t CoinsOnTop = 50;
constexpr int64_t CoinsOnTopFrom = 575;

// Answers "0" for an unknown player, and for an event that no package belongs to. The coins on top
// are no package of their own, so they are described by their amount and the smallest purchase
// that gets them.
std::string DescribeEvent(World& world, const Calls::Form& form) {
    JsonObject* player = FindPlayer(world, Engine::ParseWhole(Field(form, "userId")).value_or(0));
    if (!player) return "0";
    const std::string event = CurrentStoreEvent(world, *player).Name;
    if (event == "coinsOnTop") {
        return boost::json::serialize(
            JsonObject{{"event", event}, {"coins", CoinsOnTop}, {"minCoins", CoinsOnTopFrom}});
    }
    const JsonObject* package = FindPackage(world, "event", event);
    return package ? boost::json::serialize(*package) : "0";
}

// --- What was bought

// One group of cards comes with the diamonds, and those of the starter package; of several groups they choose one.
void GiveCards(World& world, int64_t player, const JsonObject& package, int64_t diamonds, const JsonObject& starter) {
    // The starter package's cards are handed over at once in both cases below; only the groups of
    // the bought package may have to wait for a choice.
    const JsonList& others = starter.at("cards").as_array();
    for (const Json& card : others) AddCards(world, player, Whole(card), 1);
    const JsonList& groups = package.at("card_rewards").as_array();
    // No group and a single group go the same way, as there is nothing to choose.
    if (groups.size() < 2) {
        JsonList cards = groups.empty() ? JsonList() : groups.front().as_array();
        for (const Json& card : cards) AddCards(world, player, Whole(card), 1);
        // Joined only after the loop, for the notification: these cards were added above and would
        // otherwise be given twice.
        cards.insert(cards.end(), others.begin(), others.end());
        return Notify(world, player, NotificationType::PaymentSuccessful,
                      JsonObject{{"amount", diamonds}, {"cards", cards}, {"coins", starter.at("coins")}});
    }
    JsonList choice;
    for (const Json& group : groups) {
        JsonList cards;
        // Equal cards become one entry with a count: the group 7, 7, 9 turns into card 7 twice and
        // card 9 once.
        for (const Json& card : group.as_array()) {
            JsonObject* known = Find(cards, "id", card);
            if (!known) known = &cards.emplace_back(JsonObject{{"id", card}, {"count", 0}}).get_object();
            (*known)["count"] = Whole(*known, "count") + 1;
        }
        // Groups are numbered from 1 in their order. The answer to the notification names this
        // number.
        choice.push_back(JsonObject{{"id", choice.size() + 1}, {"cards", cards}});
    }
    Notify(world, player, NotificationType::PaymentSelection,
           JsonObject{
               {"premium_amount", diamonds}, {"groups", choice}, {"cards", others}, {"coins", starter.at("coins")}});
}

const ChoiceOf knownPackage(NotificationType::PaymentSelection, [](Request& request, const JsonObject& parameters,
                                                                   const Json& choice) {
    // These are the groups as GiveCards stored them in the notification, with their counts, so a
    // later change of the packages doesn't alter what can be chosen.
    JsonList groups = parameters.at("groups").as_array();
    const JsonObject* group = choice.is_object() ? Find(groups, "id", Member(choice.get_object(), "group")) : nullptr;
    if (!group) throw ServerException("Please choose a package.");
    for (const Json& card : group->at("cards").as_array()) {
        AddCards(request, Whole(card.at("id")), Whole(card.at("count")));
    }
});

// A payment takes its time: what was offered when it began counts.
bool WasOffered(World& world, JsonObject& player, const std::string& option) {
    // In seconds. A payment that arrives 600 seconds after the events have changed still finds the
    // old one; after 4000 seconds it doesn't.
    constexpr int64_t LongestPayment = 3600;
    return CurrentStoreEvent(world, player).Name == option ||
           CurrentStoreEvent(world, player, LongestPayment).Name == option;
}

// Returns the diamonds that the player gets now, which for a daily package is only the first day's
// share.
int64_t Credit(World& world, JsonObject& player, const JsonObject& package, const std::string& option) {
    Object(player, "payments")["latest"] = world.Now();
    int64_t diamonds = Whole(package, "coins");
    if (const int64_t daily = Whole(package, "dailyCoins"); daily > 0) {
        JsonObject& payments = Object(player, "payments");
        payments["daily"] = daily;
        // What is left adds up over several packages, while the daily amount is that of the
        // latest. With 300 diamonds at 10 a day and nothing left before, 10 are paid now and 290
        // remain.
        payments["left"] = Whole(payments, "left") + diamonds - daily;
        diamonds = daily;
    }
    // This has to be asked before the mark of having paid is set below: until then the current
    // event is "firstPay", unless another was chosen for the player.
    const bool getsMore = option == "coinsOnTop" && WasOffered(world, player, option);
    // The size of the whole package decides, not the daily share. A package of 575 just qualifies
    // and brings 625.
    if (getsMore && Whole(package, "coins") >= CoinsOnTopFrom) diamonds += CoinsOnTop;
    AddDiamonds(player, diamonds);
    Remember(world, player, "payment", {{"amount", std::to_string(diamonds)}});
    Json& hasPaid = Object(player, "account")["hasPaidPremium"];
    if (!Flag(hasPaid)) AddBooster(player, BoosterQuality::Gold);  // The first purchase brings another present.
    hasPaid = true;
    return diamonds;
}

// The first purchase, whatever it is, brings coins and these cards.
JsonObject OpenStarterPackage(World& world, JsonObject& player) {
    // Later purchases get the same members with nothing in them, so that GiveCards can read them
    // without asking.
    if (HasPaid(player)) return {{"cards", JsonList()}, {"coins", 0}};
    const JsonObject& package = world.Data("starter-package").as_object();
    JsonObject& balance = Object(player, "balance");
    // Only the coins are credited here. The cards are left to GiveCards, which also tells the
    // player about both.
    balance["balance"] = Whole(balance, "balance") + Whole(package, "coins");
    return package;
}

// The buyer is who the store names: somebody else may have logged in meanwhile on the same device. What was credited is
// noted with the player, so that the one is never kept without the other.
std::string ReceivePayment(World& world, const Calls::Form& form) {
    if (!IsSigned(form)) return Refuse("P-H-1", "The request is not signed.");
    const JsonObject receipt = Parse(Field(form, "request"));
    const Json& transaction = Member(receipt, "TransactionID");
    const JsonObject payload = Parse(Text(receipt, "Payload"));
    const int64_t buyer = Whole(payload, "UserId");
    JsonObject* player = FindPlayer(world, buyer);
    const JsonObject* package = FindPackage(world, "identifier", Field(form, "packageId"));
    // The product in the receipt must be the package that the form names, and a receipt without a
    // transaction number is refused, since it couldn't be recognised when it comes again.
    if (!player || !package || Text(transaction).empty() || Text(receipt, "ProductID") != Field(form, "packageId")) {
        return Refuse("P-R-1", "The receipt is not valid.");
    }
    JsonList& credited = List(Object(*player, "payments"), "transactions");
    // A repeated receipt is answered with "PAID" and changes nothing more.
    if (Engine::Contains(credited, transaction)) return Accept("PAID");
    credited.push_back(transaction);
    // Must come before Credit, which marks the player as having paid; afterwards the starter
    // package would be empty.
    const JsonObject starter = OpenStarterPackage(world, *player);
    // Credit runs first, as an argument, and its result is the amount that the notification tells.
    GiveCards(world, buyer, *package, Credit(world, *player, *package, Field(form, "option")), starter);
    return Accept("OK");
}

}  // namespace

StoreEvent CurrentStoreEvent(World& world, JsonObject& player, int64_t secondsAgo) {
    constexpr int64_t Length = 3 * SecondsOfDay;
    constexpr const char* Events[] = {"coinsOnTop", "none", "flatrate", "none"};
    // Time is cut into periods of three days, the same for all players. Period 6 gives 6 % 4 = 2,
    // "flatrate", from second 1555200 on.
    const int64_t number = (world.Now() - secondsAgo) / Length;
    StoreEvent event{Events[number % std::size(Events)], number * Length, (number + 1) * Length};
    // From here on the later rule wins: the first purchase over the calendar, and a chosen event
    // over everything. Start and end stay those of the period.
    if (!HasPaid(player)) event.Name = "firstPay";
    const JsonObject& payments = Object(player, "payments");
    if (event.Name == "flatrate" && Whole(payments, "left") > 0) event.Name = "none";  // Two wouldn't bring more a day.
    const std::string chosen = Text(payments, "event");                                // For whoever wants to try one.
    if (!chosen.empty()) event.Name = chosen;
    return event;
}

bool HasPaid(JsonObject& player) { return Flag(Object(player, "account"), "hasPaidPremium"); }

void PayDailyDiamonds(Request& request, int64_t days) {
    JsonObject& payments = Object(request.State(), "payments");
    // Never more than what is left, and negative days count as none. With 25 left, 10 a day and 3
    // days passed, 25 are paid.
    const int64_t amount = std::min(Whole(payments, "left"), Whole(payments, "daily") * std::max(int64_t{0}, days));
    if (amount <= 0) return;
    payments["left"] = Whole(payments, "left") - amount;
    AddDiamonds(request.State(), amount);
    int64_t unread = 0;  // Of the days before.
    // Earlier news of daily diamonds is replaced by one that sums it up: 10 unread and 20 new
    // become a single message of 30. The balance gets only the 20, as the 10 were added before.
    RemoveIf(List(request.State(), "notifications"), [&unread](const Json& news) {
        const JsonObject& told = news.at("params").as_object();
        if (!Flag(told, "daily")) return false;
        unread += Whole(told, "amount");
        return true;
    });
    Notify(request.World, request.Player(), NotificationType::PaymentSuccessful,
           JsonObject{{"amount", unread + amount}, {"daily", true}});
}

static const Answers knownPaymentServer([](Calls& calls) {
    calls.AddForm("/pay/central_payment/mobile/", ReceivePayment);
    calls.AddForm("/pay/central_payment/API/packageAvailable", DescribeEvent);
});

}  // namespace DevServer
