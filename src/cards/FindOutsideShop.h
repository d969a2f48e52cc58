#pragma once

#include "cards/Card.h"

namespace Verantis::Pavilo {

// Opens what brings the player a card without buying it: their own cards where it is among them and not for sale, the
// parts that make it up when all are there, or the museum that finds it. False: none of them does.
bool FindOutsideShop(Object* sender, const VOCard& card);
bool IsFoundByMuseum(const VOCard& card);  // It comes out of the ground or the laboratory.

}  // namespace Verantis::Pavilo
