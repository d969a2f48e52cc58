#pragma once

#include "breeding/slots/AbstractSlotsRecords.h"
#include "park/definitions/ObjectKinds.h"

namespace Verantis::Pavilo {

class BreedingCardInfo;
class GameEntity;

namespace BreedingConstants {  // What raises the chance, in percent.
inline constexpr float ProbGainUpgrade = 5;
inline constexpr float ProbGainWaterhole = 5;
inline constexpr float ProbGainLair = 10;
inline constexpr float ProbGainFodder = 50;
}  // namespace BreedingConstants

// Does such a thing stand in the enclosure? It may be null.
bool HasBonus(const GameEntity* enclosure, EnclosureObjectType type);
// In percent, with all that helps there and in the station, but without special food.
float ChanceIn(const GameEntity* enclosure, float chanceOfSpecies);
std::string ChanceText(float percent);  // All that helps may add up to more than a sure success.

// A place of the breeding station, with all that follows from what goes on in it now.
class BreedingSlotModel {
public:
    explicit BreedingSlotModel(SlotPrototypePointer prototype) : prototype(std::move(prototype)) {}

    const VOAbstractSlotPrototype& Prototype() const { return *prototype; }
    const SlotPrototypePointer& PrototypePointer() const { return prototype; }
    bool IsSame(const BreedingSlotModel& other) const { return prototype == other.prototype; }
    const VOAbstractSlot* Slot() const;  // Null: the player lacks it.
    int Id() const { return Slot() ? Slot()->Id : 0; }
    bool IsUnlocked() const { return !prototype->Price || Slot(); }
    bool IsActive() const { return Slot() && Slot()->IsActive(); }
    bool IsOnCooldown() const { return Slot() && Slot()->IsOnCooldown(); }
    bool IsBusy() const { return IsActive() || IsOnCooldown(); }
    float SecondsLeft() const;

    CardPointer BreedingCard() const;       // Of the species; null when it is free.
    GameEntity* BreedingEnclosure() const;  // Null likewise.
    bool HasBonus(EnclosureObjectType type) const { return Pavilo::HasBonus(BreedingEnclosure(), type); }
    CardPointer CardOfBonus(EnclosureObjectType type) const;  // That fits into the enclosure; null: there is none.
    bool HasFodder() const { return Slot() && Slot()->Fodder > 0; }
    float BreedingProb() const;   // In percent; may be more than 100.
    float SecondsOfRest() const;  // After it; 0 while nobody knows.

    VOPrice FodderPrice() const;
    VOPrice InstantFinishPrice() const;
    VOPrice InstantSuccessFinishPrice() const;
    VOPrice SkipCooldownPrice() const;

private:
    std::shared_ptr<BreedingCardInfo> Info() const;
    SlotPrototypePointer prototype;
};

}  // namespace Verantis::Pavilo
