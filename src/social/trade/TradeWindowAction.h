#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the trade window opens with.
class TradeWindowAction : public BaseWindowAction {
public:
    explicit TradeWindowAction(int cardId = 0) : CardId(cardId) {}
    const int CardId;  // The part that the player looks for; 0: they want to see what others offer.
};

}  // namespace Verantis::Pavilo
