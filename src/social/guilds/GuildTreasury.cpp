// What members do for their guild: money, goals, cards and contests.

#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>

#include "backend/Balance.h"
#include "backend/IGameConstants.h"
#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "cards/CardImage.h"
#include "cards/CardMessages.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "core/ILocalization.h"
#include "core/MathUtil.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/data/Text.h"
#include "social/guilds/GuildDonateNotification.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildService.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/Announcements.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

// Just a name for TypeId::Of and Navigator::IsOpen, for which the incomplete type is enough.
class GuildWindowBase;

namespace {

constexpr float ShortestWait = 10;  // For an end: clocks differ a little, and the back end isn't asked all the time.

// 0 would divide or wipe out everything: it counts as missing.
double ConstantOr(const std::string& key, double otherwise) {
    // A missing key and a stored 0 both arrive as 0 here, so one comparison covers the two cases.
    const double value = Const::GetNumberOr(key, 0);
    return value == 0 ? otherwise : value;
}

// The bounds come before the cast, because converting a double that int can't hold is undefined in
// C++. The cast cuts off what is left of a fraction, so callers that want it rounded up do so
// first. Negative points become 0.
int AsPoints(double points) {
    return static_cast<int>(std::clamp(points, 0.0, static_cast<double>(std::numeric_limits<int>::max())));
}

}  // namespace

// Ties calls on the back end to what has to be read again after them. The methods further down can
// therefore send their request and leave the fresh figures to the reloads registered here.
void GuildManager::ListenToTreasury() {
    Service<IBackendNotificationManager>()->AddNotificationHandler(NotificationType::GuildContestEnded, this,
                                                                   &GuildManager::OnContestEnded);

    // Goals and members may arrive in either order, and the news of a reached goal needs both. It
    // is tried here and again in ReceiveGoal, so whichever comes last sets it off. The list is
    // stored first because AnnounceReachedGoal gives up without it.
    Listen(service->getDonations.OnComplete, [this](const auto& goals) {
        Donation.DonationEntries = goals;
        AnnounceGoal();
        AnnounceReachedGoal();
        bus->Publish(GuildDataUpdatedMessage(this));
    });
    // A result other than 0 is a refusal. The thanks in Donate test the same field, so one answer
    // brings either the failure or the thanks, not both.
    const auto tellRefusal = [this](const Json& answer) {
        if (answer["result"].Whole() != 0) bus->Publish(ShowFailure(this));
    };
    Listen(service->payMoney.OnComplete, tellRefusal);
    Listen(service->instantFinishCurrentDonation.OnComplete, tellRefusal);
    ReloadAfter(&GuildManager::GetMembers, service->setCurrentDonation);
    ReloadAfter(&GuildManager::ReloadMoney, service->payMoney);
    ReloadAfter(&GuildManager::ReloadBonus, service->instantFinishCurrentDonation);
    ReloadAfter(&GuildManager::ReloadCards, service->donateCard);
    ReloadAfter(&GuildManager::GetInventory, service->releaseCard);
    ReloadAfter(&GuildManager::GetContests, service->joinContest);
    ReloadAfter(&GuildManager::ReloadContest, service->donateToContest);
    // This is the card service's own call, the one that BuyGuildCard makes, so the reload hangs on
    // that service and not on the guild's.
    ReloadAfter(&GuildManager::ReloadPurchases, Service<CardService>()->buyCard);
}

void GuildManager::ReloadPurchases() {
    GetGuildDetail();
    GetInventory();
}

void GuildManager::ReloadCards() {
    bus->Publish(UserCardsUpdateRequired(this));
    GetInventory();
}

// --- Money

