/*
 * Checks how agents walk, work and visit on a real entity manager and path network, with time
 * advanced by hand. The fixture publishes its services, builds the park and the paths on one
 * message bus and lays a strip of path. Tests add agents with chosen behaviours, register work at
 * cells in the job registry and call Wait, which advances the agents in small steps. The agents
 * stand still between such calls, so expectations see a settled state.
 */
#include "park/life/Agent.h"

#include <gmock/gmock.h>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/life/Influence.h"
#include "park/life/JobProviderRegistry.h"
#include "park/life/Visitor.h"
#include "park/model/EntityManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {
namespace {

// Work that is there until somebody has done it.
class Work : public Engine::Object, public IJobProvider {
public:
    explicit Work(JobType type) : type(type) {}
    bool HasJob(JobType kind) const override { return Left > 0 && kind == type; }
    // Lowers the count without asking whether work is left. Doing the job twice therefore shows as
    // -1, which a test for 0 catches.
    void DoJob(JobType) override { --Left; }
    Cell GetJobDirection(Cell) const override { return {0, -1}; }
    int Left = 1;

private:
    const JobType type;
};

// Reports the template name of enclosures and nothing more, which is enough to make an entity
// count as one in these tests.
class Enclosure : public Engine::Object, public ITemplateNameProviderModule {
public:
    std::string_view TemplateName() const override { return GameEntityType::Enclosures.TypeString; }
};

// A straight path of ten tiles, and who walks on it.
class AgentTest : public testing::Test {
protected:
    AgentTest() {
        // The bus is fetched from the published services, so the park, the paths and the tests
        // talk over the same one.
        services.RegisterSingleton<Core::IMessageBus, Core::MessageBus>();
        services.RegisterOffered({});
        Core::ServiceLocator::Publish(&services);
        bus = services.GetService<Core::IMessageBus>();
        park = std::make_unique<EntityManager>(bus);
        paths = std::make_unique<PathNetwork>(bus, *park);
        path = AddPath({0, 0});
    }
    ~AgentTest() override {
        // Taken down against the order of construction. The list of agents holds bare pointers
        // into the park's entities and is emptied before they go, the paths were built on the park
        // and go before it, and the locator lets go of the services while they still exist.
        agents.clear();
        paths.reset();
        park.reset();
        Core::ServiceLocator::Publish(nullptr);
    }

    // One entity carries the whole strip, so removing it takes all its cells away at once. With
    // corner {0, 0} and length 20 it covers X 0 to 19 and Y 0 to 1.
    GameEntityPointer AddPath(Cell corner, int length = 20) {
        const GameEntityPointer added = GameEntityFactory::Create("path", RenderLayer::Ground);
        added->Spatial->Reset(static_cast<float>(corner.X), static_cast<float>(corner.Y), CellSet(0, 0, length, 2));
        // The module is added before the entity joins the park, so whoever hears of the arrival
        // already finds a path.
        added->AddModule<PathModule>();
        park->AddEntity(added);
        return added;
    }
    AgentModule& Add(Cell cell, std::vector<std::shared_ptr<IAgentBehaviour>> behaviours) {
        const GameEntityPointer entity = GameEntityFactory::Create("somebody", RenderLayer::Agent);
        auto& agent = entity->AddModule<AgentModule>(std::move(behaviours));
        EnterPark(*park, entity, cell);
        agents.push_back(&agent);
        return agent;
    }
    // The worker asks for hasCaughtUp through the fixture whenever it needs the answer, so a test
    // can change it while the agent is running.
    AgentModule& AddDustman(Cell cell) {
        return Add(cell,
                   {std::make_shared<ParkWorkerBehaviour>(JobType::TrashCollecting, [this] { return hasCaughtUp; }),
                    std::make_shared<MoveToJobBehaviour>(*paths, JobType::TrashCollecting),
                    std::make_shared<StrollBehaviour>(*paths)});
    }
    // Agents take turns in steps of a tenth of a second, so none gets ahead by more than one step.
    // Adding up floats is inexact and the wait can be off by a step, so expectations should leave
    // some slack.
    void Wait(float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.1F) {
            for (AgentModule* agent : agents) agent->Advance(0.1F);
        }
    }

    Core::ServiceManager services;
    Core::IMessageBus* bus = nullptr;
    std::unique_ptr<EntityManager> park;
    std::unique_ptr<PathNetwork> paths;
    // Not owning. An agent whose entity leaves the park has to leave this list too before the next
    // Wait.
    std::vector<AgentModule*> agents;
    GameEntityPointer path;
    bool hasCaughtUp = true;
};

