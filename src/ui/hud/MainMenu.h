#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

class LevelBar;

// The controls around the park; they go while a friend's is shown.
class MainMenu : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OnLevelBarClicked();
    void OnInfoClicked();

    Ref<LevelBar> levelBar;
};

}  // namespace Verantis::Core
