/*
 * Shows a popup by handing its data whole to the content part, and adds a close button only if
 * Closes is set.
 */
#include "ui/popups/StandardNotification.h"

#include "engine/widgets/Widget.h"

namespace Verantis::Core {

static const Views<StandardNotification> knownStandardNotification;

void StandardNotification::Bind(Bindings& bind) { bind("StandardContent", content)("CloseButton", closeButton); }

void StandardNotification::ProcessData(INotificationData& data) {
    content->SetData(data);
    closeButton->SetShown(data.Closes);
}

}  // namespace Verantis::Core
