#pragma once

#include <optional>

#include "core/Later.h"
#include "events/IBargainManager.h"
#include "events/bargain/BargainRecords.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class BargainService;

// The bargain of the day: asks for it, tells of each once, and sells it.
class BargainManager : public InitializableService, public IBargainManager {
public:
    BargainManager(IMessageBus* bus, BargainService* service) : InitializableService(bus), service(service) {}
    InitPriority Priority() const override { return InitPriority::Done; }

    const std::optional<VOBargain>& GetBargain() const { return bargain; }
    bool Sells(const VOBargain& chosen) const;  // No longer, when it is over or there is another one.
    VOPrice PriceOf(const VOCard& card) const override;
    bool SellsInstead(const VOCard& card) override;
    void OpenPopup();
    void PurchaseClicked(const VOBargain& chosen);  // Asks how many.
    void BuyCard(const VOBargain& chosen, int amount);

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    bool IsBargain(const VOCard& card) const;
    void Ask();
    void Receive(const std::optional<VOBargain>& answer);
    void TellOnce();
    void OnBought(const BargainBuyResponse& answer);
    void ShowPopup(PopupPriority priority);

    BargainService* service;
    std::optional<VOBargain> bargain;
    double silentUntil = 0;  // On the real-time clock.
    Later asking{this, [this] { Ask(); }};
    GrowingPause pause{30, 3600};  // After a question that brings no other bargain.
};

}  // namespace Verantis::Pavilo
