/*
 * Keeps the player's dealings with friends going: the list of them, visits to their parks, the
 * stars earned by helping there, and letters. Requests go out through FriendsService; answers
 * reach either the listeners set up in InitializeSelf or callbacks given with a single call, and
 * what they bring goes out as messages on the bus. A visit leads from VisitFriend through
 * BeginVisit to OnFriendVisitReturn and ComeHome, and visit is set only in between. Jobs done
 * there are written down as a FriendJobReport before they are sent, and stay so until the server
 * has accepted or refused them.
 */
#include "social/friends/FriendsManager.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "backend/ILevel.h"
#include "backend/Statistics.h"
#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "core/ParkSwitchedMessage.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "park/model/ParkMessages.h"
#include "social/friends/FriendJobReport.h"
#include "social/friends/FriendMessages.h"
#include "social/friends/FriendParkVisit.h"
#include "social/friends/FriendPayments.h"
#include "social/friends/FriendsService.h"
#include "social/friends/FriendsWindowAction.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/tools/TestConsole.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

// Not referred to by name: constructing this static object is what offers FriendsManager as the
// IFriendsManager.
static const Offer<IFriendsManager, FriendsManager> offerFriendsManager;

// Declared, not included: the windows serve here only as template arguments that name what to open
// or ask about.
class FriendsWindow;
class GuildWindowBase;

namespace {

// RefreshFriends still refuses at exactly 2 seconds and lets a request through after that.
constexpr double SecondsBetweenRefreshes = 2;
// Ends the loop in FillStarLog: an entry dated years ago would otherwise fill the log with empty
// days all the way back to it.
constexpr int DaysInStarLog = 366;

// Cuts off the time of day, so that two moments on the same date compare equal.
DateTime DateOf(DateTime time) { return {time.Year(), time.Month(), time.Day()}; }

// One entry for each day, from today back to the oldest; the others are empty.
std::vector<VOFriendStarLogEntry> FillStarLog(std::vector<VOFriendStarLogEntry> left) {
    const DateTime today = TodayForHelpers();
    // An entry without a date belongs to no day. It could keep left from running empty and so
    // stretch the log to its full length.
    std::erase_if(left, [](const auto& entry) { return entry.Date == DateTime(); });
    std::vector<VOFriendStarLogEntry> log;
    // Goes back one day per round, so log.size() is also the distance from today. If today is the
    // 10th and there are entries for the 10th and the 7th, the rounds give 10, 9 (empty), 8
    // (empty) and 7, then stop because left is empty. Without dated entries the log stays empty,
    // too.
    while (!left.empty() && log.size() < DaysInStarLog) {
        const DateTime day = today.AddSeconds(-SecondsOfDay * static_cast<double>(log.size()));
        const auto found = std::ranges::find(left, day, [](const auto& entry) { return DateOf(entry.Date); });
        if (found == left.end()) {
            log.push_back({.Date = day});
        } else {
            log.push_back(*found);
            // Noon instead of the entry's own time: a shift of less than twelve hours either way
            // keeps the date.
            log.back().Date = day.AddSeconds(SecondsOfDay / 2.0);
            left.erase(found);
        }
        // Drops what no later round can match: at first entries dated after today, afterwards a
        // second entry for the day of the round before.
        std::erase_if(left, [&](const auto& entry) { return DateOf(entry.Date) > day; });
    }
    return log;
}

}  // namespace

FriendsManager::FriendsManager(FriendsService* service, IMessageBus* bus, IInstanceManager* instances,
                               IUserLevelProvider* levels, IStatistics* statistics)
    : InitializableService(bus), service(service), instances(instances), levels(levels), statistics(statistics) {
    // "visit 1" leads to the park of player 1, whether they are friends or not.
    TestConsole::Commands()["visit"] = [self = Ref(this)](const TestConsole::Words& words) {
        // A missing word throws in at(), and a word that is no number throws in value(), so no
        // visit begins.
        const auto id = static_cast<int>(ParseWhole(words.at(1)).value());
        // This friend is made up on the spot and has no counts from the server, so JobsOpen is
        // filled in by hand. Passing false also skips the question to the server in VisitFriend.
        self->VisitFriend(std::make_shared<IFriend>(IFriend{.JobsOpen = JobsForStar, .UserId = id, .Name = words[1]}),
                          false);
    };
}
FriendsManager::~FriendsManager() = default;

