/*
 * Drives the park's camera and the input modes with simulated fingers, wheel and keys, and judges
 * the outcome by the ground under a pixel or by the view's position. A test queues its input,
 * steps the application and then looks. The fixture shows a park whose cells run from 50 to 99 on
 * both axes, and Look puts the view on a known cell. A press inside the hot zone of the current
 * mode goes to that mode, one outside drags the park; NotedMode records what reaches it.
 */
#include <gmock/gmock.h>

#include "core/Initializer.h"
#include "core/Logger.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Input.h"
#include "park/life/PathNetwork.h"
#include "park/model/CameraMessages.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/camera/CameraComponent.h"
#include "tests/core/content/Content.h"

namespace Verantis::Pavilo {
namespace {

using Engine::Vector2;
using testing::ElementsAre;
using testing::FloatNear;

// Notes what it is told.
class NotedMode : public InputMode {
public:
    // Keeps a reference to the caller's list, so a test can read and clear it while the mode runs.
    explicit NotedMode(std::vector<std::string>& notes) : notes(notes) {}
    void Start() override { notes.emplace_back("start"); }
    void Confirm() override { notes.emplace_back("confirm"); }
    void Commit() override {
        // Noted before Ended is called, since that may start the next mode from within this call.
        notes.emplace_back("commit");
        if (Ended) Ended();
    }
    void Cancel() override { notes.emplace_back("cancel"); }
    void SetDown(bool down, Cell cell) override { notes.push_back((down ? "down " : "up ") + cell.ToString()); }
    void OnClicked(Cell cell) override { notes.push_back("click " + cell.ToString()); }
    // Cells from x 75 on belong to the mode, so tests choose by the cell they press whether the
    // mode or the park gets the drag.
    bool IsHotZone(Cell cell) const override { return cell.X >= 75; }
    bool ShouldScrollAtBorder() const override { return true; }
    std::function<void()> Ended;

protected:
    void OnCurrentCellSet(Cell cell, bool changed) override {
        if (changed) notes.push_back("over " + cell.ToString());
    }

private:
    std::vector<std::string>& notes;
};

class ParkInputTest : public testing::Test {
protected:
    ParkInputTest() {
        Core::ServiceLocator::Publish(&client.services);
        camera = &client.application.Scene.Add("camera").Add<ParkInputComponent>();
        // The first camera found is a fallback; one that sees exactly the park layer replaces it.
        eye = client.application.Scene.FindComponent<Engine::Camera>();
        for (Engine::Camera* found : client.application.Scene.Root().GetAllBelow<Engine::Camera>()) {
            if (found->Sees == Engine::Layer::Park) eye = found;
        }
        camera->ShowPark(nullptr, {50, 50, 50, 50}, true);
        Step();
    }
    // Runs before the members are destroyed, so the locator lets go of the services while the
    // client still exists.
    ~ParkInputTest() override { Core::ServiceLocator::Publish(nullptr); }

    void Step(double seconds = 1 / 30.0) { client.application.Step(seconds); }
    void Wait(double seconds, double frame) {
        for (double time = 0; time < seconds; time += frame) Step(frame);
    }
    Engine::Vector3 GroundAt(Vector2 screen) const { return eye->ScreenRay(screen).OnGround(); }
    // Height is left out of the comparison; x and z decide.
    static auto Near(Engine::Vector3 expected, float tolerance = 0.02F) {
        return testing::AllOf(testing::Field(&Engine::Vector3::x, FloatNear(expected.x, tolerance)),
                              testing::Field(&Engine::Vector3::z, FloatNear(expected.z, tolerance)));
    }
    // Over several frames, and without letting go.
    void Drag(Vector2 from, Vector2 way, double frame = 1 / 30.0, double seconds = 0.3) {
        input.Press(from);
        Step(frame);
        // Half a frame is added to the limit so that rounding cannot lose the last move. With
        // frames of 1/30 s and 0.3 s in all there are nine moves, and the ninth covers the whole
        // way.
        for (double time = frame; time < seconds + frame / 2; time += frame) {
            input.Move(from + way * static_cast<float>(time / seconds));
            Step(frame);
        }
    }
    Vector2 PixelsOf(Cell cell) const { return eye->WorldToScreen(cell.ToVector3() + Engine::Vector3{0.5F, 0, -0.5F}); }
    // Takes effect at once: tests read pixels and ground points right afterwards without a step.
    void Look(Cell cell) { client.Get<Core::IMessageBus>().Publish(FocusMessage(camera.Get(), cell)); }

