/*
 * Keeps the buttons, waiting signs and arrows that float over the park in step with the current
 * placement. A change of input mode decides whether the buttons show; while they do, each frame
 * asks the mode whether it can be confirmed or flipped, and taps go back to it. Signs and arrows
 * come and go with messages. Confirming leaves the time and place of the tap for the check that
 * swallows taps aimed at a tick that has gone.
 */
#include "park/placement/PlacementLayer.h"

#include <array>
#include <cmath>

#include "core/Initializer.h"
#include "engine/base/Clock.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/PlayAnimation.h"
#include "park/model/CameraMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/SpatialModule.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/ParkInputComponent.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

static const Views<PlacementLayer, PlacementButtonProvider, EntityWaitingForServerConfirmation, EntityHighlightArrow,
                   HiddenWhilePlacing>
    knownPlacementLayer;

namespace {
const CellSet NoCells;
}

// --- The buttons

void PlacementButtonProvider::Bind(Bindings& bind) {
    bind("Buttons", buttons)("ConfirmButton", confirmButton)("FlipButton", flipButton);
    bind("ConfirmInputMode", &PlacementButtonProvider::ConfirmInputMode);
    bind("CancelInputMode", &PlacementButtonProvider::CancelInputMode);
    bind("FlipEntity", &PlacementButtonProvider::FlipEntity)("ShowReason", &PlacementButtonProvider::ShowReason);
}

void PlacementButtonProvider::OnCreated() {
    constexpr float WidthOfMenus = 300;
    constexpr float HeightOfCards = 270;  // Of the one in use.
    DoKeepInBounds = true;
    BoundsBorder = {WidthOfMenus, HeightOfCards};
    const Service<InputManager> input;
    if (!input) return;  // A screen without a park.
    input->OnInputModeChanged.Connect(this, [this, input] {
        // Held weakly, so that the buttons don't keep an ended placement alive. Any other kind of
        // input mode gives null from the cast, which reads as expired and hides the buttons.
        mode = std::dynamic_pointer_cast<PlacementMode>(input->GetCurrentInputMode());
        buttons->SetActive(!mode.expired());
        // Set on each change, also from one placement to the next, because the buttons then stand
        // for something new although they never went away.
        lastSurprise = InScene().GetTasks().GetClock().GameTime();
    });
    Service<IMessageBus>()->Subscribe<HitTestMessage>(this, [this](const HitTestMessage& message) {
        // The check runs even when Handled is already true, since |= doesn't short-circuit, and a
        // hit renews its time window.
        message.Result.Handled |= IsMeantForTick();  // It has gone, after the last copy.
    });
}

const CellSet& PlacementButtonProvider::Cells() const {
    const auto current = mode.lock();
    return current ? current->OccupiedCells() : NoCells;
}

void PlacementButtonProvider::OnFrame(float) {
    if (!mode.expired() && InputManager::HearsKeys()) StepByKeys();
}

// Each key is the yellow arrow clockwise beside it: straight up and aside, every other cell would be left out.
void PlacementButtonProvider::StepByKeys() {
    // The order has to match that of Directions, as one index serves both.
    constexpr std::array Keys{Key::Right, Key::Down, Key::Left, Key::Up};
    for (size_t index = 0; index < Keys.size(); ++index) {
        if (!Need(Input::Current()).TypedNow(Keys.at(index))) continue;
        Service<IMessageBus>()->Publish(MoveArrowClickedMessage(this, Directions.at(index)));
        const auto place = GetWorldPosition();
        if (const auto current = mode.lock(); current && place) current->KeepInView(Cell::At(*place));
    }
}

void PlacementButtonProvider::OnLateFrame() {
    if (const auto current = mode.lock()) {
        confirmButton->SetUsable(current->CanConfirm());
        flipButton->SetShown(current->CanFlip());
    }
    OverCells::OnLateFrame();
    auto* popups = PopupManager::Instance();
    if (popups && !mode.expired()) popups->KeepClear(Need(buttons->Get<Widget>()));
}

// Below the object, out of the way of its arrows.
Vector2 PlacementButtonProvider::GetScreenSpaceOffset() const {
    constexpr float CellHeight = 32;  // Half of it for each cell across and down.
    constexpr float Distance = 150;
    const auto current = mode.lock();
    // With 2 by 3 cells this is 5 / 2 * 32 / 2 = 40, so at magnification 1 the buttons hang 190
    // below the middle. The cast comes before the division, so an odd sum keeps its half.
    const float height = current ? static_cast<float>(current->RoomAboveButtons()) / 2 * CellHeight / 2 : 0;
    return {0, -height * ParkMagnification() - Distance};
}

// Whoever taps at a steady pace sees only after the next tap that something else has come up there, or nothing.
void PlacementButtonProvider::ConfirmInputMode() {
    constexpr double SlowestRow = 2;
    const double now = InScene().GetTasks().GetClock().GameTime();
    // Ticks 1 second apart leave 1.2 seconds to notice, those 0.5 apart the minimum of 0.8 instead
    // of 0.6, and from 2 seconds on it is 0.8 again, as that is no steady row.
    const double pause = now - std::exchange(lastTick, now);
    secondsToNotice = pause < SlowestRow ? std::max(ToNotice, 1.2 * pause) : ToNotice;
    tickTapped = Need(Input::Current()).Main().Position;
    // Comes last: stopping the mode can bring up the next one, and the check for stray taps needs
    // the values of this tick by then.
    Service<InputManager>()->StopInputMode(InputModeStop::Confirm);
}

