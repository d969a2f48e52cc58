/*
 * Gives an enclosure its size, name, back end data, jobs, menus and visitor rating. What lives
 * inside is reached through the container module, which is asked afresh on each call, so no list
 * of residents is stored here. A change of shape travels as serialized cells in a player action,
 * whose callback finishes the work. EnclosureInfluenceModule turns the popularity and mood of the
 * animals into a raw rating and then, as the simulation advances, into a share of the best rating
 * in the park state.
 */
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

// Turns growth in cells into a number of attached pieces.
constexpr int CellsOfAnExtension = 16;

}  // namespace

// May be null: GetName() and Residents() carry on without a container, while the menu and the
// removal check insist on one through Need().
EnclosureContainerModule* EnclosureDataProvider::Container() const { return ModuleOf<EnclosureContainerModule>(Owner); }

int EnclosureDataProvider::Size() const {
    auto* border = ModuleOf<BorderModule>(Owner);
    return border ? static_cast<int>(border->InnerCells().Count()) : 0;
}

std::string EnclosureDataProvider::GetName() const {
    const EnclosureContainerModule* container = Container();
    std::string name = KindDataProvider::GetName();
    // Without an animal the plain name is shown; the lines on room and herd limit need one.
    if (!container || !container->GetAnyAnimal()) return name;
    const int room = container->RoomForMoreAnimals();
    name += "\n" + Loca::Get(room > 0 ? "label_roomleft" : "label_no_roomleft", {{"amount", room}});
    if (const auto most = container->HerdLimit()) name += "\n" + Loca::Get("label_herd_limit", {{"most", *most}});
    return name;
}

// --- The back end

void EnclosureDataProvider::AddShape(PlayerAction& action) const {
    action.Data.emplace_back("game_object_data", Base64(Owner->Spatial->LocalCells().Serialize()));
}

void EnclosureDataProvider::AddCreationData(PlayerAction& action) { AddShape(action); }

void EnclosureDataProvider::AddUpdateData(PlayerAction& action) {
    // An update carries the shape and the number of pieces, whereas creation sends the shape
    // alone.
    AddShape(action);
    AddRemovalData(action);
}

void EnclosureDataProvider::AddRemovalData(PlayerAction& action) {
    action.Data.emplace_back("attachement_count", ToJson(Data().AttachmentCount));
}

void EnclosureDataProvider::CommitEnclosureExtension(int prototypeId, IPlacementInputMode* placement) {
    const auto* definition = Owner->GetModule<GameObjectDefinition>();
    // Growth is measured against the cells of the definition, because the entity has its new shape
    // already. With 16 cells in the definition and 48 now, 32 have been added, which makes 2
    // pieces. The count is unsigned, so the shape must not be smaller than the definition.
    const size_t grown = Owner->Spatial->LocalCells().Count() - Need(definition).Occupation.Count();
    PlayerAction action{"createEnclosureAttachement", {{"prototype_id", prototypeId}, {"enclosure_id", Id()}}};
    AddShape(action);
    action.Data.emplace_back("attachement_count", grown / CellsOfAnExtension);
    action.Placement = placement;
    // Counted only once the action is done. A breeding place then has to move its pin, since the
    // outline it stood over has changed.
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
    // Keeps the residents that offer this very job; without a container the list is empty.
    std::erase_if(residents, [job](const IJobProvider* resident) { return !resident->HasJob(job); });
    return residents;
}

bool EnclosureDataProvider::HasJob(JobType job) const {
    if (job == JobType::Enclosures) return Owner != nullptr;  // To be looked at.
    return !Residents(job).empty();
}

void EnclosureDataProvider::DoJob(JobType job) {
    const auto residents = Residents(job);
    // One resident is served per call, the first that offers the job. If none does any more,
    // nothing happens.
    if (!residents.empty()) residents.front()->DoJob(job);
}

// --- Its menu

