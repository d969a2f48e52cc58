#pragma once

#include "backend/ILevel.h"
#include "backend/UserRecords.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

// The player is logged in and their level is known: the managers may start. Once after each login.
struct UserMessage : MessageBase {};

struct GameVersionValidatedMessage : MessageBase {
    bool VersionValid;
};

// Level or experience were updated.
struct XpChanged : MessageBase {
    int64_t OldXp;
    int64_t NewXp;
    ILevel LevelInfo;
};

struct LevelUp : MessageBase {
    int OldLevel;
    ILevel NewLevel;
    Json Rewards;  // Lists as the back end sent them.
    Json NewStoryTasks;
};

// The back end has a new date, for a minute at the most: offers and events may have begun or ended.
struct NewDayMessage : MessageBase {};

// Somebody received experience: the account applies it.
struct XpReceivedMessage : MessageBase {
    std::shared_ptr<ReceivedXp> Xp;
};

// The answer to a change of the player's name, also a refusal.
struct UserNameChangedMessage : MessageBase {
    ChangeUserNameResponse Response;
};

struct SettingsChangedMessage : MessageBase {
    ISettings& Settings;  // The account's own record, which lives as long as the client.
};

// Bonuses for a time, of the player's guild mostly, were added or have ended.
struct BuffsChangedMessage : MessageBase {};

// The level overview was asked for: what each level brings, in the order of the levels.
struct LevelOverviewMessage : MessageBase {
    const std::vector<VOTimelineEntry>& Entries;
};

}  // namespace Verantis::Core
