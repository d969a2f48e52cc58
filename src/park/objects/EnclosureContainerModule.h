#pragma once

#include <optional>
#include <string>
#include <vector>

#include "park/definitions/ObjectKinds.h"
#include "park/model/EntityModules.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Hosting.h"
#include "park/objects/Placable.h"

namespace Verantis::Pavilo {

class AnimalDataProvider;
class EnclosureDataProvider;
struct VOAnimalsTemplate;

// Knows what lives and stands in an enclosure, and decides what else may.
class EnclosureContainerModule : public Object,
                                 public IGameEntityModule,
                                 public ISpatialStateListener,
                                 public IContainsEntities,
                                 public IHostsEntities,
                                 public IConstrainedClickArea,
                                 public ICanCancelEntityRemoval {
public:
    EnclosureContainerModule();
    std::vector<GameEntityPointer> ContainedEntities() const override;
    virtual void RegisterContainedEntity(GameEntity& entity);
    virtual bool UnregisterContainedEntity(GameEntity& entity);  // False: it wasn't here.
    void InitializeContainedEntities() override;                 // Takes in all that stands on its cells.
    void OnOwnerDisposed() override;                             // Lets all go.

    // All modules of one kind of what is inside: GetContainedModules<AnimalDataProvider>().
    template <class T>
    std::vector<T*> GetContainedModules() const {
        std::vector<T*> modules;
        for (const GameEntityPointer& entity : ContainedEntities()) {
            for (T* module : entity->GetModules<T>()) modules.push_back(module);
        }
        return modules;
    }
    AnimalDataProvider* GetAnyAnimal() const;  // Null when there is none.
    AnimalDataProvider* GetAnyGrownAnimal() const;
    int GetGrownAnimalsCount() const;
    bool HasBaby() const;
    bool IsCoupleAvailable() const;
    AnimalGender NextGender(const GameEntity& newcomer) const;  // Males and females come in turns.
    std::string GetAnimalType() const;                          // The species; empty without animals.
    int RoomForMoreAnimals() const;                             // Grown ones of the species that lives here.
    int RoomFor(const VOAnimalsTemplate& species) const;        // Likewise; in an empty home, too.
    std::optional<int> HerdLimit() const;  // How many live together at most, if a larger home takes in no more.
    std::string GrowthText() const;        // What it is good for to enlarge it then. Empty: for more animals.

    bool IsValidEnclosure() const;  // The back end knows it.
    CellSet GetInnerCells() const;  // Of the park.
    // Where it stands now. Without the places: whether it could live here at all.
    InvalidCells GetInvalidCells(GameEntity& entity, bool checkPlaces = true) const;
    bool ValidEnclosureCheck(GameEntity& animal) const;                            // For a new one, wherever it stands.
    bool Suits(const VOAnimalsTemplate& species, const CellSet& footprint) const;  // Likewise, before there is one.
    bool IsOnlyTooSmall(GameEntity& animal) const;                                 // Larger it would do.
    bool IsCrowdedFor(const CellSet& footprint) const;  // One more of its size finds no free place.
    bool ValidEnclosureDecorationCheck(GameEntity& decoration) const;

    bool CanHost(GameEntity& entity) override;
    bool HasActualSpaceFor(GameEntity& entity) override;
    bool CanHostType(GameEntity& entity) override;
    bool ShowRedArrowFor(GameEntity& entity) override;

    bool IsClickableCell(Cell cell) const override;  // Its fence; inside is what lives there.
    std::vector<Cell> GetClickableCells() const override;

    EntityRemovalCancelResult GetCancelResult() const override;

    void OnSpatialMoved(Cell from, Cell to, const CellSet& oldOccupiedCells) override;
    void OnSpatialFlipped(const CellSet& oldOccupiedCells) override;
    void OnDeformed(const CellSet&) override {}

private:
    EnclosureDataProvider& Data() const;
    std::vector<AnimalDataProvider*> OtherAnimals(const GameEntity& except) const;
    std::vector<const NotPlacableReason*> ReasonsAgainst(const GameEntity& animal,
                                                         const AnimalDataProvider& data) const;
    std::vector<const NotPlacableReason*> ReasonsAgainst(const VOAnimalsTemplate& species,
                                                         const std::vector<AnimalDataProvider*>& others,
                                                         bool livesHere) const;
    void CheckPlaces(const GameEntity& entity, InvalidCells& result) const;
    bool HasRoomFor(const CellSet& footprint, const CellSet& free) const;
    CellSet FreeCells(const GameEntity* except = nullptr) const;

    void ReceiveFodder(const struct DragDropMessage& message);

    std::vector<Ref<GameEntity>> contained;
};

// That it needs another home beside that of its kind, where no more may live. Empty: that isn't the reason.
std::string FullHerdText(const IEntityManager& park, const VOAnimalsTemplate& species);

}  // namespace Verantis::Pavilo
