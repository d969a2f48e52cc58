#pragma once

#include <string>

#include "engine/app/Application.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Pavilo {

// Changes a rule of the game for some days: more boosters, more experience.
struct VOMiniEvent {
    static constexpr const char* EventTypeBoosterAmount = "booster_multiply_amount";

    int Id = 0;
    std::string Name;   // Which rule.
    std::string Group;  // Names its texts and picture.
    double Start = 0;   // These two on the real-time clock.
    double End = 0;
    float Value = 0;
    float Value2 = 0;

    bool IsActive() const { return Engine::RealTime() > Start && Engine::RealTime() < End; }
    void Fields(Engine::JsonFields& json) {
        json("id", Id)("name", Name)("group", Group)("value", Value)("value2", Value2);
        json("startDeltaTime", Start, FromNow)("endDeltaTime", End, FromNow);
    }

private:
    static double FromNow(const Engine::Json& seconds) { return Engine::RealTime() + seconds.Number(); }
};

class IMiniEventManager {
public:
    virtual ~IMiniEventManager() = default;
    // Null when there is none. Some rules have several events, which differ by their value.
    virtual const VOMiniEvent* GetEvent(const std::string& name, float value) const = 0;
};

}  // namespace Verantis::Pavilo
