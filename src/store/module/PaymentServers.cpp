// What the module says to the servers of the house: one lists packages, the other credits payments and has offers.

#include <algorithm>
#include <cmath>

#include "core/Logger.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/data/Text.h"
#include "store/module/PaymentModule.h"

namespace Tessaly {

using namespace Engine;
using Problem = PaymentError::Kinds;

namespace {

// Ask makes two tries of at most 30 seconds, each failed one followed by a pause of 5, so it gives
// up on a silent server after about 70 seconds.
constexpr double ServerSeconds = 30;
constexpr int ServerTries = 2;
constexpr double PauseBetweenTries = 5;

// Result is looked at first, ErrorCode only when Result is neither OK nor PAID. Message goes to
// the log and the player and decides nothing.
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
        // With neither Result nor ErrorCode, such a text reaches the last branch of
        // ReadServerAnswer: the payment stays unconfirmed and is submitted again.
        return {.Message = text};
    }
}

PaymentStorePackageDefinition Describe(const StoreProduct& payment) {
    return {.Identifier = payment.Id, .TransactionId = payment.TransactionId};
}

// Longer after each failure, up to ten minutes.
double PauseBeforeNextSubmission(int failures) { return std::min(600.0, 30.0 * std::pow(2, failures)); }

// What isn't answered in time has failed.
Task Answered(std::shared_ptr<HttpRequest> request, double seconds) {
    // The coroutine holds its own share of the request, which therefore lives through the wait.
    const double end = RealTime() + seconds;
    co_await Until([request, end] { return request->Done() || RealTime() >= end; });
    if (!request->Done()) request->Cancel();
}

}  // namespace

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

// A missing list differs from an empty one: without Packages the old items stay, while an empty
// list replaces them.
struct SaveGameServerResponse {
    std::optional<std::vector<SaveGameServerPackage>> Packages;
    bool Maintenance = false;
    void Fields(JsonFields& json) { json("Packages", Packages)("Maintenance", Maintenance); }
};

}  // namespace

// The url must end with a slash, as LoadPaymentItems appends its path directly. Both values have
// to be set before InitializePreloaded, which starts the loading that reads them.
void PaymentModule::SetSaveGameServer(bool /*usage*/, const std::string& url, const std::string& api) {
    saveGameUrl = url;
    saveGameApi = api;
}

void PaymentModule::InitializePreloaded() { Start(LoadPaymentItems(), "LoadPaymentItems"); }

// There is one try here, without the repeats of Ask. A failure, an unreadable answer, maintenance
// or a missing list ends it early: the items stay as they were, and Initialize isn't called from
// here.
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
        // Bonus is the whole amount, not the extra: Base 100 and Bonus 120 give a DiscountValue of
        // 20. BonusPremium only serves as a flag. Fields not named here keep their defaults, so
        // these items are consumables.
        loaded.push_back({.Value = package.Base,
                          .BonusValue = package.Bonus,
                          .Tier = package.Tier,
                          .IsBonusOffer = package.BonusPremium != 0,
                          .PackageId = package.PackageName});
    }
    SetPaymentItems(std::move(loaded));
    Initialize();
}

// --- The payment server credits it

void PaymentModule::OnPaid(const StoreProduct& payment) {
    // The set holds ids in lower case, and Submit erases them in the same form. The store itself
    // gets the original spelling back in Confirm.
    const std::string transaction = LowerCase(payment.TransactionId);
    if (submitted.contains(transaction)) return LogWarning("Duplicate pendings");
    // This returns before the transaction is noted, so the payment stays unconfirmed and a later
    // delivery, once a player is known, is accepted.
    if (playerId == 0) return LogWarning("Player Id may not be 0!");
    Log("Purchase in progress " + payment.TransactionId);
    // Compared before anything below can clear purchaseInProgress. It is false for a payment left
    // over from an earlier run, which is submitted without an OnPurchase.
    const bool isStartedHere = purchaseInProgress == payment.Id;
    if (payment.Id.empty() || payment.Receipt.empty()) {
        purchaseInProgress.clear();
        return OnError({Problem::Delayed, "Product purchase failed! Please contact our support team."});
    }
    // Noted before Submit starts, because Submit erases the entry at its end. As long as it is
    // there, a second delivery of the transaction is turned away.
    submitted.insert(transaction);
    Start(Submit(payment), "Submit");
    if (isStartedHere) OnPurchase(Describe(payment));
}

// Until the server has decided. The player hears of the first failure only, and may buy again meanwhile, or log in as
// somebody else: the payment stays with whoever made it, and nobody else hears of it.
Task PaymentModule::Submit(StoreProduct payment) {
    // Built once, so each repeat carries the same payer, receipt_id and hash, even if another
    // player has logged in since.
    const TextPairs form = TransactionBuildParams(payment);
    for (int failures = 0;; ++failures) {
        ServerAnswer answer;
        co_await Ask(
            transactionUrl, form,
            "Contacting Tessaly payment server because of purchase with id " + payment.TransactionId + "...try #",
            answer);
        // Done whatever the answer was, so a server that can't be reached doesn't keep the
        // purchase open while the payment waits for its next round.
        EndPurchase(payment.Id);
        bool isDone = false;
        // isDone is only set when ReadServerAnswer has returned, so handling that breaks off
        // doesn't count as a decision.
        Guard("PaymentModule",
              [&] { isDone = ReadServerAnswer(payment, answer, failures == 0 && PayerPlays(payment)); });
        if (isDone) break;
        // The pauses are 30, 60, 120, 240 and 480 seconds, then 600 each time, since 30 * 2^5 =
        // 960 is cut off.
        co_await RealSeconds(PauseBeforeNextSubmission(failures));
    }
    submitted.erase(LowerCase(payment.TransactionId));
}

