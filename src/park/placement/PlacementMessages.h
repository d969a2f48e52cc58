#pragma once

#include <memory>
#include <vector>

#include "core/MessageBus.h"
#include "park/model/Cell.h"
#include "park/model/ExecutionBatch.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// --- The way of a placement

// The back end is asked: a sign over its cells tells so until the answer.
struct WaitingForServerConfirmationMessage : MessageBase {
    IPlacementInputMode* Placement;
};
struct ServerConfirmationReceivedMessage : MessageBase {
    IPlacementInputMode* Placement;
};
// What the player has placed or moved stays where it is: the back end agrees.
struct PlacementFinishedMessage : MessageBase {
    Pavilo::Cell Cell;  // One that it covers.
};

// A card was dropped on something that is there already: fodder on an enclosure.
struct DragDropMessage : MessageBase {
    std::shared_ptr<class VOCard> Card;
    Cell DragTarget;
};

// --- What helps the player to place something. No cells: it goes.

// The order of what is drawn over the object in hand.
enum OverWhatIsHeld { RedCells = 20000, Obstacles, ArrowsAndSigns };

struct ShowGridMessage : MessageBase {};  // Until the hands are empty.
struct ShowValidCellsMessage : MessageBase {
    std::vector<Cell> Cells = {};
    bool InFront = false;  // Of what would hide them.
};
struct ShowInvalidCellsMessage : MessageBase {
    std::vector<Cell> Cells = {};
};
// These are in the way.
struct ShowObstaclesMessage : MessageBase {
    const GameEntity* Held = nullptr;  // Null: it is a path.
    std::vector<GameEntityPointer> Entities = {};
    std::vector<Cell> Paths = {};                 // Their pieces.
    std::vector<GameEntityPointer> InFront = {};  // They will hide what is held once it stands there.
};
// Four arrows around the cells, which move them by one.
struct ShowMoveArrowsMessage : MessageBase {
    std::vector<Cell> Cells = {};
};
struct MoveArrowClickedMessage : MessageBase {
    Cell Direction;
};
// Over those that can take in what the player holds, would if they had room, or can't.
struct ShowEntityHighlightArrowsMessage : MessageBase {
    std::vector<GameEntityPointer> GoodEntities = {};
    std::vector<GameEntityPointer> MedEntities = {};
    std::vector<GameEntityPointer> BadEntities = {};
};

}  // namespace Verantis::Pavilo
