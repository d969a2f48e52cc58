/*
 * Shows one page of the guild ranking and what the player can do with the guild selected there. A
 * new filter, order, language or page changes the fields of the query, and AskForPage hands them
 * to GuildManager. The rows are drawn from GuildManager's Highscore in ShowPage, which only Setup
 * calls, so an answer becomes visible with the next Setup. Selections go through SelectEntry,
 * which colours the rows, fills in the details and decides which buttons can be used.
 */
#include "social/guilds/GuildHighscoreViewModel.h"

#include <algorithm>

#include "core/ILocalization.h"
#include "core/StringUtils.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"
#include "social/guilds/GuildLanguageSelection.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildService.h"
#include "social/guilds/SendGuildMessageViewModel.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Views<GuildHighscoreViewModel, GuildHighscoreEntry> knownGuildHighscoreViewModel;

// A declaration is enough, since the class serves only as the template argument of GuildPopup in
// OnCreateGuild.
class GuildCreateNotification;

// 0 stands for no guild, and the comparisons below rely on no real guild having that id.
static int OwnGuild() {
    const auto& guild = Service<GuildManager>()->Guild;
    return guild ? guild->Id : 0;
}

// --- One of them

void GuildHighscoreEntry::Bind(Bindings& bind) {
    bind("BackgroundSprite", background)("FlagSprite", flag)("RankLabel", rankLabel)("NameLabel", name);
    bind("LevelLabel", level)("MembersLabel", members);
}

// The id must be stored before Select, which compares with it. Select(0) gives the row its
// unselected colour; ShowPage puts the selection back once the rows are filled. With 12 of 25
// members the row reads "12/25".
void GuildHighscoreEntry::Setup(const VOGuildHighScoreEntry& entry, int rank) {
    guild = entry.Id;
    rankLabel->SetText(std::to_string(rank));
    name->SetText(entry.Name);
    level->SetText(StringUtils::FormatNumber(entry.Points) + " (" + std::to_string(entry.Level) + ")");
    members->SetText(std::to_string(entry.MembersCount) + "/" + std::to_string(entry.MembersMax));
    flag->SetSpriteName(FlagOfLanguage(entry.Language));
    Select(0);
}

void GuildHighscoreEntry::Select(int guildId) {
    constexpr uint32_t Normal = 0xF3E7AEFF;
    constexpr uint32_t Own = 0xF2EDD9FF;
    constexpr uint32_t Selected = 0xB5ECE9FF;
    // Being selected goes before being the player's own. If the own guild is 5, its row gets
    // Selected after Select(5) and Own after Select(0) or Select(8).
    background->Tint = Color::FromHex(guild == guildId ? Selected : guild == OwnGuild() ? Own : Normal);
}

// --- The page

void GuildHighscoreViewModel::Bind(Bindings& bind) {
    bind("List", list)("ContentGrid", guilds)("Pager", pager)("FilterInput", filterInput);
    bind("CurrentLanguageSprite", languageFlag);
    bind("PointsOrder", pointsOrder)("MembersOrder", membersOrder)("NothingFound", nothingFound);
    bind("CreateGuildButton", createButton)("SendApplicationButton", applyButton)("ApplyLabel", applyLabel)(
        "WriteMessageButton", writeButton);
    bind("WhereAreWeButton", whereButton)("InvitationButton", invitationButton)("InvitationCount", invitationCount);
    bind("SelectedGuildNameLabel", selectedName)("SelectedGuildMessageLabel", selectedMessage);
    bind("SelectedGuildFlagLabel", selectedFlag)("LanguageSelection", languages)("MessageViewModel", message);
    bind("OnEntryClicked", &GuildHighscoreViewModel::OnEntryClicked);
    bind("OnSubmitFilter", &GuildHighscoreViewModel::OnSubmitFilter);
    bind("WhereAreWe", &GuildHighscoreViewModel::WhereAreWe);
    bind("OnToggleMemberListOrder", &GuildHighscoreViewModel::OnToggleMemberListOrder);
    bind("OnTogglePointsListOrder", &GuildHighscoreViewModel::OnTogglePointsListOrder);
    bind("OnSelectLanguage", &GuildHighscoreViewModel::OnSelectLanguage);
    bind("OnCreateGuild", &GuildHighscoreViewModel::OnCreateGuild);
    bind("OnSendApplication", &GuildHighscoreViewModel::OnSendApplication);
    bind("OnWriteMessage", &GuildHighscoreViewModel::OnWriteMessage);
    bind("OnShowGuildInvitations", &GuildHighscoreViewModel::OnShowGuildInvitations);
}

