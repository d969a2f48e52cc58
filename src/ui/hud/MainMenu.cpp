/*
 * Keeps the controls around the park up to date: level messages go on to the level bar, a change
 * of park shows or hides the whole menu, and clicks ask for the level preview or the imprint
 * popup.
 */
#include "ui/hud/MainMenu.h"

#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "core/ParkSwitchedMessage.h"
#include "ui/hud/LevelBar.h"
#include "ui/hud/MenuServices.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {
// Declared only, as it serves here just as the type that Popup is given.
class InfoPopupNotification;
}

namespace Verantis::Core {

static const Views<MainMenu> knownMainMenu;

void MainMenu::Bind(Bindings& bind) {
    bind("LevelBar", levelBar);
    bind("OnLevelBarClicked", &MainMenu::OnLevelBarClicked)("OnInfoClicked", &MainMenu::OnInfoClicked);
}

// It hears of the level also while it is hidden.
void MainMenu::OnAwake() {
    bus->Subscribe<XpChanged>(this, [this](const XpChanged& message) { levelBar->UpdateLevel(message.LevelInfo); });
    bus->Subscribe<LevelUp>(this, [this](const LevelUp& message) { levelBar->UpdateLevel(message.NewLevel); });
    // The subscription outlasts the hiding, so the return to the player's own park brings the menu
    // back.
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) { Host().SetActive(message.IsOwn); });
}

void MainMenu::OnLevelBarClicked() {
    if (const Service<ILevelUpPreview> preview; preview) preview->ShowLevelUpPreview();
}

void MainMenu::OnInfoClicked() {
    auto data = std::make_shared<INotificationData>();
    data->Title = Loca::Get("page/link/imprint");
    data->ShowInForeignPark = true;
    bus->Publish(Popup<Pavilo::InfoPopupNotification>(this, data));
}

}  // namespace Verantis::Core
