// How players get into a guild, rise in it and leave it.

#include <algorithm>

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "social/friends/IFriendsManager.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildService.h"
#include "social/guilds/GuildShoutboxViewModel.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigate.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

// The names are enough here: they serve as template arguments that say which window or popup is
// meant.
class GuildApplicationsPopup;
class GuildInvitesListNotification;
class GuildWindowBase;

namespace {

// What a refusal means depends on who is refused: somebody whom the player invites; the player, who applies or accepts
// an invitation; an applicant, whom the player accepts.
struct Refusal {
    // Compared with the reason in the answer. The other fields are localization keys, one for each
    // way in which the refusal can come about.
    const char* Reason;
    const char* Invite;
    const char* Apply;
    const char* AcceptInvitation;
    const char* AcceptApplication;
};
using Reasons = GuildInvitationFailureReasons;
// The general text, for a reason that has no message of its own in that situation.
constexpr const char* Failed = "generic_connection_error_action";
// One reason can need opposite words: Guild tells an inviter that the other player is already in a
// guild, but tells whoever applies that they are in one themselves.
constexpr Refusal Refusals[] = {
    {Reasons::Permission, "generic_action_error_no_permission", Failed, Failed, "generic_action_error_no_permission"},
    {Reasons::Invited, "generic_action_error_already_invited", Failed, Failed, "generic_action_error_already_invited"},
    {Reasons::Blocked, "friend_invite_view_model_blocked", "guild_application_blocked", Failed,
     "friend_invite_view_model_blocked"},
    {Reasons::IsSelf, "generic_action_error_is_self", Failed, Failed, Failed},
    {Reasons::Cooldown, "guild_invite_cooldown", Failed, Failed, "guild_invite_cooldown"},
    {Reasons::Guild, "generic_action_error_target_player_already_in_guild",
     "generic_action_error_self_already_in_guild", "generic_action_error_self_already_in_guild",
     "generic_action_error_target_player_already_in_guild"},
    {Reasons::Unknown, "generic_action_error_target_player_not_found", "guild_application_gone",
     "error_invite_not_found_extended", "guild_application_answered"},
    {Reasons::Level, "generic_action_error_target_player_level_too_low", "generic_action_error_own_level_too_low",
     "generic_action_error_own_level_too_low", "generic_action_error_target_player_level_too_low"},
    {Reasons::Amount, "generic_action_error_target_guild_full", "generic_action_error_target_guild_full",
     "generic_action_error_target_guild_full", "generic_action_error_target_guild_full"},
};
// Used for a reason that the table doesn't list, so that RefusalPopup has a text for it too. It is
// not part of the search.
constexpr Refusal OtherRefusal{"", "friend_invite_view_model_blocked", Failed, Failed, Failed};

// The member pointer picks the column: &Refusal::Apply with the reason Level leads to
// "generic_action_error_own_level_too_low". A new situation needs a new field in Refusal and a key
// in each row.
ShowPopupMessage RefusalPopup(Object* sender, const std::string& reason, const char* Refusal::*text,
                              const char* title) {
    const auto* found = std::ranges::find(Refusals, reason, &Refusal::Reason);
    const Refusal& refusal = found == std::end(Refusals) ? OtherRefusal : *found;
    const std::string reasonText = Loca::Get(refusal.*text, {{"level", Const::GetWholeOr("guild_min_level", 0)}});
    ShowPopupMessage popup = ShowErrorMessage(sender, reasonText, Loca::Get(title));
    popup.Interrupts = true;  // The list in which the player answers the next one.
    return popup;
}

// The guild's id is among the parameters, while invitation.Id names the notification. The service
// calls want the first, SetNotificationFetched the second.
int GuildOf(const VOBackendNotification& invitation) { return static_cast<int>(invitation.Params["id"].Whole()); }

int OwnUserId() {
    const IUser* user = Service<IUserManager>()->User();
    // 0 stands for no user, so that callers can compare ids without a test for null.
    return user ? user->Id : 0;
}

}  // namespace

