#pragma once

#include "events/cashback/BlackFridayManager.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// In the park: leads to the shop days, and tells how long they last and what comes back.
class BlackFridayButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override { StartTimer(1); }
    void OnTimerTick() override { SetData(); }

private:
    void SetData();
    void OnClick() { Service<BlackFridayManager>()->OpenInfoPopup(); }

    Ref<Image> background;
    Ref<Label> description, startTimer, coins;
    Ref<SceneObject> cashBack, countdown;
};

}  // namespace Verantis::Pavilo
