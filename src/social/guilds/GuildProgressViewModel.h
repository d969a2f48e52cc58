#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// The level of the player's guild, and how far the next one is.
class GuildProgressViewModel : public ViewModelBehavior {
public:
    void UpdateData();
    void Bind(Bindings& bind) override;

private:
    Ref<Label> currentLevel, nextLevel, xp;
    Ref<ProgressBar> progress;
};

}  // namespace Verantis::Pavilo
