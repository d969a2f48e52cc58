#pragma once

#include "ui/ViewModelBehavior.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {

// What the buttons around the park open. It stands around all of them.
class MenuButtons : public ViewModelBehavior {
public:
    static MenuButtons* Instance();  // Null until the interface stands.
    void SetupBankButtons();         // The store calls it when a payment event begins or ends.

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void OpenShopWindow();
    void OpenShopWindowLibrary();
    void OpenBankWindow();
    void OpenPremiumStore();
    void OpenAdvisorWindow();
    void OpenBoosterWindow();
    void OpenAchievementsWindow();
    void OpenFriendsWindow();
    void OpenSettingsWindow();
    void OpenTradeWindow();
    void OpenStatisticsWindow();
    void OpenGuildWindow();

    template <class Window>
    void Open(WindowMode mode, std::shared_ptr<BaseWindowAction> action = nullptr, bool showFadeIn = true) {
        bus->Publish(Navigate(this, TypeId::Of<Window>(), NavigateAction::Show, mode, std::move(action), showFadeIn));
    }

    Ref<SceneObject> bankButtonDefault;
    Ref<SceneObject> bankButtonAction;
};

}  // namespace Verantis::Core
