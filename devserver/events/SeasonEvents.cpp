// The events of the year: one each week, from Tuesday to Sunday, of the season in which it ends.
#include "devserver/events/SeasonEvents.h"

#include <algorithm>
#include <map>
#include <optional>
#include <ranges>
#include <vector>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Rewards.h"
#include "engine/data/DateTime.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

constexpr int64_t Week = 7 * SecondsOfDay;

enum Kind : int64_t { Steps = 0, Exchange = 2, LongSteps = 4 };

struct SeasonEvent {
    const JsonObject* Data = nullptr;
    int64_t Start = 0;
    int64_t End = 0;
    size_t Turn = 0;

    int64_t Id() const { return Start / SecondsOfDay; }
    // It brings something else each time, and when its main prize has been won.
    const JsonObject& Rewards(size_t won) const {
        const JsonList& turns = Data->at("rewards").as_array();
        return turns[(Turn + won) % turns.size()].as_object();
    }
    bool HasSteps() const { return Whole(*Data, "type") == Steps || Whole(*Data, "type") == LongSteps; }
    bool HasExchange() const { return Whole(*Data, "type") == Exchange; }
};

// --- The year

std::string DayText(int64_t time) { return Engine::DateTime::FromUnixSeconds(time).Format("yyyy-MM-dd"); }

// Those that take turns in the season of this day. One that came later leaves the weeks before to the others, whose
// money players may still hold.
std::vector<const JsonObject*> EventsOfSeason(World& world, const std::string& day) {
    const JsonList& events = world.Data("season-events").at("events").as_array();
    const std::string dayOfYear = day.substr(std::string_view("yyyy-").size());
    Json season = events.back().at("from");  // The year's last one goes on in January.
    for (const Json& event : events) {
        if (Text(event.at("from")) <= dayOfYear) season = event.at("from");
    }
    std::vector<const JsonObject*> found;
    for (const Json& event : events) {
        if (event.at("from") == season && Text(event.as_object(), "since") <= day) found.push_back(&event.as_object());
    }
    return found;
}

// The one that began last.
SeasonEvent EventAt(World& world, int64_t time) {
    constexpr int64_t FirstTuesday = 5 * SecondsOfDay;  // The first of all days was a Thursday.
    const int64_t start = time - (time - FirstTuesday) % Week;
    const int64_t end = start + Week - SecondsOfDay;
    const std::vector<const JsonObject*> events = EventsOfSeason(world, DayText(end - 1));
    const auto week = static_cast<size_t>(start / Week);
    return {events[week % events.size()], start, end, week / events.size()};
}

// What brings the event's money: cards of its own, and all landmarks.
JsonObject CardsOf(World& world, const SeasonEvent& event) {
    JsonObject cards = event.Data->at("cards").as_object();
    if (cards.empty()) return cards;  // It has none.
    const JsonObject& landmarks = world.Data("season-events").at("landmarks").as_object();
    for (const auto& [card, value] : landmarks) cards.emplace(card, value);
    return cards;
}

std::optional<SeasonEvent> RunningEvent(World& world) {
    const SeasonEvent event = EventAt(world, world.Now());
    return world.Now() < event.End ? std::optional(event) : std::nullopt;
}

// --- The player's part: {"start", "times", "progress", "kept", "parts", "won", "interval", "bought", "bought_total"}

// Whoever earns more has further to go, but nobody pays more for the same. That stays as it was when the event began
// for the player.
int64_t TimesForLevel(const SeasonEvent& event, int64_t level) {
    return event.HasExchange() ? 1 : std::max(int64_t{1}, (level - 6) / 5);
}

std::map<int64_t, std::string> RewardsFor(const JsonObject& held, const SeasonEvent& event) {
    const int64_t times = std::max(int64_t{1}, Whole(held, "times"));
    std::map<int64_t, std::string> rewards;
    const auto won = static_cast<size_t>(Whole(held, "won"));
    for (const auto& [target, reward] : event.Rewards(won)) rewards[Whole(Json(target)) * times] = Text(reward);
    return rewards;
}

