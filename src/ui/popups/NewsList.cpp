/*
 * Joins short news into one list and turns what needs no answer into banners. ListNews takes
 * suitable popups out of the queue and puts a single NewsListData in front; TellInPassing divides
 * it into banners of one or two lines, unless something in it asks a question. SplitForWindow
 * takes a list apart when one of its news awaits a window that is open. The list keeps the whole
 * configuration of each news, so FinishAll can still report and close them one by one. Lines are
 * grouped afresh for each showing, because news may become untrue while it waits.
 */
#include "ui/popups/NewsList.h"

#include <algorithm>

#include "engine/base/Contains.h"
#include "engine/base/Log.h"
#include "engine/data/Text.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

// The ticket into a list: data from the back end with a short text. The functions below call Need
// on the result, so whatever is put into NewsListData::News must pass this test first.
const BackendNotificationData* ShortNews(const NotificationConfig& config) {
    const auto* data = dynamic_cast<const BackendNotificationData*>(config.Data.get());
    return data && !data->InShort.empty() ? data : nullptr;
}

bool ReadsSame(const NotificationConfig& one, const NotificationConfig& other) {
    const BackendNotificationData& first = Need(ShortNews(one));
    const BackendNotificationData& second = Need(ShortNews(other));
    // News with a common Shared.Text form one line although their own short texts differ, because
    // TextOf can name all of them in it. An empty Shared.Text never joins anything.
    const bool shareLine = !first.Shared.Text.empty() && first.Shared.Text == second.Shared.Text;
    return first.Title == second.Title && (shareLine || first.InShort == second.InShort);
}

// Exactly one button. No button list, an empty one or two buttons all count as a question.
bool AsksNothing(const NotificationConfig& config) { return config.Buttons && config.Buttons->size() == 1; }

// Praise comes at once, and in its own words. Questions only stand among others of their kind. That somebody of the
// staff has left must not wait for the end of all other news: until then their work is undone.
bool MayBeListed(const ShowPopupMessage& popup, const std::vector<ShowPopupMessage>& all) {
    const INotificationData& data = *popup.Config.Data;
    if (!ShortNews(popup.Config) || !popup.IsDue() || (data.IsPraise && !data.IsWelcome())) return false;
    const auto isMore = [](const ShowPopupMessage& each) {
        return each.Config.Data->ClosesAfter <= 0 && AsksNothing(each.Config);
    };
    // News that closes by itself is listed only if some other popup stays open and asks nothing.
    if (data.ClosesAfter > 0 && std::ranges::none_of(all, isMore)) return false;  // A question stays one.
    // The count includes the popup itself, so a question needs a second one of its type to be
    // listed.
    return AsksNothing(popup.Config) || popup.Notification == NotificationType::EmployeeExpired ||
           std::ranges::count(all, popup.Notification, &ShowPopupMessage::Notification) > 1;
}

bool IsSaidInPassing(const NotificationConfig& news) { return ShortNews(news) && AsksNothing(news); }

bool HasBecomeUntrue(const NotificationConfig& news) { return news.Data->IsOver && news.Data->IsOver(); }

// Those that are still true.
std::vector<SameNews> Group(const std::vector<NotificationConfig>& news) {
    std::vector<SameNews> all;
    for (const NotificationConfig& each : news) {
        if (HasBecomeUntrue(each)) continue;
        // Comparing with the first of each group is enough. Lines keep the order in which they
        // first appear: A, B, A becomes a line of two A and a line of one B.
        const auto same =
            std::ranges::find_if(all, [&](const SameNews& other) { return ReadsSame(other.front(), each); });
        same == all.end() ? all.push_back({each}) : same->push_back(each);
    }
    return all;
}

std::string Counted(const std::string& text, size_t count) {
    return text + (count > 1 ? " (" + std::to_string(count) + "x)" : "");
}

std::string HeadlineOf(const SameNews& news) {
    // Where the line lists names, the count stands beside each name instead, so the headline stays
    // without one.
    const bool namesEach = !Need(ShortNews(news.front())).Shared.Text.empty();
    return Counted(news.front().Data->Title, namesEach ? 1 : news.size());
}

std::string Enumerated(std::vector<std::string> names) {
    if (names.size() < 2) return Join(names, ", ");
    const std::string last = names.back();
    names.pop_back();
    // A, B and C are passed on as "A, B" and "C", so that each language can put its own word
    // before the last. A single name is returned as it is, and no names give an empty text.
    return Loca::Get("news_list_names", {{"names", Join(names, ", ")}, {"last", last}});
}

