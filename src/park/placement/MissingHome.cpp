// The part of CardPlacementInputMode for what lives in enclosures and finds none that takes it in.
#include <algorithm>

#include "cards/CardImage.h"
#include "cards/CardPayments.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "engine/base/Contains.h"
#include "park/model/CameraMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/objects/EnclosureObjectDataProvider.h"
#include "park/objects/Hosting.h"
#include "park/placement/CardPlacementInputMode.h"
#include "park/placement/Outlook.h"
#include "store/IPaymentManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

std::vector<EnclosureContainerModule*> EnclosuresAround(const GameEntity& entity) {
    return entity.EntityManager().GetModules<EnclosureContainerModule>(GameEntityType::Enclosures);
}

bool IsOfRightKind(const EnclosureContainerModule& home, GameEntity& thing) {
    return !Contains(home.GetInvalidCells(thing, false).Reasons, &NotPlacableReason::WrongEnclosureType);
}

// One of its own cells, whatever its shape.
Cell MiddleOf(const GameEntity& home) {
    const CellSet cells = home.Spatial->OccupiedCells();
    const Rectangle2D bounds = cells.Bounds();
    const Cell middle{bounds.X + bounds.Width / 2, bounds.Y + bounds.Height / 2};
    return cells.Closest({static_cast<float>(middle.X), static_cast<float>(middle.Y)}).value_or(middle);
}

// The card of these that the player can build at once; null: there is none.
CardPointer FirstOwned(const CardFilter& filter) {
    const auto cards = Service<ICardManager>()->GetUserCards();
    const auto found = std::ranges::find_if(cards, [&](const CardPointer& card) {
        return card->Count() > 0 && card->StackSize > 0 && filter.FilterCard(*card);
    });
    return found == cards.end() ? nullptr : *found;
}

// --- What the player may do. Whoever found no room comes next.

void LookAt(std::optional<Cell> place) {
    if (place) Service<IMessageBus>()->Publish(FocusMessage(&*Service<InputManager>(), *place));
}

void MoveHome(GameEntity& home, const CardPointer& homeless) {
    const Cell middle = MiddleOf(home);
    LookAt(middle);
    const auto mode = std::make_shared<MoveEntityInputMode>(home.shared_from_this());
    mode->Then(homeless);
    Service<InputManager>()->StartInputMode(mode);
    mode->FindGround(middle, true);
}

// It comes up at this place, or where the player looks.
void BuildHome(const CardPointer& home, std::optional<Cell> place, const CardPointer& homeless) {
    LookAt(place);
    UseCard(&*Service<InputManager>(), home, false, homeless);
}

// It comes straight into the player's hand, unless they have gone on meanwhile.
class BuyHomeRequest : public BuyCardRequest {
public:
    BuyHomeRequest(const CardPointer& home, std::optional<Cell> place, CardPointer homeless)
        : BuyCardRequest(home, 1), place(place), homeless(std::move(homeless)) {}

protected:
    void OnPerformPurchaseResult(BuyCardResponse response) override {
        BuyCardRequest::OnPerformPurchaseResult(response);
        const bool isAwaited = Service<InputManager>()->GetCurrentInputMode() == held;
        if (Card->Count() > 0 && isAwaited) BuildHome(Card, place, homeless);
    }

private:
    const std::optional<Cell> place;
    const CardPointer homeless;
    const InputModePointer held = Service<InputManager>()->GetCurrentInputMode();
};

void BuyHome(const CardPointer& home, std::optional<Cell> place, const CardPointer& homeless) {
    Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyHomeRequest>(home, place, homeless));
}

std::shared_ptr<NotificationButton> BuyButton(const CardPointer& home, std::optional<Cell> place,
                                              const CardPointer& homeless) {
    const auto buy = [=](auto&, auto&) { BuyHome(home, place, homeless); };
    const auto button = std::make_shared<PriceNotificationButton>(home->Price, buy);
    const std::string price = StringUtils::FormatNumber(home->Price.Price);
    button->SetLabel(Loca::Get("placement_build_for", {{"home", home->Translation()}, {"price", price}}));
    return button;
}

void ChooseHome(const ShopWindowAction& shop, std::optional<Cell> place, const CardPointer& homeless) {
    LookAt(place);
    const auto action = std::make_shared<ShopWindowAction>(shop);
    action->Resident = homeless;
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(Service<InputManager>(), action));
}

}  // namespace

