#pragma once

#include <string>

#include "engine/base/Object.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Makes what only stands there: ground and scenery. The caller places it and adds what else it needs.
class IGameEntityFactory {
public:
    virtual ~IGameEntityFactory() = default;
    virtual GameEntityPointer CreateEntity(const std::string& spriteName) = 0;
};

class GameEntityFactory : public Object, public IGameEntityFactory {
public:
    GameEntityPointer CreateEntity(const std::string& spriteName) override;

    // For the other factories. The layer is one of RenderLayer; agents cover no cells.
    static GameEntityPointer Create(const std::string& spriteName, std::string_view layer);
};

}  // namespace Verantis::Pavilo
