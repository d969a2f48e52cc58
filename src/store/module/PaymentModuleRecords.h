#pragma once

#include <string>
#include <vector>

#include "engine/data/JsonRecord.h"
#include "engine/device/AppStore.h"

namespace Tessaly {

// A package of premium currency, as a game offers it.
struct PaymentItem {
    int Value = 0;
    int BonusValue = 0;  // With the bonus.
    std::string Tier = {};
    bool IsBonusOffer = false;
    bool IsBestPrice = false;
    std::string PackageId = {};  // The store's product.
    Engine::ProductType Type = Engine::ProductType::Consumable;
    std::vector<int> BonusItems = {};
    int IngameCurrency = 0;

    int Discount() const;  // In percent.
    int DiscountValue() const { return BonusValue - Value; }
};

// What the store calls it and what it costs there, or which transaction has paid for it.
struct PaymentStorePackageDefinition {
    std::string Identifier;
    std::string LocalizedPrice = {};
    std::string LocalizedName = {};
    std::string LocalizedDescription = {};
    std::string TransactionId = {};
};

// What went wrong, and what that means to the player.
struct PaymentError {
    enum class Kinds {
        Initialization,  // The store does not open.
        Offers,          // Which offers there are is not known.
        Purchase,        // Nothing was paid.
        Delayed,         // It is paid, or will be, but not credited yet. It arrives by itself.
    };
    Kinds Kind;
    std::string Message;
};

// Travels with a purchase through the store and comes back in its receipt: who has bought.
struct PaymentPayload {
    int GameId = 0;
    std::string UserId;
    std::string Store;
    void Fields(Engine::JsonFields& json) { json("GameId", GameId)("UserId", UserId)("Store", Store); }
};

// What a client needs that is sold through a distribution portal, behind which several stores stand.
struct UDPData {
    std::string Key;
    std::string UDPStore;  // "Huawei"
    std::string UDPClientId;
    std::string CloudProjectId;
    void Fields(Engine::JsonFields& json) {
        json("key", Key)("udpStore", UDPStore)("udpClientId", UDPClientId)("CloudProjectId", CloudProjectId);
    }
};

// An offer of the payment server, for a time. It names them so. NOLINTNEXTLINE(readability-identifier-naming)
enum class PaymentEventType { inactive = 0, flatrate = 1, coinsOnTop = 2, firstPay = 3, loyalty = 4 };
ENUM_NAMES(PaymentEventType, inactive, flatrate, coinsOnTop, firstPay, loyalty)

struct PaymentEventPackage {
    PaymentEventType Type = PaymentEventType::inactive;
    std::string Event;
    int Coins = 0;         // Of the package, or on top of those that are large enough.
    int MinimumCoins = 0;  // So large.

    // The package that is only sold during the event.
    std::string Identifier;
    int Bonus = 0;  // In percent.
    bool IsBestPrice = false;
    bool IsProductPackage = false;
    int DailyCoins = 0;                         // Of a flat rate.
    std::vector<std::vector<int>> RewardCards;  // Ids, in groups.

    void Fields(Engine::JsonFields& json) {
        json("event", Event)("coins", Coins)("minCoins", MinimumCoins)("identifier", Identifier)("bonus", Bonus);
        json("isBestPrice", IsBestPrice)("isProductPackage", IsProductPackage)("dailyCoins", DailyCoins);
        json("card_rewards", RewardCards);
    }
};

}  // namespace Tessaly
