#pragma once

#include "core/Namespace.h"
#include "engine/data/Random.h"
#include "engine/device/Audio.h"
#include "engine/scene/Component.h"

namespace Verantis::Pavilo {

// What one hears of the park while nothing covers it: the wind, birds and what is in view.
class ParkAmbience : public Component {
public:
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void GoOutside(bool value);
    void Speak();
    AudioClipPointer Bird();
    AudioClipPointer SomethingInView();

    Ref<AudioSource> wind;
    Random random{1};  // The game's own dice are for what counts.
    bool isOutside = false;
    float untilNext = 0;  // Seconds.
    AudioClipPointer last;
};

}  // namespace Verantis::Pavilo
