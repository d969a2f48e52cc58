/*
 * Holds the ground as a map of chunks and turns the entities with a GroundModule into meshes, a
 * surface and a border per material. Entities that come, go or change, and textures that arrive,
 * mark the chunks they affect; OnLateFrame rebuilds the marked ones once no texture is still being
 * decoded. A rebuild asks MaterialAt for each cell and its neighbours, which reads a chunk's
 * materials only when they are first needed. Chunks and materials are passed on as plain pointers,
 * so each lives in a unique_ptr that stays put when its map grows.
 */
#include "park/view/ground/GroundRenderComponent.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceManager.h"
#include "engine/base/Contains.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/PathManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

// Borders lie between kinds of ground, not between two paths.
enum class GroundKind { Grass, Path, Land };
// Only the exact name "grounds.base" is grass; "grounds." anywhere in another name makes a path.
// "ground_treetops" lacks that dot and is land.
GroundKind KindOf(const std::string& texture) {
    if (texture == "grounds.base") return GroundKind::Grass;
    return texture.find("grounds.") != std::string::npos ? GroundKind::Path : GroundKind::Land;
}

// Writes into the module itself, so that MaterialOf finds the name in later reads. A name that is
// set already wins; an entity without a floor keeps its empty one and is passed over by
// EntityAdded.
void NameFloor(const GameEntity& entity, GroundModule& ground) {
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    const GameObjectComponentRef* floor = definition ? definition->FindFloor() : nullptr;
    if (!floor || !ground.MaterialName.empty()) return;
    ground.MaterialName = floor->Skin;
    ground.TransitionMaterialName = PathManager::BorderOf(floor->Skin);
}

Cell ChunkOrigin(Cell cell) {
    const auto origin = [](int value) {
        // The remainder in C++ takes the sign of the value, hence the second step: for -3 it is
        // -3, then 17, and the origin is -20, not 0. For 45 it is 5, and the origin 40.
        return value - ((value % GroundChunkSize) + GroundChunkSize) % GroundChunkSize;
    };
    return {origin(cell.X), origin(cell.Y)};
}

GroundModule Treetops() {
    GroundModule forest;
    forest.MaterialName = "ground_treetops";
    forest.TransitionMaterialName = "transitions.transition1";
    return forest;
}

void ShowMesh(SceneObject& object, const Material& material, const Mesh& mesh, int queue) {
    // A chunk can be built before its texture is there; Use marks it again when the texture comes.
    if (!material.MainTexture || mesh.Quads.empty()) return;
    auto& renderer = object.Add<MeshRenderer>();
    renderer.SetRenderQueue(queue);
    renderer.Show(mesh, material);
}

}  // namespace

struct GroundRenderComponent::GroundMaterial {
    GroundKind Kind;
    std::string Texture;
    std::string BorderTexture;
    Material Ground;
    Material Border;
};

struct GroundRenderComponent::Chunk {
    Cell Origin;
    std::vector<GameEntityPointer> Tiles;  // That cover some of its cells; a later one lies on top.
    // Row by row; null until ReadMaterials has run for the first time.
    std::vector<const GroundMaterial*> Materials =
        std::vector<const GroundMaterial*>(GroundChunkSize * GroundChunkSize);
    Ref<SceneObject> Shown;
    // Kept apart from Waiting: a neighbour that asks for its border can have this chunk read,
    // which ends Changed, long before the chunk itself is rebuilt.
    bool Changed = false;  // The materials have to be read again.
    bool Waiting = false;  // To be rebuilt.

    Rectangle2D Area() const { return {Origin.X, Origin.Y, GroundChunkSize, GroundChunkSize}; }
    bool Has(const GroundMaterial& material) const { return Contains(Materials, &material); }
    // The cell has to lie in Area(), as nothing checks it here. With the origin (20, -20), the
    // cell (23, -18) is at 2 * 20 + 3 = 43.
    const GroundMaterial*& At(Cell cell) {
        return Materials[static_cast<size_t>((cell.Y - Origin.Y) * GroundChunkSize + cell.X - Origin.X)];
    }
};