TEST_F(AgentTest, TurnsToWhereItGoes) {
    // Flipped tells only the axis: both ways along X flip the picture and both ways along Y do
    // not. The sense is told by Direction, where a step up in Y counts as negative z.
    const struct {
        Cell Way;
        bool Flipped;
    } cases[]{{{1, 0}, true}, {{-1, 0}, true}, {{0, 1}, false}, {{0, -1}, false}};
    for (const auto& [way, flipped] : cases) {
        AgentModule& agent = Add({5, 5}, {});
        agent.AddBehaviourJob(std::make_shared<MoveToJob>(Cell{5, 5} + way));
        agent.Advance(100);  // However long a frame takes, nobody walks too far.
        EXPECT_EQ(agent.Owner->Spatial->Anchor(), (Cell{5, 5} + way));
        EXPECT_EQ(agent.Owner->Spatial->Flipped(), flipped) << way.ToString();
        EXPECT_EQ(agent.Direction().x, way.X);
        EXPECT_EQ(agent.Direction().z, -way.Y);
    }
}

TEST_F(AgentTest, StrollsToTheEndOfThePathBeforeItTurnsBack) {
    AgentModule& agent = Add({2, 1}, {std::make_shared<StrollBehaviour>(*paths)});
    // From X 2 to the last column at X 19 are 17 cells. At 1.3 cells a second that takes about
    // 13.1 seconds, and one more is added. The bound of 18 lets the agent have taken a step back
    // already.
    Wait(17 / 1.3F + 1);
    EXPECT_GE(agent.Owner->Spatial->Anchor().X, 18);
}

TEST_F(AgentTest, StaffGoesToItsWorkAndDoesItOnce) {
    Work litter(JobType::TrashCollecting);
    Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(&litter, {14, 0});
    // Both set out for the same litter, 12 columns away. Ten seconds are too few to get there and
    // finish, so Left is still 1 at the first check.
    AddDustman({2, 0});
    AddDustman({2, 1});
    Wait(10);
    EXPECT_EQ(litter.Left, 1);
    Wait(30);
    EXPECT_EQ(litter.Left, 0) << "The second one comes too late.";
}

TEST_F(AgentTest, StaffDoesWhatItCanReach) {
    Work beyond(JobType::TrashCollecting);
    Work litter(JobType::TrashCollecting);
    // This work is nearer to the start at {2, 0} than the other, but it lies at Y 4 while the
    // strip ends at Y 1. Choosing by distance alone would keep the agent from the litter it can
    // reach.
    Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(&beyond, {3, 4});
    Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(&litter, {9, 0});
    Add({2, 0}, {std::make_shared<ParkWorkerBehaviour>(JobType::TrashCollecting, [this] { return hasCaughtUp; }),
                 std::make_shared<MoveToJobBehaviour>(*paths, JobType::TrashCollecting)});
    // As long as the predicate says no, the job stays undone, however long the agent has had to
    // get there. Once it says yes, the same agent finishes it.
    hasCaughtUp = false;
    Wait(30);
    EXPECT_EQ(litter.Left, 1);
    hasCaughtUp = true;
    Wait(30);
    EXPECT_EQ(litter.Left, 0);
    EXPECT_EQ(beyond.Left, 1);
}

TEST_F(AgentTest, PeopleGoOnWhenTheirPathAndTheirWorkAreGone) {
    auto litter = std::make_unique<Work>(JobType::TrashCollecting);
    Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(litter.get(), {14, 0});
    // The same litter is registered at a second cell, right where the second dustman starts, so
    // one agent is walking and the other has its work underfoot when everything vanishes.
    Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(litter.get(), {2, 1});
    AgentModule& onTheWay = AddDustman({4, 0});
    AgentModule& atWork = AddDustman({2, 1});
    Wait(1);
    // The registry was given a bare pointer, so the litter is deregistered at both of its cells
    // before it is destroyed.
    Core::Service<IJobProviderRegistry>()->DeregisterJobProviderFrom(litter.get(), {2, 1});
    Core::Service<IJobProviderRegistry>()->DeregisterJobProviderFrom(litter.get(), {14, 0});
    litter.reset();
    // For five seconds the park has no path at all. The agents must survive that and then find the
    // new strip at Y 10 by themselves.
    park->RemoveEntity(path);
    Wait(5);
    AddPath({0, 10});
    Wait(20);
    for (const AgentModule* agent : {&onTheWay, &atWork}) {
        EXPECT_TRUE(paths->IsNode(agent->Owner->Spatial->Anchor())) << agent->Owner->Spatial->Anchor().ToString();
    }
}

TEST_F(AgentTest, NobodyLeavesThePathsThatAreLeft) {
    AddPath({0, 10}, 2);  // At the gate. The player has dug off what joined it to the others.
    EXPECT_LT(paths->GetRandomCell()->Y, 2);
    const ISpatialModule& dustman = *AddDustman({2, 0}).Owner->Spatial;
    for (int seconds = 0; seconds < 1000; ++seconds) {
        Wait(1);
        ASSERT_LT(dustman.Anchor().Y, 2);
    }
    // This strip touches the tile at {0, 10} and makes a piece of 64 cells with it, against 40 in
    // the old strip. Random cells now come from the new piece.
    AddPath({2, 10}, 30);  // Now the others are a forgotten piece.
    EXPECT_GE(paths->GetRandomCell()->Y, 10);
    // Ends as soon as the dustman has changed over. Until then each check must find him on a path,
    // and if he never changes over, the last expectation fails.
    for (int seconds = 0; seconds < 3000 && dustman.Anchor().Y < 2; ++seconds) {
        Wait(1);
        ASSERT_TRUE(paths->IsNode(dustman.Anchor())) << dustman.Anchor().ToString();
    }
    EXPECT_TRUE(paths->LeadsToGate(dustman.Anchor()));
}

