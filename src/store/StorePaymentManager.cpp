/*
 * Sells packages of diamonds through the payment module. Setup fetches the packages,
 * ReceivePackages sorts and stores them, and SetUpModule hands them to the module and initializes
 * it. Show opens the window only when both module and packages are there; otherwise it remembers
 * the wish or starts a waiting task, and either leads back to Show or to an error popup. Purchase
 * only starts a purchase: its outcome arrives through the module's events, for which
 * InitializeSelf subscribes. Offers take a path of their own, from CheckOffers to
 * OnGetPaymentEvent.
 */
#include "store/StorePaymentManager.h"

#include <algorithm>

#include "backend/Balance.h"
#include "backend/ErrorLogger.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "cards/boosters/IBoosterManager.h"
#include "core/GamePausedMessage.h"
#include "core/IConfig.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Log.h"
#include "store/PaymentMessages.h"
#include "store/PaymentRecords.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Offer<StorePaymentManager> offerStorePaymentManager;
static const OfferAlias<IPremiumStore, StorePaymentManager> offerPremiumStore;

// Only the type is needed here, to open, close and recognise the window.
class PaymentGUI;

namespace {

constexpr int ServerId = 1;
constexpr int MostSetupTries = 3;
constexpr int SecondsToWaitForSetup = 31;
constexpr int SecondsToNotifications = 16;

// Those of offers come last; otherwise the smaller ones first.
bool ComesBefore(const VOPaymentConfig& first, const VOPaymentConfig& second) {
    // Pairs compare their first parts first, and false comes before true: an offer of 100 diamonds
    // stands behind an ordinary package of 500.
    return std::pair(first.IsProductPackage, first.Coins) < std::pair(second.IsProductPackage, second.Coins);
}

// MinimumCoins isn't taken over and stays 0.
VOPaymentConfig PackageOf(const Tessaly::PaymentEventPackage& action) {
    return {.Identifier = action.Identifier,
            .Coins = action.Coins,
            .Bonus = action.Bonus,
            .IsBestPrice = action.IsBestPrice,
            .RewardCards = action.RewardCards,
            .IsProductPackage = action.IsProductPackage,
            .DailyCoins = action.DailyCoins,
            .Event = action.Event};
}

bool IsPartOfNumber(char letter) { return (letter >= '0' && letter <= '9') || letter == '.' || letter == ','; }

}  // namespace

// --- Packages

StorePaymentManager::StorePaymentManager(IMessageBus* bus, UserService* userService, IUserManager* users,
                                         IBalanceProvider* balances, IBackendNotificationManager* notifications,
                                         AppStore* store, Analytics* analytics)
    : InitializableService(bus),
      userService(userService),
      users(users),
      balances(balances),
      notifications(notifications),
      module(Need(store), Need(analytics), Service<IConfig>()->GetValue("payment/secret")) {
    BaseService::OnlyLogFailuresOf(userService->getPaymentConfig);  // Opening the store asks again.
    Tessaly::ModuleManager::RegisterModule<Tessaly::IPaymentModule>(&module);
}

// The module is a member and dies with this object, so the registered pointer must go first.
StorePaymentManager::~StorePaymentManager() { Tessaly::ModuleManager::UnregisterModule<Tessaly::IPaymentModule>(); }

void StorePaymentManager::InitializeSelf() {
    Listen(userService->getPaymentConfig.OnComplete, &StorePaymentManager::ReceivePackages);
    // A failed fetch in the background stays silent; only a player who is waiting for the store is
    // told. The exchange clears the wish, so that it is answered once.
    Listen(userService->getPaymentConfig.OnError, [this] {
        if (std::exchange(isWanted, false)) ShowNotReady();
    });
    Listen(module.OnError, &StorePaymentManager::OnPaymentModuleError);
    Listen(module.OnUserCanceled, &StorePaymentManager::OnUserCanceled);
    Listen(module.OnPaymentSuccessfully, &StorePaymentManager::OnPurchaseSuccessfull);
    Listen(module.OnGetPaymentEvent, &StorePaymentManager::OnGetPaymentEvent);
    Listen(userService->getAccountSettings.OnComplete, &StorePaymentManager::Setup);  // Whoever has paid gets others.
    Listen<GameResumedMessage>(&StorePaymentManager::CheckOffers);
    Listen<NewDayMessage>(&StorePaymentManager::CheckOffers);
    Listen<WindowClosedMessage>(&StorePaymentManager::OnWindowClosed);
    // Comes after the subscriptions, so that the answer finds its listener.
    Setup();
}

// The next player may have other packages and offers.
void StorePaymentManager::DeInitializeSelf() {
    packages.Clear();
    actionPackage.reset();
    // An empty event goes the usual way, so that the buttons and other listeners hear of the
    // change too.
    OnGetPaymentEvent({});
    isOpen = isWanted = false;
    waiting = 0;
}

