#pragma once

#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// For entities that may be missing, such as a module's owner. Null: there is none, or it has no such module.
template <class Module, class Entity>
Module* ModuleOf(const Entity& entity) {
    return entity ? entity->template GetModule<Module>() : nullptr;
}

}  // namespace Verantis::Pavilo