GroundRenderComponent::GroundRenderComponent() = default;
// Defined here, where GroundMaterial and Chunk are complete: the unique_ptrs in the maps need that
// to delete them.
GroundRenderComponent::~GroundRenderComponent() = default;

void GroundRenderComponent::OnCreated() {
    ParkFollower::OnCreated();
    auto& bus = *Service<IMessageBus>();
    // Only notes the name; the next late frame does the rest. Names that no material uses pass
    // through Use without effect.
    bus.Subscribe<ResourceMessage>(this, [this](const auto& message) { arriving.push_back(message.SpriteName); });
}

void GroundRenderComponent::Clear() {
    for (const auto& [origin, chunk] : chunks) {
        if (chunk->Shown) chunk->Shown->Destroy();
    }
    // lastAsked and toRebuild point into the chunks and have to go with them. The materials stay,
    // with their textures, for the next park.
    chunks.clear();
    lastAsked = nullptr;
    toRebuild.clear();
    floors.clear();
}

// --- Materials

const GroundRenderComponent::GroundMaterial& GroundRenderComponent::MaterialOf(const GroundModule& ground) {
    // The surface's name alone is the key, so the first module with that name also decides on the
    // border for all later ones.
    std::unique_ptr<GroundMaterial>& material = materials[ground.MaterialName];
    if (material) return *material;
    material = std::make_unique<GroundMaterial>(GroundMaterial{
        KindOf(ground.MaterialName), ground.MaterialName, ground.TransitionMaterialName, {.Repeat = true}, {}});
    for (const std::string& name : {ground.MaterialName, ground.TransitionMaterialName}) {
        // Noted even before loading: if the repository has the texture already, the next late
        // frame uses it without waiting for a message.
        arriving.push_back(name);
        Service<IResourceManager>()->LoadResource(name);
    }
    return *material;
}

// They are decoded in the background. True when none is under way.
bool GroundRenderComponent::UseDecodedTextures() {
    const auto& repository = *Service<TextureRepository>();
    // The names are removed while this runs, so nothing called from here may add to arriving, as
    // MaterialOf does. A texture still being decoded keeps its name in the list and holds up all
    // drawing; one that has not come does not.
    std::erase_if(arriving, [&](const std::string& name) {
        if (!repository.Contains(name)) return true;  // A message will tell when it comes.
        const TexturePointer texture = repository.GetEntry(name).Textures.front();
        const bool isDecoded = texture->Prepare();
        if (isDecoded) Use(name, texture);
        return isDecoded;
    });
    return arriving.empty();
}

void GroundRenderComponent::Use(const std::string& name, const TexturePointer& texture) {
    for (const auto& [key, material] : materials) {
        // Compared first, so that a repeated message for the same texture causes no rebuild. One
        // texture can serve several materials, as surface or as border.
        const bool changed = (material->Texture == name && material->Ground.MainTexture != texture) ||
                             (material->BorderTexture == name && material->Border.MainTexture != texture);
        if (!changed) continue;
        if (material->Texture == name) material->Ground.MainTexture = texture;
        if (material->BorderTexture == name) material->Border.MainTexture = texture;
        for (const auto& [origin, chunk] : chunks) {
            // The list may be out of date in a chunk that is marked already, but that one is
            // waiting for its rebuild anyway.
            if (chunk->Has(*material)) MarkChanged(*chunk);
        }
    }
}

// --- What the ground consists of

GroundRenderComponent::Chunk* GroundRenderComponent::Find(Cell cell) const {
    const auto found = chunks.find(ChunkOrigin(cell));
    return found == chunks.end() ? nullptr : found->second.get();
}

