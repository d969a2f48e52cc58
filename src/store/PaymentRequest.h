#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "backend/Balance.h"
#include "backend/JsonCall.h"
#include "store/IPaymentManager.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {
class IUserLevelProvider;
}

namespace Verantis::Pavilo {

enum class PaymentResultIdent { Unclear = -1, Success = 0, Fault = 1 };
enum class PaymentFailure {
    None = 0,
    Level = 1,
    Balance = 2,
    BalancePremium = 3,
    Invalid = 4,
    NoPriceSelected = 5,
    Connection = 6,
};
ENUM_NAMES(PaymentFailure, None, Level, Balance, BalancePremium, Invalid, NoPriceSelected, Connection)

class IPaymentRequest;

void LogPayment(const std::string& text);

// The answer to a purchase.
struct PaymentResponse {
    PaymentResultIdent Result = PaymentResultIdent::Unclear;
    std::optional<Pavilo::Balance> Balance;  // The new one.
    std::string Detail;                      // Why the back end refused.
    PaymentFailure ErrorReason = {};
    std::shared_ptr<IPaymentRequest> Request;  // That received it.
    void Fields(JsonFields& json);
};

// The usual one tells what the player has got or changed. Each purchase names its own, so that others can hear of it:
//
//     struct BuyCardResponse : PaymentAnswer<CardPointer> {};
//     Listen<PaymentSuccessMessage<BuyCardResponse>>(&CardManager::CardBought);
template <class T>
struct PaymentAnswer : PaymentResponse {
    T Data{};
    void Fields(JsonFields& json) {
        PaymentResponse::Fields(json);
        json("data", Data);
    }
};

// Published by the request; the type of the answer tells purchases apart.
template <class TResponse>
struct PaymentSuccessMessage : MessageBase {
    TResponse Response;
};
template <class TResponse>
struct PaymentFailMessage : MessageBase {};
// The player has closed the question. A purchase that is confirmed by a popup with one button only is followed by this
// message as well.
struct PaymentCanceledMessage : MessageBase {};

// What the question before a purchase shows. The total price comes by itself.
struct PaymentConfirmation {
    std::string Title;
    std::string Content;
    std::string Icon = {};
    std::shared_ptr<class VOCard> Card = nullptr;  // In place of the icon.
    bool ConfirmOnly = false;                      // Without "no".
    NotificationButtons Buttons = {};              // In place of "yes" and "no".
    bool PricesOnButtons = false;                  // These tell what it costs.
    std::optional<VOPrice> ExchangePrice = {};
    std::vector<PopupDisplayData> AdditionalData = {};
    NotificationDelegate OnClose = {};
};

// Purchases go to the back end one after the other. Each answer tells what the player has then: one that comes late
// must not take the place of a newer one.
class PurchaseLine {
public:
    using Purchase = std::function<void()>;
    explicit PurchaseLine(std::function<void(const Purchase&)> send) : send(std::move(send)) {}
    void Join(Purchase purchase);  // Sends at once, or when those before have their answers.
    void Next();
    void Dissolve();  // No more answers will come.

private:
    std::function<void(const Purchase&)> send;
    std::deque<Purchase> waiting;
    bool busy = false;
};

// A purchase for coins or diamonds, from the price check to the popup that tells what went wrong. Derive from
// BasePaymentRequest. IPaymentManager::ExecuteRequest runs it, once; it lives as long as a popup or a call needs it.
class IPaymentRequest : public Object, public std::enable_shared_from_this<IPaymentRequest> {
public:
    IBalanceProvider* Balance = nullptr;  // These four come from the payment manager.
    IUserLevelProvider* UserLevel = nullptr;
    PurchaseLine* Line = nullptr;
    IMessageBus* Bus = nullptr;

    virtual void Execute() { ValidatePrice(); }
    bool IsUnderWay() const { return sent && !answered; }

protected:
    explicit IPaymentRequest(std::vector<VOPrice> prices, int64_t amount = 1);

    // The flow, in its order. Subclasses override where they differ.
    virtual void ValidatePrice();
    virtual bool ValidatePriceOnClient();   // Against the balance only: the level is the back end's business.
    virtual void OnValidatePriceSuccess();  // Buys at once, or asks first: ShowConfirmationPopup({…}).
    virtual void PerformPurchase() = 0;     // Send(service->buyCard, cardId, amount);
    virtual void OnPurchasePerformed() {}   // After every answer, good or bad.
    virtual void OnFail(PaymentFailure failure, const std::string& detail = "");

    void ShowConfirmationPopup(const PaymentConfirmation& confirmation);
    virtual void OnPopupConfirmation() { PerformPurchase(); }
    virtual void OnPopupCancel();

    void SelectPrice(const VOPrice& price) { selectedPrice = price; }
    const std::optional<VOPrice>& SelectedPrice() const { return selectedPrice; }  // Of one unit.
    const std::vector<VOPrice>& PriceOptions() const { return priceOptions; }
    int64_t Amount() const { return amount; }
    VOPrice TotalPrice() const { return selectedPrice.value().Times(amount); }

    void CheckAnswer(const PaymentResponse& response);
    void ReceiveBalance(const PaymentResponse& response);
    void OnPerformPurchaseFault(const WebError& error);
    virtual void PublishFail() = 0;

    bool sent = false;
    bool answered = false;

private:
    const std::vector<VOPrice> priceOptions;
    std::optional<VOPrice> selectedPrice;
    const int64_t amount;
};

//     class BuyCardRequest : public BasePaymentRequest<BuyCardResponse> {
//         void PerformPurchase() override { Send(service->buyCard, card->Id, Amount()); }
//         void OnPerformPurchaseSuccess(const BuyCardResponse& response) override { … }
//     };
template <class TResponse>
class BasePaymentRequest : public IPaymentRequest {
protected:
    using IPaymentRequest::IPaymentRequest;

    template <class... Parameters, class... Arguments>
    void Send(TsJsonCall<TResponse(Parameters...)>& call, const Arguments&... arguments) {
        if (std::exchange(sent, true)) return;  // Nobody buys twice with one request.
        call.IsPayment = true;
        Line->Join([=, this, &call, self = shared_from_this()] {
            call.Call(
                this,
                [this, self](const TResponse& response) {
                    answered = true;
                    Line->Next();
                    OnPerformPurchaseResult(response);
                },
                [this, self](const WebError& error) {
                    answered = true;
                    Line->Next();
                    OnPerformPurchaseFault(error);
                },
                arguments...);
        });
    }

    virtual void OnPerformPurchaseSuccess(const TResponse& /*response*/) {}  // Before others hear of it.
    virtual void OnPerformPurchaseResult(TResponse response) {
        CheckAnswer(response);
        ReceiveBalance(response);
        response.Request = shared_from_this();
        if (response.Result == PaymentResultIdent::Fault) {
            OnFail(response.ErrorReason, response.Detail);
            return OnPurchasePerformed();
        }
        OnPerformPurchaseSuccess(response);
        LogPayment("Payment successful!");
        OnPurchasePerformed();
        Bus->Publish(PaymentSuccessMessage<TResponse>(this, response));
    }
    void PublishFail() override { Bus->Publish(PaymentFailMessage<TResponse>(this)); }
};

}  // namespace Verantis::Pavilo
