#pragma once

#include <gtest/gtest.h>

#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/data/Files.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Renderer.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/Label.h"
#include "tests/TemporaryFolder.h"
#include "ui/LoadingScreenMessages.h"
#include "ui/Navigator.h"
#include "ui/PopupManager.h"

namespace Verantis::Core {

// The screen with its windows and popups, but neither a back end nor texts: a key is its own text. Frames are stepped
// by hand.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        services.RegisterSingleton<IMessageBus, MessageBus>();
        ServiceLocator::Publish(&services);
        bus = services.GetService<IMessageBus>();
        application.GetLayouts().Find("Screen").Instantiate(application.GetInterface());
        bus->Publish(HideLoadingScreenMessage(&services));
        Wait(0.1);
    }
    ~ScreenTest() override { ServiceLocator::Publish(nullptr); }

    void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += 1.0 / 30) application.Step(1.0 / 30);
    }
    Engine::SceneObject* Find(const std::string& name) const { return application.Scene.Find(name); }
    bool Shows(const std::string& name) const {
        const Engine::SceneObject* object = Find(name);
        return object && object->ActiveInHierarchy();
    }
    std::string Read(const std::string& name) const {
        const auto* label = Engine::Need(Find(name)).GetBelow<Engine::Label>();
        return label ? label->Text() : "";
    }
    void Tap(const Engine::SceneObject& object) {
        const auto& widget = Engine::Need(object.Get<Engine::Widget>());
        const auto place = application.GetInterface().GetCamera().WorldToScreen(widget.WorldBounds().center);
        application.GetInput().Press(place);
        application.Step(1.0 / 30);
        application.GetInput().Release(place);
        application.Step(1.0 / 30);
    }

    TemporaryFolder folder;
    ServiceManager services;
    Engine::Application application{{.ContentFolder = CONTENT_FOLDER "/builtin", .DataFolder = folder.Path}};
    IMessageBus* bus = nullptr;
};

}  // namespace Verantis::Core
