/*
 * Shows the race of the guilds in the current contest or an earlier one, with the time left and
 * the ways to donate. Refresh fills the view from GuildManager, and ShowRanking turns the last
 * page of high scores into lanes. Requests go the other way: the pager and the choice of a contest
 * end in GetRanking, which only asks GuildManager, and the lanes change with the next ShowRanking.
 * Until a new page is there, Ranked names the contest of the one that came last. A lane remembers
 * its guild and its goal, so that an unchanged score doesn't start the run again.
 */
#include "social/guilds/GuildContestRace.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "cards/ShopWindowAction.h"
#include "core/DateUtils.h"
#include "core/StringUtils.h"
#include "engine/data/Text.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Label.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildCardPopups.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildService.h"
#include "social/guilds/GuildWindowAction.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildContestHighscoreEntry, SelectHistoryContestButton, GuildContestRace> knownGuildContestRace;

class GuildWindowBase;
class ShopWindow;

namespace {

constexpr size_t ContestsToLookBackOn = 5;

bool IsCurrent(const VOGuildContestEntry& contest) {
    const VOGuildContestEntry* current = Service<GuildManager>()->Contest.CurrentContest();
    return current && current->Id == contest.Id;
}

std::string ShortName(const VOGuildContestEntry& contest) {
    return IsCurrent(contest) ? Loca::Get("guild_contest_current_contest") : GuildContest::GetContestName(contest);
}

}  // namespace

// --- A lane

void GuildContestHighscoreEntry::Bind(Bindings& bind) {
    bind("BackgroundSprite", background)("Medal", medal)("RankLabel", rank)("NameLabel", name);
    bind("PointsLabel", points)("Animal", animal)("Behind", behind)("Ahead", ahead);
}

void GuildContestHighscoreEntry::SetData(const GuildContestRunner& runner) {
    constexpr const char* Medals[] = {"rank_gold", "rank_silver", "rank_bronze"};
    // Ranks 1 to 3 fit places 0 to 2 of Medals; rank 0, which search results have, must stay out.
    // A guild without points gets no medal either: on rank 2 with 0 points it shows the number 2.
    const bool hasMedal = runner.Rank > 0 && runner.Rank <= std::ssize(Medals) && runner.Entry.Score > 0;
    background->SetSpriteName(runner.IsOwn ? "row_selected" : "row");
    medal->SetShown(hasMedal);
    if (hasMedal) medal->SetSpriteName(Medals[runner.Rank - 1]);
    rank->SetText(hasMedal || runner.Rank == 0 ? "" : std::to_string(runner.Rank));
    name->SetText(runner.Entry.Name);
    points->SetText(StringUtils::FormatNumber(runner.Entry.Score));
    animal->SetCard(runner.Animal);
    // A lane can be given another guild. Its animal then begins at the start, not where that of
    // the former guild stood, so this comes before guild is overwritten.
    if (guild != runner.Entry.Id) GoToStart();
    guild = runner.Entry.Id;
    RunTo(runner.Way);
}

void GuildContestHighscoreEntry::GoToStart() {
    if (run) run->Stop();
    goal = 0;
    Place(0);
}

void GuildContestHighscoreEntry::RunTo(float newWay) {
    // goal is where the run ends, way where the animal is now. The same goal again leaves a run
    // alone; a new one halfway, say 0.9 while the animal is at 0.4, goes on from 0.4 without a
    // jump.
    if (newWay == goal) return;
    if (run) run->Stop();
    goal = newWay;
    constexpr float Seconds = 1.2F;
    const TweenSettings settings{.Duration = Seconds, .Shape = Ease::CubicInOut, .RealTime = true};
    run = &TweenNumber(
        Host(), way, newWay, [this](float now) { Place(now); }, settings);
    Shake(animal->Host(), {0, 0, 20}, {.Duration = Seconds, .RealTime = true});
}

void GuildContestHighscoreEntry::Place(float newWay) {
    way = newWay;
    behind->Hints.Grow = way;
    ahead->Hints.Grow = 1 - way;
    behind->MarkChanged();
}

void SelectHistoryContestButton::Bind(Bindings& bind) { bind("TextLabel", text); }
void SelectHistoryContestButton::SetData(const VOGuildContestEntry& contest) { text->SetText(ShortName(contest)); }

// --- The contest