std::string TextOf(const SameNews& news) {
    const auto nameOf = [](const NotificationConfig& each) { return Need(ShortNews(each)).Shared.Name; };
    std::vector<std::string> names;
    for (const NotificationConfig& each : news) {
        // Mia, Leo, Mia becomes "Mia (2x)" and "Leo": the second Mia yields the same text again
        // and is skipped below.
        const std::string name = Counted(nameOf(each), std::ranges::count(news, nameOf(each), nameOf));
        if (!Contains(names, name)) names.push_back(name);
    }
    const BackendNotificationData& first = Need(ShortNews(news.front()));
    const bool areSeveral = news.size() > 1 && !first.Shared.Text.empty();
    // Without a shared line, the first short text speaks for all, since ReadsSame has joined them
    // by that very text.
    return areSeveral ? Loca::Get(first.Shared.Text, {{"names", Enumerated(names)}}) : first.InShort;
}

// Who asked something leads to where all of them are answered: "All staff".
std::vector<std::shared_ptr<NotificationButton>> ButtonsFor(const std::vector<NotificationConfig>& news) {
    std::vector buttons{TextButton("alert_button_ok")};
    const auto question = std::ranges::find_if_not(news, AsksNothing);
    // Only the first question lends its button, the last one it has. Those with no button list of
    // their own add nothing to the OK.
    if (question != news.end() && question->Buttons) buttons.push_back(question->Buttons->back());
    return buttons;
}

void FinishAll(const std::vector<NotificationConfig>& all, INotification& popup) {
    for (const NotificationConfig& news : all) {
        // Guarded one by one, so that a callback that fails doesn't leave the rest unreported.
        Guard("News", [&] {
            const int id = Need(ShortNews(news)).Id;
            if (id != 0) Service<IBackendNotificationManager>()->SetNotificationFetched(id);
            // Closing the list counts as a tap on the only button. For a question nothing is
            // tapped, as the player has chosen nothing.
            if (AsksNothing(news)) news.Buttons->front()->OnClickHandler(popup);
            if (news.Data->OnClose) news.Data->OnClose(popup);
        });
    }
}

}  // namespace

static const Views<NewsEntry, NewsListNotification, NewsBanner> knownNewsList;

NewsListData::NewsListData() {
    Priority = PopupPriority::PriorityEmailReminder;
    // Works on a copy, because reporting a notification announces it as read, and ForgetNews may
    // then erase entries from News during the loop. Both callbacks hold this, so share the data by
    // pointer: a copied object would still act on the News of the first.
    OnClose = [this](INotification& popup) { FinishAll(std::vector(News), popup); };
    NeedsOnClose = true;
    // Also true for an empty list.
    IsOver = [this] { return std::ranges::all_of(News, HasBecomeUntrue); };
}

void NewsListData::Add(const std::vector<NotificationConfig>& more) {
    for (const NotificationConfig& news : more) {
        News.push_back(news);
        Priority = std::max(Priority, news.Data->Priority);
        ShowFireworks = ShowFireworks || news.Data->ShowFireworks;
    }
}

// First babies, the rarest before the others.
static std::vector<const BackendNotificationData*> WelcomesAmong(const std::vector<ShowPopupMessage>& popups) {
    std::vector<const BackendNotificationData*> welcomes;
    for (const ShowPopupMessage& popup : popups) {
        const auto* data = dynamic_cast<const BackendNotificationData*>(popup.Config.Data.get());
        if (data && data->IsWelcome()) welcomes.push_back(data);
    }
    std::ranges::stable_sort(welcomes, std::greater(), &BackendNotificationData::Rarity);
    return welcomes;
}

