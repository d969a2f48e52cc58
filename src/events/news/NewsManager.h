#pragma once

#include "core/Initializer.h"
#include "events/news/NewsNotifications.h"

namespace Verantis::Pavilo {

// Turns what the back end announces into popups: news, and adverts that lead somewhere.
class NewsManager : public InitializableService {
public:
    NewsManager(IMessageBus* bus, IBackendNotificationManager* notifications);

    InitPriority Priority() const override { return InitPriority::Done; }
    void MessageFetched(int id);  // The player has seen it.
    // "ShopWindow/1/0" is the shop for a card type and a category, "Payment" the store; web addresses open in the
    // browser. Anything else leads nowhere.
    void OpenAdvertPopup(const std::string& target);

    // "#FA0", "ffaa00", "#FFAA00CC": white where it is none.
    static Color ConvertStringToColor(const std::string& code);

protected:
    void InitializeSelf() override {}

private:
    NotificationConfig HandleNews(const VOBackendNotification& notification);
    NotificationConfig HandleAdvert(const VOBackendNotification& notification);

    IBackendNotificationManager* notifications;
};

}  // namespace Verantis::Pavilo