// Ties the answers of the service to what follows from them. Calls such as RemoveMember and
// AcceptInvite only send their request, so their reloads and error popups depend on these
// listeners. A new call of that kind has to be added here as well.
void GuildManager::ListenToMembership() {
    Service<IBackendNotificationManager>()->AddListHandler(NotificationType::GuildInvitation, this,
                                                           &GuildManager::ReceiveInvitations);
    // ForgetInvitation says whether the id was in the list, so news of other kinds doesn't set off
    // an update.
    Listen<NewsReadMessage>([this](const auto& news) {  // It is answered, or the guild has taken it back.
        if (ForgetInvitation(news.Id)) TellInvitations();
    });
    const auto arrive = [this](const auto& window) {  // Whoever looks needs no news.
        if (!IsExpected() || window.WindowType != TypeId::Of<GuildWindowBase>()) return;
        SetAppliedTo(0);
        bus->Publish(GuildDataUpdatedMessage(this));
    };
    Listen<WindowOpenedMessage>(arrive);
    Listen<WindowClosedMessage>(arrive);                      // They were let in while they looked.
    Listen<WindowOpenedMessage>([this](const auto& window) {  // Whoever is invited needn't look for it.
        if (window.WindowType == TypeId::Of<GuildWindowBase>() && !Guild) OpenInvitationsPopup();
    });

    // The member list is loaded again after these calls instead of being edited here, so it shows
    // what the server has made of them.
    ReloadAfter(&GuildManager::GetMembers, service->setGuildMemberRank, service->removeMember, service->removeInvite);
    Listen(service->removeAllMembers.OnComplete, [this] {
        ForgetGuild();
        bus->Publish(GuildDataUpdatedMessage(this));
    });

    // The listener outlives this function, so text and title are captured by value. A refusal is a
    // completed answer without Success; lost connections don't pass through here.
    const auto tellRefusals = [this](auto& call, const char* Refusal::*text, const char* title) {
        Listen(call.OnComplete, [=, this](const GuildInvitationResponse& answer) {
            // The button of whoever has applied before says so.
            const bool isKnown = text == &Refusal::Apply && answer.Reason == Reasons::Invited;
            // Applying twice to one guild is answered with Invited and stays silent, while the
            // same reason for an invitation by name shows its popup.
            if (!answer.Success && !isKnown) bus->Publish(RefusalPopup(this, answer.Reason, text, title));
        });
    };
    tellRefusals(service->createInviteByUsername, &Refusal::Invite, "guild_invitation_error_title");
    tellRefusals(service->applyToGuild, &Refusal::Apply, "guild_Application_error_title");
    tellRefusals(service->acceptInvite, &Refusal::AcceptInvitation, "guild_invitation_error_title");
    Listen(service->acceptInvite.OnComplete, [](const GuildInvitationResponse& answer) {
        if (answer.Success) SetAppliedTo(0);  // It wasn't an application that has led them in.
    });
    tellRefusals(service->acceptGuildApplication, &Refusal::AcceptApplication, "guild_invitation_error_title");
    ReloadAfter(&GuildManager::GetMembers, service->createInviteByUsername, service->applyToGuild);
    // Whoever accepts an invitation has a new guild, so its details are loaded and not just the
    // members.
    ReloadAfter(&GuildManager::GetGuildDetail, service->acceptInvite);
    // An accepted applicant moves from one list to the other, so ReloadApplications fetches both.
    ReloadAfter(&GuildManager::ReloadApplications, service->acceptGuildApplication, service->removeGuildApplication);
    Listen(service->getGuildApplications.OnComplete, &GuildManager::ReceiveApplications);
    // A failure is told only when OpenApplicationsPopup has asked for the list. Reloads in the
    // background fail silently.
    Listen(service->getGuildApplications.OnError, [this](const WebError& error) {
        if (applicationsPopup.Arrives()) TellFailure(error);
    });
    TellFailuresOf(service->removeAllMembers, service->declineInvite);
}

// --- Its members

