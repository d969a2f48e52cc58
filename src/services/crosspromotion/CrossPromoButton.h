#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// In the park: leads to the other games of the house, for players who know this one well.
class CrossPromoButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void Refresh();
    void OnClick();
};

}  // namespace Verantis::Pavilo
