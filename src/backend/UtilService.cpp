/*
 * Sets how the calls about shared content treat failure: four are needed to start, while a single
 * text that can't be fetched is only logged.
 */
#include "backend/UtilService.h"

#include "core/ServiceManager.h"

namespace Verantis::Core {

static const Offer<UtilService> offerUtilService;

UtilService::UtilService(IRemoteServices* remoting) : BaseService(remoting, "util") {
    // Pointers to the common base let calls of different signatures share one loop.
    for (JsonCall* call : std::initializer_list<JsonCall*>{&getGameConstantsTable, &getLocalizationPart,
                                                           &getLastRecacheDate, &getDownloadableAssetSize}) {
        call->NeededToStart = true;
    }
    OnlyLogFailuresOf(getLocalization);
}
UtilService::~UtilService() = default;

}  // namespace Verantis::Core
