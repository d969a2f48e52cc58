/*
 * Reads animation sets from XML and finds the animation that serves a wish. AnimationSet::Read
 * takes a node apart from the top down: the set, its animations with their frames and transitions,
 * then the atlas names, and the first fault ends the whole read. The frames come out without
 * sprites; SetSprite supplies them later and calls back those who waited in
 * AddInitializationTarget. Closest tries Find, if need be also without an ending, before it
 * settles for FirstIdle.
 */
#include "park/view/animation/AnimationSet.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "core/Logger.h"

namespace Verantis::Pavilo {

void SetAnimationFrame::SetSprite(SpritePointer value) {
    sprite = std::move(value);
    // Null takes the picture away and leaves the list alone, so those who wait are called by the
    // next real sprite.
    if (!sprite) return;
    // The list is emptied before the calls, so each target runs at most once, and one that sets
    // the sprite again doesn't disturb this loop.
    for (const auto& [owner, target] : std::exchange(waiting, {})) {
        if (owner.Alive()) target(sprite);
    }
}

void SetAnimationFrame::AddInitializationTarget(const Object* owner, Target target) {
    if (sprite) return target(sprite);
    waiting.emplace_back(owner, std::move(target));
}

bool SetAnimation::FullyLoaded() const {
    return std::ranges::all_of(Frames, [](const auto& frame) { return frame->Sprite() != nullptr; });
}

// --- Reading

namespace {

std::vector<Xml> Items(const Xml& node, const char* list) {
    const Xml child = node.Child(list);
    if (!child) node.Fail("has no <" + std::string(list) + ">");
    return child.Children();
}

// Numbered frames, forwards or backwards.
void ReadRange(const Xml& node, const std::string& setName, SetAnimation& animation) {
    if (!node.Has("end")) node.Fail("has a start and no end");
    const int start = node.Whole("start");
    const int end = node.Whole("end");
    // From 3 to 1 the step is -1 and the loop stops at 0, after frames 3, 2 and 1. Equal ends give
    // one frame.
    const int step = start < end ? 1 : -1;
    for (int number = start; number != end + step; number += step) {
        animation.Frames.push_back(std::make_shared<SetAnimationFrame>(setName + "_" + std::to_string(number),  //
                                                                       node.Attribute("atlas")));
    }
}

SetAnimation ReadAnimation(const Xml& node, const std::string& setName) {
    SetAnimation animation{node.Attribute("name"), node.Flag("isIdle"), {}, {}};
    if (node.Has("start")) {
        ReadRange(node, setName, animation);
    } else {
        for (const Xml& frame : Items(node, "frames")) {
            animation.Frames.push_back(
                std::make_shared<SetAnimationFrame>(frame.Attribute("name"), frame.Attribute("atlas")));
        }
    }
    for (const Xml& transition : Items(node, "transitions")) {
        animation.Transitions.push_back(
            {transition.Attribute("target"), static_cast<float>(transition.Number("prob"))});
    }
    return animation;
}

}  // namespace

AnimationSet AnimationSet::Read(const Xml& node) {
    AnimationSet set{.Target = node.Attribute("target"),
                     .Name = node.Attribute("name"),
                     .Fps = static_cast<float>(node.Number("fps", 15)),
                     .Patch = node.Flag("isPatch")};
    for (const Xml& item : Items(node, "animations")) {
        SetAnimation animation = ReadAnimation(item, set.Name);
        // Find returns the first match, so it would never reach a second one of that name.
        if (set.Find(animation.Name)) item.Fail("is the second animation \"" + animation.Name + "\" of its set");
        set.Animations.push_back(std::move(animation));
    }
    for (const char* list : {"idleAtlasses", "specialAtlasses"}) {
        for (const Xml& atlas : Items(node, list)) set.AtlasNames.push_back(atlas.Attribute("name"));
    }
    return set;
}

// --- Looking up

const SetAnimation* AnimationSet::Find(std::string_view animation) const {
    const auto found =
        std::ranges::find_if(Animations, [animation](const SetAnimation& item) { return item.Name == animation; });
    // Points into Animations, so it holds only while that vector stays unchanged.
    return found == Animations.end() ? nullptr : &*found;
}

const SetAnimation& AnimationSet::FirstIdle() const {
    const auto found = std::ranges::find_if(Animations, [](const SetAnimation& animation) { return animation.IsIdle; });
    if (found == Animations.end()) throw std::runtime_error("the animation set " + Target + " has no idle animation");
    return *found;
}

const SetAnimation& AnimationSet::Closest(const std::string& animation) const {
    if (const SetAnimation* found = Find(animation)) return *found;
    // Shared by all sets: a missing name is logged once per target, however often it is asked for.
    static std::set<std::string> reported;
    if (reported.insert(Target + "/" + animation).second) {
        Logger::Log("[Animation]" + Target + " has no animation " + animation, LogLevel::Warning);
    }
    constexpr std::string_view Forward = "_forward";
    // "walk_forward" falls back to "walk"; a missing "walk" lacks the ending and goes straight to
    // the idle animation.
    const SetAnimation* base =
        animation.ends_with(Forward) ? Find(animation.substr(0, animation.size() - Forward.size())) : nullptr;
    return base ? *base : FirstIdle();
}

}  // namespace Verantis::Pavilo
