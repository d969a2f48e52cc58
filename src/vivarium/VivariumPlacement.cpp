/*
 * Lets the player put a card into the tank of an open window. MakeVivariumPlacement turns the card
 * into an entity and, if the tank takes it, into a placement mode. VivariumCursor picks that mode
 * up from the input manager, drives it in each frame with MoveCursorToTouch and then tints and
 * places the card by its state. The end of a press can stop the mode: Confirm puts the entity in
 * and commits it, while Cancel removes it.
 */
#include "vivarium/VivariumPlacement.h"

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EntityMessages.h"
#include "park/model/IEntityManager.h"
#include "ui/popups/Popups.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumSpecialPlacement.h"

namespace Verantis::Pavilo {

static const Views<VivariumCursor> knownVivariumPlacement;

static void Explain(const NotPlacableReason& reason) {
    const std::string title = Loca::Get(reason.Display);
    // An empty description begins with its terminating zero; then the title serves as the text
    // too.
    const std::string text = *reason.DescriptionContent ? Loca::Get(reason.DescriptionContent) : title;
    Service<IMessageBus>()->Publish(ShowErrorMessage(Service<InputManager>(), text, title));
}

static void Remove(const GameEntityPointer& entity) {
    if (!entity->Disposed()) entity->EntityManager().RemoveEntity(entity);
}

std::shared_ptr<PlacementMode> MakeVivariumPlacement(const CardPointer& card) {
    GameEntityPointer entity;
    try {
        entity = Service<IFactoryManager>()->CreateNewEntityFromCard(card->Id, card->Type);
    } catch (const std::out_of_range& missing) {
        Logger::Log("[Placement]" + std::string(missing.what()), LogLevel::Warning);
    }
    if (!entity) {
        Explain(NotPlacableReason::NotAnAnimal);
        return nullptr;
    }
    const auto* subject = entity->GetModule<VivariumGameObjectSpecialPlacableModul>();
    const auto reasons = subject ? subject->GetNotPlacableReasons(*IVivariumView::Instance)
                                 : std::vector{&NotPlacableReason::WrongEnclosureType};
    if (reasons.empty()) return std::make_shared<VivariumDragDropClickMode>(card, entity);
    Explain(*reasons.front());
    // The entity exists already, so a refusal has to take it out again.
    Remove(entity);
    return nullptr;
}

// A press that is down already counts as the drag from the card bar, and its end may place the
// card. dragged reads pressed, so pressed has to be declared before it.
VivariumDragDropClickMode::VivariumDragDropClickMode(CardPointer card, GameEntityPointer entity)
    : card(std::move(card)),
      entity(std::move(entity)),
      startPosition(Input::Current()->Main().Position),
      pressed(Input::Current()->Main().Down),
      dragged(pressed) {}

const CellSet& VivariumDragDropClickMode::OccupiedCells() const {
    static const CellSet none;
    return none;
}

VivariumGameObjectSpecialPlacableModul& VivariumDragDropClickMode::Subject() const {
    return Need(entity->GetModule<VivariumGameObjectSpecialPlacableModul>());
}

// --- What the window shows meanwhile

void VivariumDragDropClickMode::PostStart() { FollowTank(); }

// The player may look into another tank and go on there.
void VivariumDragDropClickMode::FollowTank() {
    if (tank == view->SelectedEnclosureProvider()) return;
    // Back to false first: the next true is then a change again and loads the animal's preview for
    // the new tank too.
    SetPlaceable(false);
    tank = view->SelectedEnclosureProvider();
    if (!entity->HasModule<VivariumAnimalDataProvider>()) view->ShowEnclosureObjectPreview(true, entity);
}

// The window may be closed meanwhile, or covered.
bool VivariumDragDropClickMode::IsShown() const { return view && view == IVivariumView::Instance; }

void VivariumDragDropClickMode::SetPlaceable(bool value) {
    // Called in each frame, so only a change reaches the window. The value is kept even when the
    // window is gone.
    if (std::exchange(placeable, value) == value || !IsShown()) return;
    if (auto* animal = entity->GetModule<VivariumAnimalDataProvider>()) view->LoadAnimalPreview(*animal, value);
}

void VivariumDragDropClickMode::StopPreview() {
    SetPlaceable(false);
    if (std::exchange(tank, nullptr) && IsShown()) view->ShowEnclosureObjectPreview(false, nullptr);
}

// --- The player's hand

bool VivariumDragDropClickMode::IsOverTank(Vector2 point, Vector2 finger) const {
    const SceneObject& tankView = view->TankView();
    const SceneObject* touched = Input::Current()->WidgetAt(finger);
    // What is touched must be part of the tank's view or contain it. A widget of another branch
    // that lies over the tank doesn't count.
    return view->ViewBounds().Contains(point) && touched && (touched->IsBelow(&tankView) || tankView.IsBelow(touched));
}

void VivariumDragDropClickMode::MoveCursorToTouch(const PointerState& pointer) {
    // Stopping the mode may drop its last other owner; this keeps it alive until the method
    // returns.
    const auto held = shared_from_this();
    if (!IsShown() || !view->SelectedEnclosureProvider() || entity->Disposed()) {
        return input.StopInputMode(InputModeStop::Cancel);
    }
    FollowTank();
    const bool waits = !pressed && pointer.Position == startPosition;  // In the middle, until the finger moves.
    const Vector2 point = waits ? view->ViewBounds().Center() : Interface::PointOn(view->TankView(), pointer.Position);
    isOverTank = waits || IsOverTank(point, pointer.Position);
    // A press that starts beside the tank is ignored. Once accepted it stays, even if the finger
    // leaves the tank.
    pressed = pressed || (!waits && pointer.PressedNow && isOverTank);
    // Preview chooses the snap point that the next line reads.
    Subject().Preview(*view, point);
    const std::optional<Vector2> snapPoint = isOverTank ? Subject().GetSnapPoint() : std::nullopt;
    atSnapPoint = snapPoint.has_value();
    const Vector2 place = snapPoint.value_or(point);
    cursorPosition = view->TankView().ToWorld().Point({place.x, place.y, 0});
    SetPlaceable(isOverTank && Subject().GetNotPlacableReasons(*view).empty());
    // Last, because Release goes by what this frame found out.
    if (pressed && !pointer.Down) Release();
}

void VivariumDragDropClickMode::Release() {
    pressed = false;
    if (placeable) return input.StopInputMode(InputModeStop::Confirm);
    // Dragged from the bar and let go beside the tank, the card is given up silently. A later
    // press that slid off the tank only ends itself, and the mode waits for another.
    if (!isOverTank && !dragged) return;
    // Asked before the stop, since Cancel removes the entity.
    const auto reasons = isOverTank ? Subject().GetNotPlacableReasons(*view) : std::vector<const NotPlacableReason*>();
    input.StopInputMode(InputModeStop::Cancel);
    if (!reasons.empty()) Explain(*reasons.front());
}

// --- The end

void VivariumDragDropClickMode::Confirm() {
    if (!placeable || !IsShown()) return Cancel();
    StopPreview();
    Subject().SetEnclosure(*view);
    WaitForServer(1);
    Need(entity->GetModule<ParkObjectDataProvider>()).CommitEntityCreation(this);
}

void VivariumDragDropClickMode::Commit() {
    if (entity->Disposed()) return;
    entity->SetCurrentState(GameEntityState::Default);
    bus.Publish(EntityStateChangedMessage(this, entity));
}

void VivariumDragDropClickMode::Cancel() {
    // The preview is taken back while the entity is still there to be asked for its animal.
    StopPreview();
    Remove(entity);
}

// --- The cursor

void VivariumCursor::Bind(Bindings& bind) { bind("Picture", picture); }

void VivariumCursor::OnAwake() {
    const Service<InputManager> input;
    if (!input) return;  // A screen without a park.
    input->OnInputModeChanged.Connect(this, [this, input] {
        const auto current = std::dynamic_pointer_cast<VivariumDragDropClickMode>(input->GetCurrentInputMode());
        mode = current;
        picture->Host().SetActive(current != nullptr);
        if (current) CardImage::Show(*picture, current->Card());
    });
}

void VivariumCursor::OnFrame(float) {
    // The pointer lives only inside this statement, so it doesn't keep an ended mode alive for the
    // next lock.
    if (const auto current = mode.lock()) current->MoveCursorToTouch(Input::Current()->Main());
    const auto current = mode.lock();  // It may have ended just now.
    if (!current) return;
    constexpr Color Fits{0.8F, 1, 0.8F, 0.9F};
    constexpr Color Refused{1, 0.6F, 0.6F, 0.9F};
    picture->Tint = current->IsAtSnapPoint() ? Color{} : current->CanConfirm() ? Fits : Refused;
    // A picture 200 high is raised by 80.
    const float feet = current->IsAtSnapPoint() ? picture->Height() * 0.4F : 0;  // There it stands.
    SceneObject& host = picture->Host();
    host.SetPosition(current->CursorPosition());
    host.SetLocalPosition(host.LocalPosition() + Vector3{0, feet, 0});
}

}  // namespace Verantis::Pavilo
