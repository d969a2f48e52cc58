#pragma once

#include <functional>
#include <vector>

#include "backend/UserRecords.h"
#include "engine/data/Json.h"
#include "ui/popups/Popups.h"

namespace Verantis::Core {

// The player knows them, or they were taken back: a popup that still waits to tell them isn't shown any more.
struct NewsReadMessage : MessageBase {
    int Id;
};

// News from the back end. Features say, by their types, which popup tells them. The popup reports its notification
// as fetched when the player closes it; until then the back end lists it again at every start.
class IBackendNotificationManager {
public:
    using BackendNotificationHandler = std::function<NotificationConfig(const VOBackendNotification&)>;
    using BackendNotificationListHandler = std::function<void(const std::vector<VOBackendNotification>&)>;

    virtual ~IBackendNotificationManager() = default;
    virtual void AddNotificationHandler(NotificationType type, BackendNotificationHandler handler) = 0;
    // Gets all new ones at once.
    virtual void AddListHandler(NotificationType type, BackendNotificationListHandler handler) = 0;
    // AddNotificationHandler(NotificationType::BreedingFinished, this, &BreedingManager::OnBreedingDone);
    template <class Owner, class Function>
    void AddNotificationHandler(NotificationType type, Owner* owner, Function function) {
        AddNotificationHandler(type, Calling(owner, function));
    }
    template <class Owner, class Function>
    void AddListHandler(NotificationType type, Owner* owner, Function function) {
        AddListHandler(type, Calling(owner, function));
    }
    virtual void RefreshNotifications() = 0;  // Asks the back end now.
    // The ids of those that the player hasn't read yet, by what they tell.
    using NewsFilter = std::function<bool(const Json& parameters)>;
    virtual std::vector<int> FindUnread(NotificationType type, const NewsFilter& isMeant) const = 0;
    // The player has just found out by themselves, or the news are no longer true.
    void SetAllFetched(NotificationType type, const NewsFilter& isMeant) {
        for (const int id : FindUnread(type, isMeant)) SetNotificationFetched(id);
    }
    // Some types tell the back end more: which card was chosen. The callback lasts as long as its owner.
    virtual void SetNotificationFetched(int id, const Json& parameters = {}, const Object* owner = nullptr,
                                        std::function<void()> onFetched = nullptr) = 0;
};

}  // namespace Verantis::Core
