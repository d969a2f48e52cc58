#include "park/view/ParkInputComponent.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "cards/bar/CardBar.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/draw/Camera.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/life/PathNetwork.h"
#include "park/model/CameraMessages.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Hosting.h"
#include "park/objects/ParkEntranceModule.h"
#include "park/view/camera/CameraComponent.h"
#include "park/view/menu/ContextMenu.h"
#include "park/view/pins/PinLayer.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

namespace {

// From the middle of the view to the rig, which lies in the line of sight.
constexpr Vector3 RigOffset{24, 19.596F, -24};
constexpr Vector3 StartOfView{75, 0, -84};  // Inside the entrance.

// How far the middle of the view may leave the park; on the side of the entrance it stays inside.
constexpr float BorderScrollLimit = 5;
constexpr float EntranceScrollLimit = -7;

// The speed along one axis of the screen: 50 cells per second at the edge, and none where players aim at something.
float BorderSpeed(float viewport) {
    constexpr float Fastest = 50;
    constexpr float Calm = 0.35F;  // Distance from the middle.
    const float distance = viewport - 0.5F;
    const float share = std::max(0.0F, (std::abs(distance) - Calm) / (0.5F - Calm));
    return std::copysign(Fastest * share * share, distance);
}

// On the ground, from what the player sees.
Vector3 WayOnGround(float right, float up) {
    return Vector3{right - up, 0, right + up} * (1 / std::numbers::sqrt2_v<float>);
}

Vector3 GetBorderScroll(Vector3 viewport) { return WayOnGround(BorderSpeed(viewport.x), BorderSpeed(viewport.y)); }

bool IsOnScreen(Vector3 viewport) { return viewport.x >= 0 && viewport.x <= 1 && viewport.y >= 0 && viewport.y <= 1; }

}  // namespace

void ParkInputComponent::OnCreated() {
    SceneObject& eye = Host().AddChild("arm").AddChild("park camera");
    eye.SetLocalRotation(Quaternion::Euler({30, -45, 0}));
    mainCamera = &eye.Add<Camera>();
    zoom = &eye.Add<CameraComponent>();
    Host().SetPosition(StartOfView + RigOffset);

    input = Service<InputManager>();
    input->WorldView = this;
    input->OnInputModeChanged.Connect(this, [this] { borderScroll = {}; });
    Input::Current()->SetFallThrough(this);
    bus = Service<IMessageBus>();
    bus->Subscribe<FocusMessage>(this, [this](const FocusMessage& message) {
        const Vector3 middle = GetCurrentWorldViewPosition();
        FocusWorldPosition(middle + (message.Cell - Cell::At(middle)).ToVector3());
    });
    bus->Subscribe<MoveViewMessage>(this, [this](const MoveViewMessage& message) {
        FocusWorldPosition(GetCurrentWorldViewPosition() + message.Way);
    });
    bus->Subscribe<GlideMessage>(this, [this](const GlideMessage& message) {
        glideTarget = Limited(message.Cell.ToVector3());
        glideTime = 2;
    });
    bus->Subscribe<FocusTransformMessage>(
        this, [this](const FocusTransformMessage& message) { FocusWorldPosition(message.Target); });
}

void ParkInputComponent::ShowPark(IEntityManager* shownPark, Rectangle2D parkCells, bool isOwnPark) {
    park = shownPark;
    area = parkCells;
    isOwn = isOwnPark;
}

// --- Where things are

Vector3 ParkInputComponent::GroundAt(Vector2 screen) const { return mainCamera->ScreenRay(screen).OnGround(); }

Vector3 ParkInputComponent::GetCurrentWorldViewPosition() const { return Host().Position() - RigOffset; }

void ParkInputComponent::MoveBy(Vector3 way) { Host().SetLocalPosition(Host().LocalPosition() + way); }

void ParkInputComponent::FocusWorldPosition(Vector3 target) {
    const Vector3 way = target - GetCurrentWorldViewPosition();
    MoveBy({way.x, 0, way.z});
    inertiaScrolling.Reset();
    glideTarget.reset();
}

void ParkInputComponent::ZoomAround(Vector2 screen, float magnifier) {
    const Vector3 before = GroundAt(screen);
    zoom->ZoomCamera(magnifier);
    MoveBy(before - GroundAt(screen));
}

// --- The camera, frame by frame

