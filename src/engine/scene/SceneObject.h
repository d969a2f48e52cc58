#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

// Which objects a camera draws and pointers reach. Children are made in the layer of their parent.
enum class Layer : unsigned char { Park, Interface, Preview };

// A named place in the scene with children and components. It owns both; everybody else holds a Ref.
class SceneObject final : public Object {
public:
    ~SceneObject() override;

    const std::string& Name() const { return name; }
    void SetName(std::string value) { name = std::move(value); }
    int Id() const { return id; }  // Grows with every object that is made.
    Scene& InScene() const { return *scene; }

    // Hierarchy
    SceneObject& AddChild(std::string childName, bool isActive = true);
    SceneObject* Parent() const { return parent; }
    void SetParent(SceneObject* newParent);  // Null: the root of the scene. Local values stay.
    size_t ChildCount() const { return children.size(); }
    SceneObject& Child(size_t index) const { return *children[index]; }
    std::vector<SceneObject*> Children() const;  // A copy: safe while children come and go.
    size_t Index() const;                        // Among the children of its parent.
    void SetIndex(size_t index);
    SceneObject* FindChild(std::string_view childName) const;  // Direct children only.
    SceneObject* FindBelow(std::string_view childName) const;  // Depth first, with inactive ones.
    bool IsBelow(const SceneObject* ancestor) const;           // Also true for itself.

    // Activity
    bool Active() const { return active; }                        // Its own flag.
    bool ActiveInHierarchy() const { return activeInHierarchy; }  // And that of all its parents.
    void SetActive(bool value);
    void Wake(bool withInactive = true);  // Creates all components in it, which otherwise waits for their activation.
    void Destroy();                       // Gone for every look-up at once, freed at the end of the frame.
    void DestroyLater();  // Gone from its place at once, destroyed at the end of the frame: its own code may still run.
    void DestroyChildren();
    bool Destroyed() const { return destroyed; }

    Layer InLayer() const { return layer; }
    void SetLayer(Layer value);  // With everything below.

    // Place
    Vector3 LocalPosition() const { return localPosition; }
    Quaternion LocalRotation() const { return localRotation; }
    Vector3 LocalScale() const { return localScale; }
    void SetLocalPosition(Vector3 value);
    void SetLocalRotation(Quaternion value);
    void SetLocalScale(Vector3 value);
    Vector3 Position() const { return ToWorld().origin; }
    void SetPosition(Vector3 world);
    Quaternion Rotation() const;
    const Matrix& ToWorld() const;
    Vector3 WorldToLocal(Vector3 point) const { return ToWorld().Inverse().Point(point); }

    // Components
    template <std::derived_from<Component> T, class... Arguments>
    T& Add(Arguments&&... arguments) {
        auto component = std::make_unique<T>(std::forward<Arguments>(arguments)...);
        T& added = *component;
        Attach(std::move(component), StepsOf<T>());
        return added;
    }
    // The first that is a T: a class, a base class or an interface. Null when there is none.
    template <class T>
    T* Get() const {
        for (const auto& component : components) {
            if (component->destroyed) continue;
            if (T* found = dynamic_cast<T*>(component.get())) return found;
        }
        return nullptr;
    }
    template <class T>
    T& GetOrAdd() {
        T* found = Get<T>();
        return found ? *found : Add<T>();
    }
    template <class T>
    T* GetInParents(bool withItself = true) const {
        for (const SceneObject* object = withItself ? this : parent; object; object = object->parent) {
            if (T* found = object->Get<T>()) return found;
        }
        return nullptr;
    }
    // This object and everything below it, depth first.
    template <class T>
    T* GetBelow(bool withInactive = false) const {
        if (!withInactive && !activeInHierarchy) return nullptr;
        if (T* found = Get<T>()) return found;
        for (const auto& child : children) {
            if (T* found = child->GetBelow<T>(withInactive)) return found;
        }
        return nullptr;
    }
    template <class T>
    std::vector<T*> GetAllBelow(bool withInactive = false) const {
        std::vector<T*> found;
        CollectBelow(found, withInactive);
        return found;
    }
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }

private:
    friend class Scene;
    friend class Component;

    SceneObject(Scene& scene, SceneObject* parent, std::string name, bool isActive);

    // Callbacks must be public in the class that overrides them: that is all this needs.
    template <class T>
    static constexpr unsigned char StepsOf() {
        unsigned char steps = Component::NoSteps;
        if constexpr (!std::is_same_v<decltype(&T::OnFrame), void (Component::*)(float)>) steps |= Component::FrameStep;
        if constexpr (!std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>) steps |= Component::LateStep;
        if constexpr (!std::is_same_v<decltype(&T::OnPlaceChanged), void (Component::*)()>) {
            steps |= Component::PlaceStep;
        }
        return steps;
    }
    template <class T>
    void CollectBelow(std::vector<T*>& found, bool withInactive) const {
        if (!withInactive && !activeInHierarchy) return;
        for (const auto& component : components) {
            if (component->destroyed) continue;
            if (T* match = dynamic_cast<T*>(component.get())) found.push_back(match);
        }
        for (const auto& child : children) child->CollectBelow(found, withInactive);
    }

    void Attach(std::unique_ptr<Component> component, unsigned char steps);
    std::unique_ptr<SceneObject> Detach();
    void UpdateActivity();
    void MarkActivity(bool value);
    void TellActivity();
    void MarkMoved();
    void TellPlaceChanged();
    void TellMoved(SceneObject& oldParent);
    void End();  // Of a destroyed object: last callbacks and end of references, for everything below first.

    int id;
    Scene* scene;
    SceneObject* parent;
    std::string name;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale{1, 1, 1};
    mutable Matrix toWorld;
    mutable bool placeKnown = false;
    Layer layer = Layer::Park;
    bool active;
    bool activeInHierarchy = false;
    bool destroyed = false;
};

}  // namespace Engine
