#pragma once

#include "core/Namespace.h"
#include "engine/data/Json.h"

namespace Verantis::Pavilo {

// The cards of the player.
class ICardManager {
public:
    virtual ~ICardManager() = default;
    virtual void UpdateUserCard(const Json& card) = 0;  // As it came with an answer.
};

}  // namespace Verantis::Pavilo
