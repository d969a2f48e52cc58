#pragma once

#include <memory>
#include <string>
#include <vector>

#include "cards/Card.h"
#include "engine/data/EnumNames.h"
#include "engine/data/Json.h"
#include "tasks/mini/MiniTaskRecords.h"

namespace Verantis::Pavilo {

enum class RewardType {
    Money = 0,
    Premium = 1,
    Booster = 2,
    Card = 3,
    RandomCard = 4,
    RandomCardLevel = 5,
    Cardset = 6,
    GiftCard = 7,
    Xp = 8,
    Animal = 9,
    StoredMoney = 10,  // In the till at the entrance.
    UserTask = 11,
};
ENUM_NAMES(RewardType, Money, Premium, Booster, Card, RandomCard, RandomCardLevel, Cardset, GiftCard, Xp, Animal,
           StoredMoney, UserTask)

// What the player gets for a level, a task, an achievement and the like. The back end has booked it already: here it is
// shown, and what the client knows of the player follows.
struct VOReward {
    RewardType Type = RewardType::Money;
    int Value = 0;     // Coins, experience, the kind of booster (1 to 3), or the id of a card.
    int Amount = 1;    // Of that card. One that is sent whole comes once.
    std::string Text;  // A value that is no number.
    std::vector<int> Gifts;
    CardPointer Card;              // Where the back end sent the whole card.
    UserMiniTaskPointer UserTask;  // May be null.

    bool IsCard() const { return Card || Type == RewardType::Card; }
    CardPointer FindCard() const;  // In the catalogue; null when it has none such.
    std::string Name() const;      // Of cards and boosters; empty for all else.

    // The forms in which rewards come: {"type": "card", "value": "812", "amount": "3"}; a text "money:500"; several of
    // them, "money:500;card:812:3". Reading throws JsonError or std::invalid_argument for an unknown type.
    void FromJson(const Json& json);
    static VOReward ParseReward(const std::string& text);
    static std::vector<VOReward> ParseList(const std::string& text);  // Pieces that make no sense are skipped.
};

// Rewards of an answer, {"rewards": [...], "balance_gain": 5}. Those that make no sense are skipped.
std::vector<VOReward> ReadRewards(const Json& list);

// What a level brings.
struct LevelupRewardData {
    int Level = 0;
    int Money = 0;
    std::vector<VOReward> Rewards;
    void FromJson(const Json& json);
};

// What the next level brings.
struct GetLevelUnlockRewardsResponse {
    int OldLevel = 0;
    int NewLevel = 0;
    std::vector<LevelupRewardData> Rewards;
    std::vector<CardPointer> UnlockedCards;
    void FromJson(const Json& json);
};

// A level that the player has reached.
struct LevelUpInfo {
    int NewLevel = 0;
    int Money = 0;
    int Premium = 0;
    std::vector<CardPointer> Cards;
    std::vector<VOReward> Rewards;
    void FromJson(const Json& json);
    LevelUpInfo& operator+=(const LevelUpInfo& other);  // Both at once.
};

}  // namespace Verantis::Pavilo
