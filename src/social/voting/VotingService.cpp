#include "social/voting/VotingService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<VotingService> offer;

VotingService::VotingService(IRemoteServices* remoting) : BaseService(remoting, "voting") {
    OnlyLogFailuresOf(getTopList, getWinnersList, getRandomScreenshots, getRandomScreenshot, getScreenshot,
                      uploadScreenshot, voteScreenshot, getRewards, getNextRestart, getTopic);
}
VotingService::~VotingService() = default;

}  // namespace Verantis::Pavilo
