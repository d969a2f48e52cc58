/*
 * Switches off the hit boxes of all buttons below an object at once and, after 0.8 real seconds,
 * switches them on again through a coroutine.
 */
#include "ui/parts/FirstTaps.h"

#include "core/ICoroutineStarter.h"
#include "core/ServiceLocator.h"
#include "engine/widgets/Button.h"

namespace Verantis::Core {

TaskHandle IgnoreFirstTaps(SceneObject& buttons) {
    constexpr double TimeToNotice = 0.8;
    const Service<ICoroutineStarter> starter;
    if (!starter) return {};  // A preview.
    const auto takeTaps = [place = Ref(&buttons)](bool value) {
        // The object may be gone when the delay ends.
        if (!place) return;
        for (Button* button : place->GetAllBelow<Button>(true)) button->HitBox = value;
    };
    takeTaps(false);
    return starter->StartCoroutine(RunAfter(RealSeconds(TimeToNotice), [takeTaps] { takeTaps(true); }));
}

}  // namespace Verantis::Core
