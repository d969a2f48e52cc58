/*
 * Turns the engine's created, enabled and disabled events into the steps that game views override,
 * running the Frame step before the view's own each time. It also runs one repeating timer per
 * view, which ends when the view is hidden. The free functions at the end find a view among an
 * object's children or make it from its layout.
 */
#include "ui/ViewModelBehavior.h"

#include "core/ILocalization.h"
#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/layout/Layouts.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

namespace {
constexpr double SecondsToLateInit = 0.1;
}

ViewModelBehavior::ViewModelBehavior() : Listener(Service<IMessageBus>()) {}

void ViewModelBehavior::OnCreated() {
    FrameAwake();
    OnAwake();
}

void ViewModelBehavior::OnEnabled() {
    // Set back at each showing, so IsInitialized is false while Init runs and stays false if Init
    // throws.
    initialized = false;
    FrameInit();
    Init();
    initialized = true;
    After(SecondsToLateInit, [this] {
        FrameLateInit();
        LateInit();
    });
}

void ViewModelBehavior::OnDisabled() {
    // Before DeInit, so that no tick reaches a view that has already been taken down.
    StopTimer();
    Guard(TypeNameOf(*this) + ".DeInit", [this] {
        FrameDeInit();
        DeInit();
    });
    StopListening();  // In any case: otherwise it would hear everything twice the next time.
}

void ViewModelBehavior::StartTimer(float seconds) {
    // Otherwise a second call would leave two loops running, both with the new interval.
    StopTimer();
    timerInterval = seconds;
    // The task's name must match the one in StopTimer, which finds the task by it.
    Start(TimerEvent(), "TimerEvent");
}

void ViewModelBehavior::StopTimer() { StopTasks("TimerEvent"); }

// Has no end of its own: only stopping the task ends it. It waits before each tick, so the first
// comes one interval after the start.
Task ViewModelBehavior::TimerEvent() {
    for (;;) {
        co_await Seconds(timerInterval);
        OnTimerTick();
    }
}

void ViewModelBehavior::ShowPopup(const std::string& text, const std::optional<std::string>& title,
                                  const std::string& icon) {
    // Only a missing title becomes the general error; an empty one is passed on as it is.
    bus->Publish(ShowTextMessage(this, text, title ? *title : Loca::Get("general_error"), icon));
}

View* FindView(const SceneObject& parent, TypeId type) {
    for (size_t index = 0; index < parent.ChildCount(); ++index) {
        for (const auto& component : parent.Child(index).Components()) {
            auto* view = dynamic_cast<View*>(component.get());
            // The exact class is compared, so a view of a derived class does not count. Only
            // direct children are searched, not their children.
            if (view && TypeId::OfObject(*view) == type) return view;
        }
    }
    return nullptr;
}

View* FindOrMakeView(SceneObject& parent, TypeId type) {
    if (View* view = FindView(parent, type)) return view;
    Layouts& layouts = Application::Current().GetLayouts();
    if (layouts.Has(type.Name())) {
        SceneObject& made = layouts.Find(type.Name()).InstantiateInactive(parent);
        // Searched again, because a layout of that name need not carry a view of that class. If it
        // does not, what was made is destroyed and null returned.
        if (View* view = FindView(parent, type)) return view;
        made.Destroy();
    }
    Logger::Log("There is no view " + type.FullName() + " with a layout", LogLevel::Warning);
    return nullptr;
}

}  // namespace Verantis::Core
