/*
 * Lets the player drop fodder on something in the park that can be charged. Begin starts the input
 * mode if anything there takes it, and otherwise explains in a popup why not. The mode shows
 * arrows over the takers, turns a release or a tap into a cell and publishes that cell in a
 * message; it doesn't charge anything itself. The cursor watches the current input mode and shows
 * the icon while this one runs.
 */
#include "park/placement/DragDropManager.h"

#include <algorithm>
#include <cmath>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "cards/UseCard.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/CameraMessages.h"
#include "park/model/EntityModules.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/Hosting.h"
#include "park/objects/KindFactories.h"
#include "park/placement/PlacementLayer.h"
#include "park/placement/PlacementMessages.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

// The name is enough, as the class just serves as a template argument here.
class ShopWindow;

static const Offer<DragDropManager> offerDragDropManager;
static const Views<DragDropCursor> knownDragDropManager;

// Gives the full ones too: callers ask IsChargeable themselves. Begin needs both, to tell a park
// without such places from one where they are full.
static std::vector<ChargeModule*> AllThatRunEmpty() {
    const auto& park = *Service<IInstanceManager>()->Current().EntityManager;
    return park.GetModules<ChargeModule>(GameEntityType::EnclosureObjects);
}

// Among the player's cards; null: none.
static CardPointer FindOwnedFeedingPlace() {
    for (const auto& kind :
         Service<IFactoryManager>()->GetFactory<EnclosureObjectFactory>()->Templates.GetTemplates()) {
        using enum EnclosureObjectType;
        CardPointer card = Service<ICardManager>()->GetCard(kind->CardId);
        const bool isFilled = kind->Type == Feeding || kind->Type == Drinking || kind->Type == Toy;
        // The first kind that fits wins, in the order of the templates. The card may be null or
        // used up, so both are tested.
        if (isFilled && card && card->Count() > 0) return card;
    }
    return nullptr;
}

void DragDropManager::DoDragDrop(const CardPointer& card) { Begin(card, true); }
void DragDropManager::DoClickClick(const CardPointer& card) { Begin(card, false); }

void DragDropManager::Begin(const CardPointer& card, bool dragged) {
    const std::vector<ChargeModule*> places = AllThatRunEmpty();
    // With no places at all this is false as well, so both refusals are sorted out below.
    if (std::ranges::any_of(places, &ChargeModule::IsChargeable)) {
        return input->StartInputMode(std::make_shared<DragDropInputMode>(bus, card, dragged));
    }
    // Where nothing takes it, the park can't show what it is for.
    std::vector buttons{TextButton("alert_button_ok")};
    // Without any place the popup offers a way to get one; with full places there is nothing to do
    // but agree.
    if (places.empty()) buttons = {WayToAFeedingPlace(), TextButton("alert_button_not_now")};
    bus->Publish(Popup(this,
                       {.Title = card->Translation(),
                        .Content = Loca::Get(places.empty() ? "fodder_has_no_place" : "fodder_is_not_needed"),
                        .Picture = CardImage::Of(card)},
                       buttons));
}

std::shared_ptr<NotificationButton> DragDropManager::WayToAFeedingPlace() {
    if (const CardPointer owned = FindOwnedFeedingPlace()) {
        // The card is captured by value, because the button is pressed long after this method has
        // returned.
        return TextButton("shop_place", [this, owned](INotification&) { UseCard(this, owned, false); });
    }
    return TextButton("alert_button_yes_goto_shop", [this](INotification&) {
        const auto action = std::make_shared<ShopWindowAction>(CardFilter(CardType::EnclosureObject));
        bus->Publish(OpenWindow<ShopWindow>(this, action));
    });
}

// --- The mode

// Arrows over what runs empty.
void DragDropInputMode::Start() {
    ShowEntityHighlightArrowsMessage arrows(this);
    for (const ChargeModule* place : AllThatRunEmpty()) {
        // The message holds shared pointers to the entities, not to their modules.
        if (place->IsChargeable()) arrows.GoodEntities.push_back(place->Owner->shared_from_this());
    }
    bus.Publish(arrows);
}

