#include "ui/popups/PopupManager.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "core/GamePausedMessage.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/TextInput.h"
#include "engine/widgets/Widget.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NewsList.h"
#include "ui/popups/StandardNotification.h"
#include "ui/popups/TapShield.h"
#include "ui/windows/Navigate.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

Ref<PopupManager> instance;

// All in seconds.
constexpr double Soon = 1;
constexpr double AfterPopup = 8;  // So long news wait.
constexpr double AfterNews = 20;
constexpr double InRow = 1.2;        // Of taps, or of trees planted with Return: the next may be on its way.
constexpr double LongestAnswer = 3;  // Of the back end, to a deed.
constexpr double TimeToSee = 0.7;
constexpr double AfterVisit = 3;     // The window that follows it needs its pictures.
constexpr double LongPause = 60;     // Who comes back after it arrives again,
constexpr double LongAbsence = 300;  // also who has left the game open, and touched nothing for so long.

bool IsSmallPraise(const INotificationData& data) { return data.IsPraise && !data.IsQuiet && data.ClosesAfter > 0; }

bool IsUntrue(const ShowPopupMessage& request) { return request.Config.Data->IsOver && request.Config.Data->IsOver(); }

// What it tells has become untrue, or the player has seen it and done something else since.
bool IsOver(const ShowPopupMessage& request) {
    constexpr double Remembered = 30;
    constexpr double Expected = 8;  // The window, after its banner.
    const INotificationData& data = *request.Config.Data;
    const bool isKnown = (request.ComesBack && IsSmallPraise(data) && request.Delay() < -Remembered) ||
                         (request.WasBanner && request.Delay() < -Expected);
    return isKnown || IsUntrue(request);
}

// A popup would only repeat what the banner has said: who follows that wants to get there.
bool LeadsToWindow(const ShowPopupMessage& news) {
    const NotificationConfig& popup = news.Config;
    return popup.Type == TypeId::Of<StandardNotification>() && popup.Data->AwaitsWindow && popup.Buttons &&
           popup.Buttons->size() == 1;
}

bool ShowsSame(const ShowPopupMessage& news, const ShowPopupMessage& answer) {
    const INotificationData& told = *news.Config.Data;
    const INotificationData& asked = *answer.Config.Data;
    return news.Id == 0 && told.IsNews() && news.Config.Type == answer.Config.Type && told.Title == asked.Title &&
           told.Content == asked.Content;
}

}  // namespace

static const Views<PopupManager> knownPopupManager;

PopupManager* PopupManager::Instance() { return instance.Get(); }
bool PopupManager::IsOverlayShown() const { return modalOverlay->Shown(); }

void PopupManager::Bind(Bindings& bind) { bind("PopupOverlay", modalOverlay); }

void PopupManager::OnAwake() {
    instance = this;
    player.Follow(*bus);
    bus->Subscribe<ShowPopupMessage>(this, &PopupManager::Request);
    bus->Subscribe<NewsReadMessage>(this, [this](const NewsReadMessage& news) {
        if (news.Id != 0) TakeBack(news.Id);
    });
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) { Follow(message.IsOwn); });
    bus->Subscribe<WindowOpenedMessage>(this, [this](const WindowOpenedMessage& opened) {
        windowOpenedAt = RealTime();
        LeavePark();
        if (IsAboutToAppear()) queue.push_back(Withdraw());
        if (!opened.LetsNewsWait) AnswerInWindow();
        if (RealTime() < parkLoadedAt + AfterVisit) PraiseInWindow();
    });
    bus->Subscribe<NewsMayComeMessage>(this, &PopupManager::AnswerInWindow);
    bus->Subscribe<WindowClosedMessage>(this, [this](const auto&) {
        NoteEndOfWork();
        if (HasGonePastNews()) Arrive();
    });
    bus->Subscribe<HideLoadingScreenMessage>(this, [this](const auto&) {
        arrivedAt == LongAgo ? Arrive() : void(parkLoadedAt = RealTime());
        if (Navigator::IsWindowOpen()) PraiseInWindow();
    });
    bus->Subscribe<GamePausedMessage>(this, [this](const auto&) { leftAt = RealTime(); });
    bus->Subscribe<GameResumedMessage>(this, [this](const auto&) {
        if (RealTime() >= leftAt + LongPause) Arrive();
    });
    bus->Subscribe<DeInitializeApplicationMessage>(this, &PopupManager::Forget);
}

