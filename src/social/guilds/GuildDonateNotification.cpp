#include "social/guilds/GuildDonateNotification.h"

#include <limits>

#include "engine/data/Text.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

static const Views<GuildDonateNotification> knownGuildDonateNotification;

static int AmountIn(const TextInput& input) {
    const int64_t amount = ParseWhole(input.Value()).value_or(0);
    return amount > std::numeric_limits<int>::max() ? 0 : static_cast<int>(amount);
}

void GuildDonateNotification::Bind(Bindings& bind) {
    bind("MoneyInput", moneyInput)("PremiumInput", premiumInput);
    bind("OnInputMoney", &GuildDonateNotification::OnInputMoney);
    bind("OnInputPremium", &GuildDonateNotification::OnInputPremium);
    bind("OnDonateMoney", &GuildDonateNotification::OnDonateMoney);
    bind("OnDonatePremium", &GuildDonateNotification::OnDonatePremium);
}

void GuildDonateNotification::ProcessData(INotificationData& /*data*/) {
    moneyInput->SetValue("");
    premiumInput->SetValue("");
}

void GuildDonateNotification::OnInputMoney() {
    if (!moneyInput->Value().empty()) premiumInput->SetValue("");
}
void GuildDonateNotification::OnInputPremium() {
    if (!premiumInput->Value().empty()) moneyInput->SetValue("");
}

void GuildDonateNotification::OnDonateMoney() {
    Service<GuildManager>()->Donate(AmountIn(*moneyInput), false);
    CloseInstant();
}
void GuildDonateNotification::OnDonatePremium() {
    Service<GuildManager>()->Donate(AmountIn(*premiumInput), true);
    CloseInstant();
}

}  // namespace Verantis::Pavilo
