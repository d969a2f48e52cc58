#pragma once

#include <optional>
#include <unordered_set>
#include <vector>

#include "engine/scene/Component.h"
#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class SetAnimator;
class VisualElementComponent;

// Lets the picture of an animal walk about: to a free place of its enclosure beside its own, and home again. For the
// game the animal stays where it is.
class Stroll : public Component {
public:
    explicit Stroll(GameEntity& animal) : animal(&animal) {}
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;
    void OnDestroyed() override { Leave(); }

private:
    void SetOff();
    void Arrive();
    void Rest();
    void Leave();
    bool MayWalk() const;
    std::vector<Cell> FreeSteps() const;
    std::vector<Cell> StepsIntoView() const;
    bool IsOvershadowed(Cell cell) const;
    bool IsFree(Cell cell) const;
    bool IsCrowded(Cell cell) const;
    bool IsHidden(Cell cell) const;
    bool HasAnimal(Cell cell) const;
    static std::unordered_set<Cell>& Taken();  // Where animals are on their visit. No two go to the same place.

    Ref<GameEntity> animal;
    Ref<VisualElementComponent> picture;
    Ref<SetAnimator> animator;
    std::optional<Cell> visited;
    Vector3 place;  // Seen from home.
    Vector3 goal;
    float rest = 0;  // Seconds until it sets off.
};

}  // namespace Verantis::Pavilo
