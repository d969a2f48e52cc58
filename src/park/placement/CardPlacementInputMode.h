#pragma once

#include <optional>

#include "cards/Card.h"
#include "park/placement/MissingHome.h"
#include "park/placement/MoveEntityInputMode.h"
#include "park/placement/PlaceFinder.h"

namespace Verantis::Pavilo {

// The mode that places a card: an object, paths, or what extends an enclosure. Null for cards
// that place nothing, and for characters, who come at once. Dragged: the card is under a finger, which goes on to hold
// the object.
std::shared_ptr<PlacementMode> MakePlacementMode(const CardPointer& card, bool dragged);

// The player places a new object from a card. While there are copies left, the next one follows beside it.
class CardPlacementInputMode : public MoveEntityInputMode {
public:
    CardPlacementInputMode(CardPointer card, GameEntityPointer entity, bool dragged, PreviousCopies previous = {});

    int CardId() const override { return card->Id; }
    void SetStartPosition(Cell middleOfView) override { MoveTo(middleOfView); }
    void PostStart() override;
    void SetDown(bool down, Cell cell) override;
    void Flip() override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;
    void ShowReason() override;

protected:
    void Rollback() override;

private:
    bool FindPlace();
    void AskForPlace();
    bool LeadToLand(const char* why);
    void ShowIn(const GameEntity& home);
    bool ShowFullHome();
    MissingHome LackingHome();
    void PlaceNext(const PreviousCopies& copies, bool flipped);

    const CardPointer card;
    PreviousCopies previous;
    Cell tickedAt;  // Whoever lives in a house moves on, to a place of its own there.
    bool offersEnclosure = false;
    const char* needsLand = nullptr;  // Why: the whole park has no room for it, or for a path to it.
};

}  // namespace Verantis::Pavilo
