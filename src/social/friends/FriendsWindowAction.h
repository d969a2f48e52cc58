#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the friends window opens with.
class FriendsWindowAction : public BaseWindowAction {
public:
    enum class Friend { None, First, Next };  // The next one is whom the player can help.
    Friend Shown = Friend::None;
};

}  // namespace Verantis::Pavilo
