/*
 * Declares the two calls to the back end about the chest, and the answer that tells whether it is
 * there and for how long.
 */
#pragma once

#include <optional>

#include "backend/JsonCall.h"
#include "core/DeltaTime.h"

namespace Verantis::Pavilo {

struct GetCoinChestResponse {
    bool Success = false;  // It is there.
    // Empty when the answer doesn't name an end; CoinChestManager then falls back to a default
    // DeltaTime.
    std::optional<DeltaTime> ValidUntilDelta;
    std::optional<DeltaTime> CooldownUntilDelta;
    void Fields(JsonFields& json) {
        json("success", Success)("valid_until_delta", ValidUntilDelta, DeltaTime::Read);
        json("cooldown_until_delta", CooldownUntilDelta, DeltaTime::Read);
    }
};

class CoinChestService : public BaseService {
public:
    explicit CoinChestService(IRemoteServices* remoting);
    ~CoinChestService() override;

    TsJsonCall<GetCoinChestResponse()> getCoinChest{*this, "getCoinChest"};
    TsJsonCall<Json()> buyCoinChest{*this, "buyCoinChest"};  // {"success": false}: too late.
};

}  // namespace Verantis::Pavilo