void GuildContestRace::Bind(Bindings& bind) {
    bind("CurrentContestTitle", title)("PrizeLabel", prize);
    bind("CurrentContestRemainingTimeLabel", remainingTime)("CurrentContestGuildInventoryLabel", guildInventory);
    bind("CurrentContestInventoryLabel", contestInventory)("OwnPlaceLabel", ownPlace);
    bind("CurrentContestCardImage", picture)("ChooseContestButtonLabel", chooseLabel);
    bind("DonateToContestButton", donateToContestButton)("DonateToGuildButton", donateToGuildButton);
    bind("ContestHistory", history)("ContestHistoryGrid", historyButtons)("FilterInput", filter)("Pager", pager);
    bind("CurrentContestHighscoreGrid", ranking)("OnChangeContest", &GuildContestRace::OnChangeContest);
    bind("NothingFound", nothingFound);
    bind("OnHistoryClicked", &GuildContestRace::OnHistoryClicked)("OnWhereAreWe", &GuildContestRace::OnWhereAreWe);
    bind("OnSubmitFilter", &GuildContestRace::OnSubmitFilter)("OnToShop", &GuildContestRace::OnToShop);
    bind("OnDonateToGuild", &GuildContestRace::OnDonateToGuild);
    bind("OnDonateToContest", &GuildContestRace::OnDonateToContest)("ExplainStart", &GuildContestRace::ExplainStart);
    pager.Wanted.Connect(this, [this](int offset) { GetRanking(Ranked(), offset); });
}

void GuildContestRace::Init() {
    StartTimer(1);
    history->SetActive(false);
    filter->SetValue("");
    isLookingAround = false;
    Listen(Service<GuildService>()->donateToContest.OnComplete, &GuildContestRace::ForgetSearch);
}

// How the guild is doing with its new animals comes next. The player may be typing another name.
void GuildContestRace::ForgetSearch() {
    const auto& page = Service<GuildManager>()->Contest.Highscore;
    // GetRanking trims the text before it asks, so it is trimmed here too. After a search for
    // "fox", "fox" with a space behind it is cleared, but "foxes" stays, as it hasn't been
    // searched for yet.
    if (page && page->Filter == Trim(filter->Value())) filter->SetValue("");
    isLookingAround = false;
}

void GuildContestRace::Refresh() {
    Service<GuildManager> guilds;
    const VOGuildContestEntry* current = guilds->Contest.CurrentContest();
    // ShowRanking reads the id of the guild without asking whether there is one, so it needs this
    // check. When it fails, the labels keep what they had.
    if (!current || !guilds->Guild) return;
    const auto amount = [](Label& label, const char* key, int value) {
        label.SetText(Loca::Get(key, {{"amount", value}}));
    };
    title->SetText(GuildContest::GetContestName(*current));
    picture->SetCard(Service<ICardManager>()->GetCard(current->CardId));
    const CardPointer won = Service<ICardManager>()->GetCard(current->RewardCardId);
    prize->SetText(Loca::Get("guild_contest_prize", {{"reward", won ? won->Translation() : ""}}));
    amount(*guildInventory, "guild_contest_guild_inventory", guilds->GetCardAmount(current->CardId));
    amount(*contestInventory, "guild_contest_contest_inventory", current->Score);
    donateToGuildButton->SetUsable(guilds->May(GuildMemberPermissions::DonateAnimal));
    ShowTime();
    ShowRanking();
}

void GuildContestRace::ShowTime() {
    Service<GuildManager> guilds;
    const VOGuildContestEntry* current = guilds->Contest.CurrentContest();
    if (!current || !guilds->Guild) return;
    const float left = current->DurationDelta();
    remainingTime->SetText(Loca::Get("guild_contest_remaining_time", {{"time", DateUtils::TimeSpanString(left)}}));
    // ExplainStart gives the reasons for which this can't be used, so another condition here needs
    // a text there.
    donateToContestButton->SetUsable(guilds->May(GuildMemberPermissions::ActionChangeAnimals) && left > 0);
}

// --- How the guilds are doing

// What came last tells which contest the player looks at.
VOGuildContestEntry GuildContestRace::Ranked() const {
    const GuildContest& contests = Service<GuildManager>()->Contest;
    const VOGuildContestEntry* own = contests.CurrentContest();
    VOGuildContestEntry current = own ? *own : VOGuildContestEntry();
    // A page of an earlier contest is looked up in the history by its GuildContestId; one that
    // isn't found there counts as the current contest. Without a current contest, that is an empty
    // entry.
    if (!contests.Highscore || contests.Highscore->GuildContestId == current.GuildContestId) return current;
    const auto earlier = std::ranges::find(contests.ContestsHistory, contests.Highscore->GuildContestId,
                                           &VOGuildContestEntry::GuildContestId);
    return earlier == contests.ContestsHistory.end() ? current : *earlier;
}

