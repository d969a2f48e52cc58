#pragma once

#include <string>
#include <vector>

#include "devserver/World.h"

namespace DevServer {

// What joins two players: {"id", "from", "to", "state", "created", "notes"}. "from" has invited "to". Who was invited
// "by_mail" has an address that "from" knows, and "from" doesn't hear who that is before they have accepted.
enum class TieState { Invited, Friends, Ended };
inline TieState StateOf(const JsonObject& tie) { return static_cast<TieState>(Whole(tie, "state")); }
inline int64_t OtherOf(const JsonObject& tie, int64_t player) {
    return Whole(tie, Whole(tie, "from") == player ? "to" : "from");
}

const JsonObject* FindTie(World& world, int64_t player, int64_t other);  // Null when there is none.
std::vector<JsonObject> TiesOf(World& world, int64_t player);            // In the order of their beginning.
std::vector<int64_t> FriendsOf(World& world, int64_t player);
bool AreFriends(World& world, int64_t player, int64_t other);
bool HasRoomForFriends(World& world, int64_t player);

// What becomes of an invitation; clients have a text for each.
enum class Invitation {
    Possible = 0,
    Email = 1,
    Unknown = 2,
    Oneself = 3,
    Friends = 4,
    Ended = 5,  // Possible again.
    OwnListFull = 6,
    OtherListFull = 7,
    Blocked = 8,
    Pending = 10,
    Unwanted = 11
};
Invitation CheckInvitation(World& world, int64_t from, int64_t to);
inline bool IsPossible(Invitation invitation) {
    return invitation == Invitation::Possible || invitation == Invitation::Ended;
}

// The invited player is asked. Two who invite each other are friends.
void Invite(World& world, int64_t from, int64_t to);
void InviteByMail(World& world, int64_t from, const std::string& address);
inline bool IsSecret(const JsonObject& tie) { return StateOf(tie) == TieState::Invited && Flag(tie, "by_mail"); }
Invitation Accept(World& world, int64_t player, int64_t tie);
bool DeclineInvitation(World& world, int64_t player, int64_t tie);
// The friendship or the player's own invitation ends. False: there is none.
bool Part(World& world, int64_t player, int64_t tie);
bool SetNote(World& world, int64_t player, int64_t tie, const std::string& note);
void Befriend(World& world, int64_t player, int64_t other);

// Whom a player doesn't want to hear of. They can't write or invite.
bool Ignores(World& world, int64_t player, int64_t other);

}  // namespace DevServer
