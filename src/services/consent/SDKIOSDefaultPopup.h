#pragma once

#include "services/consent/SDKConsentManagementModule.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// Some devices ask about tracking themselves. This tells the player beforehand what it is about.
class SDKIOSDefaultPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& /*data*/) override {}

private:
    void OniOSInfoButtonClicked();

    Service<Tessaly::SDKConsentManagementModule> module;
};

}  // namespace Verantis::Pavilo
