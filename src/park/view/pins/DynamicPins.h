#pragma once

#include <set>
#include <vector>

#include "core/Initializer.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

class ParkService;

// Which animals carry a sample for the museum's laboratory, and which don't any more: by their ids.
struct ChangeDnaPinsMessage : MessageBase {
    std::vector<int> Active;
    std::vector<int> Deleted;
};

// The player or somebody of the staff takes one.
struct DynamicPinClickedMessage : MessageBase {
    int AnimalId = 0;
};

// The back end didn't want it: the laboratory may be done by now.
struct DynamicPinRefusedMessage : MessageBase {
    int AnimalId = 0;
};

// One was taken, which makes the laboratory faster.
struct DnaSampleTakenMessage : MessageBase {
    Json Slots;  // Of the laboratory, as they are now.
};

// What the back end tells of them.
struct VODynamicPinEntry {
    std::vector<int> SyncedPins;
    std::vector<int> NewPins;
    std::vector<int> DeletedPins;
    void Fields(JsonFields& json) { json("synced", SyncedPins)("new", NewPins)("deleted", DeletedPins); }
};

// Pins that the back end decides about. It is asked after each simulation of the park, and when a slot has finished.
class DynamicPinManager : public InitializableService {
public:
    DynamicPinManager(IMessageBus* bus, ParkService* parkService)
        : InitializableService(bus), parkService(parkService) {}

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { taken.clear(); }
    void RefreshAll() override;

private:
    void Receive(const Json& answer);
    ParkService* parkService;
    std::set<int> taken;  // Animals whose sample the back end may not know of.
};

}  // namespace Verantis::Pavilo