void GuildManager::ReceiveMembers(const VOGuildMembers& now) {
    // The old list is taken out first, because the rest compares the two: before.Find looks into
    // the old one, Self() already into the new one.
    const VOGuildMembers before = std::exchange(Members, now);
    const VOGuildMember* selfBefore = before.Find(OwnUserId());
    // If the player is missing from either list, as on the first load, there is no change of rank
    // to tell of.
    const bool hasNewRank = selfBefore && Self() && selfBefore->Rank != Self()->Rank;
    if (hasNewRank) Service<IFriendsManager>()->CountUnreadMessages();  // A letter tells of it.
    std::vector<std::string> names;
    for (const VOGuildMember& member : now.Members) {
        const VOGuildMember* known = before.Find(member.Id);
        // An empty old list means that nothing was loaded yet, and everybody would look new.
        // Somebody who was invited (-2) and is now a junior (1) has joined; whoever has only just
        // been invited is left out by the next test.
        const bool isNew = !before.Members.empty() && (!known || known->GetNumericRank() < 1);  // It may be invited.
        if (isNew && member.GetNumericRank() > 0) names.push_back(WithoutMarkup(member.Username));
    }
    if (names.empty()) return;
    const auto isThere = [] { return Navigator::IsOpen(TypeId::Of<GuildWindowBase>()); };  // And sees them in the list.
    PopupData welcome{.Title = Loca::Get("guild_member_joined_title"),
                      .Content = Loca::Get("guild_member_joined_text", {{"names", Join(names, ", ")}}),
                      .Icon = NotificationIcons::FriendInvite};
    // isThere is asked now, to choose the plain banner, and is handed on as IsOver below, so that
    // waiting news lapses once the guild window is open.
    if (isThere()) return bus->Publish(NoteBanner(this, std::move(welcome)));
    welcome.IsOver = isThere;
    bus->Publish(GuildNews(std::move(welcome)));
}

// Null when the player isn't in the loaded list, so callers have to test it.
const VOGuildMember* GuildManager::Self() const { return Members.Find(OwnUserId()); }

// The colon ends the id. Without it, guild 1 would match what was stored for guild 12.
std::string GuildManager::OwnerOf(const VOGuild& guild) { return std::to_string(guild.Id) + ":"; }

static void RememberOf(const VOGuild& guild, const char* setting, int now) {
    // Level 5 of guild 12 is stored as "12:5", the form that HasRisen takes apart again.
    RememberAnnounced(setting, GuildManager::OwnerOf(guild) + std::to_string(now));
}

// Also if that was overnight. Whoever has just come knows no other.
static bool HasRisen(const char* setting, const VOGuild& guild, int now) {
    const std::string known = LastAnnounced(setting);
    const std::string owner = GuildManager::OwnerOf(guild);
    // With "12:5" stored, 6 is a rise for guild 12 and 5 is not. An entry of another guild is no
    // rise, and neither is a number that can't be read, since value_or(now) then compares now with
    // itself.
    return known.starts_with(owner) && ParseWhole(known.substr(owner.size())).value_or(now) < now;
}

// Once for each better one.
void GuildManager::AnnounceLevel() {
    constexpr const char* ToldLevel = "guild_level";
    if (!Guild) return;
    const int level = Guild->Level;
    // Stored even without a rise: this gives a newcomer the value to start from, and it follows a
    // level that has gone down.
    if (!HasRisen(ToldLevel, *Guild, level)) return RememberOf(*Guild, ToldLevel, level);
    // The value has the same form as in RememberOf, since HasRisen reads it from the same setting
    // next time.
    TellOnce(ToldLevel, OwnerOf(*Guild) + std::to_string(level),
             GuildNews({.Title = Loca::Get("guild_level_risen_title", {{"level", level}}),
                        .Content = Loca::Get("guild_level_risen_text", {{"members", Guild->MaxMembers}}),
                        .Icon = NotificationIcons::Success}));
}

