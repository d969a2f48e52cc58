/*
 * Plays an app store on the device itself: a popup stands in for the payment dialog, and the
 * settings keep the payments. Initialize starts a task that prices the wanted products from a
 * config file, reports to the listener and then looks once a second for payments that are due.
 * Purchase asks the question, Pay records a payment, and the task hands it to the listener, who
 * must Confirm it. What isn't confirmed is saved and handed over again after the next start. The
 * desktop's analytics, which only write to the log, are here as well.
 */
#include "store/trial/TrialStore.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/Initializer.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/data/Xml.h"
#include "engine/device/Analytics.h"
#include "engine/widgets/Services.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Offer<AppStore, TrialStore> offerTrialStore;

namespace {

constexpr const char* PaymentsKey = "TrialStore_payments";
constexpr const char* ProblemKey = "TrialStore_problem";  // A StoreProblem, for whoever wants to see one.
constexpr double OpeningSeconds = 0.5;
constexpr double SecondsToLatePayment = 60;

Settings& Disk() { return Application::Current().GetSettings(); }

// In the currency of the player's language.
void SetPrice(StoreProduct& product, double price) {
    product.Currency = Loca::Get("trial_store_currency");
    const std::string number = NumberText(price, 2);
    const bool isEuro = product.Currency == "EUR";
    product.PriceMicros = std::llround(price * 1e6);
    product.LocalizedPrice = isEuro ? Replace(number, ".", ",") + " €" : "$" + number;
}

// Without the file there are no prices, and so no products to open the store with. A price that
// can't be read counts as 0, and its product is still offered.
std::map<std::string, double> ReadPrices() {
    std::map<std::string, double> prices;
    const auto text = Application::Current().GetLibrary().ReadFile("config/trial-store.xml");
    if (!text) return prices;
    for (const Xml& product : Xml::Parse(*text, "trial-store.xml").Children()) {
        prices[product.Attribute("id")] = ParseNumber(product.Attribute("price")).value_or(0);
    }
    return prices;
}

// The analytics of desktops.
class LoggedAnalytics : public Object, public DeviceAnalytics {
    void SetUserId(const std::string& id) override { Log("[Analytics] The player is " + id); }
    void AddTransaction(const std::string& productId, int64_t priceMicros, const std::string& currency) override {
        Log("[Analytics] Sold " + productId + " for " + NumberText(static_cast<double>(priceMicros) / 1e6, 2) + " " +
            currency);
    }
    void FindPrivacyPage(std::function<void(const std::string&, const std::string&)> done) override {
        done("https://example.org/my-data", "");
    }

public:
    LoggedAnalytics() = default;
};

}  // namespace

static const Offer<DeviceAnalytics, LoggedAnalytics> offerAnalytics;

TrialStore::TrialStore(IMessageBus* bus) : bus(bus) {
    // Payments of earlier runs come back here, but not which of them were delivered, so the
    // unconfirmed ones are handed over anew.
    payments = Disk().Record<std::vector<Payment>>(PaymentsKey);
    // The question has gone with everything else on the screen.
    bus->Subscribe<DeInitializeApplicationMessage>(this,
                                                   [this](const auto&) { Refuse(PurchaseProblem::UserCancelled); });
    Services().LanguageChanged.Connect(this, &TrialStore::RenewPrices);
}

void TrialStore::Save() const {
    Disk().SetText(PaymentsKey, WriteJson(payments));
    Disk().TrySave();
}

void TrialStore::Initialize(const std::vector<StoreProduct>& wanted, StoreListener& seller) {
    listener = &seller;
    // An earlier opening is stopped first; otherwise two loops would run side by side. The seller
    // is kept by address and has to outlive the task.
    opening.Stop();
    opening = Application::Current().Tasks.Start(this, Open(wanted), "TrialStore");
}

Task TrialStore::Open(std::vector<StoreProduct> wanted) {
    co_await RealSeconds(OpeningSeconds);
    // A setting that names a StoreProblem makes the opening fail with it, before any product is
    // listed.
    if (const auto problem = ParseEnum<StoreProblem>(Disk().Text(ProblemKey))) {
        listener->OnStoreFailed(*problem);
        co_return;
    }
    const std::map<std::string, double> prices = ReadPrices();
    for (StoreProduct& product : wanted) {
        const auto price = prices.find(product.Id);
        // A product without a price in the file is left out, and Find returns null for it.
        if (price == prices.end()) continue;
        SetPrice(product, price->second);
        product.LocalizedTitle = product.Id;
        products[product.Id] = product;
    }
    if (products.empty()) {
        listener->OnStoreFailed(StoreProblem::NoProductsAvailable);
        co_return;
    }
    // The listener hears that the store is ready before it gets the first payment. The loop then
    // runs until the task is stopped.
    listener->OnStoreReady();
    for (;;) {
        DeliverWhatIsDue();
        co_await RealSeconds(1);
    }
}

