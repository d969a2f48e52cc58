#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

// What all buttons can do. It stands around all that lies over the park, so every layout may call its operations:
//
//     <Button click="OpenWindow ShopWindow library"/>
class MenuButtons : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

private:
    void OpenWindow(SceneObject& control, const std::string& name);
    void SwitchWindow(SceneObject& control, const std::string& name);  // Without the opening animation.
    void Open(const std::string& name, bool fadeIn);
};

}  // namespace Verantis::Core
