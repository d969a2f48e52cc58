/*
 * Reads figures of jointed bones from a bundle and moves, places and draws them. ReadAll parses
 * them, and Complete looks up their sprites and checks their indices; the moving code relies on
 * that. A frame goes one way: OnFrame picks the step for the time, Take works out its pose, Blend
 * mixes that with the pose kept in before, and PlaceBones makes the matrices, opacities and area
 * which Draw and WorldBounds read. Play does nothing until Show has set a figure.
 */
#include "engine/draw/Skeleton.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>
#include <utility>

#include "engine/data/JsonRecord.h"
#include "engine/draw/Canvas.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

// --- Reading

void Skeleton::Bone::Fields(JsonFields& json) { json("parent", Parent)("x", Joint.x)("y", Joint.y); }
void Skeleton::Piece::Fields(JsonFields& json) { json("bone", Bone)("picture", Picture); }
void Skeleton::Track::Fields(JsonFields& json) { json("bone", Bone)("motion", What)("keys", Keys)("phase", Phase); }
void Skeleton::Movement::Fields(JsonFields& json) { json("tracks", Tracks)("tilt", Tilt); }
void Skeleton::Step::Fields(JsonFields& json) {
    json("movement", Movement)("seconds", Seconds)("cycles", Cycles);
    json("fromX", From.x)("fromY", From.y)("toX", To.x)("toY", To.y);
    json("hops", Hops)("height", Height)("scale", Scale)("mirrored", Mirrored);
}
void Skeleton::Animation::Fields(JsonFields& json) { json("name", Name)("steps", Steps); }
void Skeleton::Fields(JsonFields& json) {
    json("name", Name)("bones", Bones)("pieces", Pieces)("movements", Movements)("animations", Animations);
}

namespace {

void CheckSkeleton(bool isSound, const Skeleton& skeleton, const char* problem) {
    if (!isSound) throw std::runtime_error("the figure " + skeleton.Name + " " + problem);
}

// Fills in Look and Duration, which aren't read, and refuses what the moving code would index or
// divide by without asking.
void Complete(Skeleton& skeleton, const Bundle& bundle) {
    for (size_t bone = 0; bone < skeleton.Bones.size(); ++bone) {
        // PlaceBones goes through the bones once, so a parent must come earlier: bone 2 may hang
        // on 0 or 1. Compared unsigned, a parent of -1 would be a huge number.
        CheckSkeleton(skeleton.Bones[bone].Parent < static_cast<int>(bone), skeleton, "has a joint before its parent");
    }
    for (Skeleton::Piece& piece : skeleton.Pieces) {
        piece.Look = bundle.Find(piece.Picture);
        CheckSkeleton(piece.Look && piece.Bone < skeleton.Bones.size(), skeleton, "lacks a piece");
    }
    for (const Skeleton::Movement& movement : skeleton.Movements) {
        for (const Skeleton::Track& track : movement.Tracks) {
            // ValueAt takes remainders by the number of keys, which therefore can't be 0.
            CheckSkeleton(track.Bone < skeleton.Bones.size() && !track.Keys.empty(), skeleton, "moves what it lacks");
        }
    }
    for (Skeleton::Animation& animation : skeleton.Animations) {
        for (const Skeleton::Step& step : animation.Steps) {
            CheckSkeleton(step.Movement < skeleton.Movements.size() && step.Seconds > 0, skeleton,
                          "can't do all that it says");
            animation.Duration += step.Seconds;
        }
        // Fails only without steps, as each adds more than 0. OnFrame needs a first step and a
        // duration to divide by.
        CheckSkeleton(animation.Duration > 0, skeleton, "has an animation without steps");
    }
}

}  // namespace

std::vector<SkeletonPointer> Skeleton::ReadAll(const Bundle& bundle) {
    std::vector<SkeletonPointer> figures;
    const auto text = bundle.Texts.find("figures");
    if (text == bundle.Texts.end()) return figures;
    for (auto& read : ReadJson<std::vector<Skeleton>>(text->second)) {
        auto figure = std::make_shared<Skeleton>(std::move(read));
        Complete(*figure, bundle);
        figures.push_back(std::move(figure));
    }
    return figures;
}

const Skeleton::Animation* Skeleton::Find(std::string_view name) const {
    const auto found = std::ranges::find(Animations, name, &Animation::Name);
    return found == Animations.end() ? nullptr : &*found;
}