// Listeners come first and requests last, so that no answer arrives unheard. A request added here
// belongs below the listener for its answer.
void FriendsManager::InitializeSelf() {
    Listen(service->getFriends.OnComplete, [this](const GetFriendsResult& answer) {
        friends = answer.Data;
        bus->Publish(FriendsChangedMessage(this, answer.Data, answer.Total, answer.FriendJobs));
    });
    Listen(service->getBuddies.OnComplete,
           [this](const GetBuddiesResult& answer) { bus->Publish(BuddiesChangedMessage(this, answer.Friends)); });
    Listen(service->getStars.OnComplete, [this](float stars) { bus->Publish(StarsChangedMessage(this, stars)); });
    Listen(service->removeFriend.OnComplete, [this](bool removed) {
        if (removed) return bus->Publish(FriendRemovedMessage(this));
        TellFailedChange();  // They may have gone by themselves.
    });
    Listen(service->removeFriend.OnError, &FriendsManager::TellFailedChange);
    Listen(service->updateNote.OnComplete, [this] { bus->Publish(FriendNoteChangedMessage(this)); });
    Listen(service->updateNote.OnError, [this] {
        ShowConnectionError();
        // Also sent on failure, so that whoever waits for the outcome of UpdateNote hears that it
        // is over.
        bus->Publish(FriendNoteChangedMessage(this));
    });
    Listen<NewDayMessage>([this] {  // All may be helped again.
        RefreshFriends();
        // A visit that lasts past midnight starts again with nothing done and the whole sum open.
        // A count of 0 tells of no star.
        if (visit) UpdateJobsByServer(visit->Friend()->UserId, 0, visit->Friend()->JobsSum(), nullptr);
    });
    ListenToInvitations();
    ListenToJobs();
    ListenToMail();
    SendLostReports();
    RefreshFriends();
}

void FriendsManager::DeInitializeSelf() {
    visit.reset();
    visitFromGuild = false;
    unreadMessages = 0;
    friends.clear();
    // The time since then is infinite, so the first RefreshFriends afterwards is let through at
    // once.
    friendsAskedAt = -HUGE_VAL;
}

void FriendsManager::ShowConnectionError() { bus->Publish(ShowFailure(this)); }

// Only the answer may have been lost.
void FriendsManager::TellFailedChange() {
    ShowConnectionError();
    // Nobody was invited here; the message serves as the sign to ask for the list again.
    bus->Publish(FriendInvitedMessage(this));
}

// --- Friends

bool FriendsManager::RefreshFriends() {
    if (RealTime() - friendsAskedAt <= SecondsBetweenRefreshes) return false;
    // Noted before the answer comes, so a request that fails also makes the next one wait.
    friendsAskedAt = RealTime();
    service->getFriends(Const::GetWhole("max_friend_amount"), 0);
    return true;
}

void FriendsManager::RefreshBuddies() { service->getBuddies(); }
// Goes by the list as last received and asks nothing. An entry in any other state than Accepted
// doesn't count; capitals make no difference.
bool FriendsManager::IsFriend(const std::string& name) const {
    return std::ranges::any_of(friends, [wanted = LowerCase(name)](const FriendPointer& each) {
        return each->State == FriendState::Accepted && LowerCase(each->Name) == wanted;
    });
}
void FriendsManager::RefreshStars() { service->getStars(); }
void FriendsManager::RemoveFriend(int id) { service->removeFriend(id); }

// Who has said yes while the player thought about it stays a friend.
void FriendsManager::TakeBackInvitation(const FriendPointer& invited) {
    AskAgain(invited, [this](const FriendPointer& latest) {
        // An invitation is taken back by the same request that ends a friendship. It goes by Id,
        // while lookups and reports go by UserId; the two must not be mixed up.
        if (latest->State != FriendState::Accepted) return RemoveFriend(latest->Id);
        Service<IBackendNotificationManager>()->RefreshNotifications();  // They tell of it.
        bus->Publish(FriendInvitedMessage(this));
    });
}

