#pragma once

#include <cmath>
#include <optional>
#include <vector>

#include "park/model/GameEntity.h"
#include "park/placement/Outlook.h"

namespace Verantis::Pavilo {

class IPlacableModule;

// The last two placements of a card: a row goes on in its direction.
struct PreviousCopies {
    std::optional<Cell> Last;
    std::optional<Cell> Before;
    bool IsTurned = false;  // By the player, who wants the next one like it.
};

// Finds a good place for something that the player has just taken, or that is in the way, and moves it there. False:
// there is none, and it stays where it is.
class PlaceFinder {
public:
    explicit PlaceFinder(GameEntity& thing);

    bool FindFirst();   // Where it is now, the player looks.
    bool FindInHand();  // Or the finger points.
    bool FindNext(const PreviousCopies& previous);
    // For what stands outside: the best free place near by, or where an enclosure could be made larger.
    bool FindGround(Cell from, bool toGrow = false);

private:
    bool IsAllowed() const;  // Where it stands.
    bool IsFree(Cell cell) const;
    bool MoveTo(Cell cell);  // If it may stand there.
    CellSet CellsAt(Cell anchor) const;

    bool IsHidden(const CellSet& cells) const;  // By something else.
    bool ServesWell() const;
    bool FindHome();
    bool FindPlaceIn(const GameEntity& home);
    std::vector<Cell> PlacesIn(const GameEntity& home) const;

    void LookAround();  // It takes a while in a large park, and animals do without.
    std::optional<double> FindGroundAsItIs(Cell from, bool toGrow);  // How far away it seems there.
    bool FindPlaceInLine(Cell last);
    bool FindPlaceBeside(Cell last, std::optional<Cell> before = {}, double mostDetour = HUGE_VAL);
    bool IsBehindHouse(const CellSet& cells) const;
    bool IsAlikeAt(Cell cell) const;
    bool LeavesPath(Cell last, Cell way) const;

    GameEntity& thing;
    const IPlacableModule& rules;
    const Instance& park;
    std::optional<Outlook> outlook;
    bool mayTurn;  // Its front to a path.
    struct {
        double Cells = 10;
        double WeightBeyond = 1;  // What lies farther away takes the player away from here.
    } atHand;
};

}  // namespace Verantis::Pavilo
