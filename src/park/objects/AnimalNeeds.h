#pragma once

#include <array>
#include <string_view>

#include "park/definitions/ParkTemplates.h"
#include "park/model/ParkRecords.h"

namespace Verantis::Pavilo {

// The three needs of animals, and all that belongs to each.
struct AnimalNeed {
    const char* Name;  // As the back end calls it.
    const char* Pin;
    EnclosureObjectType ServedBy;
    float VOAnimal::*Level;           // From 100 down to 0.
    float VOAnimalsTemplate::*Decay;  // With each simulation of the park.
    int VOEnclosureObjectTemplate::*Bonus;
    const char* Action;
    const char* Statistic;
    const char* FactorConstant;
    const char* Icon;     // Of the menu's buttons.
    const char* ToolTip;  // For one animal.
    const char* ToolTipForAll;

    static const AnimalNeed Care, Food, Fun;
    static constexpr std::array<const AnimalNeed*, 3> All{&Care, &Food, &Fun};

    // Null when there is none.
    static const AnimalNeed* OfPin(std::string_view pin);
    static const AnimalNeed* ServedByObject(EnclosureObjectType type);
};

}  // namespace Verantis::Pavilo
