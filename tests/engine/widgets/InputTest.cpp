/*
 * Feeds presses, moves, keys and text into an Input and compares the calls that reach the
 * receivers with an expected line of text. Receivers append their name and the event to one shared
 * diary, and Frame lets the input work through a frame and hands the diary over. So a single
 * string checks who was called, with what and in which order. Moves that come before the same
 * frame arrive as one drag. Where the search for a widget finds nothing, the park gets the event.
 */
#include "engine/widgets/Input.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

// One text for all diarists, as the order of calls across objects matters. It outlives a test, so
// SetUp clears it.
std::string diary;

// Writes down what it gets; what it does not want it passes on.
struct Diarist : Component, IPointerReceiver, IKeyReceiver {
    // If false, the three drag events are passed on, while the others are still written down.
    bool wantsDrags = true;
    void Write(const std::string& what) { diary += Host().Name() + "." + what + " "; }
    void OnHover(const PointerState&, bool over) override { Write(over ? "over" : "out"); }
    void OnPress(const PointerState&, bool down) override { Write(down ? "press" : "release"); }
    void OnClick(const PointerState&) override { Write("click"); }
    void OnDoubleClick(const PointerState&) override { Write("double"); }
    void OnDragStart(const PointerState&) override { wantsDrags ? Write("start") : PassOn(); }
    void OnDrag(const PointerState&, Vector2 movement) override {
        wantsDrags ? Write("drag" + std::to_string(static_cast<int>(movement.x))) : PassOn();
    }
    void OnDragEnd(const PointerState&) override { wantsDrags ? Write("end") : PassOn(); }
    void OnScroll(const PointerState&, float wheel) override {
        Write("wheel" + std::to_string(static_cast<int>(wheel)));
    }
    void OnFocus(bool focused) override { Write(focused ? "focus" : "blur"); }
    void OnKey(Key) override { Write("key"); }
    void OnText(const std::string& text) override { Write(text); }
};

// A list with an entry in it from x = 0 to 100, the park elsewhere.
class InputTest : public testing::Test {
protected:
    void SetUp() override {
        // The pointer then hovers just while it is pressed, like a finger, which keeps "over" out
        // of the text of plain clicks.
        input.PointsUnpressed = false;
        input.SetFallThrough(&park);
        diary.clear();
    }
    // The clock has to move first, since the time between clicks is judged by it. Returns what was
    // written since the last call and leaves the diary empty.
    std::string Frame(double seconds = 0.1) {
        clock.BeginFrame(seconds);
        input.BeginFrame();
        return std::exchange(diary, "");
    }
    // Press and release fall into the same frame, so there is no hover left to report.
    std::string Click(Vector2 position) {
        input.Press(position);
        input.Release(position);
        return Frame();
    }

    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    Diarist& park = scene.Add("park").Add<Diarist>();
    SceneObject& list = scene.Add("list");
    SceneObject& entry = list.AddChild("entry");
    // Stands in for the search for widgets. It looks at x alone, from 0 up to but not including
    // 100, and finds nothing once the entry is inactive.
    Input input{clock, [this](Vector2 position) {
                    return position.x >= 0 && position.x < 100 && entry.ActiveInHierarchy() ? &entry : nullptr;
                }};
};