void GuildManager::Donate(int amount, bool premium) {
    if (amount < 1) return;
    const Currency currency = premium ? Currency::Premium : Currency::Default;
    // This asks about the player's own money and shows its own popup if there is too little, so
    // nothing more is said here.
    if (!Service<IBalanceProvider>()->IsSufficientCheckWithPopup({.Price = amount, .Kind = currency})) return;
    const std::string name = premium ? "premium" : "default";
    // One set of tokens serves the question and the thanks, so both name the same sum and the same
    // points even if the constants change in between.
    const TextTokens gift{{"value", amount},
                          {"currency", Loca::Get("currency_" + name)},
                          {"honorific", CalculateHonorificPointsForDonation(amount, premium)}};
    const auto thank = [=, this](const Json& answer) {
        if (answer["result"].Whole() != 0) return;
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("guild_donate_card_thanks"),
                                       .Content = Loca::Get("guild_donate_thanks", gift),
                                       .Icon = "icon_heart"}));
    };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("guild_donate_confirm_title"),
                        .Content = Loca::Get("guild_donate_confirm_content", gift),
                        .Icon = NotificationIcons::Success},
                       {TextButton("alert_button_yes",
                                   [=, this](auto&) {
                                       // Noted when the player agrees, before the payment is sent.
                                       // AnnounceReachedGoal compares it with the clock to tell
                                       // whether this player's money has just completed the goal.
                                       paidAt = RealTime();
                                       Service<IBalanceProvider>()->WhenBooked(
                                           [=, this] { service->payMoney.Call(this, thank, {}, amount, name); });
                                   }),
                        TextButton("alert_button_no")}));
}

void GuildManager::OpenDonation(const VOPrice& missing) {
    bus->Publish(GuildPopup<GuildDonateNotification>(this, std::make_shared<GuildDonationData>(missing)));
}

// The others may have paid something in, or bought something, since the back end was asked last.
void GuildManager::SpendTreasury(const VOPrice& price, const std::function<void()>& spend) {
    // If the figures at hand suffice, the money is spent without asking again. A shortage is only
    // believed after a fresh look.
    if (TreasuryHolds(price)) return spend();
    // The same callback is handed over twice below, so either way the call turns out, the price is
    // held against the figures known by then. If the player has no guild any more, nothing happens
    // at all.
    const auto decide = lastSpending.Only([=, this](const auto&) {
        if (Guild) TreasuryHolds(price) ? spend() : TellTreasuryIsShort(price);
    });
    service->getGuildDetail.Call(this, decide, decide);
}

// A balance equal to the price is enough, and without a guild there is no treasury, so the answer
// is false.
bool GuildManager::TreasuryHolds(const VOPrice& price) const {
    return Guild && (price.Kind == Currency::Premium ? Guild->BalancePremium : Guild->Balance) >= price.Price;
}

// Needs a guild, as its balance is read without a test. SpendTreasury makes sure of that before it
// comes here.
void GuildManager::TellTreasuryIsShort(const VOPrice& price) {
    const bool premium = price.Kind == Currency::Premium;
    const int64_t balance = premium ? Guild->BalancePremium : Guild->Balance;
    const std::string text = premium ? "guild_treasury_short_premium" : "guild_treasury_short_default";
    const char* button = premium ? "alert_button_donate_premium" : "alert_button_donate_money";
    // Just the gap is suggested as a gift: with a price of 500 and 300 in the treasury, the
    // donation popup is opened for 200.
    const VOPrice missing{.Price = price.Price - balance, .Kind = price.Kind};
    bus->Publish(Popup(this,
                       {.Title = Loca::Get(text + "_title"),
                        .Content = Loca::Get(text + "_text", {{"price", price.Price}, {"balance", balance}}),
                        .Icon = NotificationIcons::GetIconForCurrency(price.Kind),
                        .Closes = true},
                       {TextButton(button, [this, missing](auto&) { OpenDonation(missing); })}));
}

// A gift changes the treasury, which comes with the guild's details, and the player's own balance.
// The goal's progress is read from the members' answer, so that is fetched too.
void GuildManager::ReloadMoney() {
    GetGuildDetail();
    GetMembers();
    Service<IBalanceProvider>()->RefreshBalance();
}