void GuildContestRace::ShowRanking() {
    Service<GuildManager> guilds;
    const VOGuildContestEntry contest = Ranked();
    chooseLabel->SetText(ShortName(contest));
    const GuildContestHighscore page = guilds->Contest.Highscore.value_or(GuildContestHighscore());
    const CardPointer animal = Service<ICardManager>()->GetCard(contest.CardId);
    const int best = page.Data.empty() ? 0 : page.Data.front().Score;
    const bool isFiltered = !page.Filter.empty();
    std::vector<GuildContestRunner> runners;
    for (const VOGuildContestHighscoreEntry& entry : page.Data) {
        // The first on this page, not in the whole contest, sets the measure: 400, 300 and 100
        // points give 1, 0.75 and 0.25. If the first has no points, all stay at 0 and nothing is
        // divided by it.
        const float way = best > 0 ? static_cast<float>(entry.Score) / static_cast<float>(best) : 0;
        // Offset counts the places before this page: with 10 of them the third lane has rank 13.
        // In a search the position says nothing about the rank, hence 0.
        const int rank = isFiltered ? 0 : page.Offset + static_cast<int>(runners.size()) + 1;
        runners.push_back({entry, rank, std::clamp(way, 0.0F, 1.0F), entry.Id == guilds->Guild->Id, animal});
        if (runners.size() == PlacesOnPage) break;
    }
    // Comes before runners is moved into ranking, after which there is nothing left to read.
    ShowOwnPlace(runners);
    ranking.UpdateData(std::move(runners));
    // An empty page without a filter leaves the pager as it was. An empty search result does set
    // it, so that it no longer offers the pages from before.
    if (!page.Data.empty() || isFiltered) pager.Setup(page.Offset, page.Total);
    nothingFound->SetActive(isFiltered && page.Data.empty());
}

// Whom to catch up with, while that can be done. What waits in the guild counts: nobody should buy it twice.
void GuildContestRace::ShowOwnPlace(const std::vector<GuildContestRunner>& runners) {
    const auto own = std::ranges::find(runners, true, &GuildContestRunner::IsOwn);
    // Only a rank in the full list of the current contest will do: a search gives rank 0, and in
    // an earlier contest nobody can be caught up with any more.
    const bool isRacing = own != runners.end() && own->Rank > 0 && IsCurrent(Ranked());
    if (!isRacing) return ownPlace->SetText("");
    if (own->Rank == 1 && own->Entry.Score > 0) return ownPlace->SetText(Loca::Get("guild_contest_leading"));
    // First on a later page, or first without points: runners has nobody ahead, and std::prev
    // below would step before its beginning.
    if (own == runners.begin()) return ownPlace->SetText("");
    const int waiting = Service<GuildManager>()->GetCardAmount(Ranked().CardId);
    const int strength = own->Entry.Score + waiting;
    // The search goes from the top down, so it finds the best place to be had. Take 500, 300 and
    // an own score of 200: with 150 waiting, strength is 350 and the guild with 300 is beaten.
    // With 50 waiting, 250 beats nobody, and the guild just ahead becomes the aim.
    const auto beaten = std::find_if(
        runners.begin(), own, [strength](const GuildContestRunner& runner) { return runner.Entry.Score < strength; });
    const bool isEnough = beaten != own;
    const VOGuildContestHighscoreEntry& other = (isEnough ? beaten : std::prev(own))->Entry;
    const char* text = isEnough      ? "guild_contest_enough"
                       : waiting > 0 ? "guild_contest_catch_up_with_waiting"
                                     : "guild_contest_catch_up";
    // One more than the difference, as a tie isn't enough: a score of 300 against a strength of
    // 250 leaves 51 to be found.
    ownPlace->SetText(Loca::Get(text, {{"amount", other.Score - strength + 1}, {"guild", WithoutMarkup(other.Name)}}));
}

