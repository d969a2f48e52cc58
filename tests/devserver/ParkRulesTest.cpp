/*
 * Starts the game once for each named park and lets its own rules judge what already stands there,
 * so that the server's parks hold nothing the game would refuse to place.
 */
#include <gtest/gtest.h>

#include "park/model/IInstanceManager.h"
#include "park/model/ObjectModules.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Placable.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

class ParkRules : public testing::TestWithParam<const char*> {};

TEST_P(ParkRules, LetEverythingStandWhereItStands) {
    Game game({.Park = GetParam()});
    game.Start();
    for (const GameEntityPointer& entity : game.Service<IInstanceManager>().Own().EntityManager->GetEntities()) {
        const auto* rules = entity->GetModule<IPlacableModule>();
        if (!rules || entity->HasModule<VisualElementBinding>()) continue;  // Tanks have their own order.
        // Each reason is reported as a failure of its own without ending the loop, so one run
        // shows all misplaced things. Objects without rules are skipped above.
        for (const NotPlacableReason* reason : rules->GetInvalidCells().Reasons) {
            ADD_FAILURE() << entity->Renderer->SpriteName << entity->Spatial->Anchor().ToString() << reason->Display;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(DevelopmentParks, ParkRules, testing::Values("small", "usual", "large"),
                         [](const auto& test) { return std::string(test.param); });

}  // namespace
}  // namespace Verantis::Pavilo
