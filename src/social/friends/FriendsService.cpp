/*
 * Names the service friends and sorts its calls into two groups by how a failure is handled.
 */
#include "social/friends/FriendsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<FriendsService> offerFriendsService;

// The player asks again, or is told.
FriendsService::FriendsService(IRemoteServices* remoting) : BaseService(remoting, "friends") {
    AskUntilAnswered(getFriends, getBuddies, getStars);
    // Changes such as createMessage stand here, as asking twice could do them twice. A new call
    // belongs in one of the two lists.
    OnlyLogFailuresOf(removeFriend, updateNote, updateFriendNote, validateInvite, createInviteByUsername,
                      sendInviteMail, acceptInvite, declineInvite, getFriendSuggestions, jobDone, guildJobDone,
                      getFriendJobsLog, getMessages, getOutboxMessages, getUnreadMessageCount, getMessage,
                      deleteMessage, deleteMessages, createMessage, createMultiMessage);
}
FriendsService::~FriendsService() = default;

}  // namespace Verantis::Pavilo
