#include "park/placement/CardPlacementInputMode.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/base/Contains.h"
#include "park/definitions/IFactoryManager.h"
#include "park/life/NpcDataProvider.h"
#include "park/model/CameraMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/placement/EnclosureExtensionPlacementInputMode.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PlacementMessages.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

GameEntityPointer NewEntity(const VOCard& card) {
    return Service<IFactoryManager>()->CreateNewEntityFromCard(card.Id, card.Type);
}

std::vector<EnclosureContainerModule*> EnclosuresAround(const GameEntity& entity) {
    return entity.EntityManager().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures);
}

// One of its own cells, whatever its shape.
Cell MiddleOf(const GameEntity& home) {
    const CellSet cells = home.Spatial->OccupiedCells();
    const Rectangle2D bounds = cells.Bounds();
    const Cell middle{bounds.X + bounds.Width / 2, bounds.Y + bounds.Height / 2};
    return cells.Closest({static_cast<float>(middle.X), static_cast<float>(middle.Y)}).value_or(middle);
}

// The card of these that players can buy first; 0: none is sold.
int FirstSold(const CardFilter& filter) {
    std::vector<CardPointer> cards = filter.Filter(Service<ICardManager>()->GetShopCards());
    std::erase_if(cards, [](const CardPointer& card) { return !card->InShop; });
    const auto first =
        std::ranges::min_element(cards, {}, [](const CardPointer& card) { return card->Price.MinLevel; });
    return first == cards.end() ? 0 : (*first)->Id;
}

}  // namespace

std::shared_ptr<PlacementMode> MakePlacementMode(const CardPointer& card, bool dragged) {
    if (card->Type == CardType::Npc) {  // Characters walk in by themselves.
        Service<NpcManager>()->Spawn(card);
        return nullptr;
    }
    try {
        if (card->Name.starts_with("ground_path")) return std::make_shared<PathPlacementInputMode>(card);
        if (card->Name.starts_with("enc") && card->Name.ends_with("attachment")) {
            return std::make_shared<EnclosureExtensionPlacementInputMode>(card, dragged);
        }
        if (const GameEntityPointer entity = NewEntity(*card)) {
            return std::make_shared<CardPlacementInputMode>(card, entity, dragged, !dragged);
        }
    } catch (const std::out_of_range& missing) {
        Logger::Log("[Placement]" + std::string(missing.what()), LogLevel::Warning);
    }
    Logger::Log("[Placement]The card " + card->Name + " places nothing", LogLevel::Warning);
    return nullptr;
}

CardPlacementInputMode::CardPlacementInputMode(CardPointer card, GameEntityPointer entity, bool dragged, bool quiet,
                                               PreviousCells previous)
    : MoveEntityInputMode(std::move(entity), dragged, quiet), card(std::move(card)), previous(previous) {}

// --- Where it appears

void CardPlacementInputMode::PostStart() {
    MoveEntityInputMode::PostStart();
    FindPlace();
}

// Babies belong to their parents, and nobody likes to live alone.
static bool LivesWithItsKind(const GameEntity& animal, const GameEntity& home) {
    const auto* data = animal.GetModule<AnimalDataProvider>();
    const auto* container = home.GetModule<EnclosureContainerModule>();
    const auto* resident = data && container ? container->GetAnyAnimal() : nullptr;
    return resident && resident->IsSameSpecies(data->Template());
}

static std::vector<Cell> PlacesOfAnimals(const GameEntity& home, const GameEntity& except) {
    std::vector<Cell> places;
    const auto* container = home.GetModule<EnclosureContainerModule>();
    if (!container) return places;
    for (const auto* animal : container->GetContainedModules<AnimalDataProvider>()) {
        if (animal->Owner != &except) places.push_back(animal->Owner->Spatial->Anchor());
    }
    return places;
}

// Most are larger than a cell: beside each other they would look like a heap, and one behind the other even more so.
static double Crowd(const std::vector<Cell>& animals, Cell cell) {
    constexpr double Apart = 3;  // Cells.
    double crowd = 0;
    for (const Cell animal : animals) {
        const Cell way = cell - animal;
        const double seen = std::hypot(way.X - way.Y, (way.X + way.Y) / 2.0);  // On the screen.
        crowd += std::max(0.0, Apart - seen);
    }
    return crowd;
}

