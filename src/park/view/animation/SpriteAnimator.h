#pragma once

#include <string>
#include <vector>

#include "core/content/Repositories.h"
#include "engine/scene/Component.h"
#include "park/view/animation/IAnimator.h"

namespace Engine {
class SpriteRenderer;
}

namespace Verantis::Pavilo {

// Plays the animations of a sprite sheet on the renderer of its object, and begins with "idle". All sheets run at the
// same rate, and only while they are seen. One that is named "…_forward" serves when the viewer sees the front.
class SpriteAnimator : public Component, public IAnimator {
public:
    static constexpr float MasterFps = 15;
    explicit SpriteAnimator(const SpriteArrayDefinition& sheet);

    bool IsPlaying(const std::string& animationName) const override;
    void Play(const std::string& animationName, bool loop, int startFrame) override;
    Vector3 Direction() const override { return direction; }
    void SetDirection(Vector3 value) override { direction = value; }  // Counts from the next Play on.

    // The same movement another way: goes on from the current picture when one of the others is being played.
    void SlipPlay(const std::string& name, int wantedFrame, const std::vector<std::string>& others);
    int GetFacing() const;  // -1: it is shown mirrored; otherwise 1.
    void FlipTo(float side);
    void FlipTo(Vector3 position);  // Towards a point of the world.

    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    struct SpriteAnimation {
        std::string Name;
        std::vector<SpritePointer> Frames;
    };
    const SpriteAnimation* Find(const std::string& name) const;
    bool FacesViewer() const;
    void NextFrame(int steps);

    std::vector<SpriteAnimation> animations;
    const SpriteAnimation* current = nullptr;
    int currentFrame = 0;
    bool looping = false;
    float timer = 0;
    Vector3 direction{0, 0, 1};
    Ref<SpriteRenderer> spriteRenderer;
};

}  // namespace Verantis::Pavilo
