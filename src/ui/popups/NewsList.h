#pragma once

#include "ui/parts/ListProvider.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"

namespace Verantis::Core {

class NewsListData : public INotificationData {
public:
    NewsListData();
    NewsListData(const NewsListData&) = delete;
    void Add(const std::vector<NotificationConfig>& more);  // It gets as important as the most important of them.
    std::vector<NotificationConfig> News;  // Closing it does for each what its own popup would have done.
};

// Those of one kind, as of ten babies that have grown up: it is said once.
using SameNews = std::vector<NotificationConfig>;

// What came while the player was away makes one popup: the news that can be said in short. Others keep theirs.
void ListNews(Object* sender, std::vector<ShowPopupMessage>& popups);

// One by one again, if the player has opened the window that one of them awaits.
void SplitForWindow(std::vector<ShowPopupMessage>& popups);

// The back end waits for it to be read, or another player for the answer.
bool AwaitsReport(const ShowPopupMessage& popup);

// The player has learned of it elsewhere. True: this popup has nothing else to tell.
bool ForgetNews(const ShowPopupMessage& popup, int id);

// A picture, what it says, and how often.
class NewsEntry : public ViewModelBehavior {
public:
    void SetData(const SameNews& news);
    void Bind(Bindings& bind) override;

private:
    Ref<Image> icon;
    Ref<Label> headline;
    Ref<Label> text;
};

class NewsListNotification : public AbstractNotification<NewsListData> {
public:
    void Bind(Bindings& bind) override;
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(NewsListData& data) override;

private:
    ListProvider<NewsEntry, SameNews> entries;
};

// Who plays hears them at the upper edge, and goes on below.
class NewsBanner : public BannerNotification {
public:
    std::shared_ptr<INotificationData> ExampleData() const override;

protected:
    void ProcessData(INotificationData& data) override;
};
void TellInPassing(Object* sender, std::vector<ShowPopupMessage>& popups);

}  // namespace Verantis::Core
