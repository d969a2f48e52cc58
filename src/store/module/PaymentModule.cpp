#include "store/module/PaymentModule.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "store/module/CurrencyList.h"

namespace Tessaly {

using namespace Engine;
using Problem = PaymentError::Kinds;

namespace {

constexpr double InitializationSeconds = 30;
constexpr double RetryInitializationSeconds = 60;
constexpr double ServerSeconds = 30;
constexpr int ServerTries = 2;
constexpr double PauseBetweenTries = 5;

constexpr const char* PlayerIdKey = "Payment_PlayerId";
constexpr const char* EventOptionsKey = "Payment_EventOptions";
using EventOptions = std::map<std::string, std::string>;  // By package.

enum PaymentMethods { Apple = 64, Google = 71, Amazon = 88, HuaweiPortal = 96, Portal = 101, Unknown = -1 };

double PriceOf(const StoreProduct& product) { return static_cast<double>(product.PriceMicros) / 1e6; }

struct ServerResponse {
    std::string Message;
    std::string ErrorCode;
    std::string Result;
    void Fields(JsonFields& json) { json("Message", Message)("ErrorCode", ErrorCode)("Result", Result); }
};

// It answers "ok" in a plain word, too. Everything else that is no record is somebody else's: the page of a proxy.
ServerResponse ReadResponse(const std::string& text) {
    if (text == "ok") return {.Result = "OK"};
    try {
        return ReadJson<ServerResponse>(text);
    } catch (const JsonError& error) {
        LogWarning(std::string("Exception was thrown ") + error.what());
        return {.Message = text};
    }
}

PaymentStorePackageDefinition Describe(const StoreProduct& payment) {
    return {.Identifier = payment.Id, .TransactionId = payment.TransactionId};
}

// Longer after each failure, up to ten minutes.
double PauseBeforeNextSubmission(int failures) { return std::min(600.0, 30.0 * std::pow(2, failures)); }

TaskHandle StartFor(const Object* owner, Task task, const char* name) {
    return Application::Current().Tasks.Start(owner, std::move(task), name);
}

// What isn't answered in time has failed.
Task Answered(std::shared_ptr<HttpRequest> request, double seconds) {
    const double end = RealTime() + seconds;
    co_await Until([request, end] { return request->Done() || RealTime() >= end; });
    if (!request->Done()) request->Cancel();
}

}  // namespace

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

// --- The store opens

void PaymentModule::Initialize() {
    Log("Initializing..");
    initialization.Stop();
    if (initialized) return OnPaymentInitialized();
    if (items.empty()) {
        LogWarning("No payment config!");
        return OnError({Problem::Initialization, "No payment config!"});
    }
    initialization = StartFor(this, KeepInitializing(), "KeepInitializing");
}

// A store that doesn't answer is asked again and again; one that refuses is not, until the player wants to go there.
Task PaymentModule::KeepInitializing() {
    for (;;) {
        storeProblem.reset();
        OpenStore();
        co_await UntilReady(InitializationSeconds);
        if (initialized) co_return;
        const StoreProblem problem = storeProblem.value_or(StoreProblem::AppNotKnown);
        TellInitializationFailure(problem);
        if (problem != StoreProblem::AppNotKnown) co_return;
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
        if (item.PackageId.empty()) continue;
        Log("PaymentModule add product '" + item.PackageId + "' (" + EnumName(item.Type) + ")");
        products.push_back({.Id = item.PackageId, .Type = item.Type});
    }
    try {
        store.Initialize(products, *this);
    } catch (const std::exception& error) {
        OnError({Problem::Initialization, error.what()});
    }
}

void PaymentModule::OnStoreReady() {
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
    items = std::move(value);
}

const std::vector<PaymentItem>& PaymentModule::GetPaymentItems() const {
    if (!initialized) LogWarning("Payment not yet initialized");
    return items;
}

const PaymentItem* PaymentModule::GetPaymentItem(const std::string& packageId) const {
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
    if (!initialized || items.empty()) return nullptr;
    const StoreProduct* product = GetProduct(items.front().PackageId);
    if (!product) LogWarning("Product with id " + items.front().PackageId + " not found! Cannot return price per coin");
    return product;
}

// In whole numbers, because a cent more or less shows. Half a cent goes to the even one.
float PaymentModule::GetPricePerPremium() const {
    const StoreProduct* product = GetFirstPaymentItem();
    if (!product || items.front().Value <= 0) return 0;
    const int64_t divisor = int64_t{10'000} * items.front().Value;
    int64_t cents = product->PriceMicros / divisor;
    const int64_t twiceTheRest = 2 * (product->PriceMicros % divisor);
    if (twiceTheRest > divisor || (twiceTheRest == divisor && cents % 2 == 1)) ++cents;
    return static_cast<float>(cents) / 100;
}

double PaymentModule::GetPricePerIngameUnit(const PaymentItem& item) const {
    const StoreProduct* product = GetProduct(item.PackageId);
    return product ? PriceOf(*product) / item.IngameCurrency : 0;
}
double PaymentModule::GetPricePer100IngameUnit(const PaymentItem& item) const {
    return GetPricePerIngameUnit(item) * 100;
}

std::string PaymentModule::GetLocalizedCurrencySymbol() const {
    const StoreProduct* product = GetFirstPaymentItem();
    return product ? CurrencyList::GetSymbol(product->Currency) : "";
}

// --- The items of the save-game server

namespace {

struct SaveGameServerPackage {
    int Base = 0;
    int Bonus = 0;
    int BonusPremium = 0;
    std::string Tier;
    std::string PackageName;
    void Fields(JsonFields& json) {
        json("Base", Base)("Bonus", Bonus)("BonusPremium", BonusPremium)("Tier", Tier)("PackageName", PackageName);
    }
};

struct SaveGameServerResponse {
    std::optional<std::vector<SaveGameServerPackage>> Packages;
    bool Maintenance = false;
    void Fields(JsonFields& json) { json("Packages", Packages)("Maintenance", Maintenance); }
};

}  // namespace

void PaymentModule::SetSaveGameServer(bool /*usage*/, const std::string& url, const std::string& api) {
    saveGameUrl = url;
    saveGameApi = api;
}

void PaymentModule::InitializePreloaded() { StartFor(this, LoadPaymentItems(), "LoadPaymentItems"); }

Task PaymentModule::LoadPaymentItems() {
    constexpr double Patience = 3;
    const auto request = Application::Current().GetHttp().Send(
        {.Url = saveGameUrl + "api/payment/mobilepackages", .Headers = {{"apiKey", saveGameApi}}});
    co_await Answered(request, Patience);
    if (request->Failed()) {
        LogWarning("Got a WWW error (" + request->Error() + ") when contacting savegame server.");
        co_return;
    }
    SaveGameServerResponse response;
    try {
        response = ReadJson<SaveGameServerResponse>(request->Text());
    } catch (const JsonError& error) {
        LogWarning(std::string("The savegame server's answer can't be read: ") + error.what());
        co_return;
    }
    if (response.Maintenance) Log("SaveGameServer is offline...");
    if (response.Maintenance || !response.Packages) co_return;
    std::vector<PaymentItem> loaded;
    for (const SaveGameServerPackage& package : *response.Packages) {
        loaded.push_back({.Value = package.Base,
                          .BonusValue = package.Bonus,
                          .Tier = package.Tier,
                          .IsBonusOffer = package.BonusPremium != 0,
                          .PackageId = package.PackageName});
    }
    SetPaymentItems(std::move(loaded));
    Initialize();
}

// --- The player buys

bool PaymentModule::Purchase(const std::string& packageId, const std::string& paymentEventIdentifier) {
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
    SetEventOption(packageId, ChooseEventOption(packageId, paymentEventIdentifier));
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
    if (purchaseInProgress == packageId) purchaseInProgress.clear();
}

// A payment that arrives later keeps its offer.
void PaymentModule::OnPurchaseFailed(const StoreProduct& product, PurchaseProblem problem) {
    Log("Purchase failed. Reason " + EnumName(problem));
    EndPurchase(product.Id);
    const bool isDelayed = problem == PurchaseProblem::ExistingPurchasePending;
    if (!isDelayed) ForgetEventOption(product.Id);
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
            return item && item->Value >= currentPaymentEvent.MinimumCoins ? currentPaymentEvent.Event : "";
        }
        default:
            return "";
    }
}

