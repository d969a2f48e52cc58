/*
 * Passes the data of a back-end notification on to its bound content view, after the base class
 * has handled the same data.
 */
#include "ui/BackendNotification.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<StandardBackendNotification>();
}

void StandardBackendNotification::Bind(Engine::Bindings& bind) {
    BackendNotification::Bind(bind);
    bind("StandardContent", content);
}

void StandardBackendNotification::ProcessData(BackendNotificationData& data) {
    BackendNotification::ProcessData(data);
    content->SetData(data);
}

}  // namespace Verantis::Core
