#pragma once

#include <memory>
#include <string>
#include <vector>

#include "backend/ILevel.h"
#include "cards/Card.h"
#include "engine/data/DateTime.h"

// What the back end tells about friends and their mail.
namespace Verantis::Pavilo {

enum class FriendState { Invite = 0, Accepted = 1, Deleted = 2 };
enum class FriendMessageState { Unread = 0, Read = 1, Deleted = 2, Invite = 3, Gift = 4 };
enum class MessageBoxType { Inbox = 0, Outbox = 1, None = 2 };
enum class ValidateInviteState {
    New = 0,
    Email = 1,
    Unknown = 2,
    User = 3,
    Accepted = 4,
    Deleted = 5,
    Amount = 6,
    Occupied = 7,
    Blocked = 8,
    ConnectionError = 9,
    Invite = 10,
    Friendfeature = 11,  // Somebody has switched friends off.
};
enum class CreateMessageResult {
    Success = 1,
    ErrorUnknownRecipient = 2,
    ErrorDeactivated = 3,
    ErrorBlocked = 4,
    ErrorConnectionFault = 5,
    ErrorSpam = 6,
    ErrorDouble = 7,
    ErrorIgnore = 8,
};

// From so many jobs on a friend's park counts as helped, which brings a star.
inline constexpr int JobsForStar = 10;

// One entry of the player's friends. Who only wants to visit somebody needs no more than UserId and Name.
struct VOFriend {
    int Id = 0;  // Of the friendship: removing it and its note go by that.
    FriendState State = FriendState::Invite;
    std::string Note;  // Only the player reads it.
    bool Occupied = false;
    int JobsDone = 0;
    int JobsOpen = 0;
    int UserId = 0;  // Also names the park.
    int Level = 0;
    int ZooSize = 0;
    bool TradingPossible = false;
    std::string Name;
    int AvatarId = 0;
    DateTime Created;
    bool FriendCollectedStar = false;
    int AnimalCommon = 0, AnimalUncommon = 0, AnimalRare = 0, AnimalUnique = 0;
    int BabyCommon = 0, BabyUncommon = 0, BabyRare = 0, BabyUnique = 0;

    int JobsSum() const { return JobsDone + JobsOpen; }
    bool NeedsHelp() const { return JobsOpen > 0 && JobsDone < JobsForStar; }
    std::string StarIcon() const;                 // A sprite: which half of the star who has earned.
    int GetAnimalCount(CardRarity rarity) const;  // With the babies.
    int GetBabyCount() const { return BabyCommon + BabyUncommon + BabyRare + BabyUnique; }

    void Fields(JsonFields& json);
};
using IFriend = VOFriend;
using FriendPointer = std::shared_ptr<IFriend>;

// Somebody whom the player may want to invite.
struct VOFriendSuggestion {
    int Id = 0;
    std::string Name;
    int Level = 0;
    int AvatarId = 0;
    void Fields(JsonFields& json) { json("id", Id)("username", Name)("level", Level)("avatar_id", AvatarId); }
};

// An accepted friend, to trade with or to write to.
struct Buddy {
    int Id = 0;
    int UserId = 0;
    int Level = 0;
    bool TradingPossible = false;
    std::string Name;
    int AvatarId = 0;
    void Fields(JsonFields& json) {
        json("id", Id)("userId", UserId)("level", Level)("trading_possible", TradingPossible);
        json("username", Name)("avatar_id", AvatarId);
    }
};

// One day in a friend's park.
struct VOFriendStarLogEntry {
    int JobsDone = 0;
    DateTime Date;
    bool JobsDonePlayer = false;   // By the player.
    std::string StarIcon() const;  // A sprite: all jobs were done, and the player has helped.
    void Fields(JsonFields& json) { json("jobs_done", JobsDone)("date", Date)("jobs_done_player", JobsDonePlayer); }
};

struct VOMessage {
    int Id = 0;
    std::string Sender;
    FriendMessageState Type = FriendMessageState::Unread;
    DateTime Created;
    std::string Title;
    std::string Data;  // What it says.
    std::string Receiver;
    MessageBoxType MessageBox = MessageBoxType::Inbox;  // That it was listed in.
    bool CanAnswer = true;                              // Its guild may have closed.

    const std::string& Correspondent() const { return MessageBox == MessageBoxType::Inbox ? Sender : Receiver; }

    void Fields(JsonFields& json) {
        json("id", Id)("sender", Sender)("type", Type)("created", Created)("title", Title);
        json("data", Data)("receiver", Receiver)("messageBox", MessageBox)("can_answer", CanAnswer);
    }
};
using IFriendMessage = VOMessage;

// A card that a friend has sent.
struct FriendGift {
    CardPointer Card;
    std::string Username;
};

// --- Answers

struct ValidateInviteResult {
    bool IsEmail = false;
    std::string Username;
    ValidateInviteState State = ValidateInviteState::New;
    std::string Email;
    void Fields(JsonFields& json) { json("isEmail", IsEmail)("username", Username)("state", State)("email", Email); }
};
struct AcceptInviteResult {
    bool Success = false;
    ValidateInviteState Reason = ValidateInviteState::New;
    void Fields(JsonFields& json) { json("success", Success)("reason", Reason); }
};
struct GetFriendsResult {
    int Offset = 0;
    int Total = 0;
    int FriendJobs = 0;  // Friends whose jobs the player can buy all at once.
    std::vector<FriendPointer> Data;
    void Fields(JsonFields& json) { json("offset", Offset)("total", Total)("friend_jobs", FriendJobs)("data", Data); }
};
struct GetBuddiesResult {
    std::vector<Buddy> Friends;
    void Fields(JsonFields& json) { json("friends", Friends); }
};
struct GetFriendSuggestionsResult {
    std::vector<VOFriendSuggestion> Data;
    void Fields(JsonFields& json) { json("data", Data); }
};
struct GetMessagesResult {
    bool InboxEnabled = false;  // Only the inbox tells.
    int Offset = 0;
    int Total = 0;
    std::vector<VOMessage> Data;
    void Fields(JsonFields& json) {
        json("inboxEnabled", InboxEnabled)("offset", Offset)("total", Total)("data", Data);
    }
};
struct UpdateNoteResult {
    int Id = 0;
    std::string Note;
    void Fields(JsonFields& json) { json("id", Id)("note", Note); }
};
struct JobDoneResult {
    int JobsOpen = 0;
    int JobsDone = 0;
    std::shared_ptr<ReceivedXp> GrantedXp;
    void Fields(JsonFields& json) { json("jobs_open", JobsOpen)("jobs_done", JobsDone)("granted_xp", GrantedXp); }
};

}  // namespace Verantis::Pavilo
