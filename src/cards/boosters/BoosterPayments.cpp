/*
 * Sells boosters and further tries: it works out what running events add to a booster, asks the
 * player, and sends the purchase through BoosterPaymentService. A BuyBoosterRequest remembers the
 * bargain of the moment it was made, names it in the question, and compares it with the current
 * one when the player agrees.
 */
#include "cards/boosters/BoosterPayments.h"

#include <algorithm>
#include <cmath>

#include "cards/boosters/BoosterService.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "events/IMiniEventManager.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

// Bronze also serves for values outside the enumeration.
const char* BoosterIcon(BoosterQuality quality) {
    switch (quality) {
        case BoosterQuality::Silver:
            return NotificationIcons::BoosterSilver;
        case BoosterQuality::Gold:
            return NotificationIcons::BoosterGold;
        default:
            return NotificationIcons::BoosterBronze;
    }
}

BoosterBargain BoosterBargain::Of(BoosterQuality bought) {
    const VOMiniEvent* more = RunningMiniEvent(VOMiniEvent::EventTypeBoosterAmount);
    const VOMiniEvent* better = RunningMiniEvent(VOMiniEvent::EventTypeBoosterQuality);
    // Rounds to the nearest whole number, so 1.9 counts as 2 where a bare cast would give 1.
    // Without the event it is one booster.
    const int count = more ? static_cast<int>(std::nearbyint(more->Value)) : 1;
    // The larger of the two wins, so an event can't make a booster worse: with a value of 2,
    // Bronze (1) becomes Silver (2) and Gold (3) stays Gold.
    return {count, better ? std::max(bought, static_cast<BoosterQuality>(better->Value)) : bought};
}

void BuyBoosterRequest::OnValidatePriceSuccess() {
    const TextTokens bargain{
        {"quality", Loca::Get("booster_quality_" + std::to_string(static_cast<int>(promised.Quality)))},
        {"count", promised.Count}};
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_booster_title", bargain),
        .Content =
            Loca::Get(promised.Count > 1 ? "purchase_booster_content_multi" : "purchase_booster_content", bargain),
        .Icon = BoosterIcon(promised.Quality),
    });
}

// The hour may have ended while the question was open.
void BuyBoosterRequest::OnPopupConfirmation() {
    const BoosterBargain now = BoosterBargain::Of(quality);
    // Neither part may have become worse. Promised 2 and now 1 fails, while promised 1 and now 2
    // goes through.
    if (now.Count >= promised.Count && now.Quality >= promised.Quality) return PerformPurchase();
    OnFail(PaymentFailure::Invalid, Loca::Get("purchase_event_over"));
}

void BuyBoosterRequest::PerformPurchase() {
    // Sends the quality the price belongs to, not the better one that was promised.
    Send(Service<BoosterPaymentService>()->buyBooster, static_cast<int>(quality));
}

void BuyAnotherTryRequest::OnValidatePriceSuccess() {
    const VOPrice price = SelectedPrice().value();
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_booster_try_title"),
        .Content = Loca::Get("purchase_booster_try_content",
                             {{"price", price.Price}, {"currency", Loca::Get(price.GetCurrencyLocaKey())}}),
        .Icon = NotificationIcons::Diamond,
    });
}

void BuyAnotherTryRequest::PerformPurchase() { Send(Service<BoosterPaymentService>()->buyBoosterTry, BoosterId); }

}  // namespace Verantis::Pavilo
