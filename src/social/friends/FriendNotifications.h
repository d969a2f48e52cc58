#pragma once

#include <set>
#include <string>
#include <vector>

#include "social/friends/FriendRecords.h"
#include "ui/popups/BackendNotification.h"

// What the popups about friends show. Each stands beside the name of its view.
namespace Verantis::Pavilo {

// Three cards lie face down, and whichever the player turns over is the first of them. The view adds it to the player's
// cards when the back end has heard of it.
class FriendCardSelectNotification;
class FriendCardSelectNotificationData : public BackendNotificationData {
public:
    CardPointer SelectedCard, SecondCard, ThirdCard;
};

// The player chooses one of several cards. The view writes the choice into it, and tells the back end.
class FriendGiftNotification;
class FriendGiftNotificationData : public BackendNotificationData {
public:
    std::vector<CardPointer> Cards;
    CardPointer SelectedCard;
};

class FriendGiftReceivedNotification;
class FriendGiftReceivedNotificationData : public BackendNotificationData {
public:
    std::vector<FriendGift> Gifts;
    std::string ContentTitle;
};

class FriendSuggestionsNotification;
class FriendSuggestionsNotificationData : public INotificationData {
public:
    std::vector<VOFriendSuggestion> FriendSuggestions;
    std::set<std::string> Invited;  // The names of those whom the player has chosen,
    std::set<std::string> Arrived;  // and whose invitations have arrived.
};

// Asks for a name, and gives it to IFriendsManager::ValidateInvite. It shows INotificationData.
class FriendInviteNotification;

}  // namespace Verantis::Pavilo
