#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "cards/CardRecords.h"

namespace Verantis::Pavilo {

// The calls about cards. Buying is a payment: see CardPayments.h.
class CardService : public BaseService {
public:
    explicit CardService(IRemoteServices* remoting);
    ~CardService() override;

    TsJsonCall<std::vector<CatalogueEntry>(Json none, bool always)> getAllCards{*this, "getAllCards"};
    TsJsonCall<GetLibraryCardsResponse()> getLibraryCards{*this, "getLibraryCards"};
    TsJsonCall<VOPrice()> getUnlockCardPrice{*this, "getUnlockCardPrice"};
    TsJsonCall<GiveCardResponse(int cardId, int amount)> sellCard{*this, "sellCard"};
    TsJsonCall<GiveCardResponse(int cardId, int amount)> releaseCard{*this, "releaseCard"};
    TsJsonCall<GiveCardResponse(int cardId, int amount)> trashCard{*this, "trashCard"};
    TsJsonCall<Json(int cardId, int amount)> buyCard{*this, "buyCard"};  // In the shop of a guild.
};

}  // namespace Verantis::Pavilo
