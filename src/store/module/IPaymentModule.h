#pragma once

#include <optional>

#include "core/ModuleManager.h"
#include "engine/base/Event.h"
#include "store/module/PaymentModuleRecords.h"

namespace Tessaly {

// Sells premium currency for real money: the platform's store takes the money, the payment server of the house credits
// what was bought. Set the items, the ids and the address, listen, and Initialize.
class IPaymentModule : public IModule {
public:
    Engine::Event<const PaymentError&> OnError;
    Engine::Event<const PaymentStorePackageDefinition&> OnPurchase;  // Paid; the payment server is being told.
    Engine::Event<> OnPaymentInitialized;                            // The store is ready.
    Engine::Event<> OnPaymentInitialisationFailed;
    Engine::Event<const PaymentStorePackageDefinition&> OnPaymentSuccessfully;  // Credited.
    Engine::Event<const PaymentStorePackageDefinition&> OnProductRestored;      // Bought before, and for good.
    Engine::Event<> OnUserCanceled;
    Engine::Event<const PaymentEventPackage&> OnGetPaymentEvent;

    virtual bool IsInitialized() const = 0;
    virtual std::string PaymentStore() const = 0;  // "apple", "android", "amazon" or "unknown".
    virtual void Initialize() = 0;
    virtual void InitializePreloaded() = 0;  // Fetches the items from the save-game server first.
    virtual void CheckForPaymentEvents(const std::string& url) = 0;

    virtual void SetPaymentItems(std::vector<PaymentItem> value) = 0;
    virtual const std::vector<PaymentItem>& GetPaymentItems() const = 0;
    virtual const PaymentItem* GetPaymentItem(const std::string& packageId) const = 0;
    virtual const Engine::StoreProduct* GetProduct(const std::string& packageId) const = 0;
    virtual std::optional<PaymentStorePackageDefinition> GetStorePackageDefinition(
        const std::string& packageId) const = 0;

    virtual float GetPricePerCoin() const = 0;     // The old name of the next.
    virtual float GetPricePerPremium() const = 0;  // In the first package, rounded to cents.
    virtual double GetPricePerIngameUnit(const PaymentItem& item) const = 0;
    virtual double GetPricePer100IngameUnit(const PaymentItem& item) const = 0;
    virtual std::string GetLocalizedCurrencySymbol() const = 0;

    // The identifier names the offer that the player has chosen. False: nothing was begun, and nothing will follow.
    virtual bool Purchase(const std::string& packageId, const std::string& paymentEventIdentifier) = 0;
    virtual void RestorePurchases() = 0;
    virtual void SetTransactionAsFinished(const Engine::StoreProduct& payment) = 0;

    virtual void SetPlayerId(int64_t id) = 0;
    virtual void SetPaymentUrl(const std::string& url) = 0;
    virtual void SetGameId(int id) = 0;
    virtual void SetServerId(int id) = 0;
    virtual void SetSaveGameServer(bool usage, const std::string& url, const std::string& api) = 0;
};

}  // namespace Tessaly
