#pragma once

#include <string>

#include "backend/Price.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct TradeSlotsChangedMessage : MessageBase {};
struct TradeOffersChangedMessage : MessageBase {};
struct NewTradeOffersMessage : MessageBase {};  // For this player alone; or they have been looked at.
struct TradeOfferCanceledMessage : MessageBase {};
struct TradeOfferDeclinedMessage : MessageBase {};
struct TradeOfferAcceptedMessage : MessageBase {};
struct TradeOfferInserted : MessageBase {
    bool Traded;  // At once: somebody had been waiting for it.
};
struct InsertPriceReceivedMessage : MessageBase {
    std::string Identifier;  // Of the slot.
    VOPrice Price;
};

}  // namespace Verantis::Pavilo
