#pragma once

#include <map>
#include <optional>
#include <set>

#include "core/MessageBus.h"
#include "engine/base/Task.h"
#include "engine/data/JsonRecord.h"
#include "engine/device/AppStore.h"

namespace Verantis::Pavilo {

// Stands for the platform's store where there is none. Nobody is charged: it asks which end the purchase takes, and
// behaves like a real one otherwise. What was paid and not confirmed is on the disk and comes again with the next
// start.
class TrialStore : public Object, public AppStore {
public:
    explicit TrialStore(IMessageBus* bus);

    std::string Kind() const override { return "TrialStore"; }
    void Initialize(const std::vector<StoreProduct>& products, StoreListener& listener) override;
    const StoreProduct* Find(const std::string& id) const override;
    void Purchase(const std::string& id, const std::string& payload) override;
    void Confirm(const std::string& transactionId) override;
    void RestorePurchases(std::function<void(bool)> done) override;

private:
    struct Payment {
        std::string TransactionId;
        std::string ProductId;
        std::string Receipt;
        bool Confirmed = false;  // Kept for products that are bought for good.
        double Due = 0;          // On the real-time clock. After a restart the money has arrived.
        void Fields(JsonFields& json) {
            json("transaction", TransactionId)("product", ProductId)("receipt", Receipt);
            json("confirmed", Confirmed);
        }
    };
    struct Question {
        std::string ProductId;
        std::string Payload;
    };

    Task Open(std::vector<StoreProduct> wanted);
    void RenewPrices();
    void Pay(double delay);
    void Refuse(PurchaseProblem problem);
    void DeliverWhatIsDue();
    void Deliver(const Payment& payment);
    void Save() const;

    IMessageBus* bus;
    StoreListener* listener = nullptr;
    std::map<std::string, StoreProduct> products;
    std::vector<Payment> payments;
    std::set<std::string> delivered;   // Since the start.
    std::optional<Question> question;  // That the player is looking at.
    TaskHandle opening;
};

}  // namespace Verantis::Pavilo
