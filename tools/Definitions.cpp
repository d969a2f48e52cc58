#include "tools/Definitions.h"

#include <pugixml.hpp>
#include <set>
#include <sstream>

#include "tools/Sheets.h"
#include "tools/Xml.h"

namespace Tools {

namespace {

using Names = std::set<std::string>;

struct RequiredNumbers {
    const char* Elements;  // XPath
    const char* Attributes;
};
constexpr RequiredNumbers requiredNumbers[] = {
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

const Names objectTypes{
    "animal", "building",        "decoration", "enclosure", "enclosure_building", "enclosure_decoration", "landmark",
    "npc",    "enclosureobject", "visitor",    "worker"};

Names Attributes(const pugi::xml_node& root, const char* path) {
    Names names;
    for (const pugi::xpath_node& found : root.select_nodes(path)) names.insert(found.attribute().value());
    return names;
}

class Checker {
public:
    Checker(const std::vector<Sheet>& sheets, const pugi::xml_node& manifest)
        : manifest(manifest),
          components(Attributes(manifest, "gamecomponents/gamecomponent/@id")),
          resources(Attributes(manifest, "resources/resource/@name")),
          sets(Attributes(manifest, "animationSets/animationSet/@target")) {
        for (const Sheet& sheet : sheets) {
            for (const Drawing& drawing : sheet.Drawings) {
                pictures.insert(drawing.Pictures.begin(), drawing.Pictures.end());
            }
            for (const Alias& alias : sheet.Aliases) pictures.insert(alias.Name);
        }
    }

    std::vector<std::string> Errors;

    void Check(const XmlFile& file) {
        CheckNumbers(file);
        CheckNames(file, "gameobjects/gameobject/@type", objectTypes, "object type");
        CheckNames(file, "gameobjects//component/@compref", components, "component");
        CheckNames(file, "gameobjects//component/@resourcepack", resources, "resource");
        CheckNames(file, "animationSets//animation/@atlas", resources, "resource");
        CheckNames(file, "animationSets//frame/@atlas", resources, "resource");
        CheckNames(file, "animationSets//frame/@name", pictures, "picture");
        for (const pugi::xpath_node& found : file.Root().select_nodes("gameobjects//component")) {
            CheckLook(file, found.node());
        }
        for (const pugi::xpath_node& found : file.Root().select_nodes("animationSets/animationSet")) {
            CheckAnimations(file, found.node());
        }
    }

private:
    void Expect(bool good, const XmlFile& file, const pugi::xml_node& node, const std::string& message) {
        if (!good) Errors.push_back(file.Place(node) + ": " + message);
    }

    void ExpectName(const XmlFile& file, const pugi::xml_node& node, const std::string& name, const Names& known,
                    const std::string& kind) {
        Expect(known.contains(name), file, node, "there is no " + kind + " \"" + name + "\"");
    }

    void CheckNames(const XmlFile& file, const char* path, const Names& known, const char* kind) {
        for (const pugi::xpath_node& found : file.Root().select_nodes(path)) {
            ExpectName(file, found.parent(), found.attribute().value(), known, kind);
        }
    }

    void CheckNumbers(const XmlFile& file) {
        for (const RequiredNumbers& required : requiredNumbers) {
            for (const pugi::xpath_node& found : file.Root().select_nodes(required.Elements)) {
                std::istringstream attributes(required.Attributes);
                for (std::string name; attributes >> name;) {
                    std::istringstream value(found.node().attribute(name.c_str()).value());
                    double number = 0;
                    Expect(value >> number && value.eof(), file, found.node(), name + " must be a number");
                }
            }
        }
    }

    // The client puts the names of sprites together from the component, its skin and the suffix of each element.
    void CheckLook(const XmlFile& file, const pugi::xml_node& reference) {
        const std::string type = reference.attribute("type").value(), skin = reference.attribute("skin").value();
        if (skin.find("#replacedParam#") != std::string::npos || type == "particle") return;
        if (type == "ground") return ExpectName(file, reference, skin, resources, "texture");
        const pugi::xml_node component =
            manifest.child("gamecomponents").find_child_by_attribute("id", reference.attribute("compref").value());
        for (const pugi::xml_node& object : component.children("visualobject")) {
            const std::string id = object.attribute("id").value();
            const std::string base = type == "fence" ? skin + "_" + id : skin.empty() ? id : skin;
            for (const pugi::xml_node& element : object.children("element")) {
                const pugi::xml_node visual = element.first_child();
                const std::string suffix = visual.attribute("suffix").value();
                const bool moves = type == "agent" || std::string_view(visual.name()) == "movieclip";
                const std::string name = suffix.empty() ? base : base + "_" + suffix;
                if (moves)
                    ExpectName(file, reference, SetName(name), sets, "animation set");
                else
                    ExpectName(file, reference, name, pictures, "picture");
            }
        }
    }

    // A set is found under its name and under its name with a number: "lion_3" moves like "lion".
    std::string SetName(const std::string& name) const {
        const size_t end = name.find_last_not_of("0123456789");
        const bool numbered = !sets.contains(name) && end != std::string::npos && end > 0 && name[end] == '_';
        return numbered ? name.substr(0, end) : name;
    }

    void CheckAnimations(const XmlFile& file, const pugi::xml_node& set) {
        const Names animations = Attributes(set, "animations/*/@name");
        for (const pugi::xpath_node& found : set.select_nodes("animations/*/transitions/*")) {
            ExpectName(file, found.node(), found.node().attribute("target").value(), animations, "animation");
        }
        Expect(!set.select_nodes("animations/*[@isIdle='true']").empty(), file, set, "no animation is idle");
    }

    pugi::xml_node manifest;
    Names components, resources, sets, pictures;
};

}  // namespace

std::vector<std::string> CheckDefinitions(const std::vector<XmlFile>& files, const std::vector<Sheet>& sheets,
                                          const pugi::xml_node& manifest) {
    Checker checker(sheets, manifest);
    for (const XmlFile& file : files) checker.Check(file);
    return checker.Errors;
}

}  // namespace Tools