// --- Moving

namespace {

constexpr float Pi = std::numbers::pi_v<float>;
constexpr float BlendSeconds = 0.25F;

// Slow at both ends.
float Ease(float share) { return (1 - std::cos(share * Pi)) / 2; }

// A smooth curve through the keys, which slows down where it turns back.
float ValueAt(const Skeleton::Track& track, float cycles) {
    const size_t count = track.Keys.size();
    const float turn = cycles + track.Phase;
    // Keys 0 and 10, no phase, a quarter of a cycle: place is 0.5, so key 0 and t 0.5, and the
    // curve yields 5.
    const float place = (turn - std::floor(turn)) * static_cast<float>(count);
    // Just below a whole turn, rounding can make place equal to count; the remainder leads back to
    // the first key.
    const size_t key = static_cast<size_t>(place) % count;
    const float t = place - std::floor(place);
    const float before = track.Keys[(key + count - 1) % count];
    const float from = track.Keys[key];
    const float to = track.Keys[(key + 1) % count];
    const float after = track.Keys[(key + 2) % count];
    const float start = (to - before) / 2;
    const float end = (after - from) / 2;
    return from + t * (start + t * (3 * (to - from) - 2 * start - end + t * (2 * (from - to) + start + end)));
}

// In the order of Motion, which indexes it: unmoved, unturned, full size, opaque.
constexpr std::array<float, Skeleton::Motions> AtRest{0, 0, 0, 1, 1, 1};

}  // namespace

Vector2 Skeleton::Step::At(float share) const {
    const auto hops = static_cast<float>(std::max(Hops, 1));
    // Two hops at share 0.75: done is 1, eased 0.5 and way 0.75, with the second hop at its full
    // Height.
    const float done = std::min(std::floor(share * hops), hops - 1);
    const float eased = Ease(share * hops - done);
    const float way = (done + eased) / hops;
    return {Lerp(From.x, To.x, way), Lerp(From.y, To.y, way) + Height * std::sin(eased * Pi)};
}

void SkeletonAnimation::Show(SkeletonPointer value) {
    skeleton = std::move(value);
    // Both pointers lead into the old skeleton, which may be gone.
    animation = nullptr;
    current = nullptr;
    pose = {};  // Nobody goes over into another figure.
    if (skeleton && !skeleton->Animations.empty()) Play(skeleton->Animations.front().Name);
    MarkReshaped();
}

void SkeletonAnimation::Play(std::string_view name) {
    if (!skeleton) return;
    // With an unknown name this is null: OnFrame returns at once and the last pose stays.
    animation = skeleton->Find(name);
    time = 0;
    OnFrame(0);
}

const std::string& SkeletonAnimation::AnimationName() const {
    static const std::string none;
    return animation ? animation->Name : none;
}

void SkeletonAnimation::OnFrame(float gameSeconds) {
    if (!animation) return;
    const float passed = gameSeconds * TimeScale;
    // Steps of 1 and 2 seconds: 2.5 plus 1 wraps to 0.5, half of the first step.
    time = std::fmod(time + passed, animation->Duration);
    blending = std::max(0.0F, blending - passed);
    float start = 0;
    auto step = animation->Steps.begin();
    for (; step + 1 != animation->Steps.end() && time >= start + step->Seconds; ++step) start += step->Seconds;
    // The exchange stands first, so current is updated even without an earlier pose. pose still
    // holds what was last shown, perhaps half blended.
    if (&*step != std::exchange(current, &*step) && !pose.Bones.empty()) {
        before = pose;
        blending = BlendSeconds;
    }
    Take(*step, std::min((time - start) / step->Seconds, 1.0F));
    if (blending > 0) Blend();
    PlaceBones();
    MarkReshaped();
}

void SkeletonAnimation::Take(const Skeleton::Step& step, float share) {
    const Skeleton::Movement& movement = skeleton->Movements[step.Movement];
    pose.Bones.assign(skeleton->Bones.size(), AtRest);
    for (const Skeleton::Track& track : movement.Tracks) {
        pose.Bones[track.Bone][static_cast<size_t>(track.What)] = ValueAt(track, share * step.Cycles);
    }
    pose.Place = step.At(share);
    pose.Scale = {step.Mirrored ? -step.Scale : step.Scale, step.Scale};
    pose.Lean = 0;
    if (movement.Tilt == 0) return;
    constexpr float Ahead = 0.02F;
    const Vector2 way = step.At(std::min(share + Ahead, 1.0F)) - step.At(std::max(share - Ahead, 0.0F));
    constexpr float Slowest = 1;  // Whoever hardly moves stands upright.
    // A way of 3 across and 4 up gives atan2(4, 4), 45 degrees; a Tilt of 0.5 halves it. Mirroring
    // the figure mirrors its lean too.
    pose.Lean = movement.Tilt * std::atan2(way.y, std::abs(way.x) + Slowest) * (step.Mirrored ? -1.0F : 1.0F);
}

