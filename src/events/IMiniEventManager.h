#pragma once

#include <string>

#include "core/DeltaTime.h"
#include "core/ServiceLocator.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Changes a rule of the game for a while, mostly an hour: more boosters, more experience.
struct VOMiniEvent {
    static constexpr const char* EventTypeBoosterAmount = "booster_multiply_amount";
    static constexpr const char* EventTypeBoosterQuality = "booster_set_quality";                 // Of those for sale.
    static constexpr const char* EventTypeBoosterloyaltyQuality = "booster_set_loyalty_quality";  // Of the daily one.
    static constexpr const char* EventTypeBreedingAmount = "breeding_set_birth_amount";
    static constexpr const char* EventTypeEnclosureObjectRefill = "enclosure_object_set_refill_factor";
    static constexpr const char* EventTypeEnclosureXp = "enclosure_set_animal_xp_factor";
    static constexpr const char* EventTypeBreedingFailedXp = "breeding_set_failed_breeding_xp_factor";

    int Id = 0;
    std::string Name;   // Which rule.
    std::string Group;  // Names its texts and picture.
    DeltaTime Start, End;
    float Value = 0;
    float Value2 = 0;

    bool IsActive() const { return Start.Passed() && !End.Passed(); }
    void Fields(JsonFields& json) {
        json("id", Id)("name", Name)("group", Group)("value", Value)("value2", Value2);
        json("startDeltaTime", Start, DeltaTime::FromNow)("endDeltaTime", End, DeltaTime::FromNow);
    }
};

class IMiniEventManager {
public:
    virtual ~IMiniEventManager() = default;
    // Null when there is none. It may be over, or still to come. The rule for enclosures has an event for each kind of
    // them, which differ by their value.
    virtual const VOMiniEvent* GetEvent(const std::string& name, float value) const = 0;
};

// The event that changes this rule now; null: it is as always.
inline const VOMiniEvent* RunningMiniEvent(const char* rule, float value = 0) {
    const Service<IMiniEventManager> events;
    const VOMiniEvent* event = events ? events->GetEvent(rule, value) : nullptr;
    return event && event->IsActive() ? event : nullptr;
}

}  // namespace Verantis::Pavilo
