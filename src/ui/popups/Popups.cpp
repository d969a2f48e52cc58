#include "ui/popups/Popups.h"

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

void ShowPopupMessage::SetDelay(double seconds) { DueTime = RealTime() + seconds; }
double ShowPopupMessage::Delay() const { return DueTime - RealTime(); }

PopupDisplayData PopupDisplayData::Experience(int64_t gained) {
    return {ValueTypes::Xp, StringUtils::FormatNumber(gained), Loca::Get("popup_achievement_granted_xp", {{"xp", ""}})};
}

ShowPopupMessage ShowErrorMessage(Object* sender, const std::string& text, const std::optional<std::string>& title) {
    return ShowTextMessage(sender, text, title ? *title : Loca::Get("general_error"), NotificationIcons::Error);
}

ShowPopupMessage ShowTextMessage(Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons, NotificationDelegate onClose) {
    PopupData data{
        .Title = title, .Content = text, .Icon = icon, .OnClose = std::move(onClose), .ShowInForeignPark = true};
    return buttons ? Popup(sender, std::move(data), std::move(*buttons)) : Popup(sender, std::move(data));
}

}  // namespace Verantis::Core
