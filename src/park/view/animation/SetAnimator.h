#pragma once

#include <string>

#include "engine/scene/Component.h"
#include "park/view/animation/AnimationSet.h"

namespace Engine {
class SpriteRenderer;
}

namespace Verantis::Pavilo {

// Plays the animations of a set: by itself it wanders from one to the next, by chance; its owner can force one.
class AnimationSetInstance {
public:
    explicit AnimationSetInstance(AnimationSetPointer set);  // Throws std::runtime_error when it has no idle animation.

    void Advance(float seconds);
    SpritePointer Sprite() const;  // Null while its atlas has not arrived.

    // Begins with the next picture. Empty: none, it wanders again once the current one is over.
    void SetForceAnimation(const std::string& name);
    const std::string& ForceAnimation() const { return forceAnimation; }
    bool LoopAnimation = false;                                   // The forced one starts over at its end.
    bool AnimationFinished() const { return animationFinished; }  // A forced one that doesn't loop is over.

private:
    void StepFrame();
    const SetAnimation& ChooseNext() const;

    AnimationSetPointer set;
    const SetAnimation* running;
    const SetAnimation* forced = nullptr;
    std::string forceAnimation;
    size_t frame = 0;
    float frameTime = 0;
    bool animationFinished = false;
};

// Shows a running animation on the sprite renderer of its object:
//
//     object.Add<SetAnimator>(animations.GetSetInstance("lion"));
class SetAnimator : public Component {
public:
    explicit SetAnimator(AnimationSetInstance animation) : Animation(std::move(animation)) {}
    AnimationSetInstance Animation;

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    Ref<SpriteRenderer> spriteRenderer;
};

}  // namespace Verantis::Pavilo
