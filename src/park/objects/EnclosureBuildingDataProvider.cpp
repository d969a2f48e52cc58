/*
 * Makes a house of tanks behave as one object of the park, though each tank is an entity of its
 * own that names the house by id. The tanks are looked up afresh on each call, and residents,
 * animals, pin, jobs and menu are all derived from them, so there is no list to keep in step. What
 * happens to the house is passed on: tanks move and flip with it, arrive with its record and go
 * when it is removed. New residents are given a tank by TankFor, and the menu leads to the shop or
 * to the window for this kind of tank.
 */
#include "park/objects/EnclosureBuildingDataProvider.h"

#include <algorithm>
#include <map>

#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/layout/Layouts.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ObjectModules.h"
#include "park/model/ParkAnswers.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/view/menu/ContextMenuBase.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumWindowAction.h"

namespace Verantis::Pavilo {

// Declared by name alone, because they serve here just as type arguments for windows.
class AquariumWindow;
class AviaryWindow;
class ShopWindow;
class TerrariumWindow;

// --- Tanks

std::vector<GameEntityPointer> EnclosureBuildingDataProvider::GetVivariumEnclosuresEntities() const {
    std::vector<GameEntityPointer> tanks;
    // Without an owner there is no entity manager to ask, so the house counts as having no tanks.
    if (!Owner) return tanks;
    for (const GameEntityPointer& entity : Owner->EntityManager().GetEntitiesOfType(GameEntityType::Enclosures)) {
        const auto* tank = entity->GetModule<EnclosureDataProvider>();
        // Ownership is decided by the id in the tank's record; where the tank stands plays no
        // part.
        if (tank && tank->Data().EnclosureBuildingInstanceId == Id()) tanks.push_back(entity);
    }
    return tanks;
}

int EnclosureBuildingDataProvider::TankCategory() const {
    const auto tanks = GetVivariumEnclosuresEntities();
    if (tanks.empty()) return 0;
    // The first tank speaks for the whole house. Reading its provider unchecked is fine, as the
    // lookup lets through just those entities that have one.
    const uint32_t types = tanks.front()->GetModule<EnclosureDataProvider>()->Template().EnclosureTypes;
    // The types are a bit mask, and the first match in this order wins: a tank marked for both
    // terrarium and aquarium counts as a terrarium. The result 0 means that there are no tanks or
    // none of these kinds.
    for (const int category : {AnimalsEnclosuresCategory::Aviary, AnimalsEnclosuresCategory::Terrarium,
                               AnimalsEnclosuresCategory::Aquarium}) {
        if ((types & static_cast<uint32_t>(category)) != 0) return category;
    }
    return 0;
}

std::vector<GameEntityPointer> EnclosureBuildingDataProvider::ContainedEntities() const {
    std::vector<GameEntityPointer> residents;
    for (const GameEntityPointer& tank : GetVivariumEnclosuresEntities()) {
        const auto inside = Need(tank->GetModule<VivariumEnclosureContainerModul>()).ContainedEntities();
        residents.insert(residents.end(), inside.begin(), inside.end());
    }
    return residents;
}

std::vector<AnimalDataProvider*> EnclosureBuildingDataProvider::Animals() const {
    std::vector<AnimalDataProvider*> animals;
    for (const GameEntityPointer& resident : ContainedEntities()) {
        // Residents can also be objects, which are skipped here.
        if (auto* animal = resident->GetModule<AnimalDataProvider>()) animals.push_back(animal);
    }
    return animals;
}

VivariumEnclosureContainerModul* EnclosureBuildingDataProvider::TankFor(GameEntity& entity) const {
    std::vector<VivariumEnclosureContainerModul*> tanks;
    for (const GameEntityPointer& tank : GetVivariumEnclosuresEntities()) {
        auto* container = tank->GetModule<VivariumEnclosureContainerModul>();
        // Tanks that aren't valid or can't take this entity are out before any choice is made.
        if (container && container->IsValidEnclosure() && container->CanHost(entity)) tanks.push_back(container);
    }
    if (tanks.empty()) return nullptr;
    // An animal takes the first tank that can host it; the ranking below is for everything else.
    if (entity.HasModule<AnimalDataProvider>()) return tanks.front();
    // A breeding pair ranks 2, any other animal 1, an empty tank 0, so an object goes where it is
    // of most use.
    const auto usefulness = [](const VivariumEnclosureContainerModul* tank) {
        const auto* pair = tank->Owner->GetModule<IBreedingPlace>();
        return pair && pair->IsBreeding() ? 2 : tank->GetAnyAnimal() ? 1 : 0;
    };
    // Among equals max_element returns the first: ranks 0, 1, 1 give the second tank. The list
    // isn't empty here, so the iterator may be dereferenced.
    return *std::ranges::max_element(tanks, {}, usefulness);
}

bool EnclosureBuildingDataProvider::CanHostType(GameEntity& entity) { return entity.HasModule<VisualElementBinding>(); }

// One tank that is breeding or resting, or one baby, is enough to keep the whole house.
// GetBaseButtonConfigs turns this into the reason shown to the player.
bool EnclosureBuildingDataProvider::IsRemoveable() const {
    const auto isBreeding = [](const GameEntityPointer& tank) {
        const auto* place = tank->GetModule<IBreedingPlace>();
        return place && (place->IsBreeding() || place->IsResting());
    };
    return std::ranges::none_of(GetVivariumEnclosuresEntities(), isBreeding) &&
           std::ranges::none_of(Animals(), &AnimalDataProvider::IsBaby);
}

// The back end sends a new house with its tanks.
void EnclosureBuildingDataProvider::UpdateData(const Json& record) {
    KindDataProvider::UpdateData(record);
    // Records without tanks are normal updates of the house itself and end here.
    if (!Owner || !record["enclosures"]) return;
    const auto known = GetVivariumEnclosuresEntities();
    // Not used by name: it has to live through the loop, so that it covers the creation of the
    // tanks.
    const MakesForOwnPark ownPark;
    for (const auto& tank : record["enclosures"].As<RecordList<VOEnclosure>>()) {
        const auto isSame = [&tank](const GameEntityPointer& entity) {
            return entity->GetModule<EnclosureDataProvider>()->Id() == tank->Id;
        };
        // A tank that is already in the park is skipped, or a repeated record would put it there
        // twice.
        if (std::ranges::any_of(known, isSame)) continue;
        if (const auto entity = Service<IFactoryManager>()->CreateEntity(tank))
            Owner->EntityManager().AddEntity(entity);
    }
}

void EnclosureBuildingDataProvider::ActionDone(const ExecutionBatchResult& result) {
    KindDataProvider::ActionDone(result);
    if (!result.Action.starts_with("remove")) return;
    // Residents are collected before anything is removed, since they can be found only through
    // their tanks. Then tanks and residents go together, so none stays behind without its house.
    std::vector<GameEntityPointer> gone = ContainedEntities();
    const auto tanks = GetVivariumEnclosuresEntities();
    gone.insert(gone.end(), tanks.begin(), tanks.end());
    Owner->EntityManager().RemoveEntities(gone);
}

void EnclosureBuildingDataProvider::OnSpatialMoved(Cell, Cell to, const CellSet&) {
    // The tanks are separate entities with a place of their own, so they would stay behind if they
    // weren't moved along.
    for (const GameEntityPointer& tank : GetVivariumEnclosuresEntities()) tank->Spatial->MoveTo(to);
}
void EnclosureBuildingDataProvider::OnSpatialFlipped(const CellSet&) {
    for (const GameEntityPointer& tank : GetVivariumEnclosuresEntities()) tank->Spatial->Flip();
}

// --- What is to be done

void EnclosureBuildingDataProvider::UpdatePin() {
    auto* pins = ModuleOf<PinModule>(Owner);
    if (!pins) return;
    // One pin stands for the whole house: it shows as soon as one need of one animal can be
    // handled, and goes when none is left.
    const bool needy = std::ranges::any_of(Animals(), [](const AnimalDataProvider* animal) {
        return std::ranges::any_of(AnimalNeed::All, [&](const auto* need) { return animal->MayHandleNeed(*need, 0); });
    });
    needy ? pins->ShowPin(Pin) : pins->HidePin(Pin);
}

// Visitors always like to look inside.
bool EnclosureBuildingDataProvider::HasJob(JobType job) const {
    if (!Owner) return false;
    // Of the two jobs, the one for visitors is always there, while animal keeping depends on the
    // animals. Any other job is refused.
    if (job != JobType::AnimalKeeping) return job == JobType::Enclosures;
    return std::ranges::any_of(Animals(), [job](const AnimalDataProvider* animal) { return animal->HasJob(job); });
}

void EnclosureBuildingDataProvider::DoJob(JobType job) {
    if (job != JobType::AnimalKeeping) return;
    for (AnimalDataProvider* animal : Animals()) {
        // One call serves one animal, the first with work. HasJob stays true while others wait, so
        // they need further calls.
        if (animal->HasJob(job)) return animal->DoJob(job);
    }
}

std::vector<FriendTask> EnclosureBuildingDataProvider::GetPotentialFriendJobs() {
    std::vector<FriendTask> tasks;
    // One task for each kind of need, whether or not an animal has it at the moment.
    for (const AnimalNeed* need : AnimalNeed::All) {
        tasks.push_back(
            {need->Pin, GetEntity(), {{}, EffectType::AnimalPinEffect}, [this] { PlaySound(DefaultSound()); }});
    }
    return tasks;
}

// --- Its menu

// None without tanks, nor for a kind of tanks that no window shows yet.
std::optional<TypeId> EnclosureBuildingDataProvider::Window() const {
    static const std::map<int, TypeId> windows{
        {AnimalsEnclosuresCategory::Terrarium, TypeId::Of<TerrariumWindow>()},
        {AnimalsEnclosuresCategory::Aquarium, TypeId::Of<AquariumWindow>()},
        {AnimalsEnclosuresCategory::Aviary, TypeId::Of<AviaryWindow>()},
    };
    const auto window = windows.find(TankCategory());
    // A category of 0, from a house without tanks, isn't in the map and so has no window.
    if (window == windows.end()) return {};
    // A window may be known as a type and still lack a layout; then the menu leaves out its
    // button.
    const bool exists = Application::Current().GetLayouts().Has(window->second.Name());
    return exists ? std::optional(window->second) : std::nullopt;
}

void EnclosureBuildingDataProvider::OpenEnclosureBuilding() {
    const std::optional<TypeId> window = Window();
    // Checked again, because the tanks may have changed since the menu was built.
    if (!window) return;
    auto action = std::make_shared<VivariumWindowAction>();
    action->Enclosures = GetVivariumEnclosuresEntities();
    action->DataProvider = this;
    Service<IMessageBus>()->Publish(Navigate(this, *window, NavigateAction::Show, action));
}

void EnclosureBuildingDataProvider::OpenShop(CardType type) {
    // The shop is narrowed down to cards of this type that match the category of the tanks.
    const auto action = std::make_shared<ShopWindowAction>(CardFilter(type, TankCategory()));
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(this, action));
}

