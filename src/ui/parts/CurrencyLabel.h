#pragma once

#include "backend/Price.h"
#include "ui/ViewModelBehavior.h"

namespace Engine {
class Label;
}

namespace Verantis::Core {

// An amount with the icon of its currency.
class CurrencyLabel : public ViewModelBehavior {
public:
    static constexpr const char* Frame = "Row";
    void SetPrice(const VOPrice& price);
    void Bind(Bindings& bind) override;

private:
    Ref<Label> value;
    Ref<SceneObject> iconDefault;
    Ref<SceneObject> iconPremium;
};

}  // namespace Verantis::Core