// What lives in enclosures or houses: where the player looks, with its kind, or else in the nearest that takes it in;
// as near to the middle as there is room. Babies stand in front of the others.
bool CardPlacementInputMode::FindHome() {
    if (IsDragged() || !entity->HasModule<IEnclosureObjectModule>()) return false;
    const Cell from = entity->Spatial->Anchor();
    auto homes = Homes();
    std::ranges::stable_sort(homes, {}, [this, from, isWelcome = CanConfirm()](const auto& home) {
        const bool isHere = home->Spatial->Occupies(from);
        const double distance = isHere ? -1 : from.DistanceSquared(home->Spatial->Anchor());
        return std::pair(!(isHere && isWelcome) && !LivesWithItsKind(*entity, *home), distance);
    });
    const Outlook outlook(OwnPark(), *entity);
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    const int back = animal && animal->IsBaby() ? -1 : 1;
    for (const GameEntityPointer& home : homes) {
        auto& host = *home->GetModule<IHostsEntities>();
        if (!host.CanHost(*entity) || !host.HasActualSpaceFor(*entity)) continue;
        std::vector<Cell> cells = home->Spatial->OccupiedCells().Cells();
        const std::vector<Cell> animals = PlacesOfAnimals(*home, *entity);
        const Rectangle2D bounds = home->Spatial->OccupiedCells().Bounds();
        std::ranges::stable_sort(cells, {}, [&](Cell cell) {
            const double hidden = outlook.IsHidden(CellsAt(cell)) ? 2 : 0;
            const double fromMiddle =
                cell.DistanceSquared(bounds.X + (bounds.Width - 1) / 2.0, bounds.Y + (bounds.Height - 1) / 2.0);
            return std::tuple(hidden + Crowd(animals, cell), fromMiddle, back * (cell.X + cell.Y));
        });
        if (std::ranges::none_of(cells, [this](Cell cell) { return CheckCell(cell); })) continue;
        KeepInView();
        return true;
    }
    return false;
}

// Beside the last one, or near the middle of the view.
void CardPlacementInputMode::FindPlace() {
    const bool isFirst = !previous.Last && !IsDragged();
    const bool isAnimal = entity->HasModule<AnimalDataProvider>();
    const bool servesAnimals = entity->HasModule<IEnclosureObjectModule>() && !isAnimal;
    if (!previous.Last && CanConfirm()) {
        if (!isFirst || (servesAnimals && !Outlook(OwnPark(), *entity).IsHidden(OccupiedCells()))) return;
    }
    const Cell anchor = previous.Last.value_or(entity->Spatial->Anchor());
    if (previous.Last && isAnimal && FindHome()) return;
    const Rectangle2D bounds = OccupiedCells().Bounds();
    if (previous.Last && previous.Before) {
        const Cell step = *previous.Last - *previous.Before;
        const bool isRow = std::abs(step.X) <= bounds.Width && std::abs(step.Y) <= bounds.Height;
        if (isRow && CheckCell(*previous.Last + step)) return;
    }
    for (const Cell beside :
         {Cell{bounds.Width, 0}, Cell{0, bounds.Height}, Cell{-bounds.Width, 0}, Cell{0, -bounds.Height}}) {
        if (!isFirst && CheckCell(anchor + beside)) return;
    }
    if (FindHome() || FindGround(anchor)) return;
    const bool livesInside = isAnimal || servesAnimals;
    if (previous.Last && livesInside) return input.StopInputMode(InputModeStop::Cancel);  // Nobody has asked for it.
    if (servesAnimals && !IsDragged() && ShowFullHome()) return;
    MoveTo(anchor);
    Renew();
    offersEnclosure = IsDragged();
    if (!offersEnclosure) OfferEnclosure();
    ShowPlacementReasons(entity->Spatial->Anchor(), &NotPlacableReason::NoMatchingEnclosure);
}

