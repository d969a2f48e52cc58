/*
 * Keeps the list of what lives and stands in one enclosure and works out from it what else may
 * come in. Entities enter and leave through RegisterContainedEntity and UnregisterContainedEntity;
 * the other methods read the list through ContainedEntities, often narrowed to one kind of module
 * by GetContainedModules. An animal is judged twice: by rules such as species, number, size and
 * enclosure type in ReasonsAgainst, and by cells in HasRoomFor. The questions need an Owner with
 * its Spatial, and those about size or type need its EnclosureDataProvider as well. When the owner
 * moves, flips or is disposed, the listed entities are moved, flipped or let go with it.
 */
#include "park/objects/EnclosureContainerModule.h"

#include <algorithm>
#include <numeric>

#include "cards/Card.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/model/BorderModule.h"
#include "park/model/EntityMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureDecorationDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/effects/FloatingTexts.h"

namespace Verantis::Pavilo {

namespace {

// Babies count with their full RequiredSpace too. Without animals the sum is 0.
int SpaceOf(const std::vector<AnimalDataProvider*>& animals) {
    return std::accumulate(animals.begin(), animals.end(), 0, [](int sum, const AnimalDataProvider* animal) {
        return sum + animal->Template().RequiredSpace;
    });
}

// Keeps the address of the reason, so the reason must outlive the result. Reasons are added as
// they come, while a cell that several reasons share is listed once.
void Refuse(InvalidCells& result, const NotPlacableReason& reason, const CellSet& cells) {
    result.Reasons.push_back(&reason);
    for (const Cell cell : cells) {
        if (!Contains(result.Cells, cell)) result.Cells.push_back(cell);
    }
}

// The corner is the one with the lowest X and Y. One missing cell is enough to fail.
bool Fits(const CellSet& free, Cell corner, int width, int height) {
    for (int x = 0; x < width; ++x) {
        for (int y = 0; y < height; ++y) {
            if (!free.Contains(corner + Cell{x, y})) return false;
        }
    }
    return true;
}

}  // namespace

EnclosureContainerModule::EnclosureContainerModule() {
    Service<IMessageBus>()->Subscribe<DragDropMessage>(this, [this](const DragDropMessage& message) {
        const bool isShown = Service<IInstanceManager>()->IsOwn();  // Nobody feeds the own animals from elsewhere.
        // Each enclosure hears of each drop and picks out those on its own cells. Owner is tested
        // first, since the subscription is made before the module need have one.
        const bool isHere = Owner && isShown && Owner->Spatial->Occupies(message.DragTarget);
        if (isHere && message.Card && message.Card->Type == CardType::Fodder) ReceiveFodder(message);
    });
}

// --- Contents

std::vector<GameEntityPointer> EnclosureContainerModule::ContainedEntities() const {
    // Gives a new list of shared pointers, so callers may change contained while they walk it, as
    // OnOwnerDisposed does. Empty references and disposed entities are left out.
    std::vector<GameEntityPointer> entities;
    for (const Ref<GameEntity>& entity : contained) {
        if (entity && !entity->Disposed()) entities.push_back(entity->shared_from_this());
    }
    return entities;
}

// Registering the same entity twice changes nothing the second time, so its modules are not told
// again and its gender stays.
void EnclosureContainerModule::RegisterContainedEntity(GameEntity& entity) {
    if (std::ranges::any_of(contained, [&](const auto& known) { return known == &entity; })) return;
    // References that have become empty are cleared out here, so they don't pile up as entities
    // come and go.
    std::erase_if(contained, [](const auto& known) { return !known; });
    contained.emplace_back(&entity);
    for (auto* resident : entity.GetModules<IEnclosureObjectModule>()) resident->SetEnclosureEntity(Owner);
    auto* animal = entity.GetModule<AnimalDataProvider>();
    // The newcomer is already in the list by now; NextGender leaves it out of the count itself. A
    // gender that is already set is kept.
    if (animal && animal->Gender() == AnimalGender::None) animal->SetTempGender(NextGender(entity));
}

// Where nobody lives yet, its kind elsewhere counts: once they live together, they may be a pair.
AnimalGender EnclosureContainerModule::NextGender(const GameEntity& newcomer) const {
    auto others = OtherAnimals(newcomer);
    const auto* species = newcomer.GetModule<AnimalDataProvider>();
    if (others.empty() && species) {
        others = Owner->EntityManager().GetModules<AnimalDataProvider>(GameEntityType::Animals);
        // Leaves those with the same card, without the newcomer itself, which the park's list may
        // hold as well.
        std::erase_if(others, [&](const AnimalDataProvider* other) {
            return other == species || other->CardId() != species->CardId();
        });
    }
    const auto males = std::ranges::count(others, AnimalGender::Male, &AnimalDataProvider::Gender);
    // Male if fewer than half of the others are male. With no others 0 < 0 fails and gives Female;
    // beside one female 0 < 1 gives Male; beside one of each 2 < 2 fails and gives Female again.
    return 2 * males < static_cast<ptrdiff_t>(others.size()) ? AnimalGender::Male : AnimalGender::Female;
}

bool EnclosureContainerModule::UnregisterContainedEntity(GameEntity& entity) {
    // What isn't in the list keeps its enclosure: it may belong to another one, which must not be
    // cleared from here.
    if (std::erase_if(contained, [&](const auto& known) { return known == &entity; }) == 0) return false;
    for (auto* resident : entity.GetModules<IEnclosureObjectModule>()) resident->SetEnclosureEntity(nullptr);
    return true;
}

void EnclosureContainerModule::InitializeContainedEntities() {
    // Walks a copy of the cells, so the loop stays valid even if the owner's own set changes
    // meanwhile. An entity that covers several cells may come up once for each of them and is then
    // told the same owner again.
    for (const Cell cell : CellSet(Owner->Spatial->OccupiedCells())) {
        for (const GameEntityPointer& entity : Owner->EntityManager().GetNonGroundEntitiesAt(cell, false)) {
            for (auto* resident : entity->GetModules<IEnclosureObjectModule>()) resident->SetEnclosureEntity(Owner);
        }
    }
}

void EnclosureContainerModule::OnOwnerDisposed() {
    // Goes through UnregisterContainedEntity, which is virtual, so that the residents lose their
    // enclosure and a subclass can do its part.
    for (const GameEntityPointer& entity : ContainedEntities()) UnregisterContainedEntity(*entity);
}

// --- The animals

std::vector<AnimalDataProvider*> EnclosureContainerModule::OtherAnimals(const GameEntity& except) const {
    std::vector<AnimalDataProvider*> animals = GetContainedModules<AnimalDataProvider>();
    // If the entity isn't in here, nothing is taken out and all residents count as others.
    std::erase_if(animals, [&](const AnimalDataProvider* animal) { return animal->Owner == &except; });
    return animals;
}

AnimalDataProvider* EnclosureContainerModule::GetAnyAnimal() const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    // The one registered first. Callers take its species for that of the whole home, which holds
    // as long as ReasonsAgainst keeps other species out.
    return animals.empty() ? nullptr : animals.front();
}

