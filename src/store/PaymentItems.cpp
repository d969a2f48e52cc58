/*
 * Fills the tiles of the store and turns taps on them into purchases, popups or calls to the ads
 * manager. The Setup of a package tile hands its configuration to PaymentPackage::Show, which
 * looks up the price and keeps what OnPurchase later sends, so a tile can't buy before Show has
 * run. The usual tiles find their configuration by the identifier in the layout and hide
 * themselves without one, while the offers are given theirs. The tile for films stands apart: it
 * takes its card from the ads manager in Init and keeps it for redeeming.
 */
#include "store/PaymentItems.h"

#include <cmath>

#include "cards/CardUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/ProgressBar.h"
#include "services/IAdsManager.h"
#include "store/PaymentGUI.h"
#include "store/PaymentRecords.h"
#include "store/StorePaymentManager.h"

namespace Verantis::Pavilo {

namespace {

const Service<StorePaymentManager> serviceStore;

// Texts of the store have places of their own kind.
std::string Text(const std::string& key, const std::string& place, int value) {
    return Replace(Loca::Get(key), place, StringUtils::FormatNumber(value));
}

}  // namespace

static const Views<PaymentItem, PaymentItemFlatrate, PaymentItemAction, PaymentVideoItem> knownPaymentItems;

// --- All packages

void PaymentPackage::Bind(Bindings& bind) {
    bind("Price", price)("BuyButton", buyButton)("Bonus", bonus)("BonusLabel", bonusLabel);
    // A layout may do without this button, so infoButton can be null and Show checks it before
    // use.
    bind.Optional("InfoButton", infoButton);
    bind("OnPurchase", &PaymentPackage::OnPurchase)("OnInfo", &PaymentPackage::OnInfo);
}

// What the platform's store doesn't sell has no price and can't be bought.
void PaymentPackage::Show(const VOPaymentConfig& config, const std::string& withOption) {
    // Both are kept for OnPurchase, which runs long after the caller's configuration may have
    // gone.
    Config = config;
    option = withOption;
    const auto product = serviceStore->FindProduct(config.Identifier);
    price->SetText(product ? product->LocalizedPrice : Loca::Get("payment_unavailable"));
    // Showing a tile again also makes it ready again after an earlier tap.
    ready = product.has_value();
    buyButton->SetUsable(ready);
    if (infoButton) infoButton->SetActive(!config.RewardCards.empty());
    SetBonus(config.Bonus);
}

// Below one percent the badge is hidden. PaymentItem::Setup uses that with 0 to take back what
// Show has set.
void PaymentPackage::SetBonus(int percent) {
    bonus->SetActive(percent >= 1);
    bonusLabel->SetText("+" + StringUtils::FormatPercent(percent));
}

// A second tap must not buy again.
void PaymentPackage::OnPurchase() {
    // The exchange clears the flag before the purchase starts, so a second tap finds false and
    // merely closes the store. Configuration and option are read before Close.
    if (std::exchange(ready, false)) serviceStore->Purchase(Config.Identifier, option);
    serviceStore->Close();
}

void PaymentPackage::OnInfo() {
    auto data = std::make_shared<PaymentSelectionInfoNotificationData>();
    data->Entries = Config.GetInfoValues();
    bus->Publish(Popup<PaymentSelectionInfoNotification>(this, data, {{TextButton("alert_button_ok")}}));
}

// --- The usual ones

void PaymentItem::Bind(Bindings& bind) {
    PaymentPackage::Bind(bind);
    // The identifier is an attribute of the tile in the layout. Setup looks the package up by it,
    // so binding has to come first.
    bind.Setting("identifier", identifier);
    bind("Title", title)("BestPrice", bestPrice)("FirstPayment", firstPayment);
    bind("CoinsOnTop", coinsOnTop)("CoinsOnTopLabel", coinsOnTopLabel)("Cards", cards);
    bind("CardsLabel", cardsLabel);
}

void PaymentItem::Setup(bool hasPaidBefore) {
    const VOPaymentConfig* config = serviceStore->PaymentConfig().Find(identifier);
    // Product packages are left out here even if a tile names them. The return below also keeps
    // the null pointer of an unknown identifier from being used.
    const bool isShown = config && !config->IsProductPackage;
    Host().SetActive(isShown);
    if (!isShown) return;

    const Tessaly::PaymentEventPackage& event = serviceStore->CurrentPaymentAction();
    // The minimum itself counts: with MinimumCoins at 500 a package of 500 gets the extra coins,
    // one of 499 doesn't. The name of the event type then goes along as the option of the
    // purchase, otherwise the option is empty.
    const bool getsMore = event.Type == Tessaly::PaymentEventType::coinsOnTop && config->Coins >= event.MinimumCoins;
    Show(*config, getsMore ? EnumName(event.Type) : "");
    title->SetText(Loca::Get("label_paymentcoins", {{"value", config->Coins}}));
    bestPrice->SetActive(config->IsBestPrice);
    firstPayment->SetActive(!hasPaidBefore);
    ShowCards(*config);
    coinsOnTop->SetActive(getsMore);
    coinsOnTopLabel->SetText("+" + StringUtils::FormatNumber(event.Coins));
    // Has to follow Show, which sets the percentage from the configuration. The tile shows either
    // the extra coins or the percentage, not both.
    if (getsMore) SetBonus(0);
}

// As many as there is room for; the information tells them all.
void PaymentItem::ShowCards(const VOPaymentConfig& config) {
    constexpr size_t Room = 2;
    // The preview may hold more cards than the tile: of three, the first two stay. The label,
    // however, depends on the package's own RewardCards, so it can speak of a choice even when a
    // single card is shown.
    std::vector<RewardCards> shown = FindRewardCards(config.GetPreviewValues());
    if (shown.size() > Room) shown.resize(Room);
    cards.UpdateData(shown);
    cardsLabel->SetText(
        shown.empty() ? "" : Loca::Get(config.RewardCards.size() > 1 ? "payment_cards_choice" : "payment_cards"));
}

// --- Offers

void PaymentItemFlatrate::Bind(Bindings& bind) {
    PaymentPackage::Bind(bind);
    bind("Amount", amount)("Duration", duration)("PerDay", perDay);
}

void PaymentItemFlatrate::Setup(const VOPaymentConfig& config) {
    Show(config, "flatrate");
    amount->SetText(StringUtils::FormatNumber(config.Coins));
    // The length isn't configured but derived: 3000 coins at 100 a day make 30 days. The factor
    // 1.0 avoids whole-number division, so 200 at 70 a day is 2.86 and becomes 3, not 2. Without
    // daily coins it counts as one day, which also avoids dividing by zero.
    const double days = config.DailyCoins > 0 ? std::nearbyint(1.0 * config.Coins / config.DailyCoins) : 1;
    duration->SetText(Text("payment_flatrate_duration", "%duration%", static_cast<int>(days)));
    perDay->SetText(Text("payment_flatrate_coins_per_day", "%amount%", config.DailyCoins));
}

void PaymentItemAction::Bind(Bindings& bind) {
    PaymentPackage::Bind(bind);
    bind("Amount", amount)("Description", description);
}

void PaymentItemAction::Setup(const VOPaymentConfig& config) {
    // The event names both the option of the purchase and the text: "x" leads to
    // "payment_action_x_lower_label". A new event needs a text under such a key.
    Show(config, config.Event);
    amount->SetText(StringUtils::FormatNumber(config.Coins));
    description->SetText(Loca::Get("payment_action_" + config.Event + "_lower_label"));
}

// --- Films

void PaymentVideoItem::Bind(Bindings& bind) {
    bind("VideosLeft", videosLeft)("ProgressLabel", progressLabel)("Progress", progress)("Lock", lock);
    bind("OnPlayButtonPressed", &PaymentVideoItem::OnPlayButtonPressed);
    bind("OnReedemCardsPressed", &PaymentVideoItem::OnReedemCardsPressed)("OnInfo", &PaymentVideoItem::OnInfo);
}

void PaymentVideoItem::Init() {
    const Service<IAdsManager> ads;
    videosLeft->SetText(Loca::Get("popup_videoads_videos_left", {{"value", ads->GetVideosLeft()}}));
    // A card that is already in progress goes before the reward card. Both may be missing, and
    // then card stays null.
    card = ads->GetCardForProgress();
    if (!card) card = ads->GetRewardCard();
    // Zero stands for no card as well as for a card without parts. The two lines below rely on it:
    // they touch the card and divide only above zero. With 3 of 10 parts they show "3/10" and 0.3.
    const int parts = card ? card->Parts.value_or(0) : 0;
    lock->SetActive(!CardUtils::HasAllParts(card));
    progressLabel->SetText(parts > 0 ? std::to_string(card->Count()) + "/" + std::to_string(parts) : "");
    progress->SetValue(parts > 0 ? static_cast<float>(card->Count()) / static_cast<float>(parts) : 0);
}

void PaymentVideoItem::OnInfo() {
    if (auto* info = PaymentInfoGUI::Instance()) {
        info->Setup(Loca::Get("payment_video_info"), Loca::Get("alert_button_ok"));
    }
}

void PaymentVideoItem::OnPlayButtonPressed() {
    Service<IAdsManager>()->ShowConfirm();
    serviceStore->Close();
}

void PaymentVideoItem::OnReedemCardsPressed() {
    // Init may have found no card; then the tap does nothing and the store stays open.
    if (!card) return;
    Service<IAdsManager>()->RedeemCardParts(card);
    serviceStore->Close();
}

}  // namespace Verantis::Pavilo
