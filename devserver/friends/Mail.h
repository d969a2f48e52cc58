#pragma once

#include <string>
#include <vector>

#include "devserver/World.h"

namespace DevServer {

// What becomes of a letter; clients have a text for each.
enum class Delivery {
    Sent = 1,
    UnknownRecipient = 2,
    NotSent = 3,
    Blocked = 4,  // The recipient doesn't want to hear of the sender.
    TooMany = 6,
    Again = 7,   // The same has just been sent.
    Ignored = 8  // The sender doesn't want to hear of the recipient.
};

struct Letter {
    std::string Title;
    std::string Text;
    int64_t Time;
};
// The recipients find it in their inboxes, the sender in the outbox. Neighbours answer after a while. It counts as sent
// when it reaches anybody.
Delivery Send(World& world, int64_t from, const std::vector<int64_t>& to, const Letter& letter);
// How many the player has got since they last got this one; more than they keep, if it isn't there.
int64_t LettersSince(World& world, int64_t player, const std::string& title);
// What was decided about a player, who finds it whomever they have blocked. Nobody has written it.
void Deliver(World& world, const std::string& sender, int64_t to, const Letter& letter);

}  // namespace DevServer
