/*
 * Keeps the level bar up to date and answers clicks on it and on the info button. Bus messages
 * about experience and level go straight to the bar, and a park switch shows the menu in the own
 * park and hides it elsewhere.
 */
#include "ui/MainMenu.h"

#include "backend/ILocalization.h"
#include "backend/UserMessages.h"
#include "core/ParkSwitchedMessage.h"
#include "ui/LevelBar.h"
#include "ui/MenuServices.h"
#include "ui/StandardNotificationData.h"

namespace Verantis::Pavilo {
// A declaration is enough, since only the type's id is needed to open the popup.
class InfoPopupNotification;
}

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<MainMenu>();
}

void MainMenu::Bind(Engine::Bindings& bind) {
    ViewModelBehavior::Bind(bind);
    bind("LevelBar", levelBar);
    bind("OnLevelBarClicked", &MainMenu::OnLevelBarClicked)("OnInfoClicked", &MainMenu::OnInfoClicked);
}

// It hears of the level also while it is hidden.
void MainMenu::OnAwake() {
    ViewModelBehavior::OnAwake();
    bus->Subscribe<XpChanged>(this, [this](const XpChanged& message) { levelBar->UpdateLevel(message.LevelInfo); });
    bus->Subscribe<LevelUp>(this, [this](const LevelUp& message) { levelBar->UpdateLevel(message.NewLevel); });
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) { Host().SetActive(message.IsOwn); });
}

void MainMenu::OnLevelBarClicked() {
    // If no preview service is registered, the click does nothing.
    if (auto* preview = ServiceLocator::Get<ILevelUpPreview>()) preview->ShowLevelUpPreview();
}

void MainMenu::OnInfoClicked() {
    auto data = std::make_shared<StandardNotificationData>();
    data->Title = Loca::Get("page/link/imprint");
    // Lets the popup show in another player's park as well.
    data->ShowInForeignPark = true;
    bus->Publish(ShowPopupMessage(this, {Engine::TypeId::Of<Pavilo::InfoPopupNotification>(), {}, data}));
}

}  // namespace Verantis::Core
