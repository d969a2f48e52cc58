/*
 * Writes an edited component back into the XML manifests of a folder while keeping the rest of
 * each file. SaveComponent tries every .xml file, and SaveInto finds the component's node by id
 * and has it updated. The ApplyTo overloads work downwards from component to visual object to
 * element, reusing existing nodes so that attributes and children they don't know survive where
 * possible.
 */
#include "park/view/DefinitionSource.h"

#include <algorithm>
#include <pugixml.hpp>
#include <sstream>

#include "engine/base/Contains.h"
#include "engine/data/Files.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

namespace {

using Node = pugi::xml_node;

void Set(Node node, const char* name, const std::string& value) {
    pugi::xml_attribute attribute = node.attribute(name);
    if (!attribute) attribute = node.append_attribute(name);
    attribute.set_value(value.c_str());
}
// Keeps defaults out of the file: a scale of 1 or an empty suffix removes the attribute instead of
// writing it.
void SetOrRemove(Node node, const char* name, const std::string& value, bool needed) {
    if (needed) return Set(node, name, value);
    node.remove_attribute(name);
}

// Returns a list of its own, so callers can remove nodes while going through it.
std::vector<Node> ChildrenNamed(Node node, const char* name) {
    std::vector<Node> found;
    for (const Node child : node.children()) {
        if (EqualIgnoringCase(child.name(), name)) found.push_back(child);
    }
    return found;
}

// An element's type is the name of its child node. A child of the right type is reused with all
// its attributes. One of another type is removed with everything in it, and a new one goes to the
// front.
Node KindChild(Node element, const std::string& type) {
    const Node found =
        element.find_child([](Node child) { return Contains(ElementTypes, std::string_view(child.name())); });
    if (found && found.name() == type) return found;
    if (!found) return element.append_child(type.c_str());
    element.remove_child(found);
    return element.prepend_child(type.c_str());
}

void ApplyTo(Node node, const VisualElementDefinition& element) {
    Set(node, "cellX", std::to_string(element.Place.X));
    Set(node, "cellY", std::to_string(element.Place.Y));
    const Node kind = KindChild(node, element.Type);
    SetOrRemove(kind, "scale", NumberText(element.Scale), element.Scale != 1);
    SetOrRemove(kind, "suffix", element.Suffix, !element.Suffix.empty());
    Set(kind, "offsetX", std::to_string(element.OffsetX));
    Set(kind, "offsetY", std::to_string(element.OffsetY));
}

void ApplyTo(Node node, const VisualObjectDefinition& visual) {
    Set(node, "id", visual.Id);
    std::vector<Node> elements = ChildrenNamed(node, "element");
    // With equal counts the elements are matched by index and updated in place. If the counts
    // differ, no pairing is certain, so all are removed and made anew at the end of the node,
    // losing whatever ApplyTo doesn't write.
    if (elements.size() != visual.Elements.size()) {
        for (const Node old : elements) node.remove_child(old);
        elements.clear();
        for (size_t index = 0; index < visual.Elements.size(); ++index)
            elements.push_back(node.append_child("element"));
    }
    for (size_t index = 0; index < elements.size(); ++index) ApplyTo(elements[index], visual.Elements[index]);
}

// Each goes where its id stands. One with a new id takes the place of one whose id is gone.
void ApplyTo(Node node, const GameObjectComponentDefinition& component) {
    Set(node, "id", component.Id);
    SetOrRemove(node, "type", component.Type, !component.Type.empty());
    std::vector<Node> free = ChildrenNamed(node, "visualobject");
    std::vector<Node> places;
    // Takes a node out of the free list, so no two visual objects get the same one. The node is
    // copied first because erase invalidates the iterator.
    const auto take = [&free](auto place) {
        if (place == free.end()) return Node();
        const Node taken = *place;
        free.erase(place);
        return taken;
    };
    // All ids are matched before any leftover is given away, or a new object could take a node
    // that belongs to a later one. With a, b, c in the file and a, x, c in the component, a and c
    // keep their nodes and x takes over b's. With only a and c, b stays free and is removed below.
    for (const VisualObjectDefinition& visual : component.VisualObjects) {
        places.push_back(take(std::ranges::find_if(
            free, [&visual](Node existing) { return existing.attribute("id").value() == visual.Id; })));
    }
    for (size_t index = 0; index < places.size(); ++index) {
        if (!places[index]) places[index] = take(free.begin());
        if (!places[index]) places[index] = node.append_child("visualobject");
        ApplyTo(places[index], component.VisualObjects[index]);
    }
    for (const Node old : free) node.remove_child(old);
}

bool SaveInto(const std::filesystem::path& file, const GameObjectComponentDefinition& component) {
    pugi::xml_document document;
    // Comments and text made only of whitespace are kept as nodes; without these flags the layout
    // would be lost on saving.
    const bool isXml = document.load_file(file.c_str(), pugi::parse_full | pugi::parse_ws_pcdata, pugi::encoding_utf8);
    if (!isXml || !EqualIgnoringCase(document.document_element().name(), "manifest")) return false;
    // Takes the first match in document order. Tag names may differ in case, but the id must match
    // exactly.
    const Node node = document.find_node([&component](Node candidate) {
        return EqualIgnoringCase(candidate.name(), "gamecomponent") &&
               candidate.attribute("id").value() == component.Id;
    });
    if (!node) return false;
    ApplyTo(node, component);
    std::ostringstream text;  // All other lines stay as they are.
    // Raw output adds no indentation, as the whitespace is already in the nodes. No declaration is
    // added to a file that has none.
    document.save(text, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
    WriteFile(file, text.str() + "\n");
    return true;
}

}  // namespace

// Returns how many files held the component. 0 means that nothing was written, and above 1 the
// same id stands in several files, all of them updated.
int SaveComponent(const GameObjectComponentDefinition& component, const std::filesystem::path& folder) {
    int found = 0;
    for (const std::filesystem::path& file : ListFiles(folder)) {
        if (file.extension() == ".xml" && SaveInto(file, component)) ++found;
    }
    return found;
}

}  // namespace Verantis::Pavilo