// Where animals breed whom it would help, as a shelter does: the nearest. It is of no use elsewhere. Null: nobody needs
// it.
const EnclosureContainerModule* CardPlacementInputMode::HomeOfPair() const {
    const auto* object = entity->GetModule<EnclosureObjectDataProvider>();
    const EnclosureObjectType type = object ? object->Template().Type : EnclosureObjectType::None;
    if (type != EnclosureObjectType::Lair && type != EnclosureObjectType::Waterhole) return nullptr;
    auto homes = EnclosuresAround(*entity);
    std::erase_if(homes, [this](const EnclosureContainerModule* home) {
        const auto* pair = home->Owner->GetModule<IBreedingPlace>();
        return home->GetInnerCells().Empty() || !pair || !pair->IsBreeding() ||
               !home->GetInvalidCells(*entity, false).Reasons.empty();
    });
    const auto nearest = std::ranges::min_element(homes, {}, [from = entity->Spatial->Anchor()](const auto* home) {
        return from.DistanceSquared(MiddleOf(*home->Owner));
    });
    return nearest == homes.end() ? nullptr : *nearest;
}

void CardPlacementInputMode::ShowIn(const GameEntity& home) {
    MoveTo(MiddleOf(home));
    Renew();
    KeepInView(entity->Spatial->Anchor());
}

// What serves animals says there why it finds no place: there is one already, or too little room, which can be mended.
bool CardPlacementInputMode::ShowFullHome() {
    auto homes = EnclosuresAround(*entity);
    std::erase_if(homes,
                  [this](const auto* home) { return home->GetInnerCells().Empty() || !IsOfRightKind(*home, *entity); });
    if (homes.empty()) return false;
    auto full = homes;
    std::erase_if(full, [this](const auto* home) { return !home->GetInvalidCells(*entity, false).Reasons.empty(); });
    const auto* canGrow = FirstThatCanGrow(full, Outlook(OwnPark(), *entity));
    const auto* home = canGrow ? canGrow : full.empty() ? homes.front() : full.front();
    ShowIn(*home->Owner);
    full.empty() ? ShowReason() : SayWhyNot(NotPlacableReason::NotEnoughPlace.Display, entity->Spatial->Anchor());
    if (canGrow) OfferExtension(*canGrow);
    return true;
}

bool CardPlacementInputMode::LacksHome() const {
    if (!entity->HasModule<IEnclosureObjectModule>()) return false;
    return std::ranges::none_of(
        EnclosuresAround(*entity), [this, isAnimal = entity->HasModule<AnimalDataProvider>()](const auto* home) {
            return isAnimal ? home->ValidEnclosureCheck(*entity) : IsOfRightKind(*home, *entity);
        });
}

// --- What the player is offered

struct CardPlacementInputMode::HomeOffer {
    CardPointer Piece;  // To be built, once it is bought. Null: the player chooses one in the shop,
    CardPointer Usual;  // or takes this one, if there is one.
    ShopWindowAction Shop;
    const NotPlacableReason& Reason;
    std::string Text;
    std::optional<Cell> Place = {};  // Of the home that can grow.
    GameEntity* HemmedIn = nullptr;  // The home that could grow elsewhere.
    bool HasOther = false;           // It may also stay where it has come up.
};

// Those that suit it but for their size, with its own kind first.
std::vector<EnclosureContainerModule*> CardPlacementInputMode::SmallHomes() const {
    auto homes = EnclosuresAround(*entity);
    std::erase_if(homes, [this](const auto* home) { return !home->IsOnlyTooSmall(*entity); });
    std::ranges::stable_partition(homes, [this](const auto* home) { return LivesWithItsKind(*home->Owner); });
    return homes;
}

const EnclosureContainerModule* CardPlacementInputMode::FirstThatCanGrow(
    const std::vector<EnclosureContainerModule*>& homes, const Outlook& outlook) const {
    const auto found = std::ranges::find_if(
        homes, [&](const auto* home) { return outlook.HasRoomToGrow(home->Owner->Spatial->OccupiedCells()); });
    return found == homes.end() ? nullptr : *found;
}

void CardPlacementInputMode::OfferRoomForPair(const EnclosureContainerModule& home, const Outlook& outlook) {
    ShowIn(*home.Owner);
    FloatUp("placement_home_of_pair_is_full", entity->Spatial->Anchor());
    if (outlook.HasRoomToGrow(home.Owner->Spatial->OccupiedCells())) OfferExtension(home);
}

// The home of its kind is full, so it would live alone: that one may grow.
void CardPlacementInputMode::OfferRoomWithItsKind(const GameEntity& found, const Outlook& outlook) {
    if (InTutorial() || LivesWithItsKind(found)) return;
    auto full = SmallHomes();
    std::erase_if(full,
                  [this](const auto* home) { return !LivesWithItsKind(*home->Owner) || IsLargeHerd(*home->Owner); });
    if (const auto* home = FirstThatCanGrow(full, outlook)) OfferExtension(*home, true);
}

// An animal that nobody can take in needs a new enclosure first, or a larger one. So does what would serve it there.
void CardPlacementInputMode::OfferEnclosure() {
    if (!LacksHome()) return;
    const auto small = SmallHomes();
    if (const auto* home = FirstThatCanGrow(small, Outlook(OwnPark(), *entity))) return OfferExtension(*home);
    OfferNewHome(!small.empty() && LivesWithItsKind(*small.front()->Owner) ? small.front()->Owner : nullptr);
}

