#pragma once

#include "backend/Price.h"
#include "core/DeltaTime.h"
#include "core/Later.h"

namespace Verantis::Core {
class IUserLevelProvider;
struct LevelUp;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class CoinChestService;
class IBalanceProvider;
class IPaymentManager;
struct GetCoinChestResponse;

// A chest of coins for diamonds, which is there now and then. The back end decides when: it is asked whenever the
// player's money has changed.
class CoinChestManager : public InitializableService {
public:
    CoinChestManager(IMessageBus* bus, CoinChestService* service, IPaymentManager* payments, IBalanceProvider* balances,
                     IUserLevelProvider* levels);
    InitPriority Priority() const override { return InitPriority::Done; }

    bool IsThere() const { return isThere; }
    // Not above 0: the back end hasn't said.
    double SecondsLeft() const { return end.Remaining(); }
    const VOPrice& BuyPrice() const;     // What it costs,
    const VOPrice& RewardPrice() const;  // and what is in it. Both are known while it is there.
    void BuyCoinChest();

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void Ask();
    void AskSoon();
    void OnLevelUp(const LevelUp& message);
    void Receive(const GetCoinChestResponse& answer);
    void OnBought(const Json& answer);
    void SetThere(bool value);

    CoinChestService* service;
    IPaymentManager* payments;
    IBalanceProvider* balances;
    IUserLevelProvider* levels;
    bool isThere = false;
    DeltaTime end;
    Later asking{this, [this] { Ask(); }};
    Later leaving{this, [this] { SetThere(false); }};
};

}  // namespace Verantis::Pavilo
