/*
 * Gives tests an application with the built-in content and an empty interface, into which Show
 * puts a layout written in the test. The layout goes as a file into a temporary copy of the
 * built-in ones, so it can use their pieces while the real content stays untouched. Tap and Drag
 * feed the pointer input and step the frames themselves; Step lets further ones pass. Show has to
 * come before Find, which searches below the interface.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <optional>
#include <string>

#include "engine/app/Application.h"
#include "engine/data/Files.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "tests/TemporaryFolder.h"

// The interface with its pieces and art, but no game behind it. Frames are stepped by hand.
class UiTest : public testing::Test {
protected:
    // Builds a layout that only this test has.
    template <class View>
    View& Show(const std::string& xml) {
        // Copied with the first Show of a test; later calls find the folder and keep it.
        if (!std::filesystem::exists(folder.Path / "layouts")) {
            std::filesystem::copy(CONTENT_FOLDER "/builtin/layouts", folder.Path / "layouts",
                                  std::filesystem::copy_options::recursive);
        }
        // Each call writes over the same file, so the layouts are read again from the folder
        // afterwards. Emplacing them destroys the earlier set.
        Engine::WriteFile(folder.Path / "layouts/ForThisTest.xml", "<layout>" + xml + "</layout>");
        layouts.emplace(folder.Path / "layouts");
        auto& view = layouts->Find("ForThisTest").Instantiate<View>(application.GetInterface());
        Step();
        return view;
    }
    // Zero or fewer frames step nothing.
    void Step(int frames = 1) {
        while (frames-- > 0) application.Step(1.0 / 30);
    }

    Engine::SceneObject& Find(const std::string& control) {
        return Engine::Need(application.GetInterface().Host().FindBelow(control));
    }
    // The middle of the widget in screen coordinates, as the pointer input takes them.
    Engine::Vector2 At(const Engine::SceneObject& object) const {
        const auto& widget = Engine::Need(object.Get<Engine::Widget>());
        return application.GetInterface().GetCamera().WorldToScreen(widget.WorldBounds().center);
    }
    // The place is measured again for the release, so a control that moves when pressed is still
    // hit. Two frames follow, to let the click take effect.
    void Tap(const Engine::SceneObject& object) {
        application.GetInput().Press(At(object));
        Step();
        application.GetInput().Release(At(object));
        Step(2);
    }
    // Starts from a point on the screen and not from an object. Each frame adds an equal share of
    // the way: 100 in 10 frames makes 10 a frame, and the last move ends exactly where the release
    // happens.
    void Drag(Engine::Vector2 from, Engine::Vector2 way, int frames = 10) {
        application.GetInput().Press(from);
        for (int frame = 1; frame <= frames; ++frame) {
            application.GetInput().Move(from + way * (static_cast<float>(frame) / static_cast<float>(frames)));
            Step();
        }
        application.GetInput().Release(from + way);
        Step();
    }
    // PICTURES=/tmp/pictures build/test/tests --gtest_filter='Lists*' keeps what each test showed at its end.
    void TearDown() override {
        const char* pictures = std::getenv("PICTURES");
        if (!pictures) return;
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        Engine::WriteFile(std::filesystem::path(pictures) / (name + ".png"),
                          application.GetRenderer().Screenshot().EncodePng());
    }

    // Declared before the application, which is given its path, and so destroyed after it.
    TemporaryFolder folder;
    Engine::Application application{{.ContentFolder = CONTENT_FOLDER "/builtin", .DataFolder = folder.Path}};
    // Empty until the first Show.
    std::optional<Engine::Layouts> layouts;
};