const StoreProduct* TrialStore::Find(const std::string& id) const {
    const auto found = products.find(id);
    return found == products.end() ? nullptr : &found->second;
}

// Its texts come after the start of the store, or anew.
void TrialStore::RenewPrices() {
    constexpr double Micro = 1e-6;
    // The amount isn't converted, only its currency and spelling change: 4990000 micros turn from
    // "4,99 €" into "$4.99". Rounding in SetPrice brings back the same micros, so repeated changes
    // don't drift.
    for (auto& [id, product] : products) SetPrice(product, static_cast<double>(product.PriceMicros) * Micro);
}

// --- A purchase

void TrialStore::Purchase(const std::string& id, const std::string& payload) {
    question = {id, payload};
    const auto pay = [this](auto&) { Pay(0); };
    const auto payLater = [this](auto&) { Pay(SecondsToLatePayment); };
    const auto decline = [this](auto&) { Refuse(PurchaseProblem::PaymentDeclined); };
    ShowPopupMessage popup =
        Popup(this,
              {.Title = Loca::Get("trial_store_title"),
               .Content = Loca::Get("trial_store_text", {{"price", products.at(id).LocalizedPrice}}),
               .Icon = "diamonds_2",
               .Closes = true,
               .OnClose = [this](auto&) { Refuse(PurchaseProblem::UserCancelled); },
               .NeedsOnClose = true,
               .Priority = PopupPriority::PriorityError,
               .ShowInForeignPark = true},
              {TextButton("trial_store_pay", pay), TextButton("trial_store_pay_later", payLater),
               TextButton("trial_store_decline", decline)});
    popup.Interrupts = true;
    bus->Publish(popup);
    constexpr double TimeToRead = 1.2;
    bus->Publish(ShieldTapsMessage(this, TimeToRead));
}

void TrialStore::Pay(double delay) {
    if (!question) return;
    const std::string transaction = Hex(SecureBytes(12));
    const Json receipt = Json::Object({{"Store", Kind()},
                                       {"TransactionID", transaction},
                                       {"ProductID", question->ProductId},
                                       {"Payload", question->Payload}});
    // Saved before the listener hears of it, so the payment outlasts the end of the app. The
    // receipt carries the payload back to the seller.
    payments.push_back({transaction, question->ProductId, receipt.Compact(), false, RealTime() + delay});
    Save();
    // Paying later is reported as pending at once, and the payment itself follows through the loop
    // after 60 seconds. An immediate one is reported only by the loop, at its next round.
    if (delay > 0) return Refuse(PurchaseProblem::ExistingPurchasePending);
    question.reset();
}

void TrialStore::Refuse(PurchaseProblem problem) {
    // The question is emptied before the listener is called, so a purchase begun from within
    // OnPurchaseFailed isn't wiped out.
    const auto refused = std::exchange(question, std::nullopt);
    if (refused) listener->OnPurchaseFailed(products.at(refused->ProductId), problem);
}

// --- Payments

void TrialStore::DeliverWhatIsDue() {
    // Goes through a copy, because the listener may call Confirm, which can erase from payments.
    for (const Payment& payment : std::vector(payments)) {
        if (payment.Confirmed || payment.Due > RealTime() || !products.contains(payment.ProductId)) continue;
        // The insertion succeeds only the first time, so this loop hands over each transaction
        // once while the store lives, confirmed or not.
        if (delivered.insert(payment.TransactionId).second) Deliver(payment);
    }
}

void TrialStore::Deliver(const Payment& payment) {
    StoreProduct product = products.at(payment.ProductId);
    product.TransactionId = payment.TransactionId;
    product.Receipt = payment.Receipt;
    listener->OnPaid(product);
}

void TrialStore::Confirm(const std::string& transactionId) {
    const auto payment = std::ranges::find(payments, transactionId, &Payment::TransactionId);
    if (payment == payments.end()) return;
    const StoreProduct* product = Find(payment->ProductId);
    // Products that aren't consumable stay on record as confirmed, so that RestorePurchases finds
    // them. Consumables are erased, and so is a payment whose product isn't listed.
    if (product && product->Type != ProductType::Consumable) {
        payment->Confirmed = true;
    } else {
        payments.erase(payment);
    }
    Save();
}

void TrialStore::RestorePurchases(std::function<void(bool)> done) {
    for (const Payment& payment : std::vector(payments)) {
        // Skips the check for earlier delivery on purpose, since these were handed over before.
        // They pass through OnPaid like new ones, and done is called without waiting for what the
        // listener makes of them.
        if (payment.Confirmed && products.contains(payment.ProductId)) Deliver(payment);
    }
    done(true);
}

}  // namespace Verantis::Pavilo
