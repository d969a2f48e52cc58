/*
 * Checks that what a player earns arrives exactly once, on the server and on the client, when the
 * call that claims it goes wrong. The test runs once for each of five calls and puts each through
 * seven troubles: the player is reset, the expected belongings are worked out, a fault is laid on
 * the call, the deed is done and the game is played on until both sides agree. Belongings is the
 * common measure, read once from the server's JSON and once from the client's services.
 */
#include <gtest/gtest.h>

#include <map>
#include <set>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "backend/Statistics.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "devserver/World.h"
#include "progress/achievements/AchievementManager.h"
#include "progress/achievements/AchievementRecords.h"
#include "progress/collections/TaskCollectionsManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;
using DevServer::JsonList;
using DevServer::JsonObject;

// What the player has got. The back end and the client have to agree about it.
struct Belongings {
    int64_t Coins = 0;
    int64_t Experience = 0;
    std::map<int64_t, int64_t> Cards;                    // Counts, by id.
    std::set<int64_t> Achievements, Tasks, Collections;  // That are finished.

    // Maps compare entry by entry, so a card listed with a count of 0 would differ from one that
    // isn't listed. That is why both readers leave out empty counts.
    bool operator==(const Belongings&) const = default;
};

Belongings KnownToBackEnd(Game& game) {
    Belongings all;
    const JsonObject player = ReadPlayer(game.Server);
    all.Coins = DevServer::Whole(player.at("balance").at("balance"));
    all.Experience = DevServer::Whole(player.at("level").at("xp"));
    for (const auto& card : player.at("cards").at("library").as_array()) {
        const int64_t count = DevServer::Whole(card.at("count"));
        if (count > 0) all.Cards[DevServer::Whole(card.at("id"))] = count;
    }
    // An achievement counts as finished as soon as its key is there, whereas a collection needs
    // the field "finished" as well.
    for (const auto& each : player.at("achievements").as_object()) all.Achievements.insert(std::stoi(each.key()));
    for (const auto& each : player.at("task_collections").as_object()) {
        const JsonObject& held = each.value().as_object();
        if (held.contains("finished")) all.Collections.insert(std::stoi(each.key()));
        // This has to come after the look at "finished": a collection can be recorded without a
        // list of tasks, and it then adds none.
        if (!held.contains("fulfilled")) continue;
        for (const auto& task : held.at("fulfilled").as_array()) all.Tasks.insert(DevServer::Whole(task));
    }
    return all;
}

Belongings KnownToClient(Game& game) {
    Belongings all{.Coins = game.Service<IBalanceProvider>().GetBalance().Default,
                   .Experience = game.Service<IUserManager>().Level().Xp};
    for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
        // A negative count is kept here but dropped by KnownToBackEnd, so a client that has taken
        // away too much can never agree.
        if (card->Count() != 0 && card->Type != CardType::Part) all.Cards[card->Id] = card->Count();
    }
    for (const auto& each : game.Service<IAchievementManager>().GetUserAchievements()) {
        if (each->IsFinished()) all.Achievements.insert(each->Id);
    }
    for (const TaskCollectionPointer& collection : game.Service<ITaskCollectionsManager>().Collections()) {
        if (collection->Finished) all.Collections.insert(collection->TaskCollectionId);
        for (const auto& entry : collection->Entries) {
            for (const auto& task : entry->Tasks) {
                if (task->Fulfilled) all.Tasks.insert(task->Id);
            }
        }
    }
    return all;
}

// The parameter is the name of the call to disturb. Each parameter gets a new fixture, but the
// seven troubles of one run share it and depend on BeginAnew between them.
class RewardFaultsTest : public testing::TestWithParam<const char*> {
protected:
    // A little experience is missing to the next level, and a sheep in freedom to the first collection.
    RewardFaultsTest() {
        game.Start();
        ChangePlayer(game.Server, [&](JsonObject& player) {
            // Releasing the sheep brings 2 and leaves 97, which is no new level. Feeding brings 15
            // and accelerating 50, and 110 and 145 both reach it, so only those two deeds add the
            // prize of a level.
            DevServer::Object(player, "level")["xp"] = 95;
            DevServer::Object(DevServer::Object(player, "task_collections"), "3")["fulfilled"] =
                JsonList{30101, 30201, 30301, 30401, 30402};
            // Copied after both changes, so that BeginAnew comes back to this state and not to
            // that of a fresh player.
            beginning = player;
        });
    }
    void BeginAnew() {
        // Faults go first, or one left from the last round could strike the restart. The restart
        // comes last, because the client has to load the player that was put back.
        game.Server.ClearFaults();
        ChangePlayer(game.Server, [&](JsonObject& player) { player = beginning; });
        game.Restart();
    }
    void Count(const char* statistic, int value) {
        // The server gets the number before the client does, so that a claim set off by SetStat
        // already finds it there.
        ChangePlayer(game.Server,
                     [&](JsonObject& player) { DevServer::Object(player, "statistics")[statistic] = value; });
        game.Service<IStatistics>().SetStat(statistic, static_cast<float>(value));
    }

    // Reads whatever pops up meanwhile.
    void PlayUntil(const std::string& what, const std::function<bool()>& condition) {
        game.Until(what, [&] {
            // While something covers the screen the condition isn't even asked; the popup is read
            // first and the next round asks again.
            if (!game.Shows("PopupOverlay")) return condition();
            // Looked up before the tap, which closes the window. After an error the game has to be
            // started again, or the waiting would go on without one.
            const bool hasEnded = game.Shows("ErrorNotification");
            game.TapText("OK");
            game.Wait(1);
            if (hasEnded) game.Start();
            return false;
        });
    }
    bool Agree() { return KnownToClient(game) == KnownToBackEnd(game); }

