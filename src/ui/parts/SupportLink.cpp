/*
 * Shows its control only while the texts have an entry "url_support", and checks this again when
 * the language changes. A click publishes a popup with a support button on the bus, and remembers
 * its data so that further clicks don't add a second one.
 */
#include "ui/parts/SupportLink.h"

#include "core/ILocalization.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

static const Views<SupportLink> knownSupportLink;

void SupportLink::Bind(Bindings& bind) { bind("OnClick", &SupportLink::OnClick); }

void SupportLink::OnAwake() {
    Services().LanguageChanged.Connect(this, &SupportLink::ShowIfReachable);
    ShowIfReachable();
}

// The texts tell where the support is.
void SupportLink::ShowIfReachable() { Host().SetActive(Loca::Has("url_support")); }

void SupportLink::OnClick() {
    // The weak pointer expires once nobody holds the popup's data any more; until then clicks do
    // nothing.
    if (!popup.expired()) return;
    const ShowPopupMessage message = Popup(this,
                                           {.Title = Loca::Get("header_popupsupport"),
                                            .Content = Loca::Get("labal_popup_support"),
                                            .Icon = NotificationIcons::AdvisorDirector,
                                            .Closes = true,
                                            .ShowInForeignPark = true},
                                           {SupportButton()});
    popup = message.Config.Data;
    bus->Publish(message);
}

}  // namespace Verantis::Core