void GuildHighscoreViewModel::OnAwake() {
    // The pager hands over a plain int, so turning a page comes with an offset and ends a search
    // for the own guild.
    pager.Wanted.Connect(this, [this](int offset) { AskForPage(offset); });
    languages->Selected.Connect(this, &GuildHighscoreViewModel::OnLanguageSelected);
}

void GuildHighscoreViewModel::Init() {
    Listen<GuildInvitationsChangedMessage>(&GuildHighscoreViewModel::ShowInvitations);
    Listen(Service<GuildService>()->applyToGuild.OnComplete, &GuildHighscoreViewModel::OnApplied);
    languages->Host().SetActive(false);
    message->Host().SetActive(false);
    // DeInit has emptied the filter, so this also removes text left in the input from the last
    // visit. Language and order are kept.
    filterInput->SetValue(filter);
}

void GuildHighscoreViewModel::Setup(GuildWindowBase& /*baseWindow*/) {
    const bool hasGuild = OwnGuild() != 0;
    // With a guild, an earlier application no longer matters. Were it kept, the button would still
    // say that it was sent if the player met that guild here after leaving their own.
    if (hasGuild) appliedTo = 0;
    createButton->SetUsable(!hasGuild);
    whereButton->SetUsable(hasGuild);
    ShowInvitations();
    ShowOrder();
    ShowPage();
}

void GuildHighscoreViewModel::ShowPage() {
    const auto& answer = Service<GuildManager>()->Highscore;
    // Before the first answer an empty page stands in, so the rest of the method needs no special
    // case.
    const VOGuildHighScore page = answer.value_or(VOGuildHighScore());
    // Shows no more rows than a page has, even if the answer brings more. The template argument is
    // needed because the two values are of different types, size_t and int.
    const auto count = std::min<size_t>(page.HighScoreEntries.size(), GuildsOnPage);
    // Ranks count from 1 over the whole list: at offset 22 the first row is 23 and the row with
    // index 10 is 33. The number is captured by value, because page ends with this method while
    // the list keeps the delegate.
    guilds.UpdateDelegate = [first = page.Offset + 1](GuildHighscoreEntry& view, const auto& entry, int index) {
        view.Setup(entry, first + index);
    };
    guilds.UpdateData({page.HighScoreEntries.begin(), page.HighScoreEntries.begin() + static_cast<ptrdiff_t>(count)});
    // The list is also empty before the first answer, but then nothing has been looked for yet, so
    // both conditions are needed.
    nothingFound->Host().SetActive(answer && count == 0);
    pager.Setup(page.Offset, page.Total);
    // Finds the selected guild again by its id, so it stays selected with fresh data if it is on
    // the new page. Otherwise the selection is dropped.
    const auto chosen = std::ranges::find(guilds.Items(), selected ? selected->Id : 0, &VOGuildHighScoreEntry::Id);
    SelectEntry(chosen == guilds.Items().end() ? nullptr : &*chosen);
    if (lookingForOwn) ScrollToOwn();
}

void GuildHighscoreViewModel::ScrollToOwn() {
    // The rows have just been refilled, so they are laid out before their places are used for
    // scrolling.
    list->LayoutNow();
    for (const GuildHighscoreEntry* view : guilds.GetComponents()) {
        if (guilds.ItemOf(view->Host())->Id != OwnGuild()) continue;
        list->ScrollTo(view->Host());
        // Cleared only when the own row was found. Otherwise the wish stays for the next Setup,
        // since the page shown may still be the one from before the request.
        lookingForOwn = false;
    }
}

// ToggleOrder does not call this, so the arrow changes with the next Setup and not at the click.
void GuildHighscoreViewModel::ShowOrder() {
    const char* arrow = descending ? "icon_down" : "icon_up";
    pointsOrder->SetSpriteName(order == "guild.points" ? arrow : "");
    membersOrder->SetSpriteName(order == "guild.members" ? arrow : "");
}

void GuildHighscoreViewModel::ShowInvitations() {
    const size_t count = Service<GuildManager>()->InvitationBackendData.size();
    invitationButton->SetUsable(count > 0);
    invitationCount->SetText(std::to_string(count));
    // Switches the parent, so that whatever surrounds the number disappears with it when there are
    // no invitations.
    invitationCount->Host().Parent()->SetActive(count > 0);
}

