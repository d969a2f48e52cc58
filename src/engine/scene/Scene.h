#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Task.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// All scene objects, and the part of the frame that steps their components.
class Scene {
public:
    explicit Scene(Tasks& tasks);
    Scene(const Scene&) = delete;
    ~Scene();

    SceneObject& Add(std::string name, bool active = true) { return root->AddChild(std::move(name), active); }
    SceneObject& Root() const { return *root; }
    SceneObject* Find(std::string_view name) const { return root->FindBelow(name); }
    template <class T>
    T* FindComponent() const {
        return root->GetBelow<T>();
    }

    void StepFrame(float gameSeconds);  // Starts what is new, then steps the components.
    void StepLate();
    void FreeDestroyed();

    Tasks& GetTasks() const { return tasks; }

private:
    friend class SceneObject;
    friend class Component;

    void StartNew();
    void Unlist(Component& component);

    Tasks& tasks;
    int lastId = 0;
    std::vector<Component*>
        toStart;  // In these lists a component that ends is nulled, so they can be walked meanwhile.
    std::vector<Component*> stepped;
    std::vector<Component*> steppedLate;
    std::vector<Ref<SceneObject>> toDestroy;
    std::vector<std::unique_ptr<SceneObject>> destroyedObjects;
    std::vector<std::unique_ptr<Component>> destroyedComponents;
    std::unique_ptr<SceneObject> root;
};

}  // namespace Engine
