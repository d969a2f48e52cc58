#pragma once

#include <functional>
#include <optional>
#include <string>

#include "engine/draw/Particles.h"
#include "engine/scene/Component.h"
#include "park/model/EffectMessages.h"
#include "park/model/PinModule.h"

namespace Verantis::Pavilo {

// Clouds of small things in the park: hearts over a fed animal, drops, leaves, smoke around what was placed.
class ParkEffects : public Component {
public:
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void Show(const ShowEffectMessage& message);
    void ShowPinEffect(const HidePinMessage& message);
    void ShowSmoke(const ShowEffectMessage& message);
    // As soon as its picture is there.
    void Play(Vector3 place, const std::string& picture, const ParticleEffect& effect);

    bool enabled = false;
    std::optional<ShowEffectMessage> news;  // What the player will see as soon as nothing covers the park.
    float secondsForNews = 0;
    bool viewFollows = false;  // To them.
};

}  // namespace Verantis::Pavilo
