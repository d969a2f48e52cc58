#pragma once

#include <string>
#include <vector>

#include "park/definitions/ComponentDefinitions.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// One picture of an entity: where it stands and what it shows.
struct VisualPiece {
    ComponentDefinitionPointer Component;
    const VisualElementDefinition* Element;  // Of the component, which keeps it.
    std::string SpriteName;
    Cell Offset;  // Of the piece as a whole, from the entity's first cell.
    bool Flipped = false;
    std::string ResourcePack = {};  // Where its sprite sheet comes from, if it has one.
    bool Moves = false;             // It plays the animation set of its name.
};

// What an entity consists of in its present state, as its definition says. An enclosure gets its fence here, piece by
// piece along its border.
std::vector<VisualPiece> PiecesOf(const GameEntity& entity, const GameComponentRepository& components);
// Of a component that belongs to no entity. An empty skin: its pictures are named after its visual objects.
std::vector<VisualPiece> PiecesOf(const ComponentDefinitionPointer& component, const std::string& skin, Cell offset,
                                  bool flipped = false);

// A lasting effect of an entity, by the name of its picture: steam over a kitchen.
struct ParticlePiece {
    std::string Effect;
    Vector3 Place;  // From the entity's first cell.
};
std::vector<ParticlePiece> ParticlesOf(const GameEntity& entity, const GameComponentRepository& components);

}  // namespace Verantis::Pavilo
