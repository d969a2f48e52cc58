#pragma once

#include "ui/popups/AbstractNotification.h"
#include "ui/popups/StandardContent.h"

namespace Verantis::Core {

// Most popups are this one: see StandardNotificationData.
class StandardNotification : public AbstractNotification<StandardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(StandardNotificationData& data) override;

private:
    Ref<StandardContent> content;
    Ref<Widget> closeButton;
};

}  // namespace Verantis::Core
