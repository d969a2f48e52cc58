#pragma once

#include <array>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/data/EnumNames.h"
#include "engine/draw/Drawable.h"
#include "engine/draw/Sprite.h"

namespace Engine {

class JsonFields;

// A figure of pieces that turn about their joints, with all that it can do. The content tool makes it from a drawing
// and a rig. y goes up from the figure's own origin.
struct Skeleton {
    enum class Motion : unsigned char { X, Y, Turn, ScaleX, ScaleY, Opacity };
    static constexpr size_t Motions = 6;

    struct Bone {
        int Parent = -1;  // It stands before its children.
        Vector2 Joint;
        void Fields(JsonFields& json);
    };
    struct Piece {
        size_t Bone = 0;
        std::string Picture;
        SpritePointer Look;
        void Fields(JsonFields& json);
    };
    // Values that a bone takes one after the other, evenly spread over a cycle that ends where it began.
    struct Track {
        size_t Bone = 0;
        Motion What{};
        std::vector<float> Keys;
        float Phase = 0;
        void Fields(JsonFields& json);
    };
    struct Movement {
        std::vector<Track> Tracks;
        float Tilt = 0;  // How far it leans into the direction in which it goes: 1 is all the way.
        void Fields(JsonFields& json);
    };
    // Moving in one way for a while, on the spot or from one place to another.
    struct Step {
        size_t Movement = 0;
        float Seconds = 1;
        float Cycles = 1;
        Vector2 From, To;
        int Hops = 1;      // With a rest after each.
        float Height = 0;  // Of each hop, or of the curve that it swims or flies; it may be below.
        float Scale = 1;
        bool Mirrored = false;
        void Fields(JsonFields& json);
        Vector2 At(float share) const;
    };
    struct Animation {
        std::string Name;
        std::vector<Step> Steps;
        float Duration = 0;  // In seconds, of all steps.
        void Fields(JsonFields& json);
    };

    std::string Name;
    std::vector<Bone> Bones;
    std::vector<Piece> Pieces;  // In drawing order.
    std::vector<Movement> Movements;
    std::vector<Animation> Animations;
    void Fields(JsonFields& json);

    const Animation* Find(std::string_view animation) const;  // Null when there is none.

    // All figures of a bundle, in its order. Throws std::runtime_error when one names what isn't there.
    static std::vector<std::shared_ptr<const Skeleton>> ReadAll(const Bundle& bundle);
};
ENUM_NAMES(Skeleton::Motion, X, Y, Turn, ScaleX, ScaleY, Opacity)
using SkeletonPointer = std::shared_ptr<const Skeleton>;

// Shows a figure and lets it move.
class SkeletonAnimation : public Drawable {
public:
    const SkeletonPointer& Data() const { return skeleton; }
    void Show(SkeletonPointer value);  // In its first animation.
    // From its beginning, and over again until another one is played. The figure goes over into it smoothly.
    void Play(std::string_view name);
    const std::string& AnimationName() const;  // Empty: none.
    float TimeScale = 1;                       // 0: it stands still.
    Color Tint{1, 1, 1, 1};

    Bounds WorldBounds() const override;
    void Draw(Canvas& canvas) const override;
    void OnFrame(float gameSeconds) override;

private:
    using Values = std::array<float, Skeleton::Motions>;
    struct Pose {
        std::vector<Values> Bones;
        Vector2 Place;
        float Lean = 0;
        Vector2 Scale{1, 1};
    };
    void Take(const Skeleton::Step& step, float share);
    void Blend();
    void PlaceBones();

    SkeletonPointer skeleton;
    const Skeleton::Animation* animation = nullptr;
    const Skeleton::Step* current = nullptr;
    float time = 0;
    float blending = 0;  // Seconds until it has gone over into the current step.
    Pose pose, before;
    std::vector<Matrix> places;  // Of the bones.
    std::vector<float> opacities;
    Bounds area;
};

}  // namespace Engine
