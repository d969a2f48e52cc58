#pragma once

#include "breeding/slots/AbstractSlotsRecords.h"
#include "cards/Card.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct AbstractSlotsReadyMessage : MessageBase {};  // All is known; again after a new beginning.

// Something has changed in it, or in all when there is none.
struct UpdateAbstractSlotMessage : MessageBase {
    std::optional<VOAbstractSlot> Slot;
};

// The back end confirms that a job is done.
struct AbstractSlotFinishedMessage : MessageBase {
    VOAbstractSlot Slot;  // As it was until then: whoever rests has no exhibit any more.
    GrantedData Granted;
    CardPointer Card;  // Of which the player has more now. Null: none, or nobody knows any more.
};

struct AbstractSlotUnlockedMessage : MessageBase {};

// Somebody has set out, or begun to work.
struct AbstractSlotStartedMessage : MessageBase {
    AbstractSlotType Type;
    int SlotId;  // Of the prototype.
};

}  // namespace Verantis::Pavilo
