/*
 * Opens the platform's store, prices what it sells and starts purchases, keeping notes on the disk
 * about who buys and with which offer. Items must be set before Initialize, which runs a waiting
 * loop until OnStoreReady sets the initialized flag; Purchase refuses until then, and also without
 * a player id. A purchase writes its notes before it calls the store, because the outcome may come
 * after a restart. OnPurchaseFailed clears them unless the payment is merely delayed, and
 * RememberPayer moves the buyer from the package to the transaction. One purchase runs at a time,
 * guarded by purchaseInProgress.
 */
#include "store/module/PaymentModule.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "store/module/CurrencyList.h"

namespace Tessaly {

using namespace Engine;
using Problem = PaymentError::Kinds;

namespace {

// A silent store is reported after 30 seconds and asked again after 60 more, so the second attempt
// starts at second 90.
constexpr double InitializationSeconds = 30;
constexpr double RetryInitializationSeconds = 60;

constexpr const char* PlayerIdKey = "Payment_PlayerId";
// What outlives the game, until the payment is credited.
constexpr const char* EventOptionsKey = "Payment_EventOptions";  // By package.
constexpr const char* PayersKey = "Payment_Payers";              // By transaction; before the store has told it
constexpr const char* BuyersKey = "Payment_Buyers";              // by package.
using Notes = std::map<std::string, std::string>;

// A note that was never written reads as an empty text, so callers treat absent and empty alike.
std::string ReadNote(const char* key, const std::string& about) {
    return Application::Current().GetSettings().Record<Notes>(key)[about];
}

// Reads the whole map, changes one entry and writes it all back, then saves at once so that the
// note survives the end of the game. An empty text erases the entry, which keeps the map from
// growing with finished payments.
void WriteNote(const char* key, const std::string& about, const std::string& text) {
    Settings& settings = Application::Current().GetSettings();
    auto notes = settings.Record<Notes>(key);
    text.empty() ? void(notes.erase(about)) : void(notes[about] = text);
    settings.SetText(key, WriteJson(notes));
    settings.TrySave();
}

enum PaymentMethods { Apple = 64, Google = 71, Amazon = 88, HuaweiPortal = 96, Portal = 101, Unknown = -1 };

}  // namespace

// The store counts in millionths: 4,990,000 becomes 4.99.
double PriceOf(const StoreProduct& product) { return static_cast<double>(product.PriceMicros) / 1e6; }

// BonusValue is the total with the bonus included: 125 against a Value of 100 gives (1.25 - 1) *
// 100 = 25 percent. The test for 0 prevents a division by zero.
int PaymentItem::Discount() const {
    if (Value == 0) return 0;
    return static_cast<int>(std::nearbyint((static_cast<float>(BonusValue) / static_cast<float>(Value) - 1) * 100));
}

void PaymentModule::Dispose() {
    OnError.Clear();
    OnPurchase.Clear();
    OnPaymentInitialized.Clear();
    OnPaymentInitialisationFailed.Clear();
    OnPaymentSuccessfully.Clear();
    OnProductRestored.Clear();
    OnUserCanceled.Clear();
    OnGetPaymentEvent.Clear();
}

void PaymentModule::SetPlayerId(int64_t id) {
    playerId = id;
    Application::Current().GetSettings().SetText(PlayerIdKey, std::to_string(id));
}

// The order matters: once the systems other than Android have been dealt with, the kind of store
// decides, and the portal's own store is looked at only for "UDP".
int PaymentModule::PaymentMethod() const {
    const Platform& device = Application::Current().Device;
    if (device.System == OperatingSystem::Ios) return Apple;
    if (device.System == OperatingSystem::Windows && device.Kind == DeviceKind::Desktop) return Apple;
    if (device.System != OperatingSystem::Android) return Google;
    if (store.Kind() == "GooglePlay") return Google;
    if (store.Kind() == "AmazonAppStore") return Amazon;
    if (store.Kind() != "UDP") return Unknown;
    return portal.UDPStore == "Huawei" ? HuaweiPortal : Portal;
}

std::string PaymentModule::PaymentStore() const {
    switch (PaymentMethod()) {
        case Apple:
            return "apple";
        case Google:
            return "android";
        case Amazon:
            return "amazon";
        default:
            return "unknown";
    }
}

TaskHandle PaymentModule::Start(Task task, const char* name) const {
    return Application::Current().Tasks.Start(this, std::move(task), name);
}

// --- The store opens

void PaymentModule::Initialize() {
    Log("Initializing..");
    // Ends a loop from an earlier call, so that two of them never open the store side by side.
    initialization.Stop();
    // Raised again even if the store has long been ready, so that a caller who listens late still
    // gets an answer.
    if (initialized) return OnPaymentInitialized();
    if (items.empty()) {
        LogWarning("No payment config!");
        return OnError({Problem::Initialization, "No payment config!"});
    }
    initialization = Start(KeepInitializing(), "KeepInitializing");
}

// A store that doesn't answer is asked again and again; one that refuses is not, until the player wants to go there.
Task PaymentModule::KeepInitializing() {
    for (;;) {
        storeProblem.reset();
        OpenStore();
        co_await UntilReady(InitializationSeconds);
        if (initialized) co_return;
        // Silence counts as AppNotKnown, the one problem that is tried again. Any other ends the
        // loop until Initialize is called anew.
        const StoreProblem problem = storeProblem.value_or(StoreProblem::AppNotKnown);
        TellInitializationFailure(problem);
        if (problem != StoreProblem::AppNotKnown) co_return;
        // Without this, an AppNotKnown from the store would still be set, UntilReady would return
        // at once and the pause would be skipped.
        storeProblem.reset();
        co_await UntilReady(RetryInitializationSeconds);
        if (initialized) co_return;
    }
}

// The clock stands still while the game is paused.
Task PaymentModule::UntilReady(double seconds) {
    const Clock& clock = Application::Current().Time;
    const double end = clock.GameTime() + seconds;
    co_await Until([this, &clock, end] { return initialized || storeProblem || clock.GameTime() >= end; });
}

void PaymentModule::OpenStore() {
    std::vector<StoreProduct> products;
    for (const PaymentItem& item : items) {
        // The store can't sell an item without an id; it stays in the list all the same.
        if (item.PackageId.empty()) continue;
        Log("PaymentModule add product '" + item.PackageId + "' (" + EnumName(item.Type) + ")");
        products.push_back({.Id = item.PackageId, .Type = item.Type});
    }
    try {
        store.Initialize(products, *this);
    } catch (const std::exception& error) {
        // Sets no storeProblem, so KeepInitializing waits out its time and then tries again.
        OnError({Problem::Initialization, error.what()});
    }
}

void PaymentModule::OnStoreReady() {
    // A second report from the store raises no second event. The flag is set before the event, so
    // a listener may call Purchase straight away.
    if (std::exchange(initialized, true)) return;
    Log("Payment successfully initialized.");
    OnPaymentInitialized();
}

void PaymentModule::TellInitializationFailure(StoreProblem problem) {
    OnPaymentInitialisationFailed();
    LogWarning(EnumName(problem));
    OnError({Problem::Initialization, EnumName(problem)});
}

// --- What it sells

void PaymentModule::SetPaymentItems(std::vector<PaymentItem> value) {
    Log("Initialized " + std::to_string(value.size()) + " paymentitems.");
    // Replaces the whole list, so pointers from GetPaymentItem must not be kept across this call.
    items = std::move(value);
}

const std::vector<PaymentItem>& PaymentModule::GetPaymentItems() const {
    if (!initialized) LogWarning("Payment not yet initialized");
    return items;
}

const PaymentItem* PaymentModule::GetPaymentItem(const std::string& packageId) const {
    // If two items share an id, the first one is found.
    const auto found = std::ranges::find(items, packageId, &PaymentItem::PackageId);
    if (found != items.end()) return &*found;
    LogWarning("Unable to find paymentitem with packageId (" + packageId + ")");
    return nullptr;
}

std::optional<PaymentStorePackageDefinition> PaymentModule::GetStorePackageDefinition(
    const std::string& packageId) const {
    const StoreProduct* product = GetProduct(packageId);
    if (!product) return {};
    return PaymentStorePackageDefinition{product->Id, product->LocalizedPrice, product->LocalizedTitle,
                                         product->LocalizedDescription};
}

const StoreProduct* PaymentModule::GetFirstPaymentItem() const {
    if (!initialized) LogWarning("Payment not initialzed yet! Cannot return price per coin");
    // The first item stands for the whole list in GetPricePerPremium and
    // GetLocalizedCurrencySymbol, so the order of the items matters.
    if (!initialized || items.empty()) return nullptr;
    const StoreProduct* product = GetProduct(items.front().PackageId);
    if (!product) LogWarning("Product with id " + items.front().PackageId + " not found! Cannot return price per coin");
    return product;
}

// In whole numbers, because a cent more or less shows. Half a cent goes to the even one.
float PaymentModule::GetPricePerPremium() const {
    const StoreProduct* product = GetFirstPaymentItem();
    if (!product || items.front().Value <= 0) return 0;
    // A cent is 10,000 millionths. For 2,500,000 and a Value of 100 the divisor is 1,000,000: 2
    // cents with exactly half left, and 2 is even, so 0.02. For 3,500,000 the 3 is odd and becomes
    // 0.04. The 64 bits keep a large Value from overflowing.
    const int64_t divisor = int64_t{10'000} * items.front().Value;
    int64_t cents = product->PriceMicros / divisor;
    const int64_t twiceTheRest = 2 * (product->PriceMicros % divisor);
    if (twiceTheRest > divisor || (twiceTheRest == divisor && cents % 2 == 1)) ++cents;
    return static_cast<float>(cents) / 100;
}

double PaymentModule::GetPricePerIngameUnit(const PaymentItem& item) const {
    const StoreProduct* product = GetProduct(item.PackageId);
    // Not rounded, unlike GetPricePerPremium: 4.99 for 500 units gives 0.00998, and 0.998 for a
    // hundred. A product unknown to the store gives 0.
    return product ? PriceOf(*product) / item.IngameCurrency : 0;
}
double PaymentModule::GetPricePer100IngameUnit(const PaymentItem& item) const {
    return GetPricePerIngameUnit(item) * 100;
}

std::string PaymentModule::GetLocalizedCurrencySymbol() const {
    const StoreProduct* product = GetFirstPaymentItem();
    // Empty without a product, but "missing" for a currency that the table lacks.
    return product ? CurrencyList::GetSymbol(product->Currency) : "";
}

// --- The player buys

bool PaymentModule::Purchase(const std::string& packageId, const std::string& paymentEventIdentifier) {
    // Refusals are logged and returned, not raised as events, so the caller must look at the
    // result.
    const auto refuse = [&](const std::string& reason) {
        LogWarning("Purchasing item '" + packageId + "' failed! " + reason);
        return false;
    };
    if (!initialized) return refuse("Purchasing not yet initialized!");
    if (playerId == 0) return refuse("Player ID was not set!");
    if (!purchaseInProgress.empty()) return refuse("A purchase is already in process!");
    const StoreProduct* product = GetProduct(packageId);
    if (!product || !product->Available) return refuse("Product not available!");

    purchaseInProgress = packageId;
    // An empty option erases the note of an earlier purchase, so an old offer doesn't stick to
    // this one.
    WriteNote(EventOptionsKey, packageId, ChooseEventOption(packageId, paymentEventIdentifier));
    WriteNote(BuyersKey, packageId, std::to_string(playerId));
    Log("Purchasing product asynchronously: '" + packageId + "'");
    const std::string payload = WriteJson(PaymentPayload{gameId, std::to_string(playerId), store.Kind()});
    try {
        store.Purchase(packageId, payload);
        return true;
    } catch (const std::exception& error) {
        EndPurchase(packageId);
        return refuse(std::string("Error: ") + error.what());
    }
}

void PaymentModule::EndPurchase(const std::string& packageId) {
    // An outcome for another package must not release the purchase that is running now.
    if (purchaseInProgress == packageId) purchaseInProgress.clear();
}

// A payment that arrives later keeps its offer and buyer.
void PaymentModule::OnPurchaseFailed(const StoreProduct& product, PurchaseProblem problem) {
    Log("Purchase failed. Reason " + EnumName(problem));
    EndPurchase(product.Id);
    const bool isDelayed = problem == PurchaseProblem::ExistingPurchasePending;
    if (!isDelayed) {
        ForgetEventOption(product.Id);
        WriteNote(BuyersKey, product.Id, "");
    }
    // Cancelling is the player's choice, so it raises its own event and no error.
    if (problem == PurchaseProblem::UserCancelled) return OnUserCanceled();
    OnError({isDelayed ? Problem::Delayed : Problem::Purchase, EnumName(problem) + " \nProductID was: " + product.Id});
}

void PaymentModule::RestorePurchases() {
    if (!initialized) return Log("RestorePurchases FAIL. Not initialized.");
    const Platform& device = Application::Current().Device;
    if (device.System != OperatingSystem::Ios) {
        return Log("RestorePurchases FAIL. Not supported on this platform. Current = " + device.SystemName);
    }
    Log("RestorePurchases started ...");
    // The callback captures nothing, so it doesn't depend on this module still being there.
    store.RestorePurchases([](bool done) {
        Log(std::string("RestorePurchases continuing: ") + (done ? "True" : "False") +
            ". If no further messages, no purchases available to restore.");
    });
}

// --- Which offer a purchase belongs to. It is kept on the disk: the payment may arrive after a restart.

std::string PaymentModule::ChooseEventOption(const std::string& packageId, const std::string& identifier) const {
    using enum PaymentEventType;
    switch (currentPaymentEvent.Type) {
        case flatrate:
        case firstPay:
        case loyalty:
            return identifier;
        case coinsOnTop: {
            const PaymentItem* item = GetPaymentItem(packageId);
            // Here the caller's identifier is ignored and the item decides: with a minimum of 500,
            // a Value of 500 gets the offer and 499 gets none.
            return item && item->Value >= currentPaymentEvent.MinimumCoins ? currentPaymentEvent.Event : "";
        }
        default:
            return "";
    }
}

std::string PaymentModule::EventOption(const std::string& packageId) const {
    return ReadNote(EventOptionsKey, packageId);
}

// The purchase may have used up the offer.
void PaymentModule::ForgetEventOption(const std::string& packageId) {
    // Without a note no offer was involved, and the server needn't be asked for the current one.
    if (EventOption(packageId).empty()) return;
    WriteNote(EventOptionsKey, packageId, "");
    Start(ServerEventRequest(), "ServerEventRequest");
}

// The store tells of a payment when the money has come, and again until it is credited. Somebody else may have logged
// in since it was begun.
std::string PaymentModule::RememberPayer(const StoreProduct& payment) const {
    // Lower case makes one key of a transaction however its letters are written.
    const std::string transaction = LowerCase(payment.TransactionId);
    std::string payer = ReadNote(PayersKey, transaction);
    if (!payer.empty()) return payer;
    payer = ReadNote(BuyersKey, payment.Id);
    if (payer.empty()) payer = std::to_string(playerId);
    // The payer is stored under the transaction before the buyer's note is erased; the other way
    // round, a stop in between would lose who paid.
    WriteNote(PayersKey, transaction, payer);
    WriteNote(BuyersKey, payment.Id, "");
    return payer;
}

// Takes the transaction as it is, so it must come in lower case, as RememberPayer stored it.
void PaymentModule::ForgetPayer(const std::string& transaction) { WriteNote(PayersKey, transaction, ""); }

}  // namespace Tessaly