// A question would take the animal out of the player's hand: it comes when the finger is lifted.
void CardPlacementInputMode::SetDown(bool down, Cell cell) {
    MoveEntityInputMode::SetDown(down, cell);
    if (!down && std::exchange(offersEnclosure, false)) OfferEnclosure();
}

static bool IsOfRightKind(const EnclosureContainerModule& home, GameEntity& thing) {
    return !Contains(home.GetInvalidCells(thing, false).Reasons, &NotPlacableReason::WrongEnclosureType);
}

// What serves animals says there why it finds no place: there is one already, or too little room.
bool CardPlacementInputMode::ShowFullHome() {
    for (const auto* home : EnclosuresAround(*entity)) {
        if (home->GetInnerCells().Empty() || !IsOfRightKind(*home, *entity)) continue;
        MoveTo(MiddleOf(*home->Owner));
        Renew();
        KeepInView();
        ShowReason();
        return true;
    }
    return false;
}

bool CardPlacementInputMode::LacksHome() const {
    if (!entity->HasModule<IEnclosureObjectModule>()) return false;
    return std::ranges::none_of(
        EnclosuresAround(*entity), [this, isAnimal = entity->HasModule<AnimalDataProvider>()](const auto* home) {
            return isAnimal ? home->ValidEnclosureCheck(*entity) : IsOfRightKind(*home, *entity);
        });
}

// An animal that nobody can take in needs a new enclosure first, or a larger one. So does what would serve it there.
void CardPlacementInputMode::OfferEnclosure() {
    if (!LacksHome()) return;
    auto small = EnclosuresAround(*entity);
    std::erase_if(small, [this](const auto* home) { return !home->IsOnlyTooSmall(*entity); });
    const auto others = std::ranges::stable_partition(
        small, [this](const auto* home) { return LivesWithItsKind(*entity, *home->Owner); });
    const bool hasKind = others.begin() != small.begin();
    const Outlook outlook(OwnPark(), *entity);
    const auto growing = std::ranges::find_if(
        small, [&](const auto* home) { return outlook.HasRoomToGrow(home->Owner->Spatial->OccupiedCells()); });
    if (growing != small.end()) return OfferExtension(**growing);
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    const int category = animal ? CardUtils::GetDefaultEnclosureCategoryForAnimal(animal->Template()) : card->Category;
    const CardFilter enclosures(CardType::Enclosure | CardType::EnclosureBuilding, category);
    const auto cards = Service<ICardManager>()->GetUserCards();
    const auto found = std::ranges::find_if(cards, [&](const CardPointer& owned) {
        return owned->Count() > 0 && owned->StackSize > 0 && enclosures.FilterCard(*owned);
    });
    const CardFilter shop(CardType::Enclosure | CardType::EnclosureObject | CardType::EnclosureBuilding, category);
    const CardPointer enclosure = found == cards.end() ? nullptr : *found;
    std::string text = Loca::Get(hasKind     ? "placement_home_hemmed_in"
                                 : enclosure ? "popup_enclosure_in_library_text"
                                             : "no_enclosure_notification_animal");
    if (!animal) {
        text = CardUtils::HomesText(*card) + "\n\n" +
               Loca::Get(enclosure ? "placement_thing_home_owned" : "placement_thing_home_sold");
    }
    const auto& reason = hasKind ? NotPlacableReason::NotEnoughPlace : NotPlacableReason::NoMatchingEnclosure;
    Offer(enclosure, ShopWindowAction(shop, FirstSold(enclosures)), reason, text, {},
          hasKind ? small.front()->Owner : nullptr);
}

void CardPlacementInputMode::OfferExtension(const EnclosureContainerModule& home) {
    const auto types = static_cast<int>(Need(home.Owner->GetModule<EnclosureDataProvider>()).Template().EnclosureTypes);
    const auto& cards = Service<ICardManager>()->GetCards();
    const auto found = std::ranges::find_if(cards, [types](const CardPointer& each) {
        return each->Type == CardType::EnclosureAttachment && each->Category == types;
    });
    if (found == cards.end()) return;
    const CardPointer extension = (*found)->Count() > 0 ? *found : nullptr;
    Offer(extension, ShopWindowAction(*found), NotPlacableReason::NotEnoughPlace,
          Loca::Get(extension ? "popup_extension_in_library_text" : "small_enclosure_notification_animal"),
          MiddleOf(*home.Owner));
}

