#pragma once

#include "cards/boosters/BoosterRecords.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

class BoosterCardViewModel;

struct BoosterCountChangedMessage : MessageBase {
    int NewCount;
};
// No booster is open: these are there, and can be bought.
struct BoostersReceivedMessage : MessageBase {
    std::vector<VOBooster> Boosters;
    std::vector<VOBoosterPrice> Prices;
};
// One is open. The manager goes on changing the data.
struct BoosterOpenedMessage : MessageBase {
    std::shared_ptr<BoosterGameData> Game;
};
struct CardRevealedMessage : MessageBase {
    VOBoosterCard Card;
    int SlotId;
    bool RandomCard;  // Nobody has chosen the slot.
};
struct BoosterTryBoughtMessage : MessageBase {};
struct BoosterClosedMessage : MessageBase {};
// The game is over: the cards that lie face up fly to the player's.
struct ShowBoosterRedeemEffectMessage : MessageBase {
    std::vector<BoosterCardViewModel*> Views;
};

}  // namespace Verantis::Pavilo
