#include "ui/popups/NewsList.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

const BackendNotificationData* ShortNews(const NotificationConfig& config) {
    const auto* data = dynamic_cast<const BackendNotificationData*>(config.Data.get());
    return data && !data->InShort.empty() ? data : nullptr;
}

bool ReadsSame(const NotificationConfig& one, const NotificationConfig& other) {
    const BackendNotificationData& first = Need(ShortNews(one));
    const BackendNotificationData& second = Need(ShortNews(other));
    return first.Title == second.Title && first.InShort == second.InShort;
}

bool AsksNothing(const NotificationConfig& config) { return config.Buttons && config.Buttons->size() == 1; }

bool MayBeListed(const ShowPopupMessage& popup, const std::vector<ShowPopupMessage>& all) {
    const BackendNotificationData* data = ShortNews(popup.Config);
    if (!data || popup.Delay() > 0) return false;
    if (!data->OnlyWithItsKind) return AsksNothing(popup.Config);
    return std::ranges::count(all, popup.Notification, &ShowPopupMessage::Notification) > 1;
}

// Who asked something leads to where all of them are answered: "All staff".
std::vector<std::shared_ptr<NotificationButton>> ButtonsFor(const std::vector<NotificationConfig>& news) {
    std::vector buttons{TextButton("alert_button_ok")};
    const auto question = std::ranges::find_if_not(news, AsksNothing);
    if (question != news.end() && question->Buttons) buttons.push_back(question->Buttons->back());
    return buttons;
}

}  // namespace

static const Views<NewsEntry, NewsListNotification> knownNewsList;

void ListNews(Object* sender, std::vector<ShowPopupMessage>& popups) {
    auto list = std::make_shared<NewsListData>();
    std::vector<ShowPopupMessage> others;
    for (const ShowPopupMessage& popup : popups) {
        if (const auto* earlier = dynamic_cast<const NewsListData*>(popup.Config.Data.get())) {
            list->News.insert(list->News.end(), earlier->News.begin(), earlier->News.end());
            list->Priority = std::max(list->Priority, earlier->Priority);
            list->ShowFireworks = list->ShowFireworks || earlier->ShowFireworks;
            continue;
        }
        if (!MayBeListed(popup, popups)) {
            others.push_back(popup);
            continue;
        }
        list->News.push_back(popup.Config);
        list->Priority = std::max(list->Priority, popup.Config.Data->Priority);
        list->ShowFireworks = list->ShowFireworks || popup.Config.Data->ShowFireworks;
    }
    if (list->News.size() < 2) return;
    std::ranges::stable_sort(list->News, std::greater(), [](const auto& news) { return news.Data->Priority; });
    popups = std::move(others);
    popups.insert(popups.begin(), Popup<NewsListNotification>(sender, list, ButtonsFor(list->News)));
}

bool ForgetNews(const ShowPopupMessage& popup, int id) {
    auto* list = dynamic_cast<NewsListData*>(popup.Config.Data.get());
    if (!list) return popup.Id == id;
    std::erase_if(list->News, [id](const NotificationConfig& news) { return Need(ShortNews(news)).Id == id; });
    return list->News.empty();
}

PopupPriority PriorityOfNews(TypeId window, PopupPriority elsewhere) {
    const Navigator* navigator = Navigator::Instance();
    const bool isThere = navigator && Contains(navigator->OpenWindows(), window);
    return isThere ? PopupPriority::PriorityUserInteraction : elsewhere;
}

// --- One of them

void NewsEntry::Bind(Bindings& bind) { bind("Icon", icon)("Headline", headline)("Text", text); }

void NewsEntry::SetData(const SameNews& news) {
    const BackendNotificationData& data = Need(ShortNews(news.front()));
    headline->SetText(data.Title + (news.size() > 1 ? " (" + std::to_string(news.size()) + "x)" : ""));
    text->SetText(data.InShort);
    icon->SetSpriteName(data.Icon.empty() ? NotificationIcons::Default : data.Icon);
    if (data.Picture) data.Picture(*icon);
}

// --- The list

void NewsListNotification::Bind(Bindings& bind) { bind("Entries", entries); }

void NewsListNotification::ProcessData(NewsListData& data) {
    std::vector<SameNews> all;
    for (const NotificationConfig& news : data.News) {
        const auto same =
            std::ranges::find_if(all, [&](const SameNews& each) { return ReadsSame(each.front(), news); });
        same == all.end() ? all.push_back({news}) : same->push_back(news);
    }
    entries.UpdateData(std::move(all));
}

void NewsListNotification::Close() {
    if (GetData() && !Closing()) {
        for (const SameNews& same : entries.Items()) {
            for (const NotificationConfig& news : same) Guard("News", [&] { Finish(news); });
        }
    }
    AbstractNotification::Close();
}

void NewsListNotification::Finish(const NotificationConfig& news) {
    const int id = Need(ShortNews(news)).Id;
    if (id != 0) Service<IBackendNotificationManager>()->SetNotificationFetched(id);
    if (AsksNothing(news)) news.Buttons->front()->OnClickHandler(*this);
    if (news.Data->OnClose) news.Data->OnClose(*this);
}

std::shared_ptr<INotificationData> NewsListNotification::ExampleData() const {
    auto data = std::make_shared<NewsListData>();
    for (const char* icon : {NotificationIcons::BoosterPack, NotificationIcons::FullStar}) {
        auto news = std::make_shared<BackendNotificationData>();
        news->Title = Loca::Get("alert_button_ok");
        news->InShort = Loca::Get("loading_screen_tipp_1");
        news->Icon = icon;
        data->News.push_back({{}, {}, news});
    }
    return data;
}

}  // namespace Verantis::Core
