/*
 * Asks for a player name, sends it and turns the answer into the next popup. AskForUserName builds
 * the request, its button calls Send on the open popup, and TellNameChange later either asks again
 * with a reason or reports success. While the popup is open, each change of the input decides anew
 * whether its buttons are usable.
 */
#include "ui/account/ChangeUserNameNotification.h"

#include "backend/IUserManager.h"
#include "engine/data/Text.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Core {

static const Views<ChangeUserNameNotification> knownChangeUserNameNotification;

// An input filter: returning 0 drops the letter, anything else is what gets typed.
char32_t VisibleLetter(std::u32string_view /*text*/, size_t /*position*/, char32_t letter) {
    return KindOf(letter) == LetterKind::Other ? 0 : letter;
}

void ChangeUserNameNotification::Bind(Bindings& bind) {
    bind("Content", content)("Input", input)("OnInputChanged", &ChangeUserNameNotification::OnInputChanged);
}

void ChangeUserNameNotification::OnAwake() { input->AddFilter(VisibleLetter); }

void ChangeUserNameNotification::ProcessData(INotificationData& data) {
    content->SetText(data.Content);
    // The input is left alone, so a refused name is still there to be edited. The flag is reset,
    // as Sent would otherwise report the previous request.
    sent = false;
    // The text may be left from before, so the buttons are set to match it without waiting for a
    // keystroke.
    OnInputChanged();
}

std::string ChangeUserNameNotification::UserName() const { return std::string(Trim(input->Value())); }

void ChangeUserNameNotification::Send() {
    sent = true;
    Service<IUserManager>()->ChangeUserName(UserName());
}

void ChangeUserNameNotification::OnInputChanged() {
    constexpr size_t Shortest = 3;
    // Counts code points after trimming, not bytes: "Jö" takes three bytes in UTF-8 but is two
    // letters, so the buttons stay disabled.
    const bool isName = CodePoints(UserName()).size() >= Shortest;
    for (const auto& button : Buttons()) button->SetEnabled(isName);
}

static ShowPopupMessage Ask(Object* sender, const std::string& title, const std::string& text,
                            NotificationDelegate onClose) {
    auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get(title);
    data->Content = Loca::Get(text);
    data->OnClose = std::move(onClose);
    // With this the back key runs onClose as well, so the asker hears of it when the player leaves
    // without a name.
    data->NeedsOnClose = true;
    // The cast to a reference throws if the popup is of another class, so this button belongs only
    // on this one.
    const auto send = [](INotification& popup) { dynamic_cast<ChangeUserNameNotification&>(popup).Send(); };
    return Popup<ChangeUserNameNotification>(sender, data, {{TextButton("friend_invite_phase_1_further", send)}});
}

ShowPopupMessage AskForUserName(Object* sender, NotificationDelegate onClose) {
    return Ask(sender, "popup_change_name_title", "popup_change_user_name_description", std::move(onClose));
}

ShowPopupMessage TellNameChange(Object* sender, const ChangeUserNameResponse& answer, NotificationDelegate onClose) {
    // Builds both text keys from the reason: "popup_name_same_name" gives
    // "popup_name_same_name_title" and "popup_name_same_name_description". It moves onClose away,
    // so it may run only once; each use returns at once.
    const auto askAgain = [&](const std::string& reason) {
        return Ask(sender, reason + "_title", reason + "_description", std::move(onClose));
    };
    if (answer.State == ChangeUserNameResponse::ChangeNameStateUserExists) return askAgain("popup_name_already_exists");
    if (answer.State == ChangeUserNameResponse::ChangeNameStateSameName) return askAgain("popup_name_same_name");
    // Any other failure asks with the ordinary text, so the two states with a reason of their own
    // must be tested before it.
    if (!answer.Success) return AskForUserName(sender, std::move(onClose));
    return Popup(sender, {.Title = Loca::Get("popup_name_changed_successful_title"),
                          .Content = Loca::Get("popup_name_changed_successful_content",
                                               {{"name", WithoutMarkup(answer.Username)}}),
                          .Icon = NotificationIcons::FriendInvite});
}

}  // namespace Verantis::Core