// Whoever found no room in it comes next.
static void MoveHome(GameEntity& home, const CardPointer& homeless) {
    auto& input = *Service<InputManager>();
    Service<IMessageBus>()->Publish(FocusMessage(&input, MiddleOf(home)));
    const auto mode = std::make_shared<MoveEntityInputMode>(home.shared_from_this());
    mode->Then(homeless);
    input.StartInputMode(mode);
    mode->FindGround(MiddleOf(home));
}

// To build what the player has, or else to buy it. It comes up where the player looks.
void CardPlacementInputMode::Offer(const CardPointer& owned, const ShopWindowAction& shop,
                                   const NotPlacableReason& reason, const std::string& text, std::optional<Cell> place,
                                   GameEntity* hemmedIn) {
    const auto look = [place] {
        if (place) Service<IMessageBus>()->Publish(FocusMessage(&*Service<InputManager>(), *place));
    };
    const auto build = [owned, look, homeless = card](INotification&) {
        look();
        UseCard(&*Service<InputManager>(), owned, false, homeless);
    };
    const auto toShop = [shop, look, homeless = card](INotification&) {
        look();
        const auto action = std::make_shared<ShopWindowAction>(shop);
        action->Resident = homeless;
        Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(Service<InputManager>(), action));
    };
    const auto putBack = [](INotification&) { Service<InputManager>()->StopInputMode(InputModeStop::Cancel); };
    const char* const buildText = hemmedIn ? "placement_build_another" : "alert_button_yes_build_enclosure";
    std::vector buttons{owned ? TextButton(buildText, build) : TextButton("alert_button_yes_goto_shop", toShop),
                        TextButton("alert_button_not_now", putBack)};
    const auto move = [home = Ref(hemmedIn), homeless = card](INotification&) {
        if (home) MoveHome(*home, homeless);
    };
    if (hemmedIn) buttons.insert(buttons.begin(), TextButton("placement_move_home", move));
    bus.Publish(Popup(this,
                      {.Title = Loca::Get(reason.Display),
                       .Content = text,
                       .Picture = [homeless = card](Image& image) { CardImage::Show(image, homeless); }},
                      std::move(buttons)));
}

// --- The end

void CardPlacementInputMode::Confirm() {
    if (!CanConfirm()) return Cancel();
    Need(entity->GetModule<IPlacableModule>()).SetEnclosure();
    WaitForServer(1);
    Stop();
    Need(entity->GetModule<ParkObjectDataProvider>()).CommitEntityCreation(this);
}

void CardPlacementInputMode::Commit() {
    if (entity->Disposed()) return;
    SetState(GameEntityState::Default);
    const Cell cell = entity->Spatial->Anchor();
    WarnWithoutPath();
    if (follower) {
        PlaceFollower(cell);
    } else if (!InTutorial()) {  // It leads to something else: the next copy would be taken away.
        PlaceNext(cell, entity->Spatial->Flipped());
    }
    bus.Publish(PlacementFinishedMessage(this, cell));
}

void CardPlacementInputMode::Cancel() {
    Stop();
    if (!entity->Disposed()) entity->EntityManager().RemoveEntity(entity);
}

void CardPlacementInputMode::Rollback() {
    if (entity->Disposed()) return;
    const Cell cell = entity->Spatial->Anchor();
    const bool flipped = entity->Spatial->Flipped();
    Cancel();
    PlaceNext(cell, flipped);
}

void CardPlacementInputMode::PlaceNext(Cell last, bool flipped) {
    if (!MayFollowUp(*card)) return;
    const GameEntityPointer copy = NewEntity(*card);
    if (!copy) return;
    if (flipped) copy->Spatial->Flip();
    const auto mode =
        std::make_shared<CardPlacementInputMode>(card, copy, false, true, PreviousCells{last, previous.Last});
    mode->Then(follower);
    GoOnWith(mode, *copy->Spatial->LocalCells().Translated(last).begin());
}

}  // namespace Verantis::Pavilo
