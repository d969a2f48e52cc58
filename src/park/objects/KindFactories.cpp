/*
 * Assembles the entities of the park from modules, with one factory for each kind of object.
 * AddKindModules() receives the bare entity with its template, data and definition, and adds what
 * the kind needs. Modules for play, such as pins, jobs and influence, are mostly kept for the
 * player's own park. The order matters where a module is given a reference to a provider, which
 * must have been added before. Enclosures and their residents split into two paths: those of a
 * vivarium get tank modules, the others stand in the park.
 */
#include "park/objects/KindFactories.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "breeding/EnclosureBreedingModule.h"
#include "engine/data/Text.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/life/InfluenceMap.h"
#include "park/life/JobProviderRegistry.h"
#include "park/model/BorderModule.h"
#include "park/model/ObjectModules.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/PinModule.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BabyModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/ConstructionModule.h"
#include "park/objects/DecorationDataProvider.h"
#include "park/objects/DecorationModule.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureDecorationDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/IdleSignModule.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/PlacableModules.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"
#include "vivarium/VivariumPlacableModul.h"
#include "vivarium/VivariumSpecialPlacement.h"

namespace Verantis::Pavilo {

namespace {

// How far a tapped object stretches.
constexpr Vector3 BuildingWobble{0, 0.1F, 0};
constexpr Vector3 AnimalWobble{0, 0.3F, 0};
constexpr Vector3 DecorationWobble{0, 0.3F, 0};
constexpr Vector3 EnclosureWobble{0, 0.2F, 0};
constexpr Vector3 EnclosureObjectWobble{0, 0.2F, 0};

// One of the three flags is enough, whatever else the mask contains. Animals and objects pass the
// types they are allowed in, enclosures their own.
bool IsVivarium(uint32_t enclosureTypes) {
    using namespace AnimalsEnclosuresCategory;
    return (enclosureTypes & (Terrarium | Aquarium | Aviary)) != 0;
}

// A missing constant gives 0 instead of an error. Keepers are treated differently below: without
// their constant no job module is added at all.
int Radius(const std::string& trade) { return Const::GetWholeOr("employee_radius_" + trade, 0); }

// Shared by animals and objects of a vivarium. The caller names just the provider; the other types
// are deduced from the arguments. The provider is added first, because the binding is given its
// address.
template <class Provider, class Template, class Data>
void AddForTank(GameEntity& entity, GameEntityType type, const std::shared_ptr<Template>& objectTemplate,
                const std::shared_ptr<Data>& data, const GameObjectDefinition& definition,
                const FactoryServices& services) {
    auto& provider = entity.AddModule<Provider>(type, objectTemplate, data, services.Batches);
    provider.SetGameObjectDefinition(definition);
    entity.AddModule<VisualElementBinding>(&provider);
    entity.AddModule<VivariumPlacableModul>();
}

// These types receive a charge module and a pin; the others are merely placed.
bool IsInteractive(EnclosureObjectType type) {
    return type == EnclosureObjectType::Drinking || type == EnclosureObjectType::Toy ||
           type == EnclosureObjectType::Feeding;
}

}  // namespace

void AnimalFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                   const GameObjectDefinition& definition) {
    if (IsVivarium(objectTemplate->AllowedEnclosureTypes)) {  // Its house has the pin.
        AddForTank<VivariumAnimalDataProvider>(entity, GameEntityType::Animals, objectTemplate, data, definition,
                                               services);
        entity.AddModule<VivariumAnimalSpecialPlacementModul>();
    } else {
        // Outside of a vivarium the animal itself carries the pin, but only in the player's own
        // park. In other parks there is a provider without a pin.
        entity.AddModule<ResidentPlacementModule>();
        if (ForOwnPark()) entity.AddModule<PinModule>(services.Bus, definition.PinOffset, PinBase::Standard);
        entity.AddModule<AnimalDataProvider>(GameEntityType::Animals, objectTemplate, data, services.Batches);
    }
    // Set on both paths. A gender other than female is drawn as male.
    entity.Renderer->State = data->Gender == AnimalGender::Female ? "female" : "male";
    entity.AddModule<GameEntityWobbleModule>(AnimalWobble);
    // A parent id that is missing or 0 means that this is no baby.
    if (objectTemplate->ParentId.value_or(0) > 0) entity.AddModule<BabyModule>(data, services.Batches);
}

