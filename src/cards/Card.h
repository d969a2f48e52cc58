#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/Price.h"
#include "engine/base/Object.h"
#include "engine/data/JsonRecord.h"
#include "park/definitions/CardType.h"

namespace Verantis::Pavilo {

class VOCard;
struct UserHasCardData;
using CardPointer = std::shared_ptr<VOCard>;

// What a feature knows about a card: what a part completes, what breeding it takes.
class ICardInfo {
public:
    virtual ~ICardInfo() = default;
    virtual void Fields(JsonFields& /*json*/) {}
    static std::shared_ptr<ICardInfo> Create(const Json& record);  // Whoever knows such records reads it.
    std::weak_ptr<VOCard> Card;
};

// Feature data that the card bar can use by itself, without placing anything.
class SpecialCard : public ICardInfo {
public:
    virtual void UseSpecialCard(Object* sender) = 0;
};

// Everything that the player can own or place is a card. An entry of the catalogue also holds what the player has of
// it. The catalogue's cards are shared by the whole client; another catalogue brings new ones.
class VOCard : public Object, public std::enable_shared_from_this<VOCard> {
public:
    VOCard() = default;
    static std::unique_ptr<VOCard> Create(const Json& record);  // Null for what is no card.

    // --- The catalogue's
    int Id = 0;
    std::string Name;  // Technical: its texts and pictures are found by it.
    CardType Type = {};
    int Category = 0;  // Bits; their meaning depends on the type.
    std::optional<CardRarity> Rarity;
    int StackSize = 0;
    bool Unique = false;
    bool InShop = false;
    bool InTrade = false;
    bool InGiftshop = false;
    bool InBooster = false;
    int PlacementXp = 0;
    int ExcludeTerrainType = 0;
    std::string Dimension;  // Texts for tiles.
    std::string FreeSpace;
    VOPrice Price;
    std::optional<int> Parts;  // Of a part card: how many complete the card with the other id.
    std::optional<int> RedeemCardId;

    // --- The player's
    int Count() const { return count.value_or(0); }
    void SetCount(int value);  // UserCardChangedMessage follows when it differs.
    int LastAction = 0;        // When the count changed, in seconds since 1970.
    std::optional<int> XpCount;
    int Built = 0;
    bool ManuallyUnlocked = false;  // Paid for before its level.

    bool IsEmpty = false;   // A blank place in a list.
    bool IsRandom = false;  // Stands for any card of its rarity.

    int ReleaseXp() const;
    virtual std::string Translation() const;  // Its name, as the player reads it.
    virtual std::string Description() const;
    std::string ReplacedDescription() const;  // With the values that some kinds tell in it.

    void Update(const VOCard& card);       // Takes over what the player has.
    void FullyUpdate(const VOCard& card);  // And what the catalogue says.
    void UpdateUserHasCardInfos(const UserHasCardData& data);

    template <class Info>
    std::shared_ptr<Info> GetCardInfo() const {
        for (const auto& info : infos) {
            if (auto found = std::dynamic_pointer_cast<Info>(info)) return found;
        }
        return nullptr;
    }
    template <class Info>
    bool HasCardInfo() const {
        return GetCardInfo<Info>() != nullptr;
    }
    void AddCardInfo(std::shared_ptr<ICardInfo> info);

    void Fields(JsonFields& json);

private:
    friend struct StoredCard;
    std::optional<int> count;
    std::vector<std::shared_ptr<ICardInfo>> infos;
};

// A card by itself, as it is kept on the device: ReadJson<StoredCard>(text).Card
struct StoredCard {
    CardPointer Card = std::make_shared<VOCard>();
    void Fields(JsonFields& json);
    void AfterRead();
};

}  // namespace Verantis::Pavilo
