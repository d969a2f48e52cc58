// When a popup comes, and whether a banner takes its place: docs/design.md has the rules in a table.

#include <algorithm>
#include <cmath>
#include <functional>

#include "backend/JsonCall.h"
#include "engine/app/Application.h"
#include "engine/widgets/Input.h"
#include "ui/popups/NewsList.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

// All in seconds.
constexpr double Arrival = 30;     // Who has just come reads what has happened; later they have something else to do.
constexpr double UntilNews = 2.5;  // The back end has told them by then.
constexpr double FirstNews = 10;   // So long praise waits for them.

// The pauses that news wait for.
constexpr double AfterTap = 5;
constexpr double AfterTapWhenUrgent = 4;  // A birth, who waits for an answer, and what will soon be no news any more.
constexpr double AfterTapWhenAdvert = 8;
constexpr double AfterTapWhenPraise = 2;  // That comes late.

constexpr double Gathering = 2;      // So long others may join the news.
constexpr double TimeToRejoice = 5;  // At a birth.
constexpr double Old = 30;
constexpr double LongestWait = 10;    // Of somebody else, and of praise, for the end of that.
constexpr double Fresh = 3;           // Praise for what has just been placed comes while the next piece is in hand.
constexpr double BetweenBanners = 1;  // What they cover can be tapped meanwhile.
constexpr double BetweenWords = 5;
constexpr double BetweenTaps = 0.7;  // Of a row of them.
constexpr double Moment = 1;
constexpr double UntilPraise = 1.5;  // For what has been placed: offers of what to do next follow it.

double LastTouch() { return Need(Input::Current()).LastUse(); }
bool IsFresh(const ShowPopupMessage& praise) { return praise.Delay() >= -Fresh; }

}  // namespace

// --- A popup, or a banner

bool PopupManager::IsPlaying() const { return hasReadNews || RealTime() >= arrivedAt + Arrival; }

// Straight into a window.
bool PopupManager::HasGonePastNews() const {
    const bool hadJustCome = !hasReadNews && windowOpenedAt < arrivedAt + Arrival;
    return hadJustCome && std::ranges::any_of(queue, &ShowPopupMessage::IsDueNews);
}

// What would open by itself, in front of the player's next tap: also praise for a task when they have gone on, or hold
// the next tree.
bool PopupManager::IsBanner(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    const bool isTask = data.Priority == PopupPriority::PriorityTasks;
    const bool isLate = isTask ? handsAreFull || !IsFresh(request)
                               : data.Priority < PopupPriority::PriorityTasks && request.Delay() < -LongestWait;
    return data.ClosesAfter > 0 || data.CanWait || (data.IsNews() && IsPlaying()) || (data.IsPraise && isLate);
}

// Banners make way for it.
bool PopupManager::IsDuePopup(const ShowPopupMessage& request) const {
    return request.IsDue() && !request.Config.Data->IsNews() && !IsBanner(request);
}

// --- Now, or later

// To where the player is, and what they do.
bool PopupManager::Fits(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    if (!inOwnPark && !data.ShowInForeignPark) return false;
    const bool isNews = request.Id != 0 || data.Window;  // In its window it counts as an answer.
    if (isNews && RealTime() < writtenAt + BetweenWords) return false;
    const bool isBetween = RealTime() < std::max(watchesUntil, bannerReadAt + BetweenBanners);
    const bool isElsewhere = Navigator::IsWindowOpen() && !data.IsPraise;
    const bool hasJustPlaced = data.IsOffer() && RealTime() < closedAt + UntilPraise;
    if (data.NeedsHands && (handsAreFull || isElsewhere || isBetween || hasJustPlaced)) return false;
    if (!data.IsNews() && !data.IsPraise) return data.ShowWhenWindowOpen() || !Navigator::IsWindowOpen();
    const bool isTime = data.IsNews()       ? IsTimeForNews(request)
                        : IsBanner(request) ? IsTimeForBanner(request)
                                            : IsTimeForPraise(request);
    return isTime && !JsonCall::IsPaymentUnderWay();  // What the player has bought comes first.
}

// Who has just come hears what has happened meanwhile, and only then what they did the last time. And a birth is told
// before the level and the tasks that it has brought.
bool PopupManager::NewsComeFirst(const ShowPopupMessage& praise) const {
    if (RealTime() < arrivedAt + UntilNews) return true;
    const PopupPriority kind = praise.Config.Data->Priority;
    const bool isLevel = kind == PopupPriority::PriorityLevelup;
    const auto tellsOfLevel = [](const ShowPopupMessage& each) {
        return each.Config.Data->Priority == PopupPriority::PriorityLevelup;
    };
    if (kind == PopupPriority::PriorityLevelupCardselect && std::ranges::any_of(queue, tellsOfLevel)) return true;
    if (isLevel && !praise.FollowsTap && praise.Delay() > -Moment) return true;  // They are being asked for.
    if (active && active->Request.Config.Data->IsGreatNews() && !HasBannerFor(TimeToRejoice)) return true;
    const bool hasJustCome = RealTime() < arrivedAt + FirstNews;
    return std::ranges::any_of(queue, [&](const ShowPopupMessage& news) {
        const bool hasBroughtIt = news.Config.Data->IsGreatNews() && news.Delay() > -LongestWait &&
                                  std::abs(praise.DueTime - news.DueTime) < Gathering;
        return news.IsDueNews() && (hasJustCome || hasBroughtIt);
    });
}