void PlacementButtonProvider::CancelInputMode() {
    if (!IsMeantForTick()) Service<InputManager>()->StopInputMode(InputModeStop::Cancel);
}

// At the edge of the park the view can't follow the next copy: its cross may come up where the player goes on tapping.
bool PlacementButtonProvider::IsMeantForTick() {
    constexpr float SamePlace = 16;  // Pixels.
    const double now = InScene().GetTasks().GetClock().GameTime();
    const bool isMeant = now - lastSurprise < secondsToNotice &&
                         (Need(Input::Current()).Main().Position - tickTapped).Length() < SamePlace;
    if (!isMeant) return false;
    // Each swallowed tap opens a new window, but of 0.8 seconds. With 1.2 to notice, a tap at the
    // same place after 1.0 is swallowed, and so is the next at 1.7, yet not one at 2.6.
    lastSurprise = now;
    secondsToNotice = ToNotice;
    return true;
}

void PlacementButtonProvider::FlipEntity() {
    if (const auto current = mode.lock()) current->Flip();
}
void PlacementButtonProvider::ShowReason() {
    if (const auto current = mode.lock()) current->ShowReason();
}

// --- What would be in the way

void HiddenWhilePlacing::OnCreated() {
    const Service<InputManager> input;
    if (!input) return;
    appearance = &Host().Add<PropertyTween>(WidgetAlpha);
    appearance->From = {0};
    appearance->To = {1};
    appearance->Duration = 0.6F;  // Between two trees of a row there is hardly a moment.
    appearance->Shape = Ease::QuadraticIn;
    input->OnInputModeChanged.Connect(
        this, [this, input] { Show(!std::dynamic_pointer_cast<PlacementMode>(input->GetCurrentInputMode())); });
}

void HiddenWhilePlacing::Show(bool value) {
    // From one placement to the next nothing changes here, so the fade doesn't start again.
    if (value == Host().Active()) return;
    Host().SetActive(value);
    if (!value) return;
    appearance->Reset();
    appearance->Play();
}

// --- Signs

const CellSet& EntityWaitingForServerConfirmation::Cells() const {
    const bool isSeen = Placement && Service<IInstanceManager>()->IsOwn();  // Its park may be left meanwhile.
    return isSeen ? Placement->OccupiedCells() : NoCells;
}

void EntityHighlightArrow::Show(const GameEntity& entity) {
    home = entity.Spatial->OccupiedCells();
    place = home.WorldCenter();
}

// Whoever drags there moves the park.
void EntityHighlightArrow::OnDragStart(const PointerState& pointer) {
    Need(InScene().FindComponent<ParkInputComponent>()).TakeOverDrag(pointer);
}

std::optional<Vector3> EntityHighlightArrow::GetWorldPosition() const {
    const auto held = std::dynamic_pointer_cast<PlacementMode>(Service<InputManager>()->GetCurrentInputMode());
    // The arrow goes as soon as one held cell lies in its home, and is back once the object has
    // moved off.
    if (held && held->OccupiedCells().Intersects(home)) return {};
    return place;
}

// It falls and jumps back once a second.
Vector2 EntityHighlightArrow::GetScreenSpaceOffset() const {
    constexpr float Height = 90;
    // The height is 70 at the start of each second, 47.5 in the middle, and nears 70 again at its
    // end.
    const float share = seconds - std::floor(seconds);
    return {0, Height * share * (share - 1) - 20 + Height};
}

// --- All of them

void PlacementLayer::Bind(Bindings& bind) {
    bind("GoodArrow", goodArrow)("MediumArrow", mediumArrow)("BadArrow", badArrow)("WaitingSign", waitingSign);
    bind("Arrows", arrows);
}

void PlacementLayer::Init() {
    Listen<ShowEntityHighlightArrowsMessage>(&PlacementLayer::ShowHosts);
    Listen<WaitingForServerConfirmationMessage>([this](const WaitingForServerConfirmationMessage& message) {
        // Each question gets its own sign, since one placement may still wait while the player is
        // busy with the next.
        waitingSign.Instantiate<EntityWaitingForServerConfirmation>(Host()).Placement = message.Placement;
    });
    Listen<ServerConfirmationReceivedMessage>(
        [this](const ServerConfirmationReceivedMessage& message) { RemoveWaitingSign(message.Placement); });
}

void PlacementLayer::RemoveWaitingSign(const IPlacementInputMode* placement) {
    for (auto* sign : Host().GetAllBelow<EntityWaitingForServerConfirmation>()) {
        // The pointers are only compared, and every sign of that placement goes, should there be
        // several.
        if (sign->Placement == placement) sign->Host().Destroy();
    }
}

void PlacementLayer::ShowHosts(const ShowEntityHighlightArrowsMessage& message) {
    // Each message replaces the arrows of the one before; with three empty lists it just clears
    // them.
    arrows->DestroyChildren();
    const std::pair<const Template&, const std::vector<GameEntityPointer>&> groups[] = {
        {goodArrow, message.GoodEntities}, {mediumArrow, message.MedEntities}, {badArrow, message.BadEntities}};
    for (const auto& [arrow, entities] : groups) {
        for (const GameEntityPointer& entity : entities) arrow.Instantiate<EntityHighlightArrow>(*arrows).Show(*entity);
    }
}

}  // namespace Verantis::Pavilo
