/*
 * Sells cards, unlocks them before their level, sends them to friends and takes them back for
 * coins, experience or nothing. A purchase finds the card among those of today, checks its
 * conditions and pays before it changes what anybody owns, so a refusal leaves the cards as they
 * were. Giving away runs through one function, which removes the cards first and then calls the
 * reward of that way, if it has one.
 */
#include <algorithm>
#include <cmath>

#include "devserver/Catalogue.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "devserver/events/SeasonEvents.h"
#include "devserver/friends/FriendLife.h"
#include "devserver/friends/Friends.h"
#include "engine/base/Contains.h"

namespace DevServer {

namespace {

constexpr int64_t MostAtOnce = 999;

// Returns a copy, because the list that Find points into ends with this function.
JsonObject CardForSale(Request& request, int64_t id, const char* shop) {
    JsonList cards = CardsOfToday(request.World);
    const JsonObject* card = Find(cards, "id", id);
    if (!card || !Flag(*card, shop)) RefusePurchase("This card is not for sale.");
    return *card;
}

bool IsUnlocked(Request& request, int64_t card) {
    const JsonList& unlocked = List(Object(request.State(), "cards"), "unlocked");
    return Engine::Contains(unlocked, Json(card));
}

// Buying and presents share this check. It bounds the amount before any product is made of it;
// zero or less would otherwise turn the price around. An unlocked card is paid with level 0 in
// place of its own.
void PayCards(Request& request, const JsonObject& card, int64_t amount) {
    if (amount < 1 || amount > MostAtOnce) RefusePurchase("The amount is not valid.");
    const Currency currency = CurrencyNamed(Text(card, "currency"));
    const int64_t level = IsUnlocked(request, Whole(card, "id")) ? 0 : Whole(card, "level");
    Pay(request, currency, Whole(card, "price") * amount, level);
}

JsonObject BuyCard(Request& request, int64_t id, int64_t amount) {
    const JsonObject card = CardForSale(request, id, "in_shop");
    // A unique card is refused for two at once as well as for one more beside a card that is owned
    // already.
    const bool isSecond = amount > 1 || CountOwned(request.World, request.Player(), id) > 0;
    if (Flag(card, "unique") && isSecond) RefusePurchase("One of these is enough.");
    PayCards(request, card, amount);
    // The amount counts packs: 2 packs with a stack size of 5 add 10 cards, while the price and
    // the event money go by 2.
    AddCards(request, id, amount * Whole(card, "stack_size"));
    EarnEventMoneyWhileKept(request, id, amount);
    return Bought(request, CardAnswer(request, id));
}

// The price that clients show: each stretch of levels that is skipped costs more than the one before.
int64_t UnlockPrice(Request& request, int64_t cardLevel) {
    const auto constant = [&](const char* name) { return Constant(request.World, name); };
    // Stretches that are only begun count in full. Say the cap is 5, the increases are 2 and 2 and
    // the base price is 10: from level 10 to a card of level 23 it is 13 / 5, so 3 steps, a factor
    // of 6, and 36 + 10 = 46.
    const double steps =
        std::ceil(static_cast<double>(cardLevel - Level(request)) / constant("unlock_shop_card_level_cap"));
    const double factor = std::max(1.0, constant("unlock_shop_card_level_cap_linear_increase") * steps);
    const double price = std::pow(factor, constant("unlock_shop_card_level_cap_exponential_increase"));
    return static_cast<int64_t>(price + Number(request.World.Data("buy-options").at("unlock_card").at("price")));
}

JsonObject UnlockCard(Request& request, int64_t id) {
    const JsonObject card = CardForSale(request, id, "in_shop");
    const int64_t difference = Whole(card, "level") - Level(request);
    const double most = Constant(request.World, "unlock_shop_card_max_level_difference");
    // Whoever has reached the level of the card needs no unlocking, so the price is worked out for
    // a positive difference only.
    if (difference <= 0 || IsUnlocked(request, id)) RefusePurchase("This card is unlocked already.");
    if (static_cast<double>(difference) > most) RefusePurchase("This card can't be unlocked yet.");
    const Currency currency = CurrencyNamed(Text(request.World.Data("buy-options").at("unlock_card").at("currency")));
    Pay(request, currency, UnlockPrice(request, Whole(card, "level")));
    // IsUnlocked looks in this list, so from now on PayCards no longer passes the level of the
    // card.
    List(Object(request.State(), "cards"), "unlocked").push_back(id);
    return Bought(request, JsonObject{{"card", CardAnswer(request, id)}});
}

// The friend finds the cards at the next look at their notifications.
JsonObject BuyGift(Request& request, int64_t id, int64_t receiver, int64_t amount) {
    const JsonObject card = CardForSale(request, id, "in_giftshop");
    if (!AreFriends(request.World, request.Player(), receiver)) RefusePurchase("Presents are for friends.");
    PayCards(request, card, amount);
    // PayCards has checked the amount by now. The cards go to the receiver, while the price and
    // the event money concern the buyer.
    const int64_t cards = amount * Whole(card, "stack_size");
    AddCards(request.World, receiver, id, cards);
    Notify(
        request.World, receiver, NotificationType::FriendGift,
        JsonObject{{"cardId", id}, {"username", ReadProfile(request.World, request.Player()).Name}, {"amount", cards}});
    RememberFriend(request.World, receiver, "present", request.Player(), id);
    if (FindNeighbour(request.World, receiver)) WriteBack(request.World, receiver, request.Player(), "present");
    EarnEventMoney(request, id, amount);
    return Bought(request);
}

// --- Giving cards away

using GiveReward = void (*)(Request& request, const JsonObject& card, int64_t amount, JsonObject& answer);

void PayForSale(Request& request, const JsonObject& card, int64_t amount, JsonObject&) {
    // The normalized worth is that of a whole pack, so it is divided by the stack size: with a
    // factor of 0.5, 3 cards of a pack of 5 worth 100 bring 150 / 5 = 30 coins. A stack size below
    // 1 counts as 1, which also avoids dividing by zero.
    const double coins =
        Constant(request.World, "sell_price_factor") * Number(card, "normalized") * static_cast<double>(amount);
    Money(request, Currency::Coins) += static_cast<int64_t>(coins / std::max(1.0, Number(card, "stack_size")));
}

void RewardRelease(Request& request, const JsonObject& card, int64_t amount, JsonObject& answer) {
    constexpr int64_t CoinsPerXp = 50;
    // Whole numbers are rounded down for each card before the amount counts: a single card worth
    // 260 gives 5, so three give 15, and one worth 40 gives nothing.
    const int64_t experience = Whole(card, "normalized") / CoinsPerXp / std::max(int64_t{1}, Whole(card, "stack_size"));
    answer["granted_xp"] = GrantExperience(request, experience * amount);
    Count(request, "releases", static_cast<double>(amount));
    CountForSpecies(request, "released", Whole(card, "id"), amount);
}

// Nothing happens unless the player has so many, and the card may go in this way: otherwise it is null.
JsonObject GiveAway(Request& request, const JsonObject* card, int64_t amount, GiveReward reward) {
    // The amount is checked before its sign is turned, since a negative one would add cards. The
    // answer below is made after the removal and so shows what is left.
    if (!card || amount < 1 || !AddCards(request, Whole(*card, "id"), -amount)) return {{"success", false}};
    JsonObject answer{{"success", true}, {"card", CardAnswer(request, Whole(*card, "id"))}};
    if (reward) reward(request, *card, amount, answer);
    LoseEventMoney(request, Whole(*card, "id"), amount);
    return answer;
}

JsonObject SellCard(Request& request, int64_t id, int64_t amount) {
    // Parts are refused here by passing null; they can only be thrown away with TrashCard, which
    // pays nothing.
    const bool isPart = FindCard(request.World, id, "part");
    return GiveAway(request, isPart ? nullptr : FindCard(request.World, id), amount, PayForSale);
}
JsonObject ReleaseCard(Request& request, int64_t id, int64_t amount) {
    return GiveAway(request, FindCard(request.World, id, "animal"), amount, RewardRelease);
}
JsonObject TrashCard(Request& request, int64_t id, int64_t amount) {
    return GiveAway(request, FindCard(request.World, id, "part"), amount, nullptr);
}

}  // namespace

static const Answers knownCardPurchases([](Calls& calls) {
    calls.Add("Payment", "buyCard", BuyCard);
    calls.Add("Payment", "unlockCard", UnlockCard);
    calls.Add("Payment", "buyGiftCardForFriend", BuyGift);
    calls.Add("Shop", "sellCard", SellCard);
    calls.Add("Shop", "releaseCard", ReleaseCard);
    calls.Add("Shop", "trashCard", TrashCard);
});

}  // namespace DevServer