// What awaits the player there.
void PopupManager::AnswerInWindow() {
    SplitForWindow(queue);
    for (ShowPopupMessage& request : queue) {
        if (request.Config.Data->AwaitsWindow) request.AnswerInWindow();
    }
}

void PopupManager::OnFrame(float /*gameSeconds*/) {
    player.OnFrame();
    if (arrivedAt != LongAgo) NoteAbsence();
    if (HasBannerFor(TimeToSee) && active->Shown.Data->IsOffer() && IsOver(active->Request))
        OpenPopup()->CloseInstant();
    if (active) {
        std::erase_if(queue, IsUntrue);  // The player may see meanwhile what it would tell.
    } else if (!queue.empty()) {
        ShowNextFromQueue();
    }
    if (std::ranges::any_of(queue, std::bind_front(&PopupManager::MakesRoomFor, this))) Interrupt();
    PraiseNextDeed();
}

// A restart: what was asked for belongs to the old session, maybe to another player.
void PopupManager::Forget() {
    queue.clear();
    knownIds.clear();
    inOwnPark = true;
    isAbsent = false;
    player.Forget();
    if (active) CloseCurrentPopup();
    arrivedAt = closedAt = bannerReadAt = quietUntil = LongAgo;
    for (SceneObject* child : Host().Children()) {
        const auto* popup = child->Get<NotificationView>();
        if (popup && popup != OpenPopup()) child->DestroyLater();
    }
}

// --- What the player does

// News that come by themselves would tell an empty chair, and count as read.
void PopupManager::NoteAbsence() {
    const double here = std::max(PlayerActivity::LastTouch(), arrivedAt);
    const bool wasAbsent = std::exchange(isAbsent, RealTime() >= here + LongAbsence);
    if (wasAbsent && !isAbsent) Arrive();
}

void PopupManager::Arrive() {
    arrivedAt = RealTime();
    hasReadNews = false;
}

// What came while a friend's park was loading would lead to the player's own things: it waits until they are at home.
void PopupManager::Follow(bool isOwnPark) {
    inOwnPark = isOwnPark;
    if (active && WaitsForHome(active->Request)) Interrupt();
}

void PopupManager::SetHandsAreFull(bool value) {
    player.SetHandsAreFull(value);
    if (value && !IsPraiseBeingRead()) LeavePark();
    if (value || !HasBanner()) return;
    if (active->WindowFollows || IsOver(active->Request)) OpenPopup()->CloseInstant();  // It waited for that.
}

void PopupManager::NoteEndOfWork() { closedAt = RealTime(); }

// Banners belong to it.
void PopupManager::LeavePark() {
    if (HasBanner()) Interrupt();
}

// A banner would lie over the name of what they have chosen.
void PopupManager::SetIsChoosing(bool value) {
    player.SetIsChoosing(value);
    if (value) PutBannerAside();
}

// News have time.
void PopupManager::PutBannerAside() {
    constexpr double Later = 20;
    if (!active || CoversPark()) return;
    if (active->Request.Config.Data->IsNews()) active->Request.SetDelay(Later);
    Interrupt();
}

static bool Covers(const Widget& banner, const Widget& place) {
    const Bounds over = banner.WorldBounds();
    const Bounds below = place.WorldBounds();
    return over.Low().x < below.High().x && below.Low().x < over.High().x && over.Low().y < below.High().y &&
           below.Low().y < over.High().y;
}

const Widget* PopupManager::ShownBanner() const {
    constexpr double FirstFrame = 0.01;  // Only at its end does the banner get its place.
    const auto* banner = dynamic_cast<const BannerNotification*>(OpenPopup());
    return banner && HasBannerFor(FirstFrame) && !banner->Closing() ? &banner->Board() : nullptr;
}

