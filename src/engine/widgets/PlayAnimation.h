#pragma once

#include <string>
#include <vector>

#include "engine/scene/Tween.h"
#include "engine/widgets/View.h"

namespace Engine {

// What widgets have to be tweened, beside their place: see TweenProperty.
extern const TweenProperty WidgetAlpha, WidgetSize;

// Plays a named animation of its object, forwards when a window or popup opens and backwards when it closes. It runs
// in real time: the game may be paused meanwhile.
class PlayAnimation : public View {
public:
    std::string Animation = "popup";  // Or "fade".
    Event<> Finished;                 // In either direction.

    void Play(bool forwards = true);
    void Sample(float share);  // Shows it at this share of its time.
    bool Playing() const { return running > 0; }

    void Bind(Bindings& bind) override;

private:
    void Build();
    void OnTweenFinished();

    std::string built;
    std::vector<Ref<PropertyTween>> tweens;
    size_t running = 0;
};

}  // namespace Engine