TEST_F(AgentTest, NobodyWalksThroughAnimals) {
    const GameEntityPointer home = GameEntityFactory::Create("home", RenderLayer::GameObject);
    // Covers X 0 to 13 and Y 2 to 5. A dustman at {13, 7} who went straight down to the strip
    // would cross its last column, so he has to go around it.
    home->Spatial->Reset(0, 2, CellSet(0, 0, 14, 4));
    home->AddModule<Enclosure>();
    park->AddEntity(home);
    const ISpatialModule& outside = *AddDustman({13, 7}).Owner->Spatial;
    Wait(1);
    EXPECT_FALSE(paths->IsNode(outside.Anchor())) << "a little lawn does no harm";
    for (int step = 0; step < 100; ++step) {
        Wait(0.1F);
        ASSERT_FALSE(home->Spatial->Occupies(outside.Anchor()));
    }
    EXPECT_TRUE(paths->IsNode(outside.Anchor()));
    const ISpatialModule& inside = *AddDustman({5, 4}).Owner->Spatial;
    // The strip is three rows below {5, 4}, much too far to walk in two short steps, so this
    // expects him to get out faster than by walking.
    Wait(0.2F);
    EXPECT_TRUE(paths->IsNode(inside.Anchor())) << "there is no other way out";
}

TEST_F(AgentTest, ANewPathConcernsOnlyWhatStandsNear) {
    const auto registry = Core::Service<IJobProviderRegistry>();
    const auto isFoundAgain = [&](Cell place) {
        Work bin(JobType::Wastebins);
        const GameEntityPointer entity = GameEntityFactory::Create("bin", RenderLayer::GameObject);
        entity->Spatial->Reset(static_cast<float>(place.X), static_cast<float>(place.Y), CellSet(0, 0, 1, 1));
        entity->AddModule<JobProviderModule>(bin);
        // With the registration gone, only a reaction to the new path can bring it back. That path
        // covers Y 10 and 11, so a bin at Y 5 is close to it and one at Y 40 is 29 rows away.
        registry->DeregisterJobProviderFrom(&bin, place);  // As if it had been forgotten.
        const GameEntityPointer added = AddPath({0, 10});
        const bool found = !registry->GetJobProvidersAt(place).empty();
        park->RemoveEntity(added);
        // The bin is a local variable that the entity's module works with, so the entity is
        // disposed of before the bin goes out of scope.
        entity->Dispose();
        return found;
    };
    EXPECT_TRUE(isFoundAgain({5, 5}));
    EXPECT_FALSE(isFoundAgain({5, 40}));
}

TEST_F(AgentTest, VisitorsWantMoreAndMoreUntilTheyFindIt) {
    const auto behaviour = std::make_shared<ParkVisitorBehaviour>();
    // The influence covers the whole strip, so the need for decorations stays at 0 wherever the
    // visitor strolls, while the unmet needs grow.
    Core::Service<IInfluenceMap>()->AddInfluence(CellSet(0, 0, 20, 2), {JobType::Decorations, 1.0F});
    AgentModule& agent = Add({2, 1}, {behaviour, std::make_shared<StrollBehaviour>(*paths)});
    Wait(30);
    EXPECT_GT(behaviour->GetNeedValue(JobType::Food), 0.6F);
    EXPECT_EQ(behaviour->GetNeedValue(JobType::Enclosures), 1);
    EXPECT_EQ(behaviour->GetHappiness(), 0);
    EXPECT_EQ(behaviour->GetNeedValue(JobType::Decorations), 0) << "There are flowers everywhere.";

    std::vector<std::pair<Happiness, Happiness>> moods;
    // Subscribed only now, so that the mood changes of the first 30 seconds are not recorded.
    bus->Subscribe<MoodChanged>(&agent, [&](const auto& mood) { moods.emplace_back(mood.OldMood, mood.NewMood); });
    behaviour->BubbleNeed = JobType::Food;
    behaviour->SetRelativeHappiness(Happiness::VeryHappy);
    Work stall(JobType::Food);
    // The stall stands in each column, in row 0 for even X and in row 1 for odd X, so a visitor
    // meets it within two columns in either row. It has a single job, which is used up for all
    // these cells at once.
    for (int x = 0; x < 20; ++x) Core::Service<IJobProviderRegistry>()->RegisterJobProviderAt(&stall, {x, x % 2});
    Wait(30);
    EXPECT_EQ(stall.Left, 0);
    EXPECT_EQ(behaviour->BubbleNeed, std::nullopt);
    EXPECT_THAT(moods, testing::ElementsAre(std::pair(Happiness::Happy, Happiness::VeryHappy)));
}

}  // namespace
}  // namespace Verantis::Pavilo
