#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "cards/Card.h"

namespace Verantis::Pavilo {

// Reads what a feature knows about a card from its record in the catalogue; null: the card is none of its business.
using CardInfoHandler = std::function<std::shared_ptr<ICardInfo>(const Json& record)>;

// Holds the catalogue and what the player has of it.
class ICardManager {
public:
    virtual ~ICardManager() = default;

    virtual bool HasCatalogue() const = 0;
    virtual const std::vector<CardPointer>& GetCards() const = 0;  // In the catalogue's order, as all lists.
    virtual std::vector<CardPointer> GetUserCards() const = 0;     // Held or unlocked, without parts.
    virtual std::vector<CardPointer> GetShopCards() const = 0;
    virtual std::vector<CardPointer> GetGuildCards() const = 0;
    virtual std::vector<CardPointer> GetGiftShopCards() const = 0;

    // Null when there is none.
    virtual CardPointer GetCard(int cardId) const = 0;
    virtual CardPointer GetCardByName(const std::string& name) const = 0;
    virtual CardPointer GetCardByNameAndType(const std::string& name, CardType type) const = 0;
    virtual CardPointer GetCardPartByRedeemId(int cardId) const = 0;

    virtual void RefreshCards() = 0;                           // Asks for the whole catalogue again.
    virtual void UpdateUserCard(const VOCard& card) = 0;       // What the player has, as it came with an answer.
    virtual void AddCardFromServer(const VOCard& card) = 0;    // Likewise; money cards change the balance.
    virtual void AddCard(const VOCard& card, int amount) = 0;  // Only here: the back end knows already.

    virtual void SellCard(const CardPointer& card) = 0;  // Asks how many.
    virtual void SellCard(const CardPointer& card, int amount) = 0;
    virtual void ReleaseCard(const CardPointer& card, int amount) = 0;
    virtual std::optional<VOPrice> CalcUnlockPriceForCard(const VOCard& card) const = 0;  // None: not known yet.
    virtual void UnlockCard(const VOCard& card) = 0;

    virtual void RegisterCardInfoHandler(CardInfoHandler handler) = 0;
    virtual std::shared_ptr<ICardInfo> ReadCardInfo(const Json& record) const = 0;  // By the first who knows it.
};

}  // namespace Verantis::Pavilo
