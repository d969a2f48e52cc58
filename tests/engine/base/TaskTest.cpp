/*
 * Checks coroutines that wait for frames, times or conditions and are driven by Tasks. A task runs
 * at once up to its first wait, and later steps resume it when the wait is over. The tests write
 * letters into a story, so its text shows the order in which the pieces ran. Tasks end by
 * themselves, with their owner, through a handle, by name or by an exception.
 */
#include "engine/base/Task.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

class TaskTest : public testing::Test {
protected:
    // One whole frame in the order the tasks rely on: time moves first, then waits for frames and
    // times are served, and waits for the end of the frame come last.
    void Frame(double seconds = 0.1) {
        clock.BeginFrame(seconds);
        tasks.StepFrame();
        tasks.StepEndOfFrame();
    }
    Clock clock;
    Tasks tasks{clock};
    std::string story;
};

Task Chapter(std::string& story) {
    story += "b";
    co_await NextFrame();
    story += "c";
}
Task Tell(std::string& story) {
    story += "a";
    co_await Chapter(story);
    story += "d";
    co_await EndOfFrame();
    story += "e";
    co_await EndOfFrame();
    story += "f";
}

TEST_F(TaskTest, RelaysTheWaitsOfAnotherTaskWithoutExtraFrames) {
    TaskHandle handle = tasks.Start(nullptr, Tell(story));
    EXPECT_EQ(story, "ab");
    // Resumes Chapter for "c", returns to Tell for "d" in the same step and reaches "e" at the end
    // of the frame. The second wait for the end is left to the next frame.
    Frame();
    EXPECT_EQ(story, "abcde");
    EXPECT_TRUE(handle.Running());
    Frame();
    EXPECT_EQ(story, "abcdef");
    EXPECT_FALSE(handle.Running());
    EXPECT_EQ(tasks.Count(), 0U);
}

// Never ends by itself, so a test has to stop it or drop its tasks.
Task Tick(std::string& story, SimpleWait wait) {
    for (;;) {
        co_await wait;
        story += "t";
    }
}

TEST_F(TaskTest, GameTimeStandsStillWhilePausedAndRealTimeRunsOn) {
    std::string real;
    tasks.Start(nullptr, Tick(story, Seconds(1)));
    tasks.Start(nullptr, Tick(real, RealSeconds(1)));
    Frame(1);
    // From here game time stands still. The two frames of one second each add two ticks in real
    // time and none in game time.
    clock.SetTimeScale(0);
    Frame(1);
    Frame(1);
    EXPECT_EQ(story, "t");
    EXPECT_EQ(real, "ttt");
}

TEST_F(TaskTest, EndsWithItsOwnerByHandleAndByName) {
    auto owner = std::make_unique<Object>();
    const Object other;
    // Four endless tasks: one ends with its owner, one by its handle and two by their shared name.
    // One frame gives four letters, and after all are stopped another frame must add none.
    tasks.Start(owner.get(), Tick(story, NextFrame()));
    TaskHandle byHandle = tasks.Start(nullptr, Tick(story, NextFrame()));
    tasks.Start(&other, Tick(story, NextFrame()), "TimerEvent");
    tasks.Start(&other, Tick(story, NextFrame()), "TimerEvent");
    Frame();
    EXPECT_EQ(story, "tttt");
    owner.reset();
    byHandle.Stop();
    tasks.StopAll(&other, "TimerEvent");
    Frame();
    EXPECT_EQ(story, "tttt");
    EXPECT_EQ(tasks.Count(), 0U);
}

Task WaitUntil(bool& open, std::string& story) {
    // The captured text has to survive in the stored condition while the task waits over several
    // frames.
    co_await Until([name = std::string("a text long enough to live on the heap"), &open] { return open; });
    story += "open";
}
Task Fail() {
    co_await NextFrame();
    throw std::runtime_error("broken");
}
// Passes the exception of the inner task on, so the failure shows up one level higher.
Task Relay() { co_await Fail(); }

TEST_F(TaskTest, AFailingTaskIsLoggedAndTheOthersGoOn) {
    SetLogSilent(true);
    std::string logged;
    const Connection connection =
        Logged().Connect([&](LogType, const std::string& text, const std::string&) { logged += text; });
    bool open = false;
    tasks.Start(nullptr, Relay());
    tasks.Start(nullptr, WaitUntil(open, story));
    Frame();
    open = true;
    Frame();
    EXPECT_NE(logged.find("broken"), std::string::npos);
    EXPECT_EQ(story, "open");
    // Disconnected before the local text ends, since the log outlives this test. The copy is there
    // because the connection is const.
    Connection(connection).Disconnect();
    SetLogSilent(false);
}

TEST_F(TaskTest, StepsByHand) {
    Task task = Chapter(story);
    // Step returns true while the task waits and false once it has finished. An exception comes
    // straight to the caller here, as no Tasks object catches and logs it.
    EXPECT_TRUE(task.Step());
    EXPECT_EQ(task.Current().kind, WaitFor::Frames);
    EXPECT_FALSE(task.Step());
    EXPECT_EQ(story, "bc");
    Task failing = Fail();
    EXPECT_TRUE(failing.Step());
    EXPECT_THROW(failing.Step(), std::runtime_error);
}

}  // namespace
}  // namespace Engine