AnimalDataProvider* EnclosureContainerModule::GetAnyGrownAnimal() const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    const auto grown = std::ranges::find_if_not(animals, &AnimalDataProvider::IsBaby);
    return grown == animals.end() ? nullptr : *grown;
}

int EnclosureContainerModule::GetGrownAnimalsCount() const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    return static_cast<int>(std::ranges::count(animals, false, &AnimalDataProvider::IsBaby));
}

bool EnclosureContainerModule::HasBaby() const {
    return std::ranges::any_of(GetContainedModules<AnimalDataProvider>(), &AnimalDataProvider::IsBaby);
}

bool EnclosureContainerModule::IsCoupleAvailable() const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    const auto hasGrown = [&](AnimalGender gender) {
        return std::ranges::any_of(animals,
                                   [&](const auto* animal) { return !animal->IsBaby() && animal->Gender() == gender; });
    };
    // Babies don't count, and an animal whose gender is still None counts for neither side.
    return hasGrown(AnimalGender::Male) && hasGrown(AnimalGender::Female);
}

std::string EnclosureContainerModule::GetAnimalType() const {
    const AnimalDataProvider* animal = GetAnyAnimal();
    return animal ? animal->Species().GameObjectType : "";
}

int EnclosureContainerModule::RoomForMoreAnimals() const {
    const AnimalDataProvider* resident = GetAnyAnimal();
    return resident ? RoomFor(resident->Species()) : 0;
}