    // The order of these members matters: client is built from the folder's path, and input and
    // modes refer into client.
    const TemporaryFolder folder;
    ContentClient client{folder.Path};
    Engine::Input& input = client.application.GetInput();
    InputManager& modes = client.Get<InputManager>();
    Engine::Ref<ParkInputComponent> camera;
    Engine::Ref<Engine::Camera> eye;
};

TEST_F(ParkInputTest, KeepsTheGroundUnderTheFinger) {
    Look({75, 75});
    const Engine::Vector3 grabbed = GroundAt({600, 300});
    input.Press({600, 300});
    Step();
    // The repeated place is a finger at rest, which must not shift the ground. The last one lies
    // beyond the right edge of the screen.
    for (const Vector2 place : {Vector2{700, 350}, Vector2{500, 500}, Vector2{500, 500}, Vector2{1400, 200}}) {
        input.Move(place);
        Step();
        EXPECT_THAT(GroundAt(place), Near(grabbed));
    }
}

TEST_F(ParkInputTest, CoastsAsFarAtAnyFrameRate) {
    std::vector<float> ways;
    for (const double frame : {1 / 120.0, 1 / 60.0, 1 / 30.0}) {
        Look({75, 75});
        const Engine::Vector3 start = camera->GetCurrentWorldViewPosition();
        Drag({600, 300}, {-200, 0}, frame);
        const Engine::Vector3 released = camera->GetCurrentWorldViewPosition();
        input.Release({400, 300});
        Wait(3, frame);
        // A sideways drag moves the view by its 200 pixels divided by the pixels of one unit on a
        // screen 720 high. Coasting has not begun yet.
        EXPECT_THAT((released - start).Length(), FloatNear(200 / eye->PixelsPerUnit(720), 0.01F));
        ways.push_back((camera->GetCurrentWorldViewPosition() - released).Length());
    }
    EXPECT_GT(ways[0], 3);
    // The coasted ways at 120, 60 and 30 frames a second may differ from the first by an eighth.
    EXPECT_THAT(ways, testing::Each(FloatNear(ways[0], ways[0] / 8)));
}

// A busy machine hands over the finger's whole way in a short frame after a long one.
TEST_F(ParkInputTest, DoesNotFlyAwayAfterALongFrame) {
    Look({75, 75});
    input.Press({600, 300});
    Step(0.2);
    input.Move({500, 300});
    // Measured over this frame alone the finger would do 100 pixels in 0.005 s, which is 20000 a
    // second, and the view would fly off.
    Step(0.005);
    const Engine::Vector3 released = camera->GetCurrentWorldViewPosition();
    input.Release({500, 300});
    Wait(3, 1 / 60.0);
    EXPECT_LT((camera->GetCurrentWorldViewPosition() - released).Length(), 10);
}

TEST_F(ParkInputTest, TheHomeKeyLeadsBackToTheGate) {
    Look({52, 52});
    input.KeyDown(Engine::Key::Home);
    Wait(2, 1 / 60.0);
    EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near(PathNetwork::Gate.ToVector3(), 1));
}

TEST_F(ParkInputTest, TheArrowKeysMoveTheViewUntilThePlayerHoldsSomething) {
    const auto wayWhileHeld = [this](Engine::Key key) {
        Look({75, 75});
        // Measures the view's way by a fixed cell on the screen. Before minus after makes x
        // positive when the view goes right. The second of waiting after the key is let go takes
        // in any coasting.
        const Vector2 before = eye->WorldToScreen(Cell{75, 75}.ToVector3());
        input.KeyDown(key);
        Wait(0.5, 1 / 60.0);
        input.KeyUp(key);
        Wait(1, 1 / 60.0);
        return before - eye->WorldToScreen(Cell{75, 75}.ToVector3());
    };
    const Vector2 right = wayWhileHeld(Engine::Key::Right);
    EXPECT_GT(right.x, 300);
    EXPECT_NEAR(right.y, 0, 1);
    const Vector2 down = wayWhileHeld(Engine::Key::Down);
    EXPECT_NEAR(down.x, 0, 1);
    // Screen y grows upwards: a view going down lifts the cell, so before minus after is negative.
    EXPECT_LT(down.y, -150);
    std::vector<std::string> notes;
    modes.StartInputMode(std::make_shared<NotedMode>(notes));
    // While a mode runs the arrow key leaves the view alone, but D still moves it.
    EXPECT_NEAR(wayWhileHeld(Engine::Key::Right).x, 0, 1);
    EXPECT_GT(wayWhileHeld(Engine::Key::D).x, 300);
}

TEST_F(ParkInputTest, StopsWhenTouchedAndStandsLongFrames) {
    Look({75, 75});
    Drag({600, 300}, {-200, 0});
    input.Release({400, 300});
    Step(0);  // Paused.
    Step();
    input.Press({400, 300});
    Step();
    const Engine::Vector3 stopped = camera->GetCurrentWorldViewPosition();
    // A single frame of 2 s would show any speed left over from the coasting.
    Step(2);
    EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near(stopped));
}

