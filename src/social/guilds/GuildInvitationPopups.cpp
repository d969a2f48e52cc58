/*
 * Runs three popups: one invites a player by name or from the friends, one answers players who
 * apply, one answers guilds that invite the player. The two answering popups work alike: ShowList
 * fills the entries, OnSelected works out which buttons are usable, and OnYes or OnNo hands the
 * first chosen entry to GuildManager. Both steps ask Chosen, so the buttons and the answers agree
 * on what is selected. The lists are refilled from the manager's messages, not by the taps on the
 * buttons.
 */
#include "social/guilds/GuildInvitationPopups.h"

#include <algorithm>
#include <functional>

#include "backend/IGameConstants.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/friends/IFriendsManager.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {

static const Views<GuildInviteFriend, GuildInviteNotification, GuildApplicationListEntry, GuildApplicationsPopup,
                   GuildInvitationEntry, GuildInvitesListNotification>
    knownGuildInvitationPopups;

// One of them is chosen by a tap. The only one needs none: it isn't ticked, since another may come at any moment. Who
// is left when others have gone does: the next tap on the button isn't meant for them.
template <class List>
static auto Chosen(const List& list, bool hasChanged) {
    // Two entries without a tick give an empty result. A single entry in an unchanged list is
    // returned whether ticked or not, and after a change only if it is ticked.
    return list.Items().size() == 1 && !hasChanged ? list.Items() : list.Ticked();
}

// --- By name

void GuildInviteFriend::SetData(const Buddy& buddy) { name->SetText(buddy.Name); }

void GuildInviteNotification::Bind(Bindings& bind) {
    InviteByName::Bind(bind);
    bind("Friends", friends)("FriendList", friendList);
    bind("OnFriendClicked", &GuildInviteNotification::OnFriendClicked);
}

void GuildInviteNotification::Init() { Listen<BuddiesChangedMessage>(&GuildInviteNotification::ShowFriends); }

void GuildInviteNotification::ProcessData(INotificationData& data) {
    InviteByName::ProcessData(data);
    // The list stays hidden until a BuddiesChangedMessage brings at least one friend who can be
    // invited.
    friendList->SetActive(false);
    Service<IFriendsManager>()->RefreshBuddies();
}

// The level limit is inclusive: with a minimum of 10, level 10 passes and 9 doesn't. If the
// constant is missing, the minimum is 0. Membership is compared by name, so nobody is left out as
// a member before the members are loaded.
static bool CanBeInvited(const Buddy& buddy) {
    const Service<GuildManager> guilds;
    return buddy.Level >= Const::GetWholeOr("guild_min_level", 0) &&
           !Contains(guilds->Members.Members, buddy.Name, &VOGuildMember::Username) &&
           !guilds->InOtherGuilds.contains(buddy.Name);
}

void GuildInviteNotification::ShowFriends(const BuddiesChangedMessage& message) {
    // A copy, since the message is const and the filter below removes entries.
    std::vector<Buddy> others = message.Friends;
    std::erase_if(others, std::not_fn(CanBeInvited));
    friendList->SetActive(!others.empty());
    friends.UpdateData(std::move(others));
}

void GuildInviteNotification::OnFriendClicked(SceneObject& control) {
    // ItemOf gives null for a control without an entry, and the tap then does nothing.
    if (const Buddy* chosen = friends.ItemOf(control)) Invite(chosen->Name);
}

void GuildInviteNotification::Invite(const std::string& name) {
    CloseInstant();
    // The name is captured by value, because the callback runs after the player has confirmed,
    // when the caller's string may be gone.
    const auto invite = [name](auto&) { Service<GuildManager>()->CreateInviteByUsername(name); };
    // Markup is taken out of the name for display alone; the invitation is sent with the name as
    // it is. The second button has no callback, so declining sends nothing.
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("guild_invite_confirm_title"),
                        .Content = Loca::Get("guild_invite_confirm_content", {{"name", WithoutMarkup(name)}}),
                        .Icon = NotificationIcons::Success},
                       {TextButton("alert_button_yes", invite), TextButton("alert_button_no")}));
}

// --- Players who want to join

void GuildApplicationListEntry::Bind(Bindings& bind) {
    bind("Toggle", Tick)("UsernameLabel", username)("LevelLabel", level)("DateLabel", date);
}

void GuildApplicationListEntry::SetData(const VOGuildApplicationEntry& application) {
    // If the entry showed another player before, their tick must not pass to this one.
    Tick->SetValue(false);
    username->SetText(application.Username);
    level->SetText(std::to_string(application.Level));
    const auto time = DateTime::Parse(application.Time);
    // The date is that of the player's own time zone: 23:30 UTC falls on the next day at UTC+1. A
    // time that can't be parsed leaves the label empty.
    date->SetText(time ? DateUtils::DateOnlyString(time->UniversalToLocal()) : "");
}

void GuildApplicationsPopup::Bind(Bindings& bind) {
    bind("Entries", entries)("AcceptButton", acceptButton)("DeclineButton", declineButton);
    bind("OnSelected", &GuildApplicationsPopup::OnSelected);
    bind("OnYes", &GuildApplicationsPopup::OnYes)("OnNo", &GuildApplicationsPopup::OnNo);
}

void GuildApplicationsPopup::Init() { Listen<GuildApplicationsChangedMessage>(&GuildApplicationsPopup::Follow); }