// What it does for the visitors around it.
static InfluenceData InfluenceOf(BuildingType type) {
    switch (type) {
        case BuildingType::Food:
            return {JobType::Food, 1.0F};
        case BuildingType::Souvenir:
            return {JobType::Souvenirs, 1.0F};
        case BuildingType::Toilet:
            return {JobType::Toilets, 1.0F};
        case BuildingType::Trash:
            return {JobType::Wastebins, 1.0F};
        // Types without a service get empty influence data. The module is added for them all the
        // same.
        default:
            return {};
    }
}

// How far from its door staff and visitors may walk.
static int SpotRange(const BuildingDataProvider& building, const GameObjectDefinition& definition) {
    // Earning is asked first, so a building that earns takes the range of the cashier whatever its
    // type is.
    if (building.Earns()) return Radius("cashier");
    return building.Type() == BuildingType::Trash ? Radius("dustman") : definition.SpotRange;
}

void BuildingFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                     const GameObjectDefinition& definition) {
    // Construction is part of a building in any park, while the pin is not.
    entity.AddModule<ConstructionModule>(data, services.Batches);
    if (ForOwnPark()) entity.AddModule<PinModule>(services.Bus, Vector2(), PinBase::Standard);
    entity.AddModule<GameEntityWobbleModule>(BuildingWobble);
    // Both branches give a reference to the base type, so that the modules below can take either
    // provider.
    BuildingDataProvider& provider =
        objectTemplate->Type == BuildingType::Museum
            ? entity.AddModule<MuseumDataProvider>(GameEntityType::Buildings, objectTemplate, data, services.Batches)
            : entity.AddModule<BuildingDataProvider>(GameEntityType::Buildings, objectTemplate, data, services.Batches);
    // In other parks a building is only looked at: it cannot be placed and has no influence or
    // jobs.
    if (!ForOwnPark()) return;
    entity.AddModule<GenericEntityPlacableModule>();
    entity.AddModule<InfluenceModule>(InfluenceOf(objectTemplate->Type));
    // Needs the provider, and the pin module added above, which its refresh looks up. IsFor() must
    // be asked, because the constructor demands a type from its table.
    if (IdleSignModule::IsFor(objectTemplate->Type)) entity.AddModule<IdleSignModule>(provider);
    // Without an area of influence there is nobody to serve, so the building offers no jobs.
    if (definition.Influence.Empty()) return;
    entity.AddModule<JobProviderModule>(provider, SpotRange(provider, definition));
}

// Plants are watered, and everything in bloom pleases the visitors.
static void AddDecorationModules(GameEntity& entity, const std::shared_ptr<VODecorationTemplate>& kind,
                                 const std::shared_ptr<VODecoration>& data, const char* watering,
                                 const FactoryServices& services, bool forOwnPark) {
    // Popularity 100 gives 2 and 1000 gives 3. The lower limit of 1 keeps the logarithm defined
    // and makes unpopular things count 0.
    const float beauty = std::log10(static_cast<float>(std::max(1, kind->Popularity)));
    // Pin and gardener belong together: a plant in the player's own park has both, anything else
    // neither.
    const bool isTended = forOwnPark && kind->Type == DecorationType::Plant;
    if (isTended) entity.AddModule<PinModule>(services.Bus, Vector2(), PinBase::Standard);
    // Added in other parks too. The watering name is handed in because decorations in the park and
    // in enclosures use different ones.
    auto& care = entity.AddModule<DecorationModule>(kind, data, services.Batches, watering);
    if (forOwnPark) entity.AddModule<InfluenceModule>(InfluenceData(JobType::Decorations, beauty));
    if (isTended) entity.AddModule<JobProviderModule>(care, Radius("gardener"));
}

void DecorationFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                       const GameObjectDefinition& definition) {
    // Only decorations whose definition has a floor get a ground.
    if (definition.FindFloor()) entity.AddModule<GroundModule>();
    entity.AddModule<GameEntityWobbleModule>(DecorationWobble);
    entity.AddModule<DecorationDataProvider>(GameEntityType::Decorations, objectTemplate, data, services.Batches);
    AddPlacement<GenericEntityPlacableModule>(entity);
    AddDecorationModules(entity, objectTemplate, data, "handleDecorations", services, ForOwnPark());
}

void EnclosureDecorationFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                                const GameObjectDefinition&) {
    entity.AddModule<GameEntityWobbleModule>(DecorationWobble);
    entity.AddModule<EnclosureDecorationDataProvider>(GameEntityType::EnclosureDecorations, objectTemplate, data,
                                                      services.Batches);
    // Placed like other residents, unlike the decorations of the park; care and influence are
    // shared with those.
    entity.AddModule<ResidentPlacementModule>();
    AddDecorationModules(entity, objectTemplate, data, "handleEnclosureDecorations", services, ForOwnPark());
}

// --- Enclosures

void EnclosureFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                      const GameObjectDefinition& definition) {
    // Tanks are built in a different way from here on, and nothing below applies to them.
    if (IsVivarium(objectTemplate->EnclosureTypes)) return AddTankModules(entity, objectTemplate, data, definition);
    // A stored shape replaces the one the entity was created with, which matters for enclosures
    // that have been extended. It is set before the modules are added, so that they find the final
    // cells.
    if (const auto& shape = data->Shape) entity.Spatial->Reset(entity.Spatial->X(), entity.Spatial->Y(), *shape);
    auto& provider =
        entity.AddModule<EnclosureDataProvider>(GameEntityType::Enclosures, objectTemplate, data, services.Batches);
    entity.AddModule<GameEntityWobbleModule>(EnclosureWobble);
    entity.AddModule<BorderModule>();
    entity.AddModule<GroundModule>();
    entity.AddModule<EnclosureContainerModule>();
    AddPlacement<EnclosurePlacableModule>(entity);
    // A preview and an enclosure in another park end here: they have border, ground and container,
    // but no pin, breeding, influence or keeper.
    if (!ForOwnPark() || data->AttachmentCount == VOEnclosure::Preview) return;
    entity.AddModule<PinModule>(services.Bus, Vector2(), PinBase::Standard);
    entity.AddModule<EnclosureBreedingModule>();
    entity.AddModule<EnclosureInfluenceModule>();
    // Uses the enclosure's provider for the work, so it has to come after it.
    if (Const::Has("employee_radius_keeper")) entity.AddModule<JobProviderModule>(provider, Radius("keeper"));
}

// Only its house stands in the park.
void EnclosureFactory::AddTankModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                      const GameObjectDefinition& definition) {
    // The position is kept, but the cells are emptied, so the tank takes up no ground.
    entity.Spatial->Reset(entity.Spatial->X(), entity.Spatial->Y(), {});
    entity.Renderer->Layer = RenderLayer::Vivarium;
    // The type comes in as a tag argument, and the result is always a reference to the base. That
    // gives the three branches below one common type.
    const auto add = [&]<class Provider>(std::type_identity<Provider>) -> VivariumDataProvider& {
        return entity.AddModule<Provider>(GameEntityType::Enclosures, objectTemplate, data, services.Batches);
    };
    using namespace AnimalsEnclosuresCategory;
    const uint32_t types = objectTemplate->EnclosureTypes;
    // Tested in this order, so a mask with both Aquarium and Terrarium becomes an aquarium. What
    // remains must be an aviary, as the caller has checked that one of the three flags is set.
    VivariumDataProvider& provider = (types & Aquarium) != 0    ? add(std::type_identity<AquariumDataProvider>())
                                     : (types & Terrarium) != 0 ? add(std::type_identity<TerrariumDataProvider>())
                                                                : add(std::type_identity<AviaryDataProvider>());
    provider.SetGameObjectDefinition(definition);
    entity.AddModule<VivariumEnclosureContainerModul>();
    if (ForOwnPark()) entity.AddModule<EnclosureBreedingModule>();
}