// Of the main prize; null for all other rewards.
const JsonObject* PartIn(World& world, const std::string& reward) {
    return FindCard(world, Whole(ReadRewards(reward).at("rewards").at(0).at("value")), "part");
}

// The card of which clients show how many parts there are; 0: there is none.
int64_t MainPrize(World& world, const std::map<int64_t, std::string>& rewards) {
    int64_t prize = 0;
    for (const auto& [target, reward] : rewards) {
        if (const JsonObject* part = PartIn(world, reward)) prize = Whole(*part, "id");
    }
    return prize;
}

// Even the rich have to come back for the main prize of an exchange: each day brings only some of its parts. The last
// one brings all: whoever has begun with another prize can finish it.
std::map<int64_t, std::string> LeftRewards(Request& request, const JsonObject& held, const SeasonEvent& event) {
    constexpr int64_t PartsOfDay = 2;  // So the event's texts say.
    std::map<int64_t, std::string> rewards = RewardsFor(held, event);
    if (!event.HasExchange()) return rewards;
    const int64_t days = (request.World.Now() - event.Start) / SecondsOfDay + 1;
    const bool isLastDay = event.End - request.World.Now() <= SecondsOfDay;
    const bool isSoldOut = !isLastDay && Whole(held, "parts") >= days * PartsOfDay;
    std::erase_if(rewards, [&](const auto& reward) {
        const JsonObject* part = PartIn(request.World, reward.second);
        return part && (isSoldOut || Whole(Holding(request, Whole(*part, "id")), "count") >= Whole(*part, "parts"));
    });
    return rewards;
}

// What was collected until the end counts: it brings all steps that it reaches, or the dearest reward that one could
// have chosen. Nobody hears of an event that they took no part in, or that isn't shown to them yet.
void Finish(Request& request, const JsonObject& held) {
    const int64_t progress = Whole(held, "progress");
    if (progress == 0 || Level(request) < WholeConstant(request.World, "season_event_min_level")) return;
    const SeasonEvent event = EventAt(request.World, Whole(held, "start"));
    std::vector<std::string> won;
    for (const auto& [target, reward] : LeftRewards(request, held, event)) {
        if (progress < target) continue;
        if (!event.HasSteps()) won.clear();
        won.push_back(reward);
    }
    const std::string name = Text(*event.Data, "name");
    JsonObject parameters{{"seasonal_event", JsonObject{{"name", name}, {"currency", name}, {"progress", progress}}}};
    if (!won.empty()) parameters["rewards"] = GiveRewards(request, Engine::Join(won, ";"));
    Notify(request.World, request.Player(),
           won.empty() ? NotificationType::SeasonEventWithoutReward : NotificationType::SeasonEventFinished,
           parameters);
}

void FinishWhatIsOver(Request& request) {
    const JsonObject held = Object(request.State(), "season_event");
    if (held.empty() || request.World.Now() < EventAt(request.World, Whole(held, "start")).End) return;
    request.State()["season_event"] = JsonObject{};
    Finish(request, held);
}

// The one whose main prize the player has fewest of comes first.
int64_t FirstTurn(Request& request, const SeasonEvent& event) {
    const auto owned = [&](int64_t turn) {
        const int64_t part = MainPrize(request.World, RewardsFor(JsonObject{{"won", turn}}, event));
        const JsonObject* known = FindCard(request.World, part, "part");
        return known ? CountOwned(request.World, request.Player(), Whole(*known, "redeem_card_id")) : 0;
    };
    const auto turns = std::views::iota(int64_t{0}, std::ssize(event.Data->at("rewards").as_array()));
    return *std::ranges::min_element(turns, {}, owned);
}

