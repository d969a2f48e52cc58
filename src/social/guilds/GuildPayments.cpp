#include "social/guilds/GuildPayments.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildService.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

void CreateGuildResponse::Fields(JsonFields& json) {
    PaymentResponse::Fields(json);
    json("guild", Guild);
}

void CreateGuildRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({.Title = Loca::Get("guild_create_confirm_title"),
                           .Content = Loca::Get("guild_create_confirm_content"),
                           .Icon = NotificationIcons::Success});
}

void CreateGuildRequest::PerformPurchase() {
    Send(Service<GuildService>()->createGuild, guildName,
         SelectedPrice()->Kind == Currency::Premium ? "premium" : "money");
}

void CreateGuildRequest::OnPerformPurchaseSuccess(const CreateGuildResponse& response) {
    Service<GuildManager>()->GuildCreated(response.Guild, language);
}

}  // namespace Verantis::Pavilo
