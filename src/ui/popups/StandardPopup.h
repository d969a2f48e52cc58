#pragma once

#include "core/WebError.h"
#include "ui/popups/NotificationButton.h"

namespace Verantis::Core {

// What most popups are, in one expression:
//
//     bus->Publish(Popup(this, {.Title = title, .Content = text}, {TextButton("alert_button_buy", buy)}));
ShowPopupMessage Popup(Object* sender, PopupData data,
                       std::vector<std::shared_ptr<NotificationButton>> buttons = {TextButton("alert_button_ok")});

// News that the client has found out by itself, with their priority. They may stand in a list with others.
ShowPopupMessage ClientNews(Object* sender, PopupData news, SharedLine shared = {});

// Something that the player wanted didn't work. The back end may have said why.
ShowPopupMessage ShowFailure(Object* sender, const WebError& error = {});

}  // namespace Verantis::Core
