/*
 * Builds the entrance, the screen, the wall and the fence as entities and hands them over in one
 * list. CreateParkScenery passes a single SceneryBuilder through all steps; it collects the
 * entities and shares one definition among those with the same skin. The number of expansions
 * picks the gate and the wall's pattern, the park's area the length of wall and fence. Only the
 * player's own park gets pins and the modules that react to taps; elsewhere the same entities are
 * mere scenery.
 */
#include "park/objects/ParkScenery.h"

#include <algorithm>
#include <array>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/ServiceLocator.h"
#include "engine/data/Random.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/PinModule.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/ParkEntranceModule.h"

namespace Verantis::Pavilo {

namespace {

constexpr int FenceRow = 95;
constexpr int EntranceLeft = 71;  // The wall leaves these columns free.
// The first column of the wall on the right. Columns 71 to 78 stay free, the eight that the back
// of the entrance takes up, so these numbers must change together.
constexpr int EntranceRight = 79;
constexpr int FenceOverhang = 80;

using Pattern = std::vector<const char*>;
const Pattern& WallPattern(int expansions) {
    static const std::array<Pattern, 7> patterns{{
        {"wall02b", "wall01b"},
        {"wall01b", "wall02b", "wall02b", "wall01b"},
        {"wall03", "wall01a", "wall04", "wall01a"},
        {"wall01b", "wall04", "wall02b", "wall04", "wall01b", "wall02b"},
        {"wall01b", "wall04", "wall03", "wall01b", "wall03", "wall04"},
        {"wall01b", "wall02b", "wall04", "wall03", "wall04", "wall02b"},
        {"wall03", "wall04", "wall01a", "wall04", "wall03", "wall04"},
    }};
    // Nine expansions use the pattern of six. The table needs a row for each number up to
    // HighestEntrance, or at() throws for the highest.
    return patterns.at(static_cast<size_t>(std::clamp(expansions, 0, HighestEntrance)));
}

const char* FencePart() {
    // Drawn anew for each part, so the fence can differ from one build to the next, unlike the
    // wall. A chance of 0.45 gives the second picture.
    const double chance = GameRandom().Fraction();
    return chance < 0.3 ? "roadwall01a" : chance < 0.6 ? "roadwall01b" : "roadwall01c";
}

class SceneryBuilder {
public:
    explicit SceneryBuilder(IGameEntityFactory& factory) : factory(factory) {}

    GameEntity& Add(const std::string& id, const std::string& component, const std::string& skin, Cell cell,
                    const CellSet& cells) {
        GameEntityPointer entity = factory.CreateEntity(skin);
        entity->Renderer->Layer = RenderLayer::GameObject;
        // A reference into the map, so filling it below also stores it for the next part with this
        // skin. The first call for a skin sets the id and component for all later ones.
        std::shared_ptr<GameObjectDefinition>& definition = definitions[skin];
        if (!definition) {
            definition = std::make_shared<GameObjectDefinition>();
            definition->Components.push_back(
                {id, component, "object", skin, "verantis.resources.images.park.statics.entrance", ""});
        }
        entity->AddModule(definition);
        entity->Spatial->Init(static_cast<float>(cell.X), static_cast<float>(cell.Y), cells);
        built.push_back(entity);
        return *entity;
    }
    // Comes last, as it gives the list away. The references from Add outlive it: the list holds
    // shared pointers, and the entities themselves don't move.
    IEntityManager::Entities Take() { return std::move(built); }

private:
    IGameEntityFactory& factory;
    IEntityManager::Entities built;
    std::map<std::string, std::shared_ptr<GameObjectDefinition>> definitions;  // By skin: each is a part of one kind.
};

void AddWall(SceneryBuilder& scenery, const VOPark& park) {
    const Pattern& pattern = WallPattern(park.Expansions);
    const auto add = [&](int column, int number) {
        const char* part = pattern[static_cast<size_t>(number) % pattern.size()];
        scenery.Add("entrance_wall", "wall", part, {column, WallRow}, CellSet(0, 0, 1, 1));
    };
    // Both runs count outwards from the gate, so the pattern is mirrored around it. In a park
    // without expansions columns 70 and 79 get "wall02b", 69 and 80 "wall01b". Area().X2() is the
    // first column past the park.
    for (int column = EntranceLeft - 1; column >= park.CellX; --column) add(column, EntranceLeft - 1 - column);
    for (int column = EntranceRight; column < park.Area().X2(); ++column) add(column, column - EntranceRight);
}

void AddFence(SceneryBuilder& scenery, const VOPark& park) {
    const auto add = [&](int column) {
        scenery.Add("entrance_fence", "fence", FencePart(), {column, FenceRow}, CellSet(0, 0, 2, 1));
    };
    // Parts are two columns wide: the first on the left covers 69 and 70, the first on the right
    // 79 and 80, which keeps the gate free. The fence runs on past the park on both sides.
    for (int column = EntranceLeft - 2; column >= park.CellX - FenceOverhang; column -= 2) add(column);
    for (int column = EntranceRight; column < park.Area().X2() + FenceOverhang; column += 2) add(column);
}

}  // namespace

IEntityManager::Entities CreateParkScenery(IGameEntityFactory& factory, VOPark& park, bool isOwn) {
    SceneryBuilder scenery(factory);
    const std::string entrance = "entrance" + std::to_string(std::clamp(park.Expansions, 0, HighestEntrance));
    GameEntity& screen = scenery.Add("screen", "screen", "screen", {74, 99}, CellSet(0, 0, 1, 1));
    screen.Spatial->Scale = 0.6F;
    GameEntity& back =
        scenery.Add("entrance", "entrance_back", entrance + "_back", {EntranceLeft, 92}, CellSet(0, 0, 8, 4));
    GameEntity& arch = scenery.Add("entrance", "entrance_front", entrance + "_front", {75, 92}, CellSet(0, 0, 1, 1));
    if (isOwn) {
        const Service<IMessageBus> bus;
        constexpr Vector2 DownToItsArch{0, 20};
        // The pins go in before the modules that use them. ParkEntranceModule refreshes its pin as
        // soon as it has an owner, and without a PinModule that does nothing.
        screen.AddModule<PinModule>(bus, Vector2(), PinBase::Standard);
        back.AddModule<PinModule>(bus, DownToItsArch, PinBase::Standard);
        screen.AddModule<VideoAdScreenModule>();
        back.AddModule<ParkEntranceModule>(park);
        arch.AddModule<EntranceArchModule>(back.shared_from_this());
    }
    AddWall(scenery, park);
    AddFence(scenery, park);
    return scenery.Take();
}

}  // namespace Verantis::Pavilo
