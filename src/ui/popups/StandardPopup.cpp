/*
 * Wraps plain PopupData in the shared data that a request carries and picks StandardNotification
 * as the view. Nothing is published here: the caller gets the request and may still change it.
 */
#include "ui/popups/StandardPopup.h"

#include "core/ILocalization.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Core {

class StandardNotification;

ShowPopupMessage Popup(Object* sender, PopupData data, std::vector<std::shared_ptr<NotificationButton>> buttons) {
    return Popup<StandardNotification>(sender, std::make_shared<INotificationData>(std::move(data)),
                                       std::move(buttons));
}

ShowPopupMessage ClientNews(Object* sender, PopupData news, SharedLine shared) {
    auto data = std::make_shared<BackendNotificationData>();
    data->Shared = std::move(shared);
    // Assigns only the PopupData part, so Shared, which lies outside it, survives.
    static_cast<PopupData&>(*data) = std::move(news);
    // Replaces whatever InShort the caller gave.
    data->InShort = data->Content;
    // The pointer is copied, not moved, because Delay is read from it next.
    ShowPopupMessage popup = Popup<StandardNotification>(sender, data, {{TextButton("alert_button_ok")}});
    popup.SetDelay(data->Delay);
    return popup;
}

ShowPopupMessage ShowFailure(Object* sender, const WebError& error) {
    return ShowErrorMessage(sender, error.fromServer ? error.message : Loca::Get("generic_connection_error_action"));
}

}  // namespace Verantis::Core
