#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the friends window opens with.
class FriendsWindowAction : public BaseWindowAction {
public:
    enum class Friend { None, First, Next, Missing };  // The next to be helped; a free place for another one.
    Friend Shown = Friend::None;
    int Letter = 0;  // To be read.
};

}  // namespace Verantis::Pavilo
