/*
 * Holds the player's trade slots and the offers of others, and carries out trades with them.
 * Requests go out through TradeService or, for those run as payments, IPaymentManager;
 * InitializeSelf ties most answers to methods that take them in and publish a message. Received
 * slots and offers replace the old ones as a whole. Where the outcome is unclear,
 * FindOutWhatHappened asks for parts and slots again. askAgain holds the last question for offers
 * so that it can be repeated, and promised holds slots whose trade is on its way.
 */
#include "social/trade/CardPartTradeManager.h"

#include <algorithm>

#include "backend/JsonCall.h"
#include "backend/Statistics.h"
#include "cards/CardMessages.h"
#include "cards/CardUtils.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceManager.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradePayments.h"
#include "social/trade/TradePopups.h"
#include "social/trade/TradeWindow.h"
#include "store/IPaymentManager.h"
#include "ui/popups/IBackendNotificationManager.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<CardPartTradeManager> offerCardPartTradeManager;

CardPartTradeManager::CardPartTradeManager(IMessageBus* bus, TradeService* service, IPaymentManager* payments,
                                           ICardPartManager* cardPartManager, ICardManager* cardManager,
                                           IBackendNotificationManager* notifications, IStatistics* statistics)
    : InitializableService(bus),
      service(service),
      payments(payments),
      cardPartManager(cardPartManager),
      cardManager(cardManager),
      notifications(notifications),
      statistics(statistics),
      findingOut(this, [this] {
          // The constructor's parameter of the same name hides the member here and isn't captured,
          // hence this->.
          this->cardPartManager->RetrieveCardParts();
          RefreshTradeSlots();
      }) {
    statistics->AddTaskStat("trade", {StatisticTypes::Traded});
}

void CardPartTradeManager::InitializeSelf() {
    Listen(service->getTradeSlots.OnComplete, &CardPartTradeManager::ReceiveSlots);
    Listen(service->cancelOffer.OnComplete, &CardPartTradeManager::OnCanceled);
    // The offer may be gone even though the call failed, so the state is fetched as well.
    Listen(service->cancelOffer.OnError, [this] {
        TellFailure();
        FindOutWhatHappened();
    });
    Listen(service->declineOffer.OnComplete, [this] { bus->Publish(TradeOfferDeclinedMessage(this)); });
    Listen(service->declineOffer.OnError, &CardPartTradeManager::TellFailure);
    Listen(service->getInsertPrice.OnComplete, [this](const GetInsertPriceResponse& answer) {
        bus->Publish(InsertPriceReceivedMessage(this, answer.Identifier, answer.Price));
    });
    Listen<PaymentSuccessMessage<AcceptTradeOfferResponse>>([this](const auto& message) {
        ReceiveTrade(message.Response.Data);
        bus->Publish(TradeOfferAcceptedMessage(this));
    });
    Listen<PaymentSuccessMessage<InsertTradeOfferResponse>>([this](const auto& message) {
        ReceiveTrade(message.Response.Data);
        bus->Publish(TradeOfferInserted(this, message.Response.Data.Traded));
    });
    // For a cooldown the slots alone are asked for, whether the payment worked or not; a trade
    // that fails asks for the parts, too.
    Listen<PaymentSuccessMessage<FinishTradeslotCooldownResponse>>(&CardPartTradeManager::RefreshTradeSlots);
    Listen<PaymentFailMessage<AcceptTradeOfferResponse>>(&CardPartTradeManager::FindOutWhatHappened);
    Listen<PaymentFailMessage<InsertTradeOfferResponse>>(&CardPartTradeManager::FindOutWhatHappened);
    Listen<PaymentFailMessage<FinishTradeslotCooldownResponse>>(&CardPartTradeManager::RefreshTradeSlots);
    // ReceiveSlots drops slots whose cards can't be found, so they are asked for again once cards
    // have come.
    Listen<AllCardsReceivedMessage>(&CardPartTradeManager::RefreshTradeSlots);
    Listen<NewsReadMessage>([this](const auto& news) {  // The player has decided, or the friend has taken it back.
        // News that belong to no noted offer change nothing, so nothing is published.
        if (newOffers.erase(news.Id) > 0) bus->Publish(NewTradeOffersMessage(this));
    });
    RefreshTradeSlots();
}

void CardPartTradeManager::DeInitializeSelf() {
    slots.clear();
    offers.clear();
    newOffers.clear();
    knownAsGone.clear();
    askAgain = nullptr;
}

// --- Slots and offers