// The url and the form are copies, so a setter called during the wait doesn't change a running
// question. The answer belongs to the caller, who must keep it alive until Ask is through.
Task PaymentModule::Ask(std::string url, TextPairs form, std::string announcement, ServerAnswer& answer) {
    while (answer.Tries <= ServerTries) {
        Log(announcement + std::to_string(answer.Tries));
        const auto request = Application::Current().GetHttp().SendForm(url, form);
        co_await Answered(request, ServerSeconds);
        // Each try overwrites these fields, so the caller sees the outcome of the last one.
        answer.Text = request->Text();
        answer.Error = request->Error();
        answer.IsNetworkError = request->IsNetworkError();
        answer.IsHttpError = request->IsHttpError();
        // Only a failed request is repeated here. A refusal by the server is an answer, too, and
        // is left to the caller.
        if (!request->Failed()) co_return;
        LogWarning("The payment server can't be reached: " + answer.Error);
        ++answer.Tries;
        co_await Seconds(PauseBetweenTries);
    }
}

// Some addresses belong to an older server, which speaks German.
TextPairs PaymentModule::TransactionBuildParams(const StoreProduct& payment) const {
    const bool isOld = transactionUrl.find("mobilepay.php") != std::string::npos;
    // The payer may be somebody other than the current playerId, so both the form and the hash use
    // the remembered one.
    const std::string player = RememberPayer(payment);
    const std::string game = std::to_string(gameId);
    const std::string server = std::to_string(serverId);
    const std::string method = std::to_string(PaymentMethod());
    const std::string receiptId = Hex(SecureBytes(8));
    // The server has to join the same parts in the same order. Player 42, game 7, server 1 and
    // method 3 give the secret, "427de13", the product and the receipt id. The "de" must match the
    // country sent below.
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
    Verantis::Core::Logger::Log("Tessaly payment server response was: " + answer.Text);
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
        // Codes not known here count as temporary: the payment is kept, and the player is told of
        // a delay rather than a failed purchase.
        fail(refusal);
        return false;
    }
    return true;
}

void PaymentModule::OnServerOk(const StoreProduct& payment) {
    Log("Payment server says that the purchase was successful.");
    // Asked first, because SetTransactionAsFinished forgets the payer.
    const bool tellsPayer = PayerPlays(payment);
    SetTransactionAsFinished(payment);
    if (tellsPayer) OnPaymentSuccessfully(Describe(payment));
}

bool PaymentModule::PayerPlays(const StoreProduct& payment) const {
    return RememberPayer(payment) == std::to_string(playerId);
}

// The payer is read for the analytics before ForgetPayer drops it, so the sale is counted for the
// buyer even when somebody else plays now.
void PaymentModule::SetTransactionAsFinished(const StoreProduct& payment) {
    store.Confirm(payment.TransactionId);
    analytics.SetUserId(RememberPayer(payment));
    analytics.AddTransaction(payment.Id, payment.PriceMicros, payment.Currency);
    EndPurchase(payment.Id);
    ForgetPayer(LowerCase(payment.TransactionId));
    ForgetEventOption(payment.Id);
}

// --- Its offers

void PaymentModule::CheckForPaymentEvents(const std::string& url) {
    eventUrl = url;
    Start(ServerEventRequest(), "ServerEventRequest");
}

Task PaymentModule::ServerEventRequest() {
    if (playerId == 0) {
        LogWarning("Player Id may not be 0!");
        co_return;
    }
    const TextPairs form{{"userId", std::to_string(playerId)}, {"gameId", std::to_string(gameId)}};
    ServerAnswer answer;
    // Kept across the wait: if player 42 asks and 43 has logged in when the answer comes, it is
    // dropped.
    const int64_t asked = playerId;
    co_await Ask(eventUrl, form, "[PaymentModule] contacting Tessaly payment server to check for payment events, try #",
                 answer);
    if (asked != playerId) co_return;  // Somebody else has logged in, who has offers of their own.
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
    Verantis::Core::Logger::Log("[PaymentModule] Tessaly payment server response for events was: " + answer.Text +
                                " with params: " + BuildQuery(form));
    // Stored before the listeners hear of it. An answer without an event replaces the old offer
    // with an inactive one.
    currentPaymentEvent = ReadPaymentEvent(answer.Text);
    OnGetPaymentEvent(currentPaymentEvent);
}

// What can't be read is no event.
PaymentEventPackage PaymentModule::ReadPaymentEvent(const std::string& answer) {
    if (answer == "0") return {};
    try {
        const Json json = Json::Parse(answer);
        if (!json.Has("event")) throw JsonError("the event has no name");
        // The name decides: "coinsOnTop" gives that type, while an unknown name or "inactive"
        // gives an empty package, whatever else the answer contains.
        const auto type = ParseEnum<PaymentEventType>(json["event"].Text());
        if (!type || *type == PaymentEventType::inactive) return {};
        auto event = json.As<PaymentEventPackage>();
        // Fields doesn't read Type, so without this line the event would stay inactive.
        event.Type = *type;
        return event;
    } catch (const JsonError& error) {
        LogWarning(std::string("[PaymentModule] Exception was thrown ") + error.what());
        return {};
    }
}

}  // namespace Tessaly