void ParkInputComponent::OnFrame(float gameSeconds) {
    FollowWheel(gameSeconds);
    const Vector3 drag = FollowFingers();
    const bool isAtBorder = borderScroll != Vector3{};
    borderPace = isAtBorder ? std::min(1.0F, borderPace + gameSeconds) : 0;
    MoveBy(borderScroll * (borderPace * gameSeconds) - inertiaScrolling.Step(scrolling, drag, gameSeconds));
    if (isAtBorder) Touch(Input::Current()->Main().Position);  // What is held stays under the finger.
    FollowKeys(gameSeconds);
    const bool isCalledHome = Need(Input::Current()).PressedNow(Key::Home) && InputManager::HearsKeys();
    if (isCalledHome) {
        input->ViewHeldAt = RealTime();
        bus->Publish(GlideMessage(this, PathNetwork::Gate));
    }
    Glide(gameSeconds);
    LimitScrolling(gameSeconds);
    const Navigator* windows = Navigator::Instance();
    mainCamera->Still = windows && windows->IsOverlayShown();  // Little is seen of the park, and that is dark.
}

// Fast at first. A finger ends it.
void ParkInputComponent::Glide(float seconds) {
    constexpr float SharePerSecond = 6;
    constexpr float Near = 0.3F;
    if (!glideTarget) return;
    const Vector3 way = *glideTarget - GetCurrentWorldViewPosition();
    glideTime -= seconds;
    if (scrolling || glideTime < 0 || Vector3{way.x, 0, way.z}.Length() < Near) return glideTarget.reset();
    MoveBy(Vector3{way.x, 0, way.z} * std::min(1.0F, SharePerSecond * seconds));
}

std::vector<PointerState> ParkInputComponent::FingersOnPark() const {
    std::vector<PointerState> fingers = Input::Current()->Pointers();
    std::erase_if(fingers, [this](const auto& finger) { return !finger.Down || !(finger.Target == &Host()); });
    return fingers;
}

// The ground that the fingers hold stays under them: gives how far it has been dragged since the last frame.
Vector3 ParkInputComponent::FollowFingers() {
    const std::vector<PointerState> fingers = FingersOnPark();
    const bool isSameGrip = fingers.size() == std::exchange(fingersBefore, fingers.size());
    const bool isPinch = fingers.size() == 2;
    if (fingers.empty()) scrolling = false;
    if (isPinch) {  // They are for the camera, whatever the first of them was doing.
        scrolling = true;
        borderScroll = {};
        for (const PointerState& finger : fingers) Input::Current()->CancelClick(finger.Id);
    }
    if (!scrolling) return {};

    const Vector2 middle = (fingers.front().Position + fingers.back().Position) * 0.5F;
    const float spread = std::max(1.0F, (fingers.front().Position - fingers.back().Position).Length());
    const float before = std::exchange(spreadBefore, spread);
    if (!isSameGrip) {
        dragStartWorld = GroundAt(middle);
    } else if (isPinch) {
        ZoomAround(middle, spread / before);
    }
    return GroundAt(middle) - dragStartWorld;
}

// A notch of the wheel is a jump; the camera goes there smoothly.
void ParkInputComponent::FollowWheel(float seconds) {
    constexpr float MagnifierPerNotch = 1.15F;
    constexpr float SharePerSecond = 15;
    if (wheelToFollow == 0) return;
    const bool isNear = std::abs(wheelToFollow) < 0.01F;
    const float notches = isNear ? wheelToFollow : wheelToFollow * std::min(1.0F, SharePerSecond * seconds);
    wheelToFollow -= notches;
    ZoomAround(Input::Current()->Main().Position, std::pow(MagnifierPerNotch, notches));
}

// As the player sees it. What they hold needs the arrows for itself.
Vector3 ParkInputComponent::WayOfKeys() const {
    const Input& keys = Need(Input::Current());
    const auto held = [&](Key arrow, Key letter) {
        return keys.Held(letter) || (keys.Held(arrow) && input->IsDefaultInputMode()) ? 1.0F : 0.0F;
    };
    return WayOnGround(held(Key::Right, Key::D) - held(Key::Left, Key::A),
                       held(Key::Up, Key::W) - held(Key::Down, Key::S));
}

