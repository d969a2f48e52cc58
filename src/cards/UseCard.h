#pragma once

#include "cards/Card.h"

namespace Verantis::Pavilo {

// Does what the card is for: places it, lets it drop on something, or opens what it stands for. Others hear of it by a
// CardSelectedMessage. Dragged: it is under a finger, which goes on to hold what comes of it. Next: is placed after it,
// in place of another copy.
void UseCard(Object* sender, const CardPointer& card, bool dragged, const CardPointer& next = nullptr);

// Though the back end hasn't yet heard of the last one.
bool IsUsedUp(const VOCard& card);

// Tells the player of a card that was worth some effort, and offers to use it at once.
void CelebrateCard(const CardPointer& card);

}  // namespace Verantis::Pavilo
