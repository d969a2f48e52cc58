/*
 * Checks that the names used in definition files exist and that required attributes are numbers.
 * The Checker first gathers all known names from the sheets and the finished manifest, then goes
 * through one file after another and collects every problem instead of stopping at the first. The
 * names of pictures and animation sets are mostly not written out in the files, so CheckLook puts
 * them together before it looks them up.
 */
#include "tools/Definitions.h"

#include <map>
#include <set>
#include <sstream>

#include "engine/data/Text.h"
#include "tools/Sheets.h"

namespace Tools {

namespace {

using Engine::Xml;
using Names = std::set<std::string>;

struct RequiredNumbers {
    const char* Elements;  // XPath
    const char* Attributes;
};
// Each attribute named here is checked on each element that the path finds. The step *[1] takes
// the first child whatever its tag is.
constexpr RequiredNumbers NumbersOfDefinitions[] = {
    {"gameobjects//rect", "x y width height"},
    {"gameobjects//cell", "x y"},
    {"gameobjects//highlighter", "offsetX offsetY"},
    {"gamecomponents//visualobject/element/*[1]", "offsetX offsetY"},
    {"gamecomponents//layers", "max_depth"},
    {"gamecomponents//layers/element", "depth"},
    {"gamecomponents//positions/element", "offsetX offsetY"},
    {"gamecomponents//alphas/element", "alpha"},
    {"gamecomponents//transition", "probability"},
};

const Names ObjectTypes{
    "animal", "building",        "decoration", "enclosure", "enclosure_building", "enclosure_decoration", "landmark",
    "npc",    "enclosureobject", "visitor",    "worker"};

Names Attributes(const Xml& root, const std::string& elements, const char* attribute) {
    Names names;
    for (const Xml& element : root.SelectAll(elements)) names.insert(element.Attribute(attribute));
    return names;
}

// The sets of names are filled by the constructor and only read afterwards. Errors grows with each
// call of Check, so one Checker serves all files.
class Checker {
public:
    Checker(const std::vector<Sheet>& sheets, const Xml& manifest)
        : resources(Attributes(manifest, "resources/resource", "name")),
          sets(Attributes(manifest, "animationSets/animationSet", "target")) {
        for (const Xml& component : manifest.SelectAll("gamecomponents/gamecomponent")) {
            components[component.Attribute("id")] = component;
            componentNames.insert(component.Attribute("id"));
        }
        for (const Sheet& sheet : sheets) {
            for (const Drawing& drawing : sheet.Drawings) {
                pictures.insert(drawing.Pictures.begin(), drawing.Pictures.end());
            }
            // An alias has an entry of its own in the bundle's table, so it counts as a picture.
            for (const Alias& alias : sheet.Aliases) pictures.insert(alias.Name);
        }
    }

    std::vector<std::string> Errors;

    void Check(const Xml& file) {
        CheckNumbers(file);
        CheckNames(file, "gameobjects/gameobject", "type", ObjectTypes, "object type");
        CheckNames(file, "gameobjects//component", "compref", componentNames, "component");
        // The condition in brackets makes the attribute optional: only components that have it are
        // checked. In the line above compref has no such condition.
        CheckNames(file, "gameobjects//component[@resourcepack]", "resourcepack", resources, "resource");
        CheckNames(file, "animationSets//*[@atlas]", "atlas", resources, "resource");
        CheckNames(file, "animationSets//frames/*", "name", pictures, "picture");
        for (const Xml& reference : file.SelectAll("gameobjects//component")) CheckLook(reference);
        for (const Xml& set : file.SelectAll("animationSets/animationSet")) CheckAnimations(set);
    }

private:
    // Fail throws an error that belongs to the element. It is caught at once to keep its message,
    // so that one run reports all problems.
    void Expect(bool good, const Xml& element, const std::string& problem) {
        if (good) return;
        try {
            element.Fail(problem);
        } catch (const Engine::XmlError& error) {
            Errors.emplace_back(error.what());
        }
    }

    void ExpectName(const Xml& element, const std::string& name, const Names& known, const std::string& kind) {
        Expect(known.contains(name), element, "there is no " + kind + " \"" + name + "\"");
    }

