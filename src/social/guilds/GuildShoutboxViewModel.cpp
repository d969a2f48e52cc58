/*
 * Shows the guild's wall and its log, and lets the player write, pin, remove and filter.
 * GuildManager holds the pages: Setup draws them from there, while the pagers, the tick and the
 * buttons ask it for others. Both lists share one selection, which decides what the pin and remove
 * buttons may do. The log's filter popup changes GuildManager's filter directly and then asks for
 * the log again.
 */
#include "social/guilds/GuildShoutboxViewModel.h"

#include <array>

#include "cards/CardImage.h"
#include "core/ILocalization.h"
#include "core/SimTickMessage.h"
#include "engine/base/Contains.h"
#include "engine/widgets/Image.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildMemberViews.h"
#include "social/guilds/GuildPopups.h"
#include "social/guilds/GuildProgressViewModel.h"

namespace Verantis::Pavilo {

static const Views<GuildShoutboxViewModel, GuildShoutboxEntry, GuildLogFilterNotification> knownGuildShoutboxViewModel;

// --- One entry

void GuildShoutboxEntry::Bind(Bindings& bind) {
    bind("TextLabel", text)("BackgroundSprite", background)("Pin", pin);
    // An entry may come without these two. Setup looks at author alone before it fills both, so a
    // layout that has an author needs a rank as well.
    bind.Optional("Author", author).Optional("Rank", rank);
}

void GuildShoutboxEntry::Setup(const VOGuildShoutboxEntry& shown, int index) {
    constexpr uint32_t Pinned = 0xFFE9A0FF;
    constexpr uint32_t Even = 0xFFFFFFFF;
    constexpr uint32_t Odd = 0xFCF5E8FF;
    // Keeps a copy, because Selected compares with it later, long after Setup has returned.
    entry = shown;
    // Pinned wins over the stripes. Without a pin, index 2 gets Even and index 3 gets Odd.
    color = Color::FromHex(entry.Pinned > 0 ? Pinned : index % 2 == 0 ? Even : Odd);
    pin->SetActive(entry.Pinned > 0);
    // Name and note are what players typed, so their markup is taken out before they go into the
    // template. A log line comes ready from LogEntry.
    text->SetText(entry.IsShout()
                      ? Loca::Get("guild_shoutbox_entry_template", {{"sender", WithoutMarkup(entry.MemberName())},
                                                                    {"date", entry.Created()},
                                                                    {"message", WithoutMarkup(entry.Shout())}})
                      : entry.LogEntry());
    if (author) ShowAuthor();
    // Paints the background with the color chosen above. It also clears the highlight of the entry
    // this view showed before.
    Selected({});
}

void GuildShoutboxEntry::ShowAuthor() {
    // An entry without a user looks for id 0. When no member is found, the avatar falls back to 0
    // too, while the rank comes from the entry itself.
    const VOGuildMember* member = Service<GuildManager>()->Members.Find(entry.UserId.value_or(0));
    CardImage::ShowAvatar(*author, member ? member->AvatarId : 0);  // They may have left the guild.
    rank->SetSpriteName(RankSprite(entry.MemberRank()));
}

void GuildShoutboxEntry::Selected(const std::optional<VOGuildShoutboxEntry>& selected) {
    constexpr uint32_t Chosen = 0xB5ECE9FF;
    // The id isn't enough, since both lists are compared with the same selection: a shout 12 and a
    // donation 12 are different entries.
    const bool isChosen = selected && selected->Id == entry.Id && selected->Type == entry.Type;
    background->Tint = isChosen ? Color::FromHex(Chosen) : color;
}

// --- Both lists

void GuildShoutboxViewModel::Bind(Bindings& bind) {
    bind("ChatContentGrid", chat)("LogContentGrid", log)("ChatPager", chatPager)("LogPager", logPager);
    bind("GuildnameLabel", guildName)("ProgressViewModel", progress)("InputField", input)("EmptyWall", emptyWall);
    bind("PinButton", pinButton)("RemoveButton", removeButton)("SelectEntry", &GuildShoutboxViewModel::SelectEntry);
    bind("OnSend", &GuildShoutboxViewModel::OnSend)("OnRefresh", &GuildShoutboxViewModel::OnRefresh);
    bind("OnPin", &GuildShoutboxViewModel::OnPin)("OnRemove", &GuildShoutboxViewModel::OnRemove);
    bind("OnSettings", &GuildShoutboxViewModel::OnSettings);
    const auto show = [](GuildShoutboxEntry& view, const auto& entry, int index) { view.Setup(entry, index); };
    chat.UpdateDelegate = show;
    log.UpdateDelegate = show;
}

void GuildShoutboxViewModel::OnAwake() {
    // The pager just says which offset it wants. The page is drawn when Setup next reads it from
    // GuildManager.
    chatPager.Wanted.Connect(this, [](int offset) { Service<GuildManager>()->GetShouts(ChatEntriesPerPage, offset); });
    logPager.Wanted.Connect(this, [](int offset) { Service<GuildManager>()->GetLog(LogEntriesPerPage, offset); });
}

void GuildShoutboxViewModel::Init() {
    Listen<SimTickMessage>(&GuildShoutboxViewModel::LookAgain);  // When the notes on the wall are counted, too.
    selected.reset();
}

void GuildShoutboxViewModel::Setup(GuildWindowBase& /*baseWindow*/) {
    Service<GuildManager> guilds;
    guildName->SetText(guilds->Guild ? guilds->Guild->Name : "");
    progress->UpdateData();
    Show(chat, chatPager, guilds->Shoutbox);
    Show(log, logPager, guilds->Log);
    // Shown when the wall is known to be empty, not while its entries are still missing. Total
    // counts, as a later page can be empty on a wall that has notes.
    emptyWall->SetActive(guilds->Shoutbox.Entries && guilds->Shoutbox.Total == 0);

    const auto& shouts = guilds->Shoutbox.Entries;
    const bool isStillThere = selected && shouts && Contains(*shouts, selected->Id, &VOGuildShoutboxEntry::Id);
    if (!isStillThere) selected.reset();
    // Has to follow both calls of Show, because setting up an entry clears its highlight.
    ShowSelection();
}

void GuildShoutboxViewModel::Show(Entries& list, RemotePager& pager, const VOGuildShoutbox& page) {
    // A page that isn't known yet leaves the list and the pager as they were.
    if (!page.Entries) return;
    list.UpdateData(*page.Entries);
    pager.Setup(page.Offset, page.Total);
}

// Who reads an older page goes on reading, unless nothing is left of it.
void GuildShoutboxViewModel::LookAgain() {
    const Service<GuildManager> guilds;
    // A page from offset 20 that still has entries is asked for again at 20. An empty or unknown
    // one gives 0, the first page.
    const auto shownFrom = [](const VOGuildShoutbox& page) {
        return page.Entries && !page.Entries->empty() ? page.Offset : 0;
    };
    guilds->GetShouts(ChatEntriesPerPage, shownFrom(guilds->Shoutbox));
    guilds->GetLog(LogEntriesPerPage, shownFrom(guilds->Log));
}

void GuildShoutboxViewModel::SelectEntry(SceneObject& control) {
    // The control belongs to one of the two lists, so the log is searched when the wall doesn't
    // have it. If neither does, the old selection stays.
    const VOGuildShoutboxEntry* entry = chat.ItemOf(control);
    if (!entry) entry = log.ItemOf(control);
    if (entry) selected = *entry;
    ShowSelection();
}

void GuildShoutboxViewModel::ShowSelection() {
    for (const Entries* list : {&chat, &log}) {
        for (GuildShoutboxEntry* view : list->GetComponents()) view->Selected(selected);
    }
    // False without a selection, which also guards selected->IsShout() below. Log entries can be
    // pinned but not removed.
    const auto may = [&](auto action) { return selected && Service<GuildManager>()->May(action); };
    pinButton->SetUsable(may(GuildMemberPermissions::ActionPinShout));
    removeButton->SetUsable(may(GuildMemberPermissions::ActionDeleteShout) && selected->IsShout());
}

// --- What the player does

void GuildShoutboxViewModel::OnSend() {
    // The note is copied before the field is cleared below, so it can be given back if sending
    // fails. The wall may be closed by then, hence the check.
    const auto giveBack = [wall = Ref(this), note = input->Value()] {
        if (wall) wall->GiveBack(note);
    };
    Service<GuildManager>()->AddShout(input->Value(), ChatEntriesPerPage, giveBack);
    input->SetValue("");
}

// Nobody writes a long note twice. It joins the next one, which may have failed as well, or is being written.
void GuildShoutboxViewModel::GiveBack(const std::string& note) {
    const std::string next = input->Value();
    // The returned note goes last: "see you" in the field and "hello" coming back make "see you
    // hello".
    input->SetValue(next.empty() ? note : next + " " + note);
}

// Goes back to the newest page of the wall and leaves the log alone, unlike LookAgain, which keeps
// the offsets of both.
void GuildShoutboxViewModel::OnRefresh() { Service<GuildManager>()->GetShouts(ChatEntriesPerPage, 0); }

void GuildShoutboxViewModel::OnPin() {
    if (!selected) return;
    Service<GuildManager> guilds;
    // The two kinds go to different calls, each with the page size of its own list. Offset 0 asks
    // for the first page afterwards.
    selected->IsShout() ? guilds->PinShout(*selected, ChatEntriesPerPage, 0)
                        : guilds->PinLog(*selected, LogEntriesPerPage, 0);
}

void GuildShoutboxViewModel::OnRemove() {
    if (selected) Service<GuildManager>()->RemoveShout(*selected, ChatEntriesPerPage, 0);
}

void GuildShoutboxViewModel::OnSettings() { bus->Publish(GuildPopup<GuildLogFilterNotification>(this)); }

// --- What the log tells of

static std::array<bool*, 4> FlagsOf(GuildLogFilter& filter) {
    return {&filter.MembersFilter, &filter.GuildFilter, &filter.DonationFilter, &filter.ContestsFilter};
}

void GuildLogFilterNotification::Bind(Bindings& bind) {
    bind("Toggles", toggles)("OnOkay", &GuildLogFilterNotification::OnOkay);
}

void GuildLogFilterNotification::ProcessData(INotificationData& /*data*/) {
    // Fills the toggles from the filter in use. What the player changes stays in the toggles until
    // OnOkay, so leaving the popup another way keeps the old filter.
    const auto flags = FlagsOf(Service<GuildManager>()->LogFilter);
    for (size_t index = 0; index < flags.size(); ++index) toggles.at(index)->SetValue(*flags[index]);
}

void GuildLogFilterNotification::OnOkay() {
    const auto flags = FlagsOf(Service<GuildManager>()->LogFilter);
    for (size_t index = 0; index < flags.size(); ++index) *flags[index] = toggles.at(index)->Value();
    // GetLog is given no filter, so the flags have to be stored first. It starts at 0 because an
    // old offset doesn't fit a log with other entries in it.
    Service<GuildManager>()->GetLog(GuildShoutboxViewModel::LogEntriesPerPage, 0);
    CloseInstant();
}

}  // namespace Verantis::Pavilo
