#include "services/crosspromotion/CrossPromoButton.h"

#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "services/crosspromotion/ICrossPromotion2Module.h"
#include "ui/hud/LoadingScreenMessages.h"

namespace Verantis::Pavilo {

static const Views<CrossPromoButton> known;

namespace {

constexpr const char* LevelKey = "crosspromo_min_level";
constexpr int GameId = 82;
constexpr int CurrencySystem = 1;

}  // namespace

void CrossPromoButton::Bind(Bindings& bind) { bind("OnClick", &CrossPromoButton::OnClick); }

void CrossPromoButton::OnAwake() {
    bus->Subscribe<HideLoadingScreenMessage>(this, [this](const auto&) {
        const Service<IUserManager> users;
        Host().SetActive(users && Const::Has(LevelKey) &&
                         Const::GetNumber(LevelKey) <= static_cast<float>(users->Level().Level));
    });
}

void CrossPromoButton::OnClick() {
    auto* module = Tessaly::ModuleManager::GetModule<Tessaly::ICrossPromotion2Module>();
    const IUser* user = Service<IUserManager>()->User();
    if (!module || !user) return;
    module->SetGameData(int64_t{user->Id}, GameId, CurrencySystem);
    module->Open();
}

}  // namespace Verantis::Pavilo
