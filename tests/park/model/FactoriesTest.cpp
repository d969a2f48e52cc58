/*
 * Checks how definitions from the content and templates from the back end come together into
 * entities. The first test asks the factories of a running game for everything they know. The
 * second feeds a factory manager by hand with good and broken definitions, and the third looks at
 * the template repository alone. A definition has to be loaded before the template that names it
 * can become an entity.
 */
#include <gmock/gmock.h>

#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/PinModule.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/KindFactories.h"
#include "park/objects/TamberlyFactoryManager.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::NotNull;

// Makes one entity for every template the factory holds. The check for an empty list matters
// because Each(NotNull()) also passes on a list with nothing in it.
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
    auto& factories = game.Service<IFactoryManager>();
    EXPECT_THAT(MakeAll<AnimalFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<BuildingFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<DecorationFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<EnclosureFactory>(factories), Each(NotNull()));
    EXPECT_THAT(MakeAll<EnclosureDecorationFactory>(factories), Each(NotNull()));

    const auto building = std::make_shared<VOBuilding>();
    building->BuildingId = factories.GetFactory<BuildingFactory>()->Templates.GetTemplates().front()->Id;
    // With time left to completion, the renderer must show the building site as soon as the entity
    // is made, not after a first update.
    building->CompletionTime = DeltaTime(60);
    EXPECT_EQ(factories.CreateEntity(building)->Renderer->State, "under_construction") << "before the first tick";
    const auto tree = std::make_shared<VODecoration>();
    tree->Id = 1;
    tree->DecorationId = factories.GetFactory<DecorationFactory>()->Templates.GetTemplateByType("tree_oak")->Id;
    EXPECT_THAT(factories.CreateEntity(tree)->GetModule<PinModule>()->VisiblePins(), ElementsAre("water"));
    // The record names no known template, which throws. A template that is known but has no
    // definition gives a null entity instead, as the next test shows.
    EXPECT_THROW(factories.CreateEntity(std::make_shared<VOBuilding>()), std::out_of_range) << "without a template";

    auto& enclosures = *factories.GetFactory<EnclosureFactory>();
    const GameEntityPointer preview = enclosures.GetPreviewEntity("forest");
    EXPECT_EQ(preview->Spatial->OccupiedCells().Count(), 16);
    // The extension is found through the preview's data provider, and the small forest enclosure
    // must point to the very same template object.
    const auto extension = enclosures.GetAttachmentTemplate(*preview->GetModule<ParkObjectDataProvider>());
    EXPECT_EQ(extension->GroundType, "enc_forest_attachment");
    EXPECT_EQ(enclosures.Templates.GetTemplateByType("enc_forest_small")->AttachmentTemplate, extension);

    // Counted before the preview is made: a preview is drawn on the Gloss layer and must not join
    // the entities of the park.
    const size_t inPark = game.Service<IInstanceManager>().Own().EntityManager->GetEntities().size();
    const GameEntityPointer shown =
        enclosures.CreateEntityPreview(enclosures.Templates.GetTemplateByType("enc_forest_small"));
    EXPECT_EQ(shown->Renderer->Layer, RenderLayer::Gloss);
    EXPECT_EQ(game.Service<IInstanceManager>().Own().EntityManager->GetEntities().size(), inPark);
}

TEST(FactoriesTest, ABrokenDefinitionCostsItsOwnKindOnly) {
    Core::MessageBus bus;
    TamberlyFactoryManager factories(&bus, nullptr, nullptr, nullptr);
    // The kiosk's rect is incomplete and the rocket's type is unknown. Both are passed over, and
    // the bench after them must still be loaded.
    factories.Load(Engine::Xml::Parse(R"(
        <gameobjects>
            <gameobject id="kiosk" type="building"><occupation><rect x="0"/></occupation></gameobject>
            <gameobject id="rocket" type="spaceship"/>
            <gameobject id="bench" type="building"/>
        </gameobjects>)"));
    const auto& buildings = *factories.GetFactory<BuildingFactory>();
    EXPECT_EQ(buildings.GetGameObjectDefinition("kiosk"), nullptr);
    EXPECT_NE(buildings.GetGameObjectDefinition("bench"), nullptr);

    GetGamePrototypesResponse prototypes;
    for (const char* type : {"kiosk", "bench"}) {
        prototypes.Buildings.push_back(std::make_shared<VOBuildingTemplate>());
        // The size is read after the push, so the kiosk gets id 1 and the bench id 2.
        prototypes.Buildings.back()->Id = static_cast<int>(prototypes.Buildings.size());
        prototypes.Buildings.back()->GameObjectType = type;
    }
    factories.HandlePrototypes(prototypes);
    const auto record = std::make_shared<VOBuilding>();
    record->BuildingId = 1;
    EXPECT_EQ(factories.CreateEntity(record), nullptr) << "without a definition";
    record->BuildingId = 2;
    // The bench has no occupation in its definition, so it becomes an entity that covers no cells.
    EXPECT_TRUE(factories.CreateEntity(record)->Spatial->OccupiedCells().Empty());
}

TEST(TemplateRepositoryTest, KnownTemplatesStayTheSameObjects) {
    const auto make = [](int id, int card) {
        auto made = std::make_shared<VOParkObjectTemplate>();
        made->Id = id;
        made->CardId = card;
        return made;
    };
    TemplateRepository<VOParkObjectTemplate> templates;
    templates.SetTemplates({make(1, 10), make(2, 20)});
    const auto second = templates.GetTemplate(2);
    // Template 2 is known, so its object is updated in place: the pointer taken before now shows
    // card 25. Template 1 is missing from the answer and goes, and 3 is new. The list reads 2, 3
    // although the answer had 3 first.
    templates.SetTemplates({make(3, 30), make(2, 25)});
    EXPECT_THAT(templates.GetTemplates(), ElementsAre(second, templates.GetTemplateByCardID(30)));
    EXPECT_EQ(second->CardId, 25);
    // An answer without templates leaves the list as it was.
    templates.SetTemplates({});
    EXPECT_EQ(templates.GetTemplates().size(), 2) << "an answer without any";
}

}  // namespace
}  // namespace Verantis::Pavilo