TEST_F(InputTest, TellsClicksFromDragsAndDoubleClicks) {
    entry.Add<Diarist>();
    EXPECT_EQ(Click({10, 10}), "entry.press entry.release entry.click ");
    // A frame later and 2 beside the last click, so it is a double click, told in addition to the
    // plain one.
    EXPECT_EQ(Click({12, 10}), "entry.press entry.release entry.click entry.double ");
    EXPECT_EQ(Click({12, 10}), "entry.press entry.release entry.click ");  // A third click begins anew.
    // After a whole second the next click no longer pairs up with the last.
    Frame(1);
    EXPECT_EQ(Click({12, 10}), "entry.press entry.release entry.click ");

    input.Press({10, 10});
    // 10 away from the press is not yet a drag.
    input.Move({20, 10});
    EXPECT_EQ(Frame(), "entry.press entry.over ");
    input.Move({30, 10});
    input.Move({300, 10});
    // The 290 count from the press at 10, so they include the way before the drag was recognised.
    // The entry keeps the drag beyond its edge, and the park is not told that the pointer is over
    // it.
    EXPECT_EQ(Frame(), "entry.start entry.drag290 entry.out ");
    // The release first brings the last 10 of movement, then the end of the drag. No click follows
    // a drag.
    input.Release({310, 10});
    EXPECT_EQ(Frame(), "entry.drag10 entry.end entry.release ");
}

TEST_F(InputTest, ADoubleClickOnWhatVanishesHitsNothingBehindIt) {
    entry.Add<PointerEvents>().Clicked.Connect([this](const PointerState&) {
        entry.SetActive(false);
        // Without this the second half of a double click would reach the park, which the vanished
        // entry no longer covers.
        input.IgnoreSecondClick();
    });
    Click({10, 10});
    // Swallowed, as it is 2 from the last click. The next one is 38 further on and gets through.
    EXPECT_EQ(Click({12, 10}), "");
    EXPECT_EQ(Click({50, 10}), "park.press park.release park.click ");
    Frame(0.9);
    EXPECT_EQ(Click({52, 10}), "") << "It came while that frame took so long.";
    for (int tenth = 0; tenth < 7; ++tenth) Frame(0.1);
    EXPECT_EQ(Click({50, 10}), "park.press park.release park.click ");
}

TEST_F(InputTest, DistancesAreThoseThatThePlayerSees) {
    entry.Add<Diarist>();
    // 40 pixels are then 40 / 3 = 13.3 units, too little for a drag, so this stays a click.
    // Without this setting 40 are enough, as the second finger shows further down.
    input.PixelsPerUnit = 3;
    input.Press({10, 10});
    input.Move({50, 10});
    input.Release({50, 10});
    EXPECT_EQ(Frame(), "entry.press entry.release entry.click ");
}

TEST_F(InputTest, UnwantedEventsGoToTheParents) {
    // Each event finds its receiver by itself: the drag goes to the list, while press, release and
    // wheel stay with the entry.
    entry.Add<Diarist>().wantsDrags = false;
    list.Add<Diarist>();
    input.Press({10, 10});
    input.Move({60, 10});
    input.Release({60, 10});
    input.Scroll({60, 10}, 2);
    EXPECT_EQ(Frame(), "entry.press list.start list.drag50 list.end entry.release entry.wheel2 ");
}

TEST_F(InputTest, ListenersLeaveTheParentsWhatNobodyListensTo) {
    list.Add<Diarist>();
    auto& events = entry.Add<PointerEvents>();
    // Just the click has a listener, so press and release go on to the list.
    events.Clicked.Connect([](const PointerState&) { diary += "clicked "; });
    EXPECT_EQ(Click({10, 10}), "list.press list.release clicked ");
}

TEST_F(InputTest, WhatHitsNoWidgetFallsThrough) {
    EXPECT_EQ(Click({500, -20}), "park.press park.release park.click ");
    EXPECT_EQ(Click({10, 10}), "");  // An entry that nobody listens to covers the park all the same.
    EXPECT_EQ(input.WidgetAt({10, 10}), &entry);
    EXPECT_EQ(input.Main().Position, (Vector2{10, 10}));
}

TEST_F(InputTest, ARunningDragCanBeHandedOver) {
    entry.Add<Diarist>();
    input.Press({10, 10});
    input.Move({60, 10});
    Frame();
    // 0 is the pointer that Press and Move use when no index is given. The park takes over in the
    // middle: it gets no start, but movement, end and release. The entry merely learns that the
    // pointer has left.
    input.RedirectDrag(0, &park);
    input.Move({70, 10});
    input.Release({70, 10});
    EXPECT_EQ(Frame(), "park.drag10 park.end park.release entry.out ");
}

