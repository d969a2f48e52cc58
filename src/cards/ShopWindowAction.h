#pragma once

#include "cards/CardFilter.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the card shop opens with.
class ShopWindowAction : public BaseWindowAction {
public:
    int CardId = 0;  // To be selected; 0: none.
    CardFilter Filter;
    bool IsOpenLibrary = false;  // The player's own cards instead of those for sale.
};

}  // namespace Verantis::Pavilo