// Premium money is multiplied and the other kind divided. With a move-in factor of 1 and the
// fallback values, 5 premium give 5 * 10 = 50 points, while 1500 of the other give 1500 / 700,
// rounded down to 2, and 699 give none.
int GuildManager::CalculateHonorificPointsForDonation(int amount, bool premium) {
    const double base = amount * std::nearbyint(Const::GetNumber("guild_dollar_move_in_factor"));
    if (premium) return AsPoints(base * std::nearbyint(ConstantOr("guild_dollar_move_in_premium", 10)));
    return AsPoints(std::floor(base / ConstantOr("guild_dollar_move_in_ingame", 700)));
}

// --- Goals

static constexpr const char* LastGoal = "guild_goal_begin";  // When the latest began that the player knows.

// Kept as whole seconds in text, which IsGoalNews parses back into a number to compare it.
static void RememberGoalOf(DateTime begin) { RememberAnnounced(LastGoal, std::to_string(begin.UnixSeconds())); }

void GuildManager::StartDonation(const VOGuildDonationEntry& donation) {
    // Whoever starts a goal needs no news of it. The moment is stored before the request goes out,
    // so that the answer already finds it, and the tolerance in IsGoalNews absorbs the short delay
    // until the goal really begins.
    RememberGoalOf(Service<IUserManager>()->ServerTime());
    service->setCurrentDonation(donation.Id);
}
void GuildManager::InstantFinishCurrentDonation() { service->instantFinishCurrentDonation(); }

void GuildManager::ReceiveGoal() {
    // The raw data goes in first, since the wait and both announcements below read their state
    // from it.
    Donation.SetRawData(Members.Donation);
    // Each answer restarts the wait with the latest end. Without the stop, the earlier wait would
    // go on beside the new one and reload a second time.
    goal.Stop();
    if (Donation.IsActive) goal = Start(AwaitGoal());
    // The list is asked for while it is missing. Its arrival repeats the two announcements, so
    // nothing is lost if they find too little to go on now.
    if (!Donation.DonationEntries) GetDonations();
    AnnounceGoal();
    AnnounceReachedGoal();
}

// The back end only tells when it ends.
static DateTime BeginOf(const VOGuildDonation& donation) {
    // The duration is in hours and the time left in seconds. For a goal of 48 hours with 12 left,
    // now + 12 - 48 puts the beginning 36 hours ago. The current goal must be known, as it is read
    // without a test.
    const double duration = static_cast<double>(donation.CurrentDonation()->Duration) * SecondsOfHour;
    return Service<IUserManager>()->ServerTime().AddSeconds(donation.DonationDeltaExpire() - duration);
}

// Whoever has joined since then has seen it there.
bool GuildManager::IsGoalNews() const {
    constexpr int64_t Tolerance = SecondsOfMinute;  // Clocks differ a little.
    const VOGuildMember* self = Self();
    // This also guards BeginOf below, which needs a current goal. A goal already reached is no
    // news here, as AnnounceReachedGoal deals with it.
    if (!self || !Donation.IsActive || !Donation.CurrentDonation() || Donation.IsReached()) return false;
    const DateTime begin = BeginOf(Donation);
    // The beginning is worked out anew from the time left and may shift a little between answers.
    // If 1000 is stored, a beginning at 1060 still counts as the same goal, and one at 1061 as
    // news. With nothing stored, 0 is taken, so a first goal passes.
    return begin.UnixSeconds() > ParseWhole(LastAnnounced(LastGoal)).value_or(0) + Tolerance &&
           begin > DateTime::Parse(self->JoinedDate).value_or(DateTime());
}

// Marks the goal as known without telling of it, under the same setting that AnnounceGoal uses.
void GuildManager::NoteGoal() const {
    if (IsGoalNews()) RememberGoalOf(BeginOf(Donation));
}

