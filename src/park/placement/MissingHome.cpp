/*
 * Leads the player to a home for an animal or thing that has none, or none with its own kind.
 * OfferEnclosure, OfferRoomWithItsKind and OfferRoomIn decide whether there is anything to offer;
 * OfferExtension and OfferNewHome describe it in a HomeOffer, and Offer turns that into a popup.
 * Its buttons lead to moving a home, building, buying or the shop, and these hand on the card of
 * the homeless one for later. AskBeforeEnlarging stands apart and asks the player only when a home
 * cannot grow where it is.
 */
#include "park/placement/MissingHome.h"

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
#include "park/model/CameraMessages.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/EnclosureDataProvider.h"
#include "park/placement/HomeChoice.h"
#include "park/placement/MoveEntityInputMode.h"
#include "store/IPaymentManager.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

class ShopWindow;

namespace {

// The card of these that the player can build at once; null: there is none.
CardPointer FirstOwned(const CardFilter& filter) {
    // Having a card is not enough: Count and StackSize must both be above 0. The first match in
    // the order of the player's cards is taken.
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
        // The base class deals with the answer first; Count is read only after that, and at 0
        // nothing is built.
        BuyCardRequest::OnPerformPurchaseResult(response);
        const bool isAwaited = Service<InputManager>()->GetCurrentInputMode() == held;
        if (Card->Count() > 0 && isAwaited) BuildHome(Card, place, homeless);
    }

private:
    const std::optional<Cell> place;
    const CardPointer homeless;
    // Set when the request is made, before the answer comes. If another mode is current by then,
    // nothing is put into the player's hand.
    const InputModePointer held = Service<InputManager>()->GetCurrentInputMode();
};

void BuyHome(const CardPointer& home, std::optional<Cell> place, const CardPointer& homeless) {
    Service<IPaymentManager>()->ExecuteRequest(std::make_shared<BuyHomeRequest>(home, place, homeless));
}

std::shared_ptr<NotificationButton> BuyButton(const CardPointer& home, std::optional<Cell> place,
                                              const CardPointer& homeless) {
    // The copies are needed because the button is pressed after this function has returned, when
    // its reference parameters are no longer valid.
    const auto buy = [=](auto&, auto&) { BuyHome(home, place, homeless); };
    const auto button = std::make_shared<PriceNotificationButton>(home->Price, buy);
    const std::string price = StringUtils::FormatNumber(home->Price.Price);
    button->SetLabel(Loca::Get("placement_build_for", {{"home", home->Translation()}, {"price", price}}));
    return button;
}

std::string HowToGetHome(const CardPointer& owned, const CardPointer& sold, bool isForAnimal) {
    if (!isForAnimal) return Loca::Get(owned ? "placement_thing_home_owned" : "placement_thing_home_sold");
    const CardPointer& home = owned ? owned : sold;
    // Both cards can be null; then the words for an enclosure are used, together with those for
    // one not owned.
    const bool isHouse = home && home->Type == CardType::EnclosureBuilding;
    return Loca::Get(isHouse ? "placement_house_is_shared" : "placement_home_is_not_shared") + " " +
           Loca::Get(owned ? "popup_enclosure_in_library_text" : "no_enclosure_notification_animal");
}

void ChooseHome(const ShopWindowAction& shop, std::optional<Cell> place, const CardPointer& homeless) {
    LookAt(place);
    const auto action = std::make_shared<ShopWindowAction>(shop);
    action->Resident = homeless;
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(Service<InputManager>(), action));
}

}  // namespace

void AskBeforeEnlarging(GameEntity& home, const std::function<void()>& enlarge) {
    // With room to grow the player is not asked at all, and enlarge runs before this returns.
    if (CanGrow(home, home)) return enlarge();
    // The home may be gone while the popup is still open, so both actions check it again and do
    // nothing then.
    const auto move = [held = Ref(&home)](INotification&) {
        if (held && !held->Disposed()) MoveElsewhere(held->shared_from_this(), true);
    };
    const auto goOn = [held = Ref(&home), enlarge](INotification&) {
        if (held && !held->Disposed()) enlarge();
    };
    Service<IMessageBus>()->Publish(
        Popup(&home,
              {.Title = Loca::Get(NotPlacableReason::NotEnoughPlace.Display),
               .Content = Loca::Get("placement_home_cannot_grow"),
               .Picture = CardImage::Of(Need(home.GetModule<EnclosureDataProvider>()).Card())},
              {{TextButton("placement_move_home", move), TextButton("alert_button_yes_goto_shop", goOn),
                TextButton("alert_button_not_now")}}));
}

