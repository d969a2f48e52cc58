#include "park/objects/Placable.h"

namespace Verantis::Pavilo {

// clang-format off
const NotPlacableReason
    NotPlacableReason::NoMatchingEnclosure{"not_placable_reason_scrollingmessage_no_matching_enclosure"},
    NotPlacableReason::NotAnAnimal{"not_placable_reason_scrollingmessage_not_an_animal", "not_placeable_reason_not_animal_content"},
    NotPlacableReason::NotEnoughPlace{"not_placable_reason_scrollingmessage_not_enough_room"},
    NotPlacableReason::WrongSpecies{"not_placable_reason_scrollingmessage_wrong_species", "not_placeable_reason_wrong_species_content"},
    NotPlacableReason::PlaceOccupied{"not_placable_reason_scrollingmessage_place_occupied"},
    NotPlacableReason::TooManyRoomMates{"not_placable_reason_scrollingmessage_too_many_animals", "not_placeable_reason_toomany_roommates_content"},
    NotPlacableReason::NoEnclosure{"not_placable_reason_scrollingmessage_no_enclosure"},
    NotPlacableReason::PlacedOnFence{"not_placable_reason_scrollingmessage_placed_on_enclosure_border"},
    NotPlacableReason::WrongEnclosureType{"not_placable_reason_scrollingmessage_wrong_enclosuretype"},
    NotPlacableReason::AlreadyPlaced{"not_placable_reason_scrollingmessage_already_placed", "not_placeable_reason_already_placed_content"},
    NotPlacableReason::EnclosureObjectFromOtherEnclosure{"not_placable_reason_scrollingmessage_enclosure_object_from_other_enclosure"},
    NotPlacableReason::NeededForBreeding{"not_placable_reason_scrollingmessage_animal_breeding"},
    NotPlacableReason::EnclosureDecorationWithNeeds{"not_placable_reason_needs_enclosure_decoration"};
// clang-format on

}  // namespace Verantis::Pavilo