// The smaller of what the species tolerates and what the size allows. With a size of 40, two
// residents of 10 each and MaxRoommates 5, there are 5 - 2 = 3 places by number but (40 - 20) / 10
// = 2 by size, so 2. Enclosure types are not looked at here.
int EnclosureContainerModule::RoomFor(const VOAnimalsTemplate& species) const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    // The first resident's footprint stands for that of a newcomer. An empty home has none to
    // measure, so there the cells are not checked.
    const bool isFull = !animals.empty() && (!animals.front()->IsSameSpecies(species) ||
                                             IsCrowdedFor(animals.front()->Owner->Spatial->OccupiedCells()));
    // A RequiredSpace below 1 yields no room instead of a division by zero. In an outgrown home
    // the difference is negative, and the max below turns that into 0.
    const int space = species.RequiredSpace < 1 ? 0 : (Data().Size() - SpaceOf(animals)) / species.RequiredSpace;
    return isFull ? 0 : std::max(0, std::min(species.MaxRoommates - static_cast<int>(animals.size()), space));
}

std::optional<int> EnclosureContainerModule::HerdLimit() const {
    const auto animals = GetContainedModules<AnimalDataProvider>();
    if (animals.empty()) return {};
    const int most = animals.front()->Species().MaxRoommates;
    // With a limit of 4, two residents and room for one more make 3, so enlarging could still help
    // and there is no limit to tell. With room for two they make 4, and the limit is returned.
    return std::ssize(animals) + RoomForMoreAnimals() < most ? std::nullopt : std::optional(most);
}

std::string EnclosureContainerModule::GrowthText() const {
    const std::optional<int> most = HerdLimit();
    return most ? Loca::Get("placement_extension_for_things", {{"most", *most}}) : "";
}

std::string FullHerdText(const IEntityManager& park, const VOAnimalsTemplate& species) {
    for (const auto* home : park.GetModules<EnclosureContainerModule>(GameEntityType::Enclosures)) {
        const AnimalDataProvider* resident = home->GetAnyAnimal();
        // Empty homes and those of other species are passed over. The first home with a limit
        // decides, even if another of the species could still grow.
        const auto most = resident && resident->IsSameSpecies(species) ? home->HerdLimit() : std::nullopt;
        if (most) return Loca::Get("placement_herd_is_full", {{"most", *most}});
    }
    return "";
}

// --- Who may live here

EnclosureDataProvider& EnclosureContainerModule::Data() const {
    // Expects the module to be there. Checks that can't be sure of it ask IsValidEnclosure first,
    // which copes with its absence.
    return Need(Owner->GetModule<EnclosureDataProvider>());
}

bool EnclosureContainerModule::IsValidEnclosure() const {
    const auto* data = ModuleOf<EnclosureDataProvider>(Owner);
    return data && data->IsServerKnown();
}

CellSet EnclosureContainerModule::GetInnerCells() const {
    auto* border = Owner->GetModule<BorderModule>();
    // The border counts its cells from the anchor, so they are shifted to park cells here. Without
    // a border the set is empty: IsCrowdedFor then refuses nothing, while HasRoomFor finds no
    // place.
    return border ? border->InnerCells().Translated(Owner->Spatial->Anchor()) : CellSet();
}

std::vector<const NotPlacableReason*> EnclosureContainerModule::ReasonsAgainst(const GameEntity& animal,
                                                                               const AnimalDataProvider& data) const {
    // The animal is left out of the others, so one that moves about at home doesn't count against
    // itself.
    return ReasonsAgainst(data.Template(), OtherAnimals(animal), data.EnclosureEntity() == Owner);
}

