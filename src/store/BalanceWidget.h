#pragma once

#include "backend/Balance.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// One currency of what the player owns. The number runs to its new value, so that one sees money come and go.
class BalanceWidget : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;
    void OnFrame(float gameSeconds) override;

protected:
    void OnAwake() override;

private:
    std::string currency;
    Currency kind{};
    Ref<Label> value;
    Service<IBalanceProvider> balances;
    int64_t shown = 0;
};

}  // namespace Verantis::Pavilo
