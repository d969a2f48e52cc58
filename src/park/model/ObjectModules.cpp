/*
 * Passes sounds on to the sound manager, and pulses a visual with two tweens.
 */
#include "park/model/ObjectModules.h"

#include "core/SoundManager.h"
#include "engine/scene/Tween.h"
#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

void SoundModule::PlaySound(const std::string& name) { soundManager->PlaySound(name); }

void GameEntityWobbleModule::Play(SceneObject& visual) {
    // Taken once only, so that a tap during a pulse does not mistake the enlarged scale for the
    // one at rest.
    if (originalScale == Vector3()) originalScale = visual.LocalScale();
    const Vector3 peak = originalScale + Magnitude;
    TweenTo(visual, TweenProperty::Scale, {peak.x, peak.y, peak.z}, {.Duration = Duration});
    // Starts as the growth ends: up until 0.1 seconds, back down until 0.2.
    TweenTo(visual, TweenProperty::Scale, {originalScale.x, originalScale.y, originalScale.z},
            {.Duration = Duration, .Delay = Duration});
}

VisualElementBinding::VisualElementBinding(ParkObjectDataProvider* dataProvider) : DataProvider(dataProvider) {}

}  // namespace Verantis::Pavilo