const VOTradeSlot* CardPartTradeManager::GetFirstEmptySlot() const {
    // A slot that is over counts as free, a promised one doesn't. The pointer goes into slots and
    // is invalid after the next ReceiveSlots.
    const auto found = std::ranges::find_if(slots, [this](const VOTradeSlot& slot) {
        return (slot.IsEmpty() || slot.IsOver()) && !promised.contains(slot.Identifier);
    });
    return found == slots.end() ? nullptr : &*found;
}

void CardPartTradeManager::RefreshTradeSlots() { service->getTradeSlots(); }

static std::vector<int> IdsOf(const std::vector<CardPointer>& cards) {
    std::vector<int> ids;
    ids.reserve(cards.size());
    for (const CardPointer& card : cards) ids.push_back(card->Id);
    return ids;
}

void CardPartTradeManager::RefreshOffers() {
    if (askAgain) return askAgain();
    AskForOffers(true, false, IdsOf(cardPartManager->GetUserCardParts()), IdsOf(cardPartManager->AllCardParts()));
}

void CardPartTradeManager::NoteNewOffer(int newsId, int offerId) {
    newOffers[newsId] = offerId;
    bus->Publish(NewTradeOffersMessage(this));
}

int CardPartTradeManager::LookAtNewOffers() {
    // The map is sorted by news id, so the last entry has the highest: with news 7 for offer 40
    // and news 9 for offer 38, it is 38. It has to be read before the map is cleared.
    const int latest = newOffers.empty() ? 0 : newOffers.rbegin()->second;
    newOffers.clear();
    bus->Publish(NewTradeOffersMessage(this));
    return latest;
}

void CardPartTradeManager::NoteAsGone(int offerId) {
    knownAsGone.insert(offerId);
    // Without an open window the offer stays in the list until the next question; IsKnownAsGone
    // tells of it meanwhile.
    if (Navigator::IsOpen(TypeId::Of<TradeWindow>())) RefreshOffers();
}

// What the player requests is the others' own.
void CardPartTradeManager::RefreshOffers(const std::vector<CardPointer>& ownCards,
                                         const std::vector<CardPointer>& requestedCards, bool groupMode,
                                         bool onlyFriends) {
    // The ids are copied into the closure, as it outlives the arguments and is called again by the
    // RefreshOffers without any.
    askAgain = [=, this, offered = IdsOf(requestedCards), wanted = IdsOf(ownCards)] {
        AskForOffers(groupMode, onlyFriends, offered, wanted);
    };
    askAgain();
}

void CardPartTradeManager::DropOffers() {
    // An answer still on its way would otherwise fill the list again.
    lastQuestion.Drop();
    askAgain = [this] { ReceiveOffers({}); };
    askAgain();
}

void CardPartTradeManager::AskForOffers(bool groupMode, bool onlyFriends, const std::vector<int>& offered,
                                        const std::vector<int>& wanted) {
    // An earlier question may be answered after a later one; lastQuestion keeps such an answer out
    // of the list. A failure leaves the offers as they are.
    const auto receive = lastQuestion.Only([this](const auto& received) { ReceiveOffers(received); });
    const auto fail = [this](const WebError&) { TellFailure(); };
    service->getOffers.Call(this, receive, fail, groupMode, onlyFriends, true, offered, wanted);
}

void CardPartTradeManager::GetInsertPrice() { service->getInsertPrice(); }

void CardPartTradeManager::ReceiveSlots(const std::vector<VOTradeSlot>& received) {
    slots.clear();
    if (!JsonCall::IsPaymentUnderWay()) promised.clear();  // Another trade may still be on its way.
    for (VOTradeSlot slot : received) {
        // An OfferedCardId of 0 marks a slot without an offer, which has no cards to look up.
        // Others stay only if FindCards succeeds, which also fills in their cards; that is why
        // each slot is copied first.
        if (slot.Offer.OfferedCardId == 0 || FindCards(slot.Offer)) slots.push_back(std::move(slot));
    }
    bus->Publish(TradeSlotsChangedMessage(this));
}

void CardPartTradeManager::ReceiveOffers(const std::vector<VOTradeOffer>& received) {
    offers.clear();
    for (VOTradeOffer each : received) {
        if (FindCards(each)) offers.push_back(std::move(each));
    }
    bus->Publish(TradeOffersChangedMessage(this));
}

bool CardPartTradeManager::FindCards(VOTradeOffer& found) const {
    // The offered card comes first, since RandomPart needs it when no card is requested. If it is
    // unknown, Request isn't set here and the offer is refused.
    found.Offer = cardPartManager->GetCard(found.OfferedCardId);
    if (found.Offer) {
        found.Request =
            found.RequestedCardId ? cardPartManager->GetCard(*found.RequestedCardId) : RandomPart(*found.Offer);
    }
    if (found.Request) return true;
    Logger::Log("[Trade]An offer names an unknown card: " + std::to_string(found.Id), LogLevel::Warning);
    return false;
}

