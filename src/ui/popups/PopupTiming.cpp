// When a popup comes, and whether a banner takes its place: docs/design.md has the rules in a table.

#include <algorithm>
#include <cmath>
#include <tuple>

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
constexpr double FirstNews = 10;   // So long, at the most, praise waits until they are read.

// The pauses that news wait for.
constexpr double AfterTap = 5;
constexpr double AfterTapWhenUrgent = 4;  // A birth, who waits for an answer, and what will soon be no news any more.
constexpr double AfterTapWhenAdvert = 8;
constexpr double AfterTapWhenPraise = 2;  // That comes late.

constexpr double Gathering = 2;      // So long others may join the news.
constexpr double TimeToRejoice = 3;  // At a birth.
constexpr double Old = 30;
constexpr double LongestWait = 10;      // Of somebody else, and of praise, for the end of that.
constexpr double Fresh = 4;             // Praise: other praise may have stood before it.
constexpr double BetweenBanners = 0.5;  // What they cover can be tapped meanwhile.
constexpr double AfterBanner = 5;       // What has time comes then.
constexpr double BetweenTaps = 0.7;     // Of a row of them.
constexpr double Moment = 1;
constexpr double UntilPraise = 1.5;  // For what has been placed: offers of what to do next follow it, and news.

bool IsFresh(const ShowPopupMessage& praise) { return praise.Delay() >= -Fresh; }
bool IsList(const ShowPopupMessage& news) { return news.Config.Type == TypeId::Of<NewsListNotification>(); }

}  // namespace

// --- A popup, or a banner

bool PopupManager::IsPlaying() const { return hasReadNews || RealTime() >= arrivedAt + Arrival; }

// Straight into a window.
bool PopupManager::HasGonePastNews() const {
    const bool hadJustCome = !hasReadNews && windowOpenedAt < arrivedAt + Arrival;
    return hadJustCome && std::ranges::any_of(queue, &ShowPopupMessage::IsDueNews);
}

// What would open by itself, in front of the player's next tap: also praise for a task while they look at a window, or
// hold the next tree. As soon as they put that down, the popup follows.
bool PopupManager::IsBanner(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    const bool isTask = data.Priority == PopupPriority::PriorityTasks;
    const bool isBusy = player.HandsAreFull() || Navigator::IsWindowOpen();
    const bool isSmall = data.Priority < PopupPriority::PriorityTasks && !data.ShowFireworks;
    const bool isLate = isTask ? !request.WasBanner && isBusy : isSmall && request.Delay() < -LongestWait;
    return data.ClosesAfter > 0 || data.CanWait || (data.IsNews() && IsPlaying()) || (data.IsPraise && isLate);
}

// Banners make way for it.
bool PopupManager::IsDuePopup(const ShowPopupMessage& request) const {
    return request.IsDue() && !request.Config.Data->IsNews() && !IsBanner(request);
}

// --- Who may speak

// The player visits a friend.
bool PopupManager::WaitsForHome(const ShowPopupMessage& request) const {
    return !inOwnPark && !request.Config.Data->ShowInForeignPark;
}

// Answers always may. All others ask what the player does, how long they have rested, and who goes first.
bool PopupManager::Fits(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    if (WaitsForHome(request) || (request.AwaitsTouch && PlayerActivity::LastTouch() < request.DueTime)) return false;
    const bool isNews = request.Id != 0 || data.Window;  // In its window it counts as an answer.
    const bool isBusy = player.Writes() || (data.IsAnswer() && player.HandsAreFull());
    if (isNews && isBusy && !request.Interrupts) return false;
    if (data.IsAnswer()) return data.ShowWhenWindowOpen() || !Navigator::IsWindowOpen();
    return MaySpeak(request) && HasPause(request) && !OthersGoFirst(request) &&
           !JsonCall::IsPaymentUnderWay();  // What the player has bought comes first.
}

