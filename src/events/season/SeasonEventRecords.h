#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/Balance.h"
#include "core/DeltaTime.h"
#include "progress/RewardRecords.h"

// What the back end tells about the event of the season.
namespace Verantis::Pavilo {

// A step of an event, or what lies behind a door of the calendar: a card, a booster, or money.
struct VOSeasonEventReward {
    int Target = 0;  // How much of the event's money leads there; some events take it for the reward.
    RewardType Type = RewardType::Money;
    int Value = 0;  // The card's id, the booster's quality, or coins.

    VOReward AsReward() const { return {.Type = Type, .Value = Value}; }
    CardPointer FindCard() const { return AsReward().FindCard(); }  // Null for what is none.
    std::string Name() const { return AsReward().Name(); }
    void Fields(JsonFields& json) { json("Target", Target)("Type", Type)("Value", Value)("Reward", *this, ReadShort); }

private:
    static void ReadShort(const Json& text, VOSeasonEventReward& reward);  // "booster:3"
};

// What a card brings of the event's money.
struct VOCardValue {
    int Id = 0;
    int Value = 0;
    void Fields(JsonFields& json) { json("card_id", Id)("Value", Value); }
};

// A card that is for sale during the event, a few at a time.
struct VOSeasonBuyableCard {
    int CardId = 0;
    int BoughtAmount = 0;  // Since the last interval began; at most:
    int MaxAmount = 0;
    int BoughtAmountTotal = 0;
    int MaxAmountTotal = 0;
    int IntervalRepeat = 0;
    DeltaTime IntervalEnd;

    bool IsForSale() const;
    void Fields(JsonFields& json);
};

struct VOSeasonEvent {
    int Id = 0;
    std::string Name;
    std::string Skin;      // Names its texts and its folder of pictures.
    std::string Currency;  // The key of its money's name.
    int Type = 0;
    int Progress = 0;   // How much of its money the player has.
    int StartTime = 0;  // Seconds from when the back end told, negative: it runs.
    DeltaTime End;
    bool Done = false;
    std::string StartDate, EndDate;
    int RewardCardId = 0;                      // The main prize, a card that is made up of parts.
    std::vector<VOSeasonEventReward> Rewards;  // The lowest target first.
    std::vector<VOCardValue> Cards;
    std::vector<VOSeasonBuyableCard> BuyableCards;  // Only the first is sold.

    bool HasSale() const { return !BuyableCards.empty(); }
    bool HasSteps() const { return Type == 0 || Type == 4; }  // Rewards come by themselves.
    bool HasExchange() const { return Type == 2; }            // The player picks them and pays.
    bool CanExchange() const { return HasExchange() && !Rewards.empty() && Rewards.front().Target <= Progress; }

    std::string LastDay() const;  // By the player's clock.
    std::string TextKey(const std::string& name) const { return "season_" + Skin + "_" + name; }
    std::string Picture(const std::string& name) const { return "images/event/" + Skin + "/" + name + ".png"; }
    void Fields(JsonFields& json);
    void AfterRead();
};

struct BuyEventCardResponse {
    struct DataDetail {
        CardPointer Card;
        std::optional<VOSeasonEvent> Event;  // As it is now.
        void Fields(JsonFields& json) { json("card", Card)("event", Event); }
    };
    std::optional<Pavilo::Balance> Balance;
    DataDetail Data;
    void Fields(JsonFields& json) { json("balance", Balance)("data", Data); }
};

}  // namespace Verantis::Pavilo