JsonObject& HeldEvent(Request& request, const SeasonEvent& event) {
    FinishWhatIsOver(request);
    if (Object(request.State(), "season_event").empty()) {
        const JsonObject begun{{"start", event.Start},
                               {"times", TimesForLevel(event, Level(request))},
                               {"won", FirstTurn(request, event)},
                               {"progress", 0}};
        request.State()["season_event"] = begun;
    }
    return Object(request.State(), "season_event");
}

static const DueNews knownSeasonNews(FinishWhatIsOver);

// --- The sale: some cards each day

int64_t BoughtToday(Request& request, JsonObject& held) {
    const int64_t today = Today(request.World);
    return Whole(held, "interval") == today ? Whole(held, "bought") : 0;
}

JsonObject SaleAnswer(Request& request, JsonObject& held, const JsonObject& sale) {
    return {{"card_id", sale.at("card_id")},
            {"buyed", BoughtToday(request, held)},
            {"max", sale.at("max")},
            {"buyed_total", Whole(held, "bought_total")},
            {"max_total", sale.at("max_total")},
            {"interval_delta", LeftOfToday(request.World)},
            {"interval_repeat", 1}};
}

// --- Answers

JsonObject EventAnswer(Request& request, const SeasonEvent& event) {
    JsonObject& held = HeldEvent(request, event);
    const std::string name = Text(*event.Data, "name");
    JsonList rewards;
    for (const auto& [target, reward] : LeftRewards(request, held, event)) {
        rewards.push_back(JsonObject{{"target", target}, {"reward", reward}});
    }
    JsonList cards;
    for (const auto& [card, value] : CardsOf(request.World, event)) {
        cards.push_back(JsonObject{{"card_id", Whole(Json(card))}, {"value", value}});
    }
    JsonObject answer{{"id", event.Id()},
                      {"name", name},
                      {"skin", name},
                      {"currency", "season_event_currency_" + name},
                      {"type", event.Data->at("type")},
                      {"progress", held.at("progress")},
                      {"from", DayText(event.Start)},
                      {"to", DayText(event.End - 1)},
                      {"from_delta_time", event.Start - request.World.Now()},
                      {"to_delta_time", event.End - request.World.Now()},
                      {"reward_card_id", MainPrize(request.World, RewardsFor(held, event))},
                      {"rewards", rewards},
                      {"cards", cards}};
    if (const Json* sale = event.Data->if_contains("sale")) {
        answer["buyable"] = JsonList{SaleAnswer(request, held, sale->as_object())};
    }
    return answer;
}

JsonObject BuyEventCard(Request& request, int64_t card, int64_t amount) {
    const auto event = RunningEvent(request.World);
    const Json* sale = event ? event->Data->if_contains("sale") : nullptr;
    const JsonObject* known = FindCard(request.World, card);
    if (!sale || !known || Whole(sale->at("card_id")) != card) RefusePurchase("This card is not for sale.");
    const int64_t today = BoughtToday(request, HeldEvent(request, *event));
    const int64_t total = Whole(HeldEvent(request, *event), "bought_total");
    const int64_t left = std::min(Whole(sale->at("max")) - today, Whole(sale->at("max_total")) - total);
    if (amount < 1 || amount > left) RefusePurchase("There aren't that many left.");
    Pay(request, CurrencyNamed(Text(*known, "currency")), Whole(*known, "price") * amount);
    AddCards(request, card, amount);
    JsonObject& held = HeldEvent(request, *event);
    held["interval"] = Today(request.World);
    held["bought"] = today + amount;
    held["bought_total"] = total + amount;
    return Bought(request, JsonObject{{"card", CardAnswer(request, card)}, {"event", EventAnswer(request, *event)}});
}

