#pragma once

#include <string>
#include <vector>

#include "cards/Card.h"

namespace Verantis::Pavilo {

// What a part card knows of the card that it is a part of.
class CardPartInfo : public ICardInfo {
public:
    CardPointer RedeemCard;           // Null while the catalogue doesn't know it.
    int Parts = 0;                    // That make it up.
    std::optional<int> MinimumParts;  // From so many on the others can be bought; none: never.
    int RedeemCardId = 0;
    bool Completable = false;
};

// Cards that are collected in parts: a part is a card of its own. Who has enough of them gets the whole card.
class ICardPartManager {
public:
    virtual ~ICardPartManager() = default;
    virtual const std::vector<CardPointer>& AllCardParts() const = 0;
    virtual CardPointer GetCard(int cardId) const = 0;  // Null for what is no part.
    virtual std::vector<CardPointer> GetUserCardParts() const = 0;
    // Parts of any rarity without one, of any type without a list; otherwise they come in the order of the types. The
    // text is looked for in the names of the whole cards.
    virtual std::vector<CardPointer> FilterCards(std::optional<CardRarity> rarity,
                                                 const std::optional<std::vector<CardType>>& types, bool ownedCardsOnly,
                                                 const std::string& text, bool onlyInTrade) const = 0;
    virtual void RetrieveCardParts() = 0;  // Asks the back end what the player has.

    virtual void RedeemCard(int cardId) = 0;                         // Makes the whole card, after a question.
    virtual VOPrice GetCompletePrice(const VOCard& card) const = 0;  // Of the parts that are missing.
    virtual void CompleteCard(const CardPointer& card) = 0;          // Buys them.
};

}  // namespace Verantis::Pavilo
