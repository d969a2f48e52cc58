/*
 * Sets up the two back end services, shardHighscores and social, and tells in each constructor how
 * their calls are treated.
 */
#include "social/highscores/HighscoreService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<HighscoreService> offerHighscoreService;

HighscoreService::HighscoreService(IRemoteServices* remoting) : BaseService(remoting, "shardHighscores") {
    // The call is a member with its own initializer, so it exists before this body runs.
    AskUntilAnswered(getTableForUser);
}
HighscoreService::~HighscoreService() = default;

static const Offer<SocialService> offerSocial;

SocialService::SocialService(IRemoteServices* remoting) : BaseService(remoting, "social") {
    OnlyLogFailuresOf(uploadFacebookScreenshot, likeFacebookPage);
}
SocialService::~SocialService() = default;

}  // namespace Verantis::Pavilo
