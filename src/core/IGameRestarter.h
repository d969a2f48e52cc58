#pragma once

#include "core/Namespace.h"

namespace Verantis::Core {

// Starts the client anew from its texts on, for another account.
class IGameRestarter {
public:
    virtual ~IGameRestarter() = default;
    virtual void RestartGame() = 0;
};

}  // namespace Verantis::Core
