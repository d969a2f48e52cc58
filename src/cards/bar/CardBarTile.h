#pragma once

#include "cards/CardViewModel.h"
#include "engine/widgets/DragDropItem.h"

namespace Verantis::Pavilo {

// The part of a tile that moves: the card itself. One finger does three things with it, told apart by its first
// movement: sideways it turns the pages, upwards it lifts the card. Beyond the upper edge of the lifted card it takes
// the card along into the park, also when it has begun sideways. Left alone, the card glides to its place: half hidden,
// or up when it is raised.
//
// It calls these operations of the bar: OnCardClicked, OnCardLifted and SpawnObjectOnDrag.
class CardBarDragItem : public DragDropItem {
public:
    bool Raised = false;     // The player is using it, or wants to see all cards.
    bool Liftable = true;    // By hand, and down again. Not while all cards are up.
    bool TurnsBack = false;  // A swipe to the right turns the page. None turns while a card of it is in use.
    bool TurnsOn = false;    // Likewise, to the left.

    void Reset();                   // In its place at once.
    void ComeFrom(Vector2 offset);  // From its place.
    void Bump();                    // There is one more of it.

    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;
    void OnClick(const PointerState& pointer) override;
    void OnDragStart(const PointerState& pointer) override;
    void OnDrag(const PointerState& pointer, Vector2 movement) override;

protected:
    bool WantsDrag(const PointerState& pointer) override;
    void OnCarried(Vector2 movement) override;
    void OnDropped(SceneObject* surface) override;

private:
    float Height() const;  // Above its place at rest.
    Vector3 Place() const;
    bool IsUp() const;
    bool IsAbove(const PointerState& pointer, float margin) const;

    float activeYOffset = 100;  // From its place at rest to where it can be seen whole.
    bool isSwiped = false;      // The finger on it turns the pages.
    float bump = 0;
};

// A card of the bar.
class CardBarTile : public CardViewModel {
public:
    CardBarDragItem& DragItem() const { return *dragItem; }
    void Bind(Bindings& bind) override;

protected:
    void OnCardReplaced() override { dragItem->Reset(); }

private:
    Ref<CardBarDragItem> dragItem;
};

}  // namespace Verantis::Pavilo
