#pragma once

#include <memory>
#include <string>
#include <unordered_map>

#include "park/definitions/ObjectDefinition.h"

namespace Verantis::Pavilo {

using GameObjectDefinitionPointer = std::shared_ptr<GameObjectDefinition>;

// The layouts of one kind of objects, by the type that their templates name.
//
// Those that share a layout are defined once: "#dynParam#_baby" serves "lion_baby" and "polar_bear_baby", and
// "#replacedParam#" in the skins stands for "lion" and "polar_bear" then.
class GameObjectDefinitionRepository {
public:
    void AddDefinition(const std::string& id, GameObjectDefinitionPointer definition);  // Replaces an earlier one.
    GameObjectDefinitionPointer GetDefinition(const std::string& id) const;             // Null when there is none.
    GameObjectDefinitionPointer GetGenericDefinition(const std::string& id) const;      // Likewise.

private:
    GameObjectDefinitionPointer Derive(const std::string& id) const;

    std::unordered_map<std::string, GameObjectDefinitionPointer> definitions;
    mutable std::unordered_map<std::string, GameObjectDefinitionPointer> derived;  // Each is shared by many entities.
};

}  // namespace Verantis::Pavilo
