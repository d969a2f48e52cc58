/*
 * Keeps one string for each class name, so that ids can be compared and hashed by its address.
 */
#include "engine/base/TypeId.h"

#include <unordered_set>

#include "engine/base/TypeName.h"

namespace Engine {

TypeId::TypeId(std::string_view fullName) {
    static std::unordered_set<std::string> names;
    // Elements of the set stay in place when it grows.
    name = &*names.emplace(fullName).first;
}

TypeId::TypeId(const std::type_info& type) : TypeId(FullTypeName(type)) {}

const std::string& TypeId::FullName() const {
    static const std::string none;
    return name ? *name : none;
}

std::string TypeId::Name() const { return PlainTypeName(FullName()); }

}  // namespace Engine
