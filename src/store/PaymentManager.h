/*
 * Joins the balance, the prices and the news of payments in one service, which others reach
 * through IPaymentManager and IBalanceProvider. Two sums are kept apart: the balance as the back
 * end has told it, and gains that it has yet to book, which ShownBalance adds. The timers and the
 * purchase line are members because their state has to outlast a single call, and their callbacks
 * capture this.
 */
#pragma once

#include <cmath>
#include <map>
#include <string>
#include <vector>

#include "backend/Balance.h"
#include "core/Later.h"
#include "store/IPaymentManager.h"
#include "store/PaymentRequest.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Core {
class IUserLevelProvider;
class UserService;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class PaymentService;
struct GetPaymentEventResponse;

// Holds the balance and the named prices, runs purchases, and tells the player what real money has brought.
class PaymentManager : public InitializableService, public IPaymentManager, public IBalanceProvider {
public:
    // The pointers are kept without being owned, so what they point to must outlive this service.
    PaymentManager(IMessageBus* bus, PaymentService* paymentService, UserService* userService,
                   IUserLevelProvider* levels, IBackendNotificationManager* notifications);

    bool HasBuyOption(const std::string& identifier) const override { return buyOptions.contains(identifier); }
    const VOPrice& GetBuyOption(const std::string& identifier) const override;
    void ExecuteRequest(const std::shared_ptr<IPaymentRequest>& request) override;

    // The booked sum. For a text that the player compares with the display, ShownBalance fits
    // better.
    const Balance& GetBalance() const override { return balance; }
    Balance ShownBalance() override { return {balance.Default + unbooked.Sum(), balance.Premium}; }
    // Raises ShownBalance at once but publishes no BalanceChanged here.
    void AddUnbooked(int64_t coins, const UnbookedGains::Action& action) override { unbooked.Add(coins, action); }
    void SetBalance(const Balance& value) override;
    void UpdateBalance(const BalanceChange& change) override;
    void RefreshBalance() override;
    // May return before spend has run, so what spend captures has to live on by itself.
    void WhenBooked(std::function<void()> spend) override { Start(AwaitBooking(std::move(spend))); }
    void ShowShortage(Currency currency, int64_t price, const std::string& alsoNeeded) override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    Task Load();
    void Show(const Balance& value);
    void RefreshSoon();
    void RetryBalance();
    Task AwaitBooking(std::function<void()> spend);
    void ReceiveBalance(const Json& answer);
    void ReceiveBuyOptions(const std::vector<VOPrice>& options);
    void ReceivePaymentEvent(const GetPaymentEventResponse& event);

    void ConfirmPayment();
    void LetAnswerPayment(INotificationData& news);
    NotificationConfig OnPaymentSuccessful(const VOBackendNotification& notification);
    NotificationConfig OnPaymentSelection(const VOBackendNotification& notification);

    PaymentService* paymentService;
    UserService* userService;
    IUserLevelProvider* levels;
    IBackendNotificationManager* notifications;

    Balance balance;
    UnbookedGains unbooked;
    // With both at minus infinity, the distance to the first sum or change is infinite and no
    // extra refresh follows.
    double toldAt = -HUGE_VAL;     // On the real-time clock: when the back end last told all of it,
    double changedAt = -HUGE_VAL;  // and when it last told a change.
    // Shared by RefreshSoon and RetryBalance, so that a retry sees a refresh that is already
    // planned.
    Later refreshing{this, [this] { RefreshBalance(); }};
    static constexpr double RetryDelay = 15;
    GrowingPause pauseAfterFailure{RetryDelay, 240};
    std::map<std::string, VOPrice> buyOptions;  // By their identifiers.
    // What the line sends goes through WhenBooked and so waits for unbooked coins.
    PurchaseLine line{[this](const auto& send) { WhenBooked(send); }};
    bool hasJustPaid = false;
    Later confirming{this, [this] { ConfirmPayment(); }};
};

}  // namespace Verantis::Pavilo
