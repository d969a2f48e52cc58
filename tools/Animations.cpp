/*
 * Sorts the pictures of a sheet by their names into animated subjects and stills, and writes both
 * as animation sets into an XML section. FindSubjects splits the pictures of one drawing, and
 * AddSubject turns each subject into a set with the help of the drawing's rig. The stills gather
 * over all drawings and aliases and form one set at the end. Nothing is sorted here, so frames
 * play in the order in which the drawing lists them.
 */
#include "tools/Animations.h"

#include <algorithm>
#include <map>
#include <optional>

#include "engine/base/Contains.h"
#include "tools/Files.h"
#include "tools/Sheets.h"

namespace Tools {

namespace {

struct Animation {
    std::string Name;
    std::vector<std::string> Frames;
};
struct Subject {
    std::string Name;
    std::vector<Animation> Animations;
};
struct FrameName {
    std::string Subject, Animation;
};

// Frames are named SUBJECT_ANIMATION_NUMBER, and the subject has a still picture too.
std::optional<FrameName> ReadFrameName(const std::string& name, const std::vector<std::string>& pictures) {
    // A name without a number at its end is no frame. "lion_2" has a number but no room for an
    // animation, so it ends up as a still too.
    const size_t end = name.rfind('_');
    if (end == std::string::npos || name.find_first_not_of("0123456789", end + 1) != std::string::npos) return {};
    // Cuts are tried from the right, so the longest subject that has a still wins.
    // "horse_walk_left_0" is first read as "horse_walk" with "left"; if there is no such picture,
    // "horse" gets the animation "walk_left".
    for (size_t cut = end; cut > 0 && (cut = name.rfind('_', cut - 1)) != std::string::npos;) {
        const std::string subject = name.substr(0, cut);
        const bool known = Engine::Contains(pictures, subject);
        if (known) return FrameName{subject, name.substr(cut + 1, end - cut - 1)};
    }
    return {};
}

// The entry of that name, added when there is none.
template <class Entry>
Entry& Named(std::vector<Entry>& entries, const std::string& name) {
    // A new entry may move the others in memory, so the reference must be used before the next one
    // is added to the same list.
    const auto found = std::ranges::find_if(entries, [&](const Entry& each) { return each.Name == name; });
    return found != entries.end() ? *found : entries.emplace_back(Entry{name, {}});
}

// An entry is made only when a frame goes into it. So a subject has at least one animation, and
// AddSubject may take the front one unchecked.
std::vector<Subject> FindSubjects(const Drawing& drawing, std::vector<std::string>& stills) {
    std::vector<Subject> subjects;
    for (const std::string& picture : drawing.Pictures) {
        const std::optional<FrameName> frame = ReadFrameName(picture, drawing.Pictures);
        if (!frame)
            stills.push_back(picture);
        else
            Named(Named(subjects, frame->Subject).Animations, frame->Animation).Frames.push_back(picture);
    }
    return subjects;
}

Engine::Xml AddNamed(Engine::Xml parent, const char* element, const std::string& name) {
    Engine::Xml child = parent.AddChild(element);
    child.SetAttribute("name", name);
    return child;
}

// Gives the list that its animations go to.
Engine::Xml AddSet(const Engine::Xml& section, const std::string& name, const std::string& atlas,
                   const std::string& framesPerSecond) {
    Engine::Xml set = AddNamed(section, "animationSet", name);
    set.SetAttribute("target", name);
    set.SetAttribute("fps", framesPerSecond);
    Engine::Xml animations = set.AddChild("animations");
    AddNamed(set.AddChild("idleAtlasses"), "atlas", atlas);
    set.AddChild("specialAtlasses");
    return animations;
}

// Gives the list that its transitions go to.
Engine::Xml AddAnimation(const Engine::Xml& animations, const Animation& animation, bool idle,
                         const std::string& atlas) {
    Engine::Xml node = AddNamed(animations, "animation", animation.Name);
    node.SetAttribute("isIdle", idle ? "true" : "false");
    const Engine::Xml frames = node.AddChild("frames");
    for (const std::string& picture : animation.Frames) {
        AddNamed(frames, "frame", picture).SetAttribute("atlas", atlas);
    }
    return node.AddChild("transitions");
}

void AddTransition(Engine::Xml& transitions, const std::string& target, const std::string& probability) {
    Engine::Xml transition = transitions.AddChild("transition");
    transition.SetAttribute("target", target);
    transition.SetAttribute("prob", probability);
}

void AddSubject(const Subject& subject, const std::string& atlas, const Engine::Xml& rig, const Engine::Xml& section) {
    const auto isIdle = [](const Animation& animation) { return animation.Name == "idle"; };
    const bool rests = std::ranges::any_of(subject.Animations, isIdle);
    // A subject without "idle" rests in its first animation, so that the others have one to return
    // to.
    const std::string idle = rests ? "idle" : subject.Animations.front().Name;

    const Engine::Xml animations = AddSet(section, subject.Name, atlas, rig.Attribute("fps", "12"));
    for (const Animation& animation : subject.Animations) {
        const bool resting = animation.Name == idle;
        Engine::Xml transitions = AddAnimation(animations, animation, resting, atlas);
        // Other animations go straight back to the resting one, which alone uses the rig's
        // chances. With a chance of 0.2 for "walk", idle leads to walk with 0.2 and walk leads to
        // idle with 1.
        if (!resting) {
            AddTransition(transitions, idle, "1");
            continue;
        }
        for (const Engine::Xml& next : rig.Children("animation")) {
            if (next.Has("chance")) AddTransition(transitions, next.Attribute("name"), next.Attribute("chance"));
        }
    }
}

}  // namespace

void AddAnimationSets(const Sheet& sheet, const std::filesystem::path& rigs, Engine::Xml& section) {
    std::map<std::string, Engine::Xml> read;
    Animation stills{"idle", {}};
    for (const Drawing& drawing : sheet.Drawings) {
        const std::vector<Subject> subjects = FindSubjects(drawing, stills.Frames);
        // This comes before the rig is read: a drawing in which nothing moves needs none.
        if (subjects.empty()) continue;
        // The map makes an empty entry for a new name, which tests false and is filled below.
        // Later drawings with the same rig reuse it.
        Engine::Xml& rig = read[drawing.Rig];
        if (!rig) rig = ReadXml(rigs / (drawing.Rig + ".xml"));
        for (const Subject& subject : subjects) AddSubject(subject, sheet.Name, rig, section);
    }
    for (const Alias& alias : sheet.Aliases) stills.Frames.push_back(alias.Name);
    // Without stills no empty set is written.
    if (stills.Frames.empty()) return;
    AddAnimation(AddSet(section, sheet.Name + ".pictures", sheet.Name, "1"), stills, true, sheet.Name);
}

}  // namespace Tools
