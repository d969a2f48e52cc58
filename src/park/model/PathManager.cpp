/*
 * Keeps the grid of path ids of a park and builds the ground from it: path and grass tiles, the
 * street and the forest around. The grid, pathIds, is what everything else reads, so it is written
 * first and the ground entities are made from it afterwards. Loading fills it from the back end's
 * paths, a preview changes it at once, and a commit sends to the back end what it then holds. The
 * grid counts in cells, while the back end counts paths in tiles of two by two cells.
 */
#include "park/model/PathManager.h"

#include <array>
#include <map>

#include "core/EnumerableExtensions.h"
#include "core/Logger.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/life/PathNetwork.h"
#include "park/model/ExecutionBatchManager.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

namespace {

constexpr int TileSize = 2;
constexpr int BorderSize = 20;       // Of the forest around the park.
// Has to be a multiple of TileSize, or the next strip would begin in the middle of a tile.
constexpr int ColumnsPerFrame = 20;  // Of tiles, while a park is loaded.
constexpr int StreetOverhang = 80;   // On both sides of the park.
constexpr int StreetHeight = 4;
constexpr int LargestPark = 1024;
constexpr int NoPathOnTheWire = 7;  // The back end's own "path" that takes one away.
constexpr const char* Grass = "grounds.base";

bool Within(int coordinate) { return coordinate >= -LargestPark && coordinate <= LargestPark; }

// Tiles lie on even places from the park's corner on, also left of zero.
bool StartsTile(Cell cell, const Rectangle2D& park) {
    // Contains comes first, so the differences are never negative. In a park that begins at -4,
    // tiles start at -4, -2, 0 and so on.
    return park.Contains(cell) && (cell.X - park.X) % TileSize == 0 && (cell.Y - park.Y) % TileSize == 0;
}

}  // namespace

bool PathManager::CanHold(Rectangle2D park) {
    const bool sized = park.Width >= 1 && park.Height >= 1 && park.Width <= LargestPark && park.Height <= LargestPark;
    return sized && Within(park.X) && Within(park.Y);
}

void PathManager::SetTemplates(const RecordList<VOAttachmentTemplate>& newTemplates) {
    UpdateOrExtendTemplates(templates, newTemplates);
}

void PathManager::Forget() {
    templates.clear();
    // Lets go of the entities without taking them out of the entity manager, so a later
    // CreateForest no longer removes them.
    forest.clear();
    pathIds = {};
}

// --- Questions

const VOAttachmentTemplate* PathManager::TemplateAt(Cell cell) const {
    // 0 stands for a cell without a path.
    const int id = pathIds.Get(cell);
    return id > 0 ? FindById(templates, id).get() : nullptr;
}

int PathManager::GetPathCardId(Cell cell) const {
    const VOAttachmentTemplate* path = TemplateAt(cell);
    return path ? path->CardId : 0;
}

std::vector<int> PathManager::GetCardIds() const {
    std::vector<int> cards;
    // Asks only the first cell of each tile, as a tile fills four cells with the same id. A card
    // is listed once for every tile that it paved, so the list holds duplicates.
    for (const Cell cell : CellSet(pathIds.Area())) {
        const int card = StartsTile(cell, pathIds.Area()) ? GetPathCardId(cell) : 0;
        if (card > 0) cards.push_back(card);
    }
    return cards;
}

bool PathManager::IsBlocked(Cell cell) const {
    // Cells outside of the park count as free here, even in the rows of the street.
    return pathIds.Area().Contains(cell) && (TemplateAt(cell) || cell.Y >= FirstStreetRow);
}

// --- The ground