// It starts and stops gently.
void ParkInputComponent::FollowKeys(float seconds) {
    constexpr float ViewsPerSecond = 1.5F;  // Of their height.
    constexpr float SharePerSecond = 12;
    const Vector3 pulled = WayOfKeys();
    if (pulled != Vector3{} && InputManager::HearsKeys()) {
        input->ViewHeldAt = RealTime();
        wayToFollow += pulled * (2 * mainCamera->Size() * ViewsPerSecond * seconds);
    }
    if (wayToFollow == Vector3{}) return;
    const bool isNear = wayToFollow.Length() < 0.02F;
    const Vector3 way = isNear ? wayToFollow : wayToFollow * std::min(1.0F, SharePerSecond * seconds);
    wayToFollow += -way;
    glideTarget.reset();
    MoveBy(way);
}

// The nearest place over which the camera may stay.
Vector3 ParkInputComponent::Limited(Vector3 middle) const {
    const auto limited = [](float value, float low, float high) { return std::clamp(value, low, std::max(low, high)); };
    const float x = limited(middle.x, static_cast<float>(area.X) - BorderScrollLimit,
                            static_cast<float>(area.X2()) + BorderScrollLimit);
    const float y = limited(-middle.z, static_cast<float>(area.Y) - BorderScrollLimit,
                            static_cast<float>(area.Y2()) + EntranceScrollLimit);
    return {x, middle.y, -y};
}

// Springs back into the park, unless a finger holds the camera.
void ParkInputComponent::LimitScrolling(float seconds) {
    constexpr float SharePerSecond = 7;
    if (scrolling || area.Area() == 0) return;
    const Vector3 middle = GetCurrentWorldViewPosition();
    MoveBy((Limited(middle) - middle) * std::min(1.0F, SharePerSecond * seconds));
}

// --- The player's hand

void ParkInputComponent::OnPress(const PointerState&, bool down) {
    if (!down) return;
    inertiaScrolling.Reset();
    fingersBefore = 0;  // A new grip, also when the last one ended in this very frame.
}

void ParkInputComponent::OnScroll(const PointerState&, float wheel) { wheelToFollow += wheel; }

void ParkInputComponent::Touch(Vector2 screen) {
    input->HandledTouch = GroundAt(screen);
    input->InjectCurrentCell(Cell::At(input->HandledTouch));
}

void ParkInputComponent::ForceCurrentCellUpdate() {
    const Vector2 finger = Input::Current()->Main().Position;
    if (input->Handles(Cell::At(GroundAt(finger)))) Touch(finger);
}

// The default mode only remembers where the drag began: a mode that starts later begins there.
void ParkInputComponent::OnDragStart(const PointerState& pointer) {
    const Cell cell = Cell::At(GroundAt(pointer.Pressed));  // A fast finger is elsewhere by now.
    std::vector<GameEntityPointer> seen;
    bus->Publish(PicturesAtMessage(this, mainCamera->ScreenRay(pointer.Pressed), seen));
    input->InjectHold(seen);
    const bool handled = input->Handles(cell);
    if (handled) {
        input->InjectDown(cell);
        Touch(pointer.Position);
    }
    scrolling = !handled || input->IsDefaultInputMode();
    if (!scrolling) return;
    bus->Publish(HideContextMenuMessage(this));
    fingersBefore = 1;
    input->ViewHeldAt = RealTime();
    dragStartWorld = GroundAt(pointer.Pressed);
}

void ParkInputComponent::TakeOverDrag(const PointerState& pointer) {
    OnDragStart(pointer);
    Need(Input::Current()).RedirectDrag(pointer.Id, this);
}

void ParkInputComponent::OnDrag(const PointerState& pointer, Vector2 /*movement*/) {
    const Vector3 viewport = mainCamera->WorldToViewport(mainCamera->ScreenToWorld(pointer.Position));
    if (scrolling || !IsOnScreen(viewport)) return;
    Touch(pointer.Position);
    if (Navigator::IsWindowOpen()) return;
    borderScroll = input->ShouldScrollAtBorder() ? GetBorderScroll(viewport) : Vector3{};
}

static const SceneObject* CardsAt(Vector2 screen) {
    const SceneObject* widget = Input::Current()->WidgetAt(screen);
    const CardBar* cards = widget ? widget->GetInParents<CardBar>() : nullptr;
    return cards ? &cards->Host() : nullptr;
}

// Whoever drags something that they are placing to the cards, or a card back to where it lay, has thought better of it,
// unless the park scrolls on there.
bool ParkInputComponent::IsPutBack(const PointerState& pointer) const {
    constexpr float Finger = 50;  // In units of the interface.
    const SceneObject* cards = CardsAt(pointer.Position);
    if (!cards || ScrollsOn() || input->GetCurrentInputMode()->CardId() == 0) return false;
    const float way = Interface::PointOn(*cards, pointer.Position).y - Interface::PointOn(*cards, pointer.Pressed).y;
    return CardsAt(pointer.Pressed) ? way < Finger : !scrolling;
}