void PopupManager::KeepClear(const Widget& place) {
    const Widget* banner = ShownBanner();
    if (!banner || !Covers(*banner, place)) return;
    active->Request.Config.Data->NeedsHands = true;
    HasBannerFor(TimeToTakeIn()) ? OpenPopup()->CloseInstant() : PutBack();
}

void PopupManager::AwaitTask() {
    constexpr double LongestCheck = 1.5;  // Of the back end.
    taskExpectedUntil = RealTime() + LongestCheck;
}

// --- The queue

void PopupManager::Request(const ShowPopupMessage& message) {
    if (message.Id != 0 && !knownIds.insert(message.Id).second) return;
    INotificationData& data = Need(message.Config.Data.get());
    const bool answersTap = data.IsAnswer() && RealTime() < PlayerActivity::LastTouch() + LongestAnswer;
    if (!inOwnPark && answersTap) data.ShowInForeignPark = true;
    // The player has opened what was about to be announced.
    if (!data.IsNews()) std::erase_if(queue, [&](const auto& news) { return ShowsSame(news, message); });
    if (data.Priority == PopupPriority::PriorityTasks) taskExpectedUntil = LongAgo;
    queue.push_back(message);
    queue.back().DueTime = std::max(message.DueTime, RealTime());
    queue.back().FollowsDeed = RealTime() < Need(Input::Current()).LastDeed() + LongestAnswer;
    if (!active) return ShowNextFromQueue();
    if (message.Interrupts || MakesRoomFor(message)) Interrupt();
}

// The player knows these news already, or they are none any more.
void PopupManager::TakeBack(int news) {
    const auto tells = [news](const ShowPopupMessage& request) { return ForgetNews(request, news); };
    const bool isWaiting = std::erase_if(queue, tells) > 0;
    const bool isNext = IsAboutToAppear() && tells(active->Request);
    if (isWaiting || isNext) knownIds.erase(news);  // Nobody has seen it: it may come again.
    if (isNext) Withdraw();
    if (active && tells(active->Request)) active->IsKnown = true;
}

bool PopupManager::HasNext() const {
    return std::ranges::any_of(queue, [this](const auto& request) { return request.Delay() < Soon && Fits(request); });
}

void PopupManager::ShowNextFromQueue() {
    std::erase_if(queue, IsOver);
    auto next = FindNext();
    if (next != queue.end() && next->Config.Data->IsNews() && !next->ComesBack) {
        JoinNews();
        next = FindNext();
    }
    if (next == queue.end()) return;
    const ShowPopupMessage request = *next;
    queue.erase(next);
    Build(request);
}

std::vector<ShowPopupMessage>::iterator PopupManager::FindNext() {
    auto next = queue.end();
    for (auto each = queue.begin(); each != queue.end(); ++each) {
        const bool isFirst = next == queue.end() || GoesBefore(*each, *next);
        if (isFirst && each->IsDue() && Fits(*each)) next = each;
    }
    return next;
}

// What has come meanwhile makes one popup, too.
void PopupManager::JoinNews() {
    const auto due = std::ranges::stable_partition(queue, std::not_fn(&ShowPopupMessage::IsDueNews));
    std::vector<ShowPopupMessage> news(due.begin(), due.end());
    queue.erase(due.begin(), due.end());
    const double oldest = std::ranges::min(news, {}, &ShowPopupMessage::DueTime).DueTime;
    ListNews(this, news);
    if (IsPlaying()) TellInPassing(this, news);
    for (ShowPopupMessage& each : news) {
        if (each.DueTime == 0) each.DueTime = oldest;  // The list.
    }
    queue.insert(queue.end(), news.begin(), news.end());
}