TEST_F(InputTest, FingersPressAndMoveByThemselves) {
    entry.Add<Diarist>();
    input.Press({10, 10});
    input.Press({200, 10}, 1);
    EXPECT_EQ(Frame(), "entry.press park.press entry.over park.over ");
    input.Move({240, 10}, 1);
    EXPECT_EQ(Frame(), "park.start park.drag40 ");
    EXPECT_EQ(input.Pointers()[1].Movement, (Vector2{40, 0}));
    input.Release({240, 10}, 1);
    // A released finger stays in the list for this frame, so that ReleasedNow can be read, and is
    // gone after the next.
    Frame();
    EXPECT_TRUE(input.Pointers()[1].ReleasedNow);
    Frame();
    EXPECT_EQ(input.Pointers().size(), 1U);
}

TEST_F(InputTest, AMouseHighlightsWhatItPointsAt) {
    input.PointsUnpressed = true;
    entry.Add<Diarist>();
    input.Move({10, 10});
    EXPECT_EQ(Frame(), "entry.over ");
    entry.SetActive(false);
    EXPECT_EQ(Frame(), "park.over ");  // What is inactive gets nothing.
}

TEST_F(InputTest, APressedObjectMayGo) {
    entry.Add<Diarist>();
    input.Press({10, 10});
    Frame();
    // The press belonged to the entry, so what follows must go nowhere, not even to the park.
    entry.Destroy();
    input.Move({60, 10});
    input.Release({60, 10});
    EXPECT_EQ(Frame(), "");
}

TEST_F(InputTest, KeysAndTextGoToTheFocus) {
    auto& field = entry.Add<Diarist>();
    // Without a focus no receiver hears of the key, but its state can be asked for all the same.
    input.KeyDown(Key::A);
    EXPECT_EQ(Frame(), "");
    EXPECT_TRUE(input.PressedNow(Key::A) && input.Held(Key::A) && input.AnythingPressedNow());
    input.SetFocus(&field);
    // The key is still held, so this is a repeat: the field gets it, but PressedNow stays false.
    input.KeyDown(Key::A);
    input.Type("ä");
    input.KeyUp(Key::A);
    EXPECT_EQ(Frame(), "entry.focus entry.key entry.ä ");
    EXPECT_FALSE(input.PressedNow(Key::A) || input.Held(Key::A));  // A repeated key goes down once.
    EXPECT_TRUE(input.ReleasedNow(Key::A));
    EXPECT_EQ(Click({10, 10}), "entry.press entry.release entry.click ");
    // A click on the focused entry left the focus alone; one elsewhere takes it away before the
    // press is delivered.
    EXPECT_EQ(Click({500, 10}), "entry.blur park.press park.release park.click ");
    EXPECT_EQ(input.Focus(), nullptr);
}

TEST_F(InputTest, AFailingReceiverStopsNobodyElse) {
    struct Broken : Component, IPointerReceiver, IKeyReceiver {
        void OnClick(const PointerState&) override { throw std::runtime_error("broken"); }
        void OnFocus(bool) override {}
        void OnKey(Key) override { throw std::runtime_error("broken"); }
        void OnText(const std::string&) override { throw std::runtime_error("broken"); }
    };
    SetLogSilent(true);
    // Shares the entry with a diarist, who must get the click although OnClick throws here. The
    // exceptions for key and text must not end the frame either.
    auto& broken = entry.Add<Broken>();
    entry.Add<Diarist>();
    input.SetFocus(&broken);
    input.Type("a");
    input.KeyDown(Key::Return);
    EXPECT_EQ(Click({10, 10}), "entry.press entry.release entry.click ");
    // The switch is not part of the fixture, so it has to be set back for later tests.
    SetLogSilent(false);
}

}  // namespace
}  // namespace Engine
