#pragma once

#include <string>

#include "cards/Card.h"

namespace Verantis::Pavilo {

// What the card of an animal tells about breeding it. Animals that don't breed have none.
class BreedingCardInfo : public ICardInfo {
public:
    std::string RequiredSpace;  // Of one animal, in squares.
    std::string FavoredBy;      // The visitors who like it best: they have an icon and a text of that name.
    float BreedingProb = 0;     // The chance without any help, in percent.
    VOPrice BreedingPrice;
    VOPrice BreedingFodderPrice;

    void Fields(JsonFields& json) override;
};

}  // namespace Verantis::Pavilo
