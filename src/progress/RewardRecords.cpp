/*
 * Turns the back end's Json and short texts into records of rewards and levels, and finds the
 * cards and names that belong to them. Reading one reward throws when its type is unknown; lists
 * go through ReadEach, which logs the failure and carries on. Card ids are looked up in the card
 * manager while reading, so the catalogue has to be there before the answers are read.
 */
#include "progress/RewardRecords.h"

#include <algorithm>
#include <stdexcept>

#include "cards/ICardManager.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/data/JsonRecord.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

static RewardType ReadType(const std::string& name) {
    if (const auto type = ParseEnum<RewardType>(name, IgnoreCase)) return *type;
    throw std::invalid_argument("StoryTask RewardType not implemented! " + name);
}

CardPointer VOReward::FindCard() const {
    // Of a card that was sent whole only the Id is used, and the catalogue's own card is returned.
    // Rewards that are no card ask for id 0.
    return Service<ICardManager>()->GetCard(Card ? Card->Id : IsCard() ? Value : 0);
}

std::string VOReward::Name() const {
    const std::string quality = "booster_quality_" + std::to_string(Value);
    if (Type == RewardType::Booster) return Loca::Get("booster_name", {{"quality", Loca::Get(quality)}});
    const CardPointer card = FindCard();
    // Three of a card give "3x " and its name, a single one the name alone.
    return card ? (Amount > 1 ? std::to_string(Amount) + "x " : "") + card->Translation() : "";
}

// --- Wire forms

void VOReward::FromJson(const Json& json) {
    // The type comes first because it decides how the value is read.
    Type = ReadType(json["type"].Text());
    const Json value = json["value"];
    const bool isList = value.GetType() == Json::Type::List;
    if (Type == RewardType::UserTask) {
        // A task may come bare or as the first item of a list. An empty list is no object, so
        // UserTask stays null.
        const Json task = isList && value.Size() > 0 ? value[0] : value;
        if (task.IsObject()) UserTask = task.As<UserMiniTaskPointer>();
    } else if (value.IsObject()) {
        Card = value.As<CardPointer>();
    } else if (isList) {
        Gifts = value.As<std::vector<int>>();
    } else if (const auto number = ParseWhole(value.Text())) {
        Value = static_cast<int>(*number);
    } else {
        Text = value.Text();
    }
    if (json["amount"] && !Card) Amount = static_cast<int>(json["amount"].Whole());
}

VOReward VOReward::ParseReward(const std::string& text) {
    const std::vector<std::string> parts = Split(text, ':');
    // "card:812:3" gives Value 812 and Amount 3, "money:500" leaves Amount at 1. A part that is no
    // number falls back to 0 or 1.
    VOReward reward{.Type = ReadType(parts.front())};
    if (parts.size() > 1) reward.Value = static_cast<int>(ParseWhole(parts[1]).value_or(0));
    if (parts.size() > 2) reward.Amount = static_cast<int>(ParseWhole(parts[2]).value_or(1));
    return reward;
}

// Keeps the order of the list. An item whose reader throws costs only itself, not the whole
// answer.
template <class List, class Read>
static std::vector<VOReward> ReadEach(const List& list, Read read) {
    std::vector<VOReward> rewards;
    for (const auto& item : list) {
        try {
            rewards.push_back(read(item));
        } catch (const std::exception& error) {
            Logger::Log(std::string("[Rewards]") + error.what(), LogLevel::Warning);
        }
    }
    return rewards;
}

std::vector<VOReward> VOReward::ParseList(const std::string& text) {
    std::vector<std::string> pieces = Split(text, ';');
    // A closing semicolon, as in "money:500;", leaves an empty piece that would otherwise be
    // logged as an unknown type.
    std::erase(pieces, "");
    return ReadEach(pieces, ParseReward);
}

std::vector<VOReward> ReadRewards(const Json& list) {
    return ReadEach(list.Items(), [](const Json& item) { return item.As<VOReward>(); });
}

// --- Levels

static std::vector<CardPointer> ReadCards(const Json& list) {
    std::vector<CardPointer> cards;
    for (const Json& item : list.Items()) {
        // Items may be plain ids or objects with an "id". Ids that the catalogue doesn't know are
        // left out silently.
        const int id = static_cast<int>((item.IsObject() ? item["id"] : item).Whole());
        if (const CardPointer card = Service<ICardManager>()->GetCard(id)) cards.push_back(card);
    }
    return cards;
}

void LevelupRewardData::FromJson(const Json& json) {
    Level = static_cast<int>(json["level"].Whole());
    Money = static_cast<int>(json["money"].Whole());
    // Here the rewards are one text, unlike the Json list that LevelUpInfo reads.
    Rewards = VOReward::ParseList(json["reward"].Text());
}

void GetLevelUnlockRewardsResponse::FromJson(const Json& json) {
    OldLevel = static_cast<int>(json["old_level"].Whole());
    NewLevel = static_cast<int>(json["new_level"].Whole());
    Rewards = json["rewards"].As<std::vector<LevelupRewardData>>();
    UnlockedCards = ReadCards(json["cards"]);
}

void LevelUpInfo::FromJson(const Json& json) {
    NewLevel = static_cast<int>(json["new_level"].Whole());
    Money = static_cast<int>(json["money_granted"].Whole());
    Premium = static_cast<int>(json["premium_granted"].Whole());
    Cards = ReadCards(json["cards"]);
    Rewards = ReadRewards(json["rewards"]);
}

LevelUpInfo& LevelUpInfo::operator+=(const LevelUpInfo& other) {
    // Level 5 with 100 coins and level 6 with 50 become level 6 with 150. Cards and rewards are
    // appended, so the same card may appear twice.
    NewLevel = std::max(NewLevel, other.NewLevel);
    Money += other.Money;
    Premium += other.Premium;
    Cards.insert(Cards.end(), other.Cards.begin(), other.Cards.end());
    Rewards.insert(Rewards.end(), other.Rewards.begin(), other.Rewards.end());
    return *this;
}

}  // namespace Verantis::Pavilo
