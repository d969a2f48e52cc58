#pragma once

#include <optional>

#include "cards/Card.h"
#include "park/placement/MoveEntityInputMode.h"

namespace Verantis::Pavilo {

class EnclosureContainerModule;
class Outlook;

// The mode that places a card: an object, paths, or what extends an enclosure. Null for cards
// that place nothing, and for characters, who come at once. Dragged: the card is under a finger, which goes on to hold
// the object.
std::shared_ptr<PlacementMode> MakePlacementMode(const CardPointer& card, bool dragged);

// The cells of the last two placements of a card: a row goes on in its direction.
struct PreviousCells {
    std::optional<Cell> Last;
    std::optional<Cell> Before;
};

// The player places a new object from a card. While there are copies left, the next one follows beside it.
class CardPlacementInputMode : public MoveEntityInputMode {
public:
    CardPlacementInputMode(CardPointer card, GameEntityPointer entity, bool dragged, PreviousCells previous = {});

    int CardId() const override { return card->Id; }
    void SetStartPosition(Cell middleOfView) override { MoveTo(middleOfView); }
    void PostStart() override;
    void SetDown(bool down, Cell cell) override;
    void Confirm() override;
    void Commit() override;
    void Cancel() override;
    void ShowReason() override;

protected:
    void Rollback() override;

private:
    struct HomeOffer;

    void FindPlace();
    void LeadToLand();
    bool FindFirstPlace(Cell middleOfView);
    bool FindPlaceInHand(Cell finger);
    bool FindNextPlace(Cell last);
    bool FindPlaceInLine(Cell last);
    bool FindPlaceBeside(Cell last);
    bool IsAlikeAt(Cell cell) const;
    bool LeavesPath(Cell last, Cell way) const;
    bool FindHome();
    bool FindPlaceIn(const GameEntity& home, const Outlook& outlook);
    std::vector<Cell> PlacesIn(const GameEntity& home, const Outlook& outlook) const;
    bool JoinsLargestHerd() const;
    size_t HerdIn(const EnclosureContainerModule& home) const;
    bool IsLargeHerd(const GameEntity& home) const;
    bool ServesWell() const;
    bool LivesWithItsKind(const GameEntity& home) const;
    void PlaceNext(Cell last, bool flipped);

    const EnclosureContainerModule* HomeOfPair() const;

    // When nobody takes it in
    bool ShowFullHome();
    void ShowIn(const GameEntity& home);
    bool LacksHome() const;
    void OfferEnclosure();
    void OfferRoomForPair(const EnclosureContainerModule& home, const Outlook& outlook);
    void OfferRoomWithItsKind(const GameEntity& found, const Outlook& outlook);
    std::vector<EnclosureContainerModule*> SmallHomes() const;
    const EnclosureContainerModule* FirstThatCanGrow(const std::vector<EnclosureContainerModule*>& homes,
                                                     const Outlook& outlook) const;
    void OfferExtension(const EnclosureContainerModule& home, bool hasOther = false);
    void OfferNewHome(GameEntity* hemmedIn);  // Where its kind lives; null: it is the first.
    void Offer(const HomeOffer& offer);

    const CardPointer card;
    const PreviousCells previous;
    Cell tickedAt;  // Whoever lives in a house moves on, to a place of its own there.
    bool offersEnclosure = false;
    bool needsLand = false;  // The whole park has no room for it.
};

}  // namespace Verantis::Pavilo
