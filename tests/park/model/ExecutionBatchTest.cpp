/*
 * Follows a player's action from the batch that collects it to the back end and back to whoever
 * asked for it. The first tests hand an ExecutionBatch a sender that merely records the JSON,
 * which shows when a call goes out and what it holds. The OwnPark fixture runs the real services
 * against a development server and itself serves as instance manager, balance provider and
 * placement mode. The last tests run the whole game to check timing, restart and shutdown.
 * Throughout, a batch with a call under way holds back what is added until Reset reports that the
 * answer is dealt with.
 */
#include <gmock/gmock.h>

#include <algorithm>
#include <chrono>
#include <thread>

#include "backend/Balance.h"
#include "backend/ILevel.h"
#include "backend/IUserManager.h"
#include "cards/CardMessages.h"
#include "cards/ICardManager.h"
#include "core/GamePausedMessage.h"
#include "devserver/World.h"
#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "park/model/EffectMessages.h"
#include "park/model/EntityManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/ParkService.h"
#include "park/model/SpatialModule.h"
#include "park/objects/KindFactories.h"
#include "park/objects/TamberlyFactoryManager.h"
#include "tests/Folders.h"
#include "tests/Game.h"
#include "tests/backend/BackendRun.h"

namespace Verantis::Pavilo {
namespace {

using Engine::Json;
using testing::ElementsAre;

// --- What is sent, and when

TEST(ExecutionBatchTest, SendsOneCallAtATime) {
    std::vector<std::string> sent;
    // The batch sends by itself once it holds two entries, so "a" alone stays and "b" sets off the
    // call.
    ExecutionBatch batch(2, "lazy", [&](ExecutionBatch&, const auto& entries) {
        sent.push_back(Json::List(ActionsOf(entries)).Compact());
    });
    batch.Add(nullptr, {"a"});
    EXPECT_THAT(sent, ElementsAre());
    batch.Add(nullptr, {"b"});
    // The call with a and b is still open, so neither this entry nor the explicit Execute may
    // start another.
    batch.Add(nullptr, {"c"});
    batch.Execute();
    EXPECT_THAT(sent, ElementsAre(R"([{"action":"a"},{"action":"b"}])")) << "the answer is not there yet";

    batch.Pause();
    batch.Add(nullptr, {"d"});
    // The answer is in, and c and d would fill a batch, but the pause holds them until Resume.
    batch.Reset();
    EXPECT_EQ(sent.size(), 1);
    batch.Resume();
    EXPECT_EQ(sent.back(), R"([{"action":"c"},{"action":"d"}])");

    batch.Add(nullptr, {"e"});
    // No Reset has come for the call with c and d. Flush sends all the same, because afterwards
    // there may be no chance to.
    batch.Flush();
    EXPECT_EQ(sent.back(), R"([{"action":"e"}])") << "the player leaves";
}

TEST(ExecutionBatchTest, SendsTheSameDoneToManyAsOneAction) {
    std::string sent;
    ExecutionBatch batch(
        30, "lazy", [&](ExecutionBatch&, const auto& entries) { sent = Json::List(ActionsOf(entries)).Compact(); });
    batch.Add(nullptr, {"other"});
    // Entries with the same action name are merged into one action with a list of instances. Extra
    // fields stand beside the id of their own instance, as with "type" for 8.
    batch.AddToMany(nullptr, "water", 7);
    batch.AddToMany(nullptr, "water", 8, Json::Object({{"type", "dna"}}));
    batch.Execute();
    EXPECT_EQ(sent, R"([{"action":"other"},{"action":"water","instances":[{"id":7},{"type":"dna","id":8}]}])");
}

TEST(ExecutionBatchTest, TellsTheIdThatTheAnswerBeforeHasBrought) {
    std::string sent;
    ExecutionBatch batch(
        1, "main", [&](ExecutionBatch&, const auto& entries) { sent = Json::List(ActionsOf(entries)).Compact(); });
    const auto trough = std::make_shared<VOParkObject>();
    batch.Add(nullptr, {.Name = "create", .Subject = trough});
    // With a batch size of 1, "create" went out at once, without an id because the record had
    // none. "remove" waits for that answer, and its id is read from the subject when it is sent.
    // An id copied on Add would be missing here.
    batch.Add(nullptr, {.Name = "remove", .Subject = trough});
    EXPECT_EQ(sent, R"([{"action":"create"}])");
    trough->Id = 7;
    batch.Reset();
    EXPECT_EQ(sent, R"([{"action":"remove","id":7}])");
}

// --- What becomes of it

// A player's own park, without its view. The back end has room for a tree at (98, 51).
class OwnPark : public testing::Test,
                public Engine::Object,
                public IInstanceManager,
                public IBalanceProvider,
                public IPlacementInputMode {
protected:
    // Puts itself into the service container before logging in, so that services looked up from
    // then on find this park and this balance. Login, definitions and prototypes follow one
    // another, with a wait for each answer.
    OwnPark() {
        auto& container = dynamic_cast<Core::ServiceManager&>(*Core::ServiceLocator::Instance());
        container.RegisterInstance<IInstanceManager>(this);
        container.RegisterInstance<IBalanceProvider>(this);
        own.EntityManager = std::make_unique<EntityManager>(&run.Get<Core::IMessageBus>());
        own.IsOwn = true;
        run.Get<Core::IUserManager>().Login("", "English");
        run.Until([&] { return run.LoggedIn; });
        LoadContent();
    }
    // Lets the entities go while the fixture is still whole. Left to the destruction of the
    // members, they would go after balance, placement and noCells, which are declared later than
    // own and so destroyed earlier.
    ~OwnPark() override { own.EntityManager = nullptr; }

    // Loads the definitions from the manifest first, then the prototypes, because a template whose
    // definition is unknown yields no entity. The answer writes to a local through a reference, so
    // the method must not return before the wait is over.
    void LoadContent() {
        const auto manifest = Engine::Xml::Parse(Engine::ReadFile(ContentFolder("cdn/manifest.xml")).value());
        auto& factories = run.Get<IInitializableFactoryManager>();
        for (const Engine::Xml& section : manifest.Children("gameobjects")) factories.Load(section);
        bool known = false;
        run.Get<ParkService>().getGamePrototypes.Call(
            this,
            [&](const Engine::Json& answer) {
                factories.HandlePrototypes(answer.As<GetGamePrototypesResponse>());
                known = true;
            },
            {});
        run.Until([&] { return known; });
    }

    void LoadCards() {
        bool known = false;
        // Subscribes before Initialize, or the message could pass unheard and the wait would not
        // end.
        run.Get<IMessageBus>().Subscribe<UserCardsReceivedMessage>(this, [&](const auto&) { known = true; });
        dynamic_cast<IInitializable&>(run.Get<ICardManager>()).Initialize();
        run.Until([&] { return known; });
    }

    // Waits until the back end has answered.
    std::string Placed(const std::function<void()>& commit) {
        // Cleared before the commit, not after it: an outcome from the last call would end the
        // wait at once, and one that arrives during commit would be lost.
        placement.clear();
        commit();
        run.Until([&] { return !placement.empty(); });
        return placement;
    }
    // Counts calls, not actions: three actions sent in one batch count as 1.
    int CallsSent() const { return static_cast<int>(std::ranges::count(server.Received(), "park.executeBatch")); }

    Instance& Own() override { return own; }
    Instance* Friend() override { return nullptr; }
    Instance& Current() override { return own; }
    bool Switching() const override { return false; }
    const Balance& GetBalance() const override { return balance; }
    Balance ShownBalance() override { return balance; }
    void AddUnbooked(int64_t /*coins*/, const Core::UnbookedGains::Action& /*action*/) override {}
    void SetBalance(const Balance& value) override { balance = value; }
    // Adds only the Default part of a change, which is the part the tests look at.
    void UpdateBalance(const BalanceChange& change) override { balance.Default += change.Default; }
    void RefreshBalance() override {}
    void ShowShortage(Currency /*currency*/, int64_t /*price*/, const std::string& /*alsoNeeded*/) override {}
    // AddUnbooked keeps nothing here, so there is no booking to wait for and the spending runs at
    // once.
    void WhenBooked(std::function<void()> spend) override { spend(); }
    const CellSet& OccupiedCells() const override { return noCells; }
    void Flip() override {}
    // This and ServerCanceled are what end the wait in Placed.
    void ServerConfirmed() override { placement = "confirmed"; }
    void ServerCanceled() override { placement = "refused"; }

    // The order of the members matters: run is built on server, and the constructor needs run to
    // make the entity manager in own.
    DevServer::Server server{{}};
    BackendRun run{server};
    Instance own;
    Balance balance;
    std::string placement;
    CellSet noCells;
};

TEST_F(OwnPark, KeepsWhatTheBackEndAcceptsAndUndoesWhatItRefuses) {
    auto& factories = run.Get<IFactoryManager>();
    const int treeCard = factories.GetFactory<DecorationFactory>()->GetTemplateByType("tree_oak")->CardId;
    LoadCards();
    // Taken before the purchase, since a confirmed creation has to use up exactly one card.
    const int cards = run.Get<ICardManager>().GetCard(treeCard)->Count();
    const GameEntityPointer tree = factories.CreateNewEntityFromCard(treeCard, CardType::Decoration);
    auto& provider = *tree->GetModule<KindDataProvider<VODecorationTemplate, VODecoration>>();
    // The new entity stands in the park before the back end has heard of it.
    EXPECT_THAT(own.EntityManager->GetEntitiesOfType(GameEntityType::Decorations), ElementsAre(tree));

    CardPointer built;
    run.Get<IMessageBus>().Subscribe<GameEntityBuiltMessage>(this, [&](const auto& message) { built = message.Card; });
    tree->Spatial->MoveTo(Cell{98, 51});
    EXPECT_EQ(Placed([&] { provider.CommitEntityCreation(this); }), "confirmed");
    EXPECT_EQ(built, run.Get<ICardManager>().GetCard(treeCard));
    EXPECT_TRUE(provider.IsServerKnown());
    EXPECT_EQ(run.Get<ICardManager>().GetCard(treeCard)->Count(), cards - 1);
    const int64_t experience = run.Get<Core::IUserLevelProvider>().Level().Xp;
    EXPECT_GT(experience, 0);

    int moves = 0;
    run.Get<Core::IMessageBus>().Subscribe<GameEntityMovedMessage>(this, [&](const auto&) { ++moves; });
    tree->Spatial->MoveTo(Cell{97, 51});
    EXPECT_EQ(Placed([&] { provider.CommitUpdate(this); }), "confirmed");
    EXPECT_EQ(moves, 1);
    EXPECT_EQ(CallsSent(), 2);

    // Far outside the park, so the back end refuses. Both the entity and its record must return to
    // 97, the last place that was confirmed, and not to 98, where the tree was first built. No
    // move is announced, so the count stays at 1.
    tree->Spatial->MoveTo(Cell{5000, 52});
    EXPECT_EQ(Placed([&] { provider.CommitUpdate(this); }), "refused");
    EXPECT_EQ(tree->Spatial->Anchor(), (Cell{97, 51}));
    EXPECT_EQ(provider.Data().CellX, 97);
    EXPECT_EQ(moves, 1);
}

// Writes down the results it is given. It throws after noting "collectPark", to show that a
// failing target neither stops the results that follow nor costs the player the earnings.
struct BatchListener : Engine::Object, IExecutionBatchTarget {
    GameEntityPointer GetEntity() override { return std::make_shared<GameEntity>(); }
    void ActionDone(const ExecutionBatchResult& result) override {
        Heard += "done " + result.Action + " ";
        if (result.Action == "collectPark") throw std::runtime_error("what it earned counts all the same");
    }
    void ActionFailed(const ExecutionBatchResult& result) override { Heard += "refused " + result.Action + " "; }
    std::string Heard;
};

TEST_F(OwnPark, EveryoneHearsTheirOwnResult) {
    GetCompleteParkOfUserResponse park;
    run.Get<ParkService>().getCompleteParkOfUser.Call(
        this, [&](const GetCompleteParkOfUserResponse& answer) { park = answer; }, {},
        run.Get<Core::IUserManager>().User()->Id);
    run.Until([&] { return !park.Decorations.empty(); });
    const auto plant = park.Decorations.front();
    // Changed on the client's record only, so that the 100 further down must come from the handled
    // result.
    plant->CurrentWater = 5;
    own.EntityManager->AddEntity(run.Get<IFactoryManager>().CreateEntity(plant));
    // Gives the park on the server 40 coins, which "collectPark" will bring in.
    server.Visit([&](DevServer::World& world) {
        DevServer::Object(DevServer::Object(world.GetPlayer(park.Park.UserId).Change(), "park"), "park")["money"] = 40;
    });

    BatchListener first, second, third;
    ExecutionBatch& batch = run.Get<ExecutionBatchManager>().LazyBatch;
    batch.Add(&first, {"nonsense"});
    batch.Add(&second, {"collectPark"});
    batch.AddToMany(&third, "handleDecorations", plant->Id);
    // The third target is the last in the batch, so once it has heard, the other two have had
    // their turn.
    run.Until([&] { return !third.Heard.empty(); });

    EXPECT_EQ(first.Heard + second.Heard + third.Heard, "refused nonsense done collectPark done handleDecorations ");
    // The 40 coins are booked although the target of "collectPark" threw.
    EXPECT_EQ(balance.Default, 40);
    EXPECT_EQ(plant->CurrentWater, 100);
    // A refused action among them doesn't split the batch: the three went out in one call.
    EXPECT_EQ(CallsSent(), 1);
}

TEST_F(OwnPark, AnAnswerThatLacksTheResultRefuses) {
    auto& batch = run.Get<ExecutionBatchManager>().ImmediateBatch;
    for (const char* id : {"main", "unknown"}) {
        // Sets an answer without results, once under the id of this batch and once under an
        // unknown one. Both must refuse the action, tell target and placement, and add one
        // termination.
        run.Get<ParkService>().executeBatch.SetResult({{}, id});
        BatchListener target;
        EXPECT_EQ(Placed([&] { batch.Add(&target, {.Name = "a", .Placement = this}); }), "refused");
        EXPECT_EQ(target.Heard, "refused a ");
    }
    EXPECT_EQ(run.Terminations.size(), 2) << "Nobody knows what became of the actions.";

    run.Get<Core::IMessageBus>().Publish(Core::AllInitializedMessage(&run));
    // Here the call itself is refused instead of answered without results. The outcome is the
    // same, and the terminations go from 2 to 3.
    server.AddFault({.Kind = DevServer::FaultKind::Refuse, .Call = "park.executeBatch"});
    EXPECT_EQ(Placed([&] { batch.Add(nullptr, {.Name = "a", .Placement = this}); }), "refused");
    EXPECT_EQ(run.Terminations.size(), 3);
}

TEST_F(OwnPark, SendsSmallThingsBeforeThePlayerLeaves) {
    auto& batches = run.Get<ExecutionBatchManager>();
    batches.Initialize();
    BatchListener target;
    run.Get<ParkService>().executeBatch.SetResult({{}, "lazy"});
    batches.LazyBatch.Add(&target, {"a"});
    EXPECT_EQ(target.Heard, "");
    // A single small action would go on waiting. The pause sends it, and the prepared answer,
    // which has no results, refuses it at once.
    run.Get<Core::IMessageBus>().Publish(Core::GamePausedMessage(this));
    EXPECT_EQ(target.Heard, "refused a ");

    run.Get<ParkService>().executeBatch.SetResult({{}, "main"});
    batches.LazyBatch.Add(&target, {"b"});
    // An entry in the immediate batch makes the lazy one go first, so b is dealt with before c.
    batches.ImmediateBatch.Add(&target, {"c"});
    EXPECT_EQ(target.Heard, "refused a refused b refused c ") << "b may be about what c removes";
}

TEST(ExecutionBatchManagerTest, SendsSmallThingsInAPauseButNotTooOften) {
    Game game;
    game.Start();
    const auto calls = [&] { return std::ranges::count(game.Server.Received(), "park.executeBatch"); };
    // Passes on what Add returns, because the effect message below has to name the action it
    // belongs to.
    const auto act = [&] { return game.Service<ExecutionBatchManager>().LazyBatch.Add(nullptr, {"collectPark"}); };
    act();
    game.Until("the first call", [&] { return calls() == 1; });
    act();
    // Nothing is under way any more, yet two seconds are too short a gap for a second lazy call.
    game.Wait(2);
    EXPECT_EQ(calls(), 1);
    game.Until("the next call", [&] { return calls() == 2; });

    ShowEffectMessage stars(&game.Service<ExecutionBatchManager>(), EffectType::XpGainEffect);
    stars.Amount = 1000;
    // Ties the points to an action that hasn't been sent. They are enough for a new level, so the
    // batch goes out within a tenth of a second instead of waiting for its turn.
    stars.Action = act();
    game.Service<Core::IMessageBus>().Publish(stars);
    game.Wait(0.1);
    EXPECT_EQ(calls(), 3) << "a new level is due";

    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 3});
    act();
    game.Until("a call that takes long", [&] { return calls() == 4; });
    // Added while the delayed call is open. It has to wait for that answer, about 3 seconds, but
    // then no further gap is kept: 3.2 seconds are enough.
    act();
    game.Wait(3.2);
    EXPECT_EQ(calls(), 5) << "as soon as it is answered";
}