// Whoever does something hears only praise for that, but in passing while they build. And nothing new disturbs the
// tutorial.
bool PopupManager::MaySpeak(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    using enum PlayerActivity::Kind;
    const PlayerActivity::Kind activity = player.Now();
    if (isAbsent && IsBanner(request) && !data.IsPraise) return false;
    if (activity == Rests) return true;
    if (activity == Learns) return data.IsPraise || !IsPlaying();
    if (activity == Places) return MaySpeakInPassing(request);
    if (activity == Watches || !data.IsPraise) return false;
    if (activity == IsInWindow && request.ComesBack) return false;  // It would cover the next window's title, too.
    if (activity == IsInWindow && MaySpeakInWindow(request)) return true;
    if (!request.FollowsDeed || !(IsFresh(request) || IsNext(request))) return false;
    const bool wasEarnedThere = request.DueTime >= windowOpenedAt + Moment;
    return activity == Chooses || (data.ShowWhenWindowOpen() && (wasEarnedThere || IsBanner(request)));
}

// Whoever opens the shop right after a deed would hear of their new level a minute later. What the staff earns covers
// no window.
bool PopupManager::MaySpeakInWindow(const ShowPopupMessage& praise) const {
    const INotificationData& data = *praise.Config.Data;
    const bool isExpected = praise.FollowsDeed && praise.Delay() > -LongestWait;
    return (isExpected || IsBanner(praise)) && !data.NeedsHands && data.ShowWhenWindowOpen() &&
           RealTime() >= PlayerActivity::LastTouch() + AfterTapWhenPraise;
}

// Who decorates for minutes wants to know what their zoo has finished. Births deserve free hands.
bool PopupManager::MaySpeakInPassing(const ShowPopupMessage& request) const {
    using enum PopupPriority;
    const INotificationData& data = *request.Config.Data;
    if (!IsBanner(request) || data.NeedsHands) return false;
    if (data.IsPraise) return data.Priority != PriorityNewTasks;
    const bool isOfZoo = data.Priority == PriorityBreeding || data.Priority == PriorityBreedingTask;
    return isOfZoo && !data.ShowFireworks && request.Delay() <= -LongestWait;
}

// Since the last touch, and the last words.
bool PopupManager::HasPause(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    if (data.IsNews()) return HasPauseForNews(request);
    const bool followsInvitation = data.NeedsHands && hasInvited && !request.ComesBack;  // And would get its taps.
    if (data.IsOffer() || followsInvitation) return HasPauseForOffer(data);
    if (IsBanner(request))
        return IsFresh(request) || RealTime() >= bannerReadAt + (data.CanWait ? AfterBanner : BetweenBanners);
    const double pause = IsFresh(request) ? BetweenTaps : AfterTapWhenPraise;
    return IsNext(request) || RealTime() >= std::max(PlayerActivity::LastTouch() + pause, player.EndOfRow());
}

// The last deed's praise would push it away, and the button of another one may have been at the same place.
bool PopupManager::HasPauseForOffer(const INotificationData& offer) const {
    const double afterBanner = hasInvited || offer.CanWait ? AfterBanner : BetweenBanners;
    const double pause = bannerReadAt == closedAt ? afterBanner : UntilPraise;
    return RealTime() >= std::max(Need(Input::Current()).LastDeed() + UntilPraise, closedAt + pause);
}

// The player has just read something else, or it is picked already: a tap more doesn't put it off.
bool PopupManager::IsNext(const ShowPopupMessage& praise) const {
    const bool hasLedToWindow = Navigator::IsWindowOpen() && windowOpenedAt >= shownAt;
    return (RealTime() < closedAt + Moment && !hasLedToWindow) || (active && &praise == &active->Request);
}

bool PopupManager::HasPauseForNews(const ShowPopupMessage& news) const {
    if (news.ComesBack || FollowsWelcome()) return true;  // It had one.
    const bool hasJustCome = PlayerActivity::LastTouch() < arrivedAt && RealTime() < arrivedAt + FirstNews;
    const INotificationData& data = *news.Config.Data;
    if (news.Delay() > -(hasJustCome || data.IsGreatNews() ? Moment : Gathering)) return false;
    if (hasJustCome) return RealTime() >= quietUntil && HaveAllNewsCome();
    const bool isGreat = data.ShowFireworks || (data.SomebodyWaits && news.Delay() <= -LongestWait);
    const bool isUrgent = isGreat || news.Delay() <= -(IsBanner(news) ? LongestWait : Old);
    const double quietEnd = data.ShowFireworks ? LongAgo : isGreat ? closedAt + UntilPraise : quietUntil;
    return RealTime() >= std::max(PlayerActivity::LastTouch() + RestBefore(news, isUrgent), quietEnd);
}

