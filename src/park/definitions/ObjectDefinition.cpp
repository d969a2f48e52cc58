/*
 * Turns one manifest node into a GameObjectDefinition and later finds the components that it
 * names. Read hands the child nodes to the readers below; bad cells end it with an XmlError, while
 * bad picture offsets or scales fall back to defaults. It keeps components as references only. The
 * getters look these up in the GameComponentRepository at each call, so that must be filled before
 * them, but not before Read.
 */
#include "park/definitions/ObjectDefinition.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

namespace {

constexpr int64_t LargestFootprint = 10'000;  // Cells: more than any park object needs, and quickly built.
constexpr int FarthestCell = 1'000;           // From the object's own place, in each direction.

// Both limits are included: 1000 and -1000 pass, 1001 fails.
Cell ReadCell(const Xml& node) {
    const Cell cell{node.Whole("x"), node.Whole("y")};
    const auto near = [](int place) { return place >= -FarthestCell && place <= FarthestCell; };
    if (!near(cell.X) || !near(cell.Y)) node.Fail("a cell far away from its object");
    return cell;
}

void AddRectangles(const Xml& node, CellSet& cells) {
    for (const Xml& rect : node.Children("rect")) {
        RequireAttributes(rect, {"x", "y", "width", "height"});
        const int width = rect.Whole("width");
        const int height = rect.Whole("height");
        // Widened before multiplying, as 100,000 by 100,000 would overflow an int. Negative sides
        // count as zero; otherwise -5 by -4 would pass for 20 cells.
        const int64_t count = static_cast<int64_t>(std::max(width, 0)) * std::max(height, 0);
        // Checked before the cells are added, so that a huge rectangle is refused without being
        // built. The limit holds for the set as a whole: 100 by 100 just fits into an empty one.
        if (count + static_cast<int64_t>(cells.Count()) > LargestFootprint) rect.Fail("too many cells");
        const Cell corner = ReadCell(rect);
        cells.Add(corner.X, corner.Y, width, height);
    }
}

CellSet ReadRectangles(const Xml& node) {
    CellSet cells;
    if (node) AddRectangles(node, cells);
    return cells;
}

// Single cells come on top of the rectangles: a 2 by 2 block and a cell at 2,0 make an L of five.
// Without a node the set is empty.
CellSet ReadCells(const Xml& node) {
    CellSet cells = ReadRectangles(node);
    if (!node) return cells;
    for (const Xml& cell : node.Children("cell")) {
        RequireAttributes(cell, {"x", "y"});
        cells.Add(ReadCell(cell));
    }
    return cells;
}

// What only places a picture is no reason to lose the object.
Vector2 ReadOffset(const Xml& node, const char* x, const char* y) {
    // The two values stand or fall together: a good x with an unreadable y still gives the default
    // offset.
    try {
        return {static_cast<float>(node.Whole(x)), static_cast<float>(node.Whole(y))};
    } catch (const XmlError&) {
        return {};
    }
}
float ReadScale(const Xml& node) {
    try {
        return static_cast<float>(node.Number("newsScale", 1));
    } catch (const XmlError&) {
        return 1;
    }
}

// The values follow the order of the fields in GameObjectComponentRef. All are strings, so a
// swapped pair would still compile. Only a construction site gets a state when the manifest names
// none.
GameObjectComponentRef ReadReference(const Xml& node) {
    const std::string id = node.Attribute("id");
    return {id,
            node.Attribute("compref"),
            node.Attribute("type"),
            node.Attribute("skin"),
            node.Attribute("resourcepack"),
            node.Attribute("state", id == "constructionsite" ? "under_construction" : "")};
}

std::optional<IncludePathDefinition> ReadIncludePaths(const Xml& node) {
    if (!node) return {};
    IncludePathDefinition included;
    included.Offset = {node.Whole("path_x_offset"), node.Whole("path_y_offset")};
    for (const Xml& path : node.Children("path")) included.Paths.Add(ReadCell(path));
    const std::string directions = node.Attribute("forcedDirection");
    if (!directions.empty()) included.ForcedDirections = Split(directions, ',');
    return included;
}

// Sums the squared distances of the four channels from 1, which forgives rounding of about
// 0.00001. Alpha counts too: white at half opacity adds 0.25 and is not white.
bool IsWhite(const Color& color) {
    const auto difference = [](float share) { return (share - 1) * (share - 1); };
    return difference(color.red) + difference(color.green) + difference(color.blue) + difference(color.alpha) < 1e-10F;
}

}  // namespace

