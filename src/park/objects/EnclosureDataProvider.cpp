#include "park/objects/EnclosureDataProvider.h"

#include <algorithm>
#include <cmath>

#include "backend/Statistics.h"
#include "cards/FindOutsideShop.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/BorderModule.h"
#include "park/model/CameraMessages.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/DecorationModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/KindFactories.h"
#include "park/placement/MissingHome.h"
#include "park/view/menu/ContextMenuBase.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

constexpr int CellsOfAnExtension = 16;

}  // namespace

EnclosureContainerModule* EnclosureDataProvider::Container() const { return ModuleOf<EnclosureContainerModule>(Owner); }

int EnclosureDataProvider::Size() const {
    auto* border = ModuleOf<BorderModule>(Owner);
    return border ? static_cast<int>(border->InnerCells().Count()) : 0;
}

std::string EnclosureDataProvider::GetName() const {
    const EnclosureContainerModule* container = Container();
    std::string name = KindDataProvider::GetName();
    if (!container || !container->GetAnyAnimal()) return name;
    const std::optional<int> most = container->HerdLimit();
    return name + "\n" +
           Loca::Get(most ? "label_roomleft_of_herd" : "label_roomleft",
                     {{"amount", container->RoomForMoreAnimals()}, {"most", most.value_or(0)}});
}

// --- The back end

void EnclosureDataProvider::AddShape(PlayerAction& action) const {
    action.Data.emplace_back("game_object_data", Base64(Owner->Spatial->LocalCells().Serialize()));
}

void EnclosureDataProvider::AddCreationData(PlayerAction& action) { AddShape(action); }

void EnclosureDataProvider::AddUpdateData(PlayerAction& action) {
    AddShape(action);
    AddRemovalData(action);
}

void EnclosureDataProvider::AddRemovalData(PlayerAction& action) {
    action.Data.emplace_back("attachement_count", ToJson(Data().AttachmentCount));
}

void EnclosureDataProvider::CommitEnclosureExtension(int prototypeId, IPlacementInputMode* placement) {
    const auto* definition = Owner->GetModule<GameObjectDefinition>();
    const size_t grown = Owner->Spatial->LocalCells().Count() - Need(definition).Occupation.Count();
    PlayerAction action{"createEnclosureAttachement", {{"prototype_id", prototypeId}, {"enclosure_id", Id()}}};
    AddShape(action);
    action.Data.emplace_back("attachement_count", grown / CellsOfAnExtension);
    action.Placement = placement;
    action.Done = [this](const auto&) {
        CountStatistic(StatisticTypes::EnclosureExtensions);
        if (auto* breeding = Owner->GetModule<IBreedingPlace>()) breeding->UpdatePinPosition();
    };
    Queue(action);
}

// --- Work

std::vector<IJobProvider*> EnclosureDataProvider::Residents(JobType job) const {
    const EnclosureContainerModule* container = Container();
    auto residents = container ? container->GetContainedModules<IJobProvider>() : std::vector<IJobProvider*>();
    std::erase_if(residents, [job](const IJobProvider* resident) { return !resident->HasJob(job); });
    return residents;
}

bool EnclosureDataProvider::HasJob(JobType job) const {
    if (job == JobType::Enclosures) return Owner != nullptr;  // To be looked at.
    return !Residents(job).empty();
}

void EnclosureDataProvider::DoJob(JobType job) {
    const auto residents = Residents(job);
    if (!residents.empty()) residents.front()->DoJob(job);
}

// --- Its menu

