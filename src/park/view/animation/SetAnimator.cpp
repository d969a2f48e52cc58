/*
 * Moves an AnimationSetInstance through its set and shows the result on a renderer. SetAnimator
 * hands the time of each frame to Advance, which cuts it into steps; StepFrame goes to the next
 * picture, begins the forced animation or lets ChooseNext pick one at the end.
 */
#include "park/view/animation/SetAnimator.h"

#include "engine/data/Random.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"

namespace Verantis::Pavilo {

AnimationSetInstance::AnimationSetInstance(AnimationSetPointer set) : set(std::move(set)) {
    running = &this->set->FirstIdle();
    // A herd that was drawn at once doesn't move in step.
    const int last = static_cast<int>(running->Frames.size()) - 1;
    if (last > 0) frame = static_cast<size_t>(GameRandom().Between(0, last - 1));
}

void AnimationSetInstance::SetForceAnimation(const std::string& name) {
    forceAnimation = name;
    forced = name.empty() ? nullptr : &set->Closest(name);
    animationFinished = false;
}

void AnimationSetInstance::Advance(float seconds) {
    if (!(set->Fps > 0) || animationFinished) return;  // It stands still, and saves no time for the next one.
    const float frameLength = 1 / set->Fps;
    // At 10 frames a second, 0.25 seconds make two steps and leave 0.05 for the next call.
    for (frameTime += seconds; frameTime > frameLength && !animationFinished; frameTime -= frameLength) StepFrame();
    if (animationFinished) frameTime = 0;
}

void AnimationSetInstance::StepFrame() {
    if (forced && forced != running) {
        running = forced;
        frame = 0;
    } else if (frame + 1 < running->Frames.size()) {
        ++frame;
    } else {
        frame = 0;
        animationFinished = forced && !LoopAnimation;
        if (!forced) running = &ChooseNext();
    }
}

const SetAnimation& AnimationSetInstance::ChooseNext() const {
    // With probabilities 0.3 and 0.5, a dice of 0.6 takes the second transition, and 0.9 stays
    // with the running animation.
    const float dice = GameRandom().Fraction();
    float sum = 0;
    for (const SetAnimationTransition& transition : running->Transitions) {
        sum += transition.Probability;
        if (dice > sum) continue;
        const SetAnimation& next = set->Closest(transition.Target);
        // One whose sprites are still on their way would have gaps.
        return next.FullyLoaded() ? next : set->FirstIdle();
    }
    return *running;
}

SpritePointer AnimationSetInstance::Sprite() const {
    return frame < running->Frames.size() ? running->Frames[frame]->Sprite() : nullptr;
}

void SetAnimator::OnCreated() {
    spriteRenderer = Host().Get<SpriteRenderer>();
    OnFrame(0);  // It may be drawn before its first step.
}

void SetAnimator::OnFrame(float gameSeconds) {
    Animation.Advance(gameSeconds);
    // Out of sight the sprite stays as it is, but the time has already gone on above.
    const bool isSeen = spriteRenderer->Visible() || !spriteRenderer->GetSprite();
    if (isSeen) spriteRenderer->SetSprite(Animation.Sprite());
}

}  // namespace Verantis::Pavilo