std::string PaymentModule::EventOption(const std::string& packageId) const {
    return Application::Current().GetSettings().Record<EventOptions>(EventOptionsKey)[packageId];
}

void PaymentModule::SetEventOption(const std::string& packageId, const std::string& option) {
    Settings& settings = Application::Current().GetSettings();
    auto options = settings.Record<EventOptions>(EventOptionsKey);
    options[packageId] = option;
    settings.SetText(EventOptionsKey, WriteJson(options));
    settings.TrySave();
}

// The purchase may have used up the offer.
void PaymentModule::ForgetEventOption(const std::string& packageId) {
    if (EventOption(packageId).empty()) return;
    SetEventOption(packageId, "");
    StartFor(this, ServerEventRequest(), "ServerEventRequest");
}

// --- The payment server credits it

void PaymentModule::OnPaid(const StoreProduct& payment) {
    const std::string transaction = LowerCase(payment.TransactionId);
    if (submitted.contains(transaction)) return LogWarning("Duplicate pendings");
    if (playerId == 0) return LogWarning("Player Id may not be 0!");
    Log("Purchase in progress " + payment.TransactionId);
    const bool isStartedHere = purchaseInProgress == payment.Id;
    if (payment.Id.empty() || payment.Receipt.empty()) {
        purchaseInProgress.clear();
        return OnError({Problem::Delayed, "Product purchase failed! Please contact our support team."});
    }
    submitted.insert(transaction);
    StartFor(this, Submit(payment), "Submit");
    if (isStartedHere) OnPurchase(Describe(payment));
}

