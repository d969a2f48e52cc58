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
    void Bind(Engine::Bindings& bind) override;

private:
    Engine::Ref<Engine::Label> value;
    Engine::Ref<Engine::SceneObject> iconDefault;
    Engine::Ref<Engine::SceneObject> iconPremium;
};

}  // namespace Verantis::Core
