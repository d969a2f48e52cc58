#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Leads to the guilds, or tells of them where there are none yet.
class GuildButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

private:
    void OpenGuilds();
};

}  // namespace Verantis::Pavilo