// At once to whoever looks at the guild.
ShowPopupMessage GuildManager::GuildNews(PopupData news) {
    // Set after the caller has filled in the rest, so these three fields are the same for all news
    // of the guild, whatever the caller has put there.
    news.Priority = PopupPriority::PriorityGuild;
    news.Window = TypeId::Of<GuildWindowBase>();
    news.AwaitsWindow = true;
    return ClientNews(this, std::move(news));
}

ShowPopupMessage GuildManager::InvitationTo(GuildWindowTab tab, PopupData news) {
    // Runs when the player follows the banner, perhaps much later, so the tab is captured by value
    // and the action is made only then.
    const auto open = [this, tab] {
        const auto action = std::make_shared<GuildWindowAction>();
        action->TabType = tab;
        bus->Publish(OpenWindow<GuildWindowBase>(this, action));
    };
    return InvitingBannerAfterNews(this, std::move(news), open);
}

// --- What they write on the wall

static constexpr const char* LastShout = "guild_wall";       // That the player has read,
// Two settings, because a shout can be told of and still be unread: closing the banner writes this
// one, NoteWall the other.
static constexpr const char* ToldShout = "guild_wall_told";  // and that a banner has told of.

// By the player, or by somebody else. Pinned notes stand before newer ones.
static VOGuildShoutboxEntry LatestShout(const VOGuildShoutbox& wall, bool isOwn) {
    // Without a match this empty entry is returned, so callers get its default Id. They also have
    // to make sure that wall.Entries is set, as it is used here without a test.
    VOGuildShoutboxEntry latest;
    for (const VOGuildShoutboxEntry& shout : *wall.Entries) {
        // Goes by the highest Id instead of the position. The comparison with isOwn serves both
        // cases: false picks the shouts of everybody but the player.
        if (shout.Id > latest.Id && (shout.UserId == OwnUserId()) == isOwn) latest = shout;
    }
    return latest;
}

static std::string BeginningOf(const std::string& shout) {
    constexpr size_t Longest = BannerNotification::LongestText;
    // Counted in code points, because cutting the UTF-8 bytes at a fixed length could split a
    // letter. The ellipsis is added only if something was cut off.
    const std::u32string letters = CodePoints(Replace(shout, "\n", " "));
    return Utf8(letters.substr(0, Longest)) + (letters.size() > Longest ? "…" : "");
}

// The player may be reading another page of it. What they have answered, perhaps on another device, they have read.
void GuildManager::LookAtWall() {
    if (!Guild) return;
    const auto look = [this](const Json& answer) {
        VOGuildShoutbox wall;
        wall.SetRawData(answer["data"]);
        // Guild is tested again because the player may have left while the answer was on its way.
        if (!Guild || !wall.Entries) return;
        // If the player's own latest shout is 40 and "12:38" is stored, then 39 counts as read,
        // since they have written after it, and 41 as unread. With nothing stored for this guild
        // no shout is unread, and NoteWall sets the mark to start from.
        const auto isUnread = [this, answer = LatestShout(wall, true).Id](const VOGuildShoutboxEntry& shout) {
            return shout.Id > answer && HasRisen(LastShout, *Guild, shout.Id);
        };
        // The old number is kept to publish an update only when it changes. Just one page is
        // loaded, so unread shouts beyond it aren't counted.
        const size_t before = std::exchange(UnreadShouts, std::ranges::count_if(*wall.Entries, isUnread));
        UnreadShouts > 0 ? AnnounceShout(LatestShout(wall, false)) : NoteWall(wall);
        if (UnreadShouts != before) bus->Publish(GuildDataUpdatedMessage(this));
    };
    service->getShouts.Call(this, look, {}, GuildShoutboxViewModel::ChatEntriesPerPage, 0);
}

void GuildManager::NoteWall(const VOGuildShoutbox& wall) {
    // A page with another offset holds older shouts. Its latest would move the mark back, say from
    // "12:80" to "12:30", and shouts already read would count as unread again.
    if (!Guild || !wall.Entries || wall.Offset != 0) return;
    RememberOf(*Guild, LastShout, LatestShout(wall, false).Id);
    UnreadShouts = 0;
    // A banner that still waits compares its id with toldShout, so 0 makes it lapse: the player
    // has read the shout by now.
    toldShout = 0;
}

