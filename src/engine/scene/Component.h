#pragma once

#include <functional>

#include "engine/base/Object.h"
#include "engine/base/Task.h"

namespace Engine {

class SceneObject;
class Scene;

// What gives a scene object its looks or behaviour. Subclasses override the callbacks that they need; a component
// without OnFrame or OnLateFrame costs nothing per frame. An error in a callback is logged and the others go on.
class Component : public Object {
public:
    SceneObject& Host() const { return *host; }  // The scene object that carries this component.
    Scene& InScene() const;

    bool Enabled() const { return enabled; }
    void SetEnabled(bool value);
    bool Running() const { return running; }  // Enabled, and its object is active with all its parents.
    void Destroy();                           // Gone for every look-up at once, freed at the end of the frame.
    bool Destroyed() const { return destroyed; }

    // Tasks end when the object is deactivated or destroyed, not when only the component is disabled.
    TaskHandle Start(Task task, const char* name = "");
    TaskHandle After(double gameSeconds, std::function<void()> action, const char* name = "");
    void StopTasks();
    void StopTasks(const char* name);

    // The callbacks, in the order in which they come.
    // Once, at the first activation, inside Add or SetActive; in layouts as soon as they are built, also while hidden.
    virtual void OnCreated() {}
    virtual void OnEnabled() {}  // Each time that it begins to run, at once; everything below is created already.
    virtual void OnStarted() {}  // Once, before the first frame step: whoever made the object has set its fields.
    virtual void OnFrame(float /*gameSeconds*/) {}
    virtual void OnLateFrame() {}  // After all steps, tasks and tweens, before layout and drawing.
    virtual void OnDisabled() {}   // Each time, also before the destruction.
    virtual void OnDestroyed() {}  // Only if it was created.
    virtual void OnMoved(SceneObject& /*oldParent*/) {}  // To another parent, or place among its siblings.
    virtual void OnPlaceChanged() {}  // In the world; told once until somebody asks for the new place. Or its layer.

private:
    friend class SceneObject;
    friend class Scene;
    enum Steps : unsigned char { NoSteps = 0, FrameStep = 1, LateStep = 2, PlaceStep = 4 };

    void Moved(SceneObject& oldParent);
    void Wake();
    void UpdateRunning();  // Runs the callbacks that the activity of the object and the enabled flag ask for.
    void End();

    SceneObject* host = nullptr;
    unsigned char steps = NoSteps;  // Which of the frequent callbacks the class overrides.
    bool enabled = true;
    bool created = false;
    bool started = false;
    bool running = false;
    bool destroyed = false;
    bool hasTasks = false;
};

}  // namespace Engine
