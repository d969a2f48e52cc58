#pragma once

#include "cards/Card.h"
#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct AllCardsReceivedMessage : MessageBase {};   // A new catalogue. What the player has of it follows.
struct UserCardsReceivedMessage : MessageBase {};  // It is there.
struct UserCardChangedMessage : MessageBase {
    CardPointer ChangedCard;
    int OldCount;  // Both are 0 when the card was unlocked by hand.
    int NewCount;
};
// Cards have come another way: the player's are asked for again.
struct UserCardsUpdateRequired : MessageBase {};
// Parts of a card became the card, or went into the bin.
struct CardRedeemedMessage : MessageBase {
    CardPointer Card;  // The part.
};
struct CardSelectedMessage : MessageBase {
    CardPointer Card;
};

}  // namespace Verantis::Pavilo
