#pragma once

#include <functional>
#include <string>
#include <vector>

#include "park/model/EffectMessages.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Something that a visiting friend can do for an object.
struct FriendTask {
    std::string Job;  // As the back end calls it: "water", "dispose_waste" …
    GameEntityPointer Entity;
    EffectConfig Effect;
    std::function<void()> OnDone;
};

class IFriendJobProvider {
public:
    virtual ~IFriendJobProvider() = default;
    virtual std::vector<FriendTask> GetPotentialFriendJobs() = 0;
};

}  // namespace Verantis::Pavilo
