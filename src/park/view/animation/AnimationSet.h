#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/data/Xml.h"
#include "engine/draw/Sprite.h"

namespace Verantis::Pavilo {

// One picture of the park by its name. It has no sprite until its atlas has arrived.
class SetAnimationFrame {
public:
    SetAnimationFrame(std::string name, std::string atlasName)
        : Name(std::move(name)), AtlasName(std::move(atlasName)) {}

    const std::string Name;
    const std::string AtlasName;
    const SpritePointer& Sprite() const { return sprite; }
    void SetSprite(SpritePointer value);

    // Calls back at once, or when the sprite arrives, unless the owner has died.
    using Target = std::function<void(const SpritePointer&)>;
    void AddInitializationTarget(const Object* owner, Target target);

private:
    SpritePointer sprite;
    std::vector<std::pair<Reference, Target>> waiting;
};

struct SetAnimationTransition {
    std::string Target;
    float Probability = 0;
};

struct SetAnimation {
    std::string Name;
    bool IsIdle = false;  // Where an animated object starts, and where it falls back to.
    std::vector<std::shared_ptr<SetAnimationFrame>> Frames;
    std::vector<SetAnimationTransition> Transitions;  // What may follow by itself.

    bool FullyLoaded() const;
};

// All that one kind of animal or person can be seen doing.
struct AnimationSet {
    std::string Target;  // The name under which the game asks for it.
    std::string Name;
    float Fps = 15;
    bool Patch = false;  // Takes the place of an earlier set of the same target.
    std::vector<SetAnimation> Animations;
    std::vector<std::string> AtlasNames;

    static AnimationSet Read(const Xml& node);  // Throws an XmlError.

    const SetAnimation* Find(std::string_view animation) const;  // Null when there is none.
    const SetAnimation& FirstIdle() const;                       // Throws std::runtime_error when there is none.
    // What comes closest to the wish: a view from behind serves for a missing one from the front, and the idle
    // animation for all else.
    const SetAnimation& Closest(const std::string& animation) const;
};
using AnimationSetPointer = std::shared_ptr<const AnimationSet>;

}  // namespace Verantis::Pavilo
