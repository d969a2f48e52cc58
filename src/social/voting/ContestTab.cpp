#include "backend/IGameConstants.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Around the button that leads to the contest: it isn't there before the player may take part.
class ContestTab : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override { bind("ContestButton", button); }

protected:
    void Init() override { button->SetActive(Const::HasReachedLevel("voting_min_level")); }

private:
    Ref<SceneObject> button;
};

static const Views<ContestTab> knownContestTab;

}  // namespace Verantis::Pavilo
