#pragma once

#include <optional>
#include <vector>

#include "park/model/ParkObjectDataProvider.h"
#include "park/objects/Placable.h"
#include "park/placement/PlacementMode.h"

namespace Verantis::Pavilo {

// The player moves or flips an object that stands in the park. What is in it comes along. It follows the finger, goes
// by one cell with each tap on an arrow, and never leaves the park.
class MoveEntityInputMode : public PlacementMode {
public:
    // Dragged: a finger holds it already.
    explicit MoveEntityInputMode(GameEntityPointer entity, bool dragged = false);

    bool CanConfirm() const override { return invalid.Empty(); }
    bool CanFlip() const override { return true; }
    void Flip() override;
    const CellSet& OccupiedCells() const override;

    void Start() override;
    void PostStart() override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;
    void SetDown(bool down, Cell cell) override;
    void TakeHold(const std::vector<GameEntityPointer>& seen) override;
    void OnClicked(Cell cell) override;
    bool IsHotZone(Cell cell) const override;
    void ShowReason() override;
    // For what stands outside: the best free place near by, or where an enclosure could be made larger.
    bool FindGround(Cell from, bool toGrow = false);
    void ThenPathTo(const GameEntityPointer& goal) { goalOfPath = goal; }  // The entity is in its way.

protected:
    void OnCurrentCellSet(Cell cell, bool changed) override;
    void StepBy(Cell direction) override;
    void Rollback() override;
    int SubjectCardId() const override;

    void MoveTo(Cell target);  // As far as the park goes.
    bool IsDragged() const { return dragged; }
    void Renew();  // What the player sees of the new place.
    void ShowPlacementReasons(Cell over);
    void ShowHosts();
    void GoOnWithItsPath();  // If nobody comes to where it has been placed.
    void Stop();
    void SetState(GameEntityState state);

    const GameEntityPointer entity;
    InvalidCells invalid;

private:
    std::vector<ParkObjectDataProvider*> GetDataProviders() const;  // Its own, and those of what is in it.
    void Settle();
    void GoOnWithPathElsewhere();
    void LetGo(Cell cell);
    void SlipInside();

    GameEntityPointer goalOfPath;  // Null: the entity is in no path's way.
    bool started = false;
    bool dragged;
    std::optional<Cell> referenceCell;  // Under the finger at the last move.
    Cell takenFrom;                     // Where it stood when the finger came down.
    bool isTapped = false;              // Its picture, which may reach far beyond its cells.
    bool isHeld = false;                // Likewise, by a finger that drags it.
    Cell startCell;
    bool startFlipped = false;
    Ref<GameEntity> startEnclosure;
    // Of the object and of all that is in it, before the player asked for the move.
    std::vector<std::pair<Ref<ParkObjectDataProvider>, ParkObjectDataProvider::Place>> startPlaces;
};

// The player takes it up, and finds it at a better place near by: see FindGround.
std::shared_ptr<MoveEntityInputMode> MoveElsewhere(const GameEntityPointer& entity, bool toGrow = false);

}  // namespace Verantis::Pavilo
