#include "services/crosspromotion/CrossPromoButton.h"

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserMessages.h"
#include "engine/device/Links.h"
#include "services/crosspromotion/ICrossPromotion2Module.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Pavilo {

static const Views<CrossPromoButton> knownCrossPromoButton;

void CrossPromoButton::Bind(Bindings& bind) { bind("OnClick", &CrossPromoButton::OnClick); }

void CrossPromoButton::OnAwake() {
    bus->Subscribe<HideLoadingScreenMessage>(this, &CrossPromoButton::Refresh);
    bus->Subscribe<LevelUp>(this, &CrossPromoButton::Refresh);
}

void CrossPromoButton::Refresh() {
    Host().SetActive(Engine::HasBrowser() && Const::HasReachedLevel("crosspromo_min_level"));
}

void CrossPromoButton::OnClick() {
    auto* module = Tessaly::ModuleManager::GetModule<Tessaly::ICrossPromotion2Module>();
    const IUser* user = Service<IUserManager>()->User();
    if (!module || !user) return;
    constexpr int CurrencySystem = 1;
    module->SetGameData(int64_t{user->Id}, Tessaly::ThisGame, CurrencySystem);
    module->Open();
}

}  // namespace Verantis::Pavilo
