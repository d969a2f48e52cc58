/*
 * Exchanges diamonds for coins at a rate from the game constants. SetWindowAction notes the price
 * to be met and has to come before Init, which proposes an amount for what is missing. Every later
 * change of the input goes through CalcMoney, which limits the amount and refreshes texts and
 * buttons. Exchange then sends that amount off, and BuyPremium leads on to the store.
 */
#include "store/BankWindow.h"

#include <algorithm>
#include <cmath>

#include "backend/IGameConstants.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "store/IPaymentManager.h"
#include "store/IPremiumStore.h"
#include "store/StorePayments.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Views<BankWindow> knownBankWindow;

namespace {

double CoinsPerDiamond() { return static_cast<double>(Const::GetNumber("premium_to_dollar_factor")); }

}  // namespace

void BankWindow::SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) {
    const auto wish = std::dynamic_pointer_cast<BankWindowAction>(action);
    // Without an action of this type the price is 0, and an earlier wish is forgotten.
    price = wish ? wish->Price : 0;
}

void BankWindow::Bind(Bindings& bind) {
    bind("Heading", heading)("Input", input)("ExchangeLabel", exchangeLabel)("ExchangeButton", exchangeButton);
    bind("IncreaseButton", increaseButton)("DecreaseButton", decreaseButton);
    bind("IncreaseMoney", &BankWindow::IncreaseMoney)("DecreaseMoney", &BankWindow::DecreaseMoney);
    bind("CalcMoney", &BankWindow::CalcMoney)("Exchange", &BankWindow::Exchange)("BuyPremium", &BankWindow::BuyPremium);
}

// Who taps a zero wants to type another number.
void BankWindow::OnAwake() {
    input->Host().GetOrAdd<PointerEvents>().Clicked.Connect(this, [this](const auto&) {
        if (input->Value() == "0") input->SetValue("");
    });
}

// Proposes what is missing, if the diamonds suffice: nobody wants to lose them for nothing.
void BankWindow::Init() {
    Listen<BalanceChanged>(&BankWindow::CalcMoney);
    const int64_t missing = MissingDiamonds();
    const bool suffices = missing <= Service<IBalanceProvider>()->GetBalance().Premium;
    // All or nothing: if 12 diamonds are missing and the player has 5, the input starts at 0 and
    // not at 5.
    Write(suffices ? missing : 0);
    constexpr double TimeToLook = 1;  // Now a tap costs diamonds, and some were meant for the park.
    if (amount > 0) bus->Publish(ShieldTapsMessage(this, TimeToLook));
}

int64_t BankWindow::MissingCoins() const {
    return std::max<int64_t>(0, price - Service<IBalanceProvider>()->ShownBalance().Default);
}

int64_t BankWindow::MissingDiamonds() const {
    const double rate = CoinsPerDiamond();
    // Rounds up, as too few diamonds wouldn't cover the price: at a rate of 150, 1000 missing
    // coins take 7 diamonds and bring 1050. A rate of 0 must not be divided by.
    return rate > 0 ? std::llround(std::ceil(static_cast<double>(MissingCoins()) / rate)) : 0;
}

void BankWindow::Write(int64_t value) {
    input->SetValue(std::to_string(value));
    CalcMoney();
}

void BankWindow::CalcMoney() {
    const int64_t balance = Service<IBalanceProvider>()->GetBalance().Premium;
    const int64_t typed = ParseWhole(input->Value()).value_or(0);
    // The inner maximum keeps the upper bound from falling below 0, which clamp doesn't allow.
    amount = std::clamp<int64_t>(typed, 0, std::max<int64_t>(0, balance));
    // Corrects what is too much, so 500 becomes 80 if the player has 80. An empty input stays
    // empty, so that one can go on typing.
    if (typed > 0) input->SetValue(std::to_string(amount));
    exchangeLabel->SetText(StringUtils::FormatNumber(std::llround(CoinsPerDiamond() * static_cast<double>(amount))));
    const int64_t missing = MissingCoins();
    heading->SetText(missing > 0 ? Loca::Get("bank_missing_text", {{"amount", missing}})
                                 : Loca::Get("bank_exchange_text"));
    exchangeButton->SetUsable(amount > 0 && Service<IPaymentManager>()->HasBuyOption(BuyOption::Exchange));
    increaseButton->SetUsable(amount < balance);
    decreaseButton->SetUsable(amount > 0);
}

void BankWindow::Exchange() {
    const Service<IPaymentManager> payments;
    const VOPrice& rate = payments->GetBuyOption(BuyOption::Exchange);
    // Taken out before Write, whose CalcMoney sets the amount to 0.
    const int64_t exchanged = std::exchange(amount, 0);
    Write(0);
    payments->ExecuteRequest(std::make_shared<ExchangeMoneyRequest>(rate, exchanged));
}

void BankWindow::BuyPremium() {
    const int64_t owned = Service<IBalanceProvider>()->GetBalance().Premium;
    // The store is asked only for what is lacking: with 12 needed and 5 owned, for 7.
    const int64_t missing = std::max<int64_t>(0, MissingDiamonds() - owned);
    bus->Publish(CloseWindow<BankWindow>(this));
    OpenPremiumStore(missing);
}

}  // namespace Verantis::Pavilo
