#pragma once

#include <stdexcept>
#include <type_traits>
#include <utility>

#include "engine/base/TypeId.h"

namespace Engine {

// Use of an object that is gone. The message bus and the call layer let it pass where they swallow other errors.
class MissingObject : public std::logic_error {
public:
    explicit MissingObject(TypeId type);
};

// The root of everything that others refer to without owning it: services, components, scene objects, entities.
// Interfaces do not derive from it; a Ref to an interface finds the Object behind it by itself.
class Object {
public:
    Object() = default;
    Object(const Object&) noexcept {}  // A copy is another object: references stay with the first.
    Object& operator=(const Object&) noexcept { return *this; }
    virtual ~Object() { EndReferences(); }

protected:
    // From here on every Ref to this object reads as null, also one made later.
    void EndReferences() noexcept;

private:
    friend class Application;  // Retires objects.
    friend class Reference;
    struct Lifetime {
        int holders = 1;  // The object itself and every reference.
        bool ended = false;
    };
    static void Release(Lifetime* lifetime) noexcept;
    mutable Lifetime* lifetime = nullptr;  // Made by the first reference.
    bool ended = false;
};

// What all Refs share: the count of the record that outlives the object.
class Reference {
public:
    Reference() = default;
    explicit Reference(const Object* object);
    Reference(const Reference& other) noexcept : lifetime(other.lifetime) {
        if (lifetime) ++lifetime->holders;
    }
    Reference(Reference&& other) noexcept : lifetime(std::exchange(other.lifetime, nullptr)) {}
    Reference& operator=(Reference other) noexcept {
        std::swap(lifetime, other.lifetime);
        return *this;
    }
    ~Reference() { Object::Release(lifetime); }

    bool Alive() const { return lifetime && !lifetime->ended; }

private:
    Object::Lifetime* lifetime = nullptr;
};

// A pointer that reads as null once its object is gone, and throws MissingObject when used then.
// It works inside constructors. Never keep a raw pointer to something that you do not own: keep a Ref.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* target) : reference(Root(target)), pointer(target) {}
    template <class Derived>
        requires(std::is_convertible_v<Derived*, T*> && !std::is_same_v<Derived, T>)
    Ref(const Ref<Derived>& other) : Ref(static_cast<T*>(other.Get())) {}

    T* Get() const { return reference.Alive() ? pointer : nullptr; }
    explicit operator bool() const { return reference.Alive(); }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!pointer || !reference.Alive()) throw MissingObject(TypeId::Of<T>());
        return *pointer;
    }
    bool operator==(const Ref& other) const { return Get() == other.Get(); }
    bool operator==(const T* other) const { return Get() == other; }

private:
    static const Object* Root(T* target) {
        if constexpr (std::is_convertible_v<T*, const Object*>) {
            return target;
        } else {
            return dynamic_cast<const Object*>(target);
        }
    }

    Reference reference;
    T* pointer = nullptr;
};

// Reads a pointer that must not be null: Need(container.GetService<ICardManager>()).Refresh().
template <class T>
T& Need(T* pointer) {
    if (!pointer) throw MissingObject(TypeId::Of<T>());
    return *pointer;
}

}  // namespace Engine
