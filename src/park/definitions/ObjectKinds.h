#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/data/EnumNames.h"

// What the back end tells about park objects in a word. EnumName gives the word: "male", "shop".
namespace Verantis::Pavilo {

enum class AnimalGender { None, Male, Female };
inline const EnumTable& EnumTableOf(AnimalGender) {
    using enum AnimalGender;
    static const EnumTable table("male, female", {Male, Female});
    return table;
}
std::string GenderIcon(AnimalGender gender, bool baby);  // Empty without a gender.

enum class BuildingType {
    None,
    Administration,
    Breeding,
    Food,
    Souvenir,
    Toilet,
    Transport,
    Trash,
    Shop,
    Museum,
};
inline const EnumTable& EnumTableOf(BuildingType) {
    using enum BuildingType;
    static const EnumTable table("administration, breeding, food, souvenir, toilet, transport, trash, shop, museum",
                                 {Administration, Breeding, Food, Souvenir, Toilet, Transport, Trash, Shop, Museum});
    return table;
}
// A shop is also what sells food or souvenirs, and the other way round. Nothing is of the kind "none".
bool SameKind(BuildingType a, BuildingType b);

enum class DecorationType { None, Plant, Object };  // Plants need water.
inline const EnumTable& EnumTableOf(DecorationType) {
    static const EnumTable table("plant, object", {DecorationType::Plant, DecorationType::Object});
    return table;
}

// Drinking serves the animals' care, feeding their food, a toy their fun. The others are for breeding.
enum class EnclosureObjectType { None, Drinking, Feeding, Toy, Waterhole, Lair };
inline const EnumTable& EnumTableOf(EnclosureObjectType) {
    using enum EnclosureObjectType;
    static const EnumTable table("drinking, feeding, toy, waterhole, lair", {Drinking, Feeding, Toy, Waterhole, Lair});
    return table;
}

}  // namespace Verantis::Pavilo
