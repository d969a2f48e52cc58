#pragma once

#include <map>
#include <set>

#include "core/Initializer.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Core {

class UserService;

// Asks for notifications when a park appears, with each of its ticks and every new level, and hands each new one to its
// feature.
class BackendNotificationManager : public InitializableService, public IBackendNotificationManager {
public:
    BackendNotificationManager(IMessageBus* bus, UserService* userService);

    void AddNotificationHandler(NotificationType type, BackendNotificationHandler handler) override;
    void AddListHandler(NotificationType type, BackendNotificationListHandler handler) override;
    void RefreshNotifications() override;
    std::vector<int> FindUnread(NotificationType type, const NewsFilter& isMeant) const override;
    void SetNotificationFetched(int id, const Json& parameters, const Object* owner,
                                std::function<void()> onFetched) override;

protected:
    void InitializeSelf() override;

private:
    // That a notification was fetched, with what the player has chosen.
    struct Report {
        Json Parameters;
        std::function<void()> OnFetched;
    };
    void Send(int id, const Report& report);
    void Receive(const std::vector<VOBackendNotification>& notifications);
    std::vector<VOBackendNotification> TakeNew(const std::vector<VOBackendNotification>& notifications);
    void ForgetTakenBack(const std::vector<VOBackendNotification>& notifications);
    void ReportAgain(const std::vector<VOBackendNotification>& notifications);
    void MakePopups(const std::vector<VOBackendNotification>& notifications);
    void TellListHandlers(const std::vector<VOBackendNotification>& notifications);

    UserService* userService;
    std::map<NotificationType, BackendNotificationHandler> handlers;
    std::map<NotificationType, BackendNotificationListHandler> listHandlers;
    std::set<int> knownIds;                       // Since the game began.
    std::map<int, VOBackendNotification> unread;  // Of them, by their ids.
    std::map<int, Report> refusedReports;         // Likewise.
};

}  // namespace Verantis::Core
