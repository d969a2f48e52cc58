/*
 * Builds the ready-made text and error popups and keeps the due time of popup requests. Both
 * message classes pass through TextPopup, which fills a StandardNotificationData and names
 * StandardNotification as the view, so they differ only in title, icon, buttons and close handler.
 */
#include "ui/Popups.h"

#include "backend/ILocalization.h"
#include "engine/app/Application.h"
#include "ui/NotificationButton.h"
#include "ui/NotificationIcons.h"
#include "ui/StandardNotificationData.h"

namespace Verantis::Core {

class StandardNotification;

namespace {

double Now() { return Engine::Application::Current().Time.RealTime(); }

NotificationConfig TextPopup(const std::string& text, const std::string& title, const std::string& icon,
                             NotificationButtons buttons) {
    auto data = std::make_shared<StandardNotificationData>();
    data->Title = title;
    data->Content = text;
    data->Icon = icon;
    data->ShowInForeignPark = true;
    // Only absent buttons are replaced by a single OK button; a list that is present but empty
    // stays empty.
    if (!buttons) buttons = {std::make_shared<NotificationButton>(Loca::Get("alert_button_ok"))};
    return {Engine::TypeId::Of<StandardNotification>(), std::move(buttons), std::move(data)};
}

}  // namespace

// Set at 100 with 5 seconds, DueTime is 105: Delay gives 2 at 103, and a negative number once 105
// has passed.
void ShowPopupMessage::SetDelay(double seconds) { DueTime = Now() + seconds; }
double ShowPopupMessage::Delay() const { return DueTime - Now(); }

ShowErrorMessage::ShowErrorMessage(Engine::Object* sender, const std::string& text,
                                   const std::optional<std::string>& title)
    : ShowPopupMessage(sender,
                       TextPopup(text, title ? *title : Loca::Get("general_error"), NotificationIcons::ERROR, {})) {}

ShowTextMessage::ShowTextMessage(Engine::Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons, NotificationDelegate onClose)
    : ShowPopupMessage(sender, TextPopup(text, title, icon, std::move(buttons))) {
    // Config.Data exists by now, as the base was constructed from TextPopup. Copies of the message
    // share this data, and so the handler.
    Config.Data->OnClose = std::move(onClose);
}

}  // namespace Verantis::Core
