/*
 * Declares the manager that stands between BoosterService and those who show boosters. Requests
 * enter through the public methods, answers come back to the private ones, and results leave as
 * messages on the bus. It holds at most one game at a time, and answers that name a booster are
 * checked against it before they change anything.
 */
#pragma once

#include "cards/boosters/BoosterRecords.h"
#include "cards/boosters/BoosterService.h"
#include "cards/boosters/IBoosterManager.h"
#include "core/Initializer.h"
#include "core/WebError.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {

class ICardManager;

// The back end holds the game; this asks, and tells what came of it.
class BoosterManager : public InitializableService, public IBoosterManager {
public:
    BoosterManager(IMessageBus* bus, BoosterService* service, ICardManager* cardManager,
                   IBackendNotificationManager* notifications);

    InitPriority Priority() const override { return InitPriority::PostInit; }

    void GetBoosterCount() override;
    void CheckForOpenBooster() override;
    void OpenBooster(int qualityId) override;
    void RevealCard(int slotId) override;
    void RevealRandomCards(int boosterId) override;
    void RedeemCards(int boosterId) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { game = nullptr; }

private:
    void ReceiveCount(const GetBoosterCountResponse& answer);
    void ReceiveOpenBooster(const GetOpenBoosterResponse& answer);
    void CloseWindowWithoutAnswer();
    void CardRevealed(int boosterId, const RevealCardResponse& answer, bool isRandom);
    void OnTryBought(const BuyAnotherTryResponse& answer);
    void AskForWonCards();
    // Also false when there is no game, so code that has passed this check can use the pointer
    // without another.
    bool IsCurrent(int boosterId) const { return game && game->BoosterId == boosterId; }
    std::function<void(const WebError&)> AskAgain();

    BoosterService* service;
    ICardManager* cardManager;
    // Shared through BoosterOpenedMessage: changes to the counters are seen by whoever keeps that
    // pointer.
    std::shared_ptr<BoosterGameData> game;  // Null when none is open.
};

}  // namespace Verantis::Pavilo
