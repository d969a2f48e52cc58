#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

enum class GuildWindowTab { Overview = 0, Shop = 1, Contest = 2, Inventory = 3, Highscore = 4, Info = 5, Shoutbox = 6 };

// What the guild window opens with.
class GuildWindowAction : public BaseWindowAction {
public:
    GuildWindowTab TabType = GuildWindowTab::Overview;
};

}  // namespace Verantis::Pavilo