// Works on the species alone, so that Suits can ask before an animal exists. Reasons are gathered,
// not cut off at the first, because IsOnlyTooSmall must know whether size is the sole one.
std::vector<const NotPlacableReason*> EnclosureContainerModule::ReasonsAgainst(
    const VOAnimalsTemplate& species, const std::vector<AnimalDataProvider*>& others, bool livesHere) const {
    std::vector<const NotPlacableReason*> reasons;
    const auto refuse = [&](bool condition, const NotPlacableReason& reason) {
        if (condition) reasons.push_back(&reason);
    };
    // Who has outgrown its home may stay, and move about.
    refuse(!livesHere && Data().Size() - SpaceOf(others) < species.RequiredSpace, NotPlacableReason::NotEnoughPlace);
    refuse(!others.empty() && !others.front()->IsSameSpecies(species), NotPlacableReason::WrongSpecies);
    // The candidate isn't among the others, hence >=. With MaxRoommates 4, three others let a
    // fourth in and four others refuse a fifth.
    refuse(static_cast<int>(others.size()) >= species.MaxRoommates, NotPlacableReason::TooManyRoomMates);
    // Both are bit sets, and one shared bit is enough: 6 & 2 is 2 and passes, 4 & 2 is 0 and is
    // refused.
    refuse((species.AllowedEnclosureTypes & Data().Template().EnclosureTypes) == 0,
           NotPlacableReason::WrongEnclosureType);
    return reasons;
}

InvalidCells EnclosureContainerModule::GetInvalidCells(GameEntity& entity, bool checkPlaces) const {
    InvalidCells result;
    const auto refuse = [&](bool condition, const NotPlacableReason& reason) {
        // These reasons concern the entity as a whole, so all its cells are marked. CheckPlaces
        // marks just the cells that are in the way.
        if (condition) Refuse(result, reason, entity.Spatial->OccupiedCells());
    };
    const uint32_t types = Data().Template().EnclosureTypes;
    const auto* animal = entity.GetModule<AnimalDataProvider>();
    if (animal) {
        for (const NotPlacableReason* reason : ReasonsAgainst(entity, *animal)) refuse(true, *reason);
    } else if (const auto* object = entity.GetModule<EnclosureObjectDataProvider>()) {
        // An enclosure holds one object of each type. The object itself is left out, or it could
        // not be moved within its home.
        const auto isAlike = [object](const auto* other) {
            return other != object && other->Template().Type == object->Template().Type;
        };
        // An object without an enclosure passes, as does one that already belongs here.
        refuse(object->EnclosureEntity() && object->EnclosureEntity() != Owner,
               NotPlacableReason::EnclosureObjectFromOtherEnclosure);
        refuse((object->Template().AllowedEnclosureTypes & types) == 0, NotPlacableReason::WrongEnclosureType);
        refuse(std::ranges::any_of(GetContainedModules<EnclosureObjectDataProvider>(), isAlike),
               NotPlacableReason::AlreadyPlaced);
    } else if (const auto* decoration = entity.GetModule<EnclosureDecorationDataProvider>()) {
        refuse((decoration->Template().AllowedEnclosureType & types) == 0, NotPlacableReason::WrongEnclosureType);
    } else {
        refuse(true, NotPlacableReason::NotAnAnimal);
        return result;
    }
    if (checkPlaces) CheckPlaces(entity, result);
    // Applies to animals that come from elsewhere. One that lives here already may be moved
    // although it has needs and decorations are about.
    const bool comesInNeed = animal && animal->EnclosureEntity() != Owner && animal->HasUnmetNeeds();
    refuse(comesInNeed && !GetContainedModules<EnclosureDecorationDataProvider>().empty(),
           NotPlacableReason::EnclosureDecorationWithNeeds);
    return result;
}

void EnclosureContainerModule::CheckPlaces(const GameEntity& entity, InvalidCells& result) const {
    const CellSet inside = GetInnerCells();
    CellSet taken;
    // Its own cells don't count as taken, so an entity may be shifted to a place that overlaps its
    // old one.
    for (const GameEntityPointer& other : ContainedEntities()) {
        if (other.get() != &entity) taken.Merge(other->Spatial->OccupiedCells());
    }
    CellSet onFence, occupied;
    // A cell can be both outside and taken; it then brings both reasons but is listed once in the
    // result.
    for (const Cell cell : entity.Spatial->OccupiedCells()) {
        if (!inside.Contains(cell)) onFence.Add(cell);
        if (taken.Contains(cell)) occupied.Add(cell);
    }
    if (!onFence.Empty()) Refuse(result, NotPlacableReason::PlacedOnFence, onFence);
    if (!occupied.Empty()) Refuse(result, NotPlacableReason::PlaceOccupied, occupied);
}

