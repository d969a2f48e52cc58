/*
 * Keeps what is known about the player's guild: it sends questions to GuildService, stores the
 * answers in the GuildData fields and publishes GuildDataUpdatedMessage for the views. Most
 * answers pass through ReceiveNamed, which first handles a change of guild and then the part that
 * the answer names. The first "detail" sets off GetEverything; later a change of guild does. Pages
 * that the player turns go through a LastQuestion, so that an outdated page doesn't replace a
 * newer one.
 */
#include "social/guilds/GuildManager.h"

#include <cmath>

#include "backend/IGameConstants.h"
#include "backend/UserMessages.h"
#include "backend/UserService.h"
#include "core/ILocalization.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/SimTickMessage.h"
#include "engine/data/Text.h"
#include "social/friends/IFriendsManager.h"
#include "social/guilds/GuildContestRace.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildPayments.h"
#include "social/guilds/GuildService.h"
#include "store/IPaymentManager.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/NotificationIcons.h"
#include "ui/popups/Popups.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {

static const Offer<GuildManager> offerGuildManager;
static const OfferAlias<IGuildManager, GuildManager> offerInterface;

const std::vector<std::string> GuildManager::Languages{
    "english", "german", "spanish", "french", "russian", "portuguese", "italian",  "swedish",   "polish",
    "czech",   "dutch",  "turkish", "danish", "greek",   "hungarian",  "romanian", "bulgarian", "serbo-croatian"};

namespace {

// Empty text becomes an absent parameter instead of a filter for the empty string.
std::optional<std::string> Filter(const std::string& text) { return text.empty() ? std::nullopt : std::optional(text); }

}  // namespace

void GuildManager::InitializeSelf() {
    service = Service<GuildService>();
    OfferCommands();
    ListenToRecords();
    ListenToMembership();
    ListenToTreasury();
    Listen<BuffsChangedMessage>([this] {
        AnnounceBonus();
        bus->Publish(GuildDataUpdatedMessage(this));
    });
    // The others may have brought all members a bonus, which counts for those who know of it, or reached a goal.
    Listen<SimTickMessage>([this] {
        if (Guild) {
            Service<UserService>()->getBuffs();
            GetMembers();
            LookAtWall();
        }
        // Asked without a guild too, since the detail shows whether the player has been taken in.
        if (AppliedTo() != 0) GetGuildDetail();
        if (May(GuildMemberPermissions::HandleApplications)) GetApplications();  // Somebody may wait.
    });
    // Comes last, so that the listeners above are in place before the first answer arrives.
    if (GuildsAreActive()) GetGuildDetail();
}

// The constant is a number and is compared with a tolerance: 1 and 1.05 switch guilds on, 0
// doesn't. A missing constant counts as 0, so guilds are off.
bool GuildManager::GuildsAreActive() { return std::abs(Const::GetNumberOr("guilds_active", 0) - 1) < 0.1F; }

// Another player may log in next.
void GuildManager::DeInitializeSelf() {
    // Replaces the whole GuildData base at once, so a field added there is reset as well. The
    // members below belong to GuildManager itself and need their own lines.
    static_cast<GuildData&>(*this) = {};
    // Makes the next "detail" answer load everything again.
    init = false;
    toldShout = 0;
    toldOfWallAt = LongAgo;
    applicationsPopup.Forget();
}

// --- Answers

void GuildManager::ListenToRecords() {
    // Takes any number of calls and gives them the same two listeners. One receiver is enough for
    // all, because an answer names the part that it brings.
    const auto listen = [this](auto&... calls) {
        (Listen(calls.OnComplete, &GuildManager::ReceiveNamed), ...);
        (Listen(calls.OnError, [this] { bus->Publish(GuildDataUpdatedMessage(this)); }), ...);  // Views wait for it.
    };
    listen(service->getGuildDetail, service->getGuildMembers, service->getGuildInventory);
    listen(service->getContests, service->addShout, service->removeShout, service->pinShout, service->pinNotification);
    // In addition to the listener above: that one ends the waiting of the views, this one shows
    // the player what went wrong.
    TellFailuresOf(service->addShout, service->removeShout, service->pinShout, service->pinNotification);
    ReloadAfter(&GuildManager::GetGuildDetail, service->setGuildDescription, service->setGuildLanguage);
    ReloadAfter(&GuildManager::GetGuildDetail, service->setGuildBlockMessages, service->setGuildBlockApplications);
    TellFailuresOf(service->createMessage);
    Listen(service->createMessage.OnComplete, [this] {
        bus->Publish(NoteBanner(this, {.Title = Loca::Get("friends_view_model_success"),
                                       .Content = Loca::Get("friends_view_model_message_sended"),
                                       .Icon = NotificationIcons::MessageSent}));
    });
}

void GuildManager::TellFailure(const WebError& error) {
    bus->Publish(ShowFailure(this, error));
    // A failure that didn't come from the server says nothing about rank or membership, so nothing
    // is reloaded.
    if (error.fromServer) GetGuildDetail();  // The player may have lost their rank, or their place in the guild.
}

