#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "core/content/Resource.h"
#include "park/view/ParkFollower.h"
#include "park/view/ground/GroundMesh.h"

namespace Verantis::Pavilo {

class GroundModule;

// Draws what the park stands on: grass, paths and the floors of enclosures, which lie on top of the others. Where there
// is nothing else, one looks down on the treetops of a forest. A change redraws the chunks that it touches; a whole
// park comes chunk by chunk over several frames.
class GroundRenderComponent : public ParkFollower {
public:
    GroundRenderComponent();
    ~GroundRenderComponent() override;
    void OnCreated() override;
    void OnLateFrame() override;  // When everything of this frame has happened.

    bool Finished() const { return toRebuild.empty() && arriving.empty(); }  // Nothing waits to be drawn.
    int RebuiltChunks() const { return rebuiltChunks; }                      // So far: shows how much a change costs.

protected:
    void Clear() override;
    void EntityAdded(const GameEntityPointer& entity) override;
    void EntityRemoved(const GameEntityPointer& entity) override;
    void EntityMoved(const EntityMovedMessage& message) override { FloorChanged(message); }
    void EntityFlipped(const EntityFlippedMessage& message) override { FloorChanged(message); }
    void EntityDeformed(const EntityDeformedMessage& message) override { FloorChanged(message); }

private:
    struct GroundMaterial;
    struct Chunk;

    const GroundMaterial& MaterialOf(const GroundModule& ground);
    bool UseDecodedTextures();
    void Use(const std::string& name, const TexturePointer& texture);

    Chunk* Find(Cell cell) const;
    void AddChunksAround(Cell cell);
    void MarkChanged(const CellSet& cells);
    void MarkChanged(Chunk& chunk);
    template <class Message>
    void FloorChanged(const Message& message);

    void ReadMaterials(Chunk& chunk);
    const GroundMaterial* MaterialAt(Cell cell);
    int DifferingNeighbours(Cell cell, const GroundMaterial& own);
    using CellsByMaterial = std::vector<std::pair<const GroundMaterial*, std::vector<GroundCell>>>;
    CellsByMaterial Sort(Chunk& chunk);
    void Rebuild(Chunk& chunk);

    std::unordered_map<std::string, std::unique_ptr<GroundMaterial>> materials;  // By the name of their texture.
    std::unordered_map<Cell, std::unique_ptr<Chunk>> chunks;                     // By their first cell.
    std::vector<std::string> arriving;                                           // Names of textures.
    Chunk* lastAsked = nullptr;
    std::vector<Chunk*> toRebuild;
    std::vector<GameEntityPointer> floors;  // Entities with ground of their own: enclosures.
    int rebuiltChunks = 0;
};

}  // namespace Verantis::Pavilo
