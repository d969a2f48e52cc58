#include "ui/hud/MenuButtons.h"

#include <cmath>

#include "backend/IGameConstants.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/hud/MenuServices.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Pavilo {
class AchievementWindow;
class AdvisorWindow;
class BankWindow;
class BoosterWindow;
class FriendsWindow;
class GuildTeaserNotification;
class GuildWindowBase;
class SettingsWindow;
class ShopWindow;
class StatisticsWindow;
class TradeWindow;
}  // namespace Verantis::Pavilo

namespace Verantis::Core {

namespace {

static const Views<MenuButtons> known;

Ref<MenuButtons> instance;

bool GuildsAreActive() { return Const::Has("guilds_active") && std::abs(Const::GetNumber("guilds_active") - 1) < 0.1F; }

}  // namespace

using enum WindowMode;

MenuButtons* MenuButtons::Instance() { return instance.Get(); }

void MenuButtons::Bind(Bindings& bind) {
    bind("BankButtonDefault", bankButtonDefault)("BankButtonAction", bankButtonAction);
    bind("openShopWindow", &MenuButtons::OpenShopWindow)("OpenShopWindowLibrary", &MenuButtons::OpenShopWindowLibrary);
    bind("openBankWindow", &MenuButtons::OpenBankWindow)("openPremiumWindow", &MenuButtons::OpenPremiumStore);
    bind("OpenPayment", &MenuButtons::OpenPremiumStore)("openAdvisorWindow", &MenuButtons::OpenAdvisorWindow);
    bind("OpenBoosterWindow", &MenuButtons::OpenBoosterWindow)("OpenFriendsWindow", &MenuButtons::OpenFriendsWindow);
    bind("OpenAchievementsWindow", &MenuButtons::OpenAchievementsWindow);
    bind("OpenSettingsWindow", &MenuButtons::OpenSettingsWindow)("OpenTradeWindow", &MenuButtons::OpenTradeWindow);
    bind("OpenStatisticsWindow", &MenuButtons::OpenStatisticsWindow)("OpenGuildWindow", &MenuButtons::OpenGuildWindow);
}

void MenuButtons::OnAwake() { instance = this; }

void MenuButtons::SetupBankButtons() {
    const auto* store = ServiceLocator::Get<IPremiumStore>();
    const bool special = store && store->HasPaymentEvent();
    bankButtonDefault->SetActive(!special);
    bankButtonAction->SetActive(special);
}

void MenuButtons::OpenShopWindow() { Open<Pavilo::ShopWindow>(ResourcesUsable); }
void MenuButtons::OpenBankWindow() { Open<Pavilo::BankWindow>(ResourcesUsable); }
void MenuButtons::OpenAdvisorWindow() { Open<Pavilo::AdvisorWindow>(FullyModal); }
void MenuButtons::OpenBoosterWindow() { Open<Pavilo::BoosterWindow>(ResourcesUsable); }
void MenuButtons::OpenAchievementsWindow() { Open<Pavilo::AchievementWindow>(FullyModal); }
void MenuButtons::OpenFriendsWindow() { Open<Pavilo::FriendsWindow>(ResourcesUsable); }
void MenuButtons::OpenSettingsWindow() { Open<Pavilo::SettingsWindow>(FullyModal); }
void MenuButtons::OpenTradeWindow() { Open<Pavilo::TradeWindow>(FullyModal); }
void MenuButtons::OpenStatisticsWindow() { Open<Pavilo::StatisticsWindow>(FullyModal, nullptr, false); }

void MenuButtons::OpenShopWindowLibrary() {
    auto action = std::make_shared<Pavilo::ShopWindowAction>();
    action->IsOpenLibrary = true;
    Open<Pavilo::ShopWindow>(ResourcesUsable, action);
}

void MenuButtons::OpenPremiumStore() {
    if (auto* store = ServiceLocator::Get<IPremiumStore>()) store->Open();
}

void MenuButtons::OpenGuildWindow() {
    if (GuildsAreActive()) {
        return Open<Pavilo::GuildWindowBase>(FullyModal, std::make_shared<Pavilo::GuildWindowAction>(), false);
    }
    bus->Publish(Popup<Pavilo::GuildTeaserNotification>(this, std::make_shared<StandardNotificationData>(),
                                                        {{TextButton("alert_button_yes")}}));
}

}  // namespace Verantis::Core
