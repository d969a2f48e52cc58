/*
 * Tests the life of scene objects: the order of their callbacks, activity, destruction, tasks and
 * places in the world. Each Diarist writes its callbacks into one shared diary, and the tests
 * compare that text, so both the order and a missing or doubled call show up. Frame plays one
 * whole frame by hand. Read gives the diary and empties it, so each comparison sees only what has
 * happened since the last one.
 */
#include "engine/scene/Scene.h"

#include <gtest/gtest.h>

#include <string>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace Engine {
namespace {

std::string diary;

struct Diarist : Component {
    // Goes in front of each entry, so several diarists can be told apart: "a" writes "acreated ".
    std::string letter;
    explicit Diarist(std::string letter = "") : letter(std::move(letter)) {}
    void Write(const char* what) { diary += letter + what + " "; }
    void OnCreated() override { Write("created"); }
    void OnEnabled() override { Write("enabled"); }
    void OnStarted() override { Write("started"); }
    void OnFrame(float) override { Write("frame"); }
    void OnDisabled() override { Write("disabled"); }
    void OnDestroyed() override { Write("destroyed"); }
};
// Has nothing of its own and shows that Get<Diarist>() finds a heir as well.
struct HeirOfDiarist : Diarist {
    using Diarist::Diarist;
};
struct Silent : Component {};

class SceneTest : public testing::Test {
protected:
    // What an earlier test left in the shared diary must not reach the next one.
    void SetUp() override { diary.clear(); }
    void Frame() {
        clock.BeginFrame(0.1);
        scene.StepFrame(0.1F);
        tasks.StepFrame();
        scene.StepLate();
        tasks.StepEndOfFrame();
        // Comes last, because a component may destroy its object in its own callback and must not
        // be freed while that runs.
        scene.FreeDestroyed();
    }
    std::string Read() { return std::exchange(diary, ""); }
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
};

TEST_F(SceneTest, RunsCallbacksInOrder) {
    // Added inactive, so the component gets no callback before SetActive.
    SceneObject& object = scene.Add("object", false);
    object.Add<HeirOfDiarist>("a");
    EXPECT_EQ(Read(), "");
    object.SetActive(true);
    EXPECT_EQ(Read(), "acreated aenabled ");
    Frame();
    Frame();
    // The start comes once, just before the first frame, and is not repeated when the component is
    // enabled again later.
    EXPECT_EQ(Read(), "astarted aframe aframe ");
    object.Get<Diarist>()->SetEnabled(false);
    Frame();
    EXPECT_EQ(Read(), "adisabled ");
    object.Get<Diarist>()->SetEnabled(true);
    Frame();
    EXPECT_EQ(Read(), "aenabled aframe ");
    object.Destroy();
    // Both entries are there before the next frame: Destroy calls them at once.
    EXPECT_EQ(Read(), "adisabled adestroyed ");
    Frame();
    EXPECT_EQ(Read(), "");
}

TEST_F(SceneTest, WhatIsAddedAtTheEndEndsToo) {
    struct Parent : Component {
        // The child comes while its parent is already ending. It still gets all of its callbacks
        // in order, and all within the call of Destroy.
        void OnDisabled() override { Host().AddChild("late").Add<Diarist>("a"); }
    };
    SceneObject& object = scene.Add("object");
    object.Add<Parent>();
    object.Destroy();
    EXPECT_EQ(Read(), "acreated aenabled adisabled adestroyed ");
}

TEST_F(SceneTest, ActivityReachesDownThroughTheHierarchy) {
    SceneObject& window = scene.Add("window", false);
    SceneObject& entry = window.AddChild("entry");
    entry.Add<Diarist>("e");
    // Active() tells only the object's own switch, while ActiveInHierarchy() also asks those above
    // it.
    EXPECT_TRUE(entry.Active());
    EXPECT_FALSE(entry.ActiveInHierarchy());
    EXPECT_EQ(window.GetBelow<Diarist>(), nullptr);
    EXPECT_NE(window.GetBelow<Diarist>(true), nullptr);
    window.SetActive(true);
    EXPECT_EQ(window.GetAllBelow<Component>().size(), 1U);
    // Taken out before the window is switched off, so the entry stays enabled and writes nothing
    // more.
    entry.SetParent(nullptr);
    window.SetActive(false);
    EXPECT_EQ(Read(), "ecreated eenabled ");
}

// A window that fills its list when it opens: the list is further down and has had no callback of its own yet.
TEST_F(SceneTest, TheWholeBranchIsReadyBeforeAnythingInItRuns) {
    struct Window : Component {
        void OnEnabled() override {
            diary += "window ";
            Host().FindBelow("list")->AddChild("tile").Add<Diarist>("t");
            Host().FindBelow("gone")->Destroy();
        }
    };
    SceneObject& window = scene.Add("window", false);
    window.Add<Window>();
    window.AddChild("gone").Add<Diarist>("g");
    window.AddChild("list").Add<Diarist>("l");
    window.AddChild("hidden", false).Add<Diarist>("h");
    window.SetActive(true);
    // All active objects of the branch are created before the window is enabled. The new tile is
    // created and enabled at once. "gone" has never been enabled, so it is destroyed without being
    // disabled first, and the list is enabled last.
    EXPECT_EQ(Read(), "gcreated lcreated window tcreated tenabled gdestroyed lenabled ");
    // Wake creates the components of an inactive object but does not enable them.
    window.FindBelow("hidden")->Wake();
    EXPECT_EQ(Read(), "hcreated ");
}

TEST_F(SceneTest, ADestroyedObjectIsGoneAtOnceAndMayDestroyItselfInItsOwnCallback) {
    struct Suicidal : Component {
        void OnFrame(float) override {
            Host().Destroy();
            // A Ref to a destroyed component is empty, even though the component itself is still
            // in the middle of this call.
            diary += Ref<Component>(this) ? "still here " : "gone ";
        }
    };
    SceneObject& parent = scene.Add("parent");
    SceneObject& object = parent.AddChild("object");
    const Ref<Silent> below = &object.AddChild("below").Add<Silent>();
    object.Add<Suicidal>();
    object.Add<Diarist>("x");
    Frame();
    EXPECT_NE(diary.find("gone "), std::string::npos);
    EXPECT_FALSE(below);
    EXPECT_EQ(parent.ChildCount(), 0U);
    EXPECT_EQ(scene.Find("object"), nullptr);
}

// Never ends by itself and writes through the reference, so the number must live longer than the
// task.
Task CountFrames(int& frames) {
    for (;;) {
        co_await NextFrame();
        ++frames;
    }
}

TEST_F(SceneTest, TasksEndWithTheActivityOfTheirObjectOnly) {
    SceneObject& object = scene.Add("object");
    Silent& component = object.Add<Silent>();
    int frames = 0;
    component.Start(CountFrames(frames));
    component.SetEnabled(false);
    Frame();
    // A disabled component still runs its task. Once its object was inactive the task is over, and
    // switching the object on again does not bring it back: the count stays at 1.
    EXPECT_EQ(frames, 1);
    object.SetActive(false);
    object.SetActive(true);
    Frame();
    EXPECT_EQ(frames, 1);
}

TEST_F(SceneTest, AFailingCallbackIsLoggedAndTheOthersGoOn) {
    struct Broken : Component {
        void OnFrame(float) override { throw std::runtime_error("broken"); }
    };
    SetLogSilent(true);
    scene.Add("broken").Add<Broken>();
    // Added behind the broken one, so its frame shows that the exception did not end the round.
    scene.Add("fine").Add<Diarist>("f");
    Frame();
    EXPECT_NE(Read().find("fframe"), std::string::npos);
    SetLogSilent(false);
}

TEST_F(SceneTest, WorldPlaceFollowsTheParents) {
    SceneObject& parent = scene.Add("parent");
    SceneObject& child = parent.AddChild("child");
    child.SetLocalPosition({1, 0, 0});
    parent.SetLocalRotation(Quaternion::Euler({0, 90, 0}));
    parent.SetLocalScale({2, 2, 2});
    parent.SetLocalPosition({0, 5, 0});
    // Scaled, (1, 0, 0) becomes (2, 0, 0), turned by 90 degrees about y it is (0, 0, -2), and
    // moved it is (0, 5, -2).
    EXPECT_NEAR(child.Position().z, -2, 1e-5);
    EXPECT_NEAR(child.Position().y, 5, 1e-5);
    // Takes a place in the world, so the parent's scale, turn and position have to be taken out of
    // it.
    child.SetPosition({3, 3, 3});
    EXPECT_NEAR((child.Position() - Vector3{3, 3, 3}).Length(), 0, 1e-5);
    const Vector3 euler{30, -45, 10};
    EXPECT_NEAR((Quaternion::Euler(euler).ToEuler() - euler).Length(), 0, 1e-3);
}

}  // namespace
}  // namespace Engine