// While members talk with each other, one banner tells of the latest.
void GuildManager::AnnounceShout(const VOGuildShoutboxEntry& shout) {
    constexpr double Silence = 180;  // Seconds.
    // Guild is used without a test, so the caller has to make sure of it, as LookAtWall does.
    const std::string told = OwnerOf(*Guild) + std::to_string(shout.Id);
    // toldShout covers a banner that hasn't been closed yet, the setting one that has, also before
    // a restart.
    if (shout.Id == toldShout || WasAnnounced(ToldShout, told)) return;
    // A shout that falls into the silence isn't marked as told. After a banner at second 100, one
    // that comes at 200 can still be announced by a look at the wall from 280 on.
    if (RealTime() < toldOfWallAt + Silence) return;
    toldOfWallAt = RealTime();
    toldShout = shout.Id;
    // The setting is written only when the banner closes, so one that was never closed can come
    // again later. A newer shout changes toldShout, which makes the older banner lapse.
    bus->Publish(
        InvitationTo(GuildWindowTab::Shoutbox,
                     {.Title = Loca::Get("guild_shoutbox_new_title", {{"user", WithoutMarkup(shout.MemberName())}}),
                      .Content = WithoutMarkup(BeginningOf(shout.Shout())),
                      .Icon = NotificationIcons::MessageSent,
                      .OnClose = [told](auto&) { RememberAnnounced(ToldShout, told); },
                      .IsOver = [this, id = shout.Id] { return toldShout != id; }}));
}

// --- Invitations to the player

void GuildManager::ReceiveInvitations(const std::vector<VOBackendNotification>& notifications) {
    for (const VOBackendNotification& invitation : notifications) {
        // Removed before it is added, so an invitation that arrives twice, or is handed back by
        // AskAgain, is listed once and in its latest form.
        ForgetInvitation(invitation.Id);
        InvitationBackendData.push_back(invitation);
    }
    TellInvitations();
    // A popup that still exists has just been refilled by TellInvitations, so a second one is
    // needed only if there is none.
    if (invitationsPopup.expired()) ShowInvitations(true);
}

static void Fill(BackendListNotificationData& popup, const std::vector<VOBackendNotification>& invitations) {
    // The list is replaced as a whole, so a popup that is already there follows additions and
    // removals alike.
    popup.BackendData = invitations;
    std::vector<std::string> guilds;
    for (const VOBackendNotification& each : invitations)
        guilds.push_back(WithoutMarkup(each.Params["guildname"].Text()));
    popup.Content = Join(guilds, ", ");  // For a banner.
}

void GuildManager::TellInvitations() {
    // The popup may be gone by now, so it is filled only if lock finds it. The message goes out
    // either way, for views that show the invitations themselves.
    if (const auto popup = invitationsPopup.lock()) Fill(*popup, InvitationBackendData);
    bus->Publish(GuildInvitationsChangedMessage(this, InvitationBackendData));
}

void GuildManager::OpenInvitationsPopup() {
    if (InvitationBackendData.empty()) return;
    const auto popup = invitationsPopup.lock();
    // A popup that waits as news is raised instead of being doubled; a new one is made only when
    // none is left.
    if (!popup) return ShowInvitations(false);
    popup->Priority = PopupPriority::PriorityUserInteraction;  // Now the player asks for it.
}