void StorePaymentManager::Setup() { userService->getPaymentConfig(); }

void StorePaymentManager::ReceivePackages(const Json& answer) {
    auto received = answer.As<std::vector<VOPaymentConfig>>();
    // Stable, so that packages with equal keys keep the order in which the back end sent them.
    std::ranges::stable_sort(received, ComesBefore);
    packages.Clear();
    // If an identifier comes twice, the later record replaces the earlier one.
    for (const VOPaymentConfig& package : received) packages[package.Identifier] = package;
    SetUpModule();
    if (std::exchange(isWanted, false)) packages.Empty() ? ShowNotReady() : Show();
}

// Runs after each answer with packages, not just the first: the items are replaced every time,
// while Initialize is called only as long as the module isn't ready. A user must be known by then,
// since the module needs the player's id.
void StorePaymentManager::SetUpModule() {
    std::vector<Tessaly::PaymentItem> items;
    for (const auto& [identifier, package] : packages) {
        items.push_back({.Value = package.Coins, .BonusValue = package.Bonus, .PackageId = identifier});
    }
    module.SetGameId(Tessaly::ThisGame);
    module.SetPlayerId(Need(users->User()).Id);
    module.SetServerId(ServerId);
    module.SetPaymentUrl(Service<IConfig>()->GetValue("payment/baseurl") + "mobile/");
    module.SetPaymentItems(std::move(items));
    CheckOffers();
    if (!module.IsInitialized()) module.Initialize();
}

// They come and go while the game runs, and the next purchase brings what is offered then.
void StorePaymentManager::CheckOffers() {
    if (!packages.Empty())
        module.CheckForPaymentEvents(Service<IConfig>()->GetValue("payment/baseurl") + "API/packageAvailable");
}

// Offers are passed over, so that the exchange factor and the currency come from an ordinary
// package. Null when there is none.
const VOPaymentConfig* StorePaymentManager::FirstPackage() const {
    for (const auto& [identifier, package] : packages) {
        if (!package.IsProductPackage) return &package;
    }
    return nullptr;
}

float StorePaymentManager::GetBaseExchangeFactor() {
    const VOPaymentConfig* package = module.IsInitialized() ? FirstPackage() : nullptr;
    // Once worked out, the factor is kept. Until then callers get 1, which isn't stored, so that a
    // later call tries again.
    if (exchangeFactor != 0 || !package) return exchangeFactor != 0 ? exchangeFactor : 1;
    const StoreProduct* product = module.GetProduct(package->Identifier);
    // Takes the bonus out of the coins: 110 coins with a bonus of 10 percent are 110 * 100 / 110 =
    // 100. At a price of 5 the factor is then 0.05 for each diamond.
    const double withoutBonus = package->Coins * 100.0 / (package->Bonus + 100);
    if (!product || withoutBonus <= 0) return 1;
    exchangeFactor = static_cast<float>(Tessaly::PriceOf(*product) / withoutBonus);
    return exchangeFactor;
}

std::string StorePaymentManager::GetCurrency() {
    const VOPaymentConfig* package = module.IsInitialized() ? FirstPackage() : nullptr;
    const auto product = package ? FindProduct(package->Identifier) : std::nullopt;
    if (currency.empty() && product) {
        currency = product->LocalizedPrice;
        // Leaves what isn't part of the number: "$4.99" becomes "$". The fallback "EUR" isn't
        // stored, so the real currency can still be found later.
        std::erase_if(currency, IsPartOfNumber);
    }
    return currency.empty() ? "EUR" : currency;
}

// --- The window

void StorePaymentManager::Open(int64_t missingDiamonds) {
    // Kept in a member because the window may open much later, after the module or the packages
    // have arrived.
    missing = missingDiamonds;
    Show();
}

void StorePaymentManager::Show() {
    Log("Open payment gui..");
    if (!module.IsInitialized()) return ShowWhenReady();
    if (packages.Empty()) {
        // ReceivePackages calls Show again when it finds this set. If the answer has no packages
        // either, it shows the error instead, so the two can't call each other forever.
        isWanted = true;
        return userService->getPaymentConfig();
    }
    CheckOffers();
    isOpen = true;
    OnOpen();
    bus->Publish(OpenWindow<PaymentGUI>(this));
    constexpr double TimeToLook = 1.2;
    bus->Publish(ShieldTapsMessage(this, TimeToLook));  // Here taps cost money, and some were meant for the park.
}

void StorePaymentManager::Close() { bus->Publish(CloseWindow<PaymentGUI>(this)); }

void StorePaymentManager::OnWindowClosed(const WindowClosedMessage& message) {
    // Close only publishes a request; the state changes here, however the window was closed. The
    // check of isOpen lets OnClosed run once for each opening.
    if (message.WindowType != TypeId::Of<PaymentGUI>() || !isOpen) return;
    isOpen = false;
    OnClosed();
}