Task PathManager::HandleCompletePark(const VOSortedPaths& paths, Rectangle2D park) {
    // The paths are read to the end before the first wait; after it only the park rectangle is
    // used, which the coroutine holds as its own copy.
    pathIds = Array2D<int>(park);
    for (const auto& [x, column] : paths.Park) {
        for (const auto& [y, path] : column) {
            // The range is checked before the multiplication, so that a wild coordinate can't
            // overflow. A bad path is skipped and the rest of the park still loads.
            if (!Within(x) || !Within(y) || !park.Contains(Cell{x * TileSize, y * TileSize})) {
                Logger::Log("[Park]A path lies outside of the park", LogLevel::Warning);
                continue;
            }
            // The path at tile (3, -2) covers the cells 6 and 7 across and -4 and -3 down.
            for (const Cell cell : CellSet(x * TileSize, y * TileSize, TileSize, TileSize)) {
                pathIds.Set(cell, path.PrototypeId);
            }
        }
    }
    CreateStreet();
    co_await NextFrame();
    for (int x = park.X; x < park.X2(); x += ColumnsPerFrame) {
        RecreateGround({x, park.Y, std::min(ColumnsPerFrame, park.X2() - x), park.Height});
        co_await NextFrame();
    }
    CreateForest(park);
    co_await NextFrame();
}

void PathManager::ResizePark(Rectangle2D park) {
    Logger::Log("Resize");
    // Has to be read before the grid is replaced: the strips to fill are the difference between
    // both areas.
    const Rectangle2D old = pathIds.Area();
    pathIds = pathIds.Clipped(park);
    // Left, right and above; nothing is added below, where the street runs. A park that grows from
    // 0..40 to -4..44 gets strips at -4 and at 40, each 4 wide. A side that didn't grow gives a
    // width or height of 0, and its loop does nothing. The upper corners lie in two strips, where
    // the second pass replaces the tiles of the first.
    for (const Rectangle2D& added : {Rectangle2D{park.X, park.Y, old.X - park.X, park.Height},
                                     Rectangle2D{old.X2(), park.Y, park.X2() - old.X2(), park.Height},
                                     Rectangle2D{park.X, park.Y, park.Width, old.Y - park.Y}}) {
        RecreateGround(added);
    }
    CreateForest(park);
    CreateStreet();
}

void PathManager::RecreateGround(Rectangle2D area, bool createPathModules) {
    IEntityManager::Entities oldTiles;
    IEntityManager::Entities newTiles;
    for (int x = area.X; x < area.X2(); x += TileSize) {
        // Ends above the row of grass that CreateStreet lays along the street. The area must begin
        // where a tile begins; one of a single cell gives exactly one tile.
        for (int y = area.Y; y < std::min(area.Y2(), FirstStreetRow - 1); y += TileSize) {
            if (const auto old = entityManager.GetGroundEntity({x, y})) oldTiles.push_back(old);
            newTiles.push_back(CreateGroundTile({x, y}, createPathModules));
        }
    }
    entityManager.RemoveEntities(oldTiles);
    entityManager.AddEntities(newTiles);
}

GameEntityPointer PathManager::CreateGroundTile(Cell cell, bool createPathModules) const {
    const VOAttachmentTemplate* path = TemplateAt(cell);
    const Rectangle2D area{cell.X, cell.Y, TileSize, TileSize};
    if (!path) return CreateGround(Grass, area);
    GameEntityPointer tile = CreateGround("grounds." + path->GroundType, area);
    if (createPathModules) tile->AddModule<PathModule>();
    return tile;
}

std::string PathManager::BorderOf(const std::string& material) {
    static const std::map<std::string, std::string> kerbs{
        {"grounds.ground_path_sand", "transitions.transition_kerb2"},
        {"grounds.ground_path_brick", "transitions.transition_kerb1"},
        {"grounds.ground_path_paving1", "transitions.transition_kerb1"},
        {"grounds.ground_path_asphalt", "transitions.transition_kerb3"},
        {"grounds.ground_path_mosaic1", "transitions.transition_kerb4"},
        {"grounds.ground_path_mosaic2", "transitions.transition_kerb5"},
        {"grounds.ground_path_paving2", "transitions.transition_kerb5"}};
    const auto kerb = kerbs.find(material);
    // Grass, forest and street aren't in the table and get the plain transition.
    return kerb == kerbs.end() ? "transitions.transition1" : kerb->second;
}

