/*
 * Fills the plain text popups for errors, maintenance, downloads and old versions, and sends the
 * last of these to the store.
 */
#include "ui/popups/ErrorPopups.h"

#include "core/IConfig.h"
#include "engine/device/Links.h"
#include "engine/widgets/Label.h"

namespace Verantis::Core {

static const Views<ErrorNotification, MaintenanceNotification, ConfirmAssetDownloadNotification,
                   InvalidGameVersionNotification>
    knownErrorPopups;

void TextNotification::Bind(Bindings& bind) { bind("TextLabel", textLabel); }

void TextNotification::ProcessData(INotificationData& data) { textLabel->SetText(data.Content); }

// The base class isn't called, and that is what keeps the popup open.
void InvalidGameVersionNotification::Close() { OpenLink(Service<IConfig>()->GetValue("store/page")); }

}  // namespace Verantis::Core
