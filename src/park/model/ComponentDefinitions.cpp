/*
 * Turns the gamecomponent nodes of an XML section into component definitions, each with visual
 * objects made up of elements, and files them by id in the repository.
 */
#include "park/model/ComponentDefinitions.h"

#include "core/Logger.h"

namespace Verantis::Pavilo {

namespace {

VisualElementDefinition ReadElement(const Engine::Xml& node) {
    const std::vector<Engine::Xml> kinds = node.Children();
    if (kinds.empty()) node.Fail("an element needs a picture");
    // The first child is the picture, and its tag name becomes the type; the cell stands on the
    // element itself, the rest on the picture. The reference points into kinds, which must
    // therefore outlive it.
    const Engine::Xml& picture = kinds.front();
    // Scale and tint are factors, so they fall back to 1, which changes nothing.
    const auto share = [&picture](const char* name) { return static_cast<float>(picture.Number(name, 1)); };
    VisualElementDefinition element;
    element.Place = {node.Whole("cellX"), node.Whole("cellY")};
    element.Type = picture.Name();
    element.Suffix = picture.Attribute("suffix");
    element.OffsetX = picture.Whole("offsetX");
    element.OffsetY = picture.Whole("offsetY");
    element.Scale = share("scale");
    element.ZOffset = static_cast<float>(picture.Number("zOffset"));
    element.Tint = {share("colorR"), share("colorG"), share("colorB"), share("colorA")};
    element.SortingOrder = picture.Whole("sortingOrder");
    return element;
}

ComponentDefinitionPointer ReadComponent(const Engine::Xml& node) {
    auto component = std::make_shared<GameObjectComponentDefinition>();
    component->Id = node.Attribute("id");
    component->Type = node.Attribute("type");
    for (const Engine::Xml& object : node.Children("visualobject")) {
        VisualObjectDefinition& visual = component->VisualObjects.emplace_back();
        visual.Id = object.Attribute("id");
        for (const Engine::Xml& element : object.Children("element")) visual.Elements.push_back(ReadElement(element));
    }
    return component;
}

}  // namespace

void GameComponentRepository::Load(const Engine::Xml& section) {
    for (const Engine::Xml& node : section.Children("gamecomponent")) {
        // The catch sits inside the loop, so an XmlError costs only the component it occurs in.
        // ReadComponent finishes before AddDefinition is entered, so a component that fails while
        // being read is not added half made.
        try {
            AddDefinition(node.Attribute("id"), ReadComponent(node));
        } catch (const Engine::XmlError& error) {
            Core::Logger::Log(std::string("[Definitions]") + error.what(), Core::LogLevel::Error);
        }
    }
}

}  // namespace Verantis::Pavilo
