/*
 * Declares the keeper of the catalogue and of what the player has of it. Lookups read the two
 * containers at the end, requests go out through CardService, and the answers come back to the
 * private methods, which write into the shared card objects. Handlers for card infos should be
 * registered before the catalogue arrives, since its records are read once, on arrival.
 */
#pragma once

#include <unordered_map>
#include <vector>

#include "cards/CardRecords.h"
#include "cards/ICardManager.h"
#include "core/Later.h"
#include "ui/popups/IBackendNotificationManager.h"

namespace Verantis::Core {
class IUserManager;
}

namespace Verantis::Pavilo {

class CardService;
class IBalanceProvider;

class CardManager : public InitializableService, public ICardManager {
public:
    CardManager(IMessageBus* bus, CardService* service, IBalanceProvider* balances, IUserManager* users,
                IBackendNotificationManager* notifications);

    InitPriority Priority() const override { return InitPriority::PreInit; }

    // Stays false until at least one entry has been read without an error.
    bool HasCatalogue() const override { return !cards.empty(); }
    // A reference to the live list: a new catalogue empties and refills it, so iterators must not
    // be kept beyond that.
    const std::vector<CardPointer>& GetCards() const override { return cards; }
    std::vector<CardPointer> GetUserCards() const override;
    std::vector<CardPointer> GetShopCards() const override;
    std::vector<CardPointer> GetGuildCards() const override;
    std::vector<CardPointer> GetGiftShopCards() const override;

    // Null for an id that isn't in the catalogue, as with the three lookups below when nothing
    // matches.
    CardPointer GetCard(int cardId) const override;
    CardPointer GetCardByName(const std::string& name) const override;
    CardPointer GetCardByNameAndType(const std::string& name, CardType type) const override;
    CardPointer GetCardPartByRedeemId(int cardId) const override;

    void RefreshCards() override;
    void UpdateUserCard(const VOCard& card) override;
    void AddCardFromServer(const VOCard& card) override;
    void AddCard(const VOCard& card, int amount) override;

    void SellCard(const CardPointer& card) override;
    void SellCard(const CardPointer& card, int amount) override;
    void ReleaseCard(const CardPointer& card, int amount) override;
    std::optional<VOPrice> CalcUnlockPriceForCard(const VOCard& card) const override;
    void UnlockCard(const VOCard& card) override;

    void RegisterCardInfoHandler(CardInfoHandler handler) override { handlers.push_back(std::move(handler)); }
    std::shared_ptr<ICardInfo> ReadCardInfo(const Json& record) const override;

protected:
    void InitializeSelf() override;

private:
    void ReceiveCatalogue(const std::vector<CatalogueEntry>& entries);
    void AddToCatalogue(const CatalogueEntry& entry);
    void RefreshLibrary();
    void ReceiveLibrary(const GetLibraryCardsResponse& library);
    // Null stands for an answer that tells no holding, and leads to the library.
    void ReceiveHolding(const CardPointer& card);
    void CheckSoon();
    void OnCardSold(const GiveCardResponse& answer);
    void OnCardReleased(const GiveCardResponse& answer);
    void OnCardTrashed(const GiveCardResponse& answer);
    NotificationConfig OnFreeCards(const VOBackendNotification& notification);

    // These are handed in from outside and not freed here, so they must live as long as the
    // manager.
    CardService* service;
    IBalanceProvider* balances;
    IUserManager* users;

    std::vector<CardPointer> cards;  // The catalogue.
    // The same objects as in cards, for GetCard. Both must be filled and emptied together.
    std::unordered_map<int, CardPointer> cardsById;
    Later checking;
    // Empty until the back end has told it. CalcUnlockPriceForCard gives no price until then.
    std::optional<VOPrice> unlockPrice;
    // The order matters to ReadCardInfo, which stops at the first that answers.
    std::vector<CardInfoHandler> handlers;
};

}  // namespace Verantis::Pavilo
