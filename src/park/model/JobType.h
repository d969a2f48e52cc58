#pragma once

#include "core/Namespace.h"
#include "engine/data/EnumNames.h"

namespace Verantis::Pavilo {

// The kinds of work that staff do, and the needs that visitors have.
enum class JobType {
    None,
    Gardening,
    AnimalKeeping,
    TrashCollecting,
    Cashier,
    Dna,
    Enclosures,
    Food,
    Decorations,
    Souvenirs,
    Toilets,
    Wastebins,
};

// By the names that the back end uses.
inline const EnumTable& EnumTableOf(JobType) {
    using enum JobType;
    static const EnumTable table(
        "plant, care, trash, cashier, dna, enclosures, food, decorations, souvenirs, toilets, wastebins",
        {Gardening, AnimalKeeping, TrashCollecting, Cashier, Dna, Enclosures, Food, Decorations, Souvenirs, Toilets,
         Wastebins});
    return table;
}

}  // namespace Verantis::Pavilo