void GuildManager::ShowInvitations(bool isNews) {
    auto data = std::make_shared<BackendListNotificationData>();
    data->Title = Loca::Get("guild_accept_invite_title");
    data->Icon = "icon_guild";
    data->SomebodyWaits = true;
    // As news it waits for the guild window with the guild's priority. When the player asks for
    // it, these fields keep their defaults.
    if (isNews) {
        data->Priority = PopupPriority::PriorityGuild;
        data->Window = TypeId::Of<GuildWindowBase>();
        data->AwaitsWindow = true;
    }
    Fill(*data, InvitationBackendData);
    // The plain pointer is needed: a shared one, stored inside the data it points to, would keep
    // the data alive for good, and invitationsPopup would never expire. The function lives in that
    // data, so the pointer doesn't outlast it.
    data->IsOver = [shown = data.get()] { return shown->BackendData.empty(); };
    invitationsPopup = data;
    bus->Publish(GuildPopup<GuildInvitesListNotification>(this, data));
}

// Goes by the guild alone. Unlike OnAcceptInviteClicked it doesn't mark a notification as fetched.
void GuildManager::AcceptInvite(int guildId) { service->acceptInvite(guildId); }
void GuildManager::DeclineInvite(int guildId) { service->declineInvite(guildId); }

void GuildManager::OnAcceptInviteClicked(const VOBackendNotification& invitation) {
    // Has to come before the call, because the answer asks ownWindow whether to open the guild
    // window at once or to show a banner that leads to it.
    ownWindow.Await();
    const auto enter = [this, guild = invitation.Params["guildname"].Text()](const GuildInvitationResponse& answer) {
        if (!answer.Success) return;
        // Before the window opens: with Guild not loaded yet, the listener for opened windows
        // would otherwise show the remaining invitations again.
        ForgetInvitations();
        if (ownWindow.Arrives()) return bus->Publish(OpenWindow<GuildWindowBase>(this));
        bus->Publish(InvitationTo(GuildWindowTab::Overview,
                                  {.Title = Loca::Get("guild_accepted_title"),
                                   .Content = Loca::Get("guild_accepted_text", {{"guild", WithoutMarkup(guild)}}),
                                   .Icon = NotificationIcons::FriendInvite}));
    };
    service->acceptInvite.Call(this, enter, AskAgain(invitation), GuildOf(invitation));
    // Marked without waiting for the answer. If the request doesn't reach the server, AskAgain
    // puts the invitation back.
    Service<IBackendNotificationManager>()->SetNotificationFetched(invitation.Id);
}
void GuildManager::OnDeclineInviteClicked(const VOBackendNotification& invitation) {
    service->declineInvite.Call(this, {}, AskAgain(invitation), GuildOf(invitation));
    Service<IBackendNotificationManager>()->SetNotificationFetched(invitation.Id);
}

// When the connection was lost: the news of it count as read.
std::function<void(const WebError&)> GuildManager::AskAgain(const VOBackendNotification& invitation) {
    // The invitation is copied, since the entry it came from may have left the list when the error
    // arrives.
    return [this, invitation](const WebError& error) {
        // An error from the server is an answer, and asking again wouldn't change it. Any other
        // error leaves the invitation open.
        if (!error.fromServer) ReceiveInvitations({invitation});
    };
}

bool GuildManager::ForgetInvitation(int notificationId) {
    return std::erase_if(InvitationBackendData, [&](const auto& known) { return known.Id == notificationId; }) > 0;
}

// Nobody can be in two guilds: however the player has got into one, the invitations are answered.
void GuildManager::ForgetInvitations() {
    if (InvitationBackendData.empty()) return;
    // The list is emptied before the loop, so a NewsReadMessage that arrives meanwhile can't
    // remove entries from the vector being walked. TellInvitations then reports the change once
    // instead of for each entry.
    for (const VOBackendNotification& invitation : std::exchange(InvitationBackendData, {})) {
        Service<IBackendNotificationManager>()->SetNotificationFetched(invitation.Id);
    }
    TellInvitations();
}

// --- Those whom the guild invites, and who apply to it

void GuildManager::CreateInviteByUsername(const std::string& username, const std::string& messageText) {
    const auto remember = [this, username](const GuildInvitationResponse& answer) {
        // Keeps the names refused because they already have a guild. The popup about it comes from
        // the listener in ListenToMembership.
        if (answer.Reason == Reasons::Guild) InOtherGuilds.insert(username);
    };
    service->createInviteByUsername.Call(this, remember, {}, username, messageText);
}