// Others apply, and somebody else may answer them: taps were meant for who stood there before.
void GuildApplicationsPopup::Follow() {
    const auto& waiting = Service<GuildManager>()->Applications;
    constexpr auto Id = &VOGuildApplicationEntry::Id;
    // Equal ids in equal order leave the list alone, so ticks survive an answer that brings
    // nothing new. Ids 4, 7 against 7, 4 count as a change; a new level for the same id doesn't.
    if (std::ranges::equal(entries.Items(), waiting, {}, Id, Id)) return;
    if (waiting.empty()) return CloseInstant();
    // Has to be set before ShowList, which calls OnSelected and so reads it through Chosen.
    hasChanged = true;
    ShowList();
    bus->Publish(ShieldTapsMessage(this));
}

void GuildApplicationsPopup::ProcessData(INotificationData& /*data*/) {
    // A new opening starts afresh: a sole applicant can again be answered without a tick.
    hasChanged = false;
    ShowList();
}

void GuildApplicationsPopup::ShowList() {
    entries.UpdateData(Service<GuildManager>()->Applications);
    // SetData unticks the entries, so the buttons must be worked out again after a refill.
    OnSelected();
}

void GuildApplicationsPopup::OnSelected() {
    Service<GuildManager> guilds;
    // With 49 of 50 members there is room, with 50 there is none. Only accepting depends on it; a
    // full guild can still decline.
    const bool hasRoom = guilds->Guild && std::ssize(guilds->Members.Members) < guilds->Guild->MaxMembers;
    const bool selected = !Chosen(entries, hasChanged).empty();
    acceptButton->SetUsable(selected && hasRoom);
    declineButton->SetUsable(selected);
}

void GuildApplicationsPopup::OnYes() {
    // Asked anew at the tap instead of kept from OnSelected. If several are ticked, the first is
    // answered and the others wait.
    const auto selected = Chosen(entries, hasChanged);
    if (!selected.empty()) Service<GuildManager>()->AcceptApplication(selected.front());
}

void GuildApplicationsPopup::OnNo() {
    const auto selected = Chosen(entries, hasChanged);
    if (!selected.empty()) Service<GuildManager>()->DeclineApplication(selected.front());
}

// --- Guilds that want the player

void GuildInvitationEntry::Bind(Bindings& bind) {
    bind("Toggle", Tick)("GuildnameLabel", guildName)("UsernameLabel", username)("LevelLabel", level);
    bind("MembersLabel", members)("FlagSprite", flag);
}

void GuildInvitationEntry::SetData(const VOBackendNotification& invitation) {
    const Json& about = invitation.Params;
    Tick->SetValue(false);
    guildName->SetText(about["guildname"].Text());
    username->SetText(about["username"].Text());
    level->SetText(about["level"].Text());
    members->SetText(about["members"].Text());
    const std::string language = about["language"].Text();
    const bool isKnown = Contains(GuildManager::Languages, language);
    // "german" gives "flag_german"; a language that isn't in the list gives "flag_EN".
    flag->SetSpriteName("flag_" + (isKnown ? language : "EN"));
}

void GuildInvitesListNotification::Bind(Bindings& bind) {
    bind("Entries", entries)("AcceptButton", acceptButton)("DeclineButton", declineButton);
    bind("Nothing", nothing)("OnSelected", &GuildInvitesListNotification::OnSelected);
    bind("OnYes", &GuildInvitesListNotification::OnYes)("OnNo", &GuildInvitesListNotification::OnNo);
}

void GuildInvitesListNotification::Init() {
    Listen<GuildInvitationsChangedMessage>([this](const auto& message) {
        // An empty list alone doesn't close the popup: a player without a guild sees that there is
        // nothing. It closes when the player is in a guild as well.
        const bool hasJoinedMeanwhile = message.InvitationNotifications.empty() && Service<GuildManager>()->Guild;
        hasJoinedMeanwhile ? CloseInstant() : ShowList(message.InvitationNotifications);
    });
}

void GuildInvitesListNotification::ProcessData(BackendListNotificationData& data) {
    // Reset before ShowList, so that a sole invitation in a newly opened list counts as chosen.
    hasAnswered = false;
    ShowList(data.BackendData);
}

void GuildInvitesListNotification::ShowList(const std::vector<VOBackendNotification>& invitations) {
    nothing->SetActive(invitations.empty());
    entries.UpdateData(invitations);
    OnSelected();
}

void GuildInvitesListNotification::OnSelected() {
    const bool selected = !Chosen(entries, hasAnswered).empty();
    acceptButton->SetUsable(selected);
    declineButton->SetUsable(selected);
}

void GuildInvitesListNotification::OnYes() {
    const auto selected = Chosen(entries, hasAnswered);
    if (selected.empty()) return;
    Service<GuildManager>()->OnAcceptInviteClicked(selected.front());
    // Accepting ends the choice, while OnNo leaves the popup open for the remaining invitations.
    CloseInstant();
}

void GuildInvitesListNotification::OnNo() {
    const auto selected = Chosen(entries, hasAnswered);
    if (selected.empty()) return;
    // Set before the call, so that a list shown because of it already asks for a tick. With two
    // invitations, declining one leaves the other unselected, and a second tap on the button
    // doesn't decline it too.
    hasAnswered = true;
    Service<GuildManager>()->OnDeclineInviteClicked(selected.front());
}

}  // namespace Verantis::Pavilo
