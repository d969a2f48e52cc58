/*
 * Moves a card of the bar between half hidden and raised, by spring or by finger. Place gives the
 * target and OnFrame closes in on it unless the card is carried. A drag either carries the card or
 * turns the page, and the bar hears of the outcome through named operations.
 */
#include "cards/bar/CardBarTile.h"

#include <algorithm>
#include <cmath>

#include "engine/widgets/Interface.h"
#include "engine/widgets/Widget.h"

namespace Verantis::Pavilo {

static const Views<CardBarDragItem, CardBarTile> knownCardBarTile;

// --- The tile

void CardBarTile::Bind(Bindings& bind) {
    CardViewModel::Bind(bind);
    bind("DragItem", dragItem);
}

// --- Where the card is

void CardBarDragItem::Bind(Bindings& bind) { bind.Setting("activeYOffset", activeYOffset); }

// With an offset of 100, a resting card has y -100 and height 0, a raised one y 0 and height 100.
float CardBarDragItem::Height() const { return Host().LocalPosition().y + activeYOffset; }
Vector3 CardBarDragItem::Place() const { return {0, (Raised ? 0 : -activeYOffset) + bump, 0}; }

// Nearly counts: nobody holds a finger still.
bool CardBarDragItem::IsUp() const {
    constexpr float ActiveDeadZone = 10;
    return Height() >= activeYOffset - ActiveDeadZone;
}

void CardBarDragItem::Reset() {
    Release();  // The finger has meant another card.
    isSwiped = false;
    // Cleared before Place is read, or the card would land too high.
    bump = 0;
    Host().SetLocalPosition(Place());
}

void CardBarDragItem::ComeFrom(Vector2 offset) {
    Host().SetLocalPosition(Host().LocalPosition() + Vector3{offset.x, offset.y, 0});
}

// Lifts the target, not the card. The card springs after it, and OnFrame drops the bump once less
// than 5 is left, so it sinks again.
void CardBarDragItem::Bump() { bump = 50; }

void CardBarDragItem::OnFrame(float gameSeconds) {
    constexpr float SpringStrength = 12;
    constexpr float NearEnough = 0.5F;
    const Vector3 left = Place() - Host().LocalPosition();
    if (Carried() || left == Vector3{}) return;
    const bool arrives = left.Length() < NearEnough;
    // What is left shrinks by the same share in equal times, whatever the frame rate: after 0.1
    // seconds about 30% remains. The last bit is skipped, so that the movement ends.
    Host().SetLocalPosition(Place() - (arrives ? Vector3{} : left * std::exp(-SpringStrength * gameSeconds)));
    if (left.Length() < 5) bump = 0;
}

// --- The finger

void CardBarDragItem::OnClick(const PointerState&) { CallOperation(Host(), "OnCardClicked"); }

bool CardBarDragItem::IsAbove(const PointerState& pointer, float margin) const {
    const float top = Need(Host().Get<Widget>()).LocalArea().Top();
    return Interface::PointOn(Host(), pointer.Position).y > top + margin;
}

bool CardBarDragItem::WantsDrag(const PointerState& pointer) {
    constexpr float Steepness = 0.5F;
    const Vector2 way = pointer.Position - pointer.Pressed;
    const bool turnsPage = way.x > 0 ? TurnsBack : TurnsOn;
    // If no page can turn that way, any movement carries the card. Otherwise 20 sideways needs
    // more than 10 up or down.
    return !turnsPage || std::abs(way.y) > std::abs(way.x) * Steepness || IsAbove(pointer, activeYOffset);
}

void CardBarDragItem::OnDragStart(const PointerState& pointer) {
    DragDropItem::OnDragStart(pointer);
    isSwiped = !Carried();
}

void CardBarDragItem::OnCarried(Vector2 movement) {
    if (!Liftable) return;
    const float height = std::clamp(Height() + movement.y, 0.0F, activeYOffset);
    Host().SetLocalPosition({0, height - activeYOffset, 0});
}

void CardBarDragItem::OnDrag(const PointerState& pointer, Vector2 movement) {
    if (isSwiped && IsAbove(pointer, activeYOffset)) {  // Thumbs rise a little while they swipe.
        OnDragStart(pointer);
        // Lifts the card fully at once, so that IsUp can hold below without the finger having
        // pulled it up.
        OnCarried({0, activeYOffset});
    }
    DragDropItem::OnDrag(pointer, movement);
    if (Carried() && IsUp() && IsAbove(pointer, 0)) CallOperation(Host(), "SpawnObjectOnDrag");
}

void CardBarDragItem::OnDropped(SceneObject*) {
    // Let go at 95 of 100, a lowered card counts as lifted; at 60 it just springs back.
    if (Liftable && IsUp() != Raised) CallOperation(Host(), "OnCardLifted");
}

}  // namespace Verantis::Pavilo
