#pragma once

#include "ui/ViewModelBehavior.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {

// What buttons open. It stands around all that lies over the park, so every layout may call its operations.
class MenuButtons : public ViewModelBehavior {
public:
    static MenuButtons* Instance();  // Null until the interface stands.
    void SetupBankButtons();         // The store calls it when a payment event begins or ends.

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OpenWindow(SceneObject& control, const std::string& name);
    void SwitchWindow(SceneObject& control, const std::string& name);  // Without the opening animation.
    void OpenShopWindowLibrary();
    void OpenPremiumStore();
    void OpenFriendsWindow();
    void OpenGuildWindow();

    template <class Window>
    void Open(WindowMode mode, std::shared_ptr<BaseWindowAction> action = nullptr, bool showFadeIn = true) {
        bus->Publish(Navigate(this, TypeId::Of<Window>(), NavigateAction::Show, mode, std::move(action), showFadeIn));
    }

    Ref<SceneObject> bankButtonDefault;
    Ref<SceneObject> bankButtonAction;
};

}  // namespace Verantis::Core
