#include "ui/popups/BackendNotification.h"

#include "ui/popups/PopupManager.h"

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

// Whoever waits for an answer hasn't got it by the back key: the question comes again.
void StandardBackendNotification::OnCloseMessage() {
    const bool isAsking = GetData() && GetData()->SomebodyWaits && !Closing();
    if (!isAsking) return BackendNotification::OnCloseMessage();
    PopupManager::Instance()->PutOff(PopupPriority::PriorityFriends);
    AbstractNotification::OnCloseMessage();
}

}  // namespace Verantis::Core
