#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the friends window opens with.
class FriendsWindowAction : public BaseWindowAction {
public:
    bool ShowsFriend = false;  // The first one: from there presents are sent.
};

}  // namespace Verantis::Pavilo