void EnclosureFactory::ClearTemplates() {
    // The factory keeps two sets of templates, and both have to be emptied together.
    GenericFactory::ClearTemplates();
    attachments.clear();
}

// Each piece that extends enclosures goes to the first enclosure of its types.
void EnclosureFactory::TakeTemplates(const GetGamePrototypesResponse& response) {
    // First, because the loop below looks for enclosures among the templates that this call takes
    // in.
    GenericFactory::TakeTemplates(response);
    // A copy, since entries for other kinds are erased from it and the response must stay as it
    // is.
    RecordList<VOAttachmentTemplate> extensions = response.Attachments;
    std::erase_if(extensions, [](const auto& attachment) { return attachment->AttachmentType != "enclosure"; });
    if (!extensions.empty()) UpdateOrExtendTemplates(attachments, extensions);
    // Goes through the attachments known so far, not just those of this response, so that
    // enclosure templates which arrive later are linked as well.
    for (const AttachmentPointer& attachment : attachments) {
        const auto& enclosures = Templates.GetTemplates();
        // The flags have to be equal as a whole. An attachment whose mask merely shares a flag
        // with an enclosure does not match.
        const auto extended = std::ranges::find(enclosures, attachment->TypeFlags,
                                                [](const auto& entry) { return entry->EnclosureTypes; });
        if (extended != enclosures.end()) (*extended)->AttachmentTemplate = attachment;
    }
}

// "enc_forest" and "enc_forest_small" are extended by "enc_forest_attachment".
EnclosureFactory::AttachmentPointer EnclosureFactory::GetAttachmentTemplate(
    const ParkObjectDataProvider& enclosure) const {
    const std::string& type = enclosure.GameObjectType();
    const size_t landscape = type.find('_');
    // In "enc_forest_small" the underscores are at 3 and 10, so the first 10 characters,
    // "enc_forest", are kept. "enc_forest" has no second one, and the name is kept whole. Without
    // any underscore the search is not repeated, as adding 1 to npos would wrap around to 0.
    const size_t end = landscape == std::string::npos ? landscape : type.find('_', landscape + 1);
    const std::string groundType = type.substr(0, end) + "_attachment";
    const auto found = std::ranges::find(attachments, groundType, [](const auto& entry) { return entry->GroundType; });
    return found == attachments.end() ? nullptr : *found;
}

EnclosureFactory::AttachmentPointer EnclosureFactory::GetAttachmentTemplate(int cardId) const {
    // Null when no attachment has this card; the first match wins if several do.
    const auto found = std::ranges::find(attachments, cardId, [](const auto& entry) { return entry->CardId; });
    return found == attachments.end() ? nullptr : *found;
}

GameEntityPointer EnclosureFactory::GetPreviewEntity(const std::string& name) {
    const std::string type = "enc_" + name + "_small";
    const Template smallest = Templates.GetTemplateByType(type);
    // An unknown name throws instead of returning null, so callers have to pass a landscape that
    // has a small enclosure.
    if (!smallest) throw std::out_of_range("No template found for " + type);
    auto preview = std::make_shared<VOEnclosure>();
    // Has to be set before the entity is created, because AddKindModules() reads it to leave out
    // pin, breeding and influence.
    preview->AttachmentCount = VOEnclosure::Preview;
    GameEntityPointer entity = ParkObjectFactory::CreateEntity(smallest, preview);
    // Comes after creation and replaces whatever shape and position the entity received there.
    // Creation may give null, which is passed on to the caller.
    if (entity) entity->Spatial->Reset(0, 0, CellSet(0, 0, 4, 4));
    return entity;
}

