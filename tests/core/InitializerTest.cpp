/*
 * Checks the order in which services are started, frame by frame. Service stands in for a real one
 * and writes its name into a shared diary when it starts, and with a minus when it is shut down.
 * The fixture adds "all" when the walk is over. Frame runs one update and hands out what was
 * written meanwhile, so each expectation reads as the events of one frame. The last test looks at
 * the updater alone, which must survive items that leave or throw.
 */
#include "core/Initializer.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/base/Log.h"

namespace Verantis::Core {
namespace {

// Global, so that services, message handlers and the log can write to it in one order. SetUp
// clears it, as it outlives a test.
std::string diary;

class Service : public InitializableService {
public:
    // With atOnce false the service stays unfinished after its start, until the test fires Finish.
    Service(IMessageBus* bus, std::string name, InitPriority priority, bool atOnce = true)
        : InitializableService(bus), name(std::move(name)), priority(priority), atOnce(atOnce) {}
    InitPriority Priority() const override { return priority; }
    Event<> Finish;
    std::vector<IInitializable*> needs;
    bool fails = false;

protected:
    std::vector<IInitializable*> Dependencies() override { return needs; }
    void InitializeSelf() override {
        diary += name + " ";
        // The name is already written, so the diary shows the attempt even when it fails.
        if (fails) throw std::runtime_error("broken");
        if (!atOnce) StartedWith(Finish);
    }
    void DeInitializeSelf() override { diary += "-" + name + " "; }

private:
    std::string name;
    InitPriority priority;
    bool atOnce;
};

class InitializerTest : public testing::Test {
protected:
    void SetUp() override {
        diary.clear();
        initializer.SetUpdater(&updater);
        bus.Subscribe<AllInitializedMessage>(&initializer, [](const auto&) { diary += "all "; });
    }
    void Register(std::initializer_list<Service*> services) {
        for (Service* service : services) initializer.RegisterInitializable(service);
    }
    std::string Frame() {
        updater.Update(0.1F);
        // Taking the text also empties the diary, so nothing is counted for two frames.
        return std::exchange(diary, "");
    }
    // Declared before the initializer, which is given its address.
    MessageBus bus;
    ApplicationUpdater updater;
    ApplicationInitializer initializer{&bus};
};

TEST_F(InitializerTest, WalksOnePhasePerFrame) {
    Service init(&bus, "init", InitPriority::Init);
    Service early(&bus, "early", InitPriority::PreInit);
    Service last(&bus, "last", InitPriority::Done);
    Register({&init, &early, &last});
    // Registering alone starts nothing.
    EXPECT_EQ(Frame(), "");
    initializer.InitializeAll();
    // The second call, made before the walk has begun, changes nothing: each name still appears
    // once.
    initializer.InitializeAll();
    EXPECT_EQ(Frame(), "early ");
    EXPECT_EQ(Frame(), "init ");
    // A phase between Init and Done has no services and still takes its frame.
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "last all ");

