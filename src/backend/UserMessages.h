#pragma once

#include "backend/ILevel.h"
#include "backend/UserRecords.h"
#include "core/MessageBus.h"

namespace Verantis::Core {

// The player is logged in and their level is known: the managers may start. Once after each login.
class UserMessage : public MessageBase {
public:
    using MessageBase::MessageBase;
};

class GameVersionValidatedMessage : public MessageBase {
public:
    GameVersionValidatedMessage(Engine::Object* sender, bool versionValid)
        : MessageBase(sender), VersionValid(versionValid) {}
    bool VersionValid;
};

// Level or experience were updated.
class XpChanged : public MessageBase {
public:
    XpChanged(Engine::Object* sender, int64_t oldXp, int64_t newXp, const ILevel& levelInfo)
        : MessageBase(sender), OldXp(oldXp), NewXp(newXp), LevelInfo(levelInfo) {}
    int64_t OldXp;
    int64_t NewXp;
    ILevel LevelInfo;
};

class LevelUp : public MessageBase {
public:
    LevelUp(Engine::Object* sender, int oldLevel, const ILevel& newLevel, Engine::Json rewards,
            Engine::Json newStoryTasks)
        : MessageBase(sender),
          OldLevel(oldLevel),
          NewLevel(newLevel),
          Rewards(std::move(rewards)),
          NewStoryTasks(std::move(newStoryTasks)) {}
    int OldLevel;
    ILevel NewLevel;
    Engine::Json Rewards;  // Lists as the back end sent them.
    Engine::Json NewStoryTasks;
};

// Somebody received experience: the account applies it.
class XpReceivedMessage : public MessageBase {
public:
    XpReceivedMessage(Engine::Object* sender, std::shared_ptr<ReceivedXp> xp)
        : MessageBase(sender), Xp(std::move(xp)) {}
    std::shared_ptr<ReceivedXp> Xp;
};

// The answer to a change of the player's name, also a refusal.
class UserNameChangedMessage : public MessageBase {
public:
    UserNameChangedMessage(Engine::Object* sender, ChangeUserNameResponse response)
        : MessageBase(sender), Response(std::move(response)) {}
    ChangeUserNameResponse Response;
};

class SettingsChangedMessage : public MessageBase {
public:
    SettingsChangedMessage(Engine::Object* sender, ISettings& settings) : MessageBase(sender), Settings(settings) {}
    ISettings& Settings;  // The account's own record, which lives as long as the client.
};

// The level overview was asked for: what each level brings, in the order of the levels.
class LevelOverviewMessage : public MessageBase {
public:
    LevelOverviewMessage(Engine::Object* sender, const std::vector<VOTimelineEntry>& entries)
        : MessageBase(sender), Entries(entries) {}
    const std::vector<VOTimelineEntry>& Entries;
};

}  // namespace Verantis::Core
