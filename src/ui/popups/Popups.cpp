/*
 * Builds popup requests and works out their timing. A request with data checks on construction
 * whether its window is already open; if so, praise, news or an offer becomes due at once with the
 * priority of an answer, a change made in the shared data itself. The error helper goes through
 * the text helper, which ends in the standard popup.
 */
#include "ui/popups/Popups.h"

#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

ShowPopupMessage::ShowPopupMessage(Object* sender, NotificationConfig config)
    : MessageBase(sender), Config(std::move(config)) {
    if (Config.Data) AnswerInWindow();
}

void ShowPopupMessage::SetDelay(double seconds) { DueTime = RealTime() + seconds; }
// Falls below zero once the time has passed: SetDelay(30) at clock 100 gives DueTime 130, so at
// 135 this returns -5.
double ShowPopupMessage::Delay() const { return DueTime - RealTime(); }

void ShowPopupMessage::AnswerInWindow() {
    // Answers are left as they are, so a plain error keeps its priority of 100 instead of dropping
    // to 80.
    if (Config.Data->IsAnswer() || !Navigator::IsOpen(Config.Data->Window)) return;
    Config.Data->IsPraise = false;
    Config.Data->Priority = PopupPriority::PriorityUserInteraction;
    SetDelay(0);
}

PopupDisplayData PopupDisplayData::Experience(int64_t gained) {
    return {ValueTypes::Xp, StringUtils::FormatNumber(gained), Loca::Get("popup_achievement_granted_xp", {{"xp", ""}}),
            gained};
}
PopupDisplayData PopupDisplayData::Coins(int64_t gained) {
    return {ValueTypes::Money, StringUtils::FormatNumber(gained),
            Loca::Get("popup_achievement_granted_money", {{"money", ""}}), gained};
}
void PopupDisplayData::Add(int64_t more) {
    // Value is rebuilt from the sum, never parsed: 250 and 50 more give 300.
    Gained += more;
    Value = StringUtils::FormatNumber(Gained);
}

ShowPopupMessage ShowErrorMessage(Object* sender, const std::string& text, const std::optional<std::string>& title) {
    return ShowTextMessage(sender, text, title ? *title : Loca::Get("general_error"), NotificationIcons::Error);
}

ShowPopupMessage ShowTextMessage(Object* sender, const std::string& text, const std::string& title,
                                 const std::string& icon, NotificationButtons buttons, NotificationDelegate onClose) {
    PopupData data{
        .Title = title, .Content = text, .Icon = icon, .OnClose = std::move(onClose), .ShowInForeignPark = true};
    // No value and an empty list differ: the first gets the default OK button, the second no
    // button.
    return buttons ? Popup(sender, std::move(data), std::move(*buttons)) : Popup(sender, std::move(data));
}

}  // namespace Verantis::Core
