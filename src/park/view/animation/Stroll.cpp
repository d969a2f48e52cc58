#include "park/view/animation/Stroll.h"

#include <algorithm>

#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "park/model/BorderModule.h"
#include "park/model/EntityManager.h"
#include "park/model/IEntityManager.h"
#include "park/model/SpatialModule.h"
#include "park/objects/BabyModule.h"
#include "park/placement/Outlook.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/animation/SetAnimator.h"

namespace Verantis::Pavilo {

namespace {

constexpr float CellsPerSecond = 1;  // As fast as their feet go.
constexpr float ShortestRest = 3;
constexpr float LongestRest = 20;
constexpr float LongestRestOfBabies = 8;  // The player wants to see them.

}  // namespace

void Stroll::OnCreated() {
    picture = Host().Get<VisualElementComponent>();
    animator = Host().Get<SetAnimator>();
    Rest();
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
    const std::vector<Cell> intoView = StepsIntoView();
    goal = {};
    if (place == goal || !intoView.empty()) {
        const std::vector<Cell> steps = intoView.empty() ? FreeSteps() : intoView;
        if (steps.empty()) return Arrive();
        Leave();
        const Cell step = GameRandom().Pick(steps);
        visited = animal->Spatial->Anchor() + step;
        Taken().insert(*visited);
        goal = step.ToVector3();
    }
    if (goal == place) return Arrive();
    picture->SetFlipped(Dot(goal - place, VisualElementComponent::ToTheRight()) < 0);
    animator->Animation.LoopAnimation = true;
    animator->Animation.SetForceAnimation("walk");
}

void Stroll::Arrive() {
    if (place == Vector3{}) Leave();
    animator->Animation.SetForceAnimation("");
    Rest();
}

void Stroll::Rest() {
    const bool isBaby = animal && animal->HasModule<BabyModule>();
    rest = GameRandom().Between(ShortestRest, isBaby ? LongestRestOfBabies : LongestRest);
}

void Stroll::Leave() {
    if (visited) Taken().erase(*visited);
    visited.reset();
}

std::unordered_set<Cell>& Stroll::Taken() {
    static std::unordered_set<Cell> taken;
    return taken;
}

bool Stroll::MayWalk() const {
    return animal && !animal->Disposed() && animal->CurrentState() != GameEntityState::Placing;
}

// Their pictures show them from the side, so they never walk straight up or down the screen, unless nobody sees them
// where they are.
std::vector<Cell> Stroll::FreeSteps() const {
    std::vector<Cell> steps;
    if (!MayWalk()) return steps;
    const bool isHidden = IsHidden(animal->Spatial->Anchor());
    for (int x = -1; x <= 1; ++x) {
        for (int y = -1; y <= 1; ++y) {
            const Cell cell = animal->Spatial->Anchor() + Cell{x, y};
            if (!IsFree(cell)) continue;
            if (isHidden ? !IsHidden(cell) : x != y && !IsCrowded(cell)) steps.push_back({x, y});
        }
    }
    return steps;
}

// Babies whose home is hidden go wherever in their enclosure they are seen, and stay there.
std::vector<Cell> Stroll::StepsIntoView() const {
    std::vector<Cell> steps;
    if (!MayWalk() || !animal->HasModule<BabyModule>() || !IsOvershadowed(animal->Spatial->Anchor())) return steps;
    const Cell home = animal->Spatial->Anchor();
    for (const GameEntityPointer& enclosure : animal->EntityManager().GetNonGroundEntitiesAt(home, true)) {
        if (!enclosure->HasModule<BorderModule>()) continue;
        for (const Cell cell : enclosure->Spatial->OccupiedCells()) {
            if ((cell == visited || IsFree(cell)) && !IsOvershadowed(cell)) steps.push_back(cell - home);
        }
    }
    return steps;
}

// They are small: larger animals hide them, also those on a visit, and trees even more so.
bool Stroll::IsOvershadowed(Cell cell) const {
    constexpr int Animal = 2, Tree = 3;  // Cells that their shadow is long.
    for (int step = 1; step <= Tree; ++step) {
        for (const Cell ahead : {Cell{step, step}, Cell{step - 1, step}, Cell{step, step - 1}}) {
            const Cell before = cell + ahead;
            const bool hasVisitor = Taken().contains(before) && before != visited;
            if (step <= Animal && (hasVisitor || HasAnimal(before))) return true;
            const auto entities = animal->EntityManager().GetNonGroundEntitiesAt(before, true);
            if (std::ranges::any_of(entities, [](const auto& entity) { return IsTall(*entity); })) return true;
        }
    }
    return false;
}

bool Stroll::HasAnimal(Cell cell) const {
    return std::ranges::any_of(animal->EntityManager().GetNonGroundEntitiesAt(cell, true), [this](const auto& entity) {
        return entity.get() != animal.Get() && IsOfType(*entity, GameEntityType::Animals);
    });
}

// By others who live in front of it.
bool Stroll::IsHidden(Cell cell) const {
    return HasAnimal(cell + Cell{1, 1}) || (HasAnimal(cell + Cell{1, 0}) && HasAnimal(cell + Cell{0, 1}));
}

// Most animals are larger than a cell: beside each other they would look like a heap.
bool Stroll::IsCrowded(Cell cell) const {
    for (int x = -1; x <= 1; ++x) {
        for (int y = -1; y <= 1; ++y) {
            const Cell beside = cell + Cell{x, y};
            if (Taken().contains(beside) || HasAnimal(beside)) return true;
        }
    }
    return false;
}

// Only the enclosure is there, and not its fence.
bool Stroll::IsFree(Cell cell) const {
    const auto entities = animal->EntityManager().GetNonGroundEntitiesAt(cell, true);
    if (entities.size() != 1 || Taken().contains(cell)) return false;
    auto* border = entities.front()->GetModule<BorderModule>();
    return border && border->InnerCells().Contains(entities.front()->Spatial->ToLocal(cell));
}

}  // namespace Verantis::Pavilo
