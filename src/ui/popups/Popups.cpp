#include "ui/popups/Popups.h"

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

void ShowPopupMessage::SetDelay(double seconds) { DueTime = RealTime() + seconds; }
double ShowPopupMessage::Delay() const { return DueTime - RealTime(); }

ShowPopupMessage ShowErrorMessage(Object* sender, const std::string& text, const std::optional<std::string>& title) {
    return ShowTextMessage(sender, text, title ? *title : Loca::Get("general_error"), NotificationIcons::Error);
}

ShowPopupMessage ShowTextMessage(Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons, NotificationDelegate onClose) {
    StandardPopup popup{
        .Title = title, .Content = text, .Icon = icon, .OnClose = std::move(onClose), .ShowInForeignPark = true};
    if (buttons) popup.Buttons = std::move(*buttons);
    return Popup(sender, std::move(popup));
}

}  // namespace Verantis::Core
