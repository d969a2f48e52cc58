#include "ui/popups/BackendNotification.h"

namespace Verantis::Core {

static const Views<StandardBackendNotification> knownBackendNotification;

void StandardBackendNotification::Bind(Bindings& bind) {
    BackendNotification::Bind(bind);
    bind("StandardContent", content);
}

void StandardBackendNotification::ProcessData(BackendNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetData(data);
}

}  // namespace Verantis::Core
