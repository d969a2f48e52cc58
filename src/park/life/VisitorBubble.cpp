/*
 * Shows the icon of a need over a visitor and answers a tap on it with a popup that leads to the
 * shop. The need is chosen elsewhere: OnFrame compares the visitor's BubbleNeed with the one shown
 * every two seconds or so, and calls Show when they differ. WishFor turns a need into icon, text
 * and remedy, for the picture as well as for the popup. The popup's button hands the same wish on
 * to GoShopping.
 */
#include "park/life/VisitorBubble.h"

#include "cards/CardUtils.h"
#include "cards/FindOutsideShop.h"
#include "cards/ICardManager.h"
#include "cards/MissingBuilding.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/Random.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Services.h"
#include "park/life/Visitor.h"
#include "park/model/CameraMessages.h"
#include "park/view/InputManager.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/pins/PinLayer.h"
#include "tasks/tutorial/ITutorialManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// Declared out here because inside the unnamed namespace below it would be a different type from
// the real window.
class ShopWindow;

namespace {

struct Wish {
    const char* Icon;
    const char* Text;
    BuildingType Building = BuildingType::None;  // What would help: this,
    CardFilter Filter = {};                      // or any of these.
};

// A wish names either one building or a filter for many cards, and GoShopping tells the two apart
// by Building. Any need without a case of its own is treated like food.
Wish WishFor(JobType need) {
    switch (need) {
        case JobType::Decorations:
            return {"need_deco", "visitor_wish_deco_content", {}, CardFilter(CardType::Decoration, 2)};
        case JobType::Enclosures:
            return {"need_animals", "visitor_wish_animal_content", {}, CardFilter(CardType::Animal)};
        case JobType::Souvenirs:
            return {"need_souvenir", "visitor_wish_souveniers_content", BuildingType::Souvenir};
        case JobType::Toilets:
            return {"need_toilette", "visitor_wish_toilets_content", BuildingType::Toilet};
        case JobType::Wastebins:
            return {"need_trash", "visitor_wish_wastebins_content", BuildingType::Trash};
        case JobType::None:
            return {"", "visitor_wish_none_content", {}, CardFilter(CardType::Animal)};
        default:
            return {"need_food", "visitor_wish_food_content", BuildingType::Food};
    }
}

// At what the player owns, if it helps.
void GoShopping(Object* sender, const Wish& wish) {
    const bool isBuilding = wish.Building != BuildingType::None;
    // A building leads straight to its card; a filter first narrows down the shop's cards and then
    // takes one of them.
    const CardPointer card = isBuilding
                                 ? CardOfBuilding(wish.Building)
                                 : CardUtils::Nearest(wish.Filter.Filter(Service<ICardManager>()->GetShopCards()));
    // The window opens only if there is no card or FindOutsideShop returns false. The test for a
    // card comes first because the call dereferences it.
    if (card && FindOutsideShop(sender, *card)) return;
    const auto action = isBuilding ? std::make_shared<ShopWindowAction>(card)
                                   : std::make_shared<ShopWindowAction>(wish.Filter, card ? card->Id : 0);
    Service<IMessageBus>()->Publish(OpenWindow<ShopWindow>(sender, action));
}

}  // namespace

void TellVisitorsWish(Object* sender, const char* title, JobType need) {
    const Wish wish = WishFor(need);
    // The wish is captured by value, since the button is pressed long after this function has
    // returned.
    const auto goShopping = [wish](INotification& popup) { GoShopping(dynamic_cast<Object*>(&popup), wish); };
    const auto button = TextButton("btn_popup_shop", goShopping);
    button->SetIcon("icon_shopping_card");
    Service<IMessageBus>()->Publish(Popup(sender,
                                          {.Title = Loca::Get(title),
                                           .Content = Loca::Get(wish.Text),
                                           .Icon = "picture_visitors",
                                           .IconOffset = {12, -15},
                                           .Closes = true},
                                          {button}));
}

void VisitorBubble::OnCreated() {
    // 45 pixels of the picture make half a unit, 90 a whole one.
    constexpr float UnitsPerPixel = 0.5F / 45;
    constexpr int AboveAllObjects = 9;  // And below the signs, which take taps first.
    Host().SetLocalRotation(Quaternion::Euler({30, -45, 0}));
    Host().SetLocalPosition({0.5F, 2.05F, -0.5F});
    Host().SetLocalScale({UnitsPerPixel, UnitsPerPixel, UnitsPerPixel});
    picture = &Host().Add<SpriteRenderer>();
    picture->SetSortingOrder(AboveAllObjects);
    const Service<InputManager> input;  // Nobody wishes for anything while the player is busy in the park.
    const auto rest = [this, input] { Host().SetActive(!input->HandsAreFull()); };
    input->OnHandsChanged.Connect(this, rest);
    // Called once by hand, so that a bubble created while the player's hands are full starts out
    // hidden instead of waiting for the next change.
    rest();
    Service<IMessageBus>()->Subscribe<HitTestMessage>(this, [this](const HitTestMessage& message) {
        if (message.Result.Handled || !shown || !picture->Visible()) return;
        // LocalBounds knows nothing of the turn and scale set above, so the ray is brought into
        // the bubble's own space rather than the box into the world.
        const Matrix toLocal = Host().ToWorld().Inverse();
        const Ray ray{toLocal.Point(message.Ray.origin), toLocal.Direction(message.Ray.direction)};
        if (!picture->LocalBounds().Intersects(ray)) return;
        // The tap is used up even if a sign claims the ray; in that case just the popup is left
        // out.
        message.Result.Handled = true;
        auto* signs = InScene().FindComponent<PinLayer>();
        if (!signs || !signs->Claims(message.Ray)) TellVisitorsWish(this, "visitor_wish_title", *shown);
    });
}

// Not all in the same frame, and none before the picture of the visitor is there.
void VisitorBubble::OnFrame(float gameSeconds) {
    untilNextLook -= gameSeconds;
    if (untilNextLook > 0) return;
    const auto* body = Host().Parent()->GetBelow<VisualElementComponent>();
    // Returns before the timer is set again, so the next frame tries once more until the sprite is
    // there.
    if (!body || !body->GetSprite()) return;
    // The random span keeps bubbles that were created together from looking in step. It is set
    // before the tutorial check, so that check too runs once per span and not per frame.
    untilNextLook = GameRandom().Between(2.0F, 2.4F);
    if (InTutorial()) return;
    const auto* agent = visitor->GetModule<AgentModule>();
    const auto* behaviour = agent ? agent->GetBehaviour<ParkVisitorBehaviour>() : nullptr;
    // Two empty optionals are equal, so nothing happens while there is no need; a need that comes,
    // goes or changes leads to Show.
    if (behaviour && behaviour->BubbleNeed != shown) Show(behaviour->BubbleNeed);
}

void VisitorBubble::Show(std::optional<JobType> need) {
    shown = need;
    picture->SetSprite(need ? FindSprite(WishFor(*need).Icon) : nullptr);
    // Only a need that appears grows from nothing; one that ends loses its picture at once.
    if (need) TweenFrom(Host(), TweenProperty::Scale, {0, 0, 0}, {.Duration = 0.35F, .Shape = Ease::BackOut});
}

}  // namespace Verantis::Pavilo
