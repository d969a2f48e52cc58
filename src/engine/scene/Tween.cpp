/*
 * Play puts a tween at the end of one shared list, StepAll walks that list, and Step turns the
 * time that passed into a share between 0 and 1. Sample bends this share with Eased and hands the
 * result to Apply, where a subclass writes it to the object. The functions at the end add such a
 * tween as a component, set it and play it at once. TweenFrom and Shake first take earlier tweens
 * of the same property to their end, because they read the object's present state as the one to
 * return to.
 */
#include "engine/scene/Tween.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>
#include <vector>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"

namespace Engine {

// --- The shapes of time

namespace {

float BounceOut(float share) {
    // Parabolas between the bounces: until when, where the lowest speed lies, and how high.
    struct Bounce {
        float until, middle, height;
    };
    constexpr std::array<Bounce, 4> Bounces{{{1 / 2.75F, 0, 0},
                                             {2 / 2.75F, 1.5F / 2.75F, 0.75F},
                                             {2.5F / 2.75F, 2.25F / 2.75F, 0.9375F},
                                             {2, 2.625F / 2.75F, 0.984375F}}};
    // The last row reaches until 2, so a share of 1 finds one too. A share of 0.5 takes the second
    // row: 7.5625 * 0.045 * 0.045 + 0.75 is about 0.766.
    const Bounce& bounce = *std::ranges::find_if(Bounces, [share](const Bounce& one) { return share < one.until; });
    return 7.5625F * (share - bounce.middle) * (share - bounce.middle) + bounce.height;
}

float ElasticOut(float share) {
    // The formula alone would end at about 1.0005 instead of 1.
    if (share <= 0 || share >= 1) return share;
    constexpr float Period = 0.3F;
    return std::pow(2.0F, -10 * share) * std::sin((share - Period / 4) * 2 * std::numbers::pi_v<float> / Period) + 1;
}

float BackOut(float share) {
    constexpr float Overshoot = 1.70158F;  // A tenth of the way.
    const float left = share - 1;
    // Peaks at about 1.1 when share is 0.58, then comes back to 1.
    return left * left * ((Overshoot + 1) * left + Overshoot) + 1;
}

float InOut(float share, int power) {
    // The second half mirrors the first: with power 2, a share of 0.25 gives 0.125 and 0.75 gives
    // 0.875.
    const float half = std::pow(2 * std::min(share, 1 - share), static_cast<float>(power)) / 2;
    return share < 0.5F ? half : 1 - half;
}

}  // namespace

// Expects a share from 0 to 1, but BackOut and ElasticOut return more than 1 on the way, so Apply
// must cope with that.
float Eased(Ease ease, float share) {
    const float left = 1 - share;
    switch (ease) {
        case Ease::Linear:
            return share;
        case Ease::QuadraticIn:
            return share * share;
        case Ease::QuadraticOut:
            return 1 - left * left;
        case Ease::QuadraticInOut:
            return InOut(share, 2);
        case Ease::CubicIn:
            return share * share * share;
        case Ease::CubicOut:
            return 1 - left * left * left;
        case Ease::CubicInOut:
            return InOut(share, 3);
        case Ease::BackOut:
            return BackOut(share);
        case Ease::ElasticOut:
            return ElasticOut(share);
        case Ease::BounceOut:
            return BounceOut(share);
    }
    return share;
}

// --- Tween

namespace {

// In the order in which they began.
std::vector<Ref<Tween>>& Listed() {
    // Entries can be empty: Play blanks an old place instead of erasing it, which keeps the
    // indexes valid while StepAll walks the list.
    static std::vector<Ref<Tween>> tweens;
    return tweens;
}

}  // namespace

void Tween::StepAll(const Clock& clock) {
    const size_t count = Listed().size();  // Those that begin meanwhile have their first step in the next frame.
    for (size_t index = 0; index < count; ++index) {
        // A copy, since a Play called during the step can grow the vector and move its elements.
        const Ref<Tween> tween = Listed()[index];
        if (!tween || !tween->moving || !tween->Running()) continue;
        try {
            tween->Step(tween->RealTime ? clock.RealFrameTime() : clock.FrameTime());
        } catch (...) {
            // Caught for each tween, so that the others still get their step. The tween is tested
            // again because its own step may have ended it.
            LogException(tween ? TypeNameOf(*tween) + ".Step" : "A tween");
        }
    }
    // Entries leave the list only here, after the walk. The flag must be cleared along with them,
    // as Play relies on it to know whether there is an old entry to blank.
    std::erase_if(Listed(), [](const Ref<Tween>& tween) {
        if (tween && tween->moving) return false;
        if (tween) tween->listed = false;
        return true;
    });
}

void Tween::Set(TweenSettings settings) {
    Duration = settings.Duration;
    Delay = settings.Delay;
    Shape = settings.Shape;
    RealTime = settings.RealTime;
    // Calling an empty std::function throws, so only a filled one is connected.
    if (settings.Then) Finished.Connect(std::move(settings.Then));
}

// Leaves share as it is, so a tween can turn back halfway, but the delay starts anew.
void Tween::Play(bool inForwards) {
    forwards = inForwards;
    waiting = Delay;
    // Without blanking the old entry the tween would be stepped twice per frame. The new one at
    // the end lets it write after those that began earlier.
    if (std::exchange(listed, true)) std::replace(Listed().begin(), Listed().end(), Ref<Tween>(this), Ref<Tween>());
    Listed().emplace_back(this);
    moving = true;
}

void Tween::Reset() {
    Stop();
    Sample(0);
}

// OnBegin runs once in the life of a tween, so later plays, backwards too, keep the values it read
// the first time. The share is clamped before it is shaped, not after.
void Tween::Sample(float newShare) {
    if (!std::exchange(begun, true)) OnBegin();
    share = std::clamp(newShare, 0.0F, 1.0F);
    Apply(Eased(Shape, share));
}

void Tween::Step(float seconds) {
    // Time beyond the delay counts as movement: with a Delay of 0.1, a Duration of 0.3 and steps
    // of 0.04, the third step leaves -0.02 and moves by 0.067.
    waiting -= seconds;
    if (waiting > 0) return;
    // Without a duration it jumps to the end at once, which also avoids dividing by zero.
    const float moved = Duration > 0 ? -waiting / Duration : 1;
    waiting = 0;
    Sample(forwards ? share + moved : share - moved);
    if (forwards ? !AtEnd() : !AtStart()) return;
    // Turns round without raising Finished and without a new delay, since only Play sets waiting.
    if (Swing) {
        forwards = !forwards;
        return;
    }
    // Cleared before Finished is raised, so that a handler may call Play again; the tween then
    // counts as moving and is not destroyed.
    moving = false;
    Finished();
    if (PlaysOnce && !moving) Destroy();
}

// --- Properties

namespace {

TweenProperty::Value FromVector(Vector3 vector) { return {vector.x, vector.y, vector.z, 0}; }
Vector3 ToVector(const TweenProperty::Value& value) { return {value[0], value[1], value[2]}; }

}  // namespace

const TweenProperty TweenProperty::Position{
    [](const SceneObject& object) { return FromVector(object.LocalPosition()); },
    [](SceneObject& object, const Value& value) { object.SetLocalPosition(ToVector(value)); }};
// Each angle is blended on its own: from 0 to 350 degrees the way leads through 175, not back
// across -10.
const TweenProperty TweenProperty::Rotation{
    [](const SceneObject& object) { return FromVector(object.LocalRotation().ToEuler()); },
    [](SceneObject& object, const Value& value) { object.SetLocalRotation(Quaternion::Euler(ToVector(value))); }};
const TweenProperty TweenProperty::Scale{
    [](const SceneObject& object) { return FromVector(object.LocalScale()); },
    [](SceneObject& object, const Value& value) { object.SetLocalScale(ToVector(value)); }};

// Runs after the delay, unless Sample was called earlier, so a missing end is what the object has
// at that moment.
void PropertyTween::OnBegin() { found = property.Read(Host()); }

void PropertyTween::Apply(float share) {
    const Value from = From.value_or(found), to = To.value_or(found);
    Value value{};
    for (size_t index = 0; index < value.size(); ++index) value[index] = Lerp(from[index], to[index], share);
    property.Write(Host(), value);
}

// --- Tweens that play once

namespace {

// Set must come before Play, which copies Delay into waiting.
template <class T>
T& PlayOnce(T& tween, TweenSettings settings) {
    tween.PlaysOnce = true;
    tween.Set(std::move(settings));
    tween.Play();
    return tween;
}

// Does not override Changes, so EndEarlier passes it over whatever its function writes.
class FunctionTween : public Tween {
public:
    explicit FunctionTween(std::function<void(float)> apply) : apply(std::move(apply)) {}

protected:
    void Apply(float share) override { apply(share); }

private:
    std::function<void(float)> apply;
};

class ShakeTween : public Tween {
public:
    explicit ShakeTween(Vector3 degrees) : degrees(degrees) {}

