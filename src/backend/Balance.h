#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "backend/Price.h"
#include "backend/UnbookedGains.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// A line for each currency.
inline std::string MoneyText(int64_t coins, int64_t diamonds) {
    return EnumName(Currency::Default) + ": " + std::to_string(coins) + "\n" + EnumName(Currency::Premium) + ": " +
           std::to_string(diamonds) + "\n";
}

// What the player owns: coins, and the diamonds that cost real money.
struct Balance {
    int64_t Default = 0;
    int64_t Premium = 0;

    int64_t Get(Currency currency) const { return currency == Currency::Premium ? Premium : Default; }
    bool IsSufficient(const VOPrice& price, int64_t amount = 1) const {
        return Get(price.Kind) >= price.Times(amount).Price;
    }
    std::string ToString() const { return MoneyText(Default, Premium); }
    void Fields(JsonFields& json) { json("balance", Default)("balance_premium", Premium); }
};

// A difference to add to it.
struct BalanceChange {
    int64_t Default = 0;
    int64_t Premium = 0;
    std::string ToString() const { return MoneyText(Default, Premium); }
    void Fields(JsonFields& json) { json("balance_change", Default)("balance_premium_change", Premium); }
};

// Whenever it was replaced, also when nothing changed.
struct BalanceChanged : MessageBase {
    Balance NewBalance;
};

// Owns the player's balance.
class IBalanceProvider {
public:
    virtual ~IBalanceProvider() = default;
    virtual const Balance& GetBalance() const = 0;  // What the back end has booked.
    // What the player sees and may spend: with the coins that have arrived for actions without an answer.
    virtual Balance ShownBalance() = 0;
    virtual void AddUnbooked(int64_t coins, const UnbookedGains::Action& action) = 0;
    virtual void SetBalance(const Balance& value) = 0;
    virtual void UpdateBalance(const BalanceChange& change) = 0;
    virtual void RefreshBalance() = 0;  // Asks the back end.
    // Leads to where there is more: the store, or the bank. Who has to save up learns what else they will need.
    virtual void ShowShortage(Currency currency, int64_t price, const std::string& alsoNeeded = "") = 0;
    bool IsSufficientCheckWithPopup(const VOPrice& price, const std::string& alsoNeeded = "") {
        const bool isSufficient = ShownBalance().IsSufficient(price);
        if (!isSufficient) ShowShortage(price.Kind, price.Price, alsoNeeded);
        return isSufficient;
    }
    // What the player spends may come from actions that the back end hasn't heard of yet. Nobody waits for later ones.
    virtual void WhenBooked(std::function<void()> spend) = 0;
};

}  // namespace Verantis::Pavilo
