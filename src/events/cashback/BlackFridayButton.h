#pragma once

#include "events/cashback/BlackFridayManager.h"
#include "events/cashback/BlackFridayMessages.h"
#include "ui/hud/LiveButton.h"

namespace Verantis::Pavilo {

// In the park: leads to the shop days, and tells how long they last and what comes back.
class BlackFridayButton : public LiveButton<BlackFridayChangedMessage> {
public:
    void Bind(Bindings& bind) override;

protected:
    void Refresh() override;

private:
    void OnClick() { Service<BlackFridayManager>()->OpenInfoPopup(); }

    Ref<Image> background;
    Ref<Label> description, startTimer, coins;
    Ref<SceneObject> cashBack, countdown;
};

}  // namespace Verantis::Pavilo
