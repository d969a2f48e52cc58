/*
 * Shows the trade offers of others in pages, with filters that decide which ones are asked for. A
 * changed filter leads through UpdateSoon to UpdateOffers, which hands the cards to
 * CardPartTradeManager; when TradeOffersChangedMessage arrives, ShowOffers puts the manager's
 * offers into the list. The buttons depend on the chosen entry and on how many parts the player
 * has, so whatever changes either of them calls CheckButtonsEnabled afterwards. A timer keeps the
 * remaining times current and gives up a choice whose offer is over.
 */
#include "social/trade/OffersOverviewViewModel.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/parts/CardPartMessages.h"
#include "cards/parts/ICardPartManager.h"
#include "cards/parts/PartFilter.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/app/Application.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradePayments.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<TradeOfferEntry, OffersOverviewViewModel> knownOffersOverviewViewModel;

// --- An offer

void TradeOfferEntry::Bind(Bindings& bind) {
    bind("CardImage1", cardImage1)("CardImage2", cardImage2)("Count1", count1)("Count2", count2);
    bind("UpperLabel", upperLabel)("TimerLabel", timerLabel)("SelectedOverlay", selectedOverlay);
}

void TradeOfferEntry::SetData(const VOTradeOffer& shown) {
    offer = shown;
    cardImage1->SetCard(offer.Request);
    cardImage2->SetCard(offer.Offer);
    count1->SetText(std::to_string(offer.Request->Count()));
    count2->SetText(std::to_string(offer.Offer->Count()));
    // With an Amount of 0 or 1 the label names the partner; with 5 it tells the amount, as there
    // is no single offer to name.
    upperLabel->SetText(offer.Amount < 2 ? Loca::Get("trade_offer_from_user", {{"name", NameOfPartner(offer.Username)}})
                                         : Loca::Get("trade_offer_amount", {{"amount", offer.Amount}}));
    UpdateRemainingTime();
}

// What is over leaves its place free: the finger may be on its way to the next one.
void TradeOfferEntry::UpdateRemainingTime() {
    if (offer.IsOver()) return Host().SetActive(false);
    // An offer without an end gets an empty text, which also clears the time of an offer shown
    // here before.
    const auto& end = offer.ExpirationDeltaTime;
    timerLabel->SetText(end ? DateUtils::TimeSpanString(end->Remaining()) : "");
}

// --- The list

void OffersOverviewViewModel::Bind(Bindings& bind) {
    bind("Filter", filter)("TextFilter", textFilter)("Entries", entries)("NoOffersLabel", noOffersLabel);
    bind("RequestsFilter", requestsFilter)("AllFilter", allFilter)("FriendsFilter", friendsFilter);
    bind("AcceptOfferButton", acceptOfferButton)("OnAcceptOffer", &OffersOverviewViewModel::OnAcceptOffer);
    bind("TellWhatIsMissing", &OffersOverviewViewModel::TellWhatIsMissing);
    bind("DeclineOfferButton", declineOfferButton)("OnDeclineOffer", &OffersOverviewViewModel::OnDeclineOffer);
    bind("OnUpdateOffers", &OffersOverviewViewModel::UpdateSoon);
    bind("OfferSelected", &OffersOverviewViewModel::OfferSelected);
}

void OffersOverviewViewModel::Init() {
    // As long as this is true, UpdateSoon starts no timer. A value left from before would keep the
    // filters from asking.
    isWaiting = false;
    (BeginsWithAll ? allFilter : requestsFilter)->SetValue(true);
    friendsFilter->SetValue(false);
    textFilter->SetValue("");
    SayWhatIsSearched();
    filter->ShowAll();
    Listen(filter->Changed, &OffersOverviewViewModel::UpdateSoon);
    Listen<TradeOffersChangedMessage>([this] { ShowOffers(Service<CardPartTradeManager>()->Offers()); });
    // These four ask again at once: they go past the pause of UpdateSoon and leave lastUpdateTime
    // as it is.
    Listen<TradeOfferAcceptedMessage>(&OffersOverviewViewModel::UpdateOffers);
    Listen<TradeOfferDeclinedMessage>(&OffersOverviewViewModel::UpdateOffers);
    Listen<PaymentFailMessage<AcceptTradeOfferResponse>>(&OffersOverviewViewModel::UpdateOffers);
    Listen<PaymentFailMessage<InsertTradeOfferResponse>>(&OffersOverviewViewModel::UpdateOffers);
    Listen<CardPartsRetrievedMessage>([this] {  // Each offer tells how many the player has.
        entries.UpdateData(entries.Items(), entries.CurrentPageIndex());
        CheckButtonsEnabled();
    });
    // An empty list doesn't use up Wanted, which waits for the first real offers. ShowOffers turns
    // the label on here, so it has to be hidden after this call, not before.
    ShowOffers({});
    noOffersLabel->SetActive(false);  // Nobody knows yet.
    UpdateOffers();
    StartTimer(1);
}

