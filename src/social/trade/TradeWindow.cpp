/*
 * Switches between the pages of the trade window and reacts to what the trade manager announces.
 * Init subscribes to the messages, picks the first page from the window action or from new offers,
 * and starts a timer that refreshes notifications. Page changes go through Show, which sets tab,
 * texts and visibility together. After a successful trade or a placed offer the window returns to
 * the parts, but only from the page where the player did it.
 */
#include "social/trade/TradeWindow.h"

#include <algorithm>

#include "cards/MissingBuilding.h"
#include "core/ILocalization.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkManager.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/OffersOverviewViewModel.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradePayments.h"
#include "social/trade/TradeSelection.h"
#include "social/trade/TradeSlotSelection.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<TradeWindow> knownTradeWindow;

void TradeWindow::Bind(Bindings& bind) {
    bind("PartsTab", partsTab)("OffersTab", offersTab)("SlotsTab", slotsTab);
    bind("PartsOverview", partsOverview)("TradeOffersSelection", offersOverview);
    bind("SlotSelection", slotSelection)("TradeSelection", tradeSelection);
    bind("Title", title)("AdvisorTitle", advisorTitle)("AdvisorContent", advisorContent);
    bind("ShowPartsOverview", &TradeWindow::ShowPartsOverview);
    bind("ShowTradeOffersSelection", &TradeWindow::ShowTradeOffersSelection);
    bind("ShowTradeSlotsOverview", &TradeWindow::ShowTradeSlotsOverview);
}

void TradeWindow::Init() {
    Listen<TradeOfferAcceptedMessage>([this] { ShowPartsAfter(*offersOverview); });
    Listen<TradeOfferInserted>([this](const auto& message) {
        // An inserted offer may be matched at once. Then the trade is already done, and the banner
        // about a new offer would be wrong.
        if (message.Traded) return ShowPartsAfter(*offersOverview);  // Offers that are alike are accepted so.
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("trade_create_offer_done"),
                                       .Content = Loca::Get("trade_create_offer_done_text"),
                                       .Icon = "icon_trade"}));
    });
    Listen<TradeSlotsChangedMessage>([this] {
        const auto& slots = Service<CardPartTradeManager>()->TradeSlots();
        // Looks up the slot of the new offer by its id, because tradeSelection holds a copy from
        // before the offer was put in. If no slot was chosen yet, its page isn't open and
        // ShowPartsAfter does nothing.
        const auto slot = std::ranges::find(slots, tradeSelection->Slot.Id, &VOTradeSlot::Id);
        if (slot != slots.end() && !slot->IsEmpty()) ShowPartsAfter(*tradeSelection);  // The offer is in.
    });
    Listen(slotSelection->Chosen, &TradeWindow::ShowTradeSelection);
    // An action with a CardId opens the parts, and new offers aren't looked at. Any other action
    // opens the offers, even with an OfferId of 0. Without an action the offers open only if
    // LookAtNewOffers gives something other than 0.
    const bool looksForPart = WindowAction && WindowAction->CardId != 0;
    const int newOffer = looksForPart ? 0 : Service<CardPartTradeManager>()->LookAtNewOffers();
    const bool showsOffers = !looksForPart && (WindowAction || newOffer != 0);
    // Both values are set before the page is shown, so it can start with them. An action's OfferId
    // goes before a new offer, even if it is 0.
    offersOverview->BeginsWithAll = showsOffers;  // A friend may want what the player lacks.
    offersOverview->Wanted = WindowAction ? WindowAction->OfferId : newOffer;
    showsOffers ? ShowTradeOffersSelection() : ShowPartsOverview();
    constexpr float SecondsToAskAgain = 8;
    StartTimer(SecondsToAskAgain);
    // Refreshes right away, as the first tick would come only after 8 seconds.
    OnTimerTick();
}

// Who looks here waits for an answer.
void TradeWindow::OnTimerTick() { Service<IBackendNotificationManager>()->RefreshNotifications(); }

void TradeWindow::ShowPartsOverview() {
    Show(partsOverview, partsTab,
         {"trade_parts_overview_headline", "trade_parts_overview_advisor_headline",
          "trade_parts_overview_advisor_content"});
}

// The answer may be late: who has gone on to another page stays there.
void TradeWindow::ShowPartsAfter(const ViewModelBehavior& page) {
    // Tells by the active object whether the page is still the open one.
    if (page.Host().Active()) ShowPartsOverview();
}

void TradeWindow::ShowTradeOffersSelection() {
    Show(&offersOverview->Host(), offersTab,
         {"trade_parts_overview_headline", "trade_selection_headline", "trade_selection_advisor_content"});
    // The page is shown first, so the question about the building appears over it and the player
    // sees what it is about.
    CheckRights();
}

void TradeWindow::ShowTradeSlotsOverview() {
    Show(&slotSelection->Host(), slotsTab,
         {"trade_overview_headline", "trade_overview_advisor_headline", "trade_overview_advisor_content"});
    CheckRights();
}

void TradeWindow::ShowTradeSelection() {
    // Copied before the page appears, because the offer made there is for this slot. The page
    // belongs to the slots, so their tab stays on.
    tradeSelection->Slot = slotSelection->ChosenSlot();
    Show(&tradeSelection->Host(), slotsTab,
         {"trade_request_headline", "trade_request_advisor_headline", "trade_request_advisor_content"});
}

void TradeWindow::AcceptTradeConfirm(const VOTradeOffer& offer) {
    const Service<CardPartTradeManager> trade;
    if (const VOTradeSlot* slot = trade->GetFirstEmptySlot()) {
        // The sides are swapped. If the other player gives A for B, this player gives B and wants
        // A. The trade takes up an empty slot like an offer of the player's own.
        return trade->Trade({.Offer = offer.Request, .Request = offer.Offer, .Slot = *slot});
    }
    bus->Publish(Popup(
        this,
        {.Title = Loca::Get("trade_title_no_slot"), .Content = Loca::Get("trade_content_no_slot"), .Icon = "error"}));
}

void TradeWindow::Show(const Ref<SceneObject>& page, const Ref<Toggle>& tab, const Texts& texts) {
    tab->SetValue(true);
    title->SetKey(texts.Title);
    advisorTitle->SetKey(texts.AdvisorTitle);
    advisorContent->SetKey(texts.AdvisorContent);
    // Compares addresses, so page has to be one of these four; with another object all of them
    // would be switched off.
    for (SceneObject* each :
         {partsOverview.Get(), &offersOverview->Host(), &slotSelection->Host(), &tradeSelection->Host()}) {
        each->SetActive(each == page.Get());
    }
}

void TradeWindow::CheckRights() {
    // Nothing is asked once the player's own park has a finished Transport building. Otherwise the
    // callback lets the question close this window.
    if (Service<IInstanceManager>()->Own().Park->HasFinished(BuildingType::Transport)) return;
    AskForBuilding(*this, BuildingType::Transport, "trade_unlock_feature", [this] { OnCloseClicked(); });
}

}  // namespace Verantis::Pavilo
