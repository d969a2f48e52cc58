/*
 * Cuts a sheet into named runs of pictures and plays them at one fixed rate. The constructor fills
 * the list of runs once, so that pointers into it stay good. Play chooses the run and its first
 * picture, OnFrame collects time, and NextFrame moves on by whole steps. The renderer is fetched
 * in OnCreated, so nothing may be played before that.
 */
#include "park/view/animation/SpriteAnimator.h"

#include <algorithm>
#include <cmath>

#include "core/Logger.h"
#include "core/MathUtil.h"
#include "engine/base/Contains.h"
#include "engine/data/Random.h"
#include "engine/draw/Renderers.h"
#include "engine/scene/SceneObject.h"

namespace Verantis::Pavilo {

SpriteAnimator::SpriteAnimator(const SpriteArrayDefinition& sheet) {
    const int count = static_cast<int>(sheet.frames.size());
    for (const AnimationDefinition& animation : sheet.animations) {
        const int start = std::clamp(animation.StartFrame, 0, count);
        // EndFrame is included. With 10 pictures, 8 to 12 is cut to 8 and 9.
        const int end = std::clamp(animation.EndFrame + 1, start, count);
        // An empty run must not get in: Play and NextFrame take remainders by its length.
        if (start == end) {
            Logger::Log("Animation " + animation.Name + " has no frames!", LogLevel::Warning);
            continue;
        }
        animations.push_back({animation.Name, {sheet.frames.begin() + start, sheet.frames.begin() + end}});
    }
}

void SpriteAnimator::OnCreated() {
    spriteRenderer = Host().Get<SpriteRenderer>();
    Play("idle", true, GameRandom().Between(0, 1000));  // Equal ones don't move in step.
}

const SpriteAnimator::SpriteAnimation* SpriteAnimator::Find(const std::string& name) const {
    const auto found = std::ranges::find(animations, name, &SpriteAnimation::Name);
    return found == animations.end() ? nullptr : &*found;
}

bool SpriteAnimator::FacesViewer() const {
    // (0, 0, -1) gives 1 on both sides and faces the viewer; the initial (0, 0, 1) gives 0 against
    // 1 and doesn't.
    return std::max(direction.x, -direction.z) == std::max(std::abs(direction.x), std::abs(direction.z));
}

void SpriteAnimator::Play(const std::string& animationName, bool loop, int startFrame) {
    const SpriteAnimation* wanted = FacesViewer() ? Find(animationName + "_forward") : nullptr;
    if (!wanted) wanted = Find(animationName);
    if (!wanted) return Logger::Log("could not find animation: " + animationName, LogLevel::Warning);
    // Asking again for the running animation doesn't restart it, and leaves loop and frame as they
    // were.
    if (wanted == current) return;
    current = wanted;
    looping = loop;
    currentFrame = MathUtil::PositiveModulo(startFrame, static_cast<int>(current->Frames.size()));
    spriteRenderer->SetSprite(current->Frames[currentFrame]);
}

bool SpriteAnimator::IsPlaying(const std::string& animationName) const {
    return current && current->Name == animationName &&
           (looping || currentFrame + 1 < static_cast<int>(current->Frames.size()));
}

void SpriteAnimator::SlipPlay(const std::string& name, int wantedFrame, const std::vector<std::string>& others) {
    const bool slips = current && Contains(others, current->Name);
    Play(name, true, slips ? currentFrame : wantedFrame);
}

int SpriteAnimator::GetFacing() const { return Host().LocalScale().x < 0 ? -1 : 1; }

void SpriteAnimator::FlipTo(float side) {
    const Vector3 scale = Host().LocalScale();
    // Only the sign is replaced, so the size is kept and a second flip to the same side changes
    // nothing.
    Host().SetLocalScale({std::copysign(scale.x, side < 0 ? -1.0F : 1.0F), scale.y, scale.z});
}

void SpriteAnimator::FlipTo(Vector3 position) { FlipTo(position.x - Host().Position().x); }

void SpriteAnimator::OnFrame(float gameSeconds) {
    constexpr float Delay = 1 / MasterFps;
    timer += gameSeconds;
    // After 0.15 seconds two steps are due, and about 0.017 seconds stay in the timer.
    const int steps = static_cast<int>(timer / Delay);
    timer -= static_cast<float>(steps) * Delay;
    // Steps that fall due out of sight are dropped, not made up for.
    if (steps > 0 && current && spriteRenderer->Visible()) NextFrame(steps);
}

void SpriteAnimator::NextFrame(int steps) {
    const int count = static_cast<int>(current->Frames.size());
    // With 8 pictures, three steps from index 6 lead to 1 in a loop, and otherwise stop at 7.
    currentFrame = looping ? (currentFrame + steps) % count : std::min(currentFrame + steps, count - 1);
    spriteRenderer->SetSprite(current->Frames[currentFrame]);
}

}  // namespace Verantis::Pavilo