// The forest goes on as far as one can see from the park.
void GroundRenderComponent::AddChunksAround(Cell cell) {
    // In chunks to each side: 7 x 7 chunks, or 140 cells along a side, with that of the cell in
    // the middle.
    constexpr int Sight = 3;
    for (int x = -Sight; x <= Sight; ++x) {
        for (int y = -Sight; y <= Sight; ++y) {
            const Cell origin = ChunkOrigin(cell) + Cell{x * GroundChunkSize, y * GroundChunkSize};
            std::unique_ptr<Chunk>& chunk = chunks[origin];
            if (chunk) continue;
            chunk = std::make_unique<Chunk>(Chunk{.Origin = origin});
            MarkChanged(*chunk);
        }
    }
}

void GroundRenderComponent::EntityAdded(const GameEntityPointer& entity) {
    auto* ground = entity->GetModule<GroundModule>();
    if (!ground) return;
    NameFloor(*entity, *ground);
    if (ground->MaterialName.empty()) return;
    // Called for its side effect: it starts loading.
    MaterialOf(*ground);  // Its textures are there when the chunks are drawn.
    const CellSet& cells = entity->Spatial->OccupiedCells();
    if (entity->Renderer->Layer == RenderLayer::Ground) {
        for (const Cell cell : cells) {
            // A chunk without tiles may exist merely as surroundings of another and lie at the
            // rim, so the first tile in it has to extend the forest as well.
            if (!Find(cell) || Find(cell)->Tiles.empty()) AddChunksAround(cell);
            auto& tiles = Find(cell)->Tiles;
            // One entity's cells are handled in one go, so looking at the last entry is enough to
            // list it once per chunk.
            if (tiles.empty() || tiles.back() != entity) tiles.push_back(entity);
        }
    } else {
        // Kept in one list for all chunks, as floors can move or change their shape. They create
        // no chunks: cells outside the existing ones are not drawn.
        floors.push_back(entity);
    }
    MarkChanged(cells);
}

void GroundRenderComponent::EntityRemoved(const GameEntityPointer& entity) {
    if (!entity->HasModule<GroundModule>()) return;
    const CellSet& cells = entity->Spatial->OccupiedCells();
    for (const Cell cell : cells) {
        // The chunk stays even without tiles and shows the treetops again.
        if (Chunk* chunk = Find(cell)) std::erase(chunk->Tiles, entity);
    }
    std::erase(floors, entity);
    MarkChanged(cells);
}

template <class Message>
void GroundRenderComponent::FloorChanged(const Message& message) {
    if (!Contains(floors, message.Entity)) return;
    // The old cells too, since what lay beneath the floor has to reappear there. Ground tiles are
    // not in floors and end at the check above.
    MarkChanged(message.OldOccupiedCells);
    MarkChanged(message.Entity->Spatial->OccupiedCells());
}

