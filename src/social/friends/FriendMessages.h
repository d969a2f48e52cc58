#pragma once

#include <vector>

#include "core/MessageBus.h"
#include "social/friends/FriendRecords.h"

// What came of the questions to IFriendsManager.
namespace Verantis::Pavilo {

struct FriendsChangedMessage : MessageBase {
    std::vector<FriendPointer> Friends;
    int Total;
    int HandleAllFriendsCount;  // Friends whose jobs the player can buy all at once.
};
struct BuddiesChangedMessage : MessageBase {
    std::vector<Buddy> Friends;
};
struct StarsChangedMessage : MessageBase {
    float Stars;
};
struct FriendNewsCountedMessage : MessageBase {
    int Count;  // That wait for an answer: invitations, and cards to be turned over.
};
struct FriendHelpedMessage : MessageBase {};  // In the player's own park.
struct FriendToldMessage : MessageBase {
    std::string Name;  // A popup has told of a new friend, or of the star that they share.
};
struct FriendRemovedMessage : MessageBase {};
struct FriendNoteChangedMessage : MessageBase {};  // Or not.
struct FriendInvitedMessage : MessageBase {};      // Likewise: the friends have to be asked for again in any case.
struct FriendStarLogEntriesChangedMessage : MessageBase {
    std::vector<VOFriendStarLogEntry> Entries;  // One for each day, from today back.
};

// --- Mail

// The mail panel of the friends window, which is shown already, begins a letter to that player.
struct WriteToFriendMessage : MessageBase {
    std::string Name;
};
struct FriendMessagesChangedMessage : MessageBase {
    std::vector<IFriendMessage> Messages;
    MessageBoxType Type;
    int Offset;
    int Total;
};
struct FriendMessageReceivedMessage : MessageBase {
    IFriendMessage Message;
};
struct FriendMessageCreatedMessage : MessageBase {
    CreateMessageResult Result;
};
struct FriendMessageDeletedMessage : MessageBase {
    std::vector<int> MessageIds;
};
struct FriendMessagesCountedMessage : MessageBase {
    int Count;  // Of the unread ones.
};

}  // namespace Verantis::Pavilo