TEST_F(ParkInputTest, SpringsBackIntoThePark) {
    struct Case {
        Cell target;
        float x, y;  // Where the view comes to rest.
    };
    // The frames of half a second check that the view also settles when the spring is stepped
    // coarsely.
    for (const double frame : {1 / 60.0, 0.5}) {
        // The park spans 50 to 100. The view may rest 5 beyond it on three sides, at 45 or 105,
        // but goes no further than 93 towards high y. The last target lies inside and is kept.
        for (const Case& place : {Case{{0, 75}, 45, 75}, Case{{200, 75}, 105, 75}, Case{{75, 0}, 75, 45},
                                  Case{{75, 200}, 75, 93}, Case{{60, 60}, 60, 60}}) {
            const auto message = FocusTransformMessage(camera.Get(), place.target.ToVector3());
            client.Get<Core::IMessageBus>().Publish(message);
            Wait(3, frame);
            EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near({place.x, 0, -place.y}, 0.1F));
        }
    }
}

TEST_F(ParkInputTest, ZoomsAroundTheWheel) {
    Look({75, 75});
    const Engine::Vector3 pointed = GroundAt({900, 200});
    input.Scroll({900, 200}, -2);
    Wait(1, 1 / 60.0);
    // Each notch backwards enlarges the size by 15 percent: from 8 two of them lead to 8 * 1.15 *
    // 1.15 = 10.58.
    EXPECT_THAT(eye->Size(), FloatNear(8 * 1.15F * 1.15F, 0.01F));
    EXPECT_THAT(GroundAt({900, 200}), Near(pointed));
    // 50 notches run far past the limits, so the size has to end exactly on 6 or 20.
    for (const auto& [wheel, size] : {std::pair{50.0F, 6.0F}, std::pair{-50.0F, 20.0F}}) {
        input.Scroll({640, 360}, wheel);
        Wait(2, 1 / 60.0);
        EXPECT_EQ(eye->Size(), size);
    }
    Engine::SceneObject& nextStart = client.application.Scene.Add("next start");
    const auto& nextEye = nextStart.Add<Engine::Camera>();
    nextStart.Add<CameraComponent>();
    // A camera set up later takes over the zoom, which the loop above left at 20.
    EXPECT_EQ(nextEye.Size(), eye->Size());
}

TEST_F(ParkInputTest, ZoomsBetweenTwoFingers) {
    Look({75, 75});
    input.Press({600, 300}, 0);
    input.Press({800, 300}, 1);
    Step();
    const Engine::Vector3 left = GroundAt({600, 300});
    const Engine::Vector3 right = GroundAt({800, 300});
    // The fingers go from 200 to 240 pixels apart. That zooms in by 1.2, from 8 to about 6.67,
    // which stays above the smallest size of 6.
    input.Move({590, 340}, 0);
    input.Move({830, 340}, 1);
    Step();
    Step();
    EXPECT_THAT(GroundAt({590, 340}), Near(left));
    EXPECT_THAT(GroundAt({830, 340}), Near(right));
    input.Release({830, 340}, 1);  // The other finger goes on alone.
    Step();
    input.Move({500, 340}, 0);
    Step();
    EXPECT_THAT(GroundAt({500, 340}), Near(left, 0.1F));
}

