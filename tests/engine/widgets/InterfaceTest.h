/*
 * Runs an interface whose time moves on just when a test asks for it. Frames takes clock, input,
 * scene, tasks, tweens, layout and renderer through one frame in a fixed order. Click, Drag and
 * Release feed the pointer to Input, which asks the interface what lies under a position, and then
 * run frames so that widgets can react.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"

namespace Engine {

// An interface of 1920 x 1080 units, each one pixel, whose frames are stepped by hand.
class InterfaceTest : public testing::Test {
protected:
    InterfaceTest() { renderer.DrawsFrames = false; }
    void Frames(int count = 1, double seconds = 1.0 / 30) {
        for (int frame = 0; frame < count; ++frame) {
            clock.BeginFrame(seconds);
            input.BeginFrame();
            scene.StepFrame(clock.FrameTime());
            tasks.StepFrame();
            Tween::StepAll(clock);
            scene.StepLate();
            Widget::LayOutChanged();
            renderer.DrawFrame();
            tasks.StepEndOfFrame();
            scene.FreeDestroyed();
        }
    }
    template <class T>
    T& Add(SceneObject& parent, const char* name, Vector2 size = {}) {
        // Without a size the widget keeps the one it has or gets from its layout.
        auto& widget = parent.AddChild(name).Add<T>();
        if (size != Vector2{}) widget.SetSize(size);
        return widget;
    }
    // The middle of a widget on the screen.
    Vector2 At(const Widget& widget) const {
        const Bounds bounds = widget.WorldBounds();
        return interface.GetCamera().WorldToScreen(bounds.center);
    }
    void Click(Vector2 position) {
        input.Press(position);
        input.Release(position);
        Frames();
    }
    // Leaves the finger down, so that a test can look at the middle of a drag; Release lifts it
    // where it is. A frame passes after each step, so the number of steps sets the speed: 400
    // units in 10 steps are 40 a frame.
    void Drag(Vector2 from, Vector2 way, int steps = 10) {
        input.Press(from);
        for (int step = 1; step <= steps; ++step) {
            input.Move(from + way * (static_cast<float>(step) / static_cast<float>(steps)));
            Frames();
        }
    }
    void Release() {
        input.Release(input.Main().Position);
        Frames();
    }

    // The order matters: what stands below is built from what stands above.
    Clock clock;
    Tasks tasks{clock};
    Renderer renderer{1920, 1080};
    Scene scene{tasks};
    Interface& interface = Interface::Create(scene, renderer);
    SceneObject& root = interface.Host();
    Input input{clock, [this](Vector2 position) { return interface.ObjectAt(position); }};
};

}  // namespace Engine
