/*
 * Draws the special offers: a button with a countdown, a popup with one offer on each page, and a
 * popup for what was bought. The offer popup keeps an index into the manager's list and a copy of
 * the offer on screen. Paging, timer and change messages adjust the index and end in SetupData,
 * which clears out old offers, takes a new copy and fills the widgets. Buying hands that copy to
 * the manager after a confirmation.
 */
#include "events/offers/PrimeOfferViews.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Label.h"
#include "events/offers/PrimeOfferManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<PrimeOfferButton, PrimeOfferEntry, PrimeOfferPopup, PrimeOfferBoughtPopup> knownPrimeOfferViews;

// --- The button

void PrimeOfferButton::Bind(Bindings& bind) { bind("TimerLabel", timer)("OnClick", &PrimeOfferButton::OnClick); }

void PrimeOfferButton::Refresh() {
    const Service<PrimeOfferManager> manager;
    Host().SetActive(manager->HasOffers());
    const std::string time = manager->OfferButtonTimer();
    // NoTime also comes when there are offers but the player has looked at none of them; those are
    // advertised as new.
    timer->SetText(time == PrimeOfferManager::NoTime ? Loca::Get("prime_offer_new") : time);
}

void PrimeOfferButton::OnClick() {
    // The data is empty because the popup gets its offers from the manager itself.
    bus->Publish(Popup<PrimeOfferPopup>(this, std::make_shared<INotificationData>(), NoButtons));
}

// --- A thing

namespace {

constexpr size_t MostEntries = 6;

// The amounts swell a little one after the other, and the old price at last. Who compares offers reads them at once.
void SwellInTurn(SceneObject& label, size_t turn) {
    label.SetLocalScale({0.92F, 0.92F, 1});
    // Each turn starts 0.7 seconds after the one before: turn 0 after 1 second, turn 2 after 2.4.
    TweenTo(label, TweenProperty::Scale, {1, 1, 1},
            {.Duration = 0.3F, .Delay = 0.7F * static_cast<float>(turn) + 1, .Shape = Ease::BackOut});
}

}  // namespace

void PrimeOfferEntry::Bind(Bindings& bind) {
    RewardViewModel::Bind(bind);
    bind("Value", amount);
}

void PrimeOfferEntry::SetData(const VOReward& reward) {
    RewardViewModel::SetData(reward);
    const bool isMoney = reward.Type == RewardType::Money || reward.Type == RewardType::Premium;
    // For money the Value is the sum, shown as it is; for other things the Amount counts, so two
    // cards show "2x".
    amount->SetText(StringUtils::FormatNumber(isMoney ? reward.Value : reward.Amount) + (isMoney ? "" : "x"));
}

void PrimeOfferEntry::Setup(const VOReward& reward, int index) {
    SetData(reward);
    SwellInTurn(amount->Host(), static_cast<size_t>(index));
}

// --- The offers

void PrimeOfferPopup::Bind(Bindings& bind) {
    bind("Grid", payout)("OriginalPriceLabel", originalPrice)("PriceLabel", price);
    bind("DescriptionLabel", description)("DiscountLabel", discount)("DiscountBadge", discountBadge);
    bind("TimerLabel", timer)("PrevBtn", previous)("NextBtn", next);
    bind("OnPrevOfferClicked", &PrimeOfferPopup::OnPrevOfferClicked);
    bind("OnNextOfferClicked", &PrimeOfferPopup::OnNextOfferClicked);
    bind("OnBuyOfferClicked", &PrimeOfferPopup::OnBuyOfferClicked);
    // Goes through Setup rather than SetData, since the entry needs its index for its turn to
    // swell.
    payout.UpdateDelegate = [](PrimeOfferEntry& view, const VOReward& reward, int index) { view.Setup(reward, index); };
}

void PrimeOfferPopup::Init() {
    Listen<PrimeOffersChangedMessage>(&PrimeOfferPopup::Follow);
    StartTimer(0.25F);
}

void PrimeOfferPopup::ProcessData(INotificationData&) {
    currentIndex = 0;
    SetupData();
}

// Others may have come while the player looks: whoever can goes on looking at the same.
void PrimeOfferPopup::Follow() {
    // Messages and ticks can come before there is data or while the popup is closing; neither may
    // touch the widgets then.
    if (!GetData() || Closing()) return;
    const auto& offers = Service<PrimeOfferManager>()->CurrentOffers();
    const auto same = std::ranges::find_if(offers, [&](const auto& each) { return each.SellsTheSameAs(shown); });
    // If a new offer was put in front of the one on screen, the index moves from 0 to 1 and the
    // page stays. If the offer is gone, the first page shows.
    currentIndex = same == offers.end() ? 0 : static_cast<size_t>(same - offers.begin());
    SetupData();
}

