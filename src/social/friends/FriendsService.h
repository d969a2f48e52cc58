/*
 * Declares the back end's calls about friends, invitations, help and mail, each as a member that
 * carries its argument and answer types and the name sent with it. The members are built after
 * BaseService, which their *this refers to, and before the constructor's body, which sorts them by
 * what happens on failure.
 */
#pragma once

#include "backend/JsonCall.h"
#include "social/friends/FriendRecords.h"

namespace Verantis::Pavilo {

// The calls about friends. Buying is a payment: see FriendPayments.h.
class FriendsService : public BaseService {
public:
    explicit FriendsService(IRemoteServices* remoting);
    ~FriendsService() override;

    TsJsonCall<GetFriendsResult(int count, int offset)> getFriends{*this, "getFriends"};
    TsJsonCall<GetBuddiesResult()> getBuddies{*this, "getBuddies"};
    TsJsonCall<float()> getStars{*this, "getStars"};
    TsJsonCall<bool(int friendshipId)> removeFriend{*this, "removeFriend"};
    TsJsonCall<UpdateNoteResult(int friendshipId, std::string note)> updateNote{*this, "updateNote"};
    // Takes the same arguments as updateNote and differs only in the name sent, so mixing up the
    // two still compiles.
    TsJsonCall<UpdateNoteResult(int friendshipId, std::string note)> updateFriendNote{*this, "updateFriendNote"};

    // Answers with a record, whereas the two invitations below say only true or false.
    TsJsonCall<ValidateInviteResult(std::string name)> validateInvite{*this, "validateInvite"};
    TsJsonCall<bool(std::string name)> createInviteByUsername{*this, "createInviteByUsername"};
    TsJsonCall<bool(std::string address)> sendInviteMail{*this, "sendInviteMail"};
    TsJsonCall<AcceptInviteResult(int inviteId)> acceptInvite{*this, "acceptInvite"};
    TsJsonCall<Json(int inviteId)> declineInvite{*this, "declineInvite"};
    TsJsonCall<GetFriendSuggestionsResult()> getFriendSuggestions{*this, "getFriendSuggestions"};

    // The two numbers in the middle are always 0.
    TsJsonCall<JobDoneResult(int userId, int, int, int jobsDone)> jobDone{*this, "jobDone"};
    TsJsonCall<JobDoneResult(int userId, int, int, int jobsDone)> guildJobDone{*this, "guildJobDone"};
    TsJsonCall<std::vector<VOFriendStarLogEntry>(int userId)> getFriendJobsLog{*this, "getFriendJobsLog"};

    TsJsonCall<GetMessagesResult(int count, int offset)> getMessages{*this, "getMessages"};
    TsJsonCall<GetMessagesResult(int count, int offset)> getOutboxMessages{*this, "getOutboxMessages"};
    TsJsonCall<int()> getUnreadMessageCount{*this, "getUnreadMessageCount"};
    TsJsonCall<VOMessage(int messageId)> getMessage{*this, "getMessage"};
    TsJsonCall<int(int messageId)> deleteMessage{*this, "deleteMessage"};
    // One deletion is answered with a number, several with a list.
    TsJsonCall<std::vector<int>(std::vector<int> messageIds)> deleteMessages{*this, "deleteMessages"};
    // This takes one recipient as text, while createMultiMessage takes several as user ids.
    TsJsonCall<CreateMessageResult(std::string recipient, std::string subject, std::string text)> createMessage{
        *this, "createMessage"};
    TsJsonCall<CreateMessageResult(std::vector<int> userIds, std::string subject, std::string text)> createMultiMessage{
        *this, "createMultiMessage"};
};

}  // namespace Verantis::Pavilo
