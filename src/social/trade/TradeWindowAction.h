#pragma once

#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

// What the trade window opens with.
class TradeWindowAction : public BaseWindowAction {
public:
    explicit TradeWindowAction(int cardId) : CardId(cardId) {}
    const int CardId;  // The part that the player looks for.
};

}  // namespace Verantis::Pavilo
