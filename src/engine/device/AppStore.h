#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "engine/data/EnumNames.h"

namespace Engine {

enum class ProductType { Consumable, NonConsumable, Subscription };
ENUM_NAMES(ProductType, Consumable, NonConsumable, Subscription)

// What the platform's store tells about something that it sells for real money.
struct StoreProduct {
    std::string Id;
    ProductType Type = ProductType::Consumable;
    bool Available = true;
    std::string LocalizedPrice;  // As the buyer reads it: "$0.99".
    std::string LocalizedTitle;
    std::string LocalizedDescription;
    std::string Currency;       // By its code: "USD".
    int64_t PriceMicros = 0;    // Millionths of it.
    std::string TransactionId;  // These two only after it was paid.
    std::string Receipt;
};

enum class StoreProblem { PurchasingUnavailable, NoProductsAvailable, AppNotKnown };
ENUM_NAMES(StoreProblem, PurchasingUnavailable, NoProductsAvailable, AppNotKnown)

enum class PurchaseProblem {
    PurchasingUnavailable,
    ExistingPurchasePending,  // Paid later, or when somebody else has agreed: it arrives by itself.
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};
ENUM_NAMES(PurchaseProblem, PurchasingUnavailable, ExistingPurchasePending, ProductUnavailable, SignatureInvalid,
           UserCancelled, PaymentDeclined, DuplicateTransaction, Unknown)

// Who sells hears of everything here, at any time.
class StoreListener {
public:
    virtual ~StoreListener() = default;
    virtual void OnStoreReady() = 0;
    virtual void OnStoreFailed(StoreProblem problem) = 0;
    virtual void OnPaid(const StoreProduct& payment) = 0;  // Comes again with every start until it is confirmed.
    virtual void OnPurchaseFailed(const StoreProduct& product, PurchaseProblem problem) = 0;
};

// The store of the platform, where players pay with real money.
class AppStore {
public:
    virtual ~AppStore() = default;
    virtual std::string Kind() const = 0;  // "GooglePlay"
    // Products need an id and a type; the store knows the rest.
    virtual void Initialize(const std::vector<StoreProduct>& products, StoreListener& listener) = 0;
    virtual const StoreProduct* Find(const std::string& id) const = 0;  // Null for what it doesn't sell.
    // Asks the player to pay. The payload comes back in the receipt.
    virtual void Purchase(const std::string& id, const std::string& payload) = 0;
    virtual void Confirm(const std::string& transactionId) = 0;  // The player has got what was paid for.
    // Tells of everything again that was bought for good; false: it could not.
    virtual void RestorePurchases(std::function<void(bool)> done) = 0;
};

}  // namespace Engine