// What one deed has brought makes one banner, together with all that has been reached while others stood.
void PopupManager::JoinPraise() {
    if (!ShowsSmallPraise()) return;
    const ShowPopupMessage& first = active->Request;
    std::erase_if(queue, [&first](const ShowPopupMessage& other) {
        const INotificationData& data = *other.Config.Data;
        const bool isOfSameDeed = std::abs(other.DueTime - first.DueTime) < LongestAnswer;
        const bool joins = IsSmallPraise(data) && !data.InShort.empty() && (isOfSameDeed || other.IsDue());
        if (joins) AddToPraise(*first.Config.Data, data);
        return joins;
    });
}

// Nobody has touched anything since it came: they may have left their chair.
void PopupManager::AwaitTouch(ShowPopupMessage news) {
    news.SetDelay(0);
    news.AwaitsTouch = true;
    queue.push_back(std::move(news));
}

void PopupManager::RemindOf(ShowPopupMessage request) {
    constexpr double Patience = 4;
    request.SetDelay(request.AgainAfter);
    request.SeenFor = 0;
    request.AgainAfter *= Patience;
    queue.push_back(std::move(request));
}

void PopupManager::PutOff(PopupPriority priority) {
    if (!active) return;
    INotificationData& data = *active->Request.Config.Data;
    data.Priority = priority;  // In a window it was an answer.
    data.IsPraise = false;     // Nobody expects it any more.
    RemindOf(active->Request);
}

// The player had their hands full, and a glance at the banner.
void PopupManager::FollowWithWindow(ShowPopupMessage praise) {
    praise.WasBanner = true;
    queue.push_back(std::move(praise));
}

// --- The popup that is open, or about to appear

NotificationView* PopupManager::OpenPopup() const { return active ? active->Popup.Get() : nullptr; }

bool PopupManager::CanDismissPopup() const { return OpenPopup() && OpenPopup()->CanBeDismissed(); }

bool PopupManager::CoversPark() const { return OpenPopup() ? OpenPopup()->CoversPark() : HasNext(); }

bool PopupManager::IsAboutToAppear() const { return active && !active->Popup->Host().Active(); }

ShowPopupMessage PopupManager::Withdraw() {
    StopTasks("Show");
    return std::exchange(active, std::nullopt)->Request;
}

void PopupManager::Build(const ShowPopupMessage& request) {
    const bool opensLater = IsBanner(request) && request.Config.Data->ClosesAfter <= 0;
    const NotificationConfig config = opensLater ? BannerThatOpens(request) : request.Config;
    auto* popup = dynamic_cast<NotificationView*>(FindOrMakeView(Host(), config.Type));
    if (!popup) return;
    const bool isTask = request.Config.Data->Priority == PopupPriority::PriorityTasks;
    active = {.Request = request, .Shown = config, .Popup = popup, .WindowFollows = isTask && player.HandsAreFull()};
    const bool isInRow = RealTime() < bannerReadAt + Soon;
    if (popup->Delay() <= 0 || isInRow || request.Interrupts) return Show();
    After(
        popup->Delay(), [this] { ShowIfStillFits(); }, "Show");
}

NotificationConfig PopupManager::BannerThatOpens(const ShowPopupMessage& request) {
    const auto open = [this, opened = request]() mutable {
        INotificationData& data = *opened.Config.Data;
        if (LeadsToWindow(opened)) {
            NoteRead(data);
            return bus->Publish(Navigate(this, data.Window, NavigateAction::Show));
        }
        data.CanWait = data.IsPraise = data.NeedsHands = false;
        data.Priority = PopupPriority::PriorityUserInteraction;  // Now the player asks for it.
        opened.Interrupts = true;
        queue.push_back(opened);
    };
    const auto ignore = [this, later = request]() mutable {
        if (!AwaitsReport(later)) return NoteRead(*later.Config.Data);
        if (!later.Config.Data->BannerSuffices) return RemindOf(later);
        const bool mayBeAway = later.Config.Data->IsNews() && PlayerActivity::LastTouch() < shownAt;
        if (mayBeAway && !later.AwaitsTouch) return AwaitTouch(later);
        Service<IBackendNotificationManager>()->SetNotificationFetched(later.Id);
        const bool wasRead = HasBannerFor(BannerNotification::TimeToRead(*active->Shown.Data));
        if (active->WindowFollows && !wasRead) FollowWithWindow(later);
    };
    return Tease(*request.Config.Data, open, ignore);
}

