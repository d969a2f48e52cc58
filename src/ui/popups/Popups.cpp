#include "ui/popups/Popups.h"

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Core {

class StandardNotification;

namespace {

NotificationConfig TextPopup(const std::string& text, const std::string& title, const std::string& icon,
                             NotificationButtons buttons) {
    auto data = std::make_shared<StandardNotificationData>();
    data->Title = title;
    data->Content = text;
    data->Icon = icon;
    data->ShowInForeignPark = true;
    if (!buttons) buttons = {TextButton("alert_button_ok")};
    return {TypeId::Of<StandardNotification>(), std::move(buttons), std::move(data)};
}

}  // namespace

void ShowPopupMessage::SetDelay(double seconds) { DueTime = RealTime() + seconds; }
double ShowPopupMessage::Delay() const { return DueTime - RealTime(); }

ShowPopupMessage ShowErrorMessage(Object* sender, const std::string& text, const std::optional<std::string>& title) {
    return {sender, TextPopup(text, title ? *title : Loca::Get("general_error"), NotificationIcons::Error, {})};
}

ShowPopupMessage ShowTextMessage(Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons, NotificationDelegate onClose) {
    ShowPopupMessage message(sender, TextPopup(text, title, icon, std::move(buttons)));
    message.Config.Data->OnClose = std::move(onClose);
    return message;
}

}  // namespace Verantis::Core
