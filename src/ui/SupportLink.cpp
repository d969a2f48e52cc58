/*
 * Lets a click open a popup whose button leads to the support page. The view remembers the popup's
 * data weakly, so that further clicks do not pile up popups.
 */
#include "ui/SupportLink.h"

#include "backend/ILocalization.h"
#include "engine/device/Links.h"
#include "ui/NotificationButton.h"
#include "ui/NotificationIcons.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<SupportLink>();
}

void SupportLink::Bind(Engine::Bindings& bind) {
    ViewModelBehavior::Bind(bind);
    bind("OnClick", &SupportLink::OnClick);
}

void SupportLink::OnClick() {
    // The data lives as long as anyone still holds the request or shows it; until then another
    // click does nothing.
    if (!popup.expired()) return;
    const auto support = std::make_shared<NotificationButton>(
        Loca::Get("btn_popup_support"), [](INotification&) { Engine::OpenLink(Loca::Get("url_support")); });
    const ShowTextMessage message(this, Loca::Get("labal_popup_support"), Loca::Get("header_popupsupport"),
                                  NotificationIcons::ADVISOR_DIRECTOR, {{support}});
    // A weak reference: a shared one would keep the data alive and block every later click.
    popup = message.Config.Data;
    bus->Publish<ShowPopupMessage>(message);
}

}  // namespace Verantis::Core
