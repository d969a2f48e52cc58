#include "park/placement/Outlook.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "cards/Card.h"
#include "engine/base/Contains.h"
#include "park/definitions/CardType.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BuildingDataProvider.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/LandmarkDataProvider.h"
#include "park/objects/ParkScenery.h"

namespace Verantis::Pavilo {

namespace {

enum Flaw {
    BeyondTheWall,
    AwayFromPaths,
    TurnedAway,
    CutOff,
    MissingPath,
    NotBehindAPath,
    Hidden,
    HiddenWidely,
    BeforeSights,
    BeforePaths,
    BehindAnimals,
    FarFromAnimals,
    Crowded,
    LeavesAGap,
    BesideHomes,
    HemmedIn,
    WhereHomesGrow,
    WherePathsGoOn,
    AllFlaws
};

enum Kind { Home, House, Stall, Bin, Tree, Sight, Bench, Ornament, AllKinds };

// The whole judgement: how many cells farther away something may come up to avoid a flaw. Squares, which bring their
// own paths, count as bins; sights are what people come for, from a fountain to a big wheel; benches and lamps are for
// those who walk; ornaments are all else.
struct {
    Flaw What;
    std::array<float, AllKinds> Weights;
} constexpr Judgement[]{
    // clang-format off
    //               Home House Stall  Bin Tree Sight Bench Ornament
    {BeyondTheWall,  {400, 400, 400, 400, 400, 400, 400, 400}},  // On the street, or as if it were.
    {AwayFromPaths,  {  0, 200, 200, 250,   0,  30, 120,   0}},  // No path touches it,
    {TurnedAway,     {  0,  90,  60,   0,   0,  60,  30,  15}},  // or not its front.
    {CutOff,         { 50,  30,  30,  30,   0,   0,   0,   0}},  // No visitor gets there from the gate,
    {MissingPath,    { 12,  12,  12,   5,   0,   8,   0,   0}},  // until so many pieces of path are laid.
    {NotBehindAPath, {  0,   0,   0,   0,  20,   0,   0,   0}},  // Trees are the background of a walk.
    {Hidden,         { 25,  60,  60,  60,  18,  70,  30,  18}},  // By something tall in front of it,
    {HiddenWidely,   { 15,  30,  30,   0,   0,  10,   0,   0}},  // and each quarter of it makes that worse.
    {BeforeSights,   {  0, 120, 120,   0,  50,  50,   0,   0}},  // Something tall hides buildings or, worse, animals,
    {BeforePaths,    {  0,  10,   0,   0,  20,   5,   0,   0}},  // or visitors and, worse, other trees.
    {BehindAnimals,  { 33,  12,  12,   6,   6,   6,   6,   6}},  // In the player's hand it is drawn over them.
    {FarFromAnimals, {  0,   0,   6,   0,   0,   0,   0,   0}},  // Who looks at them gets hungry.
    {Crowded,        {  4,   4,   4,   4,   8,   4,   4,   4}},  // For each cell missing to the next thing.
    {LeavesAGap,     {  4,   4,   4,   4,   0,   0,   4,   0}},  // To the next path, which keeps to its grid.
    {BesideHomes,    {  6,   0,   0,   0,   0,   0,   0,   0}},  // No path fits between them.
    {HemmedIn,       { 12,   0,   0,   0,   0,   0,   0,   0}},  // The less room it has to grow, the worse.
    {WhereHomesGrow, {  7,   7,   7,   7,   7,   7,   7,   7}},  // And far more where one has little room left.
    {WherePathsGoOn, { 12,  30,  30,  30,  30,  30,  30,  30}},  // At the end of one, or where one is missing.
    // clang-format on
};

constexpr int Air = 2;  // Cells around a house or a tree.

CardPointer CardOf(const GameEntity& entity) {
    const auto* provider = entity.GetModule<ParkObjectDataProvider>();
    return provider ? provider->Card() : nullptr;
}

// The cells before these (1) or behind them (-1), as far as something tall hides what is there. Both coordinates grow
// towards the player.
std::vector<Cell> ShadowOf(const CellSet& cells, int direction, int length = 4) {
    std::vector<Cell> shadow;
    for (const Cell cell : cells) {
        for (int step = 1; step <= length; ++step) {
            const int far = step * direction;
            const int near = (step - 1) * direction;
            for (const Cell away : {Cell{far, far}, Cell{near, far}, Cell{far, near}}) shadow.push_back(cell + away);
        }
    }
    return shadow;
}

bool IsAlike(const GameEntity& one, const GameEntity& other) {
    const auto* first = one.GetModule<BuildingDataProvider>();
    const auto* second = other.GetModule<BuildingDataProvider>();
    return first && second ? first->Type() == second->Type() : CardOf(one) == CardOf(other);
}

// Nobody pays much for lamps and benches.
bool IsSight(const GameEntity& entity) {
    const CardPointer card = CardOf(entity);
    const bool isPrecious = card && card->Rarity && *card->Rarity != CardRarity::Common;
    return entity.HasModule<LandmarkDataProvider>() ||
           (isPrecious && card->Type == CardType::Decoration && !IsTall(entity));
}

Kind KindOf(const GameEntity& entity) {
    if (entity.HasModule<EnclosureContainerModule>()) return Home;
    if (IsStall(entity)) return Stall;
    if (IsBin(entity) || BringsPaths(entity)) return Bin;
    if (IsSight(entity)) return Sight;
    if (NeedsPath(entity)) return House;
    return IsTall(entity) ? Tree : StandsAlone(entity) ? Bench : Ornament;
}

}  // namespace

bool IsStall(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && building->Earns();
}

bool IsBin(const GameEntity& entity) {
    const auto* building = entity.GetModule<BuildingDataProvider>();
    return building && building->Type() == BuildingType::Trash;
}

bool IsMovedEasily(const GameEntity& entity) { return IsOfType(entity, GameEntityType::Decorations) || IsBin(entity); }

bool BringsPaths(const GameEntity& entity) {
    const auto* definition = entity.GetModule<GameObjectDefinition>();
    return definition && definition->IncludePaths;
}

bool IsTall(const GameEntity& entity) {
    const CardPointer card = CardOf(entity);
    if (!card || IsBin(entity)) return false;
    constexpr CardType Houses = CardType::Building | CardType::EnclosureBuilding | CardType::Landmark;
    const bool isTreeInside = card->Type == CardType::EnclosureDecoration && card->Name.starts_with("tree");
    return Overlaps(card->Type, Houses) || isTreeInside ||
           (card->Type == CardType::Decoration && card->Category == DecorationsCategory::Trees);
}

std::vector<GameEntityPointer> ObjectsOn(const Instance& park, const std::vector<Cell>& cells) {
    std::vector<GameEntityPointer> objects;
    for (const Cell cell : cells) {
        for (const GameEntityPointer& entity : park.EntityManager->GetNonGroundEntitiesAt(cell, true)) {
            if (!Contains(objects, entity)) objects.push_back(entity);
        }
    }
    return objects;
}

std::vector<GameEntityPointer> WhatHides(const Instance& park, const CellSet& cells) {
    std::vector<GameEntityPointer> tall = ObjectsOn(park, CellSet(ShadowOf(cells, 1)).Cells());
    std::erase_if(tall, [](const GameEntityPointer& entity) { return !IsTall(*entity); });
    return tall;
}

bool IsHidden(const Instance& park, const CellSet& cells) { return !WhatHides(park, cells).empty(); }

bool HasFront(const GameEntity& entity) {
    return entity.Spatial->LocalCells().Count() > 1 && !BringsPaths(entity) &&
           !entity.HasModule<EnclosureContainerModule>();
}

bool StandsAlone(const GameEntity& entity) {
    using namespace DecorationsCategory;
    const CardPointer card = CardOf(entity);
    return card && card->Type == CardType::Decoration && (card->Category & (Bushes | Flowers | Boundaries)) == 0;
}

bool IsBoundary(const GameEntity& entity) {
    const CardPointer card = CardOf(entity);
    return card && card->Type == CardType::Decoration && (card->Category & DecorationsCategory::Boundaries) != 0;
}

double DistanceInView(Cell one, Cell other) {
    const Cell way = one - other;
    return std::hypot(way.X - way.Y, (way.X + way.Y) / 2.0);
}

bool NeedsPath(const GameEntity& entity) {
    return BringsPaths(entity) || entity.HasModule<EnclosureContainerModule>() ||
           entity.HasModule<EnclosureBuildingDataProvider>() || entity.HasModule<BuildingDataProvider>() ||
           entity.HasModule<LandmarkDataProvider>();
}

std::vector<Cell> PlacesForPiece(const CellSet& enclosure) {
    std::vector<Cell> places;
    for (const Cell cell : enclosure) {
        const Cell fromCorner = cell - *enclosure.begin();
        if (fromCorner.X % PieceSize != 0 || fromCorner.Y % PieceSize != 0) continue;
        for (const Cell way : Directions) {
            const Cell beside = cell + way * PieceSize;
            if (!enclosure.Contains(beside)) places.push_back(beside);
        }
    }
    return places;
}

bool HoldsOnlyPlants(const Instance& park, const CellSet& cells) {
    const auto isLand = [&park](Cell cell) {
        return park.Park->ParkData().Area().Contains(cell) && !park.Paths->IsBlocked(cell);
    };
    return std::ranges::all_of(cells, isLand) &&
           std::ranges::all_of(ObjectsOn(park, cells.Cells()), [](const GameEntityPointer& entity) {
               return IsOfType(*entity, GameEntityType::Decorations);
           });
}

std::vector<Cell> RoomToGrow(const Instance& park, const CellSet& enclosure, const GameEntity* held) {
    const Rectangle2D area = park.Park->ParkData().Area();
    const auto isFree = [&](Cell cell) {
        return area.Contains(cell) && !park.Paths->IsBlocked(cell) &&
               std::ranges::all_of(park.EntityManager->GetNonGroundEntitiesAt(cell, true),
                                   [held](const GameEntityPointer& entity) { return entity.get() == held; });
    };
    std::vector<Cell> places = PlacesForPiece(enclosure);
    std::erase_if(places, [&](Cell place) { return !std::ranges::all_of(PieceOfEnclosure(place), isFree); });
    return places;
}

// --- What is there already

Outlook::Outlook(const Instance& park, const GameEntity& subject)
    : park(park),
      subject(subject),
      kind(KindOf(subject)),
      paths(park, [&subject](const GameEntity& entity) { return &entity == &subject; }),
      amounts(AllFlaws, Array2D<int>(park.Park->ParkData().Area())) {
    for (const Flaw everywhere : {FarFromAnimals, NotBehindAPath}) amounts[everywhere].Fill(1);  // But for some cells.
    for (const GameEntityPointer& entity : park.EntityManager->GetEntitiesOfRendererLayer(RenderLayer::GameObject)) {
        if (entity.get() != &subject) Regard(*entity);
    }
    RegardPaths();
    const Rectangle2D area = park.Park->ParkData().Area();
    KeepAwayFrom({area.X, WallRow - 1, area.Width, 1}, Air);
}

void Outlook::Regard(const GameEntity& other) {
    const CellSet& cells = other.Spatial->OccupiedCells();
    KeepAwayFrom(cells.Bounds(), SpaceBeside(other));
    if (IsTall(other)) Mark(Hidden, ShadowOf(cells, -1));
    if (IsTall(subject) && (NeedsPath(other) || IsSight(other))) Mark(BeforeSights, ShadowOf(cells, 1));
    if (NeedsPath(other)) {
        KeepOpen(paths.WayTo(cells));
        if (paths.PiecesTo(cells) != 0) {  // The subject may be the first of many to make way.
            KeepOpen(ClearedPaths().WayTo(cells));
        }
    } else if (IsOfType(other, GameEntityType::Decorations)) {
        Mark(BeforePaths, ShadowOf(cells, 1), StandsAlone(other) ? 2 : 1);
    }
    if (other.HasModule<EnclosureContainerModule>()) RegardHome(cells);
}

const PathPlan& Outlook::ClearedPaths() const {
    const auto makesWay = [this](const GameEntity& entity) { return &entity == &subject || IsMovedEasily(entity); };
    if (!clearedPaths) clearedPaths.emplace(park, makesWay);
    return *clearedPaths;
}

void Outlook::KeepOpen(const std::vector<Cell>& way) {
    const int importance = way.size() == 1 ? 5 : 1;  // Visitors look across it.
    for (const Cell piece : way) Mark(WherePathsGoOn, PieceOfPath(piece).Cells(), importance);
}

void Outlook::RegardHome(const CellSet& home) {
    constexpr int AsTallAsGiraffes = 2;
    constexpr int InSight = 5;
    constexpr int WidthOfPath = 2;
    if (IsTall(subject)) Mark(BeforeSights, ShadowOf(home, 1, AsTallAsGiraffes), 2);
    Mark(BehindAnimals, ShadowOf(home, -1, AsTallAsGiraffes));
    Mark(FarFromAnimals, CellSet(home.Bounds().WidenedBy(InSight)).Cells(), 0);
    Mark(BesideHomes, CellSet(home.Bounds().WidenedBy(WidthOfPath)).Cells());
    const std::vector<Cell> places = RoomToGrow(park, home, &subject);
    const int scarcity = places.size() > 2 ? 1 : places.size() == 2 ? 3 : 15;
    for (const Cell place : places) Mark(WhereHomesGrow, PieceOfEnclosure(place).Cells(), scarcity);
}

void Outlook::RegardPaths() {
    constexpr int Run = 4;  // Cells that make a path in their direction, if what lies beside them is shorter.
    constexpr int Background = 3;
    const auto lengthTo = [this](Cell end, Cell way) {
        int length = 0;
        while (park.Paths->IsBlocked(end - way * length)) ++length;
        return length;
    };
    for (const Cell cell : CellSet(park.Park->ParkData().Area())) {
        if (!park.Paths->IsBlocked(cell)) continue;
        if (Contains({Tree, House, Sight}, kind)) {  // Nobody else needs to know, and it takes a while.
            const CellSet path(std::vector{cell});
            Mark(BeforePaths, ShadowOf(path, 1));
            Mark(NotBehindAPath, ShadowOf(path, -1, Background), 0);
        }
        for (const Cell way : Directions) {
            const Cell next = cell + way;
            if (park.Paths->IsBlocked(next)) continue;
            const Cell aside = Cell{way.Y, way.X} * PathSize;
            const int length = lengthTo(cell, way);
            const int lengthBeside = std::max(lengthTo(cell + aside, way), lengthTo(cell - aside, way));
            if (length >= Run && length > lengthBeside) Mark(WherePathsGoOn, {next, next + way});
        }
    }
}

// Houses and trees want some air, and what stands alone wants it from all that is there. Visitors everywhere want
// toilets, a stall, a lamp or a fountain: these keep far away from their like.
int Outlook::SpaceBeside(const GameEntity& other) const {
    const int fromItsLike = kind == House ? 12 : 7;  // The next toilets are for those who have far to the first.
    const bool standsAlone = StandsAlone(subject);
    const bool isSpread = Contains({House, Stall, Bin, Bench}, kind) || (kind == Sight && standsAlone);
    if (isSpread && IsAlike(other, subject)) return fromItsLike;
    return IsTall(other) || (standsAlone && IsOfType(other, GameEntityType::Decorations)) ? Air : 0;
}

// Side by side is far worse than half as far as it should be.
void Outlook::KeepAwayFrom(const Rectangle2D& thing, int distance) {
    for (int missing = 1; missing <= distance; ++missing) {
        const int amount = (missing * missing + distance - 1) / distance;
        Mark(Crowded, CellSet(thing.WidenedBy(distance + 1 - missing)).Cells(), amount);
    }
}

void Outlook::Mark(int flaw, const std::vector<Cell>& cells, int amount) {
    Array2D<int>& map = amounts[flaw];
    for (const Cell cell : cells) map.Set(cell, amount == 0 ? 0 : std::max(map.Get(cell), amount));
}

// --- What that means for a place

float Outlook::Detour(const CellSet& cells) const {
    float detour = 0;
    for (const auto& [flaw, weights] : Judgement) {
        const float weight = weights[kind];
        if (weight > 0) detour += weight * static_cast<float>(AmountOf(flaw, cells));
    }
    return detour;
}

float Outlook::DetourToKeepOpen(const CellSet& cells) const {
    constexpr int FarEnough = 50;
    return NeedsPath(subject) ? static_cast<float>(std::min(FarEnough, paths.PiecesBehind(cells))) : 0;
}

int Outlook::AmountOf(int flaw, const CellSet& cells) const {
    const Cell corner{cells.Bounds().X, cells.Bounds().Y};
    switch (flaw) {
        case BeyondTheWall:
            return cells.Bounds().Y2() >= WallRow;
        case AwayFromPaths:
            return !IsBesidePath(cells);
        case TurnedAway:
            return !FacesPath(cells);
        case CutOff:
            return paths.PiecesTo(cells) != 0;
        case MissingPath:
            return MissingPieces(cells);
        case LeavesAGap:
            return corner != OnPathGrid(corner);
        case HiddenWidely: {
            constexpr size_t Quarters = 4;
            const auto hidden =
                std::ranges::count_if(cells, [this](Cell cell) { return amounts[Hidden].Get(cell) > 0; });
            return static_cast<int>(static_cast<size_t>(hidden) * Quarters / cells.Count());
        }
        case HemmedIn: {
            const size_t places = RoomToGrow(park, cells, &subject).size();
            return places == 0 ? 25 : places == 1 ? 3 : places == 2 ? 1 : 0;
        }
        default:
            return Worst(flaw, cells);
    }
}

int Outlook::MissingPieces(const CellSet& cells) const {
    constexpr int Clearing = 4;       // Whoever clears the way could lay so many more.
    constexpr int BehindFlowers = 5;  // A fountain is seen there.
    if (const std::optional<int> pieces = paths.PiecesTo(cells)) return *pieces;
    if (!NeedsPath(subject)) return BehindFlowers;
    const std::optional<int> pieces = ClearedPaths().PiecesTo(cells);
    return pieces ? *pieces + Clearing : 100;
}

int Outlook::Worst(int flaw, const CellSet& cells) const {
    int worst = 0;
    for (const Cell cell : cells) worst = std::max(worst, amounts[flaw].Get(cell));
    return worst;
}

bool Outlook::IsBesidePath(const CellSet& cells) const {
    return std::ranges::any_of(cells.BorderingCells(), [this](Cell cell) { return park.Paths->IsBlocked(cell); });
}

// The front of what is mirrored is at the south-east.
bool Outlook::FacesPath(const CellSet& cells) const {
    if (!HasFront(subject)) return IsBesidePath(cells);
    const Cell front = subject.Spatial->Flipped() ? Cell{1, 0} : Cell{0, 1};
    return std::ranges::any_of(cells, [&](Cell cell) { return park.Paths->IsBlocked(cell + front); });
}

}  // namespace Verantis::Pavilo
