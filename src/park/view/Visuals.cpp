#include "park/view/Visuals.h"

#include <algorithm>
#include <set>
#include <unordered_set>

#include "core/Logger.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/BorderModule.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

struct Builder {
    const ComponentDefinitionPointer& component;
    std::vector<VisualPiece>& pieces;
    const std::string resourcePack = {};
    const bool isCharacter = false;  // All parts of them move.

    void Add(const VisualObjectDefinition& visual, const std::string& name, Cell offset, bool flipped) const {
        for (const VisualElementDefinition& element : visual.Elements) {
            const std::string ending = element.Suffix.empty() ? "" : "_" + element.Suffix;
            const bool moves = isCharacter || element.Type == "movieclip";
            pieces.push_back({component, &element, name + ending, offset, flipped, resourcePack, moves});
        }
    }
};

// --- Fences

struct FenceSection {
    int TileType;
    const char* Name;
    Cell Offset;         // From the tile that asks for the section.
    Cell Previous = {};  // For edges: a run of them begins where this neighbour is free.
};
constexpr FenceSection Corners[] = {
    {Tile::CornerN, "outer_corner_n", {0, 1}}, {Tile::CornerE, "outer_corner_e", {-1, 0}},
    {Tile::CornerW, "outer_corner_w", {1, 0}}, {Tile::CornerS, "outer_corner_s", {0, -1}},
    {Tile::TipN, "inner_corner_s", {0, -2}},   {Tile::TipE, "inner_corner_w", {2, 0}},
    {Tile::TipS, "inner_corner_n", {0, 2}},    {Tile::TipW, "inner_corner_e", {-2, 0}},
};
constexpr FenceSection Edges[] = {
    {Tile::EdgeNw, "edge_nw", {}, {0, 1}},
    {Tile::EdgeNe, "edge_ne", {}, {-1, 0}},
    {Tile::EdgeSe, "edge_se", {}, {0, -1}},
    {Tile::EdgeSw, "edge_sw", {}, {1, 0}},
};

template <size_t Count>
const FenceSection* Find(const FenceSection (&sections)[Count], int tileType) {
    const auto* found = std::find_if(std::begin(sections), std::end(sections),
                                     [tileType](const FenceSection& section) { return section.TileType == tileType; });
    return found == std::end(sections) ? nullptr : found;
}

// Goes around the border: first the corners, then from each free end of an edge along it. A section may cover several
// tiles, which are then done.
class Fence {
public:
    Fence(const Builder& build, std::string skin, const std::vector<Tile>& border)
        : build(build), skin(std::move(skin)) {
        for (const Tile& tile : border) {
            if (tile.TileType == Tile::Central) continue;
            tiles.push_back(tile);
            open.insert(tile.Place);
        }
    }

    void Build() {
        while (BuildNext(Corners, [](const FenceSection&, const Tile&) { return true; })) {
        }
        while (BuildNext(Edges, [this](const FenceSection& section, const Tile& tile) {
            return !open.contains(tile.Place + section.Previous);
        })) {
        }
    }

private:
    template <size_t Count, class Condition>
    bool BuildNext(const FenceSection (&sections)[Count], Condition condition) {
        for (const Tile& tile : tiles) {
            const FenceSection* section = open.contains(tile.Place) ? Find(sections, tile.TileType) : nullptr;
            if (!section || !condition(*section, tile)) continue;
            Add(*section, tile.Place);
            return true;
        }
        return false;
    }

    void Add(const FenceSection& section, Cell tile) {
        const auto& visuals = build.component->VisualObjects;
        const auto visual = std::ranges::find_if(visuals, [&](const auto& item) { return item.Id == section.Name; });
        const Cell place = tile + section.Offset;
        if (visual != visuals.end()) {
            build.Add(*visual, skin + "_" + visual->Id, place, false);
            for (const VisualElementDefinition& element : visual->Elements) open.erase(place + element.Place);
        }
        // Whatever the definition says, a tile is done once: otherwise it would be asked for without end.
        if (open.erase(tile)) Report(section.Name);
    }
    void Report(const char* section) const {
        static std::set<std::string> reported;
        const std::string name = build.component->Id + "/" + section;
        if (!reported.insert(name).second) return;
        Logger::Log("[Definitions]" + name + " doesn't cover the cell that it is for", LogLevel::Warning);
    }

    const Builder& build;
    const std::string skin;
    std::vector<Tile> tiles;
    std::unordered_set<Cell> open;  // Without a piece of fence so far.
};

void AddObject(const Builder& build, const std::string& skin, Cell offset, bool flipped) {
    for (const VisualObjectDefinition& visual : build.component->VisualObjects) {
        build.Add(visual, skin.empty() ? visual.Id : skin, offset, flipped);
    }
}

bool IsSeen(const GameObjectComponentRef& reference, const SpriteRenderModule& renderer) {
    if (reference.State == renderer.State) return true;
    return reference.State == "neutral" && renderer.Layer != RenderLayer::Agent;
}

}  // namespace

std::vector<VisualPiece> PiecesOf(const GameEntity& entity, const GameComponentRepository& components) {
    std::vector<VisualPiece> pieces;
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    if (!definition) return pieces;
    for (const GameObjectComponentRef& reference : definition->Components) {
        if (!IsSeen(reference, *entity.Renderer) || !components.Contains(reference.CompRef)) continue;
        const ComponentDefinitionPointer& component = components.GetEntry(reference.CompRef);
        const Builder build{component, pieces, reference.ResourcePack, reference.Type == "agent"};
        if (reference.Type == "fence") {
            auto* border = entity.GetModule<BorderModule>();
            if (border) Fence(build, reference.Skin, border->GetChunk().Tiles).Build();
        } else if (reference.Type == "object" || reference.Type == "animatedobject" || reference.Type == "agent") {
            AddObject(build, reference.Skin, {}, entity.Spatial->Flipped());
        }
    }
    return pieces;
}

std::vector<ParticlePiece> ParticlesOf(const GameEntity& entity, const GameComponentRepository& components) {
    std::vector<ParticlePiece> pieces;
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    if (!definition) return pieces;
    for (const GameObjectComponentRef& reference : definition->Components) {
        if (reference.Type != "particle" || !IsSeen(reference, *entity.Renderer)) continue;
        if (!components.Contains(reference.CompRef)) continue;
        for (const VisualObjectDefinition& visual : components.GetEntry(reference.CompRef)->VisualObjects) {
            if (visual.Elements.empty()) continue;
            const VisualElementDefinition& first = visual.Elements.front();
            Vector3 offset{static_cast<float>(first.OffsetX), static_cast<float>(first.OffsetY), first.ZOffset};
            if (entity.Spatial->Flipped()) offset = {-offset.z, offset.y, -offset.x};
            pieces.push_back({reference.Skin, offset * 0.01F});
        }
    }
    return pieces;
}

std::vector<VisualPiece> PiecesOf(const ComponentDefinitionPointer& component, const std::string& skin, Cell offset,
                                  bool flipped) {
    std::vector<VisualPiece> pieces;
    AddObject({component, pieces}, skin, offset, flipped);
    return pieces;
}

}  // namespace Verantis::Pavilo
