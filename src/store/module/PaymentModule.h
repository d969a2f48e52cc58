#pragma once

#include <map>
#include <optional>
#include <set>

#include "engine/base/Task.h"
#include "engine/device/Analytics.h"
#include "engine/device/Http.h"
#include "store/module/IPaymentModule.h"

namespace Tessaly {

double PriceOf(const Engine::StoreProduct& product);  // In its own currency.

// What was paid stays unconfirmed in the store until the payment server has credited it. Whatever ends in between, the
// store hands the payment over again, and the server credits each one once.
class PaymentModule : public Engine::Object, public IPaymentModule, private Engine::StoreListener {
public:
    // The secret proves to the payment server that a request comes from a client of the house.
    PaymentModule(Engine::AppStore& store, Engine::Analytics& analytics, std::string secret)
        : store(store), analytics(analytics), secret(std::move(secret)) {}

    void OnRegister() override {}
    void OnGameInitialized() override {}
    void Dispose() override;

    bool IsInitialized() const override { return initialized; }
    bool IsUDPInitialized() const { return initialized && store.Kind() == "UDP"; }
    bool IsSamsungInitialized() const { return initialized && store.Kind() == "SamsungApps"; }
    bool RequestIsPending() const { return !submitted.empty(); }  // The payment server has yet to decide.
    // Likewise, and the player has just paid: if it takes long, they are told to go on.
    bool IsBeingCredited() const { return RequestIsPending() && !purchaseInProgress.empty(); }
    std::string PaymentStore() const override;
    void Initialize() override;
    void InitializePreloaded() override;
    void CheckForPaymentEvents(const std::string& url) override;

    void SetPaymentItems(std::vector<PaymentItem> value) override;
    const std::vector<PaymentItem>& GetPaymentItems() const override;
    const PaymentItem* GetPaymentItem(const std::string& packageId) const override;
    const Engine::StoreProduct* GetProduct(const std::string& packageId) const override {
        return store.Find(packageId);
    }
    std::optional<PaymentStorePackageDefinition> GetStorePackageDefinition(const std::string& packageId) const override;

    float GetPricePerCoin() const override { return GetPricePerPremium(); }
    float GetPricePerPremium() const override;
    double GetPricePerIngameUnit(const PaymentItem& item) const override;
    double GetPricePer100IngameUnit(const PaymentItem& item) const override;
    std::string GetLocalizedCurrencySymbol() const override;

    bool Purchase(const std::string& packageId, const std::string& paymentEventIdentifier) override;
    void RestorePurchases() override;
    void SetTransactionAsFinished(const Engine::StoreProduct& payment) override;

    void SetPlayerId(int64_t id) override;
    void SetPaymentUrl(const std::string& url) override { transactionUrl = url; }
    void SetGameId(int id) override { gameId = id; }
    void SetServerId(int id) override { serverId = id; }
    void SetSaveGameServer(bool usage, const std::string& url, const std::string& api) override;
    void SetPortal(UDPData value) { portal = std::move(value); }

private:
    // What came of a question to the payment server.
    struct ServerAnswer {
        std::string Text;
        std::string Error;  // Empty when it has answered.
        bool IsNetworkError = false;
        bool IsHttpError = false;
        int Tries = 1;
    };

    void OnStoreReady() override;
    void OnStoreFailed(Engine::StoreProblem problem) override { storeProblem = problem; }
    void OnPaid(const Engine::StoreProduct& payment) override;
    void OnPurchaseFailed(const Engine::StoreProduct& product, Engine::PurchaseProblem problem) override;

    Engine::TaskHandle Start(Engine::Task task, const char* name) const;  // Until the module is gone.
    Engine::Task KeepInitializing();
    Engine::Task UntilReady(double seconds);
    void OpenStore();
    void TellInitializationFailure(Engine::StoreProblem problem);
    const Engine::StoreProduct* GetFirstPaymentItem() const;
    Engine::Task LoadPaymentItems();

    std::string ChooseEventOption(const std::string& packageId, const std::string& identifier) const;
    std::string EventOption(const std::string& packageId) const;
    void EndPurchase(const std::string& packageId);
    void ForgetEventOption(const std::string& packageId);
    std::string RememberPayer(const Engine::StoreProduct& payment) const;  // Whoever has begun it.
    bool PayerPlays(const Engine::StoreProduct& payment) const;
    static void ForgetPayer(const std::string& transaction);

    Engine::Task Ask(std::string url, Engine::TextPairs form, std::string announcement, ServerAnswer& answer);
    Engine::Task Submit(Engine::StoreProduct payment);
    Engine::TextPairs TransactionBuildParams(const Engine::StoreProduct& payment) const;
    bool ReadServerAnswer(const Engine::StoreProduct& payment, const ServerAnswer& answer, bool tellsProblem);
    void OnServerOk(const Engine::StoreProduct& payment);
    Engine::Task ServerEventRequest();
    static PaymentEventPackage ReadPaymentEvent(const std::string& answer);

    int PaymentMethod() const;  // What the payment server calls the store. -1: it doesn't know this one.

    Engine::AppStore& store;
    Engine::Analytics& analytics;
    const std::string secret;

    int gameId = 0;
    int64_t playerId = 0;
    int serverId = 1;
    std::string transactionUrl;
    std::string eventUrl;
    std::string saveGameUrl;
    std::string saveGameApi;
    UDPData portal;

    std::vector<PaymentItem> items;
    bool initialized = false;
    std::optional<Engine::StoreProblem> storeProblem;
    Engine::TaskHandle initialization;
    std::string purchaseInProgress;   // The product that the store asks money for now.
    std::set<std::string> submitted;  // Transactions that are on their way to the payment server, or wait for it.
    PaymentEventPackage currentPaymentEvent;
};

}  // namespace Tessaly