// A path at 4,2 gives 4,2 and 5,2 and 4,3 and 5,3. Offset is not added here.
CellSet IncludePathDefinition::FullPaths() const {
    CellSet cells;
    for (const Cell path : Paths) {
        for (const Cell part : {Cell{0, 0}, Cell{1, 0}, Cell{0, 1}, Cell{1, 1}}) cells.Add(path + part);
    }
    return cells;
}

std::shared_ptr<GameObjectDefinition> GameObjectDefinition::Read(const Xml& node) {
    auto definition = std::make_shared<GameObjectDefinition>();
    definition->Type = node.Attribute("type");
    definition->Occupation = ReadCells(node.Child("occupation"));
    definition->PlacementExtraOccupation = ReadRectangles(node.Child("placement_extra_occupation"));
    const Xml influence = node.Child("influence");
    definition->Influence = ReadCells(influence);
    // Without an influence node the range keeps its 0.
    if (influence) definition->SpotRange = influence.Whole("spotrange");
    if (const Xml highlighter = node.Child("highlighter")) {
        RequireAttributes(highlighter, {"offsetX", "offsetY"});
        definition->Highlighter = {highlighter.Whole("offsetX"), highlighter.Whole("offsetY"), 0, 0};
    }
    definition->NewsOffset = ReadOffset(node, "newsOffsetX", "newsOffsetY");
    definition->NewsScale = ReadScale(node);
    definition->PinOffset = ReadOffset(node, "pinOffsetX", "pinOffsetY");
    definition->PinIcon = node.Attribute("pinIcon", "PinStar");
    for (const Xml& component : node.Children("component")) {
        definition->Components.push_back(ReadReference(component));
    }
    definition->IncludePaths = ReadIncludePaths(node.Child("include_path"));
    return definition;
}

// Keeps the order of Components, one entry for each reference, so an index means the same in both
// lists.
std::vector<ComponentDefinitionPointer> GameObjectDefinition::GetComponents() const {
    const auto& repository = *Service<GameComponentRepository>();
    std::vector<ComponentDefinitionPointer> components;
    components.reserve(Components.size());
    for (const GameObjectComponentRef& reference : Components) {
        components.push_back(repository.GetEntry(reference.CompRef));
    }
    return components;
}

// Never gives null for a role or a component that is missing: both lead to one empty definition
// that all calls share. Where a role occurs twice, the first counts.
ComponentDefinitionPointer GameObjectDefinition::GetComponent(std::string_view role) const {
    static const auto none = std::make_shared<const GameObjectComponentDefinition>();
    const auto reference = std::ranges::find(Components, role, &GameObjectComponentRef::Id);
    const auto& repository = *Service<GameComponentRepository>();
    // The end of the list has to be ruled out before the reference is read, and Contains is asked
    // because GetEntry throws for unknown names.
    const bool isKnown = reference != Components.end() && repository.Contains(reference->CompRef);
    return isKnown ? repository.GetEntry(reference->CompRef) : none;
}

// Searches by type, not by role. The pointer leads into Components and holds only as long as that
// list is unchanged.
const GameObjectComponentRef* GameObjectDefinition::FindFloor() const {
    const auto floor = std::ranges::find(Components, "ground", &GameObjectComponentRef::Type);
    return floor == Components.end() ? nullptr : &*floor;
}

// All components are fetched before the first tint is looked at, so an unknown one throws even if
// an earlier one has a colour. Where everything is white, the result is a default Color.
Color GameObjectDefinition::GetColorForCardImage() const {
    for (const ComponentDefinitionPointer& component : GetComponents()) {
        for (const VisualObjectDefinition& visual : component->VisualObjects) {
            for (const VisualElementDefinition& element : visual.Elements) {
                if (!IsWhite(element.Tint)) return element.Tint;
            }
        }
    }
    return {};
}

}  // namespace Verantis::Pavilo
