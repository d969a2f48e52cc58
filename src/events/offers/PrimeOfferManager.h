#pragma once

#include <string>
#include <vector>

#include "core/Later.h"
#include "events/IPrimeOfferManager.h"
#include "events/offers/PrimeOfferService.h"

namespace Verantis::Pavilo {

class IBalanceProvider;
class IRewardManager;

// Knows the special offers, asks for new ones when their time has come, and buys.
class PrimeOfferManager : public InitializableService, public IPrimeOfferManager {
public:
    PrimeOfferManager(IMessageBus* bus, PrimeOfferService* service, IBalanceProvider* balances,
                      IRewardManager* rewards);
    InitPriority Priority() const override { return InitPriority::Done; }

    const std::vector<VOPrimeOffer>& CurrentOffers() const { return offers; }
    bool HasOffers() const;
    std::string CurrentPayout() const override;
    void UpdateOffers();  // Those that have run out go.
    // Until the first of those ends that the player has looked at; NoTime without one.
    std::string OfferButtonTimer() const;
    static constexpr const char* NoTime = "--:--:--";

    void SetOfferSeen(int id);
    // What was offered when the player agreed, and nothing else.
    void BuyOffer(const VOPrimeOffer& confirmed);

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void GetOffers() { service->getOffers(); }
    void Receive(const GetPrimeOffersResponse& answer);

    PrimeOfferService* service;
    IBalanceProvider* balances;
    IRewardManager* rewards;
    std::vector<VOPrimeOffer> offers;
    static constexpr double ShortestPause = 30;  // Between two questions, in seconds.
    GrowingPause pauseAfterFailure{ShortestPause, 3600};
    Later asking{this, [this] { GetOffers(); }};
};

}  // namespace Verantis::Pavilo
