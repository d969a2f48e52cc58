/*
 * Sends the two payments for cards. Buying needs no words of its own, while unlocking first puts a
 * question together from the level, the price, the missing experience and the homes that come
 * later.
 */
#include "cards/CardPayments.h"

#include "cards/CardService.h"
#include "cards/CardUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

void BuyCardRequest::PerformPurchase() { Send(Service<CardPaymentService>()->buyCard, Card->Id, Amount()); }

void UnlockCardRequest::OnValidatePriceSuccess() {
    const std::string level = std::to_string(SelectedPrice()->MinLevel);
    std::string question = Loca::Get("purchase_unlock_item_content", {{"level", level}, {"item", Card->Translation()}});
    // This is the card's own price, still to be paid after unlocking. What the unlock costs is in
    // SelectedPrice.
    if (Card->Price.Kind == Currency::Default) {
        const std::string price = StringUtils::FormatNumber(Card->Price.Price);
        question += " " + Loca::Get("purchase_unlock_item_price", {{"price", price}});
    }
    const ILevel& now = Service<IUserLevelProvider>()->Level();
    // Told only if the very next level would do. At level 7 with 900 of 1000 points, a card of
    // level 8 shows that 100 are missing. The second condition keeps that number above zero.
    if (SelectedPrice()->MinLevel == now.Level + 1 && now.NextLevelXp > now.Xp) {
        question += "\n" + Loca::Get("level_up_preview_title",
                                     {{"needed_xp", StringUtils::FormatNumber(now.NextLevelXp - now.Xp)},
                                      {"new_level", level}});
    }
    const std::string laterHome = CardUtils::LaterHomeText(*Card);
    ShowConfirmationPopup({
        .Title = Loca::Get("purchase_unlock_item_title"),
        .Content = laterHome.empty() ? question : question + "\n\n" + CardUtils::HomesText(*Card) + "\n" + laterHome,
        .Card = Card,
    });
}

void UnlockCardRequest::PerformPurchase() { Send(Service<CardPaymentService>()->unlockCard, Card->Id); }

}  // namespace Verantis::Pavilo