    // Properties are told apart by address; a copy of one would not match.
    bool Changes(const TweenProperty& which) const override { return &which == &TweenProperty::Rotation; }

protected:
    void OnBegin() override { rest = Host().LocalRotation(); }
    void Apply(float share) override {
        constexpr float Swings = 3;
        // Three full swings that fade out: at a share of 1/12 the sine is 1 and the object is
        // turned by 11/12 of the degrees. At 1 the factor is 0, which restores the rest.
        const float swing = std::sin(share * Swings * 2 * std::numbers::pi_v<float>) * (1 - share);
        Host().SetLocalRotation(rest * Quaternion::Euler(degrees * swing));
    }

private:
    Vector3 degrees;
    Quaternion rest;
};

class MoveByTween : public Tween {
public:
    explicit MoveByTween(Vector3 way) : way(way) {}

protected:
    void OnBegin() override { from = Host().Position(); }
    void Apply(float share) override { Host().SetPosition(from + way * share); }

private:
    Vector3 way, from;
};

// What changes it already is taken to its end: the object's place is there, not where the movement has just brought it.
void EndEarlier(const SceneObject& object, const TweenProperty& property) {
    for (const auto& component : object.Components()) {
        auto* earlier = component->Destroyed() ? nullptr : dynamic_cast<Tween*>(component.get());
        // Sample does not stop the earlier tween, so it stays listed and a later Step finishes it.
        if (earlier && earlier->PlaysOnce && earlier->Changes(property)) earlier->Sample(1);
    }
}

}  // namespace

Tween& TweenTo(SceneObject& object, const TweenProperty& property, TweenProperty::Value to, TweenSettings settings) {
    auto& tween = object.Add<PropertyTween>(property);
    tween.To = to;
    return PlayOnce(tween, std::move(settings));
}

Tween& TweenFrom(SceneObject& object, const TweenProperty& property, TweenProperty::Value from,
                 TweenSettings settings) {
    // Must come before Sample, which reads the present value as the end. If an earlier tween had
    // brought the scale from 0 to 0.5 on its way to 1, this one would otherwise end at 0.5.
    EndEarlier(object, property);
    auto& tween = object.Add<PropertyTween>(property);
    tween.From = from;
    tween.Sample(0);  // Shows it also during the delay.
    return PlayOnce(tween, std::move(settings));
}

Tween& MoveBy(SceneObject& object, Vector3 way, TweenSettings settings) {
    return PlayOnce(object.Add<MoveByTween>(way), std::move(settings));
}

Tween& MoveAlong(SceneObject& object, std::array<Vector3, 3> path, TweenSettings settings) {
    const auto apply = [&object, path](float share) {
        const float before = 1 - share, untilMiddle = 1 - 2 * share;
        // The weights add up to 1 and single out one point each at the shares 0, 0.5 and 1. At
        // 0.25 they are 0.375, 0.75 and -0.125.
        object.SetPosition(path[0] * (before * untilMiddle) + path[1] * (4 * share * before) -
                           path[2] * (share * untilMiddle));
    };
    return PlayOnce(object.Add<FunctionTween>(apply), std::move(settings));
}

Tween& Shake(SceneObject& object, Vector3 degrees, TweenSettings settings) {
    // Otherwise a shake begun during another would take the tilted rotation for its rest.
    EndEarlier(object, TweenProperty::Rotation);
    return PlayOnce(object.Add<ShakeTween>(degrees), std::move(settings));
}

Tween& TweenNumber(SceneObject& owner, float from, float to, std::function<void(float)> write, TweenSettings settings) {
    const auto apply = [from, to, write = std::move(write)](float share) { write(Lerp(from, to, share)); };
    return PlayOnce(owner.Add<FunctionTween>(apply), std::move(settings));
}

}  // namespace Engine