void GuildHighscoreViewModel::SelectEntry(const VOGuildHighScoreEntry* entry) {
    // Keeps a copy, because the list's items change with the next page. OnApplied passes the value
    // inside selected itself: the new optional is built first and then assigned in place, so entry
    // still points to a valid guild below.
    selected = entry ? std::optional(*entry) : std::nullopt;
    for (GuildHighscoreEntry* view : guilds.GetComponents()) view->Select(entry ? entry->Id : 0);
    selectedName->SetText(entry ? entry->Name : "");
    selectedMessage->SetText(entry ? entry->Description : Loca::Get("guild_highscore_select_for_details"));
    selectedFlag->SetSpriteName(entry ? FlagOfLanguage(entry->Language) : "");
    writeButton->SetUsable(entry && entry->Id != OwnGuild() && entry->BlockMessages == 0);
    const bool hasApplied = entry && entry->Id == appliedTo;
    // The player must be without a guild, and the chosen one must accept applications, have room
    // and not be waiting on one already. At 25 of 25 members the button can't be used.
    applyButton->SetUsable(entry && OwnGuild() == 0 && entry->BlockApplications == 0 &&
                           entry->MembersCount < entry->MembersMax && !hasApplied);
    applyLabel->SetText(Loca::Get(hasApplied ? "guild_application_sent" : "guild_highscore_apply"));
}

// --- Which guilds, and in which order

void GuildHighscoreViewModel::AskForPage(std::optional<int> offset) {
    // Tests whether there is an offset, not whether it is 0: AskForPage(0) gives false, while
    // AskForPage({}) from WhereAreWe gives true.
    lookingForOwn = !offset;
    list->SetOffset({});
    Service<GuildManager>()->GetHighscore(GuildsOnPage, offset, filter, order, descending, language);
}

void GuildHighscoreViewModel::OnSubmitFilter() {
    filter = filterInput->Value();
    // Another filter, order or language makes another list, in which the old offset means nothing,
    // so all three start again at 0.
    AskForPage(0);
}

void GuildHighscoreViewModel::ToggleOrder(const std::string& newOrder) {
    order = newOrder;
    descending = !descending;
    AskForPage(0);
}

void GuildHighscoreViewModel::OnSelectLanguage() { languages->Toggle(); }

void GuildHighscoreViewModel::OnLanguageSelected(const std::string& newLanguage) {
    language = newLanguage;
    languageFlag->SetSpriteName(FlagOfLanguage(language));
    AskForPage(0);
}

// --- What the player can do with them

void GuildHighscoreViewModel::OnCreateGuild() { bus->Publish(GuildPopup<GuildCreateNotification>(this)); }

void GuildHighscoreViewModel::OnSendApplication() {
    if (!selected || selected->BlockApplications != 0) return;
    // The id is captured by value, so the answer applies to the guild named in the popup even if
    // the selection has changed meanwhile.
    const auto apply = [id = selected->Id](auto&) { Service<GuildManager>()->ApplyToGuild(id); };
    const std::string text = Loca::Get("text_apply_to_guild_confirm", {{"guild", WithoutMarkup(selected->Name)}});
    bus->Publish(Popup(
        this, {.Title = Loca::Get("title_apply_to_guild_confirm"), .Content = text, .Icon = NotificationIcons::Success},
        {TextButton("alert_button_yes", apply), TextButton("alert_button_no")}));
}

// Perhaps days ago.
void GuildHighscoreViewModel::OnApplied(const GuildInvitationResponse& answer) {
    // A refusal because of an existing invitation is handled like a success. After other failures
    // appliedTo stays as it was, and so does the button.
    if (!answer.Success && answer.Reason != GuildInvitationFailureReasons::Invited) return;
    appliedTo = GuildManager::AppliedTo();
    // Selecting the same guild again refreshes the apply button and its label.
    if (selected) SelectEntry(&*selected);
}

void GuildHighscoreViewModel::OnWriteMessage() {
    if (selected && selected->BlockMessages < 1) {
        message->Setup(selected->Name, SendGuildMessageViewModel::Type::Guild);
    }
}

void GuildHighscoreViewModel::OnShowGuildInvitations() { Service<GuildManager>()->OpenInvitationsPopup(); }

}  // namespace Verantis::Pavilo
