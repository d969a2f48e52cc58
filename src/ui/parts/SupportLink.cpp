#include "ui/parts/SupportLink.h"

#include "core/ILocalization.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Core {

static const Views<SupportLink> known;

void SupportLink::Bind(Bindings& bind) { bind("OnClick", &SupportLink::OnClick); }

void SupportLink::OnClick() {
    if (!popup.expired()) return;
    const ShowPopupMessage message =
        ShowTextMessage(this, Loca::Get("labal_popup_support"), Loca::Get("header_popupsupport"),
                        NotificationIcons::AdvisorDirector, {{SupportButton()}});
    popup = message.Config.Data;
    bus->Publish(message);
}

}  // namespace Verantis::Core