// In the morning the player first meets the babies, and then reads what else has happened.
bool PopupManager::FollowsWelcome() const {
    return !IsPlaying() && lastPriority == PopupPriority::PriorityBreeding && RealTime() < closedAt + Moment;
}

double PopupManager::RestBefore(const ShowPopupMessage& news, bool isUrgent) const {
    if (IsBanner(news)) return isUrgent ? 0 : AfterTapWhenPraise;
    if (news.Config.Data->Priority <= PopupPriority::PriorityBuffs) return AfterTapWhenAdvert;
    const bool isMorning = !IsPlaying() && IsList(news);  // The first thing that they do is to tap some animal.
    if (isMorning) return AfterTapWhenPraise;
    return isUrgent ? AfterTapWhenUrgent : AfterTap;
}

// Births and finds of the night are worked out one after the other when the game begins, and all belong into one list.
bool PopupManager::HaveAllNewsCome() const {
    return RealTime() >= arrivedAt + UntilNews && std::ranges::none_of(queue, [](const ShowPopupMessage& news) {
               return news.IsDueNews() && news.Delay() > -Moment;
           });
}

// --- Who goes first

// Of those who may speak now.
PopupManager::Turn PopupManager::TurnOf(const ShowPopupMessage& request) const {
    const INotificationData& data = *request.Config.Data;
    if (request.Interrupts) return Turn::Interruption;
    if (data.IsWelcome()) return Turn::Welcome;
    if (data.IsNews()) return data.IsGreatNews() || IsList(request) ? Turn::GreatNews : Turn::News;
    if (data.IsAnswer()) return Turn::Answer;
    if (IsBanner(request)) return data.NeedsHands ? Turn::Offer : Turn::Banner;
    return Turn::Praise;
}

// Who asks something leads the player away, and a task that is done may have brought the level, which leads to its
// cards. A new task follows what has brought it. A birth that has waited for the end of a deed lets the player hear
// first what that has reached. A level's present follows it. What a deed still lacks goes before a letter. A note
// follows the popup that would take its place.
bool PopupManager::GoesBefore(const ShowPopupMessage& request, const ShowPopupMessage& other) const {
    const auto rank = [this](const ShowPopupMessage& each, const ShowPopupMessage& rival) {
        const INotificationData& data = *each.Config.Data;
        const bool hasWaited = IsPlaying() && data.IsGreatNews() && rival.Config.Data->IsPraise &&
                               each.DueTime + Gathering < rival.DueTime;
        const bool wouldMakeRoom = data.IsAnswer() && IsBanner(each) && IsDuePopup(rival);
        const bool belongsToLast =
            data.Priority == PopupPriority::PriorityLevelupCardselect && lastPriority == PopupPriority::PriorityLevelup;
        const bool isOlderTask = data.Priority == PopupPriority::PriorityTasks && each.DueTime < rival.DueTime + Moment;
        const bool isNextStep = data.IsOffer() && each.FollowsDeed;
        const Turn turn = hasWaited ? Turn::News : wouldMakeRoom ? Turn::Banner : TurnOf(each);
        return std::tuple(turn, IsList(each), isNextStep, data.IsPraise, !data.SomebodyWaits, belongsToLast,
                          isOlderTask, data.Priority != PopupPriority::PriorityNewTasks, data.Priority, -each.DueTime);
    };
    return rank(request, other) > rank(other, request);
}

// Praise waits for what has brought it, though that may not speak yet. A letter waits for the news of the night.
bool PopupManager::OthersGoFirst(const ShowPopupMessage& praise) const {
    const INotificationData& data = *praise.Config.Data;
    const bool hasJustCome = RealTime() < arrivedAt + FirstNews;
    if (data.IsOffer()) return hasJustCome && std::ranges::any_of(queue, &ShowPopupMessage::IsDueNews);
    if (!data.IsPraise) return false;
    const bool isOfLevel =
        data.Priority == PopupPriority::PriorityLevelup || data.Priority == PopupPriority::PriorityLevelupCardselect;
    const bool mayHaveOtherCause = !praise.FollowsDeed && praise.Delay() > -Moment;
    const bool isCauseOnItsWay = isOfLevel && (mayHaveOtherCause || RealTime() < taskExpectedUntil);
    const bool areNewsOnTheirWay = RealTime() < arrivedAt + UntilNews;
    return isCauseOnItsWay || areNewsOnTheirWay || OpenPopupHoldsBack(praise) ||
           std::ranges::any_of(queue, [&](const auto& other) { return HoldsBack(other, praise); });
}