// Who puts it back among the cards means nothing that lies below them.
void DragDropInputMode::SetDown(bool down, Cell cell) {
    // Without dragging, OnClicked does the dropping; handling the release here too would drop
    // twice.
    if (!dragged || down) return;
    const Input& input = *Input::Current();
    const SceneObject* widget = input.WidgetAt(input.Main().Position);
    if (!widget) return Drop(cell);
    const auto* arrow = widget->GetInParents<EntityHighlightArrow>();  // It says: here.
    // The cell comes from where the arrow points in the park, not from the finger, which may lie
    // over other ground.
    if (const auto place = arrow ? arrow->GetWorldPosition() : std::nullopt) return Drop(Cell::At(*place));
    // Any other widget under the finger ends the mode with nothing dropped.
    Service<InputManager>()->StopInputMode(InputModeStop::Cancel);
}
void DragDropInputMode::OnClicked(Cell cell) {
    if (!dragged) Drop(cell);
}

// Who taps an animal's back means its home, though the ground there lies behind it.
Cell DragDropInputMode::CellMeantBy(Cell cell) {
    const auto here = Service<IInstanceManager>()->Own().EntityManager->GetNonGroundEntitiesAt(cell, true);
    const auto isHome = [](const auto& entity) { return entity->template HasModule<EnclosureContainerModule>(); };
    // An enclosure on the tapped cell wins before any picture is looked at.
    if (std::ranges::any_of(here, isHome)) return cell;
    std::vector<GameEntityPointer> seen;
    const Camera* camera = Camera::Watching(Layer::Park);
    // The list is read right after this line, so it has to be filled while the message is being
    // published. Without a camera it stays empty and the tapped cell is used.
    if (camera) bus.Publish(PicturesAtMessage(this, camera->ScreenRay(Input::Current()->Main().Position), seen));
    for (const GameEntityPointer& entity : seen) {
        const auto* resident = entity->GetModule<IEnclosureObjectModule>();
        // The first one seen that has an enclosure decides. Its own anchor is returned, not that
        // of the enclosure.
        if (resident && resident->EnclosureEntity()) return entity->Spatial->Anchor();
    }
    return cell;
}

void DragDropInputMode::Drop(Cell cell) {
    // Sent while the mode is still running; stopping it then calls Commit, which takes the arrows
    // away.
    bus.Publish(DragDropMessage(this, card, CellMeantBy(cell)));
    Service<InputManager>()->StopInputMode(InputModeStop::Commit);
}

// The same message as in Start but without entities, so no arrows are left.
void DragDropInputMode::Clear() { bus.Publish(ShowEntityHighlightArrowsMessage(this)); }

// --- The cursor

void DragDropCursor::Bind(Bindings& bind) { bind("DragDropIcon", dragDropIcon); }

void DragDropCursor::OnAwake() {
    const Service<InputManager> input;
    if (!input) return;  // A screen without a park.
    // Runs at each change of mode, so the icon also goes when another mode takes over or this one
    // ends.
    input->OnInputModeChanged.Connect(this, [this, input] {
        const auto mode = std::dynamic_pointer_cast<DragDropInputMode>(input->GetCurrentInputMode());
        dragDropIcon->SetActive(mode != nullptr);
        if (!mode) return;
        // Kept so that OnFrame can tell when the pointer first moves.
        startTouchPosition = Input::Current()->Main().Position;
        dragged = mode->IsDragged();
        dragDropIcon->SetLocalPosition({});
        if (dragged) Follow();
    });
}

// After a tap on the card it waits in the middle of the screen until the finger or the mouse moves.
void DragDropCursor::OnFrame(float) {
    if (!dragDropIcon->Active()) return;
    if (dragged || !(Input::Current()->Main().Position == startTouchPosition)) Follow();
}

void DragDropCursor::Follow() {
    const Vector2 finger = Interface::PointOn(Host(), Input::Current()->Main().Position);
    // Rounded to whole units of the host. In the default rounding mode halves go to the even
    // neighbour: 100.5 gives 100 and 101.5 gives 102.
    dragDropIcon->SetLocalPosition({std::nearbyint(finger.x), std::nearbyint(finger.y), 0});
}

}  // namespace Verantis::Pavilo