// --- In enclosures

void EnclosureObjectFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                            const GameObjectDefinition& definition) {
    entity.AddModule<GameEntityWobbleModule>(EnclosureObjectWobble);
    // In other parks such an object is merely something to see: it reacts to a tap but gets no
    // provider.
    if (!ForOwnPark()) return;
    if (IsVivarium(objectTemplate->AllowedEnclosureTypes)) {
        AddForTank<VivariumEnclosureObjectDataProvider>(entity, GameEntityType::EnclosureObjects, objectTemplate, data,
                                                        definition, services);
        entity.AddModule<VivariumObjectSpecialPlaceableModule>();
        return;
    }
    auto& provider = entity.AddModule<EnclosureObjectDataProvider>(GameEntityType::EnclosureObjects, objectTemplate,
                                                                   data, services.Batches);
    entity.AddModule<EnclosureObjectPlacementModule>();
    // Without a pin module the provider's simulation update returns at once, so the remaining
    // types never call for the player.
    if (IsInteractive(objectTemplate->Type)) {
        // Works on the provider, which therefore has to exist already.
        entity.AddModule<ChargeModule>(provider);
        entity.AddModule<PinModule>(services.Bus, Vector2(), PinBase::Variant1);
    }
}

// Of "enc_forest_small" the landscape is "forest".
TemplatePointer EnclosureObjectFactory::GetTemplateByEnclosure(const ParkObjectDataProvider& enclosure,
                                                               EnclosureObjectType type) const {
    // "enc_forest_small" splits into "enc", "forest" and "small", so the type looked for is
    // "enclitem_forest_" followed by the name of the enum value. A name in one part is used as the
    // landscape itself.
    const std::vector<std::string> parts = Split(enclosure.GameObjectType(), '_');
    const std::string& landscape = parts.size() > 1 ? parts[1] : parts[0];
    return GetTemplateByType("enclitem_" + landscape + "_" + std::string(EnumName(type)));
}

// --- Others

void EnclosureBuildingFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                              const GameObjectDefinition&) {
    if (ForOwnPark()) entity.AddModule<PinModule>(services.Bus, Vector2(), PinBase::Standard);
    entity.AddModule<GameEntityWobbleModule>(BuildingWobble);
    entity.AddModule<BorderModule>();
    auto& provider = entity.AddModule<EnclosureBuildingDataProvider>(GameEntityType::EnclosureBuildings, objectTemplate,
                                                                     data, services.Batches);
    AddPlacement<GenericEntityPlacableModule>(entity);
    if (!ForOwnPark()) return;
    // A fixed influence of 1, whereas that of a plain enclosure follows from the rating of its
    // animals.
    entity.AddModule<InfluenceModule>(InfluenceData(JobType::Enclosures, 1.0F));
    if (Const::Has("employee_radius_keeper")) entity.AddModule<JobProviderModule>(provider, Radius("keeper"));
}

void LandmarkFactory::AddKindModules(GameEntity& entity, const Template& objectTemplate, const Data& data,
                                     const GameObjectDefinition& definition) {
    // Placement is added in any park, and only the pin depends on whose park it is.
    entity.AddModule<GenericEntityPlacableModule>();
    if (ForOwnPark()) {
        entity.AddModule<PinModule>(services.Bus, definition.PinOffset, PinBase::NpcStar);
    }
    entity.AddModule<LandmarkDataProvider>(GameEntityType::Landmark, objectTemplate, data, services.Batches);
}

GameEntityPointer CharacterFactory::CreateEntity(const std::string& id) const {
    GameEntityPointer entity = GameEntityFactory::Create(id, RenderLayer::Agent);
    // A character without a definition is still returned, just without that module, so users of
    // the entity must not count on it.
    if (const auto definition = Definitions.GetDefinition(id)) entity->AddModule(definition);
    return entity;
}

}  // namespace Verantis::Pavilo