void ListNews(Object* sender, std::vector<ShowPopupMessage>& popups) {
    constexpr size_t MostWelcomes = 2;  // In a row.
    std::vector<const BackendNotificationData*> welcomes = WelcomesAmong(popups);
    // With three welcomes, two keep their own popups, and the third may form a list even if it is
    // the only line. Otherwise a list takes at least two popups.
    const size_t shortest = welcomes.size() > MostWelcomes ? 1 : 2;  // Lines.
    welcomes.resize(std::min(welcomes.size(), MostWelcomes));
    auto list = std::make_shared<NewsListData>();
    std::vector<ShowPopupMessage> others;
    for (const ShowPopupMessage& popup : popups) {
        if (const auto* earlier = dynamic_cast<const NewsListData*>(popup.Config.Data.get())) {
            // Takes over the entries, not the list itself, so lists never nest.
            list->Add(earlier->News);
        } else if (!Contains(welcomes, popup.Config.Data.get()) && MayBeListed(popup, popups)) {
            list->Add({popup.Config});
        } else {
            others.push_back(popup);
        }
    }
    // An earlier list counts as one popup here, however many entries it has. Alone it falls short
    // of two and stays as it was; with one new entry it is built anew. Nothing in popups has been
    // changed up to this point.
    if (popups.size() - others.size() < shortest) return;  // There is nothing to join.
    std::ranges::stable_sort(list->News, std::greater(), [](const auto& news) {
        using enum PopupPriority;
        const PopupPriority kind = news.Data->Priority;  // A welcome, the babies, and the booster of the day.
        // The flag is compared first, so these three kinds lead even if another has a higher
        // priority. Within each half the priority decides, and equal ones keep their order.
        return std::pair(kind == PriorityInactivityGift || kind == PriorityBreeding || kind == PriorityBuffs, kind);
    });
    popups = std::move(others);
    popups.insert(popups.begin(), Popup<NewsListNotification>(sender, list, ButtonsFor(list->News)));
}

bool AwaitsReport(const ShowPopupMessage& popup) {
    const auto* list = dynamic_cast<const NewsListData*>(popup.Config.Data.get());
    // A list has to look at its entries, since their ids aren't in its own message.
    if (!list) return popup.Id != 0 || popup.Config.Data->SomebodyWaits;
    return std::ranges::any_of(list->News, [](const auto& news) { return Need(ShortNews(news)).Id != 0; });
}

bool ForgetNews(const ShowPopupMessage& popup, int id) {
    auto* list = dynamic_cast<NewsListData*>(popup.Config.Data.get());
    if (!list) return popup.Id == id;
    // Erases from the data that every holder of the list shares, so a copy of the message loses
    // the entry too. True means that nothing is left to tell.
    std::erase_if(list->News, [id](const NotificationConfig& news) { return Need(ShortNews(news)).Id == id; });
    return list->News.empty();
}

// One of a list, in a popup of its own.
static ShowPopupMessage Alone(const NotificationConfig& news, ShowPopupMessage list) {
    // The rest of the message, such as its delay, is inherited from the list.
    list.Config = news;
    list.Id = Need(ShortNews(news)).Id;
    return list;
}

void SplitForWindow(std::vector<ShowPopupMessage>& popups) {
    const auto isAwaited = [](const NotificationConfig& news) {
        return news.Data->AwaitsWindow && Navigator::IsOpen(news.Data->Window);
    };
    // The exchange empties popups first, so that the loop can refill it while it walks through the
    // old ones.
    for (ShowPopupMessage popup : std::exchange(popups, {})) {
        const auto list = std::dynamic_pointer_cast<NewsListData>(popup.Config.Data);
        if (!list || std::ranges::none_of(list->News, isAwaited)) {
            popups.push_back(popup);
            continue;
        }
        popup.ComesBack = false;
        for (const NotificationConfig& news : list->News) popups.push_back(Alone(news, popup));
    }
}

// Some of them may have become untrue since they were joined.
static void Describe(NewsListData& banner) {
    const std::vector<SameNews> lines = Group(banner.News);
    // If nothing is true any more, the banner keeps its former words.
    if (lines.empty()) return;
    const INotificationData& first = *lines.front().front().Data;
    banner.Title = lines.size() > 1 ? Loca::Get("news_list_title") : HeadlineOf(lines.front());
    banner.Icon = first.Icon;
    banner.Picture = first.Picture;
    banner.Window = first.Window;
    std::vector<std::string> texts;
    // The title, icon and window come from the first line; dots mark the lines only where there
    // are several.
    for (const SameNews& line : lines) texts.push_back((lines.size() > 1 ? "• " : "") + TextOf(line));
    banner.Content = Join(texts, "\n");
}

static NotificationConfig BannerWith(Object* sender, const std::vector<SameNews>& lines) {
    auto banner = std::make_shared<NewsListData>();
    banner->ClosesAfter = 6;
    for (const SameNews& line : lines) banner->Add(line);
    // Must follow the adding, for it builds the words from News. NewsBanner does it once more when
    // it is shown.
    Describe(*banner);
    return Popup<NewsBanner>(sender, banner, ButtonsFor(banner->News)).Config;
}

