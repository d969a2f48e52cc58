#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "backend/LastQuestion.h"
#include "backend/Price.h"
#include "backend/UserRecords.h"
#include "cards/Card.h"
#include "core/Initializer.h"
#include "social/guilds/GuildContestRecords.h"
#include "social/guilds/GuildRecords.h"
#include "social/guilds/GuildShoutboxRecords.h"
#include "social/guilds/IGuildManager.h"
#include "ui/popups/NotificationButton.h"
#include "ui/windows/AwaitedView.h"

namespace Verantis::Core {
class BackendListNotificationData;
class INotificationData;
struct NotificationConfig;
struct PopupData;
struct WebError;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

class GuildService;
enum class GuildWindowTab;

// All that is known about the player's guild and the others. GuildDataUpdatedMessage tells that something changed.
struct GuildData {
    std::optional<VOGuild> Guild;  // None: the player is in no guild.
    VOGuildMembers Members;
    std::vector<VOGuildApplicationEntry> Applications;  // Highest level first.
    std::set<std::string> InOtherGuilds;                // Names: only a refused invitation tells.
    VOGuildDonation Donation;
    GuildCardInventory Inventory;
    GuildContest Contest;
    VOGuildShoutbox Shoutbox;                                  // The page of the wall that was asked for last,
    VOGuildShoutbox Log;                                       // of the log,
    GuildLogFilter LogFilter;                                  // and what that shows.
    size_t UnreadShouts = 0;                                   // By others, on the first page of the wall.
    std::optional<VOGuildHighScore> Highscore;                 // The page of all guilds that was asked for last.
    std::vector<VOBackendNotification> InvitationBackendData;  // From other guilds to the player.
};

// Knows the guild, and does everything that the player can do in it. What the back end answers, whoever has asked, ends
// up here.
class GuildManager : public InitializableService, public IGuildManager, public GuildData {
public:
    static const std::vector<std::string> Languages;  // Guilds choose one: "german". Its name is "language_german".

    using InitializableService::InitializableService;
    InitPriority Priority() const override { return InitPriority::Done; }

    static bool GuildsAreActive();                     // The back end may switch them off for everybody.
    static std::string OwnerOf(const VOGuild& guild);  // Begins the names of what was announced there.
    // False without a guild, too.
    bool May(GuildMemberPermissions::Permissions action) const { return Guild && Guild->Permissions().Check(action); }
    size_t CountWaitingApplications() const;  // 0 for who may not answer them.
    int GetLevel() const override { return Guild ? Guild->Level : 0; }
    int GetCardAmount(int cardId) const override { return Inventory.GetCardAmount(cardId); }
    int RoomForAnimals() const { return Guild ? std::max(0, Guild->MaxStorage - Inventory.AnimalAmount()) : 0; }

    // --- Asking the back end
    void GetGuildDetail();
    void GetMembers();
    void GetInventory();
    void GetContests();
    void GetDonations();
    void GetApplications();
    void GetShouts(int count, int offset);
    void GetLog(int count, int offset);
    // Without an offset the page is that of the player's guild. The order is "guild.points" or "guild.members"; an
    // empty filter, or "all" languages, leave out none.
    void GetHighscore(int count, std::optional<int> offset, const std::string& filter = "",
                      const std::string& order = "guild.points", bool desc = true, const std::string& langFilter = "");
    void GetContestHighscore(int contestId, int id, int count, std::optional<int> offset,
                             const std::string& filter = "");

    // --- The guild
    void CreateGuild(const std::string& guildName, const std::string& language, const std::string& buyOption);
    void GuildCreated(const std::optional<VOGuild>& created, const std::string& language);  // It is paid for.
    void SetGuildDescription(const std::string& description);
    void SetLanguage(const std::string& language);
    void BlockMessagesFromHighscore(bool value);
    void BlockApplications(bool value);
    void DeleteGuild();
    void SendMessage(
        const std::string& guildName, const std::string& subject, const std::string& text,
        const std::function<void(bool hasArrived)>& answer = [](bool) {});

    // --- The wall and the log. They answer with a page of so many entries.
    void AddShout(
        const std::string& text, int count, const std::function<void()>& giveBack = [] {});
    void RemoveShout(const VOGuildShoutboxEntry& entry, int count, int offset);
    void PinShout(const VOGuildShoutboxEntry& entry, int count, int offset);
    void PinLog(const VOGuildShoutboxEntry& entry, int count, int offset);

    // --- Who belongs to it
    bool IsExpected() const { return Guild && AppliedTo() != 0; }  // Taken in, and not yet there.
    void ApplyToGuild(int guildId);
    static int AppliedTo();  // The guild that may take the player in, also while they are away; 0: none.
    void AcceptInvite(int guildId);
    void DeclineInvite(int guildId);
    void OnAcceptInviteClicked(const VOBackendNotification& invitation);
    void OnDeclineInviteClicked(const VOBackendNotification& invitation);
    void OpenInvitationsPopup();
    void CreateInviteByUsername(const std::string& username, const std::string& messageText = "");
    void OpenApplicationsPopup();
    void AcceptApplication(const VOGuildApplicationEntry& application);
    void DeclineApplication(const VOGuildApplicationEntry& application);
    void SetRank(int userId, const std::string& rank);
    // What the player has chosen for a member: a rank, or 0 to remove them. It asks before anybody goes.
    void OnRankChanged(const VOGuildMember& member, int rankNumber);
    void RemoveInvite(int userId);
    void RemoveMember(int userId);
    void LeaveGuild();
    void VisitZoo(int userId);