bool EnclosureContainerModule::ValidEnclosureCheck(GameEntity& animal) const {
    // IsValidEnclosure must come before ReasonsAgainst, which reads Data. Of the footprint only
    // the size matters here, not where it lies.
    auto* data = animal.GetModule<AnimalDataProvider>();
    return data && IsValidEnclosure() && ReasonsAgainst(animal, *data).empty() &&
           !IsCrowdedFor(animal.Spatial->OccupiedCells());
}

bool EnclosureContainerModule::Suits(const VOAnimalsTemplate& species, const CellSet& footprint) const {
    return IsValidEnclosure() && ReasonsAgainst(species, GetContainedModules<AnimalDataProvider>(), false).empty() &&
           !IsCrowdedFor(footprint);
}

bool EnclosureContainerModule::IsOnlyTooSmall(GameEntity& animal) const {
    auto* data = animal.GetModule<AnimalDataProvider>();
    if (!data || !IsValidEnclosure()) return false;
    const auto reasons = ReasonsAgainst(animal, *data);
    // Without any reason, missing free cells are the trouble. Otherwise NotEnoughPlace must stand
    // alone: together with TooManyRoomMates, say, a larger home would not help. The comparison is
    // by address, so each reason must be one shared object.
    return reasons.empty() ? IsCrowdedFor(animal.Spatial->OccupiedCells())
                           : reasons == std::vector{&NotPlacableReason::NotEnoughPlace};
}

bool EnclosureContainerModule::ValidEnclosureDecorationCheck(GameEntity& decoration) const {
    const auto* data = decoration.GetModule<EnclosureDecorationDataProvider>();
    return data && IsValidEnclosure() &&
           (data->Template().AllowedEnclosureType & Data().Template().EnclosureTypes) != 0;
}

// --- Where there is room. It is asked for the rectangle around a footprint, also turned.

bool EnclosureContainerModule::HasRoomFor(const CellSet& footprint, const CellSet& free) const {
    // Tries each free cell as the corner of the bounding rectangle, upright and turned. An
    // L-shaped footprint of 2 by 3 therefore needs a full 2 by 3 or 3 by 2 free, even where the L
    // alone would fit.
    const Rectangle2D bounds = footprint.Bounds();
    return std::ranges::any_of(free, [&](Cell corner) {
        return Fits(free, corner, bounds.Width, bounds.Height) || Fits(free, corner, bounds.Height, bounds.Width);
    });
}

bool EnclosureContainerModule::CanHost(GameEntity& entity) {
    // Measures against all inner cells, taken or not: it tells whether the entity could live here
    // once things are moved aside. HasActualSpaceFor looks at the cells that are free now.
    return GetInvalidCells(entity, false).Reasons.empty() &&
           HasRoomFor(entity.Spatial->OccupiedCells(), GetInnerCells());
}

CellSet EnclosureContainerModule::FreeCells(const GameEntity* except) const {
    CellSet free = GetInnerCells();
    for (const GameEntityPointer& other : ContainedEntities()) {
        // With no exception given, no entity is skipped and all contents take up their cells.
        if (other.get() == except) continue;
        for (const Cell cell : other->Spatial->OccupiedCells()) free.Remove(cell);
    }
    return free;
}

bool EnclosureContainerModule::HasActualSpaceFor(GameEntity& entity) {
    // The cells the entity itself covers count as free, so one that lives here finds at least the
    // room it has, provided its whole bounding rectangle is inside and clear.
    return HasRoomFor(entity.Spatial->OccupiedCells(), FreeCells(&entity));
}

