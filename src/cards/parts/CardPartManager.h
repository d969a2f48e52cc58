#pragma once

#include <optional>
#include <set>

#include "cards/parts/CardPartService.h"
#include "cards/parts/ICardPartManager.h"
#include "core/Initializer.h"
#include "core/WebError.h"
#include "ui/popups/Popups.h"

namespace Verantis::Pavilo {

class ICardManager;
class IPaymentManager;

class CardPartManager : public InitializableService, public ICardPartManager {
public:
    CardPartManager(IMessageBus* bus, CardPartService* service, ICardManager* cardManager, IPaymentManager* payments);

    const std::vector<CardPointer>& AllCardParts() const override { return parts; }
    std::vector<CardPointer> GetUserCardParts() const override;
    std::vector<CardPointer> GetCompleteParts() const override;
    bool FeedsLaboratory(const VOCard& whole) const override;
    CardPointer GetCard(int cardId) const override;
    std::vector<CardPointer> FilterCards(std::optional<CardRarity> rarity,
                                         const std::optional<std::vector<CardType>>& types, bool ownedCardsOnly,
                                         const std::string& text, bool onlyInTrade) const override;
    void RetrieveCardParts() override;

    void MarkTold(int cardId) override {
        if (complete) complete->insert(cardId);
    }
    void LetNewsGoFirst(int cardId) override { inNews = cardId; }
    void RedeemCard(int cardId) override;
    void CompleteCard(const CardPointer& card) override;
    void AskToCompleteCard(const CardPointer& card) override;
    VOPrice GetCompletePrice(const VOCard& card) const override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override { parts.clear(); }

private:
    void FindParts();
    void ReceiveHoldings(const std::vector<UserHasCardData>& holdings);
    void NoticeComplete();
    // As praise for what the player has just got, or as news, which wait for a pause.
    void TellOfComplete(const CardPointer& part, bool isPraise);
    void AskToForgoCard(const CardPointer& card);
    void OnRedeemConfirmed(const CardPointer& part);
    void OnRedeemed(const RedeemPartsResponse& answer);
    void OnProblem(const WebError& error);

    CardPartService* service;
    ICardManager* cardManager;
    IPaymentManager* payments;
    std::vector<CardPointer> parts;         // The catalogue's own cards.
    std::optional<std::set<int>> complete;  // Of them, those that make a card; none as long as nobody knows.
    int inNews = 0;                         // The part that has just come by a trade.
};

}  // namespace Verantis::Pavilo