    Game game;
    JsonObject beginning;
};

// Each name must also be a key of the deeds in the test below, because the lookup with at() throws
// otherwise.
INSTANTIATE_TEST_SUITE_P(, RewardFaultsTest,
                         testing::Values("Tasks.evaluateUserTask", "Achievements.evaluateUserAchievement",
                                         "taskCollection.assumeTaskFinish", "taskCollection.assumeFinish",
                                         "user.setNotificationFetched"));

TEST_P(RewardFaultsTest, WhatIsEarnedComesOnceWhateverTheBackEndAnswers) {
    constexpr int Sheep = 111, Fox = 114, Flowers = 540;
    const auto gainLevel = [](Belongings& all) {
        all.Coins += 100;
        all.Cards[Flowers] += 3;
    };
    const auto feed = [&] { Count(StatisticTypes::AnimalsFed, 5); };
    const auto fed = [&](Belongings& all) {
        all.Experience += 15;
        gainLevel(all);
    };
    const auto accelerate = [&] { Count(StatisticTypes::AcceleratedBuildings, 5); };
    const auto accelerated = [&](Belongings& all) {
        all.Experience += 50;
        all.Coins += 100;
        all.Achievements.insert(81);
        gainLevel(all);
    };
    const auto release = [&] { game.Service<CardService>().releaseCard(Sheep, 1); };
    // The beginning needs two sheep at least: with one, an entry of 0 would stay in the map and
    // equal neither reader's result.
    const auto released = [](Belongings& all) {
        all.Experience += 2;
        --all.Cards[Sheep];
        ++all.Cards[Fox];
        all.Tasks.insert(30302);
        all.Collections.insert(3);
    };
    struct Deed {
        std::function<void()> Do;
        std::function<void(Belongings&)> Earn;
    };
    // Three calls share one deed, because a single release finishes the task, then the collection,
    // and then fetches the notification with the prize.
    const std::map<std::string, Deed> deeds{
        {"Tasks.evaluateUserTask", {feed, fed}},
        {"Achievements.evaluateUserAchievement", {accelerate, accelerated}},
        {"taskCollection.assumeTaskFinish", {release, released}},
        {"taskCollection.assumeFinish", {release, released}},
        {"user.setNotificationFetched", {release, released}},  // It brings the prize.
    };
    struct Trouble {
        DevServer::Fault Fault;
        std::function<void()> Meanwhile = [] {};
    };
    constexpr int Always = -1;
    const Trouble troubles[] = {
        {{.Kind = FaultKind::Exception}},
        {{.Kind = FaultKind::Refuse}},
        {{.Kind = FaultKind::Delay, .Seconds = 0.4}, [&] { game.Restart(); }},
        {{.Kind = FaultKind::Delay, .Seconds = 0.4},
         [&] {
             game.Service<IUserLevelProvider>().RefreshLevel();
             game.Service<ICardManager>().RefreshCards();
         }},
        {{.Kind = FaultKind::Lose, .Times = Always}},
        {{.Kind = FaultKind::Twice}},
        {{.Kind = FaultKind::Change, .Message = "[]"}},
    };
    const std::string call = GetParam();
    const Deed& deed = deeds.at(call);
    for (const Trouble& trouble : troubles) {
        DevServer::Fault fault = trouble.Fault;
        const std::string name = call + " " + Engine::EnumName(fault.Kind);
        BeginAnew();
        // Read after the reset and before the deed, so that Earn only has to add what the deed
        // brings.
        Belongings earned = KnownToBackEnd(game);
        deed.Earn(earned);
        fault.Call = call;
        game.Server.AddFault(fault);
        const auto calls = [&] { return std::ranges::count(game.Server.Received(), call); };
        // The server may still list this call from earlier rounds, so the wait is for a higher
        // number and not for the name.
        const auto before = calls();
        deed.Do();
        PlayUntil(name, [&] { return calls() > before; });
        // The call has reached the server by now, but a delayed answer is still 0.4 seconds away,
        // so the restart or the refresh falls between the two. The second of waiting after it
        // outlasts that delay.
        trouble.Meanwhile();
        game.Wait(1);
        // Only agreement is asked for here: after a refusal both sides may rightly agree that
        // nothing was earned.
        PlayUntil("agreement after " + name, [&] { return Agree(); });
        // Cleared before the prize is waited for, so that a fault outlasting its first call can't
        // keep it back.
        game.Server.ClearFaults();
        const bool isTriedAgain = call == "user.setNotificationFetched";
        if (!isTriedAgain && KnownToBackEnd(game) != earned) game.Restart();  // What was refused is asked for again.
        PlayUntil("what is earned after " + name, [&] { return Agree() && KnownToBackEnd(game) == earned; });
        // Time for a second prize to turn up, if a repeated call or answer has caused one.
        game.Wait(5);
        // An answer that came again may have shown too much until the client has looked.
        PlayUntil("agreement at last after " + name, [&] { return Agree(); });
        // Both sides have just agreed, so comparing the client with what was earned settles it for
        // the server, too.
        EXPECT_TRUE(KnownToClient(game) == earned) << name << " brought something twice";
        game.Errors.clear();
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
