#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Whoever has paid sees that it is being worked on, if the answer doesn't come at once.
class PurchaseSign : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

private:
    static bool IsWaiting();

    Ref<SceneObject> sign;
    Ref<Label> text;
    double waitsSince = 0;  // On the real-time clock; 0: for nothing.
};

}  // namespace Verantis::Pavilo