// Great moments, as a birth: each has a popup of its own.
static std::vector<ShowPopupMessage> TakeGreat(const ShowPopupMessage& popup, std::vector<NotificationConfig>& news) {
    std::vector<ShowPopupMessage> great;
    std::erase_if(news, [&](const NotificationConfig& each) {
        // News without a short text stays behind, because Alone needs it to find the id.
        if (!each.Data->ShowFireworks || !ShortNews(each)) return false;
        great.push_back(Alone(each, popup));
        return true;
    });
    return great;
}

// Together with the next one, if both can be read in passing.
static std::vector<SameNews> TakeForBanner(std::vector<SameNews>& lines) {
    // Needs at least one line. Texts of 60 and 70 share a banner, as 130 is still allowed; with 60
    // and 71 the first goes alone. Headlines aren't counted.
    const bool isPair =
        lines.size() > 1 && TextOf(lines[0]).size() + TextOf(lines[1]).size() <= BannerNotification::LongestText;
    const auto end = lines.begin() + (isPair ? 2 : 1);
    std::vector<SameNews> taken(lines.begin(), end);
    lines.erase(lines.begin(), end);
    return taken;
}

void TellInPassing(Object* sender, std::vector<ShowPopupMessage>& popups) {
    for (ShowPopupMessage popup : std::exchange(popups, {})) {
        auto* list = dynamic_cast<NewsListData*>(popup.Config.Data.get());
        // A popup that is no list is treated as a list of one.
        std::vector news = list ? list->News : std::vector{popup.Config};
        std::ranges::move(TakeGreat(popup, news), std::back_inserter(popups));
        // What has got a popup of its own must leave the list, or it would be told twice.
        if (list) list->News = news;
        if (!std::ranges::all_of(news, IsSaidInPassing)) {
            if (list) Describe(*list);  // Its banner opens it.
            popups.push_back(popup);
            continue;
        }
        // Five short lines make three banners: two, two and one. If all news was taken as great
        // moments or has become untrue, there are no lines and the popup disappears.
        for (std::vector<SameNews> lines = Group(news); !lines.empty();) {
            popup.Config = BannerWith(sender, TakeForBanner(lines));
            popups.push_back(popup);
        }
    }
}

// --- One of them

void NewsEntry::Bind(Bindings& bind) { bind("Icon", icon)("Headline", headline)("Text", text); }

void NewsEntry::SetData(const SameNews& news) {
    const BackendNotificationData& data = Need(ShortNews(news.front()));
    headline->SetText(HeadlineOf(news));
    text->SetText(TextOf(news));
    icon->SetSpriteName(data.Icon.empty() ? NotificationIcons::Default : data.Icon);
    if (data.Picture) data.Picture(*icon);
}

// --- The list

static std::shared_ptr<INotificationData> ExampleNews() {
    auto data = std::make_shared<NewsListData>();
    data->Content = Loca::Get("loading_screen_tipp_1");
    for (const char* icon : {NotificationIcons::BoosterPack, NotificationIcons::FullStar}) {
        auto news = std::make_shared<BackendNotificationData>();
        news->Title = Loca::Get("alert_button_ok");
        news->InShort = Loca::Get("loading_screen_tipp_1");
        news->Icon = icon;
        // Without an id and buttons, so that closing the example reports nothing and taps nothing.
        data->News.push_back({{}, {}, news});
    }
    return data;
}

std::shared_ptr<INotificationData> NewsListNotification::ExampleData() const { return ExampleNews(); }
std::shared_ptr<INotificationData> NewsBanner::ExampleData() const { return ExampleNews(); }

void NewsBanner::ProcessData(INotificationData& data) {
    // Comes before the base class, which copies the content and icon into its widgets. Other data
    // than a NewsListData makes the cast throw.
    Describe(dynamic_cast<NewsListData&>(data));
    BannerNotification::ProcessData(data);
}

void NewsListNotification::Bind(Bindings& bind) { bind("Entries", entries); }

// One entry for each line, not for each news: those that read the same share it, and untrue ones
// are left out.
void NewsListNotification::ProcessData(NewsListData& data) { entries.UpdateData(Group(data.News)); }

}  // namespace Verantis::Core
