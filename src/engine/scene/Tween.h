#pragma once

#include <array>
#include <functional>
#include <optional>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class Clock;
struct TweenProperty;

enum class Ease : unsigned char {
    Linear,
    QuadraticIn,
    QuadraticOut,
    QuadraticInOut,
    CubicIn,
    CubicOut,
    CubicInOut,
    BackOut,
    ElasticOut,
    BounceOut
};
float Eased(Ease ease, float share);

struct TweenSettings {
    float Duration = 0.3F;
    float Delay = 0;  // Before each play.
    Ease Shape = Ease::Linear;
    bool RealTime = false;
    std::function<void()> Then = nullptr;  // After its end.
};

// Changes something of its object over a time: forwards, backwards, again. Subclasses say what. It stands still while
// the object is inactive and ends with it. Where two change the same thing, the one that began later wins.
class Tween : public Component {
public:
    float Duration = 0.3F;
    float Delay = 0;  // Before each play.
    Ease Shape = Ease::Linear;
    bool RealTime = false;   // Also while the game is paused.
    bool Swing = false;      // Goes back and forth until it is stopped.
    bool PlaysOnce = false;  // Goes away after its end.
    Event<> Finished;

    void Set(TweenSettings settings);
    void Play(bool inForwards = true);  // From where it is. At its end already: finishes in the next frame.
    void Stop() { moving = false; }     // Where it is now; nothing is raised.
    void Reset();                       // Stops it at the beginning.
    void Sample(float share);           // Shows what it looks like after this share of the time.

    bool Moving() const { return moving; }
    bool AtStart() const { return share <= 0; }
    bool AtEnd() const { return share >= 1; }
    virtual bool Changes(const TweenProperty& /*which*/) const { return false; }

    static void StepAll(const Clock& clock);  // Once per frame, after the tasks and before the late steps.

protected:
    virtual void OnBegin() {}  // Before the first Apply, after the delay.
    virtual void Apply(float share) = 0;

private:
    void Step(float seconds);

    float share = 0;
    float waiting = 0;
    bool forwards = true;
    bool begun = false;
    bool moving = false;
    bool listed = false;  // Among those that StepAll steps.
};

// Up to four numbers of a scene object that can be tweened. Widgets have more of them.
struct TweenProperty {
    using Value = std::array<float, 4>;
    Value (*Read)(const SceneObject&);
    void (*Write)(SceneObject&, const Value&);

    static const TweenProperty Position, Rotation, Scale;  // Rotation: Euler angles in degrees.
};

class PropertyTween : public Tween {
public:
    explicit PropertyTween(const TweenProperty& property) : property(property) {}
    using Value = TweenProperty::Value;
    std::optional<Value> From, To;  // One that is missing is what the tween finds at its first beginning.
    bool Changes(const TweenProperty& which) const override { return &property == &which; }

protected:
    void OnBegin() override;
    void Apply(float share) override;

private:
    const TweenProperty& property;
    Value found{};
};

// Tweens that play once, at once:
//
//     TweenTo(card, TweenProperty::Scale, {1.3F, 1.3F, 1}, {.Duration = 0.2F, .Shape = Ease::BounceOut});
//
// They return the tween for those that want to stop it.
Tween& TweenTo(SceneObject& object, const TweenProperty& property, TweenProperty::Value to, TweenSettings = {});
Tween& TweenFrom(SceneObject& object, const TweenProperty& property, TweenProperty::Value from, TweenSettings = {});
// In the world, also the path: a curve through the three points.
Tween& MoveBy(SceneObject& object, Vector3 way, TweenSettings = {});
Tween& MoveAlong(SceneObject& object, std::array<Vector3, 3> path, TweenSettings = {});
// Swings about the axes by that many degrees, ever less.
Tween& Shake(SceneObject& object, Vector3 degrees, TweenSettings = {});
// Any number, as long as the object lives.
Tween& TweenNumber(SceneObject& owner, float from, float to, std::function<void(float)> write, TweenSettings = {});

}  // namespace Engine