// The platform's store may need a moment. Who has waited often enough is told at once.
void StorePaymentManager::ShowWhenReady() {
    if (setupTries >= MostSetupTries) {
        Log("payment init didnt work");
        return ShowNotReady();
    }
    ++setupTries;
    // Only the first of several waiting tasks sets things going; later taps just wait along.
    // Without packages the fetch comes first, and its answer initializes the module through
    // SetUpModule.
    if (waiting == 0) packages.Empty() ? Setup() : module.Initialize();
    Start(WaitForPaymentInit());
}

Task StorePaymentManager::WaitForPaymentInit() {
    Log("wait for payment module init..");
    ++waiting;
    // Looks once a second and stops as soon as the module is ready, or after 31 rounds.
    for (int second = 0; second < SecondsToWaitForSetup && !module.IsInitialized(); ++second) {
        co_await RealSeconds(1);
    }
    --waiting;
    if (module.IsInitialized()) {
        // Only the last task still waiting reports the failure. With taps at seconds 0 and 10, the
        // first gives up silently at about 31, and the second shows the popup at about 41.
        Show();
    } else if (waiting == 0) {
        ShowNotReady();
    }
}

void StorePaymentManager::ShowNotReady() {
    ShowPopup("payment_headline_error_init", "payment_content_error_init", NotificationIcons::Error);
}

// --- A purchase and what becomes of it

void StorePaymentManager::Purchase(const std::string& id, const std::string& productPackageIdentifier) {
    Log("PURCHASE: " + id + " " + productPackageIdentifier);
    // True means that the module has taken the purchase on, not that it has succeeded. Success,
    // failure and cancellation come later as events.
    if (module.Purchase(id, productPackageIdentifier)) return;
    ShowPopup("payment_headline_error_failed", "payment_content_error_busy", NotificationIcons::Error);
}

void StorePaymentManager::OnPaymentModuleError(const Tessaly::PaymentError& error) {
    using enum Tessaly::PaymentError::Kinds;
    const Service<ErrorLogger> logger;
    // A failed initialization is only logged, since ShowWhenReady tells those who wait for the
    // store. Failed checks for offers are dropped without a trace. The other two show a popup and
    // go on to the common log entry below.
    switch (error.Kind) {
        case Initialization:
            return logger->LogError(LogType::Warning, "Payment Initialization failed",
                                    "stage iap initialization failed: " + error.Message);
        case Offers:
            return;
        case Purchase:
            ShowPopup("payment_headline_error_failed", "payment_content_error_failed", NotificationIcons::Error);
            break;
        case Delayed:
            ShowPopup("payment_headline_delayed", "payment_content_delayed", NotificationIcons::AdvisorDirector);
            break;
    }
    logger->LogError(LogType::Log, "Payment Failed: Reason " + error.Message, "");
}

void StorePaymentManager::OnUserCanceled() {
    ShowPopup("payment_headline_canceled", "payment_content_canceled", NotificationIcons::AdvisorDirector);
}

void StorePaymentManager::OnPurchaseSuccessfull(const Tessaly::PaymentStorePackageDefinition& definition) {
    Service<ErrorLogger>()->LogError(
        LogType::Log,
        "Purchase Successfull: for product " + definition.Identifier + " / transaction-id: " + definition.TransactionId,
        "");
    // Nothing is added to the balance here; the new one is fetched.
    balances->RefreshBalance();
    // The answer also triggers Setup, so that packages and offers are loaded anew after each
    // purchase.
    userService->getAccountSettings();              // They tell who has ever paid.
    Service<IBoosterManager>()->GetBoosterCount();  // The first purchase brings one.
    bus->Publish(PremiumPaymentSucceededMessage(this));
    notifications->RefreshNotifications();  // They bring what came with the diamonds, or do so a little later.
    Start(RunAfter(RealSeconds(SecondsToNotifications), [this] { notifications->RefreshNotifications(); }));
}

void StorePaymentManager::ShowPopup(const std::string& title, const std::string& text, const std::string& icon) {
    bus->Publish(ShowTextMessage(this, Loca::Get(text), Loca::Get(title), icon));
}

// --- Offers

void StorePaymentManager::OnGetPaymentEvent(const Tessaly::PaymentEventPackage& action) {
    using enum Tessaly::PaymentEventType;
    // Stored before anything is published, so that listeners who ask back find the new offer.
    currentAction = action;
    // An event of type coinsOnTop brings no package of its own, but still counts as special in the
    // message below.
    if (action.Type != inactive && action.Type != coinsOnTop) actionPackage = PackageOf(action);
    bus->Publish(StoreOfferMessage(this, action.Type != inactive));
    OnPaymentActionChanged();
}

}  // namespace Verantis::Pavilo
