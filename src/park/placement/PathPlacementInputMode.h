#pragma once

#include <optional>

#include "cards/Card.h"
#include "park/placement/PlacementMode.h"

namespace Verantis::Pavilo {

// What the player has laid with the same card just before.
struct PathSoFar {
    std::optional<Cell> Last;
    std::optional<Cell> Before;
    int Replaces = 0;        // The card of the path whose place the last piece has taken: the player goes on with that.
    GameEntityPointer Goal;  // What no path touches yet. Null: the player has led it elsewhere.
    std::vector<Cell> Way = {};  // To the goal: one tick lays all of it. Empty: it lays one piece.
    bool HasArrived = false;     // Somewhere: the next piece comes up only where it can stay.
};

// The player lays paths, two by two cells at a time, or takes them away. The next piece goes on in the same direction.
// To what no path touches yet, one tick lays the whole way if the cards reach.
class PathPlacementInputMode : public PlacementMode {
public:
    explicit PathPlacementInputMode(CardPointer card, PathSoFar soFar = {}, bool dragged = false);

    bool CanConfirm() const override { return previewed && valid; }
    int CardId() const override { return card->Id; }
    const CellSet& OccupiedCells() const override { return block; }

    void Start() override { ShowGrid(); }
    void SetStartPosition(Cell middleOfView) override;
    void PostStart() override;
    void SetDown(bool down, Cell cell) override;
    bool IsHotZone(Cell cell) const override;
    void ShowReason() override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;

protected:
    void OnCurrentCellSet(Cell cell, bool changed) override;
    void StepBy(Cell direction) override;
    void Rollback() override;

private:
    void Renew();
    void ShowAt(Cell cell);
    bool GoOnTowardsGoal(Cell from);
    void ShowWay(std::vector<Cell> way);
    std::vector<Cell> FindWayToGoal(Cell from);
    std::optional<Cell> Direction() const;
    Cell RoundBend(Cell last, Cell step) const;
    bool IsReplacedAt(Cell cell) const;  // The next piece of the old path.
    void GoOn(Cell step);
    bool IsAtEnd() const;
    GameEntityPointer WhereItLeads() const;  // Null: nowhere yet.
    bool FindPlace(Cell from);
    void Preview();
    void TakeBack();
    bool IsAsked() const;
    bool IsWorthProposing() const;
    bool GoesOn() const;
    void DrawNext(bool hasArrived = false);

    const CardPointer card;
    const int pathId;    // 0: a card that takes paths away.
    const bool dragged;  // Out of the bar: the finger says where it goes.
    PathSoFar soFar;
    CellSet block;               // Under the finger.
    bool followsAnyDrag = true;  // Until the first one ends, wherever that began.
    bool previewed = false;
    bool valid = false;
    int pathBefore = 0;
};

}  // namespace Verantis::Pavilo