void OffersOverviewViewModel::OnTimerTick() {
    for (TradeOfferEntry* entry : entries.GetComponents()) entry->UpdateRemainingTime();
    // UpdateRemainingTime only hides the entry. If the choice stayed, the buttons would still act
    // on an offer that is over.
    if (!entries.Chosen() || !entries.Chosen()->IsOver()) return;
    entries.Choose(nullptr);
    CheckButtonsEnabled();
}

// In the first tab players choose by what they can spare, in the other one by what they lack.
void OffersOverviewViewModel::SayWhatIsSearched() {
    textFilter->SetPlaceholder(requestsFilter->Value() ? "trade_offers_search_given" : "trade_offers_search_wanted");
}

// The first change starts the wait, later ones only go back to the first page. With a last
// question at 100, a change at 102 waits 3 seconds and one at 110 none. The filters are read when
// the wait ends, so the question has their latest state.
void OffersOverviewViewModel::UpdateSoon() {
    constexpr double Pause = 5;
    SayWhatIsSearched();
    entries.JumpToPage(0);
    if (std::exchange(isWaiting, true)) return;
    After(std::max(0.0, lastUpdateTime + Pause - RealTime()), [this] {
        isWaiting = false;
        lastUpdateTime = RealTime();
        UpdateOffers();
    });
}

// The filters are about what the player gives, or about what others do.
void OffersOverviewViewModel::UpdateOffers() {
    const bool byRequest = requestsFilter->Value();
    const bool onlyFriends = friendsFilter->Value();
    const std::string text = textFilter->Value();
    const std::vector<CardPointer> all = Service<ICardPartManager>()->FilterCards({}, {}, false, "", true);
    const std::vector<CardPointer> chosen = filter->Filter(byRequest, text, true);
    // With no card chosen there is nothing to ask for, and the old offers are dropped. The
    // exception is the first tab without a search text: there the question is sent even with an
    // empty list of requested cards.
    if (chosen.empty() && (!byRequest || !text.empty())) return Service<CardPartTradeManager>()->DropOffers();
    // The tab decides which side the filter narrows: the cards requested in the first one, the
    // cards offered in the other. The opposite side takes all cards.
    Service<CardPartTradeManager>()->RefreshOffers(byRequest ? chosen : all, byRequest ? all : chosen, !onlyFriends,
                                                   onlyFriends);
}

// They may have been asked for again by themselves: the player stays where they are.
void OffersOverviewViewModel::ShowOffers(std::vector<VOTradeOffer> offers) {
    // Has to come before the offers are moved into the list, as they can't be counted here
    // afterwards.
    noOffersLabel->SetActive(offers.empty());
    entries.UpdateData(std::move(offers), entries.CurrentPageIndex());
    if (Wanted != 0 && !entries.Items().empty()) {
        // Wanted is set to 0 as it is read, so it counts for the first list with offers only.
        // Later refreshes then leave the player's own choice alone, even if the wanted offer
        // wasn't found.
        const auto isWanted = [id = std::exchange(Wanted, 0)](const VOTradeOffer& offer) { return offer.Id == id; };
        entries.Choose(entries.JumpToItem(isWanted));
    }
    CheckButtonsEnabled();
}

void OffersOverviewViewModel::OfferSelected(SceneObject& control) {
    entries.Choose(entries.ItemOf(control));
    CheckButtonsEnabled();
}

void OffersOverviewViewModel::CheckButtonsEnabled() {
    const VOTradeOffer* offer = entries.Chosen();
    // A random request names no certain part to give, so it can't be accepted from here; nor can
    // one for a part of which the player has none.
    acceptOfferButton->SetUsable(offer && !offer->Request->IsRandom && offer->Request->Count() > 0);
    declineOfferButton->Host().SetActive(offer && offer->IsPersonalOffer);
}

void OffersOverviewViewModel::OnDeclineOffer() {
    if (entries.Chosen()) Service<CardPartTradeManager>()->DeclineOffer(entries.Chosen()->Id);
}

void OffersOverviewViewModel::TellWhatIsMissing() {
    const VOTradeOffer* offer = entries.Chosen();
    // A random request has no single card that could be named as missing.
    if (!offer || offer->Request->IsRandom) return;
    bus->Publish(Popup(this, {.Title = Loca::Get("trade_offers_accept"),
                              .Content = Loca::Get("trade_offers_lack", {{"card", offer->Request->Translation()}}),
                              .Picture = CardImage::Of(offer->Request)}));
}

void OffersOverviewViewModel::OnAcceptOffer() {
    const VOTradeOffer* offer = entries.Chosen();
    if (!offer) return;
    const Service<CardPartTradeManager> trade;
    // Accepting takes up a slot, so the first empty one goes along with the offer. Without one, a
    // popup says so and nothing is sent.
    if (const VOTradeSlot* slot = trade->GetFirstEmptySlot()) return trade->AcceptOffer(*offer, *slot);
    bus->Publish(Popup(this, {.Title = Loca::Get("title_no_empty_tradeslot"),
                              .Content = Loca::Get("text_no_empty_tradeslot"),
                              .Icon = "error"}));
}

}  // namespace Verantis::Pavilo
