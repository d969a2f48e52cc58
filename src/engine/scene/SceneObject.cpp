/*
 * Keeps the tree of scene objects, and with it their activity, their end and their place. Each
 * parent owns its children, so moving or destroying an object first takes its pointer out of the
 * parent's list. A change of activity marks the whole branch before callbacks run, and components
 * then compare themselves with the marks. World matrices are computed on demand and kept until the
 * object or a parent moves. As callbacks may change the tree, many loops walk a copy or read the
 * size anew.
 */
#include "engine/scene/SceneObject.h"

#include <algorithm>

#include "engine/scene/Scene.h"

namespace Engine {

namespace {

// What is destroyed meanwhile is freed at the end of the frame only: the copy is safe to walk.
template <class T>
std::vector<T*> CopyOf(const std::vector<std::unique_ptr<T>>& owned) {
    std::vector<T*> copy;
    copy.reserve(owned.size());
    for (const auto& item : owned) copy.push_back(item.get());
    return copy;
}

}  // namespace

SceneObject::SceneObject(Scene& scene, SceneObject* parent, std::string name, bool isActive)
    : id(++scene.lastId), scene(&scene), parent(parent), name(std::move(name)), active(isActive) {
    // Copied once: a later SetLayer on the parent passes its value down itself.
    if (parent) layer = parent->layer;
}

SceneObject::~SceneObject() = default;

// --- Hierarchy

SceneObject& SceneObject::AddChild(std::string childName, bool isActive) {
    // The constructor is private, which rules out make_unique.
    children.emplace_back(new SceneObject(*scene, this, std::move(childName), isActive));
    SceneObject& child = *children.back();
    // Set directly, since a new object has no components yet that would have to be told.
    child.activeInHierarchy = isActive && activeInHierarchy;
    return child;
}

// Hands the ownership to the caller. The parent pointer stays as it was, and SetParent reads the
// old parent from it afterwards.
std::unique_ptr<SceneObject> SceneObject::Detach() {
    auto& siblings = parent->children;
    const auto self = siblings.begin() + static_cast<std::ptrdiff_t>(Index());
    std::unique_ptr<SceneObject> owned = std::move(*self);
    siblings.erase(self);
    return owned;
}

void SceneObject::SetParent(SceneObject* newParent) {
    if (!newParent) newParent = &scene->Root();
    // IsBelow is also true for the object itself, so this refuses whatever would close a circle in
    // the tree. It stops the root too, as the objects of the scene are below it.
    if (destroyed || newParent == parent || newParent->IsBelow(this)) return;
    std::unique_ptr<SceneObject> self = Detach();
    SceneObject& oldParent = *std::exchange(parent, newParent);
    parent->children.push_back(std::move(self));
    // The local values stay, so the world place changes with the parent. It is marked before the
    // callbacks, which then see the new place.
    MarkMoved();
    UpdateActivity();
    TellMoved(oldParent);
}

void SceneObject::TellMoved(SceneObject& oldParent) {
    // Walked by index, because OnMoved may add components. Objects further down are not told.
    for (size_t index = 0; index < components.size(); ++index) components[index]->Moved(oldParent);
}

std::vector<SceneObject*> SceneObject::Children() const { return CopyOf(children); }

size_t SceneObject::Index() const {
    const auto& siblings = parent->children;
    const auto self =
        std::find_if(siblings.rbegin(), siblings.rend(), [this](const auto& item) { return item.get() == this; });
    // The search runs from the back, which finds the last child at once. For the second of four
    // children, self is two steps from rbegin, so rend - self is 2 and the index 1.
    return static_cast<size_t>(siblings.rend() - self) - 1;
}

void SceneObject::SetIndex(size_t index) {
    auto& siblings = parent->children;
    const auto from = siblings.begin() + static_cast<std::ptrdiff_t>(Index());
    // An index past the end means the last place. The size is at least 1, as this object is in the
    // list.
    const auto to = siblings.begin() + static_cast<std::ptrdiff_t>(std::min(index, siblings.size() - 1));
    if (from < to) {
        // Only the stretch between both places shifts: with A B C D, moving A to 2 gives B C A D,
        // and moving D to 1 gives A D B C.
        std::rotate(from, from + 1, to + 1);
    } else {
        std::rotate(to, from, from + 1);
    }
    TellMoved(*parent);
}

SceneObject* SceneObject::FindChild(std::string_view childName) const {
    for (const auto& child : children) {
        if (child->name == childName) return child.get();
    }
    return nullptr;
}

SceneObject* SceneObject::FindBelow(std::string_view childName) const {
    for (const auto& child : children) {
        if (child->name == childName) return child.get();
        // The whole branch of a child is searched before its next sibling, so a deep match there
        // wins over a later direct child.
        if (SceneObject* found = child->FindBelow(childName)) return found;
    }
    return nullptr;
}

bool SceneObject::IsBelow(const SceneObject* ancestor) const {
    for (const SceneObject* object = this; object; object = object->parent) {
        if (object == ancestor) return true;
    }
    return false;
}

// --- Activity

void SceneObject::SetActive(bool value) {
    if (active == value || destroyed) return;
    active = value;
    UpdateActivity();
}

// The whole branch first, then the callbacks: they find everything in it awake, and may change it at any point. What
// they add, move or destroy has had its own callbacks by then, and a second look at it changes nothing.
void SceneObject::UpdateActivity() {
    // The parent's mark already covers everything above it, so one step up is enough.
    const bool shouldBeActive = active && !destroyed && parent && parent->activeInHierarchy;
    if (activeInHierarchy == shouldBeActive) return;
    MarkActivity(shouldBeActive);
    // All OnCreated calls of the branch come before its first OnEnabled.
    if (shouldBeActive) Wake(false);
    TellActivity();
}

void SceneObject::MarkActivity(bool value) {
    activeInHierarchy = value;
    for (const auto& child : children) {
        // A child that is switched off itself has a false mark already, and so has everything
        // below it.
        if (child->active) child->MarkActivity(value);
    }
}

void SceneObject::Wake(bool withInactive) {
    for (Component* component : CopyOf(components)) component->Wake();
    // Copied only after the components were woken, so children that OnCreated adds are included.
    for (SceneObject* child : Children()) {
        if (withInactive || child->activeInHierarchy) child->Wake(withInactive);
    }
}

void SceneObject::TellActivity() {
    for (Component* component : CopyOf(components)) {
        // Read from the object for each component, not passed in: if a callback has switched the
        // activity back, the later ones follow the newest state. Tasks stop before OnDisabled
        // comes.
        if (!activeInHierarchy) component->StopTasks();
        component->UpdateRunning();
    }
    for (SceneObject* child : Children()) child->TellActivity();
}

void SceneObject::Destroy() {
    if (destroyed || !parent) return;
    // Runs before the object leaves its parent, so the last callbacks still find it in its place.
    // The root has no parent and can't be destroyed this way.
    End();
    scene->destroyedObjects.push_back(Detach());
}

void SceneObject::DestroyLater() {
    // Brings OnDisabled and stops the tasks now. OnDestroyed follows when FreeDestroyed destroys
    // the object, which waits below the root until then.
    SetActive(false);
    SetParent(nullptr);
    scene->toDestroy.emplace_back(this);
}

// Going from the back, no sibling has to shift, and Index finds the child at its first try.
// Children that callbacks add meanwhile are destroyed as well.
void SceneObject::DestroyChildren() {
    while (!children.empty()) children.back()->Destroy();
}

void SceneObject::End() {
    if (destroyed) return;
    const auto endChildren = [this] {
        for (size_t index = 0; index < children.size(); ++index) children[index]->End();
    };
    // Children end first, so their last callbacks still find this object with its components.
    endChildren();
    destroyed = true;
    for (size_t index = 0; index < components.size(); ++index) {
        // A component whose own end led here is marked already and must not end twice.
        if (!components[index]->destroyed) components[index]->End();
    }
    endChildren();  // Components may have added some as they ended.
    activeInHierarchy = false;
    EndReferences();
}

// Overwrites whatever layers the objects below had.
void SceneObject::SetLayer(Layer value) {
    layer = value;
    TellPlaceChanged();
    for (const auto& child : children) child->SetLayer(value);
}

// --- Place

void SceneObject::SetLocalPosition(Vector3 value) {
    if (localPosition == value) return;
    localPosition = value;
    MarkMoved();
}

void SceneObject::SetLocalRotation(Quaternion value) {
    if (localRotation == value) return;
    localRotation = value;
    MarkMoved();
}

void SceneObject::SetLocalScale(Vector3 value) {
    if (localScale == value) return;
    localScale = value;
    MarkMoved();
}

// With a parent at (10, 0, 0), unrotated and of scale 2, the world position (14, 0, 0) becomes the
// local (2, 0, 0).
void SceneObject::SetPosition(Vector3 world) { SetLocalPosition(parent ? parent->WorldToLocal(world) : world); }

Quaternion SceneObject::Rotation() const { return parent ? parent->Rotation() * localRotation : localRotation; }

const Matrix& SceneObject::ToWorld() const {
    if (!placeKnown) {
        const Matrix local = Matrix::Compose(localPosition, localRotation, localScale);
        // Asking the parent makes its place known first, which MarkMoved relies on. With a parent
        // at (10, 0, 0), neither turned nor scaled, a child at (2, 0, 0) lies at (12, 0, 0).
        toWorld = parent ? parent->ToWorld() * local : local;
        placeKnown = true;
    }
    return toWorld;
}

// Whoever knows its place knows that of its parents: below an unknown place nothing is known either.
void SceneObject::MarkMoved() {
    if (!placeKnown) return;
    // Cleared before the callbacks, so that one asking for the place gets the new one.
    placeKnown = false;
    TellPlaceChanged();
    for (const auto& child : children) child->MarkMoved();
}

void SceneObject::TellPlaceChanged() {
    // Walks the list itself, not a copy: OnPlaceChanged must not add or remove components of this
    // object.
    for (const auto& component : components) {
        if (component->steps & Component::PlaceStep) component->OnPlaceChanged();
    }
}

// --- Components

void SceneObject::Attach(std::unique_ptr<Component> component, unsigned char steps) {
    // Host and steps have to be set before UpdateRunning, which uses the host and may queue the
    // component. On an active object OnCreated, and OnEnabled if it is still enabled, come before
    // Add returns; on an inactive one they wait.
    component->host = this;
    component->steps = steps;
    components.push_back(std::move(component));
    if (activeInHierarchy) components.back()->UpdateRunning();
}

}  // namespace Engine
