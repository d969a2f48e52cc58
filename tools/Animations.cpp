#include "tools/Animations.h"

#include <algorithm>
#include <map>
#include <optional>
#include <pugixml.hpp>

#include "tools/Sheets.h"
#include "tools/Xml.h"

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
    const size_t end = name.rfind('_');
    if (end == std::string::npos || name.find_first_not_of("0123456789", end + 1) != std::string::npos) return {};
    for (size_t cut = end; cut > 0 && (cut = name.rfind('_', cut - 1)) != std::string::npos;) {
        const std::string subject = name.substr(0, cut);
        const bool known = std::find(pictures.begin(), pictures.end(), subject) != pictures.end();
        if (known) return FrameName{subject, name.substr(cut + 1, end - cut - 1)};
    }
    return {};
}

// The entry of that name, added when there is none.
template <class Entry>
Entry& Named(std::vector<Entry>& entries, const std::string& name) {
    const auto found =
        std::find_if(entries.begin(), entries.end(), [&](const Entry& each) { return each.Name == name; });
    return found != entries.end() ? *found : entries.emplace_back(Entry{name, {}});
}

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

pugi::xml_node AppendNamed(pugi::xml_node& parent, const char* element, const std::string& name) {
    pugi::xml_node node = parent.append_child(element);
    node.append_attribute("name") = name.c_str();
    return node;
}

// Gives the list that its animations go to.
pugi::xml_node AppendSet(pugi::xml_node& section, const std::string& name, const std::string& atlas, double fps) {
    pugi::xml_node set = AppendNamed(section, "animationSet", name);
    set.append_attribute("target") = name.c_str();
    set.append_attribute("fps") = fps;
    pugi::xml_node animations = set.append_child("animations");
    pugi::xml_node atlases = set.append_child("idleAtlasses");
    AppendNamed(atlases, "atlas", atlas);
    set.append_child("specialAtlasses");
    return animations;
}

// Gives the list that its transitions go to.
pugi::xml_node AppendAnimation(pugi::xml_node& animations, const Animation& animation, bool idle,
                               const std::string& atlas) {
    pugi::xml_node node = AppendNamed(animations, "animation", animation.Name);
    node.append_attribute("isIdle") = idle;
    pugi::xml_node frames = node.append_child("frames");
    for (const std::string& picture : animation.Frames) {
        AppendNamed(frames, "frame", picture).append_attribute("atlas") = atlas.c_str();
    }
    return node.append_child("transitions");
}

void AppendTransition(pugi::xml_node& transitions, const std::string& target, double probability) {
    pugi::xml_node transition = transitions.append_child("transition");
    transition.append_attribute("target") = target.c_str();
    transition.append_attribute("prob") = probability;
}

void AppendSubject(const Subject& subject, const std::string& atlas, const pugi::xml_node& rig,
                   pugi::xml_node& section) {
    const auto isIdle = [](const Animation& animation) { return animation.Name == "idle"; };
    const bool rests = std::any_of(subject.Animations.begin(), subject.Animations.end(), isIdle);
    const std::string idle = rests ? "idle" : subject.Animations.front().Name;

    pugi::xml_node animations = AppendSet(section, subject.Name, atlas, rig.attribute("fps").as_double(12));
    for (const Animation& animation : subject.Animations) {
        const bool resting = animation.Name == idle;
        pugi::xml_node transitions = AppendAnimation(animations, animation, resting, atlas);
        if (!resting) AppendTransition(transitions, idle, 1);
        for (const Animation& next : subject.Animations) {
            const pugi::xml_node source = rig.find_child_by_attribute("animation", "name", next.Name.c_str());
            const double chance = resting ? source.attribute("chance").as_double() : 0;
            if (chance > 0) AppendTransition(transitions, next.Name, chance);
        }
    }
}

}  // namespace

void AppendAnimationSets(const Sheet& sheet, const std::filesystem::path& rigs, pugi::xml_node& section) {
    std::map<std::string, XmlFile> files;
    Animation stills{"idle", {}};
    for (const Drawing& drawing : sheet.Drawings) {
        const std::vector<Subject> subjects = FindSubjects(drawing, stills.Frames);
        if (subjects.empty()) continue;
        const XmlFile& rig = files.try_emplace(drawing.Rig, rigs / (drawing.Rig + ".xml")).first->second;
        for (const Subject& subject : subjects) AppendSubject(subject, sheet.Name, rig.Root(), section);
    }
    for (const Alias& alias : sheet.Aliases) stills.Frames.push_back(alias.Name);
    if (stills.Frames.empty()) return;
    pugi::xml_node animations = AppendSet(section, sheet.Name + ".pictures", sheet.Name, 1);
    AppendAnimation(animations, stills, true, sheet.Name);
}

}  // namespace Tools
