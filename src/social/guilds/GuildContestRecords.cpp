/*
 * Keeps what the back end tells about contests and answers questions about it: which one the guild
 * is in, when the next begins, what a rank wins. SetRawData fills the lists and rewards, and the
 * other methods search them afresh on each call. Card ids become cards through ICardManager; where
 * it yields none, the name stays empty and the amount isn't counted.
 */
#include "social/guilds/GuildContestRecords.h"

#include <algorithm>

#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "engine/data/DateTime.h"

namespace Verantis::Pavilo {

// --- Contests

float VOGuildContestEntry::DurationDelta() const { return static_cast<float>(std::max(end.Remaining(), 0.0)); }

// The time left arrives as "duration_delta" and goes into the private end, which DurationDelta
// reads. EndDate plays no part in it.
void VOGuildContestEntry::Fields(JsonFields& json) {
    json("id", Id)("guild_contest_id", GuildContestId)("card_id", CardId)("reward_card_id", RewardCardId);
    json("is_own", IsOwn)("members", Members)("score", Score)("start", StartDate)("end", EndDate);
    json("duration_delta", end, DeltaTime::FromNow)("duration", Duration)("done", Done);
}

// Replaces the contests, the history and the rewards, but leaves Highscore as it was.
void GuildContest::SetRawData(const Json& data) {
    Contests = data["current"].As<std::vector<VOGuildContestEntry>>();
    ContestsHistory = data["history"].As<std::vector<VOGuildContestEntry>>();
    defaultReward = data["rewards"]["default"].As<VOGuildContestRewardEntry>();
    rewards = data["rewards"]["list"].As<std::map<int, VOGuildContestRewardEntry>>();
}

// Points into Contests, so the result mustn't be kept past the next SetRawData.
const VOGuildContestEntry* GuildContest::CurrentContest() const {
    const auto own = std::ranges::find(Contests, true, &VOGuildContestEntry::IsOwn);
    return own == Contests.end() ? nullptr : &*own;
}

// The contest that ends first decides: with 500 and 90 seconds left, the result is 90.
float GuildContest::SecondsToNextContest() const {
    const auto next = std::ranges::min_element(Contests, {}, &VOGuildContestEntry::DurationDelta);
    return next == Contests.end() ? 0 : next->DurationDelta();
}

TextTokens GuildContest::TimeToNextContest() const {
    const TimeSpan left{SecondsToNextContest()};
    return {{"days", left.Days()},
            {"hours", left.Hours()},
            {"minutes", left.Minutes()},
            {"time", DateUtils::TimeSpanString(left.TotalSeconds)}};
}

// A rank without an entry of its own gets the default. The reference is into this object and
// doesn't outlive the next SetRawData.
const VOGuildContestRewardEntry& GuildContest::GetReward(int rank) const {
    const auto reward = rewards.find(rank);
    return reward == rewards.end() ? defaultReward : reward->second;
}

std::string GuildContest::GetContestName(const VOGuildContestEntry& contest) {
    constexpr unsigned Titles = 17;
    // The ids alone pick the title, so a contest keeps it. Ids 20 and 5 make 25, which leaves 8
    // and gives title 9. Unsigned, because a negative remainder would lead to a title outside 1 to
    // 17.
    const unsigned title = (static_cast<unsigned>(contest.Id) + static_cast<unsigned>(contest.CardId)) % Titles + 1;
    const CardPointer animal = Service<ICardManager>()->GetCard(contest.CardId);
    return Loca::Get(
        "guild_contest_title_" + std::to_string(title),
        {{"animal", animal ? animal->Translation() : ""}, {"number", std::to_string(contest.GuildContestId)}});
}

// --- Cards

int GuildCardInventory::AnimalAmount() const {
    int amount = 0;
    for (const GuildCardInventoryEntry& entry : Cards) {
        const CardPointer card = Service<ICardManager>()->GetCard(entry.CardId);
        if (card && card->Type == CardType::Animal) amount += entry.Amount;
    }
    return amount;
}

int GuildCardInventory::GetCardAmount(int cardId) const {
    const auto entry = std::ranges::find(Cards, cardId, &GuildCardInventoryEntry::CardId);
    return entry == Cards.end() ? 0 : entry->Amount;
}

// A card without an entry counts as 0, as in GetCardAmount, so its new entry starts with the
// change itself.
void GuildCardInventory::ChangeCardAmount(int cardId, int amountDelta) {
    const auto entry = std::ranges::find(Cards, cardId, &GuildCardInventoryEntry::CardId);
    if (entry == Cards.end()) {
        Cards.push_back({.Amount = amountDelta, .CardId = cardId});
    } else {
        entry->Amount += amountDelta;
    }
}

}  // namespace Verantis::Pavilo