MissingHome::MissingHome(GameEntity& homeless, CardPointer card, bool isFirst)
    : homeless(homeless), card(std::move(card)), isFirst(isFirst) {}

// Filled in by OfferExtension and OfferNewHome and read by Offer. Designated initialisers must
// follow the order of these fields, and those left out are null, empty or false. A missing Usual
// or HemmedIn drops its button, while a missing Piece leads to the shop.
struct MissingHome::HomeOffer {
    CardPointer Piece;  // To be built, once it is bought. Null: the player chooses one in the shop,
    CardPointer Usual;  // or takes this one, if there is one.
    ShopWindowAction Shop;
    const char* Title;  // A key.
    std::string Text;
    std::optional<Cell> Place = {};  // Of the home that can grow.
    GameEntity* HemmedIn = nullptr;  // The home that could grow elsewhere.
    bool HasOther = false;           // It may also stay where it has come up.
};

// Those that suit it but for their size, with its own kind first.
std::vector<GameEntity*> MissingHome::SmallHomes() const {
    std::vector<GameEntity*> homes;
    for (const auto* home : EnclosuresAround(homeless)) {
        if (home->IsOnlyTooSmall(homeless)) homes.push_back(home->Owner);
    }
    // The order within each part is kept: stranger, kin, stranger becomes kin, stranger, stranger.
    // OfferEnclosure relies on this when it looks at the front alone.
    std::ranges::stable_partition(homes, [this](const auto* home) { return LivesWithItsKind(homeless, *home); });
    return homes;
}

void MissingHome::OfferEnclosure() {
    if (HasHomeFor(homeless)) return;
    const auto small = SmallHomes();
    const auto growing = std::ranges::find_if(small, [this](const auto* home) { return CanGrow(*home, homeless); });
    if (growing != small.end()) return OfferExtension(**growing);
    // None of the small homes can grow at this point. Only one with its own kind is passed on as
    // hemmed in, and if there is one it is at the front.
    OfferNewHome(!small.empty() && LivesWithItsKind(homeless, *small.front()) ? small.front() : nullptr);
}

void MissingHome::OfferRoomWithItsKind() {
    const auto isTogether = [this](const GameEntityPointer& home) {
        return home->Spatial->Occupies(homeless.Spatial->Anchor()) && LivesWithItsKind(homeless, *home);
    };
    // Whoever already stands among its kind needs no offer.
    if (std::ranges::any_of(HomesAround(homeless), isTogether)) return;
    const auto small = SmallHomes();
    // A herd that is large already is left as it is, and one that cannot grow is no help.
    const auto full = std::ranges::find_if(small, [this](const auto* home) {
        return LivesWithItsKind(homeless, *home) && !IsLargeHerd(homeless, *home) && CanGrow(*home, homeless);
    });
    if (full != small.end()) OfferExtension(**full, true);
}

void MissingHome::OfferRoomIn(const GameEntity& home) {
    if (CanGrow(home, homeless)) OfferExtension(home);
}

void MissingHome::OfferExtension(const GameEntity& home, bool hasOther) {
    const auto types = static_cast<int>(Need(home.GetModule<EnclosureDataProvider>()).Template().EnclosureTypes);
    const auto& cards = Service<ICardManager>()->GetCards();
    // The category has to equal the home's types as one number; a partial match is not enough.
    const auto found = std::ranges::find_if(cards, [types](const CardPointer& each) {
        return each->Type == CardType::EnclosureAttachment && each->Category == types;
    });
    const bool isNeeded = homeless.HasModule<AnimalDataProvider>() && !hasOther;
    // An animal that needs the extension hears of it even if it comes later; one that could merely
    // live better, or a thing, does not.
    if (found == cards.end() || (!isNeeded && CardUtils::IsForLater(**found))) return;
    const bool isOwned = (*found)->Count() > 0;
    const char* const text = hasOther  ? "placement_kind_is_full"
                             : isOwned ? "popup_extension_in_library_text"
                                       : "small_enclosure_notification_animal";
    // An extension that is neither owned nor available yet leaves Piece null, so the button leads
    // to the shop. HasOther also needs isFirst; without it the last button cancels instead of
    // letting the newcomer stay.
    Offer({.Piece = isOwned || !CardUtils::IsForLater(**found) ? *found : nullptr,
           .Shop = ShopWindowAction(*found),
           .Title = NotPlacableReason::NotEnoughPlace.Display,
           .Text = Loca::Get(text),
           .Place = MiddleOf(home),
           .HasOther = hasOther && isFirst});
}

