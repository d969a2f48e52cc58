#pragma once

#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class GuildContestRace;
class GuildContestSelection;

// Guilds race for who brings the most animals of one kind. Whose guild isn't in a race chooses one.
class GuildContestViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    void Setup(GuildWindowBase& baseWindow) override;
    bool IsLookingAround() const;
    void Bind(Bindings& bind) override;

private:
    Ref<GuildContestSelection> selectContest;
    Ref<GuildContestRace> currentContest;
};

}  // namespace Verantis::Pavilo