void FriendsManager::UpdateNote(int id, const std::string& note) { service->updateNote(id, note); }

// --- Visits

void FriendsManager::VisitFriend(const FriendPointer& visited, bool fromGuild) {
    if (visit || !visited) return;
    // Kept for ComeHome, which needs it when the visit is over.
    visitFromGuild = fromGuild;
    if (!fromGuild) return BeginVisit(visited);
    // A member may be a friend, too. Only the list of friends tells what there is to help.
    bus->Publish(ShowLoadingScreenMessage(this, "", visited->Name));
    AskAgain(visited, [this](const FriendPointer& latest) { BeginVisit(latest); });
}

// How things stand with somebody now, or as far as the player knows.
void FriendsManager::AskAgain(const FriendPointer& known, const std::function<void(const FriendPointer&)>& use) {
    // use runs on success and on failure: with the fresh entry if the list has one that isn't
    // Deleted, otherwise with known as it was given. The caller can't tell which of the two it
    // got.
    const auto find = [known, use](const GetFriendsResult& answer) {
        const auto found = std::ranges::find(answer.Data, known->UserId, &IFriend::UserId);
        const bool isListed = found != answer.Data.end() && (*found)->State != FriendState::Deleted;
        use(isListed ? *found : known);
    };
    const auto useKnown = [known, use](const WebError&) { use(known); };
    // Doesn't go through RefreshFriends, so the two-second limit doesn't hold this question back.
    service->getFriends.Call(this, find, useKnown, Const::GetWhole("max_friend_amount"), 0);
}

void FriendsManager::BeginVisit(const FriendPointer& visited) {
    // Tested again after VisitFriend: while the answer to AskAgain was on its way, another visit
    // may have begun.
    if (visit) return;
    // Has to come before visit is set, since SendLostReports leaves out the friend who is being
    // visited.
    SendLostReports();  // They may be about this friend.
    visit = std::make_shared<FriendParkVisit>(visited, bus, instances);
    visit->OnReturn.Connect(this, &FriendsManager::OnFriendVisitReturn);
    visit->OnJobDone.Connect(this, &FriendsManager::OnFriendJobDone);
    // A failed visit must not stay in visit, or VisitFriend would refuse the next one.
    visit->OnFailed.Connect(this, [this] { visit.reset(); });
    // Comes last, so that the signals are connected before the visit can raise them.
    visit->Execute();
}

// Null when nobody is visited. The manager keeps ownership, so the pointer must not be held beyond
// the end of the visit.
IFriendsUiSubject* FriendsManager::GetVisitingFriend() { return visit.get(); }

// The star is earned at once; everything else is told when the player leaves, or when the game begins again: it may end
// in the friend's park.
void FriendsManager::OnFriendJobDone() {
    // While aligning, the new count comes from the server itself. A count no higher than the
    // server's is no news, either.
    if (aligning || visit->JobsDone() <= visit->Friend()->JobsDone) return;
    // Friend()->JobsDone is what the server last confirmed. Jobs below JobsForStar are only kept;
    // the one that reaches it is sent at once. When the answer has raised the confirmed count,
    // further jobs are only kept again.
    if (visit->JobsDone() >= JobsForStar && visit->Friend()->JobsDone < JobsForStar) return ReportJobs();
    ReportOfVisit().Keep();
}

void FriendsManager::OnFriendVisitReturn() {
    // Sent only if the server doesn't have this count yet. It must happen before visit is emptied,
    // because the report is read from it.
    if (visit->JobsDone() > 0 && visit->JobsDone() != visit->Friend()->JobsDone) ReportJobs();
    // From here on visit is null, so late answers about this friend no longer change any counts,
    // while ComeHome holds on to the ended visit.
    Start(ComeHome(std::exchange(visit, nullptr)));
}

// Gives the total for this friend, not what was added since the last report, so a newer report can
// stand in for an older one.
FriendJobReport FriendsManager::ReportOfVisit() const {
    return FriendJobReport::Of(visit->Friend()->UserId, visit->JobsDone());
}

void FriendsManager::ReportJobs() {
    const FriendJobReport report = ReportOfVisit();
    // Kept before it is sent: if the connection or the game ends before the answer,
    // SendLostReports finds it again.
    report.Keep();
    Send(report);
}

