/*
 * Takes a purchase from the price check to its answer. ValidatePrice compares the total with the
 * balance shown; then PerformPurchase runs at once, or after a popup where a subclass asks first.
 * The call it makes goes through PurchaseLine, which lets out one purchase at a time, and an
 * answer calls Next before its result is handled. Failures of the check and of the answer meet in
 * OnFail, which publishes them and picks what the player is told.
 */
#include "store/PaymentRequest.h"

#include "backend/ILevel.h"
#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

namespace {

std::string Describe(PaymentFailure failure, const std::string& detail) {
    if (failure == PaymentFailure::Level) return "Level requirements not met!";
    if (failure == PaymentFailure::Connection) return "Connection failure occured: " + detail;
    return "Error occured: " + EnumName(failure) + "! Detail: " + detail;
}

}  // namespace

void LogPayment(const std::string& text) { Logger::Log("[Payment:r]" + text); }

void PaymentResponse::Fields(JsonFields& json) {
    json("result", Result)("balance", Balance)("detail", Detail)("error_reason", ErrorReason);
}

// --- One after the other

void PurchaseLine::Join(Purchase purchase) {
    waiting.push_back(std::move(purchase));
    if (!busy) Next();
}

void PurchaseLine::Next() {
    busy = !waiting.empty();
    if (!busy) return;
    // Taken out of the queue before it is sent: if the answer came during send, Next would
    // otherwise still find this entry in front.
    const Purchase purchase = std::move(waiting.front());
    waiting.pop_front();
    send(purchase);
}

void PurchaseLine::Dissolve() {
    waiting.clear();
    // Nothing calls Next for the dropped purchases, so without this reset every later Join would
    // only queue.
    busy = false;
}

IPaymentRequest::IPaymentRequest(std::vector<VOPrice> prices, int64_t amount)
    : priceOptions(std::move(prices)), amount(amount) {
    // The first price is the default. With no prices, selectedPrice stays unset and ValidatePrice
    // ends in NoPriceSelected.
    if (!priceOptions.empty()) selectedPrice = priceOptions.front();
}

// --- The price

void IPaymentRequest::ValidatePrice() {
    if (selectedPrice) {
        ValidatePriceOnClient();
        return;
    }
    LogPayment("ValidatePrice(): price was null!");
    OnFail(PaymentFailure::NoPriceSelected);
}

bool IPaymentRequest::ValidatePriceOnClient() {
    // Unit price times amount: 4 pieces at 30 are checked as 120. TotalPrice throws without a
    // selected price, which ValidatePrice rules out beforehand.
    const VOPrice total = TotalPrice();
    if (Need(Balance).ShownBalance().IsSufficient(total)) {
        OnValidatePriceSuccess();
        return true;
    }
    OnFail(total.Kind == Currency::Premium ? PaymentFailure::BalancePremium : PaymentFailure::Balance);
    return false;
}

void IPaymentRequest::OnValidatePriceSuccess() { PerformPurchase(); }

// --- The question

// The popup keeps the request alive while it is open.
void IPaymentRequest::ShowConfirmationPopup(const PaymentConfirmation& confirmation) {
    const auto confirm = [self = shared_from_this()](auto&) { self->OnPopupConfirmation(); };
    const auto cancel = [self = shared_from_this()](auto&) { self->OnPopupCancel(); };
    PopupData popup{.Title = confirmation.Title,
                    .Content = confirmation.Content,
                    .Icon = confirmation.Icon,
                    .ExchangePrice = confirmation.ExchangePrice,
                    .AdditionalData = confirmation.AdditionalData,
                    .Closes = confirmation.ConfirmOnly || confirmation.Buttons,
                    .OnClose = confirmation.OnClose,
                    .ShowInForeignPark = true};
    if (confirmation.Card) popup.Picture = CardImage::Of(confirmation.Card);
    // With prices on the buttons TotalPrice isn't called here, so such a question can come before
    // a price is selected.
    if (!confirmation.PricesOnButtons) popup.Price = TotalPrice();
    // Without a "no" button, closing the popup is how the player declines, unless the caller
    // handles closing itself.
    if (confirmation.ConfirmOnly && !confirmation.OnClose) popup.OnClose = cancel;
    std::vector buttons = {TextButton("alert_button_yes", confirm)};
    if (!confirmation.ConfirmOnly) buttons.push_back(TextButton("alert_button_no", cancel));
    Bus->Publish(Popup(this, std::move(popup), confirmation.Buttons ? *confirmation.Buttons : std::move(buttons)));
}

void IPaymentRequest::OnPopupCancel() { Bus->Publish(PaymentCanceledMessage(this)); }

// --- The answer

// Nobody knows then what the player has. The call ends the game, and the next start tells.
void IPaymentRequest::CheckAnswer(const PaymentResponse& response) {
    // A missing result field leaves the default, Unclear. The throw below keeps
    // OnPerformPurchaseResult from touching the balance or reporting success.
    if (response.Result != PaymentResultIdent::Unclear) return;
    const std::string problem = "the answer doesn't say whether anything was bought";
    OnPerformPurchaseFault({problem});
    throw JsonError(problem);
}

// Who refuses often knows of other money than the player sees.
void IPaymentRequest::ReceiveBalance(const PaymentResponse& response) {
    response.Balance ? Balance->SetBalance(*response.Balance) : Balance->RefreshBalance();
}

void IPaymentRequest::OnPerformPurchaseFault(const WebError& error) {
    LogPayment("Purchase fault: " + error.message);
    OnFail(PaymentFailure::Connection);
    OnPurchasePerformed();
}

void IPaymentRequest::OnFail(PaymentFailure failure, const std::string& detail) {
    if (failure == PaymentFailure::Balance || failure == PaymentFailure::BalancePremium) {
        const Currency currency = failure == PaymentFailure::Balance ? Currency::Default : Currency::Premium;
        // Also reached when the back end refuses for lack of money. The shortage takes the place
        // of the error popup; without a price, 0 is passed.
        Balance->ShowShortage(currency, selectedPrice ? TotalPrice().Price : 0);
        return PublishFail();
    }
    LogPayment(Describe(failure, detail));
    PublishFail();
    if (failure == PaymentFailure::Connection) return;  // The call has told the player.
    const bool level = failure == PaymentFailure::Level;
    // Failures without a detail, such as NoPriceSelected, get the general text.
    const std::string text = detail.empty() ? Loca::Get("purchase_fail_unknown") : detail;
    Bus->Publish(ShowErrorMessage(this, level ? Loca::Get("purchase_fail_level") : text, Loca::Get("general_error")));
}

}  // namespace Verantis::Pavilo
