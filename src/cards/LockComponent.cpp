/*
 * Both public ways of showing end in the private Show, which sets text and icon before it
 * activates the object, so no values of an earlier card appear.
 */
#include "cards/LockComponent.h"

#include "core/Namespace.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"

namespace Verantis::Pavilo {

static const Views<LockComponent> knownLockComponent;

void LockComponent::Bind(Bindings& bind) { bind("LevelLabel", levelLabel)("LockIcon", lockIcon); }

void LockComponent::Show(int minLevel, bool mayUnlock) {
    Show(std::to_string(minLevel), mayUnlock ? "icon_lock_open" : "icon_lock");
}
// The empty text clears a level left from an earlier Show.
void LockComponent::ShowWithoutLevel() { Show("", "icon_lock"); }
void LockComponent::Hide() { Host().SetActive(false); }

void LockComponent::Show(const std::string& level, const char* icon) {
    levelLabel->SetText(level);
    lockIcon->SetSpriteName(icon);
    Host().SetActive(true);
}

}  // namespace Verantis::Pavilo