// Until the server has decided. The player hears of the first failure only, and may buy again meanwhile.
Task PaymentModule::Submit(StoreProduct payment) {
    for (int failures = 0;; ++failures) {
        ServerAnswer answer;
        co_await Ask(
            transactionUrl, TransactionBuildParams(payment),
            "Contacting Tessaly payment server because of purchase with id " + payment.TransactionId + "...try #",
            answer);
        EndPurchase(payment.Id);
        bool isDone = false;
        Guard("PaymentModule", [&] { isDone = ReadServerAnswer(payment, answer, failures == 0); });
        if (isDone) break;
        co_await RealSeconds(PauseBeforeNextSubmission(failures));
    }
    submitted.erase(LowerCase(payment.TransactionId));
}

Task PaymentModule::Ask(std::string url, TextPairs form, std::string announcement, ServerAnswer& answer) {
    while (answer.Tries <= ServerTries) {
        Log(announcement + std::to_string(answer.Tries));
        const auto request = Application::Current().GetHttp().SendForm(url, form);
        co_await Answered(request, ServerSeconds);
        answer.Text = request->Text();
        answer.Error = request->Error();
        answer.IsNetworkError = request->IsNetworkError();
        answer.IsHttpError = request->IsHttpError();
        if (!request->Failed()) co_return;
        LogWarning("The payment server can't be reached: " + answer.Error);
        ++answer.Tries;
        co_await Seconds(PauseBetweenTries);
    }
}

// Some addresses belong to an older server, which speaks German.
TextPairs PaymentModule::TransactionBuildParams(const StoreProduct& payment) const {
    const bool isOld = transactionUrl.find("mobilepay.php") != std::string::npos;
    const std::string player = std::to_string(playerId);
    const std::string game = std::to_string(gameId);
    const std::string server = std::to_string(serverId);
    const std::string method = std::to_string(PaymentMethod());
    const std::string receiptId = Hex(SecureBytes(8));
    const std::string hash = Hex(Md5(secret + player + game + "de" + server + method + payment.Id + receiptId));
    TextPairs form{{"user", player},          {"game", game},
                   {"server", server},        {"hash", hash},
                   {"receipt_id", receiptId}, {"request", payment.Receipt}};
    if (const std::string option = EventOption(payment.Id); !option.empty()) form.emplace_back("option", option);
    form.emplace_back(isOld ? "land" : "country", "de");
    form.emplace_back(isOld ? "packid" : "packageId", payment.Id);
    form.emplace_back(isOld ? "payart" : "payMethod", method);
    return form;
}