void GuildManager::AnnounceGoal() {
    if (!IsGoalNews()) return;
    const VOGuildDonationEntry& wanted = *Donation.CurrentDonation();
    const double left = Donation.DonationDeltaExpire();
    // New means that more than half of the time is left. Of 48 hours, 30 left give 60 > 48 and the
    // title for a new goal, while 20 left give 40 and the plain one.
    const bool isNew = 2 * left > static_cast<double>(wanted.Duration) * SecondsOfHour;
    // The invitation is over once the goal is known, reached or replaced. Its check copies the id,
    // because the reference to the entry may not outlive the list, which a later answer replaces.
    TellOnce(LastGoal, std::to_string(BeginOf(Donation).UnixSeconds()),
             InvitationTo(
                 GuildWindowTab::Overview,
                 {.Title = Loca::Get(isNew ? "guild_goal_new_title" : "guild_goal_title"),
                  .Content = Loca::Get("guild_goal_new_text", {{"time", DateUtils::TimeSpanString(left)},
                                                               {"amount", wanted.Amount - Donation.DonationAmount},
                                                               {"currency", Loca::Get("currency_" + wanted.Currency)}}),
                  .Icon = NotificationIcons::AdvisorDirectorHappy,
                  .IsOver = [this, id = wanted.Id] { return !IsGoalNews() || Donation.DonationId != id; }}));
}

// Once. Whoever was away hears of it when they come, and who has just joined had no part in it.
void GuildManager::AnnounceReachedGoal() {
    constexpr const char* Setting = "guild_goal";
    // Guild, goals and members come with separate answers. Judging before all three are there
    // could store a state that isn't true.
    if (!Guild || !Donation.DonationEntries || Members.Members.empty()) return;
    const std::string guild = OwnerOf(*Guild);
    // The stored text is the guild followed by the reached goal, or by 0 while none is reached.
    // Storing the 0 means that a later success differs from what was stored, even if the same goal
    // is run again.
    const std::string latest = guild + std::to_string(Donation.IsReached() ? Donation.DonationId : 0);
    // If the stored text begins with another guild, or there is none, the player is seen in this
    // guild for the first time. The state is then stored in silence, even for a reached goal.
    const bool isMember = LastAnnounced(Setting).starts_with(guild);
    if (!isMember || !Donation.IsReached()) return RememberAnnounced(Setting, latest);
    const PopupData reached{.Title = Loca::Get("guild_goal_reached_title"),
                            .Content = Loca::Get("guild_goal_reached_text"),
                            .Icon = NotificationIcons::AdvisorDirectorHappy,
                            .IsOver = [this] { return !Donation.IsReached(); }};
    constexpr double LongestAnswer = 10;  // Seconds.
    // A goal found reached within 10 seconds of the player's own payment is put down to them and
    // praised in a banner. Otherwise it is told as news of the guild.
    const bool isOwnDeed = RealTime() < paidAt + LongestAnswer;
    TellOnce(Setting, latest, isOwnDeed ? PraiseBanner(this, reached) : GuildNews(reached));
}

// Its end may have brought a bonus.
Task GuildManager::AwaitGoal() {
    co_await RealSeconds(std::max(Donation.DonationDeltaExpire(), ShortestWait));
    // Set here without waiting for the back end, so that IsGoalNews says no from this moment on,
    // even if the answers to the reload are late.
    Donation.IsActive = false;
    ReloadBonus();
}

void GuildManager::ReloadBonus() {
    Service<UserService>()->getBuffs();  // GuildDataUpdatedMessage follows.
    GetGuildDetail();
    GetMembers();
}

// Looks at the first buff with this identifier and gives nothing if it has run out. The result is
// a copy, since the list it was found in ends with this method.
std::optional<VOBuff> GuildManager::CurrentBonus() {
    const std::vector<VOBuff> buffs = Service<IUserManager>()->GetBuffs();
    const auto buff = std::ranges::find(buffs, "animal_xp", &VOBuff::Identifier);
    return buff != buffs.end() && buff->ExpireDelta() > 0 ? std::optional(*buff) : std::nullopt;
}