// Where there is what suits this enclosure. Extinct animals are found elsewhere.
void EnclosureDataProvider::OpenShop(CardType types, int cardId) {
    const CardPointer wanted = Service<ICardManager>()->GetCard(cardId);
    // A card that the shop does not sell may be found elsewhere; when that search succeeds, the
    // shop stays closed.
    if (wanted && !wanted->InShop && FindOutsideShop(this, *wanted)) return;
    const CardPointer own = Card();
    // An enclosure without a card of its own filters with category 0.
    const auto action = std::make_shared<ShopWindowAction>(CardFilter(types, own ? own->Category : 0), cardId);
    const CellSet cells = Owner->Spatial->OccupiedCells();  // What is bought goes there.
    const Service<IMessageBus> bus;
    // The barycenter of an angular shape can lie outside of it, so the camera glides to the
    // closest cell that belongs to the enclosure. This needs at least one occupied cell.
    bus->Publish(GlideMessage(this, cells.Closest(cells.Barycenter()).value()));
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

std::vector<ContextMenuButtonConfig> EnclosureDataProvider::GetButtonConfig() {
    using enum CardType;
    const Service<IFactoryManager> factories;
    // Either template may be missing, in which case the shop is opened with card id 0.
    const auto drinking =
        factories->GetFactory<EnclosureObjectFactory>()->GetTemplateByEnclosure(*this, EnclosureObjectType::Drinking);
    const auto extension = factories->GetFactory<EnclosureFactory>()->GetAttachmentTemplate(*this);
    const EnclosureContainerModule& container = Need(Container());
    const AnimalDataProvider* animal = container.GetAnyAnimal();
    const bool hasRoom = container.RoomForMoreAnimals() > 0;
    // Handed on to AskBeforeEnlarging() as the step to take afterwards, so a tap on the button
    // does not open the shop directly.
    const auto enlarge = [this, card = extension ? extension->CardId : 0] {
        OpenShop(Enclosure | EnclosureObject | EnclosureAttachment, card);
    };
    // The card ids are copied into the delegates when the menu is built. Trim() removes the line
    // break that would be left over if there is no growth text. Without room, the animal button is
    // disabled, and its tooltip depends on whether an animal lives here.
    return {
        {.Icon = ContextMenuIcons::InsertObject,
         .ClickDelegate = [this, card = drinking ? drinking->CardId : 0](
                              auto&) { OpenShop(Enclosure | EnclosureObject | EnclosureDecoration, card); },
         .ToolTip = Loca::Get("tt_context_menu_enclosure_objects")},
        {.Icon = ContextMenuIcons::Expand,
         .ClickDelegate = [this, enlarge](auto&) { AskBeforeEnlarging(*Owner, enlarge); },
         .ToolTip = std::string(Trim(Loca::Get("tt_context_menu_enclosure_extend") + "\n" + container.GrowthText()))},
        {.Icon = ContextMenuIcons::InsertAnimal,
         .ClickDelegate = [this, card = animal ? animal->Species().CardId : 0](auto&) { OpenShop(Animal, card); },
         .Enabled = hasRoom,
         .ToolTip = Loca::Get(hasRoom  ? "tt_context_menu_enclosure_insert_animal"
                              : animal ? "tt_context_menu_enclosure_insert_animal_disabled"
                                       : "tt_context_menu_enclosure_insert_animal_empty")},
    };
}

std::string EnclosureDataProvider::WhyNotToRemove() const {
    const auto* breeding = Owner->GetModule<IBreedingPlace>();
    // Breeding and the rest after it both block removal, and they are reported before a baby is.
    const bool isNeeded = breeding && (breeding->IsBreeding() || breeding->IsResting());
    if (isNeeded) return "tt_context_menu_enclosure_inventory_disabled_breeding";
    return Need(Container()).HasBaby() ? "tt_context_menu_enclosure_inventory_disabled_baby" : "";
}

std::vector<ContextMenuBaseButtonConfig> EnclosureDataProvider::GetBaseButtonConfigs() {
    auto buttons = BaseButtonsOf("enclosure");
    ForbidRemoval(buttons, WhyNotToRemove());
    // The first base button is the one that removes the enclosure, so the confirmation is attached
    // to it.
    buttons.front().ShowConfirm = true;
    buttons.front().ConfirmText = Loca::Get("confirm_remove_enclosure");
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
    // The logarithm flattens large sums: popularities 60 and 78 with mood factors 1 and 0.5 add up
    // to 99 and rate 2, while a sum of 9 rates 1. Adding 1 makes an enclosure without animals rate
    // 0.
    return std::log10(1 + sum);
}

void EnclosureInfluenceModule::AdvanceSimulation(const ParkState& state) {
    // Avoids dividing by zero; until some enclosure has a rating, the influence stays as it was. A
    // raw rating of 1 against a best of 2 gives 0.5.
    if (state.BestEnclosureRating > 0) {
        SetInfluenceValue(JobType::Enclosures, GetRawRating() / state.BestEnclosureRating);
    }
}

}  // namespace Verantis::Pavilo
