#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "social/friends/FriendRecords.h"

namespace Verantis::Pavilo {

// The friend whose park the player is in, and what there is to help.
class IFriendsUiSubject {
public:
    virtual ~IFriendsUiSubject() = default;
    Event<IFriendsUiSubject&> OnReturn;   // The player leaves. The friend's park is still shown.
    Event<IFriendsUiSubject&> OnJobDone;  // Or open again.

    virtual const FriendPointer& Friend() const = 0;
    virtual int TotalJobs() const = 0;
    virtual int JobsDone() const = 0;
    virtual void GoBack() = 0;
    virtual void FocusPin() = 0;  // Looks at a job that is to be done.
    virtual void GoOn() = 0;      // Glides to the nearest one, unless one is in view.
};

// The player's friends, their parks and their mail. The back end is asked each time, and what it answers comes as a
// message. See FriendMessages.h.
class IFriendsManager {
public:
    virtual ~IFriendsManager() = default;

    virtual bool RefreshFriends() = 0;  // Once in two seconds at most. False: it was too soon.
    virtual void RefreshBuddies() = 0;
    virtual const std::vector<FriendPointer>& Friends() const = 0;  // As far as the last answer tells, like this:
    virtual bool IsFriend(const std::string& name) const = 0;
    virtual void RefreshStars() = 0;
    virtual void RemoveFriend(int id) = 0;  // By the friendship's id, like the note.
    virtual void TakeBackInvitation(const FriendPointer& invited) = 0;
    virtual void UpdateNote(int id, const std::string& note) = 0;

    virtual void OpenFriendInvite() = 0;                       // Asks whom.
    virtual void ValidateInvite(const std::string& name) = 0;  // Invites them if they can be invited.

    virtual void VisitFriend(const FriendPointer& visited, bool visitFromGuild) = 0;
    virtual IFriendsUiSubject* GetVisitingFriend() = 0;  // Null without a visit.
    virtual void GetFriendStarLogJobs(const IFriend& of) = 0;

    virtual int UnreadMessages() const = 0;
    virtual void CountUnreadMessages() = 0;  // Asks whether there are new ones.
    virtual void GetInboxMessages() = 0;     // The page that the back end begins with.
    virtual void GetOffsettedInboxMessages(int count, int offset) = 0;
    virtual void GetOutboxMessages(int count, int offset) = 0;
    virtual void GetMessage(int messageId) = 0;
    // Its writer hears whether this letter has arrived.
    using LetterAnswer = std::function<void(bool hasArrived)>;
    virtual void SendMessage(
        const std::string& recipient, const std::string& subject, const std::string& content,
        const LetterAnswer& answer = [](bool) {}) = 0;
    virtual void SendMessage(
        const std::vector<int>& recipients, const std::string& subject, const std::string& content,
        const LetterAnswer& answer = [](bool) {}) = 0;  // By their user ids.
    virtual void DeleteMessage(int messageId) = 0;
    virtual void DeleteMessages(const std::vector<int>& messageIds) = 0;
};

}  // namespace Verantis::Pavilo