// The factor includes the normal share: 1.25 becomes 25 percent. Rounding hides the small
// remainder that a float leaves after the subtraction.
std::string GuildManager::BonusText(float factor) {
    return Loca::Get("guild_overview_donation_bonus", {{"bonus", MathUtil::Round((factor - 1) * 100)}});
}

// Once. Whoever was away hears of it when they come.
void GuildManager::AnnounceBonus() {
    const auto bonus = CurrentBonus();
    if (!Guild || !bonus) return;
    const std::string time = DateUtils::TimeSpanString(bonus->ExpireDelta());
    // The end of the bonus serves as its name, so a later bonus with another end is told again,
    // while the same one isn't.
    TellOnce("guild_bonus", bonus->ExpireDate,
             ClientNews(this, {.Title = Loca::Get("guild_bonus_begins_title"),
                               .Content = BonusText(bonus->Factor) + "\n" +
                                          Loca::Get("guild_overview_buff_duration", {{"value", time}}),
                               .Icon = NotificationIcons::AdvisorDirectorHappy,
                               .Priority = PopupPriority::PriorityGuild,
                               .IsOver = [] { return !CurrentBonus(); }}));
}

// --- Cards

int GuildManager::GetHonorificPoints(const VOCard& card) {
    // Ordinary prices are divided and rounded down, premium prices multiplied and rounded up. With
    // the fallback values, 25000 coins give 2.5 and so 2 points, 9999 give none, and 3 diamonds
    // give 30000.
    const auto price = static_cast<double>(card.Price.Price);
    if (card.Price.Kind == Currency::Default) {
        const double coins = price / ConstantOr("honorific_animal_ingame_factor", 10000);
        return AsPoints(std::floor(std::pow(coins, ConstantOr("honorific_animal_ingame_pow", 1))));
    }
    const double diamonds = price * ConstantOr("honorific_animal_premium_factor", 10000);
    return AsPoints(std::ceil(std::pow(diamonds, ConstantOr("honorific_animal_premium_pow", 1))));
}

int GuildManager::GetHonorificPointsForRelease(const VOCard& card) {
    // Unlike the constants above, this one doesn't go through ConstantOr, so a 0 isn't replaced.
    // With the fallback of one half, a card worth 5 points brings 2.5, rounded up to 3.
    const double share = Const::GetNumberOr("honorific_animal_release_multiplier", 0.5F);
    return AsPoints(std::ceil(GetHonorificPoints(card) * share));
}

void GuildManager::DonateCard(int cardId, int amount) {
    const CardPointer card = Service<ICardManager>()->GetCard(cardId);
    if (!card || amount < 1 || amount > card->Count()) return;
    // The cards move from the player to the guild at once, so the window needn't wait. ReloadCards
    // fetches the true numbers after the call.
    card->SetCount(card->Count() - amount);
    Inventory.ChangeCardAmount(cardId, amount);
    service->donateCard(cardId, amount);
}

// Nothing is taken off the inventory here. It changes when GetInventory, registered for this call,
// brings the new numbers.
void GuildManager::ReleaseCard(int cardId, int amount) {
    if (amount > 0) service->releaseCard(cardId, amount);
}

void GuildManager::BuyGuildCard(const CardPointer& card) {
    // Counted in before the purchase is answered. ReloadPurchases replaces the guess with what the
    // back end knows.
    Inventory.ChangeCardAmount(card->Id, 1);
    service->getGuildInventory.Outdate();  // What is on its way may lack the card, and offer it again.
    const auto celebrate = [this, card](const Json&) {
        bus->Publish(NoteBanner(
            this, {.Title = Loca::Get("guild_card_bought_title"),
                   .Content = Loca::Get("guild_card_bought_text",
                                        {{"card", card->Translation()}, {"effect", card->ReplacedDescription()}}),
                   .Picture = CardImage::Of(card)}));
    };
    Service<CardService>()->buyCard.Call(this, celebrate, {}, card->Id, 1);
}

