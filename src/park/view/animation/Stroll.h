#pragma once

#include <vector>

#include "engine/scene/Component.h"
#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;
class EnclosureContainerModule;
class SetAnimator;
class VisualElementComponent;

// Lets the picture of an animal walk about in its enclosure, to free places beside its own. For the game the animal
// stays where it is.
class Stroll : public Component {
public:
    explicit Stroll(GameEntity& animal) : animal(&animal) {}
    void OnCreated() override;
    void OnFrame(float gameSeconds) override;

private:
    void Settle();
    void SetOff();
    void Arrive();
    void Rest();
    AnimalDataProvider& Data() const;
    const EnclosureContainerModule* Home() const;
    std::vector<Cell> NextPlaces() const;
    CellSet FreeCells() const;
    Vector3 RoomBeside(Cell cell) const;
    double ViewOf(Cell cell) const;
    bool IsBehindTree(Cell cell) const;

    Ref<GameEntity> animal;
    Ref<VisualElementComponent> picture;
    Ref<SetAnimator> animator;
    Vector3 place;  // Seen from home.
    Vector3 goal;
    bool isSettled = false;  // Among those who are there.
    bool isAside = true;     // Where it is seen less well than before: it won't stay long.
    float rest = 0;          // Seconds until it sets off.
};

}  // namespace Verantis::Pavilo
