/*
 * Declares the request that pays for a new guild, and the answer to it, which adds the guild to
 * the usual payment response.
 */
#pragma once

#include <optional>
#include <string>

#include "social/guilds/GuildRecords.h"
#include "store/PaymentRequest.h"

namespace Verantis::Pavilo {

struct CreateGuildResponse : PaymentResponse {
    // Stays empty if the answer brings no guild, and is handed on like that.
    std::optional<VOGuild> Guild;
    void Fields(JsonFields& json);
};

// Founds a guild. It asks first.
class CreateGuildRequest : public BasePaymentRequest<CreateGuildResponse> {
public:
    CreateGuildRequest(std::string name, std::string language, const VOPrice& price)
        : BasePaymentRequest({price}), guildName(std::move(name)), language(std::move(language)) {}

protected:
    void OnValidatePriceSuccess() override;
    void PerformPurchase() override;
    void OnPerformPurchaseSuccess(const CreateGuildResponse& response) override;

private:
    const std::string guildName;
    // Not sent with the purchase: it is kept until the guild exists and then given to
    // GuildManager.
    const std::string language;
};

}  // namespace Verantis::Pavilo