// The banner has told it.
void PopupManager::NoteRead(const INotificationData& data) const {
    if (data.OnClose) data.OnClose(Need(OpenPopup()));
}

// The player may have opened a window meanwhile, or picked something up: then it waits for its turn again.
void PopupManager::ShowIfStillFits() {
    const bool isTimeForWindow = active->WindowFollows && !player.HandsAreFull();
    const bool fits = !IsOver(active->Request) && Fits(active->Request) && !isTimeForWindow;
    fits ? Show() : queue.push_back(Withdraw());
}

void PopupManager::Show() {
    JoinPraise();
    shownAt = RealTime();
    NotificationView& popup = *active->Popup;
    const NotificationConfig config = active->Shown;  // It may close at once.
    if (popup.CoversPark()) CoverPark(*config.Data);
    try {
        popup.Host().SetActive(true);
        if (!popup.IsInitialized()) return CloseCurrentPopup();  // Logged already.
        popup.AddButtons(config.Buttons);
        popup.SetData(config.Data);
    } catch (...) {
        LogException(config.Type.Name());
        CloseCurrentPopup();
    }
}

void PopupManager::CoverPark(const INotificationData& data) {
    modalOverlay->SetShown(true);
    bus->Publish(PopupOpenedMessage(this));
    const bool isAskedFor = data.IsAnswer() && !data.Window;  // News come by themselves in their window, too.
    bus->Publish(isAskedFor ? ShieldTapsMessage(this) : ShieldTapsMessage(this, InRow));
    Input& input = Need(Input::Current());
    if (!isAskedFor) leftField = Ref(dynamic_cast<TextInput*>(input.Focus()));
    input.SetFocus(nullptr);  // Nobody sees what they write into a window below it.
}

void PopupManager::CloseCurrentPopup() {
    StopTasks("Show");
    modalOverlay->SetShown(false);
    if (const auto closed = std::exchange(active, std::nullopt)) {
        const bool isNews = closed->Request.Config.Data->IsNews();
        closedAt = RealTime();
        // The morning's news wait, however long the player looks at a baby. But they may have been away meanwhile.
        if (closed->Request.Config.Data->IsWelcome()) arrivedAt = std::min(closedAt, arrivedAt + closedAt - shownAt);
        lastPriority = closed->Request.Config.Data->Priority;
        hasInvited = isNews || closed->Shown.Data->ClosesAfter >= BannerNotification::TimeToOpen;
        quietUntil = closedAt + (isNews ? AfterNews : AfterPopup);
        if (closed->Popup) NoteEndOf(*closed->Popup, isNews);
        const auto field = std::exchange(leftField, {});
        if (field && field->Host().ActiveInHierarchy()) field->SetFocused(true);
        bus->Publish(PopupClosedMessage(this, closed->Shown.Type));
    }
    if (!active) ShowNextFromQueue();
}

void PopupManager::NoteEndOf(const NotificationView& popup, bool isNews) {
    if (popup.CoversPark()) {
        KeepPraiseFresh();
        hasReadNews = hasReadNews || isNews;
    } else {
        bannerReadAt = closedAt;
        if (dynamic_cast<const BannerNotification&>(popup).TakesTaps()) bannerLeftAt = closedAt;
    }
    popup.Host().SetActive(false);
}

// --- The banner that is open, and what takes its place

bool PopupManager::HasBanner() const {
    const NotificationView* popup = OpenPopup();
    return popup && popup->GetData() && !popup->CoversPark();
}

bool PopupManager::HasBannerFor(double seconds) const { return HasBanner() && RealTime() >= shownAt + seconds; }

bool PopupManager::ShowsSmallPraise() const { return active && IsSmallPraise(*active->Request.Config.Data); }
bool PopupManager::ShowsSmallNews() const {
    return active && active->Request.Config.Data->IsNews() && !active->Request.Config.Data->IsGreatNews();
}
bool PopupManager::IsPraiseBeingRead() const {
    return ShowsSmallPraise() && !OpenPopup()->Closing() && !HasBannerFor(TimeToTakeIn());
}

