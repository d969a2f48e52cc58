#include "ui/popups/BackendNotificationManager.h"

#include <algorithm>
#include <functional>

#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/NewsList.h"

namespace Verantis::Core {

static const Offer<IBackendNotificationManager, BackendNotificationManager> offerBackendNotificationManager;

namespace {

// What everybody is told comes after the news of the player's own zoo. Adverts come one at a time: what the player has
// not seen of them may come again with the next answer.
int DelayOf(const VOBackendNotification& news) {
    using enum NotificationType;
    constexpr int ForOwnNews = 30;
    const bool isForAll = news.Type == News || news.Type == MoreNews || news.Type == Advert;
    return isForAll ? std::max(ForOwnNews, news.Delay) : news.Delay;
}

// Handlers are guarded: a feature that fails must not cost the player the news of the others.
std::string HandlerOf(NotificationType type) {
    return "[News]Notification of type " + std::to_string(static_cast<int>(type));
}

}  // namespace

BackendNotificationManager::BackendNotificationManager(IMessageBus* bus, UserService* userService)
    : InitializableService(bus), userService(userService) {
    // A restart drops popups that nobody has answered. There may be a choice among them that the player has paid for.
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) {
        knownIds.clear();
        unread.clear();
        refusedReports.clear();
    });
    const auto log = [](const WebError& error) { Logger::Log("Error in NotificationManager: " + error.message); };
    userService->getNotifications.OnError.Connect(this, log);
    userService->setNotificationFetched.OnError.Connect(this, log);
}

void BackendNotificationManager::InitializeSelf() {
    Listen(userService->getNotifications.OnComplete, &BackendNotificationManager::Receive);
    Listen<SimTickMessage>(&BackendNotificationManager::RefreshNotifications);
    Listen<LevelUp>(&BackendNotificationManager::RefreshNotifications);
    Listen<HideLoadingScreenMessage>(&BackendNotificationManager::RefreshNotifications);
}

void BackendNotificationManager::AddNotificationHandler(NotificationType type, BackendNotificationHandler handler) {
    handlers[type] = std::move(handler);
}

void BackendNotificationManager::AddListHandler(NotificationType type, BackendNotificationListHandler handler) {
    listHandlers[type] = std::move(handler);
}

void BackendNotificationManager::RefreshNotifications() { userService->getNotifications(); }

std::vector<int> BackendNotificationManager::FindUnread(NotificationType type, const NewsFilter& isMeant) const {
    std::vector<int> ids;
    for (const auto& [id, news] : unread) {
        if (news.Type == type && isMeant(news.Params)) ids.push_back(id);
    }
    return ids;
}

void BackendNotificationManager::SetNotificationFetched(int id, const Json& parameters, const Object* owner,
                                                        std::function<void()> onFetched) {
    unread.erase(id);
    bus->Publish(NewsReadMessage(this, id));
    Send(id, {parameters, [caller = Reference(owner), onFetched = std::move(onFetched)] {
                  if (onFetched && caller.Alive()) onFetched();
              }});
}

void BackendNotificationManager::Send(int id, const Report& report) {
    const auto tell = [report](int) { report.OnFetched(); };
    const auto keep = [this, id, report](const WebError&) { refusedReports[id] = report; };
    userService->setNotificationFetched.Call(this, tell, keep, id, report.Parameters);
}

// --- Answers

void BackendNotificationManager::Receive(const std::vector<VOBackendNotification>& notifications) {
    ForgetTakenBack(notifications);
    ReportAgain(notifications);
    const std::vector<VOBackendNotification> news = TakeNew(notifications);
    MakePopups(news);
    TellListHandlers(news);
}

// An offer or invitation that somebody has withdrawn before the player heard of it. What is listed again after all, as
// when an answer was broken, is news again.
void BackendNotificationManager::ForgetTakenBack(const std::vector<VOBackendNotification>& notifications) {
    for (const auto& [id, news] : std::map(unread)) {
        if (Contains(notifications, id, &VOBackendNotification::Id)) continue;
        unread.erase(id);
        knownIds.erase(id);
        bus->Publish(NewsReadMessage(this, id));
    }
}

// What the player has read already, but the back end doesn't know: there may be a prize that comes with the report.
// What is no longer among the news was reported all the same; only the answer got lost.
void BackendNotificationManager::ReportAgain(const std::vector<VOBackendNotification>& notifications) {
    for (const auto& [id, report] : std::exchange(refusedReports, {})) {
        const bool isUnread = Contains(notifications, id, &VOBackendNotification::Id);
        isUnread ? Send(id, report) : report.OnFetched();
    }
}

std::vector<VOBackendNotification> BackendNotificationManager::TakeNew(
    const std::vector<VOBackendNotification>& notifications) {
    std::vector<VOBackendNotification> news;
    for (const VOBackendNotification& notification : notifications) {
        const bool isNew = notification.Id == 0 || knownIds.insert(notification.Id).second;
        if (isNew && notification.Id != 0) unread.emplace(notification.Id, notification);
        if (isNew || notification.Type == NotificationType::Advert) news.push_back(notification);
    }
    return news;
}

void BackendNotificationManager::MakePopups(const std::vector<VOBackendNotification>& notifications) {
    std::vector<ShowPopupMessage> popups;
    bool hasAdvert = false;
    for (const VOBackendNotification& notification : notifications) {
        const auto handler = handlers.find(notification.Type);
        if (handler == handlers.end()) continue;
        const bool isAdvert = notification.Type == NotificationType::Advert;
        if (isAdvert && std::exchange(hasAdvert, true)) continue;
        Logger::Attempt(HandlerOf(notification.Type), [&] {
            ShowPopupMessage popup(this, handler->second(notification));
            if (!popup.Config.Data) return;  // There is nothing to show.
            popup.SetDelay(std::max(DelayOf(notification), popup.Config.Data->Delay));
            popup.Notification = notification.Type;
            popup.Id = notification.Id;
            popups.push_back(std::move(popup));
        });
    }
    ListNews(this, popups);
    const auto priority = [](const ShowPopupMessage& popup) { return popup.Config.Data->Priority; };
    std::ranges::stable_sort(popups, std::greater(), priority);
    for (const ShowPopupMessage& popup : popups) bus->Publish(popup);
}

void BackendNotificationManager::TellListHandlers(const std::vector<VOBackendNotification>& notifications) {
    for (const auto& entry : listHandlers) {
        std::vector<VOBackendNotification> ofType;
        std::ranges::copy_if(notifications, std::back_inserter(ofType),
                             [&](const auto& notification) { return notification.Type == entry.first; });
        if (!ofType.empty()) Logger::Attempt(HandlerOf(entry.first), [&] { entry.second(ofType); });
    }
}

}  // namespace Verantis::Core