void CardPlacementInputMode::OfferExtension(const EnclosureContainerModule& home, bool hasOther) {
    const auto types = static_cast<int>(Need(home.Owner->GetModule<EnclosureDataProvider>()).Template().EnclosureTypes);
    const auto& cards = Service<ICardManager>()->GetCards();
    const auto found = std::ranges::find_if(cards, [types](const CardPointer& each) {
        return each->Type == CardType::EnclosureAttachment && each->Category == types;
    });
    const bool isNeeded = entity->HasModule<AnimalDataProvider>() && !hasOther;
    if (found == cards.end() || (!isNeeded && CardUtils::IsForLater(**found))) return;
    const bool isOwned = (*found)->Count() > 0;
    const char* const text = hasOther  ? "placement_kind_is_full"
                             : isOwned ? "popup_extension_in_library_text"
                                       : "small_enclosure_notification_animal";
    Offer({.Piece = isOwned || !CardUtils::IsForLater(**found) ? *found : nullptr,
           .Shop = ShopWindowAction(*found),
           .Reason = NotPlacableReason::NotEnoughPlace,
           .Text = Loca::Get(text),
           .Place = MiddleOf(*home.Owner),
           .HasOther = hasOther && !previous.Last});  // Nobody has asked for the next copy.
}

void CardPlacementInputMode::OfferNewHome(GameEntity* hemmedIn) {
    const auto* animal = entity->GetModule<AnimalDataProvider>();
    const int category = animal ? CardUtils::GetDefaultEnclosureCategoryForAnimal(animal->Template()) : card->Category;
    const CardFilter homes(CardType::Enclosure | CardType::EnclosureBuilding, category);
    const CardFilter shop(CardType::Enclosure | CardType::EnclosureObject | CardType::EnclosureBuilding, category);
    const CardPointer owned = FirstOwned(homes);
    const CardPointer sold = CardUtils::FirstSold(homes.Filter(Service<ICardManager>()->GetShopCards()));
    const std::string fullHerd =
        animal && !hemmedIn ? FullHerdText(entity->EntityManager(), animal->Template()) : std::string();
    const char* const text = !owned && sold && CardUtils::IsForLater(*sold) ? "placement_home_comes_later"
                             : !animal  ? (owned ? "placement_thing_home_owned" : "placement_thing_home_sold")
                             : hemmedIn ? "placement_home_hemmed_in"
                             : owned    ? "popup_enclosure_in_library_text"
                                        : "no_enclosure_notification_animal";
    const bool isSoldNow = !owned && !hemmedIn && !InTutorial() && sold && !CardUtils::IsForLater(*sold);
    Offer({.Piece = owned,
           .Usual = isSoldNow ? sold : nullptr,
           .Shop = ShopWindowAction(shop, sold ? sold->Id : 0),
           .Reason = hemmedIn           ? NotPlacableReason::NotEnoughPlace
                     : fullHerd.empty() ? NotPlacableReason::NoMatchingEnclosure
                                        : NotPlacableReason::TooManyRoomMates,
           .Text = (hemmedIn ? "" : CardUtils::HomesText(*card) + "\n\n") +
                   (fullHerd.empty() ? Loca::Get(text, {{"level", sold ? sold->Price.MinLevel : 0}}) : fullHerd),
           .HemmedIn = hemmedIn});
}

void CardPlacementInputMode::Offer(const HomeOffer& offer) {
    const auto move = [home = Ref(offer.HemmedIn), homeless = card](INotification&) {
        if (home && !home->Disposed()) MoveHome(*home, homeless);
    };
    const auto build = [home = offer.Piece, place = offer.Place, homeless = card](INotification&) {
        BuildHome(home, place, homeless);
    };
    const auto choose = [shop = offer.Shop, place = offer.Place, homeless = card](INotification&) {
        ChooseHome(shop, place, homeless);
    };
    const auto putBack = [](INotification&) { Service<InputManager>()->StopInputMode(InputModeStop::Cancel); };
    const char* const buildText = offer.HemmedIn ? "placement_build_another" : "alert_button_yes_build_enclosure";

    std::vector<std::shared_ptr<NotificationButton>> buttons;
    if (offer.HemmedIn) buttons.push_back(TextButton("placement_move_home", move));
    if (offer.Usual) buttons.push_back(BuyButton(offer.Usual, offer.Place, card));
    buttons.push_back(!offer.Piece               ? TextButton("alert_button_yes_goto_shop", choose)
                      : offer.Piece->Count() > 0 ? TextButton(buildText, build)
                                                 : BuyButton(offer.Piece, offer.Place, card));
    buttons.push_back(offer.HasOther ? TextButton("placement_stay_here") : TextButton("alert_button_not_now", putBack));
    bus.Publish(Popup(this,
                      {.Title = Loca::Get(offer.Reason.Display), .Content = offer.Text, .Picture = CardImage::Of(card)},
                      std::move(buttons)));
}

}  // namespace Verantis::Pavilo
