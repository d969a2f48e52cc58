#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/Object.h"
#include "engine/data/Xml.h"
#include "park/definitions/ComponentDefinitions.h"
#include "park/model/CellSet.h"

namespace Verantis::Pavilo {

// One part of an object's looks.
struct GameObjectComponentRef {
    std::string Id;            // Its role: "base", "constructionsite".
    std::string CompRef;       // The component definition that puts its pictures up.
    std::string Type;          // "object", "animatedobject", "fence", "ground" or "agent".
    std::string Skin;          // The name of its picture or animation set.
    std::string ResourcePack;  // From which the skin is loaded.
    std::string State;         // In which it is seen; "neutral": in each.
};

// The paths that an object brings along.
struct IncludePathDefinition {
    Cell Offset;                                     // Keeps them on the grid of the paths, which is twice as coarse.
    CellSet Paths;                                   // As listed.
    std::vector<std::string> ForcedDirections = {};  // In which people walk there.
    CellSet FullPaths() const;                       // The cells that they cover, two by two each.
};

// The layout of a kind of object, from the manifest's "gameobjects". All entities of the kind share it, as one of their
// modules. Cells are counted from the object's first one.
class GameObjectDefinition : public Object {
public:
    static std::shared_ptr<GameObjectDefinition> Read(const Xml& gameObject);  // Throws an XmlError.

    std::string Type;  // "animal", "building" …
    CellSet Occupation;
    CellSet PlacementExtraOccupation;  // That must be free too.
    CellSet Influence;                 // From which its staff looks for paths; empty: it has none.
    int SpotRange = 0;                 // How far, in cells.
    CellSet Highlighter;               // Without cells: definitions only place its corner.
    std::vector<GameObjectComponentRef> Components;
    std::optional<IncludePathDefinition> IncludePaths;

    Vector2 PinOffset;
    std::string PinIcon;
    Vector2 NewsOffset;  // Of its picture in previews.
    float NewsScale = 1;

    std::vector<ComponentDefinitionPointer> GetComponents() const;  // Throws std::out_of_range for an unknown one.
    ComponentDefinitionPointer GetComponent(std::string_view role) const;  // An empty one when there is none.
    const GameObjectComponentRef* FindFloor() const;  // Its skin is a texture for the ground; null: it has none.
    Color GetColorForCardImage() const;               // The first that is not white. Throws likewise.
};

}  // namespace Verantis::Pavilo
