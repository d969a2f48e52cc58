/*
 * Defines the three needs of animals as constant records and finds one by its pin or by the kind
 * of object that serves it. The pointers to members let the same code read the level, decay or
 * bonus of whichever need it is given. Both searches walk All and hand out pointers to these
 * static records, so callers may keep them and compare them by address.
 */
#include "park/objects/AnimalNeeds.h"

#include "backend/Statistics.h"
#include "park/view/menu/ContextMenu.h"

namespace Verantis::Pavilo {

// The named fields must keep the order of the struct or this will not compile. A pointer left out
// would compile and be null.
const AnimalNeed AnimalNeed::Care{
    .Name = "care",
    .Pin = "clean",
    .ServedBy = EnclosureObjectType::Drinking,
    .Level = &VOAnimal::CurrentCare,
    .Decay = &VOAnimalsTemplate::NeedCare,
    .Bonus = &VOEnclosureObjectTemplate::BonusCare,
    .Action = "handleManyAnimalCare",
    .Statistic = StatisticTypes::AnimalsCleaned,
    .FactorConstant = "xp_animal_need_care_factor",
    .Icon = ContextMenuIcons::Care,
    .ToolTip = "tt_context_menu_animal_care",
    .ToolTipForAll = "tt_context_menu_encobject_handle_care_all",
};
// Name and Pin differ, so OfPin finds this need by "feed" and returns null for "food".
const AnimalNeed AnimalNeed::Food{
    .Name = "food",
    .Pin = "feed",
    .ServedBy = EnclosureObjectType::Feeding,
    .Level = &VOAnimal::CurrentFood,
    .Decay = &VOAnimalsTemplate::NeedFood,
    .Bonus = &VOEnclosureObjectTemplate::BonusFood,
    .Action = "handleManyAnimalFood",
    .Statistic = StatisticTypes::AnimalsFed,
    .FactorConstant = "xp_animal_need_food_factor",
    .Icon = ContextMenuIcons::Feed,
    .ToolTip = "tt_context_menu_animal_food",
    .ToolTipForAll = "tt_context_menu_encobject_handle_food_all",
};
const AnimalNeed AnimalNeed::Fun{
    .Name = "fun",
    .Pin = "occupy",
    .ServedBy = EnclosureObjectType::Toy,
    .Level = &VOAnimal::CurrentFun,
    .Decay = &VOAnimalsTemplate::NeedFun,
    .Bonus = &VOEnclosureObjectTemplate::BonusFun,
    .Action = "handleManyAnimalFun",
    .Statistic = StatisticTypes::AnimalsEntertained,
    .FactorConstant = "xp_animal_need_fun_factor",
    .Icon = ContextMenuIcons::Entertain,
    .ToolTip = "tt_context_menu_animal_entertain",
    .ToolTipForAll = "tt_context_menu_encobject_handle_mood_all",
};

// Pin is compared with a string_view, so the characters count and not the address.
const AnimalNeed* AnimalNeed::OfPin(std::string_view pin) {
    for (const AnimalNeed* need : All) {
        if (need->Pin == pin) return need;
    }
    return nullptr;
}

// The first match wins, which is enough while each need has a type of its own.
const AnimalNeed* AnimalNeed::ServedByObject(EnclosureObjectType type) {
    for (const AnimalNeed* need : All) {
        if (need->ServedBy == type) return need;
    }
    return nullptr;
}

}  // namespace Verantis::Pavilo
