#include <gmock/gmock.h>

#include "core/ServiceManager.h"
#include "engine/data/Files.h"
#include "park/model/KindFactories.h"
#include "park/model/ParkService.h"
#include "park/model/SpatialModule.h"
#include "park/model/TamberlyFactoryManager.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using testing::Each;
using testing::NotNull;

template <class TFactory>
std::vector<GameEntityPointer> MakeAll(IFactoryManager& factories) {
    auto& factory = *factories.GetFactory<TFactory>();
    std::vector<GameEntityPointer> entities;
    for (const auto& known : factory.Templates.GetTemplates()) {
        entities.push_back(factory.CreateNewEntityByTemplateId(known->Id));
    }
    EXPECT_FALSE(entities.empty());
    return entities;
}

TEST(FactoriesTest, TheRunningClientCanMakeWhateverTheBackEndKnows) {
    Game game;
    game.Start();
    bool known = false;
    game.Service<ParkService>().getGamePrototypes.Call(
        &game.Service<ParkService>(),
        [&](const GetGamePrototypesResponse& answer) {
            game.Service<IInitializableFactoryManager>().HandlePrototypes(answer);
            known = true;
        },
        {});
    game.Until("the prototypes", [&] { return known; });

    auto& factories = game.Service<IFactoryManager>();
    EXPECT_THAT(MakeAll<AnimalFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<BuildingFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<DecorationFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<EnclosureFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<EnclosureDecorationFactory>(factories), Each(NotNull()));
}

}  // namespace
}  // namespace Verantis::Pavilo
