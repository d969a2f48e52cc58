#pragma once

#include <optional>
#include <string>
#include <vector>

#include "park/model/ParkRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

// Coins and experience at a better price for some days, or the like. Without a name there is none.
struct GetPaymentEventResponse : PaymentResponse {
    std::string Name;
    std::optional<int64_t> Start;  // In seconds since 1970.
    std::optional<int> Remaining;  // Seconds.
    void Fields(JsonFields& json);
};

struct ExchangeMoneyResponse : PaymentResponse {};

struct ExpandBuildingZoneResponse : PaymentAnswer<std::shared_ptr<VOPark>> {};  // The park after the expansion.

// What was paid for has changed an object of the park: its new record.
struct RechargeEnclosureObjectResponse : PaymentAnswer<Json> {};
struct FinishBuildingResponse : PaymentAnswer<Json> {};

// Purchases that belong to no other feature. Those of features are calls to the same source.
class PaymentService : public BaseService {
public:
    explicit PaymentService(IRemoteServices* remoting);
    ~PaymentService() override;

    TsJsonCall<std::vector<VOPrice>(Json none)> getBuyOptions{*this, "getBuyOptions"};
    TsJsonCall<GetPaymentEventResponse(Json none)> getPaymentEvent{*this, "getPaymentEvent"};
    TsJsonCall<ExchangeMoneyResponse(int64_t amount)> exchangeMoney{*this, "exchangeMoney"};
    TsJsonCall<ExpandBuildingZoneResponse(std::string buyOption, std::string direction)> expandBuildingZone{
        *this, "expandPark"};
    TsJsonCall<RechargeEnclosureObjectResponse(int id)> rechargeEnclosureObject{*this, "rechargeEnclosureObject"};
    TsJsonCall<FinishBuildingResponse(int id)> finishBuilding{*this, "finishBuilding"};
};

}  // namespace Verantis::Pavilo
