#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "backend/LastQuestion.h"
#include "core/Later.h"
#include "social/trade/TradeRecords.h"

namespace Verantis::Core {
class IBackendNotificationManager;
}

namespace Verantis::Pavilo {

class ICardManager;
class ICardPartManager;
class IPaymentManager;
class IStatistics;
class TradeService;
struct CancelOfferResponse;
struct TradeData;
struct TradeWish;

// The player's trade with parts of cards: what lies in the slots, and what others offer. Each answer of the back end
// brings both anew; TradeMessages.h tells of it.
class CardPartTradeManager : public InitializableService {
public:
    CardPartTradeManager(IMessageBus* bus, TradeService* service, IPaymentManager* payments,
                         ICardPartManager* cardPartManager, ICardManager* cardManager,
                         IBackendNotificationManager* notifications, IStatistics* statistics);

    InitPriority Priority() const override { return InitPriority::PostInit; }
    const std::vector<VOTradeSlot>& TradeSlots() const { return slots; }
    const std::vector<VOTradeOffer>& Offers() const { return offers; }
    size_t NewOffers() const { return newOffers.size(); }  // Of friends, whose news are unread.
    const VOTradeSlot* GetFirstEmptySlot() const;          // Null: none is free.

    // A trade in it is on its way: whoever goes on meanwhile takes the next one. Its answer asks for the slots anew.
    void Promise(const std::string& slot) { promised.insert(slot); }

    void RefreshTradeSlots();
    // To the slots and to the player's parts. News that come together ask once.
    void FindOutWhatHappened() { findingOut.Within(0); }
    void RefreshOffers();  // Those that were asked for last.
    void NoteNewOffer(int newsId, int offerId);
    int LookAtNewOffers();         // The latest one; 0: there is none.
    void NoteAsGone(int offerId);  // The player is being told, by the news or because they wanted to accept it.
    bool IsKnownAsGone(int offerId) const { return knownAsGone.contains(offerId); }
    // Who wants one of the own cards and gives one of the requested ones. In groups, like offers are one entry.
    void RefreshOffers(const std::vector<CardPointer>& ownCards, const std::vector<CardPointer>& requestedCards,
                       bool groupMode, bool onlyFriends);
    void DropOffers();  // The player looks for what doesn't exist.
    void GetInsertPrice();

    // All of them ask the player first.
    void Trade(const TradeWish& wish);
    void AcceptOffer(const VOTradeOffer& offer, const VOTradeSlot& slot);
    void DeclineOffer(int offerId);
    void CancelOffer(int offerId);
    void FinishTradeslotCooldown(const VOTradeSlot& slot);

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void AskForOffers(bool groupMode, bool onlyFriends, const std::vector<int>& offered,
                      const std::vector<int>& wanted);
    void ReceiveSlots(const std::vector<VOTradeSlot>& received);
    void ReceiveOffers(const std::vector<VOTradeOffer>& received);
    bool FindCards(VOTradeOffer& offer) const;
    void TellFailure();
    void OnCanceled(const CancelOfferResponse& answer);
    void ReceiveTrade(const TradeData& data);
    void AskAboutOffer(const std::string& title, const std::string& text, const std::function<void()>& confirmed);

    TradeService* service;
    IPaymentManager* payments;
    ICardPartManager* cardPartManager;
    ICardManager* cardManager;
    IBackendNotificationManager* notifications;
    IStatistics* statistics;
    std::vector<VOTradeSlot> slots;
    std::set<std::string> promised;
    std::vector<VOTradeOffer> offers;
    std::map<int, int> newOffers;  // By the news that tell of them.
    std::set<int> knownAsGone;
    std::function<void()> askAgain;  // For the offers that were asked for last.
    LastQuestion lastQuestion;
    Later findingOut;
};

}  // namespace Verantis::Pavilo