std::vector<ContextMenuButtonConfig> EnclosureDataProvider::GetButtonConfig() {
    const Service<IFactoryManager> factories;
    const CardPointer own = Card();
    // Opens the shop where there is what suits this enclosure. Extinct animals are found elsewhere.
    const auto openShop = [this, category = own ? own->Category : 0](CardType types, int cardId) {
        return [this, category, types, cardId] {
            const CardPointer wanted = Service<ICardManager>()->GetCard(cardId);
            if (wanted && !wanted->InShop && FindOutsideShop(this, *wanted)) return;
            const auto action = std::make_shared<ShopWindowAction>(CardFilter(types, category), cardId);
            const Service<IMessageBus> bus;
            const CellSet cells = Owner->Spatial->OccupiedCells();  // What is bought goes there.
            bus->Publish(GlideMessage(this, cells.Closest(cells.Barycenter()).value()));
            bus->Publish(OpenWindow<ShopWindow>(this, action));
        };
    };
    const auto clicked = [](const auto& action) { return [action](auto&) { action(); }; };
    const auto drinking =
        factories->GetFactory<EnclosureObjectFactory>()->GetTemplateByEnclosure(*this, EnclosureObjectType::Drinking);
    const auto extension = factories->GetFactory<EnclosureFactory>()->GetAttachmentTemplate(*this);
    const EnclosureContainerModule& container = Need(Container());
    const AnimalDataProvider* animal = container.GetAnyAnimal();
    const bool hasRoom = container.RoomForMoreAnimals() > 0;

    using enum CardType;
    const auto enlarge =
        [this, open = openShop(Enclosure | EnclosureObject | EnclosureAttachment, extension ? extension->CardId : 0)] {
            AskBeforeEnlarging(*Owner, open);
        };
    return {
        {.Icon = ContextMenuIcons::InsertObject,
         .ClickDelegate =
             clicked(openShop(Enclosure | EnclosureObject | EnclosureDecoration, drinking ? drinking->CardId : 0)),
         .ToolTip = Loca::Get("tt_context_menu_enclosure_objects")},
        {.Icon = ContextMenuIcons::Expand,
         .ClickDelegate = clicked(enlarge),
         .ToolTip = std::string(Trim(Loca::Get("tt_context_menu_enclosure_extend") + "\n" + container.GrowthText()))},
        {.Icon = ContextMenuIcons::InsertAnimal,
         .ClickDelegate = clicked(openShop(Animal, animal ? animal->Species().CardId : 0)),
         .Enabled = hasRoom,
         .ToolTip = Loca::Get(hasRoom  ? "tt_context_menu_enclosure_insert_animal"
                              : animal ? "tt_context_menu_enclosure_insert_animal_disabled"
                                       : "tt_context_menu_enclosure_insert_animal_empty")},
    };
}

std::string EnclosureDataProvider::InventoryToolTip() const {
    const std::string key = "tt_context_menu_enclosure_inventory";
    const auto* breeding = Owner->GetModule<IBreedingPlace>();
    if (breeding && (breeding->IsBreeding() || breeding->IsResting())) return key + "_disabled_breeding";
    return Need(Container()).HasBaby() ? key + "_disabled_baby" : key;
}

std::vector<ContextMenuBaseButtonConfig> EnclosureDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("enclosure");
    ContextMenuBaseButtonConfig& remove = buttons.front();
    const std::string plain = remove.ToolTip;
    remove.ToolTip = InventoryToolTip();
    remove.Enabled = remove.ToolTip == plain;
    remove.ClickWhileDisabledDelegate = [](ContextMenuButton& button) { button.ExplainInPopup("breeding_fodder"); };
    remove.ShowConfirm = true;
    remove.ConfirmText = Loca::Get("confirm_remove_enclosure");
    return buttons;
}

// --- How visitors like it

float EnclosureInfluenceModule::GetRawRating() const {
    const auto* container = ModuleOf<EnclosureContainerModule>(Owner);
    if (!container) return 0;
    float sum = 0;
    for (const auto* animal : container->GetContainedModules<AnimalDataProvider>()) {
        sum += static_cast<float>(animal->Template().Popularity) * animal->CurrentMoodFactor();
    }
    return std::log10(1 + sum);
}

void EnclosureInfluenceModule::AdvanceSimulation(const ParkState& state) {
    if (state.BestEnclosureRating > 0) {
        SetInfluenceValue(JobType::Enclosures, GetRawRating() / state.BestEnclosureRating);
    }
}

}  // namespace Verantis::Pavilo
