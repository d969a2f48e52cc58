#pragma once

#include "ui/ViewModelBehavior.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// A control that offers the support page in a popup.
class SupportLink : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void ShowIfReachable();
    void OnClick();
    std::weak_ptr<INotificationData> popup;  // While it waits or is shown.
};

}  // namespace Verantis::Core
