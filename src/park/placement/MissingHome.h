#pragma once

#include <functional>
#include <vector>

#include "cards/Card.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Asks whoever wants to enlarge a home that has no room around it whether to move it, or to go on all the same.
void AskBeforeEnlarging(GameEntity& home, const std::function<void()>& enlarge);

// Offers to enlarge or to build a home for an animal, or for what serves animals, that is in the player's hand.
class MissingHome {
public:
    // Nobody has asked for the next copy of a card: if the player wants no home for it, it goes back.
    MissingHome(GameEntity& homeless, CardPointer card, bool isFirst);

    void OfferEnclosure();                     // Nobody takes it in.
    void OfferRoomWithItsKind();               // The home of its kind is full, so it would live alone.
    void OfferRoomIn(const GameEntity& home);  // If that can grow.

private:
    struct HomeOffer;

    std::vector<GameEntity*> SmallHomes() const;
    void OfferExtension(const GameEntity& home, bool hasOther = false);
    void OfferNewHome(GameEntity* hemmedIn);  // Where its kind lives; null: it is the first.
    void Offer(const HomeOffer& offer);

    GameEntity& homeless;
    const CardPointer card;
    const bool isFirst;
};

}  // namespace Verantis::Pavilo