void MissingHome::OfferNewHome(GameEntity* hemmedIn) {
    const auto* animal = homeless.GetModule<AnimalDataProvider>();
    const int category = animal ? CardUtils::GetDefaultEnclosureCategoryForAnimal(animal->Template()) : card->Category;
    const CardFilter homes(CardType::Enclosure | CardType::EnclosureBuilding, category);
    const CardPointer owned = FirstOwned(homes);
    const CardPointer sold = CardUtils::FirstSold(homes.Filter(Service<ICardManager>()->GetShopCards()));
    const ShopWindowAction shop(CardFilter(homes.Type | CardType::EnclosureObject, category), sold ? sold->Id : 0);
    const bool isForLater = !owned && sold && CardUtils::IsForLater(*sold);
    // The first case that fits wins: a level still to be reached comes before being hemmed in.
    // MinLevel can be read there because isForLater implies that sold is set.
    const std::string text = isForLater ? Loca::Get("placement_home_comes_later", {{"level", sold->Price.MinLevel}})
                             : hemmedIn ? Loca::Get("placement_home_hemmed_in")
                                        : HowToGetHome(owned, sold, animal != nullptr);
    if (hemmedIn) {
        // Usual stays null here, so no home is offered at a price, only moving this one, building
        // an owned one or going to the shop.
        return Offer({.Piece = owned,
                      .Shop = shop,
                      .Title = NotPlacableReason::NotEnoughPlace.Display,
                      .Text = text,
                      .HemmedIn = hemmedIn});
    }
    // A text here replaces the advice and changes the title to too many roommates. For a thing it
    // is empty, so the advice stays.
    const std::string fullHerd = animal ? FullHerdText(homeless.EntityManager(), animal->Template()) : "";
    using Reason = NotPlacableReason;
    // Usual adds a price button beside the way to the shop, but only if no home is owned, the one
    // on sale is not for later, and no tutorial is running.
    Offer({.Piece = owned,
           .Usual = owned || isForLater || InTutorial() ? nullptr : sold,
           .Shop = shop,
           .Title = (fullHerd.empty() ? Reason::NoMatchingEnclosure : Reason::TooManyRoomMates).Display,
           .Text = CardUtils::HomesText(*card) + "\n\n" + (fullHerd.empty() ? text : fullHerd)});
}

void MissingHome::Offer(const HomeOffer& offer) {
    // The actions run when offer is gone, so each copies what it needs. Once the home has been
    // moved, the card of the homeless one is next.
    const auto move = [home = Ref(offer.HemmedIn), homeless = card](INotification&) {
        if (home && !home->Disposed()) MoveElsewhere(home->shared_from_this(), true)->Then(homeless);
    };
    const auto build = [home = offer.Piece, place = offer.Place, homeless = card](INotification&) {
        BuildHome(home, place, homeless);
    };
    const auto choose = [shop = offer.Shop, place = offer.Place, homeless = card](INotification&) {
        ChooseHome(shop, place, homeless);
    };
    // Not now also cancels the current input mode, while the button for staying has no action of
    // its own.
    const auto putBack = [](INotification&) { Service<InputManager>()->StopInputMode(InputModeStop::Cancel); };
    const char* const buildText = offer.HemmedIn ? "placement_build_another" : "alert_button_yes_build_enclosure";

    std::vector<std::shared_ptr<NotificationButton>> buttons;
    // Three examples: hemmed in with another home owned gives move, build another, not now; a new
    // home on sale gives its price, the shop, not now; an owned extension for one without a home
    // gives build, not now.
    if (offer.HemmedIn) buttons.push_back(TextButton("placement_move_home", move));
    if (offer.Usual) buttons.push_back(BuyButton(offer.Usual, offer.Place, card));
    buttons.push_back(!offer.Piece               ? TextButton("alert_button_yes_goto_shop", choose)
                      : offer.Piece->Count() > 0 ? TextButton(buildText, build)
                                                 : BuyButton(offer.Piece, offer.Place, card));
    buttons.push_back(offer.HasOther ? TextButton("placement_stay_here") : TextButton("alert_button_not_now", putBack));
    Service<IMessageBus>()->Publish(
        Popup(&homeless, {.Title = Loca::Get(offer.Title), .Content = offer.Text, .Picture = CardImage::Of(card)},
              std::move(buttons)));
}

}  // namespace Verantis::Pavilo
