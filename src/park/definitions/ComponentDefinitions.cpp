/*
 * Turns the "gamecomponent" nodes of the manifest into definitions that say how an object is
 * drawn. Load walks the nodes, ReadDefinition builds one component, and a small reader handles
 * each kind of child. Readers report a missing attribute by throwing, which gives up the whole
 * component but not its neighbours. Only a component that was read to its end is added.
 */
#include "park/definitions/ComponentDefinitions.h"

#include <algorithm>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<GameComponentRepository> offerGameComponentRepository;

namespace {

VisualElementDefinition ReadElement(const Xml& node) {
    const std::vector<Xml> kinds = node.Children();
    // Fail has to throw here, because front() below needs at least one child.
    if (kinds.empty()) node.Fail("an element needs a picture");
    // Only the first child counts; its tag becomes the type of the picture, and further ones are
    // ignored.
    const Xml& picture = kinds.front();
    RequireAttributes(picture, {"offsetX", "offsetY"});
    // What is left out counts as 1: full size and, for a colour channel, no tint. A node with only
    // colorR="0.5" gets the tint 0.5, 1, 1, 1.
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

VisualObjectDefinition ReadVisualObject(const Xml& node) {
    VisualObjectDefinition visual{node.Attribute("id"), {}};
    for (const Xml& element : node.Children("element")) visual.Elements.push_back(ReadElement(element));
    return visual;
}

// The depths are not compared with max_depth here; InOrder leaves out what lies beyond it.
LayerObjectDefinition ReadLayers(const Xml& node) {
    RequireAttributes(node, {"max_depth"});
    LayerObjectDefinition layers{node.Whole("max_depth"), node.Attribute("type"), {}};
    for (const Xml& element : node.Children("element")) {
        RequireAttributes(element, {"depth"});
        layers.LayerElements.push_back({element.Attribute("name"), element.Whole("depth"), element.Whole("offsetX"),
                                        element.Whole("offsetY"), element.Attribute("type", "default")});
    }
    return layers;
}

std::vector<PositionElementDefinition> ReadPositions(const Xml& node) {
    std::vector<PositionElementDefinition> positions;
    for (const Xml& element : node.Children("element")) {
        RequireAttributes(element, {"offsetX", "offsetY"});
        const Vector2 offset{static_cast<float>(element.Number("offsetX")),
                             static_cast<float>(element.Number("offsetY"))};
        positions.push_back({element.Attribute("id"), element.Whole("suffix"), offset});
    }
    return positions;
}

std::vector<AlphaElementDefinition> ReadAlphas(const Xml& node) {
    std::vector<AlphaElementDefinition> alphas;
    for (const Xml& element : node.Children("element")) {
        RequireAttributes(element, {"alpha"});
        alphas.push_back({element.Attribute("id"), static_cast<float>(element.Number("alpha"))});
    }
    return alphas;
}

// Probabilities are taken as written: nobody checks here that they add up to 1 or that the named
// clips exist.
AnimationClipElement ReadClip(const Xml& node) {
    AnimationClipElement clip{
        node.Attribute("id"), node.Attribute("clip"), node.Whole("start"), node.Whole("depth"), {}};
    for (const Xml& next : node.Children("transition")) {
        RequireAttributes(next, {"probability"});
        clip.Transitions.push_back({next.Attribute("id"), static_cast<float>(next.Number("probability"))});
    }
    return clip;
}

AnimationClipDefinition ReadClips(const Xml& node) {
    const auto number = [&node](const char* name, double otherwise) {
        return static_cast<float>(node.Number(name, otherwise));
    };
    AnimationClipDefinition clips;
    // An offset defaults to 0 but a scale to 1, since a scale of 0 would make the clips vanish.
    clips.Offset = {number("offsetX", 0), number("offsetY", 0)};
    clips.Scale = {number("scaleX", 1), number("scaleY", 1)};
    for (const Xml& clip : node.Children("animationclip")) clips.AnimationClips.push_back(ReadClip(clip));
    return clips;
}

// Visual objects and layers add up over several nodes. Of several "positions" or
// "animationclipsdata" nodes the last one replaces the others, and of several "type" nodes the
// first one counts. The result is handed out as const, as many may share it.
ComponentDefinitionPointer ReadDefinition(const Xml& node) {
    auto component = std::make_shared<GameObjectComponentDefinition>();
    component->Id = node.Attribute("id");
    component->Type = node.Attribute("type");
    for (const Xml& visual : node.Children("visualobject")) {
        component->VisualObjects.push_back(ReadVisualObject(visual));
    }
    for (const Xml& layers : node.Children("layers")) component->Layers.push_back(ReadLayers(layers));
    for (const Xml& positions : node.Children("positions")) component->Positions = ReadPositions(positions);
    for (const Xml& clips : node.Children("animationclipsdata")) component->AnimationClips = ReadClips(clips);
    if (const Xml alphas = node.Child("alphas")) component->Alphas = ReadAlphas(alphas);
    const std::vector<Xml> types = node.Children("type");
    if (!types.empty()) component->EnclosureType = types.front().Attribute("id");
    return component;
}

}  // namespace

// Sorts by looking for each depth in turn. With MaxDepth 3 and layers at 2, 0, 2 and 5 it gives
// the one at 0 and the first one at 2: gaps are skipped, and doubles, negative depths and those
// above the greatest are left out.
std::vector<LayerElementDefinition> LayerObjectDefinition::InOrder() const {
    std::vector<LayerElementDefinition> layers;
    for (int depth = 0; depth <= MaxDepth; ++depth) {
        const auto layer = std::ranges::find(LayerElements, depth, &LayerElementDefinition::Depth);
        if (layer != LayerElements.end()) layers.push_back(*layer);
    }
    return layers;
}

void GameComponentRepository::Load(const Xml& section) {
    for (const Xml& node : section.Children("gamecomponent")) {
        // The try stands inside the loop, so a broken node costs only itself. Errors other than
        // XmlError end the loading.
        try {
            AddDefinition(node.Attribute("id"), ReadDefinition(node));
        } catch (const XmlError& error) {
            Logger::Log(std::string("[Definitions]") + error.what(), LogLevel::Warning);
        }
    }
}

// Stops at the first name that is missing, so the message names just that one.
void RequireAttributes(const Xml& node, std::initializer_list<const char*> names) {
    for (const char* name : names) {
        if (!node.Has(name)) node.Fail(std::string("needs the attribute ") + name);
    }
}

}  // namespace Verantis::Pavilo
