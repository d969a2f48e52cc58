// Tasks to breed certain animals within some days. The prize is all parts of a card: of one of four that are drawn with
// the task.
#include <algorithm>
#include <tuple>

#include "devserver/Catalogue.h"
#include "devserver/Chance.h"
#include "devserver/Life.h"
#include "devserver/ParkObjects.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/calls/Payment.h"
#include "devserver/calls/Statistics.h"
#include "devserver/calls/TimedSlots.h"

namespace DevServer {

namespace {

struct Difficulty {
    size_t Species;
    int64_t YoungOfEach;
    int64_t Days;
    int64_t Experience;
    const char* Rarity;  // Of the prizes.
    const char* ChangeReward;
};
const Difficulty& DifficultyOf(int64_t number) {
    static const Difficulty difficulties[] = {{2, 1, 2, 80, "uncommon", "change_breeding_task_reward_easy"},
                                              {2, 2, 3, 200, "rare", "change_breeding_task_reward_medium"},
                                              {3, 3, 5, 500, "unique", "change_breeding_task_reward_hard"}};
    if (number < 1 || number > std::ssize(difficulties)) throw ServerException("There is no such task.");
    return difficulties[number - 1];
}

JsonObject& Task(Request& request) { return Object(request.State(), "breeding_task"); }

int64_t YoungOf(Request& request, const std::string& species) {
    return CountOfSpecies(request, "breed", species) + CountOfSpecies(request, "siblings", species);
}

// --- A new task

// Until there are so many young, in minutes: each try takes its time and a rest, and not every one succeeds.
double TimeFor(const JsonObject& species, int64_t young) {
    constexpr double WithRest = 1.25;
    const double tries = static_cast<double>(young) * 100 / Number(species, "breeding_prob");
    return tries * WithRest * Number(species, "breeding_duration");
}

int64_t MissingForPair(Request& request, const JsonObject& species) {
    const auto lacks = [&](std::string_view gender) {
        return std::ranges::none_of(OwnRecords(request, Animals), [&](const Json& each) {
            return each.at("animal_id") == species.at("id") && Text(each.at("gender")) == gender;
        });
    };
    return int64_t{lacks("male")} + int64_t{lacks("female")};
}

// How often tasks have named each species.
JsonObject& Named(Request& request) { return Object(request.State(), "species_of_breeding_tasks"); }

// Those that the player could buy, and of which there may be enough young in time. First those that take no diamonds.
// One has to take long: a prize each few minutes would be worth more than all else in the zoo. Then the ones that have
// a home there, then those that the task before didn't name, then those that were named least: each animal that is
// still to be bought counts like once more.
std::vector<const JsonObject*> SpeciesFor(Request& request, const Difficulty& difficulty, bool takesLong) {
    constexpr int64_t LongTime = 90;  // Minutes.
    const auto most = static_cast<double>(difficulty.Days * 24 * 60);
    const JsonList before = List(Task(request), "subTasks");
    std::vector<const JsonObject*> species;
    for (const Json& each : Table(request.World, "animals")) {
        const int64_t level = Whole(each.at("level"));
        const bool isInTime = TimeFor(each.as_object(), difficulty.YoungOfEach) < most;
        if (level > 0 && level <= Level(request) && isInTime) species.push_back(&each.as_object());
    }
    Shuffle(species);
    std::ranges::stable_sort(species, {}, [&](const JsonObject* each) {
        const int64_t missing = MissingForPair(request, *each);
        return std::tuple(missing * Whole(*each, "diamonds"), takesLong && Whole(*each, "breeding_duration") < LongTime,
                          !HasEnclosure(request, Whole(*each, "allowed_enclosure_types")),
                          std::ranges::find(before, each->at("id"),
                                            [](const Json& last) { return last.at("animal_id"); }) != before.end(),
                          Whole(Named(request), Text(*each, "name")) + missing, missing * Whole(*each, "coins"));
    });
    return species;
}

int64_t CardOfPrize(World& world, const std::string& name) {
    const JsonList& cards = Cards(world);
    const auto part = std::ranges::find_if(
        cards, [&](const Json& card) { return Text(card.at("type")) == "part" && Text(card.at("name")) == name; });
    return part == cards.end() ? 0 : Whole(part->at("id"));
}

// Each is worth more than what it costs to have the young: nobody breeds lions for two days for a small bush. There are
// few unique things, so the most precious of the rare ones stand beside them. First what the player lacks, and of these
// what the task before didn't have.
JsonList PrizesOf(Request& request, const std::string& rarity) {
    constexpr size_t Most = 4;
    constexpr int64_t LeastWorth = 500;
    constexpr int64_t AsGoodAsUnique = 15000;
    JsonList prizes;
    for (const Json& each : Cards(request.World)) {
        const JsonObject& part = each.as_object();
        if (Text(part, "type") != "part" || !Flag(part, "in_trade")) continue;
        const JsonObject& whole = *FindCard(request.World, Whole(part, "redeem_card_id"));
        const int64_t worth = Whole(whole, "normalized");
        const bool isAsGood = rarity == "unique" && Text(part, "rarity") == "rare" && worth >= AsGoodAsUnique;
        if (worth < LeastWorth || (Text(part, "rarity") != rarity && !isAsGood)) continue;
        if (Text(whole, "type") != "animal" || CanBeHoused(request, whole)) prizes.push_back(part.at("name"));
    }
    Shuffle(prizes);
    std::ranges::stable_sort(prizes, {}, [&, before = List(Task(request), "rewardCards")](const Json& prize) {
        const JsonObject& part = *FindCard(request.World, CardOfPrize(request.World, Text(prize)));
        const int64_t owned = CountOwned(request.World, request.Player(), Whole(part, "redeem_card_id"));
        return std::pair(owned, std::ranges::find(before, prize) != before.end());
    });
    prizes.resize(std::min(prizes.size(), Most));
    return prizes;
}

void Draw(Request& request, int64_t number) {
    const Difficulty& difficulty = DifficultyOf(number);
    JsonList subTasks;
    while (subTasks.size() < difficulty.Species) {
        const std::vector<const JsonObject*> choice = SpeciesFor(request, difficulty, subTasks.empty());
        const auto next = std::ranges::find_if(
            choice, [&](const JsonObject* each) { return !Find(subTasks, "animal_id", each->at("id")); });
        if (next == choice.end()) break;
        const JsonObject* species = *next;
        const std::string name = Text(*species, "name");
        Named(request)[name] = Whole(Named(request), name) + 1;
        subTasks.push_back(JsonObject{{"card_id", FindPrototype(request.World, Animals, name)->at("card_id")},
                                      {"animal_id", species->at("id")},
                                      {"game_object_type", name},
                                      {"amount", difficulty.YoungOfEach},
                                      {"before", YoungOf(request, name)}});
    }
    const int64_t counter = Whole(Task(request), "counter");
    JsonObject task{{"id", request.World.NewId()},
                    {"difficulty", number},
                    {"ends", request.World.Now() + difficulty.Days * SecondsOfDay},
                    {"subTasks", subTasks},
                    {"reward_xp", difficulty.Experience},
                    {"rewardCards", PrizesOf(request, difficulty.Rarity)},
                    {"counter", counter}};
    Task(request) = std::move(task);
}

// --- The current one

// Young that were due in time, of which the client hasn't asked yet: the player has been away. It will in a moment.
bool AwaitsYoung(Request& request, const JsonObject& task) {
    const int64_t last = std::min(request.World.Now(), Whole(task, "ends"));
    return std::ranges::any_of(Slots(request), [&](const Json& each) {
        const JsonObject& place = each.as_object();
        const auto isTheirs = [&](const Json& subTask) {
            return subTask.at("animal_id") == Member(place, "animal_id");
        };
        return Text(place, "type") == "breeding" && Flag(place, "active") && Whole(place, "ends") <= last &&
               std::ranges::any_of(task.at("subTasks").as_array(), isTheirs);
    });
}

// As clients read it. The time is over as soon as all young are there; later ones change nothing.
JsonObject BreedingTaskAnswer(Request& request) {
    JsonObject answer = Task(request);
    if (Flag(answer, "failed")) return answer;
    answer.emplace("id", 0);
    bool isDone = true;
    for (Json& each : List(answer, "subTasks")) {
        JsonObject& subTask = each.as_object();
        const int64_t young = YoungOf(request, Text(subTask, "game_object_type")) - Whole(subTask, "before");
        subTask["progress"] = std::min(young, Whole(subTask, "amount"));
        isDone = isDone && young >= Whole(subTask, "amount");
    }
    constexpr int64_t Moment = 5;
    const int64_t least = !isDone && AwaitsYoung(request, answer) ? Moment : 0;
    answer["success"] = isDone;
    answer["expire_delta_time"] = isDone ? 0 : std::max(least, Whole(answer, "ends") - request.World.Now());
    return answer;
}

bool IsOpen(const JsonObject& task) { return Whole(task, "id") != 0 && !Flag(task, "failed"); }

// Clients tell the player once that time was up.
JsonObject StartTask(Request& request, int64_t difficulty) {
    if (!IsOpen(Task(request))) Draw(request, difficulty);
    return BreedingTaskAnswer(request);
}

void Charge(Request& request, const std::string& buyOption) {
    try {
        Pay(request, buyOption);
    } catch (const Decline&) {
        throw ServerException("There are not enough diamonds for that.");
    }
}

JsonObject RestartTask(Request& request) {
    const JsonObject current = BreedingTaskAnswer(request);
    if (!IsOpen(current) || Flag(current, "success")) throw ServerException("There is no task to change.");
    Charge(request, "reset_breeding_task");
    Task(request)["counter"] = Whole(current, "counter") + 1;
    Draw(request, Whole(current, "difficulty"));
    return {{"balance", Balance(request)}, {"data", BreedingTaskAnswer(request)}};
}

// --- The end

// Who didn't make it in time gets a share for the young that are there.
int64_t ExperienceOfAttempt(const JsonObject& task) {
    int64_t young = 0, wanted = 0;
    for (const Json& subTask : task.at("subTasks").as_array()) {
        young += Whole(subTask.at("progress"));
        wanted += Whole(subTask.at("amount"));
    }
    return Whole(task, "reward_xp") * young / wanted;
}

JsonObject EndTask(Request& request) {
    JsonObject ended = BreedingTaskAnswer(request);
    if (!IsOpen(ended) || Whole(ended, "expire_delta_time") > 0) return ended;
    JsonObject& task = Task(request);
    if (!Flag(ended, "success")) {
        const int64_t experience = ExperienceOfAttempt(ended);
        GrantExperience(request, experience);
        task = ended;
        task["reward_xp"] = experience;
        task["failed"] = true;
    } else if (!task.contains("success_card_id")) {
        const JsonList& prizes = task.at("rewardCards").as_array();
        task["success_card_id"] = CardOfPrize(request.World, Text(prizes.at(RandomBelow(prizes.size()))));
    }
    return BreedingTaskAnswer(request);
}

JsonObject ChangeReward(Request& request, int64_t card) {
    JsonObject& task = Task(request);
    const JsonList names = List(task, "rewardCards");
    const bool isPrize = std::ranges::any_of(
        names, [&](const Json& name) { return card > 0 && CardOfPrize(request.World, Text(name)) == card; });
    if (!isPrize || !task.contains("success_card_id")) throw ServerException("That isn't one of the prizes.");
    if (Whole(task, "success_card_id") != card) {
        Charge(request, DifficultyOf(Whole(task, "difficulty")).ChangeReward);
        Task(request)["success_card_id"] = card;
    }
    return {{"balance", Balance(request)}};
}

JsonObject TakeReward(Request& request) {
    const JsonObject task = Task(request);
    const int64_t card = Whole(task, "success_card_id");
    if (card == 0) return BreedingTaskAnswer(request);
    AddCards(request, card, Whole(*FindCard(request.World, card), "parts"));
    GrantExperience(request, Whole(task, "reward_xp"));
    Task(request) = {{"subTasks", task.at("subTasks")}, {"rewardCards", task.at("rewardCards")}};  // The next differs.
    return {{"id", 0}, {"receivedRewardCardId", card}};
}

const Answers knownBreedingTasks([](Calls& calls) {
    calls.Add("Breeding", "getBreedingTask", BreedingTaskAnswer);
    calls.Add("Breeding", "startBreedingTask", StartTask);
    calls.Add("Breeding", "restartBreedingTask", RestartTask);
    calls.Add("Breeding", "assumeBreedingTaskFinished", EndTask);
    calls.Add("Breeding", "finishBreedingTask", TakeReward);
    calls.Add("Breeding", "changeBreedingTaskReward", ChangeReward);
});

}  // namespace

}  // namespace DevServer
