#include "park/view/animation/Stroll.h"

#include <algorithm>
#include <cmath>

#include "core/ServiceLocator.h"
#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "park/model/EntityMessages.h"
#include "park/model/IEntityManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/SpatialModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/placement/Outlook.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

namespace {

constexpr float CellsPerSecond = 1;  // As fast as their feet go.
constexpr float ShortestRest = 3;
constexpr float LongestRest = 20;
constexpr float LongestRestOfBabies = 8;  // The player wants to see them.

// Between two animals, as seen on the screen. Most are larger than a cell: they would look like a heap.
constexpr double Hidden = 0.1;
constexpr double JustBehind = 1;
constexpr double AlmostBehind = 1.1;
constexpr double Comfortable = 2.2;

}  // namespace

void Stroll::OnCreated() {
    picture = Host().Get<VisualElementComponent>();
    animator = Host().Get<SetAnimator>();
    Data().Walked = {};  // A new picture begins at home.
    Settle();
    Service<IMessageBus>()->Subscribe<GameEntityBuiltMessage>(this, [this](const GameEntityBuiltMessage& built) {
        if (rest <= 0 || !animal || animal->Disposed()) return;
        const auto* newcomer = built.Entity->GetModule<IEnclosureObjectModule>();
        if (newcomer && newcomer->EnclosureEntity() == Data().EnclosureEntity()) Settle();
    });
}

// Room is made for newcomers at once.
void Stroll::Settle() {
    isSettled = false;
    rest = 0.1F;
}

void Stroll::OnFrame(float gameSeconds) {
    if (rest > 0) {
        if (picture->Halo > 0) return;  // The player is busy with it.
        rest -= gameSeconds;
        if (rest <= 0) SetOff();
        return;
    }
    const Vector3 way = goal - place;
    const float step = CellsPerSecond * gameSeconds;
    place = way.Length() <= step ? goal : place + way.Normalized() * step;
    picture->SetShift(place);
    if (place == goal) Arrive();
}

void Stroll::SetOff() {
    isAside = false;
    if (!animal || animal->Disposed() || !Home()) return Rest();
    const std::vector<Cell> places = NextPlaces();
    const Cell here = Data().SeenAt();
    const bool hasJustCome = !std::exchange(isSettled, true);
    const bool isInFull = ViewOf(here) > Hidden;  // Else it stands where another one has come up.
    const Cell next = places.empty() || (hasJustCome && isInFull) ? here : GameRandom().Pick(places);
    isAside = ViewOf(next) < ViewOf(here);
    Data().Walked = next - animal->Spatial->Anchor();
    goal = Data().Walked.ToVector3() + RoomBeside(next);
    if (goal == place) return Rest();
    picture->SetFlipped(Dot(goal - place, VisualElementComponent::ToTheRight()) < 0);
    animator->Animation.LoopAnimation = true;
    animator->Animation.SetForceAnimation("walk");
}

// Side by side they look the same way: back to back, two sheep are one with two heads.
void Stroll::Arrive() {
    animator->Animation.SetForceAnimation("");
    picture->SetFlipped(animal && animal->Spatial->Flipped());
    Rest();
}

void Stroll::Rest() {
    const bool isBaby = animal && !animal->Disposed() && Data().IsBaby();
    const float longest = isAside ? ShortestRest : isBaby ? LongestRestOfBabies : LongestRest;
    rest = GameRandom().Between(isAside ? 1 : ShortestRest, longest);
}

AnimalDataProvider& Stroll::Data() const { return Need(animal->GetModule<AnimalDataProvider>()); }

const EnclosureContainerModule* Stroll::Home() const {
    return ModuleOf<EnclosureContainerModule>(Data().EnclosureEntity());
}

// Where it is seen best, beside its own place: the player looks for it there. Their pictures show them from the side,
// so they never walk straight up or down the screen. Babies whose own place is hidden go anywhere in their enclosure.
std::vector<Cell> Stroll::NextPlaces() const {
    std::vector<Cell> best;
    if (animal->CurrentState() == GameEntityState::Placing || !Home()) return best;
    const Cell own = animal->Spatial->Anchor();
    const bool isBaby = Data().IsBaby();
    const bool isLost = isBaby && ViewOf(own) <= JustBehind;
    const bool isSmall = isBaby || Data().Template().RequiredSpace <= 1;  // Whoever stands behind it is seen, too.
    double most = std::min(isSmall ? JustBehind : AlmostBehind, ViewOf(Data().SeenAt()));
    for (const Cell cell : FreeCells()) {
        const Cell way = cell - Data().SeenAt();
        const bool isBeside = std::max(std::abs(cell.X - own.X), std::abs(cell.Y - own.Y)) <= 1 && way.X != way.Y;
        const double view = isBeside || (isLost && way != Cell{}) ? ViewOf(cell) : 0;
        if (view <= 0 || view < most) continue;
        if (std::exchange(most, view) < view) best.clear();
        best.push_back(cell);
    }
    return best;
}

// Nobody lives right at the fence: where it is crowded they use that room, or else four sheep are one ball of wool.
Vector3 Stroll::RoomBeside(Cell cell) const {
    constexpr float Room = 0.6F;
    if (ViewOf(cell) >= Comfortable) return {};
    const CellSet inside = Home()->GetInnerCells();
    const auto leaves = [&](Cell way) { return inside.Contains(cell + way) ? 0 : 1; };
    return Cell{leaves({1, 0}) - leaves({-1, 0}), leaves({0, 1}) - leaves({0, -1})}.ToVector3() * Room;
}

// Inside the fence, and without things. Where other animals are is another question.
CellSet Stroll::FreeCells() const {
    CellSet free = Home()->GetInnerCells();
    for (const GameEntityPointer& thing : Home()->ContainedEntities()) {
        if (IsOfType(*thing, GameEntityType::Animals)) continue;
        for (const Cell cell : thing->Spatial->OccupiedCells()) free.Remove(cell);
    }
    return free;
}

// Both coordinates grow towards the player.
static bool IsBefore(Cell cell, Cell other, int farthest) {
    const Cell way = cell - other;
    return std::min(way.X, way.Y) >= 0 && std::abs(way.X - way.Y) <= 1 && std::max(way.X, way.Y) <= farthest;
}

// How far from others it would be. More than enough makes no difference. Babies are small: larger animals hide them,
// and trees even more so.
double Stroll::ViewOf(Cell cell) const {
    constexpr int ShadowOfAnimals = 2;
    const bool isBaby = Data().IsBaby();
    double view = isBaby && IsBehindTree(cell) ? JustBehind : Comfortable;
    for (const auto* other : Home()->GetContainedModules<AnimalDataProvider>()) {
        if (other == &Data()) continue;
        const Cell place = other->SeenAt();
        const bool hides =
            isBaby ? IsBefore(place, cell, ShadowOfAnimals) : other->IsBaby() && IsBefore(cell, place, ShadowOfAnimals);
        view = std::min({view, DistanceInView(cell, place), hides ? Hidden : Comfortable});
    }
    return view;
}

bool Stroll::IsBehindTree(Cell cell) const {
    constexpr int Shadow = 3;
    return std::ranges::any_of(CellSet(cell.X, cell.Y, Shadow + 1, Shadow + 1), [&](Cell before) {
        if (!IsBefore(before, cell, Shadow)) return false;
        const auto entities = animal->EntityManager().GetNonGroundEntitiesAt(before, true);
        return std::ranges::any_of(entities, [](const auto& entity) { return IsTall(*entity); });
    });
}

}  // namespace Verantis::Pavilo
