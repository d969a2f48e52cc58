#pragma once

#include "engine/draw/Skeleton.h"
#include "park/definitions/ComponentDefinitions.h"
#include "vivarium/IVivariumView.h"

namespace Verantis::Pavilo {

// Lets the figure of a tank's animal do one thing after the other: what follows is drawn by lot from what may follow.
class VivariumAnimationEvent : public Component, public IVivariumFigure {
public:
    void Begin(int place);  // By its place in the tank.

    void StopAnimation() override { SetPaused(true); }
    void ContinueAnimation() override;  // To be seen again, too.
    void StopAnimationForPreview();     // Makes room for the places that are free.

    void OnFrame(float gameSeconds) override;

private:
    void SetPaused(bool value);
    void SetAnimation();
    const AnimationClipElement* Next() const;
    void Play(const AnimationClipElement* clip);

    Ref<SkeletonAnimation> figure;
    std::vector<AnimationClipElement> clips;
    const AnimationClipElement* current = nullptr;
    float remaining = 0;  // Seconds of the current clip.
    bool paused = false;
};

}  // namespace Verantis::Pavilo
