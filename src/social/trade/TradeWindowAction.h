#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the trade window opens with.
class TradeWindowAction : public BaseWindowAction {
public:
    explicit TradeWindowAction(int cardId = 0, int offerId = 0) : CardId(cardId), OfferId(offerId) {}
    const int CardId;   // The part that the player looks for; 0: they want to see what others offer.
    const int OfferId;  // Of which they have heard; 0: of none.
};

}  // namespace Verantis::Pavilo