bool PopupManager::LeadsOn() const {
    return active->Shown.Data->ClosesAfter >= BannerNotification::TimeToOpen &&
           !active->Request.Config.Data->BannerSuffices;
}

// Whoever is about to open what a banner offers has to reach its button, too. Small words aren't worth a second look,
// but what nobody expects has to be read.
double PopupManager::TimeToTakeIn() const {
    const bool isOnlyPraise = ShowsSmallPraise() && !LeadsOn();
    if (isOnlyPraise && active->Request.FollowsDeed) return InPassing;
    const double timeToRead = BannerNotification::TimeToRead(*active->Shown.Data);
    if (isOnlyPraise || ShowsSmallNews()) return std::max(InPassing, timeToRead);
    return timeToRead + (LeadsOn() ? BannerNotification::TimeToDecide : 0);
}

bool PopupManager::FollowsBanner() const {
    constexpr double LongestReach = 3;  // For its button.
    return RealTime() < bannerLeftAt + LongestReach && Need(Input::Current()).LastUse() <= bannerLeftAt;
}

// What answers the player comes while they go on below a banner. They may be about to tap that: others wait. What isn't
// there yet lets those come that go before it.
bool PopupManager::MakesRoomFor(const ShowPopupMessage& message) const {
    const bool isItsTurn = IsAboutToAppear() ? GoesBefore(message, active->Request) : HasBanner();
    return isItsTurn && IsDuePopup(message) && Fits(message);
}

// It doesn't wait until the banner before it goes by itself. Offers of what to do next come again afterwards, and small
// news that nobody could read.
void PopupManager::PraiseNextDeed() {
    if (!HasBannerFor(TimeToSee) || OpenPopup()->Closing()) return;
    if (std::ranges::none_of(queue, std::bind_front(&PopupManager::CutsShort, this))) return;
    const bool isNewOffer = active->Request.Config.Data->NeedsHands && !active->Request.ComesBack &&
                            !HasBannerFor(BannerNotification::TimeToOpen);
    isNewOffer ? PutBack() : Interrupt();
}

// What nobody has seen yet waits for its turn again.
void PopupManager::Interrupt() {
    if (!IsAboutToAppear()) return HasServed() ? OpenPopup()->CloseInstant() : PutBack();
    queue.push_back(Withdraw());
    ShowNextFromQueue();
}

// Then it doesn't come back: what is closing would do its work again, and nobody needs twice what they know, what they
// have followed or what they have read.
bool PopupManager::HasServed() const {
    const NotificationView* popup = OpenPopup();
    if (!popup) return false;
    if (popup->Closing() || active->IsKnown) return true;
    if (!HasBanner()) return false;
    const ShowPopupMessage& request = active->Request;
    const bool isSecondTime = request.ComesBack && !request.Config.Data->IsOffer();  // There is no third.
    if (popup->Answered() || (isSecondTime && HasBannerFor(TimeToSee))) return true;
    const bool leadsHere = Navigator::IsOpen(request.Config.Data->Window);
    const bool offersNothing = active->Shown.Buttons && active->Shown.Buttons->empty();
    const bool hasPrize = !active->Shown.Data->AdditionalData.empty();
    const bool isGlanceEnough = leadsHere || offersNothing || (ShowsSmallPraise() && !LeadsOn());
    const double glance = hasPrize ? 3 * TimeToSee : TimeToSee;
    return HasBannerFor((isGlanceEnough ? glance : TimeToTakeIn()) - request.SeenFor);
}

void PopupManager::PutBack() {
    ShowPopupMessage request = active->Request;
    request.ComesBack = true;
    if (HasBanner()) request.SeenFor += RealTime() - shownAt;
    CloseCurrentPopup();
    queue.push_back(request);
    bannerReadAt = LongAgo;
}

}  // namespace Verantis::Core