    bus.Publish(DeInitializeApplicationMessage(&bus));
    // Shutting down follows the order of registration, not the phases. Afterwards the walk can
    // begin again.
    EXPECT_EQ(Frame(), "-init -early -last ");
    initializer.InitializeAll();
    EXPECT_EQ(Frame(), "early ");
}

TEST_F(InitializerTest, ASlowServiceHoldsBackLaterPhases) {
    Service slow(&bus, "slow", InitPriority::PreInit, false);
    Service next(&bus, "next", InitPriority::Init);
    Register({&slow, &next});
    initializer.InitializeAll();
    EXPECT_EQ(Frame() + Frame() + Frame(), "slow ");
    slow.Finish();
    // The frame after Finish only closes the phase. The next phase starts one frame later.
    EXPECT_EQ(Frame(), "");
    EXPECT_EQ(Frame(), "next all ");
}

TEST_F(InitializerTest, ALateServiceIsStartedWhateverItsPhase) {
    Service slow(&bus, "slow", InitPriority::PostInit, false);
    Service late(&bus, "late", InitPriority::PreInit);
    Service after(&bus, "after", InitPriority::Init);
    Register({&slow});
    initializer.InitializeAll();
    // Takes the walk to PostInit and throws the diary away, so that "slow" is not in the next
    // expectation.
    Frame(), Frame(), Frame();
    Register({&late});
    slow.Finish();
    // The phase of the late service has passed, but it is started all the same, and "all" waits
    // for it.
    EXPECT_EQ(Frame() + Frame() + Frame() + Frame(), "late all ");
    Register({&after});
    // A service registered after the end is started too, and "all" is announced a second time.
    EXPECT_EQ(Frame() + Frame(), "after all ");
}

TEST_F(InitializerTest, AServiceWaitsForItsDependencies) {
    Service first(&bus, "first", InitPriority::Init, false);
    Service second(&bus, "second", InitPriority::Init);
    second.needs = {&first};
    // The waiting service is registered first, so the order of registration can't be what makes
    // the test pass.
    Register({&second, &first});
    initializer.InitializeAll();
    Frame();
    EXPECT_EQ(Frame(), "first ");
    first.Finish();
    // Both share a phase, so the second starts in the very next frame, without a change of phase
    // between.
    EXPECT_EQ(Frame(), "second all ");
}

TEST_F(InitializerTest, GoesOnWithoutAServiceThatFails) {
    Service failing(&bus, "failing", InitPriority::Init);
    Service next(&bus, "next", InitPriority::Init);
    failing.fails = true;
    next.needs = {&failing};
    Register({&failing, &next});
    initializer.InitializeAll();
    // A failed dependency counts as settled. Otherwise "next" would wait for it and "all" would
    // not come.
    EXPECT_EQ(Frame() + Frame(), "failing next all ");
}

TEST_F(InitializerTest, WaitsForNobodyForEver) {
    Service stuck(&bus, "stuck", InitPriority::PreInit, false);
    Service next(&bus, "next", InitPriority::Init);
    // They come with the end of an earlier walk.
    MessageSubscriptionToken earlier = bus.Subscribe<AllInitializedMessage>(&stuck, [&](const auto&) {
        // The handler ends its own subscription first, or the "all" at the end of the test would
        // register both services again.
        earlier.Dispose();
        Register({&stuck, &next});
    });
    Engine::Logged().Connect(&stuck, [](Engine::LogType type, const std::string&, const std::string&) {
        if (type == Engine::LogType::Warning) diary += "warning ";
    });
    initializer.InitializeAll();
    EXPECT_EQ(Frame(), "all stuck ");
    updater.Update(120);
    // About 120 seconds of waiting are still accepted. After another 120 the walk gives up on the
    // service with a warning and goes on.
    EXPECT_EQ(Frame(), "");
    updater.Update(120);
    EXPECT_EQ(Frame(), "warning next all ");
}

struct Item : Engine::Object, IUpdatable {
    std::function<bool()> work;
    explicit Item(std::function<bool()> work) : work(std::move(work)) {}
    void SetUpdater(IUpdater*) override {}
    // The result decides about the next turn: true keeps the item in the updater, false lets it
    // leave.
    bool TimedUpdate(float) override { return work(); }
};

TEST(ApplicationUpdater, NeitherLeavingNorFailingItemsCostTheOthersTheirTurn) {
    ApplicationUpdater updater;
    int calls = 0;
    Item leaving([&] { return false; });
    Item failing([&]() -> bool { throw std::runtime_error("broken"); });
    Item removing([&] {
        // Removes itself while the updater is going through its items and then also asks to leave,
        // so both ways out meet in one turn.
        updater.RemoveUpdatable(&removing);
        return false;
    });
    Item counting([&] { return ++calls > 0; });
    // The counting item comes last, so everything that could disturb the round happens before its
    // turn.
    for (Item* item : {&leaving, &failing, &removing, &counting}) updater.AddUpdatable(item);
    updater.Update(0.1F);
    updater.Update(0.1F);
    // One turn per update, neither skipped nor doubled because others left.
    EXPECT_EQ(calls, 2);
}

}  // namespace
}  // namespace Verantis::Core