TEST_F(ParkInputTest, GivesTapsAndDragsToTheCurrentMode) {
    Look({75, 75});
    std::vector<std::string> notes;
    modes.StartInputMode(std::make_shared<NotedMode>(notes));
    input.Press(PixelsOf({76, 75}));
    input.Release(PixelsOf({76, 75}));
    Step();
    // Press and release fall into one frame, and still the mode hears of both, with the cell it is
    // over set before the click.
    EXPECT_THAT(notes, ElementsAre("start", "down [76:75]", "over [76:75]", "up [76:75]", "click [76:75]"));

    notes.clear();
    const Engine::Vector3 view = camera->GetCurrentWorldViewPosition();
    input.Press(PixelsOf({76, 75}));
    input.Move(PixelsOf({78, 75}));
    Step();
    EXPECT_THAT(notes, ElementsAre("down [76:75]", "over [78:75]"));
    EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near(view));
    input.Move({1279, 360});  // The camera follows to the edge of the screen.
    Wait(0.2, 1 / 30.0);
    EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near(view, 1.5F)) << "It gives the hand a moment.";
    Wait(0.8, 1 / 30.0);
    const Engine::Vector3 later = camera->GetCurrentWorldViewPosition();
    Wait(0.2, 1 / 30.0);
    // By now the speed is full: 0.2 s add about 7.1 on both x and z, some 10 units straight to the
    // right on the screen, or 50 a second.
    EXPECT_THAT(camera->GetCurrentWorldViewPosition(), Near(later + Engine::Vector3{7.1F, 0, 7.1F}, 1.5F));
    input.Release({1279, 360});
    Step();

    Look({75, 75});
    notes.clear();
    Drag(PixelsOf({70, 75}), {-100, 0});  // Outside of what the mode is about.
    EXPECT_THAT(notes, testing::IsEmpty());
    EXPECT_GT((camera->GetCurrentWorldViewPosition() - view).Length(), 2);
}

// It ends where something is being placed, but the ground has come along.
TEST_F(ParkInputTest, ADragWithinOneLongFrameMovesThePark) {
    Look({75, 75});
    std::vector<std::string> notes;
    modes.StartInputMode(std::make_shared<NotedMode>(notes));
    notes.clear();
    const Vector2 from = PixelsOf({72, 75});
    const Vector2 to = PixelsOf({77, 75});
    const Engine::Vector3 grabbed = GroundAt(from);
    input.Press(from);
    input.Move(to);
    input.Release(to);
    Step();
    // The place of the press decides: x 72 is outside the hot zone, so the mode hears nothing
    // although the finger ends at 77, inside it.
    EXPECT_THAT(notes, testing::IsEmpty());
    EXPECT_THAT(GroundAt(to), Near(grabbed));
}

TEST_F(ParkInputTest, AModeBeginsWhereThePlayerDraggedBefore) {
    Look({75, 75});
    Drag(PixelsOf({78, 73}), {-50, 0});
    std::vector<std::string> notes;
    modes.StartInputMode(std::make_shared<NotedMode>(notes));
    // The ground came along with the finger, which is therefore still over 78,73 after its 50
    // pixels. The mode learns the cell before Start, so Start can already use it.
    EXPECT_THAT(notes, ElementsAre("over [78:73]", "start"));
}

TEST_F(ParkInputTest, LeavesModesInOrder) {
    std::vector<std::string> first, second;
    const auto mode = std::make_shared<NotedMode>(first);
    mode->Ended = [&] { modes.StartInputMode(std::make_shared<NotedMode>(second)); };
    modes.StartInputMode(mode);
    int changes = 0;
    modes.OnInputModeChanged.Connect([&] { ++changes; });
    modes.StopInputMode(InputModeStop::Commit);  // It goes on with the next copy of its card.
    EXPECT_THAT(first, ElementsAre("start", "commit"));
    EXPECT_THAT(second, ElementsAre("start"));
    EXPECT_FALSE(modes.IsDefaultInputMode());
    // The commit and the start nested in it are reported as a single change.
    EXPECT_EQ(changes, 1);
    client.Get<Core::IMessageBus>().Publish(Core::DeInitializeApplicationMessage(camera.Get()));
    // Shutting down cancels the mode that is running and leads back to the default one.
    EXPECT_THAT(second, ElementsAre("start", "cancel"));
    EXPECT_TRUE(modes.IsDefaultInputMode());
}

}  // namespace
}  // namespace Verantis::Pavilo
