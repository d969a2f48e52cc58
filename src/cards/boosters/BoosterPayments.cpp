#include "cards/boosters/BoosterPayments.h"

#include "cards/boosters/BoosterService.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "ui/popups/NotificationIcons.h"

namespace Verantis::Pavilo {

void BuyBoosterRequest::OnValidatePriceSuccess() {
    const std::string name = Loca::Get("booster_quality_" + std::to_string(static_cast<int>(quality)));
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_booster_title", {{"quality", name}}),
        .Content = Loca::Get("purchase_booster_content", {{"quality", name}}),
        .Icon = icon,
    });
}

void BuyBoosterRequest::PerformPurchase() {
    Send(Service<BoosterPaymentService>()->buyBooster, static_cast<int>(quality));
}

void BuyAnotherTryRequest::OnValidatePriceSuccess() {
    const VOPrice price = SelectedPrice().value();
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_booster_try_title"),
        .Content = Loca::Get("purchase_booster_try_content", {{"price", std::to_string(price.Price)},
                                                              {"currency", Loca::Get(price.GetCurrencyLocaKey())}}),
        .Icon = NotificationIcons::Diamond,
    });
}

void BuyAnotherTryRequest::PerformPurchase() { Send(Service<BoosterPaymentService>()->buyBoosterTry, BoosterId); }

}  // namespace Verantis::Pavilo
