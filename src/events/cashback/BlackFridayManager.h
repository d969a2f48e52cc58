#pragma once

#include <optional>

#include "core/Later.h"
#include "events/cashback/BlackFridayRecords.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Pavilo {

class IBalanceProvider;
class SeasonEventService;
struct BalanceChanged;

// Knows the shop days that are announced or run, and what the player gets back. What is spent counts at once, as far as
// the client sees it; the back end's word follows.
class BlackFridayManager : public InitializableService {
public:
    enum class State { PreInit = 0, Running = 1, Payout = 2, BeforePayout = 3 };

    BlackFridayManager(IMessageBus* bus, SeasonEventService* service, IBalanceProvider* balances,
                       IBackendNotificationManager* notifications);
    InitPriority Priority() const override { return InitPriority::Done; }

    const std::optional<VOBlackFriday>& GetEvent() const { return blackFriday; }
    State GetCurrentState() const;  // Payout: there is nothing to see any more.
    bool AreNew() const;            // The player hasn't looked at them yet.
    void OpenInfoPopup();

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void GetCurrentBlackFriday();
    void Receive(const std::optional<VOBlackFriday>& event);
    void Announce();
    void OnGameTick();
    void OnBalanceChanged(const BalanceChanged& message);
    NotificationConfig OnBlackFridayFinished(const VOBackendNotification& notification);

    SeasonEventService* service;
    IBalanceProvider* balances;
    IBackendNotificationManager* notifications;

    std::optional<VOBlackFriday> blackFriday;
    int64_t diamonds = 0;              // That the player had when the balance last changed.
    State stateAsked = State::Payout;  // In which the back end was last asked.
    Later asking{this, [this] { GetCurrentBlackFriday(); }};
};

}  // namespace Verantis::Pavilo
