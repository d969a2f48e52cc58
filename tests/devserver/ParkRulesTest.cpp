#include <gtest/gtest.h>

#include "park/model/IInstanceManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Placable.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

TEST(ParkRulesTest, WhatANewPlayerHasMayStandWhereItStands) {
    Game game({.Park = "small"});
    game.Start();
    for (const GameEntityPointer& entity : game.Service<IInstanceManager>().Own().EntityManager->GetEntities()) {
        const auto* rules = entity->GetModule<IPlacableModule>();
        if (!rules) continue;
        for (const NotPlacableReason* reason : rules->GetInvalidCells().Reasons) {
            ADD_FAILURE() << entity->Renderer->SpriteName << entity->Spatial->Anchor().ToString() << reason->Display;
        }
    }
}

}  // namespace
}  // namespace Verantis::Pavilo