// Borders depend on the neighbours, so chunks that only touch the cells change too.
void GroundRenderComponent::MarkChanged(const CellSet& cells) {
    for (const Cell cell : cells) {
        // The corners of the 3 x 3 cells around it suffice, because a chunk is wider than those.
        // For the cell (19, 5) they have x = 18 and x = 20, which finds the chunks at 0 and at 20.
        for (const Cell corner : {Cell{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}) {
            if (Chunk* chunk = Find(cell + corner)) MarkChanged(*chunk);
        }
    }
}

void GroundRenderComponent::MarkChanged(Chunk& chunk) {
    chunk.Changed = true;
    // However often it is marked, a chunk is listed once until Rebuild resets Waiting.
    if (!std::exchange(chunk.Waiting, true)) toRebuild.push_back(&chunk);
}

void GroundRenderComponent::ReadMaterials(Chunk& chunk) {
    // Later layers overwrite earlier ones: treetops everywhere, then tiles in the order they were
    // added, then floors. So no cell stays null.
    std::fill(chunk.Materials.begin(), chunk.Materials.end(), &MaterialOf(Treetops()));
    const Rectangle2D area = chunk.Area();
    const auto cover = [&](const GameEntity& entity) {
        const CellSet& cells = entity.Spatial->OccupiedCells();
        if (!area.Intersects(cells.Bounds())) return;
        const GroundMaterial& material = MaterialOf(*entity.GetModule<GroundModule>());
        for (const Cell cell : cells) {
            if (area.Contains(cell)) chunk.At(cell) = &material;
        }
    };
    for (const GameEntityPointer& tile : chunk.Tiles) cover(*tile);
    for (const GameEntityPointer& floor : floors) cover(*floor);
}

// A large park has hundreds of chunks: each is read when it is drawn, or a neighbour asks for its border.
const GroundRenderComponent::GroundMaterial* GroundRenderComponent::MaterialAt(Cell cell) {
    // Chunks go only in Clear, which resets this pointer, so it can be kept between calls.
    if (!lastAsked || !lastAsked->Area().Contains(cell)) lastAsked = Find(cell);  // Neighbours share it nearly always.
    if (!lastAsked) return nullptr;
    if (std::exchange(lastAsked->Changed, false)) ReadMaterials(*lastAsked);
    return lastAsked->At(cell);
}

// --- Drawing it

// All at once: that takes less time than a frame, and whoever visits a friend waits for it.
void GroundRenderComponent::OnLateFrame() {
    if (!UseDecodedTextures()) return;
    for (Chunk* chunk : std::exchange(toRebuild, {})) Rebuild(*chunk);
}

int GroundRenderComponent::DifferingNeighbours(Cell cell, const GroundMaterial& own) {
    // Where grass meets a path, the path's cell carries the border; otherwise it would be laid
    // from both sides.
    if (own.Kind == GroundKind::Grass) return 0;
    // In the order of the bits in GroundSide: index 0 is NW = 1, index 4 is N = 16. Reordering one
    // means reordering the other.
    constexpr std::array<Cell, 8> Neighbours{{{-1, 0}, {0, -1}, {1, 0}, {0, 1}, {-1, -1}, {1, -1}, {1, 1}, {-1, 1}}};
    int differing = 0;
    for (size_t index = 0; index < Neighbours.size(); ++index) {
        // The four sides are done. If the first two differ, the result is 1 + 2 = 3 and the
        // corners are left out; if only (1, 1) differs, it is 64.
        if (index == 4 && differing) break;
        const GroundMaterial* other = MaterialAt(cell + Neighbours[index]);
        // Outside all chunks there is no material, and no border towards it.
        if (other && other->Kind != own.Kind) differing |= 1 << index;
    }
    return differing;
}

GroundRenderComponent::CellsByMaterial GroundRenderComponent::Sort(Chunk& chunk) {
    CellsByMaterial sorted;
    for (int y = 0; y < GroundChunkSize; ++y) {
        for (int x = 0; x < GroundChunkSize; ++x) {
            const Cell cell = chunk.Origin + Cell{x, y};
            const GroundMaterial* material = MaterialAt(cell);
            // A chunk has few materials, so a search through the list will do. It is never null
            // here: the chunk is in the map, and ReadMaterials fills all its cells.
            auto entry = std::ranges::find_if(sorted, [=](const auto& item) { return item.first == material; });
            if (entry == sorted.end()) entry = sorted.insert(entry, {material, {}});
            entry->second.push_back({cell, DifferingNeighbours(cell, *material)});
        }
    }
    return sorted;
}

void GroundRenderComponent::Rebuild(Chunk& chunk) {
    // Reset before the work, so that a change from here on lists the chunk again.
    chunk.Waiting = false;
    ++rebuiltChunks;
    if (chunk.Shown) chunk.Shown->Destroy();
    SceneObject& object = Host().AddChild("ground " + chunk.Origin.ToString());
    object.SetLocalPosition(chunk.Origin.ToVector3());
    chunk.Shown = &object;
    for (const auto& [material, cells] : Sort(chunk)) {
        ShowMesh(object, material->Ground, CreateGroundMesh(chunk.Origin, cells), Drawable::Ground);
        ShowMesh(object, material->Border, CreateGroundBorderMesh(chunk.Origin, cells), Drawable::GroundBorder);
    }
}

}  // namespace Verantis::Pavilo
