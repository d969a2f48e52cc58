/*
 * Plays the clips of a tank's animal one after the other. Begin copies them from the animal and
 * starts with the one for its place; OnFrame counts down the time left, and when it has run out,
 * SetAnimation has Next draw a follower and Play start it. A pause halts the countdown and the
 * skeleton together, so they stay in step.
 */
#include "vivarium/VivariumAnimationEvent.h"

#include <algorithm>

#include "core/Logger.h"
#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "park/view/EntityRenderComponent.h"
#include "vivarium/VivariumAnimalDataProvider.h"

namespace Verantis::Pavilo {

void VivariumAnimationEvent::Begin(int place) {
    constexpr int Queue = 2002;
    figure = Host().Get<SkeletonAnimation>();
    if (!figure) return;
    figure->SetRenderQueue(Queue);
    const auto* link = Host().Get<GameEntityComponent>();
    const auto* animal = link && link->Entity ? link->Entity->GetModule<VivariumAnimalDataProvider>() : nullptr;
    if (!animal) return;
    // current points into this copy, so the list must not change while a clip is running.
    clips = animal->AnimationClipElements();
    const auto first = std::ranges::find(clips, place, &AnimationClipElement::StartIndex);
    first == clips.end() ? SetAnimation() : Play(&*first);
}

void VivariumAnimationEvent::OnFrame(float gameSeconds) {
    if (!current || paused) return;
    remaining -= gameSeconds;
    if (remaining <= 0) SetAnimation();
}

void VivariumAnimationEvent::SetAnimation() {
    if (!clips.empty()) Play(current ? Next() : &clips.front());
}

// The current clip again when none follows.
const AnimationClipElement* VivariumAnimationEvent::Next() const {
    // The weights needn't add up to 1. With 2 and 3 the total is 5: a draw of 3.5 passes the
    // first, becomes 1.5 and falls to the second. Without transitions the loop is skipped.
    float total = 0;
    for (const auto& transition : current->Transitions) total += transition.Probability;
    float chosen = GameRandom().Between(0.0F, total);
    for (const auto& [id, probability] : current->Transitions) {
        if (chosen >= probability) {
            chosen -= probability;
            continue;
        }
        const auto next = std::ranges::find(clips, id, &AnimationClipElement::Id);
        if (next != clips.end()) return &*next;
        Logger::Log("[Vivarium]Animation not Found " + id, LogLevel::Warning);
        break;
    }
    return current;
}

void VivariumAnimationEvent::Play(const AnimationClipElement* clip) {
    current = clip;
    figure->Play(clip->Clip);
    figure->SetSortingOrder(clip->Depth);
    const auto* animation = figure->Data() ? figure->Data()->Find(clip->Clip) : nullptr;
    constexpr float WhenUnknown = 5;  // It stands still for a while.
    // Added, not assigned, so that a late frame doesn't delay all that follows: with -0.25 left, a
    // clip of 2 seconds gets 1.75.
    remaining += animation ? animation->Duration : WhenUnknown;
}

// --- Pauses

void VivariumAnimationEvent::SetPaused(bool value) {
    paused = value;
    if (figure) figure->TimeScale = value ? 0 : 1;
}

void VivariumAnimationEvent::ContinueAnimation() {
    SetPaused(false);
    if (figure) figure->SetEnabled(true);
}

void VivariumAnimationEvent::StopAnimationForPreview() {
    SetPaused(true);
    if (figure) figure->SetEnabled(false);
}

}  // namespace Verantis::Pavilo
