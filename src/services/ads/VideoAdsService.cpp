/*
 * Sets up the calls of the back end's "videoAds" service: the history is asked for until it is
 * answered, while failures to register a view are only logged.
 */
#include "services/ads/VideoAdsService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<VideoAdsService> offerVideoAdsService;

VideoAdsService::VideoAdsService(IRemoteServices* remoting) : BaseService(remoting, "videoAds") {
    AskUntilAnswered(getVideoHistory);
    OnlyLogFailuresOf(registerVideoView);
    LetArrive(registerVideoView);
}
VideoAdsService::~VideoAdsService() = default;

}  // namespace Verantis::Pavilo
