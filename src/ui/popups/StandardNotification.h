#pragma once

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/StandardContent.h"

namespace Verantis::Core {

// Most popups are this one: see StandardPopup.h.
class StandardNotification : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(INotificationData& data) override;

private:
    Ref<StandardContent> content;
    Ref<Widget> closeButton;
};

}  // namespace Verantis::Core
