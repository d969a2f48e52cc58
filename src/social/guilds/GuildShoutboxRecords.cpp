/*
 * Turns raw entries of the guild's wall and log into what the player reads. LogEntry finds the
 * tokens for the type of an entry in a table, and TextOf gets the text for each from the entry's
 * parameters, the cards, the guild's donation goals or the game's own texts. If one is missing,
 * the line falls back to a text with just the date. SetRawData takes over one page of entries, and
 * GetFilter names the kinds the log leaves out.
 */
#include "social/guilds/GuildShoutboxRecords.h"

#include <map>

#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/ServiceLocator.h"
#include "core/StringUtils.h"
#include "social/guilds/GuildManager.h"

namespace Verantis::Pavilo {

namespace {

// What takes the place of a token in a line of the log.
enum class Source { Parameter, CardName, GoalAmount, GoalCurrency, OwnText };
// Token is the place in the text and Name is where its value comes from. They can differ: Donated
// puts the parameter "amount" into the place "donated".
struct LogToken {
    const char* Token;
    const char* Name;  // Of a parameter, or the key of a text.
    Source From = Source::Parameter;
};

constexpr LogToken User{"user", "username"};
constexpr LogToken Member{"member", "member"};
constexpr LogToken Amount{"amount", "amount"};
constexpr LogToken Donated{"donated", "amount"};
constexpr LogToken Required{"reqired", "donation_id", Source::GoalAmount};  // Texts spell it so.
// Reads the same parameter as Required. The id leads to the goal, and From decides whether its
// amount or its currency is taken.
constexpr LogToken OfGoal{"currency", "donation_id", Source::GoalCurrency};
// The entry carries no currency for a donation. Its type tells it: "donation" uses Coins,
// "donation_premium" uses Diamonds.
constexpr LogToken Coins{"currency", "currency_default", Source::OwnText};
constexpr LogToken Diamonds{"currency", "currency_premium", Source::OwnText};

// Built once, at the first call. A type without a row still gets a line, but with the date as its
// only token.
const std::map<std::string, std::vector<LogToken>>& LogTokens() {
    static const std::map<std::string, std::vector<LogToken>> tokens{
        {"guild_invite", {{"invited", "invited"}, {"inviter", "username"}}},
        {"guild_invite_accept", {User}},
        {"guild_invite_decline", {User}},
        {"guild_invite_removed", {User, {"member", "invited"}}},
        {"guild_member_changed", {User, Member, {"rank", "rank"}}},
        {"guild_member_removed", {User, {"member", "membername"}}},
        {"guild_member_leaved", {{"member", "membername"}}},
        {"guild_levelup", {{"level", "level"}}},
        {"guild_card_buy", {User, {"card", "card", Source::CardName}}},
        {"release_animal", {Amount, {"animal", "animal"}}},
        {"donation", {Amount, Member, Coins}},
        {"donation_premium", {Amount, Member, Diamonds}},
        {"donation_start", {Member, {"target", "amount"}}},
        {"donation_success", {Donated, Required, OfGoal}},
        {"donation_fail", {Donated, Required, OfGoal}},
        {"donation_instant", {Donated, Member, Required, OfGoal}},
        {"donation_cancel", {Donated, Member, Required, OfGoal}},
        {"donation_animal", {Member, {"card", "animal"}, Amount}},
        {"contest_join", {Member, {"animal", "card"}}},
        {"contest_donate", {Member, {"card", "card"}, Amount}},
        {"contest_reward", {{"amount", "reward_amount"}, {"reward", "reward_card"}}},
    };
    return tokens;
}

// None when the entry lacks what the line tells.
std::optional<std::string> TextOf(const LogToken& token, const Json& parameters) {
    // Has to come before the lookup: Name is the key of a text here, and the missing parameter
    // would end in no text at all.
    if (token.From == Source::OwnText) return Loca::Get(token.Name);
    const Json value = parameters[token.Name];
    if (value.IsNull()) return {};
    // Whole numbers get the player's number format, other values are taken as text.
    const bool isAmount = value.GetType() == Json::Type::Whole;
    if (token.From == Source::Parameter) return isAmount ? StringUtils::FormatNumber(value.Whole()) : value.Text();
    const int id = static_cast<int>(value.Whole());
    if (token.From == Source::CardName) {
        const CardPointer card = Service<ICardManager>()->GetCard(id);
        return card ? std::optional(card->Translation()) : std::nullopt;
    }
    // The goal is looked up among those GuildManager holds now, so an old entry can lose its
    // details when its goal is no longer there.
    const VOGuildDonationEntry* goal = Service<GuildManager>()->Donation.Find(id);
    if (!goal) return {};
    if (token.From == Source::GoalAmount) return StringUtils::FormatNumber(goal->Amount);
    return Loca::Get("currency_" + goal->Currency);
}

}  // namespace

std::string VOGuildShoutboxEntry::Created() const {
    const auto time = DateTime::Parse(created);
    return time ? DateUtils::DateString(time->UniversalToLocal()) : "";
}

std::string VOGuildShoutboxEntry::LogEntry() const {
    const std::string key = "guild_log_notification_" + Type;
    const TextTokens date{{"date", Created()}};
    const auto known = LogTokens().find(Type);
    if (known == LogTokens().end()) return Loca::Get(key, date);
    TextTokens all = date;
    for (const LogToken& token : known->second) {
        // It's all or nothing. If the goal of a "donation_success" isn't found, the donated amount
        // that was already resolved is dropped too, so no line shows a token that wasn't filled.
        const auto text = TextOf(token, Params);
        if (!text) return Loca::Get(key, date);
        all.emplace_back(token.Token, *text);
    }
    return Loca::Get(key, all);
}

void VOGuildShoutbox::SetRawData(const Json& data) {
    Total = static_cast<int>(data["total"].Whole());
    Offset = static_cast<int>(data["offset"].Whole());
    // Three cases follow: an explicit null means that the entries are not known yet, a list is
    // read, and anything else leaves an empty page.
    Entries.emplace();
    if (data.Has("data") && data["data"].IsNull()) return Entries.reset();
    if (data["data"].IsList()) Entries = data["data"].As<std::vector<VOGuildShoutboxEntry>>();
}

// The flags say what is shown, the result what is hidden. With GuildFilter and ContestsFilter off
// it is "guild" and "contest"; with all four on it is empty.
std::vector<std::string> GuildLogFilter::GetFilter() const {
    std::vector<std::string> hidden;
    if (!MembersFilter) hidden.emplace_back("member");
    if (!GuildFilter) hidden.emplace_back("guild");
    if (!DonationFilter) hidden.emplace_back("donations");
    if (!ContestsFilter) hidden.emplace_back("contest");
    return hidden;
}

}  // namespace Verantis::Pavilo