void FriendsManager::SendLostReports() {
    // This runs at each SimTickMessage. Without the test, a kept report would be sent again while
    // its first answer is still on the way.
    if (service->jobDone.IsUnderWay()) return;
    for (const FriendJobReport& lost : FriendJobReport::Lost()) {
        // The friend being visited is left out: more jobs may follow, and OnFriendVisitReturn
        // sends the final count.
        if (!visit || visit->Friend()->UserId != lost.Friend) Send(lost);
    }
}

void FriendsManager::Send(const FriendJobReport& report) {
    const auto receive = [this, report](const JobDoneResult& answer) {
        report.Forget();
        UpdateJobsByServer(report.Friend, answer.JobsDone, answer.JobsOpen, answer.GrantedXp);
        // Booked here and not in UpdateJobsByServer, which returns early when this friend is no
        // longer being visited.
        levels->GrantedXp(answer.GrantedXp);
        if (answer.JobsDone >= JobsForStar) CountStars();  // Also when the player has left the friend's park.
    };
    const auto fail = [report](const WebError& error) {
        // Only a refusal by the server itself is final. After a lost connection or an ended
        // session the report stays and is tried again at a later tick.
        const bool isRefused = error.fromServer && !error.EndsSession();
        if (!isRefused) return;  // It is told again when the connection is back.
        report.Forget();
        Service<IBackendNotificationManager>()->RefreshNotifications();  // They tell that the friendship has ended.
    };
    service->jobDone.Call(this, receive, fail, report.Friend, 0, 0, report.JobsDone);
}

void FriendsManager::UpdateJobsByServer(int userId, int done, int open, const std::shared_ptr<ReceivedXp>& xp) {
    // Answers may come late: one about somebody else than the friend visited now must not touch
    // this visit.
    if (!visit || visit->Friend()->UserId != userId) return;
    IFriend& visited = *visit->Friend();
    // Read before JobsDone is overwritten; otherwise a star reached just now would look like an
    // old one and go untold.
    const bool hadStar = visited.JobsDone >= JobsForStar;
    visited.JobsDone = done;
    visited.JobsOpen = open;
    // UpdateJobs may raise OnJobDone. The flag keeps OnFriendJobDone from taking the server's
    // count for new work and reporting it back.
    aligning = true;
    visit->UpdateJobs(done);
    aligning = false;
    if (done < JobsForStar || hadStar) return;
    // Only for the popup; the callers have booked the experience already. Without a grant it shows
    // 0.
    const int experience = xp ? xp->XpGranted : 0;
    // The friend may have earned the other half meanwhile, and there may have been one before. Whoever has left by then
    // sees the star in the list of friends.
    AskAgain(visit->Friend(), [=, this, helping = Ref(visit.get())](const FriendPointer& latest) {
        const auto tell = [=, this](float stars) {
            // A whole number means that this half has completed a star: 3.0 equals its floor,
            // while 2.5 doesn't and is told as a half.
            if (helping && helping == visit.get()) TellOfStar(*latest, experience, stars == std::floor(stars));
        };
        // If the stars can't be asked for, 0.5 makes isWhole false: the popup still comes, but
        // claims no completed star.
        service->getStars.Call(this, tell, [=](const WebError&) { tell(0.5F); });
    });
}

// They may have brought a card.
void FriendsManager::CountStars() {
    statistics->RefreshStat(StatisticTypes::FriendStarsGathered);
    Service<IBackendNotificationManager>()->RefreshNotifications();
}

