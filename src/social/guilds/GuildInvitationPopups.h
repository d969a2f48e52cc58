/*
 * Pairs the popups with the views of their entries. Applications and invitations sit in a
 * TickList, whose entries carry a Tick, and wait for a button; friends sit in a plain
 * ListProvider, where a tap acts at once. The popups' flags decide whether a lone entry counts as
 * chosen without a tick.
 */
#pragma once

#include "social/friends/FriendMessages.h"
#include "social/friends/InviteByName.h"
#include "social/guilds/GuildRecords.h"
#include "ui/parts/TickList.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// One friend in the list. It has no toggle, since tapping it already chooses.
class GuildInviteFriend : public ViewModelBehavior {
public:
    void SetData(const Buddy& buddy);
    void Bind(Bindings& bind) override { bind("Name", name); }

private:
    Ref<Label> name;
};

// Asks for the name of a player whom the guild wants. Friends need only a tap.
class GuildInviteNotification : public InviteByName {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(INotificationData& data) override;
    // Asks for confirmation before anything is sent; a tapped friend goes this way too.
    void Invite(const std::string& name) override;

private:
    void ShowFriends(const BuddiesChangedMessage& message);
    void OnFriendClicked(SceneObject& control);

    ListProvider<GuildInviteFriend, Buddy> friends;
    Ref<SceneObject> friendList;
};

// --- Players who want to join

class GuildApplicationListEntry : public ViewModelBehavior {
public:
    Ref<Toggle> Tick;

    void SetData(const VOGuildApplicationEntry& application);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> username, level, date;
};

// Ignores the data it is opened with and reads the manager's Applications instead, which Follow
// compares with the list whenever they change.
class GuildApplicationsPopup : public AbstractNotification<> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(INotificationData& data) override;

private:
    void Follow();
    void ShowList();
    void OnSelected();
    void OnYes();
    void OnNo();

    TickList<ListProvider<GuildApplicationListEntry, VOGuildApplicationEntry>> entries;
    Ref<Button> acceptButton, declineButton;
    bool hasChanged = false;  // Since it was opened.
};

// --- Guilds that want the player

class GuildInvitationEntry : public ViewModelBehavior {
public:
    Ref<Toggle> Tick;

    void SetData(const VOBackendNotification& invitation);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> guildName, username, level, members;
    Ref<Image> flag;
};

// Takes its first list from the data it is opened with, and later ones from
// GuildInvitationsChangedMessage.
class GuildInvitesListNotification : public AbstractNotification<BackendListNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(BackendListNotificationData& data) override;

private:
    void ShowList(const std::vector<VOBackendNotification>& invitations);
    void OnSelected();
    void OnYes();
    void OnNo();

    TickList<ListProvider<GuildInvitationEntry, VOBackendNotification>> entries;
    Ref<Button> acceptButton, declineButton;
    // Set by declining alone, as accepting closes the popup.
    bool hasAnswered = false;  // Somebody in this list.
    // Visible while the list is empty.
    Ref<SceneObject> nothing;
};

}  // namespace Verantis::Pavilo
