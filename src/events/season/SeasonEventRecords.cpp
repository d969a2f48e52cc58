/*
 * Maps the back end's JSON onto the season event's records and works out what is for sale and
 * which day is the last.
 */
#include "events/season/SeasonEventRecords.h"

#include <algorithm>

#include "backend/IUserManager.h"
#include "core/DateUtils.h"
#include "core/ServiceLocator.h"
#include "engine/data/Text.h"

namespace Verantis::Pavilo {

// "booster:3" gives a booster of value 3. Without a second part the reward stays as it was; an
// unknown kind keeps its Type, and a value that is no number becomes 0.
void VOSeasonEventReward::ReadShort(const Json& text, VOSeasonEventReward& reward) {
    const std::vector<std::string> parts = Split(text.Text(), ':');
    if (parts.size() < 2) return;
    if (parts[0] == "booster") reward.Type = RewardType::Booster;
    if (parts[0] == "card") reward.Type = RewardType::Card;
    reward.Value = static_cast<int>(ParseWhole(parts[1]).value_or(0));
}

bool VOSeasonBuyableCard::IsForSale() const {
    return BoughtAmountTotal < MaxAmountTotal && BoughtAmount < MaxAmount && IntervalEnd.GetRemainingSeconds() > 0;
}

void VOSeasonBuyableCard::Fields(JsonFields& json) {
    json("card_id", CardId)("buyed", BoughtAmount)("max", MaxAmount);
    json("buyed_total", BoughtAmountTotal)("max_total", MaxAmountTotal);
    json("interval_delta", IntervalEnd, DeltaTime::FromNow)("interval_repeat", IntervalRepeat);
}

void VOSeasonEvent::Fields(JsonFields& json) {
    json("id", Id)("Name", Name)("Skin", Skin)("Currency", Currency)("type", Type)("progress", Progress);
    json("to_delta_time", End, DeltaTime::FromNow)("from", StartDate)("to", EndDate)("reward_card_id", RewardCardId);
    json("Rewards", Rewards)("Cards", Cards)("buyable", BuyableCards);
    // A plain number that does not count down, unlike End.
    json("from_delta_time", StartTime)("Done", Done);
}

std::string VOSeasonEvent::LastDay() const {
    constexpr int Minute = 60;  // Midnight would be the day after.
    return DateUtils::DateOnlyString(Service<IUserManager>()->LocalDateIn(End.Remaining() - Minute));
}

// Both progress bars, the mark and CanExchange rely on this order. Equal targets keep the order in
// which they came.
void VOSeasonEvent::AfterRead() { std::ranges::stable_sort(Rewards, {}, &VOSeasonEventReward::Target); }

}  // namespace Verantis::Pavilo