// --- Contests

void GuildManager::JoinContest(const VOGuildContestEntry& contest) { service->joinContest(contest.Id); }

// The result tells whether the card is the animal of the running contest, not whether any was
// given: an amount below 1 sends nothing and still returns true. Another card, no contest or one
// that is over gives false.
bool GuildManager::DonateToContest(int cardId, int amount) {
    const VOGuildContestEntry* contest = Contest.CurrentContest();
    if (!contest || contest->CardId != cardId || contest->DurationDelta() <= 0) return false;
    if (amount < 1) return true;
    // Negative, because the animals leave the guild's inventory for the contest.
    Inventory.ChangeCardAmount(cardId, -amount);
    service->donateToContest(amount);
    return true;
}

Task GuildManager::AwaitContestEnd(float seconds) {
    co_await RealSeconds(std::max(seconds, ShortestWait));
    GetContests();
}

void GuildManager::ReloadContest() {
    GetContests();
    GetInventory();
}

// Only to those who can win something: who were members when it began.
void GuildManager::AnnounceContest() {
    const VOGuildContestEntry* contest = Contest.CurrentContest();
    if (!contest) return OfferContests();
    // Comes before the test of membership, so somebody who joined after the start can still be
    // reminded to hand over the animals.
    RemindOfStart(*contest);
    const VOGuildMember* self = Self();
    // Without an entry of their own among the members, nobody can be told apart from a newcomer,
    // so nothing is announced either.
    if (!self || self->JoinedDate >= contest->StartDate) return;
    constexpr const char* Setting = "guild_contest";
    constexpr int AfterNewsOfStart = 45;  // Seconds. Then it is told in passing.
    const std::string name = std::to_string(contest->GuildContestId);
    if (Navigator::IsOpen(TypeId::Of<GuildWindowBase>())) RememberAnnounced(Setting, name);  // It shows it.
    const CardPointer animal = Service<ICardManager>()->GetCard(contest->CardId);
    TellOnce(Setting, name,
             ClientNews(this, {.Title = Loca::Get("guild_contest_begins_title"),
                               .Content = Loca::Get("guild_contest_begins_text",
                                                    {{"animal", animal ? animal->Translation() : ""}}),
                               .Picture = CardImage::Of(animal),
                               .Priority = PopupPriority::PriorityGuild,
                               .Delay = AfterNewsOfStart}));
}

// Whoever leads a guild alone would never look for them. Who doesn't want to race has some days of peace.
void GuildManager::OfferContests() {
    constexpr const char* Setting = "guild_contest_offer";
    const auto& contests = Contest.Contests;
    // One contest of the list that was offered before is enough to stay silent. Just the first is
    // stored, so a new offer comes when that one has left the list.
    const auto isKnown = [](const auto& each) { return WasAnnounced(Setting, std::to_string(each.GuildContestId)); };
    // Used twice: now, to decide on the offer, and negated as its IsOver, so that the invitation
    // lapses when a contest is joined or the permission is lost.
    const auto mayJoin = [this] { return May(GuildMemberPermissions::JoinContest) && !Contest.CurrentContest(); };
    if (contests.empty() || !mayJoin() || std::ranges::any_of(contests, isKnown)) return;
    if (contests.front().StartDate <= Guild->CreationDate) return;  // Too late for this guild.
    TellOnce(Setting, std::to_string(contests.front().GuildContestId),
             InvitationTo(GuildWindowTab::Contest, {.Title = Loca::Get("guild_contest_offer_title"),
                                                    .Content = Loca::Get("guild_contest_offer_text"),
                                                    .Icon = NotificationIcons::AdvisorDirectorHappy,
                                                    .IsOver = std::not_fn(mayJoin)}));
}