void GuildManager::ReceiveNamed(const Json& answer) {
    // The guild has to come first: if it has changed, ReceiveGuild clears the old fields, which
    // would also wipe a part stored before it. The message at the end goes out for parts without a
    // change too.
    Logger::Attempt("[Guild]The guild", [&] { ReceiveGuild(answer); });
    const std::string name = answer["name"].Text();
    Logger::Attempt("[Guild]Its " + name, [&] { ReceiveData(name, answer["data"]); });
    AnnounceContest();
    AnnounceBonus();
    bus->Publish(GuildDataUpdatedMessage(this));
}

void GuildManager::ReceiveGuild(const Json& answer) {
    // A missing "guildData" says nothing about membership, whereas an empty one means that the
    // player is in no guild.
    if (!answer.Has("guildData")) return;
    auto guild = answer["guildData"].As<std::optional<VOGuild>>();
    // 0 stands for no guild. From 5 to 5 the record is merely replaced; from 5 to 0 the old data
    // goes; from 0 to 7 the invitations go as well, and the new guild is loaded.
    const int before = Guild ? Guild->Id : 0;
    const int now = guild ? guild->Id : 0;
    if (now != before) {
        // Has to run before Guild is assigned below, because it resets Guild.
        ForgetGuild();
        Service<IFriendsManager>()->CountUnreadMessages();  // A letter tells why.
    }
    Guild = std::move(guild);
    AnnounceLevel();
    if (now == before || now == 0) return;
    ForgetInvitations();
    // Before the first loading init is false, and the "detail" branch of ReceiveData starts it
    // instead. This way one answer doesn't ask for everything twice.
    if (init) GetEverything();
}

// Stores one named part of an answer. A name without a branch here is ignored.
void GuildManager::ReceiveData(const std::string& name, const Json& data) {
    if (name == "detail") {
        if (!init) GetEverything();
    } else if (name == "members") {
        ReceiveMembers(data.As<VOGuildMembers>());
        ReceiveGoal();
    } else if (name == "contest") {
        Contest.SetRawData(data);
        // Stopped before the early return, so that no timer runs on for a contest that is no
        // longer listed.
        contestEnd.Stop();
        if (Contest.Contests.empty()) return;
        const VOGuildContestEntry* contest = Contest.CurrentContest();
        // One timer serves both cases: during a contest it waits for the end, between contests for
        // the next start. The ranking is asked for only while a contest runs.
        contestEnd = Start(AwaitContestEnd(contest ? contest->DurationDelta() : Contest.SecondsToNextContest()));
        if (contest) GetContestHighscore(contest->GuildContestId, contest->Id, GuildContestRace::PlacesOnPage, {});
    } else if (name == "shout") {
        Shoutbox.SetRawData(data);
        NoteWall(Shoutbox);  // The player reads it there.
    } else if (name == "highscore") {
        Highscore = data.As<VOGuildHighScore>();
        // Asked for only while there are no entries, so that turning the pages of the highscore
        // doesn't repeat the question.
        if (!Donation.DonationEntries) GetDonations();
    } else if (name == "notifications") {
        Log.SetRawData(data);
    } else if (name == "inventory") {
        Inventory.Cards = data.As<std::vector<GuildCardInventoryEntry>>();
    }
}

void GuildManager::GetEverything() {
    // Set before the questions, so that a "detail" answer arriving in the meantime doesn't start
    // them again.
    init = true;
    GetDonations();
    GetMembers();
    GetApplications();
    GetInventory();
    GetContests();
    LookAtWall();
}

// What belonged to the guild that the player was in.
void GuildManager::ForgetGuild() {
    // The highscore, the log's filter and the player's invitations stay, as they don't hang on
    // this guild. init stays as well, which lets ReceiveGuild load the next guild.
    Guild.reset();
    Members = {};
    Applications.clear();
    // Only the running state is cleared; the rest of Donation remains.
    Donation.IsActive = false;
    Inventory = {};
    Contest = {};
    contestEnd.Stop();
    Shoutbox = {};
    Log = {};
    UnreadShouts = 0;
    toldShout = 0;
}

// --- Asking the back end

void GuildManager::GetGuildDetail() { service->getGuildDetail(); }
// The limit is far above the size of a guild, so one page from offset 0 holds all members.
void GuildManager::GetMembers() { service->getGuildMembers(MoreThanAllMembers, 0, {}); }
void GuildManager::GetInventory() { service->getGuildInventory(); }
void GuildManager::GetContests() { service->getContests(); }
void GuildManager::GetDonations() { service->getDonations(); }
void GuildManager::GetApplications() { service->getGuildApplications(); }