bool PopupManager::OpenPopupHoldsBack(const ShowPopupMessage& praise) const {
    const INotificationData* told = active ? active->Request.Config.Data.get() : nullptr;
    const bool isReason = told && (told->IsGreatNews() || (told->IsNews() && !IsPlaying()));
    if (isReason) return !HasBannerFor(praise.FollowsDeed ? TimeToRejoice : std::max(TimeToRejoice, TimeToTakeIn()));
    return !IsBanner(praise) && IsPraiseBeingRead() && !HasBannerFor(InPassing);
}

// Who has just come hears first what has happened meanwhile, and only then what they did the last time. News that are
// left over when the list has been read have time.
bool PopupManager::HoldsBack(const ShowPopupMessage& other, const ShowPopupMessage& praise) const {
    const INotificationData& data = *other.Config.Data;
    const INotificationData& praised = *praise.Config.Data;
    const bool isGreaterPraise = data.IsPraise && data.Priority > praised.Priority && IsDuePopup(other);
    if (isGreaterPraise && MaySpeak(other) && IsBanner(praise) && praise.Delay() > -Moment)
        return true;  // It opens as soon as the player pauses.
    if (WaitsForHome(other) || praised.IsWelcome()) return false;
    if (!other.IsDueNews()) return praised.CanWait && IsDuePopup(other);  // As the level that brings a task.
    const bool hasJustCome = (!hasReadNews && RealTime() < arrivedAt + FirstNews) || FollowsWelcome();
    const bool maySoonCome = !praise.FollowsDeed || other.Delay() > -2 * Gathering;
    const bool isBirthOfIt = data.IsGreatNews() && maySoonCome && std::abs(praise.DueTime - other.DueTime) < Gathering;
    return hasJustCome || isBirthOfIt;
}

// Others wait until the banner has stood as long as its words need. Small praise goes when it has been read, for what
// the same deed has brought besides; a new task has time. Quiet answers don't wait for what comes by itself.
bool PopupManager::CutsShort(const ShowPopupMessage& praise) const {
    const INotificationData& shown = *active->Request.Config.Data;
    const INotificationData& next = *praise.Config.Data;
    if (next.IsAnswer() && (!shown.IsPraise || HasBannerFor(TimeToTakeIn()))) return praise.IsDue() && Fits(praise);
    if (next.IsOffer() && !next.CanWait && ShowsSmallPraise() && !LeadsOn())  // Who is busy has soon gone on.
        return HasBannerFor(TimeToTakeIn()) && praise.IsDue() && MaySpeak(praise);
    if (!next.IsPraise || !praise.IsDue() || !Fits(praise)) return false;
    if ((shown.IsOffer() && !next.NeedsHands) || ShowsSmallNews()) return IsFresh(praise);
    if (shown.IsGreatNews() && praise.FollowsDeed) return HasBannerFor(TimeToTakeIn());
    const bool isGreater = next.Priority > shown.Priority && next.Priority != PopupPriority::PriorityNewTasks;
    return shown.IsPraise && isGreater && HasBannerFor(TimeToTakeIn());
}

// --- Windows

// It has opened by itself while a park was loading, or right afterwards. What the player has reached before counts as
// done there.
void PopupManager::PraiseInWindow() {
    for (ShowPopupMessage& request : queue) {
        if (!request.Config.Data->IsPraise) continue;
        request.SetDelay(Moment);
        request.FollowsDeed = true;
    }
}

// However long the player has read what stood before it.
void PopupManager::KeepPraiseFresh() {
    for (ShowPopupMessage& request : queue) {
        const bool wasFresh = request.Config.Data->IsPraise && request.DueTime >= shownAt - Fresh;
        if (wasFresh && request.IsDue()) request.DueTime = std::max(request.DueTime, RealTime() - Moment);
    }
}

}  // namespace Verantis::Core
