#pragma once

#include <cstdint>
#include <memory>

#include "core/Namespace.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Core {

// A level and the experience that belongs to it. Experience is counted in totals.
struct ILevel {
    int Level = 1;
    int64_t Xp = 0;
    int64_t CurrentLevelXp = 0;  // Where the level began; -1: not told.
    int64_t NextLevelXp = 0;     // Where the next one begins; -1: not told.
};

struct GetLevelInfoResponse : ILevel {
    void Fields(JsonFields& json) {
        json("level", Level)("xp", Xp)("current_level_xp", CurrentLevelXp)("next_level_xp", NextLevelXp);
    }
};

// The experience that an action brought, a part of many answers. They hold it by pointer: mostly there is none.
//
//     std::shared_ptr<ReceivedXp> GrantedXp;  …  json("granted_xp", GrantedXp)  …  levels->GrantedXp(answer.GrantedXp);
struct ReceivedXp : ILevel {
    int XpGranted = 0;
    int64_t OldXp = 0;
    int OldLevel = 0;
    bool LevelUp = false;
    Json Rewards;  // As the back end sent them: the rewards and tasks know how to read them.
    Json NewStoryTasks;

    static std::unique_ptr<ReceivedXp> Create(const Json& json);  // Null for 0, which means none.
    void Fields(JsonFields& json);
};

// For those who raise the level or need only it.
class IUserLevelProvider {
public:
    virtual ~IUserLevelProvider() = default;
    virtual const ILevel& Level() const = 0;  // The same object for the whole life of the client.
    virtual void RefreshLevel() = 0;          // Asks the back end.
    virtual void GrantedXp(const std::shared_ptr<ReceivedXp>& xp) = 0;  // Null changes nothing.
};

}  // namespace Verantis::Core