// The question may wait until the player is on the way to somebody else.
void FriendsManager::TellOfStar(const IFriend& helped, int experience, bool isWhole) {
    // The order matters: both conditions may hold, and then the text for FriendCollectedStar is
    // taken.
    const std::string star = helped.FriendCollectedStar ? "popup_star_whole"
                             : isWhole                  ? "popup_star_completed"
                                                        : "popup_star_received";
    const auto leave = [ended = Ref(visit.get())](INotification& popup) {
        popup.CloseInstant();
        if (ended) ended->GoBack();
    };
    // Takes a copy of helped, because the popup closes after this method has returned and the
    // reference may be gone by then.
    const auto note = [this, helped](auto&) {
        if (helped.FriendCollectedStar) bus->Publish(FriendToldMessage(this, helped.Name));
    };
    bus->Publish(Popup(
        this,
        {.Title = Loca::Get(star + "_title"),
         .Content = Loca::Get(star + "_content", {{"user", WithoutMarkup(helped.Name)}}),
         .Icon = isWhole || helped.FriendCollectedStar ? NotificationIcons::FullStar : NotificationIcons::HalfStar,
         .AdditionalData = {PopupDisplayData::Experience(experience)},
         .OnClose = note,
         .ShowInForeignPark = true},
        {TextButton("alert_button_yes", leave), TextButton("alert_button_no")}));
}

// The question goes away at once: the pictures of the loading screen may take a while. That needs a frame, too, to
// cover the park.
Task FriendsManager::ComeHome(std::shared_ptr<FriendParkVisit> ended) {
    co_await NextFrame();
    bus->Publish(ShowLoadingScreenMessage(this));
    co_await NextFrame();
    co_await NextFrame();
    bus->Publish(SwitchToOwnParkMessage(this));
    // As a parameter of the coroutine, the ended visit has lived through the frames up to the
    // switch; the field visit was emptied before.
    ended.reset();
    co_await NextFrame();
    if (visitFromGuild) {
        const auto action = std::make_shared<GuildWindowAction>();
        bus->Publish(OpenWindow<GuildWindowBase>(this, action, false));
    } else {
        const auto action = std::make_shared<FriendsWindowAction>();
        action->Shown = FriendsWindowAction::Friend::Next;
        bus->Publish(OpenWindow<FriendsWindow>(this, action));
    }
}

// --- Jobs that are paid for, and what friends have done

void FriendsManager::ListenToJobs() {
    Listen<ParkSwitchedMessage>([this](const ParkSwitchedMessage& message) {
        // Covers ways home that don't pass through OnFriendVisitReturn; after that one, visit is
        // null already.
        if (message.IsOwn) visit.reset();  // Whoever led the player home.
    });
    Listen<SimTickMessage>(&FriendsManager::SendLostReports);
    Listen<PaymentSuccessMessage<CompleteFriendJobsResponse>>([this](const auto& message) {
        levels->GrantedXp(message.Response.Data.GrantedXp);
        const auto request = std::dynamic_pointer_cast<CompleteFriendJobsRequest>(message.Response.Request);
        // The cast gives null for another kind of request, and the player may have left meanwhile.
        // Experience and stars are booked all the same.
        if (request && visit) {
            // The payment finishes everything, so nothing stays open. Where a park has fewer jobs
            // than JobsForStar, max lifts the count to it, and the star is told nevertheless.
            UpdateJobsByServer(request->FriendUserId, std::max(JobsForStar, visit->TotalJobs()), 0,
                               message.Response.Data.GrantedXp);
        }
        CountStars();
    });
    Listen<PaymentSuccessMessage<CompleteAllFriendJobsResponse>>([this](const auto& message) {
        levels->GrantedXp(message.Response.Data.GrantedXp);
        TellOfAllJobs(message.Response.Data.GrantedXp);
        CountStars();
    });
}

// xp may be null; the popup then shows an experience of 0.
void FriendsManager::TellOfAllJobs(const std::shared_ptr<ReceivedXp>& xp) {
    bus->Publish(Popup(this, {.Title = Loca::Get("popup_all_friend_jobs_completed_title"),
                              .Content = Loca::Get("popup_all_friend_jobs_completed_content"),
                              .Icon = NotificationIcons::FullStar,
                              .AdditionalData = {PopupDisplayData::Experience(xp ? xp->XpGranted : 0)},
                              .ShowInForeignPark = true}));
}

void FriendsManager::GetFriendStarLogJobs(const IFriend& of) {
    // The message doesn't say whose log it carries, so the answer for a friend looked at earlier
    // must not pass for this one.
    const auto tell = lastStarLog.Only([this](const std::vector<VOFriendStarLogEntry>& entries) {
        bus->Publish(FriendStarLogEntriesChangedMessage(this, FillStarLog(entries)));
    });
    service->getFriendJobsLog.Call(this, tell, {}, of.UserId);
}

