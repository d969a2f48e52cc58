#pragma once

#include "backend/UnbookedGains.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// One currency of what the player owns. The number runs to its new value, so that one sees money come and go.
class BalanceWidget : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;
    // Coins have arrived, for something that the back end books some seconds later.
    void Count(int64_t coins, const UnbookedGains::Action& action) { gains.Add(coins, action); }

protected:
    void OnAwake() override;

private:
    void Show(int64_t number);

    std::string currency;
    Ref<Label> value;
    int64_t amount = 0;
    UnbookedGains gains;
    int64_t shown = 0;
};

}  // namespace Verantis::Pavilo
