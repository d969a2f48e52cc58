#pragma once

#include "backend/JsonCall.h"
#include "cards/boosters/BoosterRecords.h"

namespace Verantis::Pavilo {

// The calls about boosters. Buying is a payment: see BoosterPayments.h.
class BoosterService : public BaseService {
public:
    explicit BoosterService(IRemoteServices* remoting);
    ~BoosterService() override;

    TsJsonCall<GetBoosterCountResponse()> getBoosterCount{*this, "getBoosterCount"};
    TsJsonCall<GetOpenBoosterResponse()> getOpenBooster{*this, "getOpenBooster"};
    TsJsonCall<RevealCardResponse(int boosterId, int slotId)> revealCard{*this, "revealCard"};
    TsJsonCall<Json(int qualityId)> openBooster{*this, "openBooster"};
    TsJsonCall<std::vector<RevealCardResponse>(int boosterId)> revealRandomBoosterCards{*this,
                                                                                        "revealRandomBoosterCards"};
    TsJsonCall<std::vector<CardPointer>(int boosterId)> redeemCards{*this, "endBoosterGame"};
};

}  // namespace Verantis::Pavilo
