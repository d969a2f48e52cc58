/*
 * Puts coins or diamonds into the guild's treasury. ProcessData enters what is missing there into
 * the input of its currency, and from then on an amount in one input empties the other. The
 * buttons and the donation both read the inputs through AmountIn, so they agree on what counts as
 * an amount.
 */
#include "social/guilds/GuildDonateNotification.h"

#include <limits>

#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<GuildDonateNotification> knownGuildDonateNotification;

static int AmountIn(const TextInput& input) {
    // Text that isn't a whole number gives 0. So does what is too large for an int: 3000000000
    // becomes 0, and not some other number by the cast.
    const int64_t amount = ParseWhole(input.Value()).value_or(0);
    return amount > std::numeric_limits<int>::max() ? 0 : static_cast<int>(amount);
}

void GuildDonateNotification::Bind(Bindings& bind) {
    bind("MoneyInput", moneyInput)("PremiumInput", premiumInput);
    bind("PayMoneyButton", payMoneyButton)("PayPremiumButton", payPremiumButton);
    bind("AskForMoney", &GuildDonateNotification::AskForMoney);
    bind("AskForPremium", &GuildDonateNotification::AskForPremium);
    bind("OnInputMoney", &GuildDonateNotification::OnInputMoney);
    bind("OnInputPremium", &GuildDonateNotification::OnInputPremium);
    bind("OnDonateMoney", &GuildDonateNotification::OnDonateMoney);
    bind("OnDonatePremium", &GuildDonateNotification::OnDonatePremium);
}

void GuildDonateNotification::ProcessData(GuildDonationData& data) {
    const bool isPremium = data.Missing.Kind == Currency::Premium;
    const std::string missing = data.Missing.Price > 0 ? std::to_string(data.Missing.Price) : "";
    moneyInput->SetValue(isPremium ? "" : missing);
    premiumInput->SetValue(isPremium ? missing : "");
    RefreshButtons();
}

void GuildDonateNotification::OnInputMoney() {
    // An empty input leaves the other alone. Otherwise, if emptying one by code also counted as
    // input, the two handlers would clear each other and the typed amount would be lost.
    if (!moneyInput->Value().empty()) premiumInput->SetValue("");
    RefreshButtons();
}
void GuildDonateNotification::OnInputPremium() {
    if (!premiumInput->Value().empty()) moneyInput->SetValue("");
    RefreshButtons();
}

void GuildDonateNotification::RefreshButtons() {
    payMoneyButton->SetUsable(AmountIn(*moneyInput) > 0);
    payPremiumButton->SetUsable(AmountIn(*premiumInput) > 0);
}

void GuildDonateNotification::AskForMoney() { moneyInput->SetFocused(true); }
void GuildDonateNotification::AskForPremium() { premiumInput->SetFocused(true); }

void GuildDonateNotification::OnDonateMoney() { Donate(AmountIn(*moneyInput), false); }
void GuildDonateNotification::OnDonatePremium() { Donate(AmountIn(*premiumInput), true); }

void GuildDonateNotification::Donate(int amount, bool premium) {
    // Empty, unreadable and too large input all arrive as 0. The window then stays open for
    // another try.
    if (amount == 0) return;
    Service<GuildManager>()->Donate(amount, premium);
    CloseInstant();
}

}  // namespace Verantis::Pavilo
