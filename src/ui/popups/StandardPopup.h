#pragma once

#include "ui/popups/NotificationButton.h"
#include "ui/popups/StandardNotificationData.h"

namespace Verantis::Core {

// What StandardNotificationData describes, and its buttons, for a popup in one expression:
//
//     bus->Publish(Popup(this, {.Title = title, .Content = text, .Buttons = {TextButton("alert_button_buy", buy)}}));
struct StandardPopup {
    std::string Title = {};
    std::string SubTitle = {};
    std::string Content = {};
    std::string Icon = {};
    std::function<void(Image& image)> Picture = {};
    std::string IconOverlay = {};
    int FixedImageHeight = 0;
    float FixedImageAspect = 0;
    Vector2 IconOffset = {};
    std::optional<VOPrice> Price = {};
    std::optional<VOPrice> ExchangePrice = {};
    std::vector<PopupDisplayData> AdditionalData = {};
    bool Closes = false;
    std::vector<std::shared_ptr<NotificationButton>> Buttons = {TextButton("alert_button_ok")};
    NotificationDelegate OnClose = {};
    bool NeedsOnClose = false;
    PopupPriority Priority = PopupPriority::PriorityUserInteraction;
    bool ShowInForeignPark = false;
};
ShowPopupMessage Popup(Object* sender, StandardPopup popup);

}  // namespace Verantis::Core
