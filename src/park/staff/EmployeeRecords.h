#pragma once

#include <memory>
#include <optional>
#include <string>

#include "backend/Price.h"
#include "core/DeltaTime.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

enum class EmployeeQuality { Normal = 1, Expert = 2 };  // An expert comes with two colleagues.

// Somebody who can be hired, for a number of days.
struct VOEmployee {
    int Id = 0;
    std::string Name;  // Of its trade and quality: "care_expert". Offers of one name differ by their time.
    JobType Type = JobType::None;
    EmployeeQuality Quality = EmployeeQuality::Normal;
    float Duration = 0;  // Days.
    VOPrice Price;
    bool IsForFree = false;  // The player has a card for it.

    std::string Translation() const;  // "Keeper"
    std::string DurationText() const;
    std::string SpriteName() const;
    void Fields(JsonFields& json);
};
using EmployeePointer = std::shared_ptr<VOEmployee>;

// A place for an employee. Most must be bought first.
struct VOEmployeeSlot {
    int Id = 0;
    bool Locked = false;
    std::optional<int> EmployeeId;
    std::optional<DeltaTime> Expires;  // When they leave.
    VOPrice Price;                     // For unlocking it.
    EmployeePointer Employee;          // By that id; null while it is free.

    void Update(const VOEmployeeSlot& newer);  // Its price stays.
    void Fields(JsonFields& json);
};
using EmployeeSlotPointer = std::shared_ptr<VOEmployeeSlot>;

}  // namespace Verantis::Pavilo