// After a long frame the whole drag comes at once: the ground still follows the finger, and nothing else is below it.
void ParkInputComponent::OnDragEnd(const PointerState& pointer) {
    if (scrolling && fingersBefore == 1) MoveBy(dragStartWorld - GroundAt(pointer.Position));
    if (IsPutBack(pointer)) input->StopInputMode(InputModeStop::Cancel);
    const Cell cell = Cell::At(GroundAt(pointer.Position));
    if (!scrolling || input->Handles(cell)) input->InjectUp(cell);  // The park's edge may have kept back what it held.
    borderScroll = {};
}

// In a quick row of taps at signs nobody means the animal that has walked on, nor what has just been looked after.
static bool IsInTheWay(const GameEntity& entity, const HitTestResult& hit) {
    return hit.AfterSignOf && (&entity == hit.AfterSignOf || !IsOfType(entity, GameEntityType::Buildings));
}

// Who taps beside an animal that calls rather means that one: it may have gone on.
static bool CanWait(const GameEntity& entity) {
    using Type = GameEntityType;
    const auto types = {Type::Enclosures, Type::EnclosureObjects, Type::EnclosureDecorations, Type::Decorations};
    return std::ranges::any_of(types, [&entity](const Type& type) { return IsOfType(entity, type); });
}

void ParkInputComponent::OnClick(const PointerState& pointer) {
    bus->Publish(HideContextMenuMessage(this));
    HitTestResult hit;
    bus->Publish(HitTestMessage(this, mainCamera->ScreenRay(pointer.Position), hit));
    if (hit.Handled) return;
    bus->Publish(EntitiesTappedMessage(this, hit.Entities));
    const Cell cell = Cell::At(GroundAt(pointer.Position));
    if (!input->IsDefaultInputMode()) return input->InjectTap(GroundAt(pointer.Position));
    const GameEntityPointer selected = isOwn ? FindSelected(hit.Entities, cell) : nullptr;
    auto* signs = InScene().FindComponent<PinLayer>();
    const bool mayMeanAnimal = signs && (!selected || CanWait(*selected));
    if (mayMeanAnimal && signs->ReachesAnimal(mainCamera->ScreenRay(pointer.Position))) return;
    if (!selected || hit.MissesSign || IsInTheWay(*selected, hit)) return;
    if (const auto* screen = selected->GetModule<VideoAdScreenModule>()) return screen->OnEntityClicked();
    bus->Publish(ShowContextMenuMessage(this, selected, cell));
}

// Something can be done with it, and nobody else is at it: neither the player's hand nor the back end.
static bool IsSelectable(const GameEntity& entity) {
    const auto* provider = entity.GetModule<ParkObjectDataProvider>();
    return entity.HasModule<IContextMenuButtonProvider>() && entity.CurrentState() != GameEntityState::Placing &&
           (!provider || provider->IsServerKnown());
}

static GameEntityPointer MeantBy(const GameEntityPointer& seen) {
    const auto* arch = seen->GetModule<EntranceArchModule>();
    const GameEntityPointer entrance = arch ? arch->Entrance.lock() : nullptr;
    return entrance ? entrance : seen;
}

// What the finger sees, or else what the cell belongs to: the floor of an enclosure is no picture, and who stands on it
// comes first.
GameEntityPointer ParkInputComponent::FindSelected(const IEntityManager::Entities& underFinger, Cell cell) const {
    for (const GameEntityPointer& seen : underFinger) {
        if (GameEntityPointer meant = MeantBy(seen); IsSelectable(*meant)) return meant;
    }
    IEntityManager::Entities around =
        park ? park->GetLayerEntitiesAt(cell, RenderLayer::GameObject) : IEntityManager::Entities{};
    std::ranges::stable_partition(around, [cell](const GameEntityPointer& entity) {
        const auto* area = entity->GetModule<IConstrainedClickArea>();
        return !area || area->IsClickableCell(cell);
    });
    const auto found = std::ranges::find_if(around, [](const auto& entity) { return IsSelectable(*entity); });
    return found == around.end() ? nullptr : *found;
}

}  // namespace Verantis::Pavilo