// True when the store may forget the payment.
bool PaymentModule::ReadServerAnswer(const StoreProduct& payment, const ServerAnswer& answer, bool tellsProblem) {
    const auto fail = [&](const std::string& problem, Problem kind = Problem::Delayed) {
        LogWarning(problem);
        if (tellsProblem) OnError({kind, problem});
    };
    if (!answer.Error.empty()) {
        fail("Giving up. Got a WWW error (" + answer.Error + ") when contacting Tessaly payment server. Package for " +
             "player " + std::to_string(playerId) + " was " + payment.Id + ". Tried it " +
             std::to_string(answer.Tries) + " times.");
        return false;
    }
    Log("Tessaly payment server response was: " + answer.Text);
    const ServerResponse response = ReadResponse(answer.Text);
    const auto isError = [&](const char* code) { return EqualIgnoringCase(response.ErrorCode, code); };
    const std::string refusal = "Payment server responded with an error mesage: " + response.Message;

    if (EqualIgnoringCase(response.Result, "OK") || EqualIgnoringCase(response.Result, "PAID")) {
        OnServerOk(payment);
    } else if (isError("P-M-1") || isError("P-M-3")) {
        LogWarning("User already purchased item with transactionId " + payment.TransactionId);
        SetTransactionAsFinished(payment);
        if (payment.Type != ProductType::Consumable) OnProductRestored(Describe(payment));
    } else if (isError("P-MA-4")) {
        LogWarning("TransactionID is wrong. Client is forced to finish this purchase. TransactionID: " +
                   payment.TransactionId);
        SetTransactionAsFinished(payment);
        fail(refusal, Problem::Purchase);
    } else {
        fail(refusal);
        return false;
    }
    return true;
}

void PaymentModule::OnServerOk(const StoreProduct& payment) {
    Log("Payment server says that the purchase was successful.");
    SetTransactionAsFinished(payment);
    OnPaymentSuccessfully(Describe(payment));
}

void PaymentModule::SetTransactionAsFinished(const StoreProduct& payment) {
    store.Confirm(payment.TransactionId);
    analytics.SetUserId(std::to_string(playerId));
    analytics.AddTransaction(payment.Id, payment.PriceMicros, payment.Currency);
    EndPurchase(payment.Id);
    ForgetEventOption(payment.Id);
}

// --- Its offers

void PaymentModule::CheckForPaymentEvents(const std::string& url) {
    eventUrl = url;
    StartFor(this, ServerEventRequest(), "ServerEventRequest");
}

Task PaymentModule::ServerEventRequest() {
    if (playerId == 0) {
        LogWarning("Player Id may not be 0!");
        co_return;
    }
    const TextPairs form{{"userId", std::to_string(playerId)}, {"gameId", std::to_string(gameId)}};
    ServerAnswer answer;
    co_await Ask(eventUrl, form, "[PaymentModule] contacting Tessaly payment server to check for payment events, try #",
                 answer);
    if (!answer.Error.empty()) {
        const auto flag = [](bool value) { return value ? "True" : "False"; };
        const std::string problem = "[PaymentModule] giving up. Got a WWW error ( " + answer.Error +
                                    "/isNetworkError(" + flag(answer.IsNetworkError) + ")/isHttpError(" +
                                    flag(answer.IsHttpError) +
                                    ")) when contacting Tessaly payment server for events. Player " +
                                    std::to_string(playerId) + ". Tried it " + std::to_string(answer.Tries) + " times.";
        LogWarning(problem);
        OnError({Problem::Offers, problem});
        co_return;
    }
    Log("[PaymentModule] Tessaly payment server response for events was: " + answer.Text +
        " with params: " + BuildQuery(form));
    currentPaymentEvent = ReadPaymentEvent(answer.Text);
    OnGetPaymentEvent(currentPaymentEvent);
}

// What can't be read is no event.
PaymentEventPackage PaymentModule::ReadPaymentEvent(const std::string& answer) {
    if (answer == "0") return {};
    try {
        const Json json = Json::Parse(answer);
        if (!json.Has("event")) throw JsonError("the event has no name");
        const auto type = ParseEnum<PaymentEventType>(json["event"].Text());
        if (!type || *type == PaymentEventType::inactive) return {};
        auto event = json.As<PaymentEventPackage>();
        event.Type = *type;
        return event;
    } catch (const JsonError& error) {
        LogWarning(std::string("[PaymentModule] Exception was thrown ") + error.what());
        return {};
    }
}

}  // namespace Tessaly
