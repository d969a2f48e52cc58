#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"

namespace Engine {
class SceneObject;
}
namespace Verantis::Core {
class ISoundManager;
}

// Small modules that the factories give to park objects.
namespace Verantis::Pavilo {

class ParkObjectDataProvider;

// Lets the other modules of an entity be heard.
class SoundModule : public Object {
public:
    explicit SoundModule(ISoundManager* soundManager) : soundManager(soundManager) {}
    void PlaySound(const std::string& name);

private:
    ISoundManager* soundManager;
};

// A short pulse that answers the player's tap.
class GameEntityWobbleModule : public Object {
public:
    explicit GameEntityWobbleModule(Vector3 magnitude) : Magnitude(magnitude) {}
    void Play(SceneObject& visual);

    const Vector3 Magnitude;  // Added to the scale at the peak.

private:
    static constexpr float Duration = 0.1F;  // Seconds there, and as many back.
    Vector3 originalScale;                   // Of the visual at rest; zero before the first pulse.
};

// What shows the entity in the window of a vivarium, and who knows about it.
class VisualElementBinding : public Object {
public:
    explicit VisualElementBinding(ParkObjectDataProvider* dataProvider);
    Ref<SceneObject> BoundObject;
    Ref<ParkObjectDataProvider> DataProvider;
};

}  // namespace Verantis::Pavilo