void GuildContestRace::GetRanking(const VOGuildContestEntry& contest, std::optional<int> offset) {
    const std::string wanted(Trim(filter->Value()));
    isLookingAround = !wanted.empty() || offset || !IsCurrent(contest);
    Service<GuildManager>()->GetContestHighscore(contest.GuildContestId, contest.Id, PlacesOnPage, offset, wanted);
}

void GuildContestRace::OnWhereAreWe() {
    filter->SetValue("");
    GetRanking(Ranked(), {});
}

// --- Earlier contests

void GuildContestRace::OnChangeContest() {
    const GuildContest& contests = Service<GuildManager>()->Contest;
    const VOGuildContestEntry* current = contests.CurrentContest();
    if (!current) return;
    history->SetActive(!history->Active());
    std::vector<VOGuildContestEntry> choice{*current};
    // No more than there are, or the range below would run past the end: 2 earlier contests make
    // three buttons, 8 make six.
    const size_t earlier = std::min(contests.ContestsHistory.size(), ContestsToLookBackOn);
    choice.insert(choice.end(), contests.ContestsHistory.begin(),
                  contests.ContestsHistory.begin() + static_cast<int>(earlier));
    historyButtons.UpdateData(std::move(choice));
}

void GuildContestRace::OnHistoryClicked(SceneObject& control) {
    const VOGuildContestEntry* contest = historyButtons.ItemOf(control);
    if (!contest) return;
    history->SetActive(false);
    filter->SetValue("");
    // Set here because Ranked, which ShowRanking takes the name from, still gives the former
    // contest until the new page is there. The filter is emptied before GetRanking, which reads
    // it.
    chooseLabel->SetText(ShortName(*contest));
    GetRanking(*contest, {});
}

// --- Animals

void GuildContestRace::OnDonateToGuild() {
    const VOGuildContestEntry* current = Service<GuildManager>()->Contest.CurrentContest();
    if (!current) return;
    const CardPointer card = Service<ICardManager>()->GetCard(current->CardId);
    // DonateAnimalsPopup::For would offer the player's other animals instead. A null card does go
    // on to it, as there is no animal to name here.
    if (card && card->Count() < 1) return TellWhatIsWanted(card);
    bus->Publish(DonateAnimalsPopup::For(this, card));
}

// Other animals wouldn't run: the player would give them away for nothing.
void GuildContestRace::TellWhatIsWanted(const CardPointer& card) {
    const auto toShop = [self = Ref(this)](INotification&) {
        if (self) self->OnToShop();
    };
    bus->Publish(Popup(this,
                       {.Title = card->Translation(),
                        .Content = Loca::Get("guild_contest_none_to_give"),
                        .Picture = CardImage::Of(card)},
                       {TextButton("alert_button_yes_goto_shop", toShop), TextButton("alert_button_not_now")}));
}

void GuildContestRace::OnDonateToContest() {
    const VOGuildContestEntry* current = Service<GuildManager>()->Contest.CurrentContest();
    if (!current) return;
    bus->Publish(GuildCardPopup<DonateCardToContestPopup>(this, Service<ICardManager>()->GetCard(current->CardId)));
}

void GuildContestRace::ExplainStart() {
    // Whoever may start animals can only be held up by the time, so they read that the contest is
    // over. The others are told that they lack the right, even after the end.
    const bool isOver = Service<GuildManager>()->May(GuildMemberPermissions::ActionChangeAnimals);
    bus->Publish(ShowTextMessage(this, Loca::Get(isOver ? "guild_contest_over_content" : "guild_contest_start_denied"),
                                 Loca::Get("guild_contest_to_start"), NotificationIcons::AdvisorRanger));
}

void GuildContestRace::OnToShop() {
    const VOGuildContestEntry* current = Service<GuildManager>()->Contest.CurrentContest();
    const CardPointer card = current ? Service<ICardManager>()->GetCard(current->CardId) : nullptr;
    if (!card) return;
    const auto action = std::make_shared<ShopWindowAction>(card);
    // For the way back from the shop: opens the guild window at the contest tab. self is the
    // sender and supplies the bus, so nothing happens once it is gone.
    action->Back = [self = Ref(this)] {
        if (!self) return;
        const auto contest = std::make_shared<GuildWindowAction>();
        contest->TabType = GuildWindowTab::Contest;
        self->bus->Publish(OpenWindow<GuildWindowBase>(self.Get(), contest, false));
    };
    bus->Publish(OpenWindow<ShopWindow>(this, action));
}

}  // namespace Verantis::Pavilo