// --- Trading

void CardPartTradeManager::Trade(const TradeWish& wish) {
    payments->ExecuteRequest(std::make_shared<InsertTradeOfferRequest>(wish));
}

void CardPartTradeManager::AcceptOffer(const VOTradeOffer& accepted, const VOTradeSlot& slot) {
    // Without a positive id, the player makes the mirrored offer instead: if the other gives A for
    // B, the wish offers B for A, with FailIfNoMatch set.
    if (accepted.Id > 0) {
        return payments->ExecuteRequest(std::make_shared<AcceptTradeOfferRequest>(accepted, slot));
    }
    Trade({.Offer = accepted.Request, .Request = accepted.Offer, .Slot = slot, .FailIfNoMatch = true});
}

void CardPartTradeManager::FinishTradeslotCooldown(const VOTradeSlot& slot) {
    payments->ExecuteRequest(std::make_shared<FinishTradeslotCooldownRequest>(slot));
}

void CardPartTradeManager::DeclineOffer(int offerId) {
    AskAboutOffer("trade_decline_offer_confirm", "trade_decline_offer_confirm",
                  [this, offerId] { service->declineOffer(offerId); });
}

void CardPartTradeManager::CancelOffer(int offerId) {
    // The price changes only the text of the question, not what is cancelled.
    const bool hasCost = std::ranges::any_of(
        slots, [offerId](const VOTradeSlot& slot) { return slot.Offer.Id == offerId && slot.Price.Price > 0; });
    AskAboutOffer("trade_cancel_offer_confirm",
                  hasCost ? "trade_cancel_offer_confirm_text_price" : "trade_cancel_offer_confirm_text",
                  [this, offerId] { service->cancelOffer(offerId); });
}

// The title gets _headline added, the text is used as it is. The button holds its own copy of
// confirmed, as it may be pressed long after this method has returned.
void CardPartTradeManager::AskAboutOffer(const std::string& title, const std::string& text,
                                         const std::function<void()>& confirmed) {
    bus->Publish(
        Popup(this, {.Title = Loca::Get(title + "_headline"), .Content = Loca::Get(text), .Icon = "error"},
              {TextButton("alert_button_yes", [confirmed](auto&) { confirmed(); }), TextButton("alert_button_no")}));
}

void CardPartTradeManager::TellFailure() { bus->Publish(ShowFailure(this)); }

void CardPartTradeManager::OnCanceled(const CancelOfferResponse& answer) {
    // Without the card in the answer there is nothing to update here, so parts and slots are asked
    // for instead.
    if (!answer.Success || !answer.Card) {
        notifications->RefreshNotifications();  // Somebody may have accepted it meanwhile.
        return FindOutWhatHappened();
    }
    cardManager->UpdateUserCard(*answer.Card);
    bus->Publish(TradeOfferCanceledMessage(this));
    RefreshTradeSlots();
}

void CardPartTradeManager::ReceiveTrade(const TradeData& data) {
    // An inserted offer already costs the player its card; only a completed trade has to name the
    // gained one, too.
    if (!data.LostCard || (data.Traded && !data.GainedCard)) return FindOutWhatHappened();
    cardManager->UpdateUserCard(*data.LostCard);
    RefreshTradeSlots();
    // The offer was only inserted; the rest is for a trade that has taken place.
    if (!data.Traded) return;
    cardManager->UpdateUserCard(*data.GainedCard);
    statistics->RefreshStat(StatisticTypes::Traded);
    auto shown = std::make_shared<TradeNotificationData>();
    shown->Title = Loca::Get("trade_cards_traded_headline");
    shown->Content = Loca::Get("trade_cards_traded_content");
    // The lost card comes first and the gained one second, which is why Request below is the
    // gained one. Both are looked up after their updates.
    shown->Cards = {cardManager->GetCard(data.LostCard->Id), cardManager->GetCard(data.GainedCard->Id),
                    Loca::Get("trade_traded_card"), Loca::Get("trade_gained_card")};
    bus->Publish(Popup<TradeNotification>(this, shown, {{TextButton("alert_button_ok")}}));
    const CardPointer& gained = shown->Cards.Request;
    // If the trade brought the last missing part, the card is redeemed at once.
    if (CardUtils::HasAllParts(gained)) cardPartManager->RedeemCard(gained->Id);
}

}  // namespace Verantis::Pavilo
