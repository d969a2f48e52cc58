#pragma once

#include "breeding/slots/AbstractSlotsRecords.h"

namespace Verantis::Pavilo {

// An exhibit of an era: a fossil, and perhaps the animal that its genes can bring back.
class EraSlotModel {
public:
    explicit EraSlotModel(EraSlotTemplatePointer prototype) : prototype(std::move(prototype)) {}

    const VOAbstractEraSlotTemplate& Prototype() const { return *prototype; }
    const EraSlotTemplatePointer& PrototypePointer() const { return prototype; }
    const VOAbstractSlot* Slot() const;  // Null: the player lacks it.
    int Id() const { return Slot() ? Slot()->Id : 0; }
    CardPointer CardFossil() const;  // Where nobody knows what is to be found, a random card.
    CardPointer CardDna() const;     // Null: there are no genes.

    bool IsFossilLocked() const;
    bool IsDnaLocked() const;  // Until its skeleton stands in the park.
    bool IsDnaUsable() const;  // There is a bone left for the laboratory.

private:
    EraSlotTemplatePointer prototype;
};

bool IsBuilt(const CardPointer& card);         // What its parts make up stands in the park.
bool AwaitsAssembly(const CardPointer& part);  // All parts for the first one are there.

// That somebody works for; null: none. Until the museum is known anew.
const EraSlotModel* ExhibitOf(const VOAbstractSlot& slot);

enum class MuseumSlotState { Locked, Free, Occupied, Paused };

// Somebody who works for the museum: a fossil explorer, or an assistant of the laboratory.
class MuseumSlotModel {
public:
    explicit MuseumSlotModel(SlotPrototypePointer prototype) : prototype(std::move(prototype)) {}

    const VOAbstractSlotPrototype& Prototype() const { return *prototype; }
    const SlotPrototypePointer& PrototypePointer() const { return prototype; }
    bool IsExplorer() const { return prototype->Type == AbstractSlotType::Fossil; }
    const VOAbstractSlot* Slot() const;
    int Id() const { return Slot() ? Slot()->Id : 0; }
    MuseumSlotState State() const;
    bool MayTakeTask() const { return State() == MuseumSlotState::Free && !(Slot() && Slot()->IsActive()); }
    float SecondsLeft() const;
    const EraSlotModel* EraSlot() const { return Slot() ? ExhibitOf(*Slot()) : nullptr; }
    CardPointer Card() const;  // That the work brings parts of; null: none.

private:
    SlotPrototypePointer prototype;
};

}  // namespace Verantis::Pavilo
