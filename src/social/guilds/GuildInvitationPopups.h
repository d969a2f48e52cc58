#pragma once

#include "social/guilds/GuildRecords.h"
#include "ui/parts/ListProvider.h"
#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

// Asks for the name of a player whom the guild wants.
class GuildInviteNotification : public AbstractNotification<StandardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(StandardNotificationData& data) override;

private:
    void OnOkay();
    Ref<TextInput> input;
};

// --- Players who want to join

class GuildApplicationListEntry : public ViewModelBehavior {
public:
    void SetData(const VOGuildApplicationEntry& application);
    bool IsSelected() const;
    void Bind(Bindings& bind) override;

private:
    Ref<Toggle> toggle;
    Ref<Label> username, level, date;
};

class GuildApplicationsPopup : public AbstractNotification<StandardNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(StandardNotificationData& data) override;

private:
    void ShowList();
    void OnSelected();
    void OnYes();
    void OnNo();

    ListProvider<GuildApplicationListEntry, VOGuildApplicationEntry> entries;
    Ref<Button> acceptButton, declineButton;
};

// --- Guilds that want the player

class GuildInvitationEntry : public ViewModelBehavior {
public:
    void SetData(const VOBackendNotification& invitation);
    bool IsSelected() const;
    void Select();
    void Bind(Bindings& bind) override;

private:
    Ref<Toggle> toggle;
    Ref<Label> guildName, username, level, members;
    Ref<Image> flag;
};

class GuildInvitesListNotification : public AbstractNotification<BackendListNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void ProcessData(BackendListNotificationData& data) override;

private:
    void ShowList(std::vector<VOBackendNotification> invitations);
    void OnSelected();
    void OnYes();
    void OnNo();

    ListProvider<GuildInvitationEntry, VOBackendNotification> entries;
    Ref<Button> acceptButton, declineButton;
    Ref<SceneObject> nothing;
};

}  // namespace Verantis::Pavilo
