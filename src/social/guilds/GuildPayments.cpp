/*
 * Carries the founding of a guild through the steps of a payment. Once the price is validated the
 * player is asked to confirm, the purchase then sends the name and the chosen currency, and on
 * success the new guild goes to GuildManager before the celebration is shown.
 */
#include "social/guilds/GuildPayments.h"

#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Text.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildService.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

void CreateGuildResponse::Fields(JsonFields& json) {
    // The payment's own fields are read first; without this call they would be lost, as this
    // method hides the one of the base.
    PaymentResponse::Fields(json);
    json("guild", Guild);
}

void CreateGuildRequest::OnValidatePriceSuccess() {
    ShowConfirmationPopup({.Title = Loca::Get("guild_create_confirm_title"),
                           .Content = Loca::Get("guild_create_confirm_content"),
                           .Icon = NotificationIcons::Success});
}

void CreateGuildRequest::PerformPurchase() {
    // Every currency but Premium goes out as "money". A price has to be selected by now, as it is
    // dereferenced.
    Send(Service<GuildService>()->createGuild, guildName,
         SelectedPrice()->Kind == Currency::Premium ? "premium" : "money");
}

void CreateGuildRequest::OnPerformPurchaseSuccess(const CreateGuildResponse& response) {
    Service<GuildManager>()->GuildCreated(response.Guild, language);
    // The name is the player's own text, so its markup is taken out before it goes into the popup.
    Bus->Publish(Popup(this, {.Title = Loca::Get("guild_created_title"),
                              .Content = Loca::Get("guild_created_text", {{"guild", WithoutMarkup(guildName)}}),
                              .Icon = NotificationIcons::Success,
                              .ShowFireworks = true}));
}

}  // namespace Verantis::Pavilo