    void CheckNames(const Xml& file, const char* elements, const char* attribute, const Names& known,
                    const char* kind) {
        for (const Xml& element : file.SelectAll(elements)) {
            ExpectName(element, element.Attribute(attribute), known, kind);
        }
    }

    void CheckNumbers(const Xml& file) {
        for (const RequiredNumbers& required : NumbersOfDefinitions) {
            for (const Xml& element : file.SelectAll(required.Elements)) {
                std::istringstream attributes(required.Attributes);
                for (std::string name; attributes >> name;) {
                    Expect(Engine::ParseNumber(element.Attribute(name)).has_value(), element,
                           name + " must be a number");
                }
            }
        }
    }

    // The client puts the names of sprites together from the component, its skin and the suffix of each element.
    void CheckLook(const Xml& reference) {
        const std::string type = reference.Attribute("type"), skin = reference.Attribute("skin");
        const auto component = components.find(reference.Attribute("compref"));
        const bool varies = skin.find("#replacedParam#") != std::string::npos;
        // A skin with a parameter in it is no finished name and can't be looked up. An unknown
        // component was already reported by CheckNames, and a second message would not help.
        if (varies || type == "particle" || component == components.end()) return;
        // The skin of a ground names a resource, not a picture of a sheet.
        if (type == "ground") return ExpectName(reference, skin, resources, "texture");
        for (const Xml& object : component->second.Children("visualobject")) {
            const std::string id = object.Attribute("id");
            // A fence with the skin "wood" and the object "left" gives "wood_left". For other
            // types the skin replaces the object's id, which counts only when there is no skin.
            const std::string base = type == "fence" ? Join(skin, id) : skin.empty() ? id : skin;
            for (const Xml& visual : object.SelectAll("element/*[1]")) {
                // What moves is looked up among the animation sets, the rest among the single
                // pictures. An agent always moves, whatever its elements are.
                const bool moves = type == "agent" || visual.Name() == "movieclip";
                CheckPicture(reference, Join(base, visual.Attribute("suffix")), moves);
            }
        }
    }

    void CheckPicture(const Xml& reference, const std::string& name, bool moves) {
        if (moves)
            ExpectName(reference, SetName(name), sets, "animation set");
        else
            ExpectName(reference, name, pictures, "picture");
    }

    // An empty suffix adds no underscore, so the plain name stays as it is.
    static std::string Join(const std::string& name, const std::string& suffix) {
        return suffix.empty() ? name : name + "_" + suffix;
    }

    // A set is found under its name and under its name with a number: "lion_3" moves like "lion".
    std::string SetName(const std::string& name) const {
        // For "lion_3" the last character that is no digit is the underscore at 4, which leaves
        // "lion". "lion3" stays whole for want of an underscore, and so does "_3", of which
        // nothing would be left. A set that is itself called "lion_3" comes first.
        const size_t end = name.find_last_not_of("0123456789");
        const bool numbered = !sets.contains(name) && end != std::string::npos && end > 0 && name[end] == '_';
        return numbered ? name.substr(0, end) : name;
    }

    void CheckAnimations(const Xml& set) {
        // Only the names of this set: a transition can't lead into the animations of another one.
        const Names animations = Attributes(set, "animations/*", "name");
        for (const Xml& transition : set.SelectAll("animations/*/transitions/*")) {
            ExpectName(transition, transition.Attribute("target"), animations, "animation");
        }
        // Select gives something false when no element matches. One idle animation is enough.
        Expect(static_cast<bool>(set.Select("animations/*[@isIdle='true']")), set, "no animation is idle");
    }

    std::map<std::string, Xml> components;
    Names componentNames, resources, sets, pictures;
};

}  // namespace

std::vector<std::string> CheckDefinitions(const std::vector<Xml>& files, const std::vector<Sheet>& sheets,
                                          const Xml& manifest) {
    // Components come from the manifest and not from the single file, so a file may refer to one
    // that is defined elsewhere.
    Checker checker(sheets, manifest);
    for (const Xml& file : files) checker.Check(file);
    return checker.Errors;
}

}  // namespace Tools
