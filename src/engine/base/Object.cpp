/*
 * Counts the holders of the small record through which references learn that an object has ended;
 * the last holder to let go deletes it.
 */
#include "engine/base/Object.h"

namespace Engine {

MissingObject::MissingObject(TypeId type) : std::logic_error(type.Name() + " is missing or gone") {}

void Object::EndReferences() noexcept {
    ended = true;
    if (lifetime) lifetime->ended = true;
    Release(std::exchange(lifetime, nullptr));
}

void Object::Release(Lifetime* lifetime) noexcept {
    if (lifetime && --lifetime->holders == 0) delete lifetime;
}

Reference::Reference(const Object* object) {
    if (!object || object->ended) return;
    // The count starts at 1 for the object, so the first reference makes it 2.
    if (!object->lifetime) object->lifetime = new Object::Lifetime{};
    lifetime = object->lifetime;
    ++lifetime->holders;
}

}  // namespace Engine
