#include "ui/hud/MenuButtons.h"

#include <cmath>

#include "backend/IGameConstants.h"
#include "cards/ShopWindowAction.h"
#include "core/ILocalization.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/OpenView.h"
#include "ui/hud/MenuServices.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Pavilo {
class FriendsWindow;
class GuildTeaserNotification;
class GuildWindowBase;
class ShopWindow;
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
    bind("OpenWindow", &MenuButtons::OpenWindow)("SwitchWindow", &MenuButtons::SwitchWindow);
    bind("OpenShopWindowLibrary", &MenuButtons::OpenShopWindowLibrary);
    bind("openPremiumWindow", &MenuButtons::OpenPremiumStore)("OpenPayment", &MenuButtons::OpenPremiumStore);
    bind("OpenFriendsWindow", &MenuButtons::OpenFriendsWindow)("OpenGuildWindow", &MenuButtons::OpenGuildWindow);
}

void MenuButtons::OnAwake() { instance = this; }

void MenuButtons::SetupBankButtons() {
    const auto* store = ServiceLocator::Get<IPremiumStore>();
    const bool special = store && store->HasPaymentEvent();
    bankButtonDefault->SetActive(!special);
    bankButtonAction->SetActive(special);
}

void MenuButtons::OpenWindow(SceneObject& /*control*/, const std::string& name) { OpenView(*bus, name); }
void MenuButtons::SwitchWindow(SceneObject& /*control*/, const std::string& name) { OpenView(*bus, name, false); }
void MenuButtons::OpenFriendsWindow() { Open<Pavilo::FriendsWindow>(ResourcesUsable); }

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
