#include "ui/ViewModelBehavior.h"

#include "backend/ILocalization.h"
#include "core/Logger.h"
#include "engine/app/Application.h"
#include "ui/Popups.h"

namespace Verantis::Core {

namespace {
constexpr double SecondsToLateInit = 0.1;
}

void ViewModelBehavior::OnCreated() {
    RegisterServices();
    OnAwake();
}

void ViewModelBehavior::OnEnabled() {
    Init();
    After(SecondsToLateInit, [this] { LateInit(); });
}

void ViewModelBehavior::OnDisabled() {
    DeInit();
    for (MessageSubscriptionToken& token : std::exchange(tokens, {})) token.Dispose();
}

void ViewModelBehavior::RegisterServices() { bus = ServiceLocator::Get<IMessageBus>(); }

void ViewModelBehavior::StartTimer(float seconds) {
    timerInterval = seconds;
    Start(TimerEvent(), "TimerEvent");
}

void ViewModelBehavior::StopTimer() { StopTasks("TimerEvent"); }

Engine::Task ViewModelBehavior::TimerEvent() {
    for (;;) {
        co_await Engine::Seconds(timerInterval);
        OnTimerTick();
    }
}

void ViewModelBehavior::ShowPopup(const std::string& text, const std::optional<std::string>& title,
                                  const std::string& icon) {
    bus->Publish<ShowPopupMessage>(ShowTextMessage(this, text, title ? *title : Loca::Get("general_error"), icon));
}

Engine::View* FindView(const Engine::SceneObject& parent, Engine::TypeId type) {
    for (size_t index = 0; index < parent.ChildCount(); ++index) {
        for (const auto& component : parent.Child(index).Components()) {
            auto* view = dynamic_cast<Engine::View*>(component.get());
            if (view && Engine::TypeId::OfObject(*view) == type) return view;
        }
    }
    return nullptr;
}

Engine::View* FindOrMakeView(Engine::SceneObject& parent, Engine::TypeId type) {
    if (Engine::View* view = FindView(parent, type)) return view;
    Engine::Layouts& layouts = Engine::Application::Current().GetLayouts();
    if (layouts.Has(type.Name())) {
        Engine::SceneObject& made = layouts.Find(type.Name()).InstantiateInactive(parent);
        if (Engine::View* view = FindView(parent, type)) return view;
        made.Destroy();
    }
    Logger::Log("There is no view " + type.FullName() + " with a layout", LogLevel::Warning);
    return nullptr;
}

}  // namespace Verantis::Core
