#pragma once

#include "backend/Price.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

// An amount with the icon of its currency. Some layouts have room for a second one.
class CurrencyLabel : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Row";
    void SetPrice(const VOPrice& price) { first.Show(price); }
    void SetSecondPrice(const VOPrice& price) { second.Show(price); }
    void Bind(Bindings& bind) override;

private:
    struct Amount {
        Ref<Label> Value;
        Ref<SceneObject> IconDefault, IconPremium;
        void Show(const VOPrice& price) const;
    };
    Amount first, second;
};

}  // namespace Verantis::Core