void PrimeOfferPopup::OnTimerTick() {
    if (!GetData() || Closing()) return;
    // SetupData then removes the expired offer and closes the popup if no other is left.
    if (shown.Expires.Passed()) {
        currentIndex = 0;
        return SetupData();
    }
    timer->SetText(DateUtils::TimeSpanString(shown.Expires.Remaining()));
}

void PrimeOfferPopup::SetupData() {
    const Service<PrimeOfferManager> manager;
    manager->UpdateOffers();
    const auto& offers = manager->CurrentOffers();
    if (offers.empty()) return CloseInstant();
    // The index may lie past the end after offers have gone: index 2 with two offers left shows
    // the one at 1. The check for an empty list has to come first, as size() - 1 would wrap around
    // at zero. A copy is taken because the manager may replace its list at any time.
    shown = offers.at(std::min(currentIndex, offers.size() - 1));
    UpdateLabels();
    ShowPayout();
    previous->SetActive(offers.size() > 1);
    next->SetActive(offers.size() > 1);
    // From now on the offer counts for the button's countdown.
    manager->SetOfferSeen(shown.Id);
}

void PrimeOfferPopup::UpdateLabels() {
    static constexpr const char* HideDiscount = "prime_offer_hide_discount_label";
    ShowTitle(Loca::Get(shown.TitleKey()));
    description->SetText(Loca::GetOr("prime_offer_rrp_" + shown.Name, ""));
    discount->SetText(Loca::GetOr("popup_primeoffer_discounter_" + shown.Name + "_label", ""));
    // The badge needs the constant to exist and to be 0; a missing constant hides it as well.
    discountBadge->SetActive(Const::Has(HideDiscount) && Const::GetWhole(HideDiscount) == 0);
    originalPrice->SetText(
        Loca::Get("primeoffer_originalprice",
                  {{"value", shown.OriginalPrice}, {"currency", Loca::Get(shown.GetPrice().GetCurrencyLocaKey())}}));
    price->SetPrice(shown.GetPrice());
    timer->SetText(DateUtils::TimeSpanString(shown.Expires.Remaining()));
}

void PrimeOfferPopup::ShowPayout() {
    std::vector<VOReward> things = VOReward::ParseList(shown.Payout);
    if (things.size() > MostEntries) things.resize(MostEntries);
    // The number of things is the turn after the last of them: with six, the old price swells
    // after 5.2 seconds. It has to be read before things is moved away.
    SwellInTurn(originalPrice->Host(), things.size());
    payout.UpdateData(std::move(things));
}

void PrimeOfferPopup::Turn(int pages) {
    const size_t count = Service<PrimeOfferManager>()->CurrentOffers().size();
    if (count == 0) return CloseInstant();
    // Minus one becomes a huge unsigned number, but the sum wraps back: index 0 of 3 gives 0 + 3 -
    // 1 = 2, the last page. Forwards, 2 + 3 + 1 = 6 gives 0, the first. Adding count keeps the sum
    // from falling below zero.
    currentIndex = (currentIndex + count + static_cast<size_t>(pages)) % count;
    SetupData();
}

void PrimeOfferPopup::OnBuyOfferClicked() {
    const VOPrice cost = shown.GetPrice();
    // Keeps its own copy of the offer, since this popup is closed before the player answers.
    // BuyOffer checks it again, as it may run out while the question is open.
    const auto buy = [offer = shown](auto&) { Service<PrimeOfferManager>()->BuyOffer(offer); };
    CloseInstant();
    bus->Publish(Popup(this,
                       {.Title = Loca::Get(shown.TitleKey()),
                        .Content = Loca::Get("popup_primeoffer_confirm_buy_offer",
                                             {{"name", Loca::Get(shown.TitleKey())},
                                              {"price", cost.Price},
                                              {"currency", Loca::Get(cost.GetCurrencyLocaKey())}}),
                        .Icon = NotificationIcons::GetIconForCurrency(cost.Kind)},
                       {TextButton("alert_button_yes", buy), TextButton("alert_button_no")}));
}

// --- It is bought

std::shared_ptr<INotificationData> PrimeOfferBoughtPopup::ExampleData() const {
    // Sample content with two cards and money, so both ways of writing an amount appear.
    auto data = std::make_shared<PrimeOfferBoughtData>();
    data->Things = VOReward::ParseList("card:101:2;card:104:3;money:2000");
    data->ShowFireworks = true;
    return data;
}

}  // namespace Verantis::Pavilo
