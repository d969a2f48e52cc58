/*
 * Settles how the calls of the contest deal with failure: the topic is asked for until an answer
 * comes, while failures of the others are only logged.
 */
#include "social/voting/VotingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<VotingService> offerVotingService;

VotingService::VotingService(IRemoteServices* remoting) : BaseService(remoting, "voting") {
    AskUntilAnswered(getTopic);
    OnlyLogFailuresOf(getTopList, getWinnersList, getRandomScreenshots, getRandomScreenshot, getScreenshot,
                      uploadScreenshot, voteScreenshot, getRewards, getNextRestart);
}
VotingService::~VotingService() = default;

}  // namespace Verantis::Pavilo
