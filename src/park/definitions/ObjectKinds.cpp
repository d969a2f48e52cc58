/*
 * Picks the icon for an animal's gender and decides which building types match.
 */
#include "park/definitions/ObjectKinds.h"

namespace Verantis::Pavilo {

std::string GenderIcon(AnimalGender gender, bool baby) {
    if (baby) return "pacifier_n";
    return gender == AnimalGender::None ? "" : EnumName(gender) + "_n";
}

bool SameKind(BuildingType a, BuildingType b) {
    using enum BuildingType;
    if (a == None || b == None) return false;
    // Food and Souvenir each match Shop, but not each other.
    const auto sells = [](BuildingType type) { return type == Food || type == Souvenir; };
    return a == b || (a == Shop && sells(b)) || (b == Shop && sells(a));
}

}  // namespace Verantis::Pavilo