// Tanks have no such cells: they count their places.
bool EnclosureContainerModule::IsCrowdedFor(const CellSet& footprint) const {
    return !GetInnerCells().Empty() && !HasRoomFor(footprint, FreeCells());
}

// Looks at kind alone, not at size, number or free cells. What is neither an animal nor an
// enclosure object, such as a decoration, passes here.
bool EnclosureContainerModule::CanHostType(GameEntity& entity) {
    const uint32_t types = Data().Template().EnclosureTypes;
    if (const auto* animal = entity.GetModule<AnimalDataProvider>()) {
        const AnimalDataProvider* other = GetAnyAnimal();
        return (!other || other->IsSameSpecies(animal->Template())) &&
               (animal->Template().AllowedEnclosureTypes & types) != 0;
    }
    const auto* object = entity.GetModule<EnclosureObjectDataProvider>();
    return !object || (object->Template().AllowedEnclosureTypes & types) != 0;
}

bool EnclosureContainerModule::ShowRedArrowFor(GameEntity& entity) { return entity.HasModule<AnimalDataProvider>(); }

EntityRemovalCancelResult EnclosureContainerModule::GetCancelResult() const {
    // The first of the contents that objects gives the answer; breeding is asked about after them.
    for (const auto* module : GetContainedModules<ICanCancelEnclosureRemoval>()) {
        EntityRemovalCancelResult result = module->GetCancelResultOfEnclosure();
        if (!result.CanEntityBeRemoved()) return result;
    }
    const auto* breeding = Owner->GetModule<IBreedingPlace>();
    if (breeding && breeding->IsBreeding()) return {"cancel_result_is_breeding_scrollingmessage"};
    return {};
}

// With several feeding places the player chooses, unless all are full.
void EnclosureContainerModule::ReceiveFodder(const DragDropMessage& message) {
    const std::vector<ChargeModule*> places = GetContainedModules<ChargeModule>();
    if (places.empty()) {
        return Service<IMessageBus>()->Publish(
            ShowScrollingMessageMessage(this, "placement_no_feeding_place", Color{1, 1, 1, 1}, message.DragTarget));
    }
    // A single place gets the card without a question. If several are all full, the first gets it
    // too, and RechargeByCard deals with that.
    const bool hasChoice = places.size() > 1 && std::ranges::any_of(places, &ChargeModule::IsChargeable);
    hasChoice ? AskWhatToCharge(places, message.Card) : places.front()->RechargeByCard(message.Card);
}

// --- Taps

bool EnclosureContainerModule::IsClickableCell(Cell cell) const {
    // Must agree with GetClickableCells, which lists the same cells. Without a border there are no
    // inner cells, and all of its ground is clickable.
    return Owner->Spatial->Occupies(cell) && !GetInnerCells().Contains(cell);
}

std::vector<Cell> EnclosureContainerModule::GetClickableCells() const {
    // A copy, so taking out the inner cells leaves the owner's own set as it is.
    CellSet cells = Owner->Spatial->OccupiedCells();
    for (const Cell inside : GetInnerCells()) cells.Remove(inside);
    return cells.Cells();
}

// --- Its contents move along

void EnclosureContainerModule::OnSpatialMoved(Cell from, Cell to, const CellSet&) {
    // Contents move by the same step as the owner and so keep their places inside. From (3, 4) to
    // (5, 3) each goes 2 along X and -1 along Y.
    const Cell way = to - from;
    for (const GameEntityPointer& entity : ContainedEntities()) {
        entity->Spatial->Move(static_cast<float>(way.X), static_cast<float>(way.Y));
    }
}

void EnclosureContainerModule::OnSpatialFlipped(const CellSet&) {
    const ISpatialModule& own = *Owner->Spatial;
    for (const GameEntityPointer& entity : ContainedEntities()) {
        // Two steps are needed: the entity flips its own footprint, then its anchor is flipped
        // within the owner's local cells and turned back into a park cell. With the first alone it
        // would stay at its old place in a flipped enclosure.
        entity->Spatial->Flip();
        entity->Spatial->MoveTo(own.ToGlobal(own.ToLocal(entity->Spatial->Anchor()).Flipped()));
    }
}

}  // namespace Verantis::Pavilo
