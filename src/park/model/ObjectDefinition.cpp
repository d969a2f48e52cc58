/*
 * Turns the XML of a kind of object into the definition that its entities share: its type, the
 * cells it occupies and its components in document order.
 */
#include "park/model/ObjectDefinition.h"

namespace Verantis::Pavilo {

namespace {

CellSet ReadCells(const Engine::Xml& node) {
    CellSet cells;
    if (!node) return cells;
    // Rectangles and single cells add up: a rect of 2 by 3 and one cell outside it make seven
    // cells.
    for (const Engine::Xml& rect : node.Children("rect")) {
        cells.Add(rect.Whole("x"), rect.Whole("y"), rect.Whole("width"), rect.Whole("height"));
    }
    for (const Engine::Xml& cell : node.Children("cell")) cells.Add({cell.Whole("x"), cell.Whole("y")});
    return cells;
}

GameObjectComponentRef ReadComponent(const Engine::Xml& node) {
    const std::string id = node.Attribute("id");
    // The values fill the struct in the order of its fields. Only a construction site has a state
    // of its own to fall back on when the attribute is missing.
    return {id,
            node.Attribute("compref"),
            node.Attribute("type"),
            node.Attribute("skin"),
            node.Attribute("resourcepack"),
            node.Attribute("state", id == "constructionsite" ? "under_construction" : "")};
}

}  // namespace

std::shared_ptr<GameObjectDefinition> GameObjectDefinition::Read(const Engine::Xml& node) {
    auto definition = std::make_shared<GameObjectDefinition>();
    definition->Type = node.Attribute("type");
    definition->Occupation = ReadCells(node.Child("occupation"));
    for (const Engine::Xml& component : node.Children("component")) {
        definition->Components.push_back(ReadComponent(component));
    }
    return definition;
}

}  // namespace Verantis::Pavilo
