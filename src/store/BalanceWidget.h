#pragma once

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
    void Show(int64_t number);

    std::string currency;
    Ref<Label> value;
    int64_t amount = 0;
    int64_t shown = 0;
};

}  // namespace Verantis::Pavilo
