/*
 * Turns what players give into a guild's money, cards and honour, and runs the one goal a guild
 * can have at a time. The calls registered at the end check the request and take money or cards
 * from the player; the functions they hand on to only credit the guild, write its log and add
 * honour. The goal is kept in the guild's table under "goal", null when there is none, and counts
 * payments in its own currency. It ends through the plan made at its start or through an early
 * finish that the treasury pays, and both ways meet in EndGoal.
 */
#include "devserver/guilds/Treasury.h"

#include <algorithm>
#include <cmath>

#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Buffs.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Payment.h"
#include "devserver/guilds/Contests.h"
#include "devserver/guilds/GuildAnswers.h"
#include "devserver/guilds/GuildLife.h"

namespace DevServer {

namespace {

// EndGoal grants the buff under this name and FinishDonation looks for it, so both have to use the
// same one.
constexpr const char* Bonus = "animal_xp";
constexpr int64_t MostAtOnce = 1'000'000'000;

// In-game money is divided and rounded down, so a small gift may bring nothing; premium money is
// multiplied. With a first factor of 1 and a divisor of 100, 250 in-game gives 2.5, thus 2; with a
// premium factor of 3, 250 premium gives 750.
int64_t HonorForMoney(World& world, int64_t amount, bool premium) {
    const double base = static_cast<double>(amount) * std::nearbyint(Constant(world, "guild_dollar_move_in_factor"));
    const double points = premium ? base * std::nearbyint(Constant(world, "guild_dollar_move_in_premium"))
                                  : std::floor(base / Constant(world, "guild_dollar_move_in_ingame"));
    return static_cast<int64_t>(points);
}

// Honour for one animal, rounded before callers multiply it by the number given. At an in-game
// price of 250 and a divisor of 100, one animal brings 2 and ten bring 20, not 25. Premium prices
// are multiplied and rounded up instead.
int64_t HonorForAnimal(World& world, const JsonObject& card) {
    const double price = Number(card, "price");
    if (Text(card, "currency") == "premium") {
        return static_cast<int64_t>(std::ceil(price * Constant(world, "honorific_animal_premium_factor")));
    }
    return static_cast<int64_t>(std::floor(price / Constant(world, "honorific_animal_ingame_factor")));
}

// The right side is evaluated first, so the old value is read before the brackets could insert the
// key.
void Add(JsonObject& object, const char* key, int64_t amount) { object[key] = Whole(object, key) + amount; }

// Null for an unknown id. The pointer reaches into the list that Goals returns, so callers must
// not keep or free it.
const JsonObject* FindGoal(World& world, int64_t id) {
    const JsonList& goals = Goals(world);
    const auto goal = std::ranges::find(goals, id, [](const Json& each) { return Whole(each.at("id")); });
    return goal == goals.end() ? nullptr : &goal->as_object();
}

// "amount" means two things here: in the guild's goal it is what was paid so far, in the table of
// goals it is the target. A goal that is no longer in the table counts as not reached.
bool IsReached(World& world, const JsonObject& goal) {
    const JsonObject* wanted = FindGoal(world, Whole(goal, "id"));
    return wanted && Whole(goal, "amount") >= Whole(*wanted, "amount");
}

// It may have ended early.
const Later GoalEnd("end of a guild's goal", [](World& world, int64_t time, const JsonObject& plan) {
    // A plan stays when its goal ends early, but does no harm: if a goal due at 1000 was finished
    // at 400 and the next is due at 1500, the plan at 1000 finds an end that is still ahead and
    // leaves it alone.
    for (const Guild& each : Guild::All(world)) {
        Guild guild = each.At(time);
        if (guild.Id == Whole(plan, "guild")) EndGoalWhenDue(guild);
    }
});

}  // namespace

// --- Money

void PayIntoTreasury(Guild& guild, int64_t player, int64_t amount, bool premium) {
    // Only credits the guild: the caller must have taken the money from the player, who must be a
    // member, since FindMember's result is used without a check.
    JsonObject& table = guild.Table();
    Add(table, premium ? "balance_premium" : "balance", amount);
    JsonObject& member = *guild.FindMember(player);
    Add(member, premium ? "premium" : "money", amount);
    // Replaces the payment before it; the currency that wasn't used is 0.
    member["last_payment"] = {{"time", DateAndTime(guild.Now())},
                              {"amount_default", premium ? 0 : amount},
                              {"amount_premium", premium ? amount : 0}};
    if (table.at("goal").is_object()) {
        JsonObject& goal = table.at("goal").as_object();
        const JsonObject* wanted = FindGoal(guild.World(), Whole(goal, "id"));
        // Only payments in the goal's currency count for it, though the balance grows either way.
        // The count may pass the target, and the money stays in the treasury when the goal ends.
        if (wanted && (Text(*wanted, "currency") == "premium") == premium) Add(goal, "amount", amount);
    }
    guild.Log(premium ? "donation_premium" : "donation", {{"member", NameOf(guild, player)}, {"amount", amount}});
    guild.Earn(player, HonorForMoney(guild.World(), amount, premium));
}

// --- Goals

const JsonList& Goals(World& world) {
    return world.Data("goals of guilds", [](World& data) { return Json(ReadTable(data, "guild-goals")); }).as_array();
}

bool StartGoal(Guild& guild, int64_t player, int64_t id) {
    const JsonObject* goal = FindGoal(guild.World(), id);
    // An unknown goal and one that is still running both give false, and nothing is changed.
    if (!goal || !guild.Read().at("goal").is_null()) return false;
    const int64_t ends = guild.Now() + Whole(*goal, "duration") * SecondsOfHour;
    GoalEnd.Plan(guild.World(), ends, {{"guild", guild.Id}, {"ends", ends}});  // Not that of a goal that ended early.
    // Counting starts at 0, so what the treasury held before doesn't help. A duration of 24 hours
    // puts the end 86400 seconds from now.
    guild.Table()["goal"] = {{"id", id}, {"ends", ends}, {"amount", 0}};
    guild.Log("donation_start", {{"member", NameOf(guild, player)}, {"amount", goal->at("amount")}});
    return true;
}

namespace {

// When it was reached, all members get the bonus.
void EndGoal(Guild& guild) {
    World& world = guild.World();
    // A copy, because the stored goal is set to null before the log and the bonus need its values.
    const JsonObject goal = guild.Read().at("goal").as_object();
    const bool reached = IsReached(world, goal);
    guild.Table()["goal"] = nullptr;
    guild.Log(reached ? "donation_success" : "donation_fail",
              {{"amount", goal.at("amount")}, {"donation_id", goal.at("id")}});
    if (!reached) return;
    // Can't be null here: IsReached is true only if the goal was found in the table.
    const JsonObject& wanted = *FindGoal(world, Whole(goal, "id"));
    // The bonus runs from the guild's time, not from when this is executed. If the goal ended at
    // 1000 with a reward of 60 minutes and the world is at 2800, 1000 + 3600 - 2800 leaves 1800
    // seconds.
    const int64_t left = guild.Now() + Whole(wanted, "reward_duration") * 60 - world.Now();
    for (const Json& member : guild.Read().at("members").as_array()) {
        const int64_t player = Whole(member.at("id"));
        // Nobody gets a bonus that would be over already; members whose rank number is 0 and
        // neighbours go without in any case.
        if (left <= 0 || RankNumber(Text(member.at("rank"))) == 0 || FindNeighbour(world, player)) continue;
        GrantBuff(world, player, Bonus, Number(wanted, "reward_factor"), left);
    }
}

}  // namespace

// May be called at any time and as often as wanted: without a goal, or before its end, it does
// nothing.
void EndGoalWhenDue(Guild& guild) {
    const Json& goal = guild.Read().at("goal");
    if (!goal.is_object() || Whole(goal.at("ends")) > guild.Now()) return;
    // Takes the guild as of the goal's end, so that a late call still counts the bonus from then.
    Guild then = guild.At(Whole(goal.at("ends")));
    EndGoal(then);
}

Json GoalAnswer(const Guild& guild) {
    const Json& goal = guild.Read().at("goal");
    if (!goal.is_object()) return false;
    return {{"donation_id", goal.at("id")},
            {"donation_delta_expire", Whole(goal.at("ends")) - guild.Now()},
            {"donation_amount", goal.at("amount")}};
}

// --- Cards

bool GiveAnimals(Guild& guild, int64_t player, int64_t id, int64_t amount) {
    const JsonObject* card = FindCard(guild.World(), id, "animal");
    // All or nothing: with 95 of 100 places taken, a gift of 6 is refused as a whole. The player's
    // own cards aren't touched here; DonateCard takes them first.
    if (!card || guild.CountAnimals() + amount > guild.MostAnimals()) return false;
    guild.AddCards(id, amount);
    // Members are credited by the card's "normalized" value, not by head: 4 animals of value 3 add
    // 12.
    Add(*guild.FindMember(player), "animals", Whole(*card, "normalized") * amount);
    guild.RememberGift(player, id);
    // The animal is logged as an object with a text key, which the wall replaces with the reader's
    // language when the log is read.
    guild.Log("donation_animal", {{"member", NameOf(guild, player)},
                                  {"animal", JsonObject{{"text", Text(*card, "name") + "_name"}}},
                                  {"amount", amount}});
    guild.Earn(player, HonorForAnimal(guild.World(), *card) * amount);
    return true;
}

// The treasury pays.
std::string BuyGuildCard(Guild& guild, int64_t player, int64_t id) {
    const JsonObject* card = FindCard(guild.World(), id, "guild");
    if (!card) return "This card is not for sale.";
    if (guild.CountCards(id) > 0) return "Your guild has this card already.";
    if (Whole(*card, "level") > guild.Level()) return "Your guild has not reached this card's level yet.";
    // A reference into the guild's table, so the subtraction below changes the stored balance.
    int64_t& money = guild.Table().at(Text(*card, "currency") == "premium" ? "balance_premium" : "balance").as_int64();
    if (money < Whole(*card, "price")) return "There is not enough in the treasury.";
    money -= Whole(*card, "price");
    guild.AddCards(id, 1);
    guild.Log("guild_card_buy", {{"username", NameOf(guild, player)}, {"card", id}});
    return "";
}

// --- What players do

namespace {

// Clients get 0 for success and 1 for refusal.
JsonObject Result(bool done) { return {{"result", done ? 0 : 1}}; }

JsonObject PayMoney(Request& request, int64_t amount, const std::string& currency) {
    Guild guild = OwnGuild(request, "payMoney");
    const Currency kind = CurrencyNamed(currency);
    // The limits come first, so that a negative amount never reaches Pay.
    if (amount < 1 || amount > MostAtOnce || Money(request, kind) < amount) return Result(false);
    Pay(request, kind, amount);
    PayIntoTreasury(guild, request.Player(), amount, kind == Currency::Premium);
    return Result(true);
}

bool SetCurrentDonation(Request& request, int64_t id) {
    Guild guild = OwnGuild(request, "setCurrentDonation");
    if (!StartGoal(guild, request.Player(), id)) throw ServerException("Your guild has a goal already.");
    return true;
}

// The longer it would still take, the more it costs, by the same sum that clients show.
int64_t PriceOfEnd(Request& request, const JsonObject& goal) {
    // 60 minutes give 60^0.666 * 0.3 = 4.6, rounded up to 5, times the option's price; a whole day
    // gives 39. Without the lower limit of 0, a goal past its end would raise a negative number to
    // a fraction, which is not a number and can't be converted.
    const auto minutes = static_cast<double>(Whole(goal, "ends") - request.World.Now()) / 60;
    const Json& option = request.World.Data("buy-options").at("guild_donation_instant");
    return static_cast<int64_t>(std::ceil(std::pow(std::max(0.0, minutes), 0.666) * 0.3)) * Whole(option.at("price"));
}

JsonObject FinishDonation(Request& request) {
    Guild guild = OwnGuild(request, "instantFinishCurrentDonation");
    if (!guild.Read().at("goal").is_object()) return Result(false);
    const JsonObject goal = guild.Read().at("goal").as_object();
    const int64_t price = PriceOfEnd(request, goal);
    int64_t& treasury = guild.Table().at("balance_premium").as_int64();
    // Ending early only saves the wait: the target must be reached. It is also refused while the
    // asking player has such a bonus, or when the guild's premium balance, which pays, is too
    // small.
    if (!IsReached(request.World, goal) || BuffFactor(request, Bonus) > 1 || treasury < price) return Result(false);
    treasury -= price;
    guild.Log(
        "donation_instant",
        {{"member", NameOf(guild, request.Player())}, {"amount", goal.at("amount")}, {"donation_id", goal.at("id")}});
    // Uses the guild at its present time, so the bonus begins now and not at the planned end.
    EndGoal(guild);
    return Result(true);
}

JsonObject Inventory(Request& request) {
    // Players without a guild get an empty list instead of an error.
    const auto guild = Guild::Of(request.World, request.Player());
    return Named(request, "inventory", guild ? guild->Read().at("cards") : JsonList());
}

bool DonateCard(Request& request, int64_t card, int64_t amount) {
    Guild guild = OwnGuild(request, "donateCard");
    // Amounts below 1 are refused first, as the minus sign would turn them into a gain.
    if (amount < 1 || !AddCards(request, card, -amount)) throw ServerException("You don't have that many.");
    if (!GiveAnimals(guild, request.Player(), card, amount)) throw ServerException("Your guild has no room for them.");
    const auto contest = ContestOf(guild);
    const bool needsOthers = !MayCall(guild.RankOf(request.Player()), "donateToContest");
    // Applies to a gift of the contest's own animal from a member whose rank may not call
    // donateToContest, so that somebody else has to take it on.
    if (contest && contest->Animal == card && needsOthers) SendToStartLater(guild, request.Player());
    return true;
}

bool ReleaseCard(Request& request, int64_t id, int64_t amount) {
    Guild guild = OwnGuild(request, "releaseCard");
    const JsonObject* card = FindCard(request.World, id, "animal");
    if (!card || amount < 1 || !guild.AddCards(id, -amount)) throw ServerException("There aren't that many.");
    guild.Log("release_animal", {{"amount", amount}, {"animal", JsonObject{{"text", Text(*card, "name") + "_name"}}}});
    // Rounded up for each animal, then multiplied: at a multiplier of 0.5 and an honour of 5, one
    // gives 3 and four give 12.
    const double each = Constant(request.World, "honorific_animal_release_multiplier") *
                        static_cast<double>(HonorForAnimal(request.World, *card));
    guild.Earn(request.Player(), static_cast<int64_t>(std::ceil(each)) * amount);
    return true;
}

// The last argument is ignored: a guild holds one of each such card, so a call buys one.
bool BuyCard(Request& request, int64_t card, int64_t) {
    Guild guild = OwnGuild(request, "buyCard");
    const std::string problem = BuyGuildCard(guild, request.Player(), card);
    if (!problem.empty()) throw ServerException(problem);
    return true;
}

}  // namespace

// Names under "guild" and "buyCard" are the ones clients call; those that change something pass
// the same name to OwnGuild, so change both together.
static const Answers knownTreasury([](Calls& calls) {
    calls.Add("guild", "getDonations", [](Request& request) { return Goals(request.World); });
    calls.Add("guild", "payMoney", PayMoney);
    calls.Add("guild", "setCurrentDonation", SetCurrentDonation);
    calls.Add("guild", "instantFinishCurrentDonation", FinishDonation);
    calls.Add("guild", "getGuildInventory", Inventory);
    calls.Add("guild", "donateCard", DonateCard);
    calls.Add("guild", "releaseCard", ReleaseCard);
    calls.Add("Shop", "buyCard", BuyCard);
});

}  // namespace DevServer