std::vector<ContextMenuButtonConfig> EnclosureBuildingDataProvider::GetButtonConfig() {
    std::vector<ContextMenuButtonConfig> buttons{
        {.Icon = ContextMenuIcons::InsertAnimal,
         .ClickDelegate = [this](auto&) { OpenShop(CardType::Animal); },
         .ToolTip = Loca::Get("tt_context_menu_enclosure_building_insert_animal")}};
    if (Window()) {
        // Terrariums and aviaries share an icon; aquariums have their own.
        const bool isAquarium = TankCategory() == AnimalsEnclosuresCategory::Aquarium;
        buttons.push_back({.Icon = isAquarium ? ContextMenuIcons::Aquarium : ContextMenuIcons::Terrarium,
                           .ClickDelegate = [this](auto&) { OpenEnclosureBuilding(); },
                           .ToolTip = Loca::Get("tt_context_menu_enclosure_building_open")});
    }
    buttons.push_back({.Icon = ContextMenuIcons::InsertObject,
                       .ClickDelegate = [this](auto&) { OpenShop(CardType::EnclosureObject); },
                       .ToolTip = Loca::Get("tt_context_menu_enclosure_objects")});
    return buttons;
}

std::vector<ContextMenuBaseButtonConfig> EnclosureBuildingDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("building");
    // The first of the base buttons is the one for removal, and it asks for confirmation because
    // animals and tanks go with the house.
    buttons.front().ShowConfirm = true;
    buttons.front().ConfirmText = Loca::Get("popup_remove_enclosure_building_content");
    const bool hasBaby = std::ranges::any_of(Animals(), &AnimalDataProvider::IsBaby);
    // If there is both a baby and a breeding tank, the baby is given as the reason.
    ForbidRemoval(buttons, IsRemoveable() ? ""
                           : hasBaby      ? "tt_context_menu_enclosure_inventory_disabled_baby"
                                          : "tt_context_menu_enclosure_inventory_disabled_breeding");
    return buttons;
}

}  // namespace Verantis::Pavilo
