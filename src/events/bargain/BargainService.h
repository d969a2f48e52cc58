/*
 * Declares the back-end calls behind the bargain: one fetches the current bargain, which may be
 * none, the other buys a given amount.
 */
#pragma once

#include "backend/JsonCall.h"
#include "events/bargain/BargainRecords.h"

namespace Verantis::Pavilo {

class BargainService : public BaseService {
public:
    explicit BargainService(IRemoteServices* remoting);
    ~BargainService() override;

    TsJsonCall<std::optional<VOBargain>()> getCurrentBargain{*this, "getCurrentBargain"};
    TsJsonCall<BargainBuyResponse(int amount)> buyBargain{*this, "buyBargain"};
};

}  // namespace Verantis::Pavilo