JsonObject RedeemReward(Request& request, int64_t id, int64_t target) {
    const auto event = RunningEvent(request.World);
    if (!event || event->Id() != id || !event->HasExchange()) return {{"success", 0}};
    JsonObject& held = HeldEvent(request, *event);
    const auto rewards = LeftRewards(request, held, *event);
    const auto reward = rewards.find(target);
    const int64_t progress = Whole(held, "progress");
    if (reward == rewards.end() || progress < target) return {{"success", 0}};
    if (PartIn(request.World, reward->second)) held["parts"] = Whole(held, "parts") + 1;
    held["progress"] = progress - target;
    return {{"success", 1}, {"reward", GiveRewards(request, reward->second)}};
}

static const Answers knownSeasonEvents([](Calls& calls) {
    calls.Add("seasonalEvents", "getSeasonalEvents", [](Request& request) {
        const auto event = RunningEvent(request.World);
        return event ? JsonList{EventAnswer(request, *event)} : JsonList{};
    });
    calls.Add("seasonalEvents", "getSeasonalEventProgress", [](Request& request) {
        const auto event = RunningEvent(request.World);
        return event ? EventAnswer(request, *event) : JsonObject{{"progress", 0}};
    });
    calls.Add("seasonalEvents", "buySeasonalEvent", BuyEventCard);
    calls.Add("seasonalEvents", "redeemReward", RedeemReward);
});

}  // namespace

int64_t EventMoneyOf(World& world, int64_t card) {
    const auto event = RunningEvent(world);
    return event ? Whole(CardsOf(world, *event), std::to_string(card)) : 0;
}

int64_t EarnEventMoney(Request& request, int64_t card, int64_t amount) {
    const int64_t earned = EventMoneyOf(request.World, card) * amount;
    if (earned == 0) return 0;
    JsonObject& held = HeldEvent(request, *RunningEvent(request.World));
    held["progress"] = Whole(held, "progress") + earned;
    return earned;
}

void EarnEventMoneyWhileKept(Request& request, int64_t card, int64_t amount) {
    if (EarnEventMoney(request, card, amount) == 0) return;
    JsonObject& kept = Object(HeldEvent(request, *RunningEvent(request.World)), "kept");
    const std::string key = std::to_string(card);
    kept[key] = Whole(kept, key) + amount;
}

void LoseEventMoney(Request& request, int64_t card, int64_t amount) {
    const int64_t value = EventMoneyOf(request.World, card);
    if (value == 0) return;
    JsonObject& held = HeldEvent(request, *RunningEvent(request.World));
    JsonObject& kept = Object(held, "kept");
    const std::string key = std::to_string(card);
    const int64_t missing = Whole(kept, key) - CountOwned(request.World, request.Player(), card);
    const int64_t lost = std::clamp(missing, int64_t{0}, amount);
    kept[key] = Whole(kept, key) - lost;
    held["progress"] = std::max(int64_t{0}, Whole(held, "progress") - lost * value);
}

void ReplacePrize(Request& request, int64_t part) {
    const auto event = RunningEvent(request.World);
    const bool hasBegunAnother = Whole(Holding(request, part), "count") > 0;
    if (!event || !event->HasExchange() || hasBegunAnother) return;
    JsonObject& held = HeldEvent(request, *event);
    if (MainPrize(request.World, RewardsFor(held, *event)) == part) held["won"] = Whole(held, "won") + 1;
}

// New players buy a tree before they buy a snowman.
JsonList CardsOfToday(World& world) {
    JsonList cards = Cards(world);
    const auto event = RunningEvent(world);
    const Json* decorations = event ? event->Data->if_contains("decorations") : nullptr;
    if (!decorations) return cards;
    for (const Json& id : decorations->as_array()) {
        JsonObject* card = Find(cards, "id", id);
        if (!card) continue;
        (*card)["in_shop"] = true;
        (*card)["in_giftshop"] = Text(*card, "type") == "decoration";  // Nobody gives landmarks away.
        (*card)["price"] = Whole(*card, "normalized");
        (*card)["level"] = world.Data("constants").at("season_event_min_level");
    }
    return cards;
}

}  // namespace DevServer
