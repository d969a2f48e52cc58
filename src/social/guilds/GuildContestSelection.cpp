/*
 * Lets the player choose a running contest and have the guild join it. Refresh hands the contests
 * to the list, and SelectEntry then brings the frames, the details and the button in line with the
 * chosen id; a tap on an entry goes the same way. Only the id is stored, and Selected looks up its
 * record in the list's items whenever one is needed. OnStartContest examines the choice once more
 * and asks the player before GuildManager gets the request.
 */
#include "social/guilds/GuildContestSelection.h"

#include <algorithm>

#include "cards/CardImage.h"
#include "cards/ICardManager.h"
#include "core/DateUtils.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Label.h"
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ParkTemplates.h"
#include "social/guilds/GuildManager.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<ContestEntry, GuildContestSelection> knownGuildContestSelection;

namespace {

CardPointer CardOf(int id) { return Service<ICardManager>()->GetCard(id); }
std::string NameOf(const CardPointer& card) { return card ? card->Translation() : ""; }

// The popularity stands in the animal's park template, not on its card. Where the template is
// missing or of another type, the cast gives null and the result is 0.
int PopularityOf(int cardId) {
    const auto* factory = Service<IFactoryManager>()->GetFactoryByCard(CardType::Animal);
    const auto animal = std::dynamic_pointer_cast<VOAnimalsTemplate>(factory->GetTemplateByCardID(cardId));
    return animal ? animal->Popularity : 0;
}

// Guilds can only join what began after their own beginning.
bool IsTooLateFor(const VOGuildContestEntry& contest) {
    // Both dates must be readable for a contest to be refused; without a guild nothing is too
    // late. A guild founded at the very moment of the start is, since equality counts.
    const Service<GuildManager> guilds;
    const auto founded = guilds->Guild ? DateTime::Parse(guilds->Guild->CreationDate) : std::nullopt;
    const auto begun = DateTime::Parse(contest.StartDate);
    return founded && begun && *founded >= *begun;
}

std::string TextWhenTooLate() {
    return Loca::Get("popup_guildcontest_join_error_desc", Service<GuildManager>()->Contest.TimeToNextContest());
}

}  // namespace

void ContestEntry::Bind(Bindings& bind) {
    bind("CardImageSprite", picture)("TitleLabel", title)("ParticipiantsLabel", participants);
    bind("PopularityLabel", popularity)("SelectedFrame", selectedFrame);
}

void ContestEntry::SetData(const VOGuildContestEntry& contest) {
    // Select compares this with the chosen id, so it has to be set before the frames are.
    id = contest.Id;
    picture->SetCard(CardOf(contest.CardId));
    title->SetText(GuildContest::GetContestName(contest));
    participants->SetText(Loca::Get("guild_contest_members", {{"amount", contest.Members}}));
    popularity->SetText(Loca::Get("guild_contest_popularity", {{"amount", PopularityOf(contest.CardId)}}));
}

void GuildContestSelection::Bind(Bindings& bind) {
    bind("ContentEntriesGrid", entries)("Details", details)("SelectedContestCardImage", picture);
    bind("RewardCardImage", reward)("SelectedContestTitle", title)("SelectedContestDesc", description);
    bind("SelectedContestRemainingTimeLabel", remainingTime)("JoinContestButton", joinButton);
    bind("OnEntryClicked", &GuildContestSelection::OnEntryClicked);
    bind("OnStartContest", &GuildContestSelection::OnStartContest);
}

// What is selected stays so while it is running.
void GuildContestSelection::Refresh() {
    const auto& contests = Service<GuildManager>()->Contest.Contests;
    // Has to come before the selection: Selected searches these items, not the manager's contests.
    entries.UpdateData(contests);
    // If the selected contest has ended, the first one takes its place. An empty list gives 0, for
    // which Selected finds nothing, and SelectEntry hides the details.
    SelectEntry(Selected() ? selected : contests.empty() ? 0 : contests.front().Id);
}

// Points into the list's items, so it is good until the next UpdateData.
const VOGuildContestEntry* GuildContestSelection::Selected() const {
    const auto contest = std::ranges::find(entries.Items(), selected, &VOGuildContestEntry::Id);
    return contest == entries.Items().end() ? nullptr : &*contest;
}

void GuildContestSelection::OnEntryClicked(SceneObject& control) {
    if (const VOGuildContestEntry* contest = entries.ItemOf(control)) SelectEntry(contest->Id);
}

void GuildContestSelection::SelectEntry(int id) {
    selected = id;
    // Every entry hears the id, so that the one selected before loses its frame.
    for (ContestEntry* entry : entries.GetComponents()) entry->Select(id);
    const VOGuildContestEntry* contest = Selected();
    details->SetActive(contest != nullptr);
    joinButton->SetUsable(contest && Service<GuildManager>()->May(GuildMemberPermissions::JoinContest));
    if (!contest) return;
    const bool isTooLate = IsTooLateFor(*contest);
    // Being too late doesn't make the button unusable, it just marks it. OnStartContest has its
    // own answer for that case.
    joinButton->OutOfReach = isTooLate;
    const CardPointer prize = CardOf(contest->RewardCardId);
    picture->SetCard(CardOf(contest->CardId));
    reward->SetCard(prize);
    title->SetText(GuildContest::GetContestName(*contest));
    const TextTokens goal{{"animal", NameOf(CardOf(contest->CardId))}, {"reward", NameOf(prize)}};
    description->SetText(isTooLate ? TextWhenTooLate() : Loca::Get("guild_contest_description", goal));
    remainingTime->SetText(
        Loca::Get("guild_contest_remaining_time", {{"time", DateUtils::TimeSpanString(contest->DurationDelta())}}));
}

void GuildContestSelection::OnStartContest() {
    Service<GuildManager> guilds;
    const VOGuildContestEntry* contest = Selected();
    if (!contest || !guilds->Guild) return;
    // Tells when the next contest begins instead of asking a question whose answer couldn't help.
    if (IsTooLateFor(*contest)) {
        bus->Publish(Popup(this, {.Title = Loca::Get("popup_guildcontest_join_error_title"),
                                  .Content = TextWhenTooLate(),
                                  .Icon = NotificationIcons::Error}));
        return;
    }
    // Holds a copy of the contest: the list's items may be replaced while the question is open,
    // and the pointer would then lead nowhere.
    const auto join = [chosen = *contest](auto&) { Service<GuildManager>()->JoinContest(chosen); };
    bus->Publish(Popup(this,
                       {.Title = Loca::Get("guild_join_contest_confirm_title"),
                        .Content = Loca::Get("guild_join_contest_confirm_content"),
                        .Icon = NotificationIcons::Success},
                       {TextButton("alert_button_yes", join), TextButton("alert_button_no")}));
}

}  // namespace Verantis::Pavilo
