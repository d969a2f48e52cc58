/*
 * Shows the player's slots and passes on what is done with them: choosing a free one, cancelling
 * an offer, or paying to end a rest. The trade manager owns the list; a message about changed
 * slots makes the page take it over again. A timer of one second keeps the shown times and prices
 * current and asks for fresh slots once a shown one has run out.
 */
#include "social/trade/TradeSlotSelection.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "engine/draw/Text.h"
#include "engine/widgets/Label.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/TradeMessages.h"
#include "ui/parts/CurrencyLabel.h"
#include "ui/parts/ToolTip.h"

namespace Verantis::Pavilo {

static const Views<TradeSlotViewModel, TradeSlotSelection> knownTradeSlotSelection;

// --- A slot

void TradeSlotViewModel::Bind(Bindings& bind) {
    bind("Empty", empty)("Occupied", occupied)("Cooldown", cooldown);
    bind("OfferCardImage", offerCardImage)("RequestCardImage", requestCardImage);
    bind("TradeType", tradeType)("TradeInfo", tradeInfo)("CooldownLabel", cooldownLabel);
    bind("InsertPrice", insertPrice)("SkipPrice", skipPrice);
}

void TradeSlotViewModel::SetData(const VOTradeSlot& shown) {
    // Kept as a copy, because UpdateRemainingTime and IsOver read it on later ticks. It has to be
    // set before the calls below, which use it too.
    slot = shown;
    const bool rests = slot.IsResting();
    // Exactly one of the three objects is active. Being empty comes first: a slot without an
    // offered card shows as empty even if its state says that it rests.
    empty->SetActive(slot.IsEmpty());
    occupied->SetActive(!slot.IsEmpty() && !rests);
    cooldown->SetActive(!slot.IsEmpty() && rests);
    insertPrice->SetPrice(slot.Price);
    insertPrice->Host().SetActive(slot.Price.Price > 0);
    // Cleared for each slot, so that a view reused for an empty one doesn't keep the tooltip of an
    // earlier offer.
    ToolTip::FindOrCreateToolTip(Host()).Text.clear();
    if (!slot.IsEmpty()) ShowOffer();
    UpdateRemainingTime();
}

// Only for a slot that isn't empty, as the cards are dereferenced for the tooltip.
void TradeSlotViewModel::ShowOffer() {
    const VOTradeOffer& offer = slot.Offer;
    offerCardImage->SetCard(offer.Offer);
    requestCardImage->SetCard(offer.Request);
    tradeType->SetText(offer.Username.empty()
                           ? Loca::Get("trade_slot_partner_any")
                           : Loca::Get("trade_slot_partner", {{"name", WithoutMarkup(offer.Username)}}));
    ToolTip::FindOrCreateToolTip(Host()).Text =
        Loca::Get(offer.Request->IsRandom ? "tt_trade_slot_any" : "tt_trade_slot",
                  {{"offer", offer.Offer->Translation()}, {"request", offer.Request->Translation()}});
}

void TradeSlotViewModel::UpdateRemainingTime() {
    if (slot.IsEmpty()) return;
    const auto& end = slot.End();
    // A time already past shows as 0 until fresh slots arrive, and so does a missing end.
    const std::string time = DateUtils::TimeSpanString(end ? std::max(0.0, end->Remaining()) : 0);
    cooldownLabel->SetText(time);
    // The price depends on the seconds left, so it is worked out anew on each tick.
    skipPrice->SetPrice(slot.FinishPrice());
    tradeInfo->SetText(slot.Offer.State == TradeStates::New ? Loca::Get("trade_active_time_left", {{"time", time}})
                                                            : slot.Offer.State);
}

// --- All of them

void TradeSlotSelection::Bind(Bindings& bind) {
    bind("Slots", slots)("SlotSelected", &TradeSlotSelection::SlotSelected);
    bind("CancelOffer", &TradeSlotSelection::CancelOffer)("OnFinishCooldown", &TradeSlotSelection::OnFinishCooldown);
}

void TradeSlotSelection::Init() {
    Listen<TradeSlotsChangedMessage>(&TradeSlotSelection::OnSlotsChanged);
    OnSlotsChanged();
    // The slots known so far are shown at once. The refresh comes after listening, so a change
    // that it announces isn't missed.
    Service<CardPartTradeManager>()->RefreshTradeSlots();
    StartTimer(1);
}

void TradeSlotSelection::OnSlotsChanged() {
    // Passing the current page keeps the player where they are when the slots change.
    slots.UpdateData(Service<CardPartTradeManager>()->TradeSlots(), slots.CurrentPageIndex());
}

void TradeSlotSelection::OnTimerTick() {
    constexpr int Patience = 10;
    const auto shown = slots.GetComponents();
    for (TradeSlotViewModel* slot : shown) slot->UpdateRemainingTime();
    // While a slot stays over, the refresh is repeated every ten ticks and not each second. The
    // first tick that finds one asks at once and sets 10; the next nine count down to 1, and the
    // tenth reaches 0 and may ask again.
    if (ticksToWait > 0) --ticksToWait;
    if (ticksToWait > 0 || std::ranges::none_of(shown, &TradeSlotViewModel::IsOver)) return;
    ticksToWait = Patience;
    Service<CardPartTradeManager>()->RefreshTradeSlots();
}

void TradeSlotSelection::SlotSelected(SceneObject& control) {
    const VOTradeSlot* slot = slots.ItemOf(control);
    // A control may belong to no slot, and an occupied slot can't take a new offer.
    if (!slot || !slot->IsEmpty()) return;
    // Has to be set before the event, since listeners fetch it with ChosenSlot.
    chosen = *slot;
    Chosen();
}

void TradeSlotSelection::CancelOffer(SceneObject& control) {
    if (const VOTradeSlot* slot = slots.ItemOf(control)) Service<CardPartTradeManager>()->CancelOffer(slot->Offer.Id);
}

// What is nearly over isn't sold any more.
void TradeSlotSelection::OnFinishCooldown(SceneObject& control) {
    constexpr int LeastSeconds = 5;
    const VOTradeSlot* slot = slots.ItemOf(control);
    // With 5 seconds left nothing happens; with 6 the request goes out.
    if (!slot || !slot->OccupiedDeltaTime || slot->OccupiedDeltaTime->GetRemainingSeconds() <= LeastSeconds) return;
    Service<CardPartTradeManager>()->FinishTradeslotCooldown(*slot);
}

}  // namespace Verantis::Pavilo
