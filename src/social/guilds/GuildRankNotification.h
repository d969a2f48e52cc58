#pragma once

#include <vector>

#include "social/guilds/GuildRecords.h"
#include "ui/popups/AbstractNotification.h"

namespace Verantis::Pavilo {

// Whose rank is to be changed.
class GuildRankNotificationData : public INotificationData {
public:
    VOGuildMember Member;
};

// The ranks that the player may give to a member, or the way out: for others, for who is invited, and for the player.
class GuildRankNotification : public AbstractNotification<GuildRankNotificationData> {
public:
    void Bind(Bindings& bind) override;

protected:
    void ProcessData(GuildRankNotificationData& data) override;

private:
    bool MayRemove(const GuildMemberPermissions& own) const;
    bool MayGive(const GuildMemberPermissions& own, int rank) const;
    void OnOkay();

    VOGuildMember member;
    bool isSelf = false;
    std::vector<Ref<Toggle>> ranks;  // By their numbers; the first one removes.
    Ref<Label> removeLabel;
};

}  // namespace Verantis::Pavilo