TEST(ExecutionBatchManagerTest, SendsSmallThingsBeforeARestart) {
    Game game;
    game.Start();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = "park.executeBatch"});
    game.Service<ExecutionBatchManager>().LazyBatch.Add(nullptr, {"collectPark"});
    // The action belongs to the player who is leaving. Five seconds into the next session the
    // count must still be 1, so the dropped call is not repeated there.
    game.StartAsSomebodyElse();
    game.Wait(5);
    EXPECT_THAT(game.Server.Received(), testing::Contains("park.executeBatch").Times(1)) << "not for the next player";
}

TEST(ExecutionBatchManagerTest, SendsWhatWaitsForAnAnswerBeforeTheProgramEnds) {
    Game game;
    game.Start();
    // The first action goes out at once and the second waits for its answer, so one is still
    // unsent when the program quits.
    for (int times = 0; times < 2; ++times) {
        game.Service<ExecutionBatchManager>().ImmediateBatch.Add(nullptr, {"collectPark"});
    }
    Engine::Application::Current().Quit();
    Engine::Application::Current().Run(1, 1);
    const auto arrived = [&] { return std::ranges::count(game.Server.Received(), "park.executeBatch") == 2; };
    // The application has finished running, so nothing steps the game any more. The test polls in
    // real time instead, 1000 times 10 milliseconds, or about 10 seconds at most.
    for (int tries = 0; tries < 1000 && !arrived(); ++tries) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(arrived());
}

}  // namespace
}  // namespace Verantis::Pavilo
