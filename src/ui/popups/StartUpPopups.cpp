/*
 * Publishes the popups of the start-up, each with its own view class except the quit question,
 * which is an ordinary text popup. For the download and termination popups the caller's action is
 * stored as OnClose, so it follows the closing and not a particular button. These calls return
 * after publishing; whatever an action captures must therefore live until its popup has been
 * answered.
 */
#include "ui/popups/StartUpPopups.h"

#include "backend/StoredLogin.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// Declarations are enough here, since the views serve only as template arguments that give a
// TypeId.
class ConfirmAssetDownloadNotification;
class ErrorNotification;
class InvalidGameVersionNotification;
class MaintenanceNotification;

namespace {

template <class Popup>
void Show(IMessageBus& bus, Object* sender, const std::string& title, const std::string& content,
          NotificationButtons buttons, std::function<void()> onClose = {}) {
    auto data = std::make_shared<INotificationData>();
    data->Title = title;
    data->Content = content;
    data->ShowInForeignPark = true;
    // An empty onClose is not wrapped: the wrapper would look like a set callback and throw
    // std::bad_function_call when run.
    if (onClose) data->OnClose = [onClose = std::move(onClose)](INotification&) { onClose(); };
    bus.Publish(ShowPopupMessage(sender, {TypeId::Of<Popup>(), std::move(buttons), std::move(data)}));
}

}  // namespace

void ShowInvalidGameVersion(IMessageBus& bus, Object* sender) {
    Show<InvalidGameVersionNotification>(bus, sender, Loca::Get("general_error"),
                                         Loca::Get("popup_invalid_game_version_content"),
                                         {{TextButton("popup_invalid_game_version_btn_label")}});
}

void ShowDownloadQuestion(IMessageBus& bus, Object* sender, long long bytes, std::function<void()> download) {
    const bool hasZoo = !ReadOriginalAccount().empty();  // Otherwise nothing in it is new.
    // The key is only a stem: with a stored account the title is "confirm_asset_download_title",
    // without one "confirm_first_download_title", and the description ends in "_desc" likewise.
    const std::string question = hasZoo ? "confirm_asset_download" : "confirm_first_download";
    Show<ConfirmAssetDownloadNotification>(bus, sender, Loca::Get(question + "_title"),
                                           Loca::Get(question + "_desc", {{"size", StringUtils::BytesToString(bytes)}}),
                                           {}, std::move(download));
}

void ShowTerminationPopup(IMessageBus& bus, Object* sender, const std::string& title, const std::string& content,
                          bool maintenance, std::function<void()> startAgain) {
    // Maintenance passes no button list, while other errors get an OK button; startAgain runs on
    // closing in both cases.
    if (maintenance) return Show<MaintenanceNotification>(bus, sender, title, content, {}, std::move(startAgain));
    Show<ErrorNotification>(bus, sender, title, content, {{TextButton("alert_button_ok")}}, std::move(startAgain));
}

// Here the action belongs to the "yes" button alone and no OnClose is set, so closing the question
// in another way doesn't call quit. The promise is appended directly to the text and has to bring
// its own space.
void ShowQuitQuestion(IMessageBus& bus, Object* sender, std::function<void()> quit, const std::string& promise) {
    // Red, so that the return key doesn't press it.
    const auto yes = RemoveButton("alert_button_yes", [quit = std::move(quit)](INotification&) { quit(); });
    ShowPopupMessage question =
        ShowTextMessage(sender, Loca::Get("text_quit_confirm") + promise, Loca::Get("title_quit_confirm"), "success",
                        {{yes, TextButton("alert_button_no")}});
    // Has to be set before publishing, or the question would wait behind a popup that is already
    // open.
    question.Interrupts = true;
    bus.Publish(question);
}

}  // namespace Verantis::Core