// Asks for all at once: a contest still running, its animal in stock and the right to move
// animals. RemindOfStart uses it before the reminder and again to withdraw it.
bool GuildManager::AnimalsAwaitStart() const {
    const VOGuildContestEntry* contest = Contest.CurrentContest();
    return contest && contest->DurationDelta() > 0 && GetCardAmount(contest->CardId) > 0 &&
           May(GuildMemberPermissions::ActionChangeAnimals);
}

// Those that are only given to the guild win nothing.
void GuildManager::RemindOfStart(const VOGuildContestEntry& contest) {
    constexpr double LastHours = 12 * SecondsOfHour;
    // The limit is 12 hours in seconds, 43200. A contest with more time left isn't mentioned yet;
    // a later call can still do it.
    if (contest.DurationDelta() > LastHours || !AnimalsAwaitStart()) return;
    const std::string time = DateUtils::TimeSpanString(contest.DurationDelta());
    TellOnce("guild_contest_reminder", std::to_string(contest.GuildContestId),
             InvitationTo(GuildWindowTab::Contest,
                          {.Title = Loca::Get("guild_contest_reminder_title"),
                           .Content = Loca::Get("guild_contest_reminder_text", {{"time", time}}),
                           .Picture = CardImage::Of(Service<ICardManager>()->GetCard(contest.CardId)),
                           .IsOver = [this] { return !AnimalsAwaitStart(); }}));
}

NotificationConfig GuildManager::OnContestEnded(const VOBackendNotification& notification) {
    bus->Publish(UserCardsUpdateRequired(this));  // The prize is there, whenever the popup is read.
    auto data = std::make_shared<BackendNotificationData>();
    data->Id = notification.Id;
    data->Title = Loca::Get("popup_guild_contest_ended_title");
    data->Icon = NotificationIcons::Success;
    data->Priority = PopupPriority::PriorityExternal;
    data->Window = TypeId::Of<GuildWindowBase>();
    data->BannerSuffices = true;
    const Json& result = notification.Params;
    // Without these three fields the popup keeps its general title and has no text about place or
    // prize.
    if (result.Has("reward") && result.Has("reward_amount") && result.Has("reward_card_id")) {
        VOGuildContestEntry contest;
        contest.Id = static_cast<int>(result["group"].Whole());
        // The entry is built just to get the contest's name. The animal raced with is preferred,
        // and the card of the prize stands in if it isn't named.
        contest.CardId = static_cast<int>(result[result.Has("card_id") ? "card_id" : "reward_card_id"].Whole());
        contest.GuildContestId = static_cast<int>(result["contest"].Whole());
        data->SubTitle =
            Loca::Get("popup_guild_contest_ended_content1",
                      {{"position", result["position"].Text()}, {"name", GuildContest::GetContestName(contest)}});
        const CardPointer reward = Service<ICardManager>()->GetCard(static_cast<int>(result["reward_card_id"].Whole()));
        // The card must also be known here, since its name and picture are used below. Otherwise
        // the text for no prize is shown.
        const bool hasWon = result["reward"].Flag() && reward;
        data->Content =
            hasWon ? Loca::Get("popup_guild_contest_ended_content2",
                               {{"amount", result["reward_amount"].Text()}, {"reward_name", reward->Translation()}})
                   : Loca::Get("popup_guild_contest_ended_no_prize");
        data->ShowFireworks = hasWon;
        if (hasWon) data->Picture = CardImage::Of(reward);
        // First place alone isn't enough: without a prize it is told like any other result, with
        // the short form.
        const bool isVictory = hasWon && result["position"].Whole() == 1;
        if (isVictory) {
            data->Title = Loca::Get("guild_contest_won_title");
        } else {
            data->InShort = data->SubTitle + "\n" + data->Content;  // A victory stands alone.
        }
    }
    return {TypeId::Of<StandardBackendNotification>(), {{TextButton("alert_button_ok")}}, data};
}

}  // namespace Verantis::Pavilo