// Where the player has applied before, it is still thought about when this one is refused.
void GuildManager::ApplyToGuild(int guildId) {
    const int before = AppliedTo();
    // Set before the answer is there. If the player had applied to 7 and now tries 9, the setting
    // is 9 at once; a refusal brings back 7, but Invited keeps 9, since an application to it
    // exists already.
    SetAppliedTo(guildId);
    const auto receive = [before](const GuildInvitationResponse& answer) {
        if (!answer.Success && answer.Reason != Reasons::Invited) SetAppliedTo(before);
    };
    service->applyToGuild.Call(this, receive, {}, guildId);
}

// The key is made anew for each access, so it belongs to whoever is the current player at that
// moment.
static std::string ApplicationSetting() { return Service<IUserManager>()->KeyOfPlayer("guild_applied_to"); }

// 0 means that no application is remembered, which is also how SetAppliedTo clears it.
int GuildManager::AppliedTo() { return Application::Current().GetSettings().Whole(ApplicationSetting()); }

void GuildManager::SetAppliedTo(int guildId) {
    // Spares a save when nothing changes, as this is also called when the guild window opens or
    // closes.
    if (AppliedTo() == guildId) return;
    Settings& settings = Application::Current().GetSettings();
    settings.SetWhole(ApplicationSetting(), guildId);
    settings.TrySave();
}

void GuildManager::OpenApplicationsPopup() {
    // Await goes first: ReceiveApplications shows the popup only if it was asked for, and
    // otherwise just updates the list.
    applicationsPopup.Await();
    GetApplications();
}

void GuildManager::ReceiveApplications(const std::vector<VOGuildApplicationEntry>& applications) {
    Applications = applications;
    // Highest level first. The sort is stable, so applicants of the same level stay in the order
    // in which they came.
    std::ranges::stable_sort(Applications, std::greater(), &VOGuildApplicationEntry::Level);
    bus->Publish(GuildApplicationsChangedMessage(this));
    if (!applicationsPopup.Arrives()) return;
    const auto data = std::make_shared<INotificationData>();
    // isEmpty holds the state at opening. A popup that starts with entries is over when the last
    // is answered, while one that was opened empty stays to show that there are none.
    data->IsOver = [this, isEmpty = Applications.empty()] { return !isEmpty && Applications.empty(); };
    bus->Publish(GuildPopup<GuildApplicationsPopup>(this, data));
}

size_t GuildManager::CountWaitingApplications() const {
    // Whoever isn't allowed to answer applications gets 0, even if some are loaded.
    return May(GuildMemberPermissions::HandleApplications) ? Applications.size() : 0;
}

void GuildManager::AcceptApplication(const VOGuildApplicationEntry& application) {
    service->acceptGuildApplication(application.Id);
    // The entry goes at once, without waiting for the answer, so it can't be answered twice. The
    // reload that follows the call sets the list right.
    ForgetApplication(application.Id);
}
void GuildManager::DeclineApplication(const VOGuildApplicationEntry& application) {
    // The applicant's id is copied, because ForgetApplication may erase the very entry that
    // application refers to before the answer comes.
    const auto tell = [this, applicant = application.UserId](const Json&) { TellIfMember(applicant); };
    service->removeGuildApplication.Call(this, tell, {}, application.Id);
    ForgetApplication(application.Id);
}
// Somebody else who leads the guild has been quicker.
void GuildManager::TellIfMember(int userId) {
    const auto tell = [this, userId](const Json&) {
        // Looks into Members and not into the answer, so the new list has to be stored there
        // before this runs. Somebody who is merely invited doesn't count.
        const VOGuildMember* member = Members.Find(userId);
        if (!member || member->GetNumericRank() < 1) return;
        // No server has refused anything here: Unknown is chosen for its text in this column,
        // "guild_application_answered".
        bus->Publish(RefusalPopup(this, Reasons::Unknown, &Refusal::AcceptApplication, "guild_invitation_error_title"));
    };
    service->getGuildMembers.Call(this, tell, {}, MoreThanAllMembers, 0, {});
}
void GuildManager::ReloadApplications() {
    GetMembers();
    GetApplications();
}
void GuildManager::ForgetApplication(int applicationId) {
    service->getGuildApplications.Outdate();  // What is on its way may still name it.
    std::erase_if(Applications, [&](const auto& application) { return application.Id == applicationId; });
    // Published even if the id was no longer listed, so views have to cope with an unchanged list.
    bus->Publish(GuildApplicationsChangedMessage(this));
}