    // --- Treasury, cards and contests
    void Donate(int amount, bool premium);           // Asks first.
    void OpenDonation(const VOPrice& missing = {});  // Asks how much.
    // When the treasury holds enough. Otherwise the player learns of it, and may pay something in.
    void SpendTreasury(const VOPrice& price, const std::function<void()>& spend);
    static int CalculateHonorificPointsForDonation(int amount, bool premium);
    void StartDonation(const VOGuildDonationEntry& donation);
    void InstantFinishCurrentDonation();
    void NoteGoal() const;                        // The player sees the one that is running.
    static std::optional<VOBuff> CurrentBonus();  // None when there is no bonus, or it is over.
    static std::string BonusText(float factor);
    static int GetHonorificPoints(const VOCard& card);            // For whoever gives one to the guild,
    static int GetHonorificPointsForRelease(const VOCard& card);  // or releases one of the guild's.
    void DonateCard(int cardId, int amount);
    void ReleaseCard(int cardId, int amount);
    void BuyGuildCard(const CardPointer& card);
    void JoinContest(const VOGuildContestEntry& contest);
    // False when it is over by now, or wants other animals.
    bool DonateToContest(int cardId, int amount);

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void OfferCommands();
    void ListenToRecords();
    void ListenToMembership();
    void ListenToTreasury();
    // The player learns that it failed.
    template <class... Calls>
    void TellFailuresOf(Calls&... calls) {
        (Listen(calls.OnError, &GuildManager::TellFailure), ...);
    }
    void TellFailure(const WebError& error);
    // What came of these calls is seen from what is asked for next, also when they fail.
    template <class... Calls>
    void ReloadAfter(void (GuildManager::*reload)(), Calls&... calls) {
        (Listen(calls.OnComplete, reload), ...);
        (Listen(calls.OnError, reload), ...);
        TellFailuresOf(calls...);
    }

    void ReceiveNamed(const Json& answer);
    template <class Call, class... Parameters>
    void AskForPage(Call& call, LastQuestion& last, const Parameters&... parameters);
    void ReceiveGuild(const Json& answer);
    void ReceiveData(const std::string& name, const Json& data);
    void GetEverything();
    static void SetAppliedTo(int guildId);
    void ForgetGuild();

    void ReceiveMembers(const VOGuildMembers& now);
    const VOGuildMember* Self() const;  // Null before the members are known.
    void AnnounceLevel();
    void LookAtWall();
    void NoteWall(const VOGuildShoutbox& wall);
    void AnnounceShout(const VOGuildShoutboxEntry& shout);
    ShowPopupMessage GuildNews(PopupData news);
    ShowPopupMessage InvitationTo(GuildWindowTab tab, PopupData news);
    void ReceiveInvitations(const std::vector<VOBackendNotification>& notifications);
    std::function<void(const WebError&)> AskAgain(const VOBackendNotification& invitation);
    bool ForgetInvitation(int notificationId);
    void TellInvitations();
    void ShowInvitations(bool isNews);
    void ForgetInvitations();
    void ReceiveApplications(const std::vector<VOGuildApplicationEntry>& applications);
    void ReloadApplications();
    void ForgetApplication(int applicationId);
    void TellIfMember(int userId);

    void Ask(const std::string& question, const VOGuildMember& about, const NotificationDelegate& confirmed);

    void ReloadPurchases();
    void ReloadCards();
    void ReloadContest();
    void AnnounceContest();
    void OfferContests();
    bool AnimalsAwaitStart() const;
    void RemindOfStart(const VOGuildContestEntry& contest);
    NotificationConfig OnContestEnded(const VOBackendNotification& notification);
    void ReloadMoney();
    bool TreasuryHolds(const VOPrice& price) const;
    void TellTreasuryIsShort(const VOPrice& price);
    void ReceiveGoal();
    Task AwaitGoal();
    Task AwaitContestEnd(float seconds);
    void ReloadBonus();
    void AnnounceGoal();
    bool IsGoalNews() const;
    void AnnounceReachedGoal();
    void AnnounceBonus();

    static constexpr int MoreThanAllMembers = 9999;
    static constexpr double LongAgo = -1000;
    GuildService* service = nullptr;
    LastQuestion lastHighscore, lastRanking, lastShouts, lastLog;  // The player turns these lists over.
    LastQuestion lastSpending;                                     // They may tap several times.
    bool init = false;                                             // What belongs to the guild has been asked for.
    AwaitedView applicationsPopup{bus};
    AwaitedView ownWindow{bus};                                   // With the guild that the player enters.
    std::weak_ptr<BackendListNotificationData> invitationsPopup;  // While it is open, or waits to be.
    TaskHandle goal, contestEnd;
    int toldShout = 0;  // That a banner tells of, until the player has seen the wall.
    // On the real-time clock:
    double toldOfWallAt = LongAgo;
    double paidAt = LongAgo;  // The player, into the treasury.
};

}  // namespace Verantis::Pavilo
