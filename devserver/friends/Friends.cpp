/*
 * Keeps the ties between players in one shared list, with at most one tie for two players, whoever
 * invited. Invite adds a tie as Invited, BeFriends turns it into a friendship, and Part marks it
 * as Ended; invitations that are declined or taken back vanish from the list. CheckInvitation only
 * judges and Invite doesn't ask it, so callers have to do that first. Changes by id go through
 * FindOwn, which finds a tie only for the two whom it joins.
 */
#include "devserver/friends/Friends.h"

#include <algorithm>

#include "devserver/Catalogue.h"
#include "devserver/Players.h"
#include "devserver/calls/Journal.h"
#include "devserver/calls/Notifications.h"
#include "devserver/friends/FriendLife.h"

namespace DevServer {

namespace {

const JsonList& ReadTies(World& world) { return ReadList(world.GetShared("friends").Read(), "ties"); }
// References and pointers into this list hold only until a tie is added or removed. Copy what is
// needed from a tie before that.
JsonList& Ties(World& world) { return List(world.GetShared("friends").Change(), "ties"); }

bool Joins(const JsonObject& tie, int64_t player) { return Whole(tie, "from") == player || Whole(tie, "to") == player; }

bool HasName(World& world, int64_t player) { return !ReadProfile(world, player).Name.empty(); }

// Neighbours are always open to friends. Others need both switches of their account and a name.
bool WantsFriends(World& world, int64_t player) {
    if (FindNeighbour(world, player)) return true;
    const JsonObject& account = world.GetPlayer(player).Read().at("account").as_object();
    return Flag(account, "friend_feature_enabled") && Flag(account, "invite_enabled") && HasName(world, player);
}

// A tie between two others gives null, just like an id that doesn't exist.
JsonObject* FindOwn(World& world, int64_t player, int64_t id) {
    JsonObject* tie = Find(Ties(world), "id", id);
    return tie && Joins(*tie, player) ? tie : nullptr;
}

// The invitation that a player has got; null when it is gone.
JsonObject* FindInvitation(World& world, int64_t player, int64_t id) {
    JsonObject* tie = FindOwn(world, player, id);
    return tie && Whole(*tie, "to") == player && StateOf(*tie) == TieState::Invited ? tie : nullptr;
}

// Whoever hasn't read of the invitation yet never will.
void TakeNewsBack(World& world, int64_t invited, int64_t id) {
    if (FindNeighbour(world, invited)) return;
    RemoveIf(List(world.GetPlayer(invited).Change(), "notifications"), [id](const Json& news) {
        // The type has to be tested first: other notifications carry no "id" among their params,
        // and at() would throw.
        return TypeOf(news.as_object()) == NotificationType::FriendInvitation && news.at("params").at("id") == id;
    });
}

// Nothing remains of the invitation, so a later one counts as the first, unlike after Part.
bool TakeBack(World& world, int64_t invited, int64_t id) {
    TakeNewsBack(world, invited, id);
    return Remove(Ties(world), "id", id);
}

void TellOfFriend(World& world, int64_t player, int64_t newFriend) {
    Notify(world, player, NotificationType::FriendInvitationAccepted,
           JsonObject{{"username", ReadProfile(world, newFriend).Name}});
}

void BeFriends(World& world, JsonObject& tie) {
    TakeNewsBack(world, Whole(tie, "to"), Whole(tie, "id"));
    tie["state"] = static_cast<int>(TieState::Friends);
    // From here on this is the beginning of the friendship, no longer the time of the invitation.
    tie["created"] = world.Now();
    const int64_t from = Whole(tie, "from");
    const int64_t to = Whole(tie, "to");
    // Only the inviter needs the news, as the other one has just agreed. Both get it into their
    // journal.
    TellOfFriend(world, from, to);
    RememberFriend(world, from, "friendship", to);
    RememberFriend(world, to, "friendship", from);
}

const Farewell knownFarewell([](World& world, int64_t player) {
    // TiesOf gives copies, so Part may change the list during the loop. It ends friendships and
    // takes back the player's own invitations, with the news for the others.
    for (const JsonObject& tie : TiesOf(world, player)) Part(world, player, Whole(tie, "id"));
    // Part leaves behind ended ties and invitations from others. They go here, with those that
    // TiesOf leaves out.
    RemoveIf(Ties(world), [player](const Json& tie) { return Joins(tie.get_object(), player); });
});

}  // namespace

// Who invited whom makes no difference. The pointer leads into the shared list and is void once
// the list changes. The first match is enough, because Invite removes the old tie of the two
// before it adds another.
const JsonObject* FindTie(World& world, int64_t player, int64_t other) {
    const JsonList& ties = ReadTies(world);
    const auto tie = std::ranges::find_if(ties, [&](const Json& each) {
        return Joins(each.get_object(), player) && OtherOf(each.get_object(), player) == other;
    });
    return tie == ties.end() ? nullptr : &tie->get_object();
}

// Copies, which stay valid whatever happens to the list. Ties to somebody who doesn't pass
// IsPlayer are left out, so they take no place among the friends either.
std::vector<JsonObject> TiesOf(World& world, int64_t player) {
    std::vector<JsonObject> own;
    for (const Json& tie : ReadTies(world)) {
        if (Joins(tie.get_object(), player) && IsPlayer(world, OtherOf(tie.get_object(), player))) {
            own.push_back(tie.get_object());
        }
    }
    return own;
}

std::vector<int64_t> FriendsOf(World& world, int64_t player) {
    std::vector<int64_t> friends;
    for (const JsonObject& tie : TiesOf(world, player)) {
        if (StateOf(tie) == TieState::Friends) friends.push_back(OtherOf(tie, player));
    }
    return friends;
}

bool AreFriends(World& world, int64_t player, int64_t other) {
    const JsonObject* tie = FindTie(world, player, other);
    return tie && StateOf(*tie) == TieState::Friends && IsPlayer(world, other);
}

bool HasRoomForFriends(World& world, int64_t player) {
    const std::vector<JsonObject> ties = TiesOf(world, player);
    const auto taken = std::ranges::count_if(ties, [player](const JsonObject& tie) {
        // An invitation takes a place with the one who sent it, not with the one who got it. With
        // a maximum of 50, 47 friends and 3 open invitations leave no room, however many others
        // are asking.
        const bool asked = StateOf(tie) == TieState::Invited && Whole(tie, "from") == player;
        return asked || StateOf(tie) == TieState::Friends;
    });
    return taken < WholeConstant(world, "max_friend_amount");
}

Invitation CheckInvitation(World& world, int64_t from, int64_t to) {
    if (to == 0) return Invitation::Unknown;
    if (to == from) return Invitation::Oneself;
    if (Ignores(world, from, to) || Ignores(world, to, from)) return Invitation::Blocked;
    const JsonObject* tie = FindTie(world, from, to);
    if (tie && StateOf(*tie) == TieState::Friends) return Invitation::Friends;
    const bool isInvited = tie && StateOf(*tie) == TieState::Invited;
    const bool isAsked = isInvited && Whole(*tie, "from") == from;
    // An invitation by mail isn't reported as pending, since that would tell the inviter who owns
    // the address. The checks go on as if there were none.
    if (isAsked && !IsSecret(*tie)) return Invitation::Pending;
    const bool isAnswer = isInvited && !isAsked;  // The other one has kept a place for it.
    // Whoever has invited somebody can get their answer even with the switches off by now, and
    // needs no second place for it.
    if ((!isAnswer && !WantsFriends(world, to)) || !HasName(world, from)) return Invitation::Unwanted;
    if (!HasRoomForFriends(world, from)) return Invitation::OwnListFull;
    if (!isAnswer && !HasRoomForFriends(world, to)) return Invitation::OtherListFull;
    // Ended still lets the invitation through, see IsPossible; it only gives the client another
    // text.
    return tie && StateOf(*tie) == TieState::Ended ? Invitation::Ended : Invitation::Possible;
}

// Callers must rule out a standing friendship, as any tie but an invitation from the other side is
// replaced by a new one.
void Invite(World& world, int64_t from, int64_t to) {
    if (const JsonObject* tie = FindTie(world, from, to)) {
        const int64_t id = Whole(*tie, "id");
        if (JsonObject* invitation = FindInvitation(world, from, id)) {
            BeFriends(world, *invitation);
            // BeFriends has told only the first inviter, who is "to" here. The second one hears it
            // from this line.
            return TellOfFriend(world, from, to);  // They had invited each other.
        }
        // An ended tie or an earlier invitation makes way, with its notes and its notification, so
        // that the two have one tie again.
        TakeBack(world, to, id);
    }
    const int64_t id = world.NewId();
    Ties(world).push_back(JsonObject{{"id", id},
                                     {"from", from},
                                     {"to", to},
                                     {"state", static_cast<int>(TieState::Invited)},
                                     {"created", world.Now()}});
    const Profile inviter = ReadProfile(world, from);
    Notify(world, to, NotificationType::FriendInvitation,
           JsonObject{{"id", id}, {"username", inviter.Name}, {"user_level", inviter.Level}});
    if (FindNeighbour(world, to)) ConsiderInvitation(world, to, from);
}

void InviteByMail(World& world, int64_t from, const std::string& address) {
    // Every account with this address is invited. Nothing is returned, so the caller can't tell
    // whether there was one.
    for (const int64_t player : world.Players()) {
        const Json& account = Member(world.Glance(player), "account");
        const bool isTheirs = account.is_object() && Text(account.get_object(), "email") == address;
        const JsonObject* tie = isTheirs ? FindTie(world, from, player) : nullptr;
        // Open ties are left as they are. Invite would turn an invitation from the other side into
        // a friendship and add no tie, and the mark below would land on a wrong one.
        const bool isOpen = tie && StateOf(*tie) != TieState::Ended;
        if (!isTheirs || isOpen || !IsPossible(CheckInvitation(world, from, player))) continue;
        Invite(world, from, player);
        // Invite has just put the new tie at the end. The mark makes IsSecret true for as long as
        // the invitation is open.
        Ties(world).back().as_object()["by_mail"] = true;
    }
}

Invitation Accept(World& world, int64_t player, int64_t id) {
    // Accepting twice does no harm. Befriend needs this, too, when Invite has already made the two
    // friends.
    if (const JsonObject* own = FindOwn(world, player, id); own && StateOf(*own) == TieState::Friends) {
        return Invitation::Possible;
    }
    JsonObject* tie = FindInvitation(world, player, id);
    if (!tie || !IsPlayer(world, Whole(*tie, "from"))) return Invitation::Ended;
    // The inviter's room isn't checked: their place has been taken since they asked.
    if (!HasRoomForFriends(world, player)) return Invitation::OwnListFull;
    BeFriends(world, *tie);
    return Invitation::Possible;
}

bool DeclineInvitation(World& world, int64_t player, int64_t id) {
    const JsonObject* tie = FindInvitation(world, player, id);
    if (!tie) return false;
    // The news would give away the name behind a mail address, so the inviter hears nothing in
    // that case.
    if (!IsSecret(*tie)) {
        Notify(world, Whole(*tie, "from"), NotificationType::FriendInvitationDeclined,
               JsonObject{{"username", ReadProfile(world, player).Name}});
    }
    const std::string from = std::to_string(Whole(*tie, "from"));
    // AskForFriendship reads this, so that a neighbour who was turned down doesn't ask again by
    // themselves. The keys are ids as text.
    if (!FindNeighbour(world, player)) Object(world.GetPlayer(player).Change(), "declined_friends")[from] = true;
    return Remove(Ties(world), "id", id);
}

bool Part(World& world, int64_t player, int64_t id) {
    JsonObject* tie = FindOwn(world, player, id);
    if (!tie) return false;
    const int64_t other = OtherOf(*tie, player);
    // One's own invitation disappears, while a friendship stays in the list as Ended.
    if (StateOf(*tie) == TieState::Invited && Whole(*tie, "from") == player) return TakeBack(world, other, id);
    // Ending it twice still counts as success. An invitation from the other side gives false: that
    // is for DeclineInvitation.
    if (StateOf(*tie) != TieState::Friends) return StateOf(*tie) == TieState::Ended;
    (*tie)["state"] = static_cast<int>(TieState::Ended);
    (*tie)["ended_by"] = player;
    (*tie)["ended"] = world.Now();
    Notify(world, other, NotificationType::FriendshipEnded,
           JsonObject{{"users", JsonList{ReadProfile(world, player).Name}}});
    return true;
}

bool SetNote(World& world, int64_t player, int64_t id, const std::string& note) {
    JsonObject* tie = FindOwn(world, player, id);
    // Each of the two has a note of their own in the same tie, under their id.
    if (tie) Object(*tie, "notes")[std::to_string(player)] = note;
    return tie != nullptr;
}

void Befriend(World& world, int64_t player, int64_t other) {
    Invite(world, player, other);
    // Invite leaves a tie in every case, so FindTie has one to give. If the other has no room, it
    // stays an invitation.
    Accept(world, other, Whole(*FindTie(world, player, other), "id"));
}

// Neighbours ignore nobody. The entries are those that the ignore calls keep in the player's
// state.
bool Ignores(World& world, int64_t player, int64_t other) {
    if (FindNeighbour(world, player)) return false;
    return std::ranges::any_of(ReadList(world.GetPlayer(player).Read(), "ignored"),
                               [other](const Json& each) { return Whole(each.at("id")) == other; });
}

}  // namespace DevServer
