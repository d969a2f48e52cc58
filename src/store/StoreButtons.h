#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

// Leads to the store: <Button view="StoreButton" click="OpenStore"/>.
class StoreButton : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

private:
    void OpenStore();
};

// The menu has two of them; one takes the other's place while the store has a special offer.
class StoreButtons : public StoreButton {
public:
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    Ref<SceneObject> usual, special;
};

}  // namespace Verantis::Pavilo
