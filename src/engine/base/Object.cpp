#include "engine/base/Object.h"

#include "engine/base/TypeName.h"

namespace Engine {

MissingObject::MissingObject(const char* type) : std::logic_error(Demangle(type) + " is missing or gone") {}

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
    if (!object->lifetime) object->lifetime = new Object::Lifetime{};
    lifetime = object->lifetime;
    ++lifetime->holders;
}

}  // namespace Engine
