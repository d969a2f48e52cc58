/*
 * Runs the life of components and the steps of a frame. UpdateRunning compares what a component
 * should do with what it does, calls the callbacks for the difference and queues new ones in
 * toStart. StartNew moves those with frame callbacks on to the step lists, which StepFrame and
 * StepLate walk. What is destroyed gets its last callbacks at once, but its memory is held by the
 * scene until FreeDestroyed.
 */
#include "engine/scene/Scene.h"

#include <algorithm>

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Engine {

namespace {

// Runs one callback of a component: whatever fails there is logged, and the frame goes on.
template <class Callback>
void Guard(const Component& component, const char* callback, Callback&& run) {
    try {
        run();
    } catch (...) {
        LogException(TypeNameOf(component) + "." + callback);
    }
}

template <class T>
void Forget(std::vector<T*>& list, const T* item) {
    std::replace(list.begin(), list.end(), const_cast<T*>(item), static_cast<T*>(nullptr));
}

}  // namespace

// --- Component

Scene& Component::InScene() const { return host->InScene(); }

void Component::SetEnabled(bool value) {
    if (enabled == value || destroyed) return;
    enabled = value;
    UpdateRunning();
}

void Component::Wake() {
    // Marked before the callback, so that OnCreated comes once even if it leads back here.
    if (destroyed || std::exchange(created, true)) return;
    Guard(*this, "OnCreated", [this] { OnCreated(); });
}

void Component::UpdateRunning() {
    if (host->activeInHierarchy) Wake();
    // Worked out after Wake, because OnCreated may have disabled or destroyed the component, or
    // deactivated its object.
    const bool shouldRun = enabled && !destroyed && host->activeInHierarchy;
    if (running == shouldRun) return;
    // Stored before the callbacks, so that a nested call from one of them compares with the new
    // state.
    running = shouldRun;
    if (!running) {
        Guard(*this, "OnDisabled", [this] { OnDisabled(); });
        return;
    }
    // A component that is disabled and enabled again before its start is queued twice; StartNew
    // skips the second entry because started is set by then.
    if (!started) InScene().toStart.push_back(this);
    Guard(*this, "OnEnabled", [this] { OnEnabled(); });
}

void Component::Moved(SceneObject& oldParent) {
    if (created) Guard(*this, "OnMoved", [&] { OnMoved(oldParent); });
}

void Component::Destroy() {
    if (destroyed) return;
    End();
    // Looked up only after End, whose callbacks may add components and so shift the list. Moving
    // the pointer over keeps this object alive while its own code is still running.
    auto& siblings = host->components;
    const auto self = std::ranges::find_if(siblings, [this](const auto& item) { return item.get() == this; });
    InScene().destroyedComponents.push_back(std::move(*self));
    siblings.erase(self);
}

void Component::End() {
    // Set first: it makes UpdateRunning settle on not running, which brings OnDisabled before
    // OnDestroyed.
    destroyed = true;
    if (running) UpdateRunning();
    StopTasks();
    if (created) Guard(*this, "OnDestroyed", [this] { OnDestroyed(); });
    InScene().Unlist(*this);
    EndReferences();
}

TaskHandle Component::Start(Task task, const char* name) {
    if (destroyed || !host->activeInHierarchy) {
        LogWarning(TypeNameOf(*this) + " can't start a task: its object " + host->Name() + " is not active");
        return {};
    }
    hasTasks = true;
    return InScene().GetTasks().Start(this, std::move(task), name);
}

TaskHandle Component::After(double gameSeconds, std::function<void()> action, const char* name) {
    return Start(RunAfter(Seconds(gameSeconds), std::move(action)), name);
}

void Component::StopTasks() {
    // The flag spares components that have not started a task the call to Tasks.
    if (std::exchange(hasTasks, false)) InScene().GetTasks().StopAll(this);
}

// hasTasks stays set, since tasks with other names may remain.
void Component::StopTasks(const char* name) { InScene().GetTasks().StopAll(this, name); }

// --- Scene

Scene::Scene(Tasks& tasks) : tasks(tasks), root(new SceneObject(*this, nullptr, "scene", true)) {
    // Set by hand, because UpdateActivity asks for an active parent and the root has none.
    root->activeInHierarchy = true;
}

Scene::~Scene() {
    // Done while the members still exist: ending components reach the step lists and the Tasks,
    // which therefore must outlive the scene.
    root->DestroyChildren();
    FreeDestroyed();
}

void Scene::StartNew() {
    // The size is read anew each round, so what OnStarted adds to active objects starts in the
    // same pass. A component that isn't running is dropped here, and UpdateRunning queues it again
    // when it runs.
    for (size_t index = 0; index < toStart.size(); ++index) {
        Component* component = toStart[index];
        if (!component || !component->running || component->started) continue;
        component->started = true;
        // Listed before OnStarted, so that Unlist finds the entry if the component is destroyed in
        // there.
        if (component->steps & Component::FrameStep) stepped.push_back(component);
        if (component->steps & Component::LateStep) steppedLate.push_back(component);
        Guard(*component, "OnStarted", [component] { component->OnStarted(); });
    }
    toStart.clear();
}

void Scene::StepFrame(float gameSeconds) {
    StartNew();
    for (size_t index = 0; index < stepped.size(); ++index) {
        Component* component = stepped[index];
        if (!component || !component->running) continue;
        Guard(*component, "OnFrame", [=] { component->OnFrame(gameSeconds); });
    }
    std::erase(stepped, nullptr);
}

void Scene::StepLate() {
    StartNew();  // What tasks and tweens have made is started before it is drawn.
    // A component that was started just above has its first OnLateFrame in this frame, but its
    // first OnFrame in the next.
    for (size_t index = 0; index < steppedLate.size(); ++index) {
        Component* component = steppedLate[index];
        if (!component || !component->running) continue;
        Guard(*component, "OnLateFrame", [=] { component->OnLateFrame(); });
    }
    std::erase(steppedLate, nullptr);
}

void Scene::Unlist(Component& component) {
    if (!component.started) Forget(toStart, &component);
    if (component.steps & Component::FrameStep) Forget(stepped, &component);
    if (component.steps & Component::LateStep) Forget(steppedLate, &component);
}

void Scene::FreeDestroyed() {
    // The list is swapped out first: a DestroyLater from a callback in this loop waits for the
    // next call.
    for (const Ref<SceneObject>& object : std::exchange(toDestroy, {})) {
        if (object) object->Destroy();
    }
    // Destructors may destroy more, which lands in the emptied members and is freed in another
    // round. Both locals are freed at the end of each round.
    while (!destroyedObjects.empty() || !destroyedComponents.empty()) {
        const auto components = std::move(destroyedComponents);
        const auto objects = std::move(destroyedObjects);
        destroyedComponents.clear();
        destroyedObjects.clear();
    }
}

}  // namespace Engine