// Asks for one page and treats the answer like those of the general listeners. A failure still
// publishes the update, so that views stop waiting. The parameters are passed on in the order
// given, which must be that of the call.
template <class Call, class... Parameters>
void GuildManager::AskForPage(Call& call, LastQuestion& last, const Parameters&... parameters) {
    call.Call(
        this, last.Only([this](const Json& page) { ReceiveNamed(page); }),
        [this](const WebError&) { bus->Publish(GuildDataUpdatedMessage(this)); }, parameters...);
}

void GuildManager::GetShouts(int count, int offset) { AskForPage(service->getShouts, lastShouts, count, offset); }
void GuildManager::GetLog(int count, int offset) {
    AskForPage(service->getSystemNotifications, lastLog, count, offset, LogFilter.GetFilter());
}

void GuildManager::GetHighscore(int count, std::optional<int> offset, const std::string& filter,
                                const std::string& order, bool desc, const std::string& langFilter) {
    // A negative offset counts as none: -20 is dropped, while 0 stays and means the first page.
    if (offset && *offset < 0) offset.reset();
    // "all" is turned into empty text and then into no filter, while "german" is passed on as it
    // is.
    AskForPage(service->getGuilds, lastHighscore, count, offset, Filter(filter), order, desc,
               Filter(langFilter == "all" ? "" : langFilter));
}

void GuildManager::GetContestHighscore(int contestId, int id, int count, std::optional<int> offset,
                                       const std::string& filter) {
    // Doesn't pass through ReceiveNamed, as this answer is the ranking itself, without a named
    // part. The filter is captured by value and stored with the page, so that views can tell what
    // the page was filtered by.
    const auto receive = lastRanking.Only([this, filter](const GuildContestHighscore& page) {
        Contest.Highscore = page;
        Contest.Highscore->Filter = filter;
        bus->Publish(GuildDataUpdatedMessage(this));
    });
    service->getContestHighscore.Call(this, receive, {}, contestId, id, count, offset, Filter(filter));
}

// --- The guild

void GuildManager::CreateGuild(const std::string& guildName, const std::string& language,
                               const std::string& buyOption) {
    // Hands a request to the payment manager and changes no guild data yet; GuildCreated does
    // that.
    Service<IPaymentManager> payments;
    payments->ExecuteRequest(
        std::make_shared<CreateGuildRequest>(guildName, language, payments->GetBuyOption(buyOption)));
}

void GuildManager::GuildCreated(const std::optional<VOGuild>& created, const std::string& language) {
    // Clears first, since ForgetGuild would otherwise reset the new guild. The application is then
    // withdrawn, so that IsExpected doesn't hold for a guild the player already owns.
    ForgetGuild();
    Guild = created;
    SetAppliedTo(0);
    ForgetInvitations();
    SetLanguage(language);
    bus->Publish(GuildDataUpdatedMessage(this));
    Service<IBalanceProvider>()->RefreshBalance();
    // Called directly, because a later "detail" with the same id finds init set and loads nothing.
    GetEverything();
}

void GuildManager::SetGuildDescription(const std::string& description) { service->setGuildDescription(description); }
void GuildManager::SetLanguage(const std::string& language) { service->setGuildLanguage(language); }
void GuildManager::BlockMessagesFromHighscore(bool value) { service->setGuildBlockMessages(value); }
void GuildManager::BlockApplications(bool value) { service->setGuildBlockApplications(value); }
// Carried out as the removal of all members.
void GuildManager::DeleteGuild() { service->removeAllMembers(); }
void GuildManager::SendMessage(const std::string& guildName, const std::string& subject, const std::string& text,
                               const std::function<void(bool hasArrived)>& answer) {
    // The caller's answer gets true or false, depending on which of the two callbacks runs.
    service->createMessage.Call(
        this, [answer](const auto&) { answer(true); }, [answer](const auto&) { answer(false); }, guildName, subject,
        text);
}

// --- The wall and the log

// Each of these is answered with the page as it is then. What was asked for before lacks the change.

void GuildManager::AddShout(const std::string& text, int count, const std::function<void()>& giveBack) {
    // Text of nothing but blanks isn't sent, and giveBack isn't called for it.
    if (Trim(text).empty()) return;
    lastShouts.Drop();
    toldOfWallAt = LongAgo;  // They wait for an answer.
    service->addShout.Call(this, {}, [giveBack](const WebError&) { giveBack(); }, text, count, {});
}
void GuildManager::RemoveShout(const VOGuildShoutboxEntry& entry, int count, int offset) {
    lastShouts.Drop();
    service->removeShout(entry.Id, count, offset, {});
}
void GuildManager::PinShout(const VOGuildShoutboxEntry& entry, int count, int offset) {
    lastShouts.Drop();
    service->pinShout(entry.Id, count, offset, {});
}
// Works on the log, so it drops lastLog and not lastShouts. The current filter goes along, so that
// the page sent back fits the one on display.
void GuildManager::PinLog(const VOGuildShoutboxEntry& entry, int count, int offset) {
    lastLog.Drop();
    service->pinNotification(entry.Id, count, offset, LogFilter.GetFilter());
}

}  // namespace Verantis::Pavilo