// --- Ranks

void GuildManager::SetRank(int userId, const std::string& rank) { service->setGuildMemberRank(userId, rank); }
void GuildManager::RemoveInvite(int userId) { service->removeInvite(userId); }
void GuildManager::RemoveMember(int userId) { service->removeMember(userId); }

// Carries out the choice made for a member: 5 hands over the lead after a question, 1 to 4 are set
// at once, and 0 ends the membership. For 0 it depends on the member: an invitation is withdrawn,
// somebody else is removed, and the player leaves.
void GuildManager::OnRankChanged(const VOGuildMember& member, int rankNumber) {
    if (rankNumber < 0 || rankNumber == member.GetNumericRank()) return;  // Somebody else may have changed it since.
    // The answer to a question comes later, when member may be gone, so the callbacks capture id
    // and rank by value.
    const int id = member.Id;
    const std::string rank = GuildMemberPermissions::GetRank(rankNumber);
    if (rank == GuildMemberPermissions::Leader)
        return Ask("guild_new_leader_popup", member, [=, this](auto&) { SetRank(id, rank); });
    if (rankNumber > 0) return SetRank(id, rank);
    // Tested before the questions, because an invitation can be sent again and needs no
    // confirmation.
    if (member.GetNumericRank() < 0) return RemoveInvite(id);
    if (id != OwnUserId()) return Ask("guild_remove_member_popup", member, [=, this](auto&) { RemoveMember(id); });
    // The last one in the guild gets a question of their own. Guild may be null here, and then the
    // usual one is asked.
    const bool isLast = Guild && Guild->Members < 2;
    Ask(isLast ? "guild_leave_last_popup" : "guild_leave_popup", member, [this](auto&) { LeaveGuild(); });
}

// Before what can't be taken back.
void GuildManager::Ask(const std::string& question, const VOGuildMember& about, const NotificationDelegate& confirmed) {
    // question is the beginning of two keys: "guild_leave_popup" needs texts for
    // "guild_leave_popup_title" and "guild_leave_popup_content". The button for no has no
    // callback, so only yes runs confirmed.
    bus->Publish(Popup(this,
                       {.Title = Loca::Get(question + "_title"),
                        .Content = Loca::Get(question + "_content", {{"name", WithoutMarkup(about.Username)}}),
                        .Icon = NotificationIcons::Success},
                       {RemoveButton("alert_button_yes", confirmed), TextButton("alert_button_no")}));
}

void GuildManager::LeaveGuild() {
    RemoveMember(OwnUserId());
    // Doesn't wait for the answer, and comes before the window closes, so that whatever listens
    // for the closing no longer works with the old guild.
    ForgetGuild();
    bus->Publish(CloseWindow<GuildWindowBase>(this));
}

// The way back leads here again.
void GuildManager::VisitZoo(int userId) {
    const VOGuildMember* member = Members.Find(userId);
    // Members holds invited players as well, and they would pass here. It is the visit button in
    // GuildMemberInfoViewModel that leaves them out.
    if (!member || userId == OwnUserId()) return;
    // VisitFriend takes a friend's record, so one is made up from the id and name; the member
    // needn't be a friend.
    const auto visited = std::make_shared<VOFriend>();
    visited->UserId = userId;
    visited->Name = member->Username;
    bus->Publish(CloseWindow<GuildWindowBase>(this));
    Service<IFriendsManager>()->VisitFriend(visited, true);
}

}  // namespace Verantis::Pavilo
