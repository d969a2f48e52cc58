#pragma once

#include <optional>
#include <string>
#include <vector>

#include "cards/Card.h"

namespace Verantis::Pavilo {

// What a part card knows of the card that it is a part of.
class CardPartInfo : public ICardInfo {
public:
    CardPointer RedeemCard;           // The whole card; null while the catalogue doesn't know it.
    int Parts = 0;                    // That make it up.
    std::optional<int> MinimumParts;  // Who has so many can buy the others; none: they are not for sale.
    int RedeemCardId = 0;
    bool Completable = false;
    float ShareOf(int count) const { return Parts > 0 ? static_cast<float>(count) / static_cast<float>(Parts) : 0; }
    void Fields(JsonFields& json) override {
        json("parts", Parts)("min_parts", MinimumParts)("redeem_card_id", RedeemCardId)("completable", Completable);
    }
};

// Cards that are collected in parts: each part is a card of its own, and who has enough of them gets the whole card.
class ICardPartManager {
public:
    virtual ~ICardPartManager() = default;

    // Lists are in the order of the catalogue, and empty until it is there.
    virtual const std::vector<CardPointer>& AllCardParts() const = 0;
    virtual std::vector<CardPointer> GetUserCardParts() const = 0;
    virtual std::vector<CardPointer> GetCompleteParts() const = 0;  // That should become a card.
    virtual bool FeedsLaboratory(const VOCard& whole) const = 0;    // Its further parts shouldn't.
    virtual CardPointer GetCard(int cardId) const = 0;              // Null for what is no part.
    // Parts of any rarity without one, and of any type without a list; with one they come in the order of its types.
    // The text is looked for in the names of the whole cards.
    virtual std::vector<CardPointer> FilterCards(std::optional<CardRarity> rarity,
                                                 const std::optional<std::vector<CardType>>& types, bool ownedCardsOnly,
                                                 const std::string& text, bool onlyInTrade) const = 0;
    virtual void RetrieveCardParts() = 0;  // Asks the back end what the player has.

    virtual void MarkTold(int cardId) = 0;        // Somebody else says that these parts make a card.
    virtual void LetNewsGoFirst(int cardId) = 0;  // They tell where this part has come from.
    virtual void RedeemCard(int cardId) = 0;      // Makes the whole card of its parts, after a question.
    // Buys the parts that are missing: at once, or after a question.
    virtual void CompleteCard(const CardPointer& card) = 0;
    virtual void AskToCompleteCard(const CardPointer& card) = 0;
    virtual VOPrice GetCompletePrice(const VOCard& card) const = 0;
};

}  // namespace Verantis::Pavilo
