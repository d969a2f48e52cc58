#pragma once

#include "engine/data/Random.h"
#include "engine/scene/Component.h"
#include "park/model/GameEntity.h"

namespace Engine {
class AudioSource;
}

namespace Verantis::Pavilo {

// What one hears of the park while nothing covers it: the wind, birds, and now and then something in view.
class ParkAmbience : public Component {
public:
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void GoOutside(bool value);
    void Speak();
    GameEntityPointer SomethingInView();

    Ref<AudioSource> wind;
    Random random{1};  // The game's own dice are for what counts.
    bool isOutside = false;
    float untilNext = 0;  // Seconds.
};

}  // namespace Verantis::Pavilo
