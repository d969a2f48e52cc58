#include "park/view/Stroll.h"

#include <algorithm>

#include "engine/data/Random.h"
#include "engine/scene/SceneObject.h"
#include "park/model/EntityManager.h"
#include "park/model/SpatialModule.h"
#include "park/view/SetAnimator.h"
#include "park/view/VisualElementComponent.h"

namespace Verantis::Pavilo {

namespace {

constexpr float CellsPerSecond = 0.6F;
constexpr float ShortestRest = 3;
constexpr float LongestRest = 20;

}  // namespace

void Stroll::OnCreated() {
    picture = Host().Get<VisualElementComponent>();
    animator = Host().Get<SetAnimator>();
    rest = GameRandom().Between(ShortestRest, LongestRest);
}

void Stroll::OnFrame(float gameSeconds) {
    if (rest > 0) {
        rest -= gameSeconds;
        if (rest <= 0) SetOff();
        return;
    }
    const Vector3 way = goal - place;
    const float step = CellsPerSecond * gameSeconds;
    place = way.Length() <= step ? goal : place + way.Normalized() * step;
    picture->SetStroll(place);
    if (place == goal) Arrive();
}

void Stroll::SetOff() {
    const std::vector<Cell> steps = FreeSteps();
    if (place != Vector3{}) {
        goal = {};
    } else if (!steps.empty()) {
        goal = GameRandom().Pick(steps).ToVector3();
    } else {
        return Arrive();
    }
    const Vector3 toTheRight = picture->Host().Rotation().Rotate({1, 0, 0});
    picture->SetFlipped(Dot(goal - place, toTheRight) < 0);
    animator->Animation.LoopAnimation = true;
    animator->Animation.SetForceAnimation("walk");
}

void Stroll::Arrive() {
    animator->Animation.SetForceAnimation("");
    rest = GameRandom().Between(ShortestRest, LongestRest);
}

std::vector<Cell> Stroll::FreeSteps() const {
    std::vector<Cell> steps;
    if (!animal || animal->Disposed() || animal->CurrentState() == GameEntityState::Placing) return steps;
    for (int x = -1; x <= 1; ++x) {
        for (int y = -1; y <= 1; ++y) {
            if (IsFree(animal->Spatial->Anchor() + Cell{x, y})) steps.push_back({x, y});
        }
    }
    return steps;
}

// Only the enclosure is there.
bool Stroll::IsFree(Cell cell) const {
    const auto entities = animal->EntityManager().GetNonGroundEntitiesAt(cell, true);
    return entities.size() == 1 && IsOfType(*entities.front(), GameEntityType::Enclosures) &&
           entities.front()->Spatial->Occupies(animal->Spatial->Anchor());
}

}  // namespace Verantis::Pavilo
