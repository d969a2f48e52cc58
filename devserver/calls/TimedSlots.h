#pragma once

#include <string>

#include "devserver/Calls.h"

namespace DevServer {

// The places of the breeding station and the museum: data/slots.json lists them. The player's own lie in their state:
// {"id", "type", "slot_id", "nr", "active", "ends", …}. Something goes on in them for a while, then they rest.
//
//     static const SlotKind knownBreedingSlots{"breeding", StartBreeding, FinishBreeding};
struct SlotKind {
    // Takes the price and says in the slot what begins, and when it "ends". The result is what else has changed.
    using StartJob = JsonObject (*)(Request& request, JsonObject& slot, const JsonObject& wishes);
    // Gives what it brought, as clients read it, and adds the rest to when it ended. Surely: the player has paid for a
    // success.
    using FinishJob = JsonObject (*)(Request& request, JsonObject& slot, bool surely);

    SlotKind(std::string type, StartJob start, FinishJob finish);
    const std::string Type;
    const StartJob Start;
    const FinishJob Finish;
};

JsonList& Slots(Request& request);
JsonObject& AddSlot(Request& request, const std::string& type, const JsonObject& place);
JsonObject& FindSlot(Request& request, int64_t id, const std::string& type);  // Refuses what isn't the player's.
// The answer to a purchase for a place, with what it brought.
JsonObject JobAnswer(Request& request, const JsonObject& slot, const JsonObject& brought = {});
JsonObject FinishNow(Request& request, JsonObject& slot, bool surely);
JsonObject SlotAnswer(Request& request, const JsonObject& slot);
// What is left of its time costs diamonds, by two of the constants.
int64_t PriceOfTime(Request& request, const JsonObject& slot, const std::string& constants, float factor = 1);

}  // namespace DevServer
