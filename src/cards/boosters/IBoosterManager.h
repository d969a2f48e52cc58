#pragma once

namespace Verantis::Pavilo {

// Knows the player's booster packs, and plays the one that is open. What comes of it arrives as a message: see
// BoosterMessages.h.
class IBoosterManager {
public:
    virtual ~IBoosterManager() = default;
    virtual void GetBoosterCount() = 0;  // Asks the back end how many there are.
    // Likewise, whether one is open; otherwise what there is to open or to buy.
    virtual void CheckForOpenBooster() = 0;
    virtual void OpenBooster(int qualityId) = 0;
    virtual void RevealCard(int slotId) = 0;
    virtual void RevealRandomCards(int boosterId) = 0;  // As many as the player may.
    virtual void RedeemCards(int boosterId) = 0;        // Ends the game: what is face up is the player's.
};

}  // namespace Verantis::Pavilo
