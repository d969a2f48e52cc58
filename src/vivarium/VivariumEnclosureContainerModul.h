#pragma once

#include <vector>

#include "park/definitions/ObjectKinds.h"
#include "park/objects/EnclosureContainerModule.h"

namespace Verantis::Pavilo {

class VivariumAnimalDataProvider;

// Knows what lives and stands in a tank. Its animals have numbered places, from 1 to as many as live together: males
// the odd ones, females the even ones.
class VivariumEnclosureContainerModul : public EnclosureContainerModule {
public:
    std::vector<VivariumAnimalDataProvider*> Animals() const;
    VivariumAnimalDataProvider* GetAnimalPosition(int position) const;  // Who is there; null: nobody.
    // In ascending order. The animal says how many places an empty tank has.
    std::vector<int> GetFreeAnimalPlacementPositions(const VivariumAnimalDataProvider& animal) const;
    bool HasGender(AnimalGender gender) const;
    bool HasAdultGender(AnimalGender gender) const;

    const std::vector<const NotPlacableReason*>& Reasons() const { return reasons; }  // Of the last refusal of CanHost.
    bool CanHost(GameEntity& entity) override;
    bool HasActualSpaceFor(GameEntity& entity) override;

    // A new one. Without a position it gets any free one, where it may find a mate.
    void TakeIn(GameEntity& entity, int position = 0);
    void RegisterContainedEntity(GameEntity& entity) override;
    bool UnregisterContainedEntity(GameEntity& entity) override;
    void InitializeContainedEntities() override;  // By their records: in the park all tanks of a house are one place.
    bool IsClickableCell(Cell) const override { return false; }
    std::vector<Cell> GetClickableCells() const override { return {}; }
    void OnSpatialMoved(Cell from, Cell to, const CellSet& oldOccupiedCells) override;
    void OnSpatialFlipped(const CellSet&) override {}

private:
    std::vector<int> PlacesForPair(const VivariumAnimalDataProvider& animal) const;

    std::vector<const NotPlacableReason*> reasons;
};

}  // namespace Verantis::Pavilo