// before stands still while pose moves on. Place isn't mixed: where steps don't meet, the figure
// jumps.
void SkeletonAnimation::Blend() {
    const float share = Ease(1 - blending / BlendSeconds);
    for (size_t bone = 0; bone < pose.Bones.size(); ++bone) {
        for (size_t motion = 0; motion < Skeleton::Motions; ++motion) {
            pose.Bones[bone][motion] = Lerp(before.Bones[bone][motion], pose.Bones[bone][motion], share);
        }
    }
    pose.Lean = Lerp(before.Lean, pose.Lean, share);
    constexpr float Thinnest = 0.35F;  // While it turns round.
    const float height = Lerp(before.Scale.y, pose.Scale.y, share);
    const float width = Lerp(before.Scale.x, pose.Scale.x, share);
    // Going from width 1 to -1 at height 1, it would shrink to a line: a width of 0.2 becomes
    // 0.35, and -0.2 becomes -0.35.
    pose.Scale = {std::copysign(std::max(std::abs(width), Thinnest * std::abs(height)), width), height};
}

namespace {

Matrix Turned(Vector2 position, float radians, float scaleX, float scaleY) {
    const float sine = std::sin(radians);
    const float cosine = std::cos(radians);
    return {.right = {cosine * scaleX, sine * scaleX, 0},
            .up = {-sine * scaleY, cosine * scaleY, 0},
            .origin = {position.x, position.y, 0}};
}

}  // namespace

void SkeletonAnimation::PlaceBones() {
    places.resize(pose.Bones.size());
    opacities.resize(pose.Bones.size());
    const Matrix whole = Turned(pose.Place, pose.Lean, pose.Scale.x, pose.Scale.y);
    for (size_t index = 0; index < places.size(); ++index) {
        const auto& [x, y, turn, scaleX, scaleY, opacity] = pose.Bones[index];
        const auto& [parent, joint] = skeleton->Bones[index];
        Matrix own = Turned(joint + Vector2{x, y}, turn * Pi / 180, scaleX, scaleY);
        // Makes the joint the centre of turning and scaling; at rest the origin comes to 0. With
        // the joint at (0, 10) and a turn of 90 degrees it is (10, 10), which leaves the joint at
        // (0, 10).
        own.origin = own.Point({-joint.x, -joint.y, 0});
        places[index] = (parent < 0 ? whole : places[static_cast<size_t>(parent)]) * own;
        // Children fade with their parent: 0.5 on 0.5 gives 0.25. The clamp is needed because the
        // curve can overshoot its keys.
        opacities[index] = std::clamp(opacity, 0.0F, 1.0F) * (parent < 0 ? 1 : opacities[static_cast<size_t>(parent)]);
    }
    area = {};
    for (const Skeleton::Piece& piece : skeleton->Pieces) {
        if (opacities[piece.Bone] <= 0) continue;
        const Bounds bounds = piece.Look->LocalBounds().Transformed(places[piece.Bone]);
        // A size of zero means no visible piece yet, so the first one replaces the area.
        area = area.size == Vector3{} ? bounds : area.Union(bounds);
    }
}

// --- Drawing

Bounds SkeletonAnimation::WorldBounds() const { return area.Transformed(Host().ToWorld()); }

void SkeletonAnimation::Draw(Canvas& canvas) const {
    if (!skeleton) return;
    for (const Skeleton::Piece& piece : skeleton->Pieces) {
        if (piece.Bone >= places.size() || opacities[piece.Bone] <= 0) continue;
        const Color color = Tint * Color{1, 1, 1, opacities[piece.Bone]};
        // The places are relative to the figure, so it follows its host without a new pose.
        canvas.DrawSprite(Host().ToWorld() * places[piece.Bone], *piece.Look, color);
    }
}

}  // namespace Engine