// That praises.
bool PopupManager::IsTimeForBanner(const ShowPopupMessage& praise) const {
    const bool isElsewhere = Navigator::IsWindowOpen() && !(IsFresh(praise) && IsEarnedInWindow(praise));
    const bool isLookingElsewhere = ChoosesNow() && !(IsFresh(praise) && praise.FollowsTap);
    if (isLoading || isLookingElsewhere || isElsewhere) return false;
    if (RealTime() < watchesUntil || NewsComeFirst(praise)) return false;
    if (!IsFresh(praise) && RealTime() < bannerReadAt + BetweenBanners) return false;
    const auto isDuePopup = std::bind_front(&PopupManager::IsDuePopup, this);
    return !praise.Config.Data->CanWait || std::ranges::none_of(queue, isDuePopup);  // As the level that brings a task.
}

// A small deed is praised before the level that it has brought. Late praise interrupts what the player goes after by
// now, unless they have just read something anyway.
bool PopupManager::IsTimeForPraise(const ShowPopupMessage& praise) const {
    const INotificationData& data = *praise.Config.Data;
    if (handsAreFull || isLoading || RealTime() < watchesUntil) return false;
    if (IsPraiseBeingRead() || NewsComeFirst(praise)) return false;
    const bool hasLedToWindow = Navigator::IsWindowOpen() && windowOpenedAt >= shownAt;
    const bool isNext = RealTime() < closedAt + Moment && !hasLedToWindow;
    const bool isPicked = active && &praise == &active->Request;  // A tap more doesn't put it off again.
    const bool isBetweenTaps = isNext || isPicked || (IsFresh(praise) && RealTime() >= LastTouch() + BetweenTaps);
    if (!Navigator::IsWindowOpen()) return isBetweenTaps || PlayerRests(AfterTapWhenPraise);
    return data.ShowWhenWindowOpen() && IsEarnedInWindow(praise) && isBetweenTaps;
}

bool PopupManager::IsEarnedInWindow(const ShowPopupMessage& praise) const {
    return praise.FollowsTap && praise.DueTime >= windowOpenedAt + Moment;
}

// It has opened by itself while a park was loading. What the player has reached before counts as done there.
void PopupManager::PraiseInWindow() {
    for (ShowPopupMessage& request : queue) {
        if (!request.Config.Data->IsPraise) continue;
        request.SetDelay(Moment);
        request.FollowsTap = true;
    }
}

bool PopupManager::IsTimeForNews(const ShowPopupMessage& news) const {
    const bool hasJustCome = LastTouch() < arrivedAt && RealTime() < arrivedAt + FirstNews;
    if (isLoading || news.Delay() > (hasJustCome ? -Moment : -Gathering) || RealTime() < watchesUntil) return false;
    if (hasJustCome) return PlayerRests(0) && RealTime() >= quietUntil && HaveAllNewsCome();
    const INotificationData& data = *news.Config.Data;
    const bool isGreat = data.ShowFireworks || (data.SomebodyWaits && news.Delay() <= -LongestWait);
    const bool isUrgent = isGreat || news.Delay() <= -(IsBanner(news) ? LongestWait : Old);
    const bool isAdvert = data.Priority <= PopupPriority::PriorityBuffs;
    const bool isMorning = !IsPlaying() && news.Config.Type == TypeId::Of<NewsListNotification>();
    const double restForBanner = isUrgent ? 0 : AfterTapWhenPraise;
    const double rest = IsBanner(news) ? restForBanner
                        : isAdvert     ? AfterTapWhenAdvert
                        : isMorning    ? AfterTapWhenPraise  // The first thing that they do is to tap some animal.
                        : isUrgent     ? AfterTapWhenUrgent
                                       : AfterTap;
    return PlayerRests(rest) && (isGreat || RealTime() >= quietUntil);
}

// Births and finds of the night are worked out one after the other when the game begins, and all belong into one list.
bool PopupManager::HaveAllNewsCome() const {
    return RealTime() >= arrivedAt + UntilNews && std::ranges::none_of(queue, [](const ShowPopupMessage& news) {
               return news.IsDueNews() && news.Delay() > -Moment;
           });
}

// Who leaves the menu open has chosen, or gone.
bool PopupManager::ChoosesNow() const {
    constexpr double LongestChoice = 10;
    return isChoosing && RealTime() < LastTouch() + LongestChoice;
}

bool PopupManager::PlayerRests(double seconds) const {
    return !handsAreFull && !ChoosesNow() && !Navigator::IsWindowOpen() && RealTime() >= LastTouch() + seconds;
}

}  // namespace Verantis::Core