// --- Mail

static constexpr const char* ToldLetter = "letter_told";
// One number stands for all letters up to it, which relies on ids that grow. With 12 remembered, 9
// and 12 are known and 13 isn't. Nothing remembered, or no number, counts as 0.
static bool IsKnown(int letter) { return letter <= ParseWhole(LastAnnounced(ToldLetter)).value_or(0); }
// Never lowers the mark: with 12 remembered, opening letter 9 changes nothing, or 12 would be
// announced again.
static void MarkKnown(int letter) {
    if (!IsKnown(letter)) RememberAnnounced(ToldLetter, std::to_string(letter));
}

void FriendsManager::CountUnreadMessages() { service->getUnreadMessageCount(); }

void FriendsManager::ListenToMail() {
    Listen(service->getMessage.OnComplete, [this](const VOMessage& message) {
        // A letter that has been opened needs no banner any more, nor do those with lower ids.
        MarkKnown(message.Id);
        bus->Publish(FriendMessageReceivedMessage(this, message));
        CountUnreadMessages();
    });
    Listen(service->getMessage.OnError, &FriendsManager::ShowConnectionError);
    Listen(service->getUnreadMessageCount.OnComplete, [this](int count) {
        // Replaced before the message goes out, since its hearers may ask UnreadMessages(). The
        // old count is kept for the comparison below.
        const int before = std::exchange(unreadMessages, count);
        bus->Publish(FriendMessagesCountedMessage(this, count));
        // Only a rise leads to a question. At the start the old count is 0, so waiting letters are
        // a rise, too; from 2 to 2 nothing happens, even if one was read and another came. With
        // the window open the new count is taken over silently.
        if (count > before && !Navigator::IsOpen(TypeId::Of<FriendsWindow>())) AskWhoHasWritten();
    });
    Listen<SimTickMessage>(&FriendsManager::CountUnreadMessages);
    CountUnreadMessages();  // The login has brought it.

    // Both kinds of deletion end in the same message, a single id as a list of one.
    const auto deleted = [this](const std::vector<int>& ids) { bus->Publish(FriendMessageDeletedMessage(this, ids)); };
    Listen(service->deleteMessage.OnComplete, [deleted](int id) { deleted({id}); });
    Listen(service->deleteMessages.OnComplete, deleted);
    Listen(service->deleteMessage.OnError, &FriendsManager::ShowConnectionError);
    Listen(service->deleteMessages.OnError, &FriendsManager::ShowConnectionError);
}

void FriendsManager::AskWhoHasWritten() {
    constexpr int Latest = 10;
    const auto tell = [this](const GetMessagesResult& latest) {
        // The field named Type holds whether a letter has been read. The first unread one in the
        // order of the answer is taken; if none of these is unread, nothing is announced.
        const auto unread = std::ranges::find(latest.Data, FriendMessageState::Unread, &IFriendMessage::Type);
        if (unread != latest.Data.end()) AnnounceLetter(*unread);
    };
    service->getMessages.Call(this, tell, {}, Latest, 0);
}

// Once, also if it came while the player was away.
void FriendsManager::AnnounceLetter(const IFriendMessage& letter) {
    if (IsKnown(letter.Id)) return;
    // The callbacks copy the id, because letter belongs to the answer and may be gone by the time
    // they run. The banner may have to wait, so IsOver looks again: there is nothing left to
    // announce once no letter is unread, or this one or a later one is known.
    bus->Publish(InvitingBannerAfterNews(
        this,
        {.Title = Loca::Get("friends_message_new_title", {{"user", WithoutMarkup(letter.Sender)}}),
         .Content = WithoutMarkup(letter.Title),
         .Icon = NotificationIcons::MessageSent,
         .OnClose = [id = letter.Id](INotification&) { MarkKnown(id); },
         .IsOver = [this, id = letter.Id] { return unreadMessages == 0 || IsKnown(id); }},
        [this, id = letter.Id] {
            const auto action = std::make_shared<FriendsWindowAction>();
            action->Letter = id;
            action->LetsNewsWait = true;
            bus->Publish(OpenWindow<FriendsWindow>(this, action));
        }));
}

