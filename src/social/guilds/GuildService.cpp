/*
 * Registers the guild calls as a service and settles what happens when one of them fails. The
 * constructor sorts the calls into groups: two are asked again until an answer comes, the long
 * lists just log a failure, and payMoney is also marked as a payment. It runs after the calls of
 * the header have been built, so it can name them directly.
 */
#include "social/guilds/GuildService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<GuildService> offerGuildService;

// Without an answer the guild stays as it was, and the game goes on. GuildManager tells the player what didn't work.
GuildService::GuildService(IRemoteServices* remoting) : BaseService(remoting, "guild") {
    AskUntilAnswered(getGuildDetail, getContests);
    OnlyLogFailuresOf(getGuildMembers, setGuildMemberRank, removeMember, removeAllMembers);
    OnlyLogFailuresOf(setGuildDescription, setGuildLanguage, setGuildBlockMessages, setGuildBlockApplications);
    OnlyLogFailuresOf(createInviteByUsername, removeInvite, acceptInvite, declineInvite, applyToGuild);
    OnlyLogFailuresOf(getGuildApplications, acceptGuildApplication, removeGuildApplication, getGuilds, createMessage);
    OnlyLogFailuresOf(getDonations, payMoney, setCurrentDonation, instantFinishCurrentDonation);
    payMoney.IsPayment = true;
    OnlyLogFailuresOf(getGuildInventory, donateCard, releaseCard);
    OnlyLogFailuresOf(getContestHighscore, joinContest, donateToContest);
    OnlyLogFailuresOf(getShouts, addShout, removeShout, pinShout, getSystemNotifications, pinNotification);
    // addShout is already in the list above; this comes on top of the logging.
    LetArrive(addShout);
}
GuildService::~GuildService() = default;

}  // namespace Verantis::Pavilo