// Only makes the entity; the caller has to add it to the entity manager. The layer matters beyond
// drawing, since CreateStreet finds old ground by it.
GameEntityPointer PathManager::CreateGround(const std::string& material, Rectangle2D area) const {
    GameEntityPointer entity = factory->CreateEntity(material);
    auto& ground = entity->AddModule<GroundModule>();
    ground.MaterialName = material;
    ground.TransitionMaterialName = BorderOf(material);
    entity->Renderer->Layer = RenderLayer::Ground;
    entity->Spatial->Init(static_cast<float>(area.X), static_cast<float>(area.Y),
                          CellSet(0, 0, area.Width, area.Height));
    return entity;
}

// Left, right and above, each with its corner, and below the street.
void PathManager::CreateForest(Rectangle2D park) {
    entityManager.RemoveEntities(std::exchange(forest, {}));
    // Makes the side strips end where the street's row of grass begins, however far the park
    // reaches down. If the street began at row 39, a park from 0 to 40 would give 40 + 20 - (40 -
    // 38) = 58, which is -20 to 38.
    const int height = park.Height + BorderSize - (park.Y2() - (FirstStreetRow - 1));
    const std::array strips{Rectangle2D{park.X - BorderSize, park.Y - BorderSize, BorderSize, height},
                            Rectangle2D{park.X2(), park.Y - BorderSize, BorderSize, height},
                            Rectangle2D{park.X, park.Y - BorderSize, park.Width, BorderSize},
                            Rectangle2D{park.X - BorderSize, FirstStreetRow + StreetHeight, park.Width + 2 * BorderSize,
                                        BorderSize + StreetHeight}};
    for (const Rectangle2D& strip : strips) forest.push_back(CreateGround("enc_ground_forest", strip));
    entityManager.AddEntities(forest);
}

void PathManager::CreateStreet() {
    IEntityManager::Entities old;
    for (const GameEntityPointer& entity : entityManager.GetEntitiesOfRendererLayer(RenderLayer::Ground)) {
        const int row = entity->Spatial->Anchor().Y;
        // The old street is known by its rows alone. The lower forest begins in the row right
        // after them and so stays.
        if (row >= FirstStreetRow - 1 && row < FirstStreetRow + StreetHeight) old.push_back(entity);
    }
    entityManager.RemoveEntities(old);
    const int left = pathIds.Area().X - StreetOverhang;
    const int width = pathIds.Area().Width + 2 * StreetOverhang;
    entityManager.AddEntities({CreateGround("grounds.ground_path_street", {left, FirstStreetRow, width, StreetHeight}),
                               CreateGround(Grass, {left, FirstStreetRow - 1, width, 1})});
}

// --- Changes by the player

void PathManager::SetPathPreview(const std::vector<Cell>& cells, int cardId, bool createPathModules) {
    const auto path = std::ranges::find_if(templates, [cardId](const auto& entry) { return entry->CardId == cardId; });
    // Card 0, an unknown card and a ground type ending in "none" all take the path away.
    const bool none = cardId == 0 || path == templates.end() || (*path)->GroundType.ends_with("none");
    for (const Cell cell : cells) pathIds.Set(cell, none ? 0 : (*path)->Id);
    for (const Cell cell : cells) {
        // Other cells change only the grid, so a tile is redrawn only if its first cell is among
        // those given.
        if (StartsTile(cell, pathIds.Area())) RecreateGround({cell.X, cell.Y, 1, 1}, createPathModules);
    }
}

void PathManager::CommitPathNetworkChanges(const std::vector<Cell>& cells, IPlacementInputMode* placement) {
    for (const Cell cell : cells) {
        if (!StartsTile(cell, pathIds.Area())) continue;
        const int id = pathIds.Get(cell);
        // Undoes the multiplication by TileSize from loading. Rounding down keeps cells left of
        // zero in their tile: -3 gives -2, where an integer division would give -1.
        const auto half = [](int coordinate) { return static_cast<int>(std::floor(coordinate / 2.0)); };
        // Sends what the grid holds now, so the preview must have been written before.
        batches->ImmediateBatch.Add(nullptr, {.Name = "setPath",
                                              .Data = {{"prototype_id", id == 0 ? NoPathOnTheWire : id},
                                                       {"cell_x", half(cell.X)},
                                                       {"cell_y", half(cell.Y)}},
                                              .Placement = placement});
        RecreateGround({cell.X, cell.Y, 1, 1});
    }
}

}  // namespace Verantis::Pavilo