// Results without a case of their own get the general text, so a value added to the enum still
// shows something.
static const char* TextFor(CreateMessageResult result) {
    switch (result) {
        using enum CreateMessageResult;
        case Success:
            return "friends_view_model_message_sended";
        case ErrorUnknownRecipient:
            return "friends_view_model_recipient_unknown";
        case ErrorBlocked:
            return "friends_view_model_message_blocked";
        case ErrorConnectionFault:
            return "friends_view_model_message_guild_disabled";
        case ErrorSpam:
            return "friends_view_model_message_spam";
        case ErrorDouble:
            return "friends_view_model_message_double";
        case ErrorIgnore:
            return "friends_view_model_message_ignore";
        default:
            return "friends_view_model_message_not_sended";
    }
}

// Letters are written in several windows, which may be closed by now.
void FriendsManager::TellOfLetter(CreateMessageResult result) {
    const std::string text = Loca::Get(TextFor(result));
    bus->Publish(result == CreateMessageResult::Success
                     ? NoteBanner(this, {.Title = Loca::Get("friends_view_model_success"),
                                         .Content = text,
                                         .Icon = NotificationIcons::MessageSent})
                     : ShowTextMessage(this, text, Loca::Get("general_error"), NotificationIcons::Error));
    // Follows success and failure alike; the result tells them apart.
    bus->Publish(FriendMessageCreatedMessage(this, result));
}

void FriendsManager::TellLetters(MessageBoxType box, const GetMessagesResult& answer) {
    std::vector<IFriendMessage> messages = answer.Data;
    // The box is known from the question that was asked, and is noted on each letter for those who
    // receive the list.
    for (IFriendMessage& message : messages) message.MessageBox = box;
    bus->Publish(FriendMessagesChangedMessage(this, std::move(messages), box, answer.Offset, answer.Total));
    if (box == MessageBoxType::Inbox) CountUnreadMessages();
}

void FriendsManager::GetOffsettedInboxMessages(int count, int offset) {
    // Shares lastLetters with GetOutboxMessages: turning from one box to the other counts as a
    // newer question, too.
    const auto tell = lastLetters.Only([this](const auto& answer) { TellLetters(MessageBoxType::Inbox, answer); });
    service->getMessages.Call(this, tell, {}, count, offset);
}
void FriendsManager::GetOutboxMessages(int count, int offset) {
    const auto tell = lastLetters.Only([this](const auto& answer) { TellLetters(MessageBoxType::Outbox, answer); });
    service->getOutboxMessages.Call(this, tell, {}, count, offset);
}
void FriendsManager::GetMessage(int messageId) { service->getMessage(messageId); }
// One body for a single name and for a list of ids; Recipient is whatever the given call takes. A
// web error becomes ErrorConnectionFault and goes the same way as an answer from the server, so
// answer hears true or false in either case. It is called without a test and therefore has to be
// callable.
template <class Call, class Recipient>
void FriendsManager::SendLetter(Call& call, const Recipient& recipient, const std::string& subject,
                                const std::string& content, const LetterAnswer& answer) {
    const auto tell = [this, answer](CreateMessageResult result) {
        TellOfLetter(result);
        answer(result == CreateMessageResult::Success);
    };
    const auto fail = [tell](const WebError&) { tell(CreateMessageResult::ErrorConnectionFault); };
    call.Call(this, tell, fail, recipient, subject, content);
}
void FriendsManager::SendMessage(const std::string& recipient, const std::string& subject, const std::string& content,
                                 const LetterAnswer& answer) {
    SendLetter(service->createMessage, recipient, subject, content, answer);
}
void FriendsManager::SendMessage(const std::vector<int>& recipients, const std::string& subject,
                                 const std::string& content, const LetterAnswer& answer) {
    SendLetter(service->createMultiMessage, recipients, subject, content, answer);
}
// The outcome goes to the listeners in ListenToMail, which publish the deleted ids or show the
// error.
void FriendsManager::DeleteMessage(int messageId) { service->deleteMessage(messageId); }
void FriendsManager::DeleteMessages(const std::vector<int>& messageIds) { service->deleteMessages(messageIds); }

}  // namespace Verantis::Pavilo
