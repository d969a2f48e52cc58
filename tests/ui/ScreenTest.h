/*
 * Sets up the real screen layout inside an application without a player's game, and gives tests
 * the means to act on it. Show adds a test's own layout, Tap and Drag feed the pointer input, and
 * Wait steps the frames in which the interface reacts. Shows and Read then tell what is to be
 * seen. Objects are found by name in the scene, and time passes just when a helper or a test steps
 * the application.
 */
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Files.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "tests/Folders.h"
#include "tests/TemporaryFolder.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

// The screen with its windows and popups, but neither a back end nor texts: a key is its own text. Frames are stepped
// by hand.
class ScreenTest : public testing::Test {
protected:
    // The message bus is registered and the services are published before the screen is built, so
    // that its views can look them up from the start.
    ScreenTest() {
        services.RegisterSingleton<IMessageBus, MessageBus>();
        ServiceLocator::Publish(&services);
        bus = services.GetService<IMessageBus>();
        application.GetLayouts().Find("Screen").Instantiate(application.GetInterface());
        bus->Publish(HideLoadingScreenMessage(&services));
        Wait(0.1);
    }
    // The locator holds a pointer to a member of this fixture. The destructor's body runs before
    // the members are destroyed, so the pointer is gone before its target.
    ~ScreenTest() override { ServiceLocator::Publish(nullptr); }

    // Puts a layout that only this test has below everything else, and gives its view.
    template <class View>
    View& Show(const std::string& element) {
        auto& view = application.GetLayouts().Read(element).Instantiate<View>(application.GetInterface());
        view.Host().SetIndex(0);
        Wait(0.1);
        return view;
    }

    void Wait(double seconds) {
        // Steps whole frames of a thirtieth of a second and so rounds up: Wait(0.03) steps one
        // frame, Wait(0.25) eight.
        for (double passed = 0; passed < seconds; passed += 1.0 / 30) application.Step(1.0 / 30);
    }
    Engine::SceneObject* Find(const std::string& name) const { return application.Scene.Find(name); }
    // False for a name that is not in the scene as well as for an object hidden by itself or by a
    // parent.
    bool Shows(const std::string& name) const {
        const Engine::SceneObject* object = Find(name);
        return object && object->ActiveInHierarchy();
    }
    // An object without a label reads like one whose label is empty.
    std::string Read(const std::string& name) const {
        const auto* label = Engine::Need(Find(name)).GetBelow<Engine::Label>();
        return label ? label->Text() : "";
    }
    // The middle of the widget in screen coordinates, which is what the pointer input takes.
    Engine::Vector2 PlaceOf(const Engine::SceneObject& object) const {
        const auto& widget = Engine::Need(object.Get<Engine::Widget>());
        return application.GetInterface().GetCamera().WorldToScreen(widget.WorldBounds().center);
    }
    // A drag of no length: press and release are one frame apart, so the interface sees the
    // pointer down.
    void Tap(const Engine::SceneObject& object) { Drag(object, {}, 1); }
    // The way is cut into equal shares, so {80, 0} in 10 frames moves the pointer by 8 a frame.
    // The start is measured once, and an object that moves meanwhile is not followed.
    void Drag(const Engine::SceneObject& object, Engine::Vector2 way, int frames = 10) {
        const Engine::Vector2 place = PlaceOf(object);
        application.GetInput().Press(place);
        for (int frame = 1; frame <= frames; ++frame) {
            application.GetInput().Move(place + way * (static_cast<float>(frame) / static_cast<float>(frames)));
            application.Step(1.0 / 30);
        }
        application.GetInput().Release(place + way);
        application.Step(1.0 / 30);
    }

    // PICTURES=/tmp/pictures build/test/tests --gtest_filter='Lists*' keeps what each test showed at its end.
    void TearDown() override {
        const char* pictures = std::getenv("PICTURES");
        if (!pictures) return;
        const std::string name = testing::UnitTest::GetInstance()->current_test_info()->name();
        Engine::WriteFile(std::filesystem::path(pictures) / (name + ".png"),
                          application.GetRenderer().Screenshot().EncodePng());
    }

    // The order of these members matters: the application is given the folder's path, and being
    // declared last of the three it is destroyed before the services and the folder.
    TemporaryFolder folder;
    ServiceManager services;
    Engine::Application application{{.ContentFolder = ContentFolder("builtin"), .DataFolder = folder.Path}};
    IMessageBus* bus = nullptr;
};

}  // namespace Verantis::Core
