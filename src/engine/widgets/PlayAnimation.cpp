/*
 * Turns the name of an animation into tweens on the host object and plays them side by side. Play
 * and Sample both call Build first, which makes new tweens only if the name has changed since the
 * last time. Play then notes how many tweens run, and OnTweenFinished counts them down until the
 * last one raises Finished.
 */
#include "engine/widgets/PlayAnimation.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/layout/Bindings.h"
#include "engine/widgets/Widget.h"

namespace Engine {

namespace {

using Value = TweenProperty::Value;

Widget& WidgetOf(const SceneObject& object) { return Need(object.Get<Widget>()); }

}  // namespace

const TweenProperty WidgetAlpha{[](const SceneObject& object) { return Value{WidgetOf(object).Alpha()}; },
                                [](SceneObject& object, const Value& value) { WidgetOf(object).SetAlpha(value[0]); }};
const TweenProperty WidgetSize{[](const SceneObject& object) {
                                   return Value{WidgetOf(object).Width(), WidgetOf(object).Height()};
                               },
                               [](SceneObject& object, const Value& value) {
                                   WidgetOf(object).SetSize({value[0], value[1]});
                               }};

namespace {

// From how it begins to how the object is set up.
struct Movement {
    // A reference, so the property must outlive the table; those used here are static.
    const TweenProperty& property;
    Value from, to;
    float duration;
    Ease shape;
};

const std::map<std::string, std::vector<Movement>, std::less<>>& Animations() {
    static const std::map<std::string, std::vector<Movement>, std::less<>> animations{
        {"popup",
         {{TweenProperty::Scale, {0.7F, 0.7F, 1}, {1, 1, 1}, 0.28F, Ease::BackOut},
          {WidgetAlpha, {0}, {1}, 0.16F, Ease::Linear}}},
        {"fade", {{WidgetAlpha, {0}, {1}, 0.25F, Ease::Linear}}},
    };
    return animations;
}

}  // namespace

void PlayAnimation::Bind(Bindings& bind) { bind.Setting("animation", Animation); }

void PlayAnimation::Build() {
    if (built == Animation) return;
    for (const Ref<PropertyTween>& tween : std::exchange(tweens, {})) {
        if (tween) tween->Destroy();
    }
    // Noted before the search: an unknown name warns once and not at every Play, and leaves no
    // tweens.
    built = Animation;
    const auto found = Animations().find(Animation);
    if (found == Animations().end()) return LogWarning("There is no animation \"" + Animation + "\"");
    for (const Movement& movement : found->second) {
        auto& tween = Host().Add<PropertyTween>(movement.property);
        tween.From = movement.from;
        tween.To = movement.to;
        tween.Set({.Duration = movement.duration, .Shape = movement.shape, .RealTime = true});
        tween.Finished.Connect(this, &PlayAnimation::OnTweenFinished);
        tweens.emplace_back(&tween);
    }
}

void PlayAnimation::Play(bool forwards) {
    Build();
    // Counted anew with each call, before any tween starts: for "popup" it goes from 2 over 1 to
    // 0.
    running = tweens.size();
    for (const Ref<PropertyTween>& tween : tweens) {
        if (forwards && tween->AtStart()) tween->Sample(0);  // Not one frame in its final look.
        tween->Play(forwards);
    }
    // No tween would report the end here, so whoever waits for Finished is told at once.
    if (tweens.empty()) Finished();
}

void PlayAnimation::Sample(float share) {
    Build();
    for (const Ref<PropertyTween>& tween : tweens) tween->Sample(share);
}

void PlayAnimation::OnTweenFinished() {
    if (running > 0 && --running == 0) Finished();
}

}  // namespace Engine
