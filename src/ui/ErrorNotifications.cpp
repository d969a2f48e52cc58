/*
 * Registers the error and maintenance popups and their kin, and puts the notification's content
 * into their text label.
 */
#include "ui/ErrorNotifications.h"

#include "backend/ILocalization.h"
#include "engine/device/Links.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known =
    Engine::RegisterView<ErrorNotification>() && Engine::RegisterView<MaintenanceNotification>() &&
    Engine::RegisterView<ConfirmAssetDownloadNotification>() && Engine::RegisterView<InvalidGameVersionNotification>();
}

void TextNotification::Bind(Engine::Bindings& bind) {
    AbstractNotification::Bind(bind);
    bind("TextLabel", textLabel);
}

void TextNotification::ProcessData(INotificationData& data) { textLabel->SetText(data.Content); }

// Closing only opens the store link, whose address comes from the localization; this method does
// not take the popup away.
void InvalidGameVersionNotification::Close() { Engine::OpenLink(Loca::Get("url_store")); }

}  // namespace Verantis::Core
