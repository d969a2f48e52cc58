#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <vector>

#include "core/Definitions.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/data/Xml.h"
#include "park/model/Cell.h"

// How the pictures of an object are put up: the manifest's "gamecomponents".
namespace Verantis::Pavilo {

// One picture. Offsets are pixels of the art, down and to the right; a negative depth brings it nearer to the viewer.
struct VisualElementDefinition {
    Cell Place;        // From the first cell of the object.
    std::string Type;  // "image", "movieclip" or "colored".
    std::string Suffix;
    int OffsetX = 0;
    int OffsetY = 0;
    float Scale = 1;
    float ZOffset = 0;
    Color Tint;
    int SortingOrder = 0;
};
struct VisualObjectDefinition {
    std::string Id;
    std::vector<VisualElementDefinition> Elements;
};

// The layers that the tank of a vivarium is drawn in.
struct LayerElementDefinition {
    std::string Name;
    int Depth = 0;
    int OffsetX = 0;
    int OffsetY = 0;
    std::string Type = "default";
};
struct LayerObjectDefinition {
    int MaxDepth = 0;
    std::string Type;
    std::vector<LayerElementDefinition> LayerElements;
    std::vector<LayerElementDefinition> InOrder() const;  // The first one of each depth, up to the greatest.
};

// A numbered place in a tank where something can stand.
struct PositionElementDefinition {
    std::string Identifier;
    int Suffix = 0;
    Vector2 Offset;
};

// How opaque a part of the component is.
struct AlphaElementDefinition {
    std::string Id;
    float Alpha = 1;
};

// What an animal in a tank does: one clip after the other, each chosen among those that may follow the last one.
struct AnimationClipTransitionProbability {
    std::string Id;  // Of the clip.
    float Probability = 0;
};
struct AnimationClipElement {
    std::string Id;
    std::string Clip;    // The name of the animation.
    int StartIndex = 0;  // The place in the tank at which it comes first.
    int Depth = 0;
    std::vector<AnimationClipTransitionProbability> Transitions;
};
struct AnimationClipDefinition {
    std::vector<AnimationClipElement> AnimationClips;
    Vector2 Offset;
    Vector2 Scale{1, 1};
};

struct GameObjectComponentDefinition {
    std::string Id;
    std::string Type;
    std::vector<VisualObjectDefinition> VisualObjects;
    std::vector<LayerObjectDefinition> Layers;
    std::vector<PositionElementDefinition> Positions;
    std::vector<AlphaElementDefinition> Alphas = {};
    AnimationClipDefinition AnimationClips = {};
    std::string EnclosureType = {};  // The habitat of what lives in tanks.
};
using ComponentDefinitionPointer = std::shared_ptr<const GameObjectComponentDefinition>;

class GameComponentRepository : public Object, public Definitions<std::string, ComponentDefinitionPointer> {
public:
    void Load(const Xml& section);  // A broken definition is logged, and the others are read.
};

// Throws an XmlError when one is missing.
void RequireAttributes(const Xml& node, std::initializer_list<const char*> names);

}  // namespace Verantis::Pavilo
