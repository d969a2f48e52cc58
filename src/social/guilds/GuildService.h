/*
 * Declares what the game can ask the back end about guilds, one member per call. The signature in
 * each template names the arguments and the type of the answer, and the initialiser ties the call
 * to this service and to the back end's name for it. A caller uses the member like a function of
 * the service. Answers are plain Json where GuildManager takes them apart, and records where the
 * shape is fixed. The constructor then decides how failures are treated.
 */
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "social/guilds/GuildContestRecords.h"
#include "social/guilds/GuildPayments.h"
#include "social/guilds/GuildRecords.h"

namespace Verantis::Pavilo {

// Why the back end refuses to let somebody join or be invited.
struct GuildInvitationFailureReasons {
    static constexpr const char* Unknown = "unknown";  // There is no such player or invitation.
    static constexpr const char* Level = "level";
    static constexpr const char* Guild = "guild";    // They are in one already.
    static constexpr const char* Amount = "amount";  // The guild is full.
    static constexpr const char* Invited = "invited";
    static constexpr const char* Blocked = "blocked";
    static constexpr const char* Cooldown = "cooldown";
    // The back end's word is "user", so the constant and its text differ. Compare with the
    // constant, not with a guess from its name.
    static constexpr const char* IsSelf = "user";
    static constexpr const char* Permission = "permission";
};

// Starts as a refusal without a reason, so a record that nothing was read into doesn't count as a
// success.
struct GuildInvitationResponse {
    bool Success = false;
    std::string Reason;
    // The quoted keys belong to the back end. A member may be renamed here, but a changed key no
    // longer finds its value.
    void Fields(JsonFields& json) { json("success", Success)("reason", Reason); }
};

// The calls about guilds. "Named" answers are {"name", "data", "guildData"}: what they tell, and the player's guild.
// GuildManager reads them all, whoever has asked. Of most others only the arrival matters.
class GuildService : public BaseService {
public:
    // The base class is built first, then the calls below, which get *this, and the constructor's
    // body comes last. That order lets the body set rules for calls that exist already.
    explicit GuildService(IRemoteServices* remoting);
    ~GuildService() override;

    // The guild and its members.
    TsJsonCall<Json()> getGuildDetail{*this, "getGuildDetail"};                                                // Named.
    // count is the size of the page and offset is where it begins. Both are int, so swapped
    // arguments still compile.
    TsJsonCall<Json(int count, int offset, Json professionFilter)> getGuildMembers{*this, "getGuildMembers"};  // Named.
    TsJsonCall<Json(int userId, std::string rank)> setGuildMemberRank{*this, "setGuildMemberRank"};
    TsJsonCall<Json(int userId)> removeMember{*this, "removeMember"};
    TsJsonCall<Json()> removeAllMembers{*this, "removeAllMembers"};
    TsJsonCall<Json(std::string text)> setGuildDescription{*this, "setGuildDescription"};
    TsJsonCall<Json(std::string language)> setGuildLanguage{*this, "setGuildLanguage"};
    TsJsonCall<Json(bool block)> setGuildBlockMessages{*this, "setGuildBlockMessages"};
    TsJsonCall<Json(bool block)> setGuildBlockApplications{*this, "setGuildBlockApplications"};
    // The answer has a record of its own. The constructor gives this call no rule for failures,
    // unlike the calls above it.
    TsJsonCall<CreateGuildResponse(std::string name, std::string currency)> createGuild{*this, "createGuild"};

    // How players get in.
    TsJsonCall<GuildInvitationResponse(std::string username, std::string text)> createInviteByUsername{
        *this, "createInviteByUsername"};
    // An invitation has no id of its own in these calls. The guild withdraws it by naming the
    // player, while the player accepts or declines it by naming the guild. Passing the wrong one
    // of the two compiles, as both are int.
    TsJsonCall<Json(int userId)> removeInvite{*this, "removeInvite"};
    TsJsonCall<GuildInvitationResponse(int guildId)> acceptInvite{*this, "acceptInvite"};
    TsJsonCall<Json(int guildId)> declineInvite{*this, "declineInvite"};
    TsJsonCall<GuildInvitationResponse(int guildId)> applyToGuild{*this, "applyToGuild"};
    TsJsonCall<std::vector<VOGuildApplicationEntry>()> getGuildApplications{*this, "getGuildApplications"};
    // Applications do have an id: accepting and removing take that, not the id of the applicant or
    // the guild.
    TsJsonCall<GuildInvitationResponse(int applicationId)> acceptGuildApplication{*this, "acceptGuildApplication"};
    TsJsonCall<Json(int applicationId)> removeGuildApplication{*this, "removeGuildApplication"};

    // All guilds. Without an offset the page is that of the player's own.
    TsJsonCall<Json(int count, std::optional<int> offset, std::optional<std::string> name, std::string order, bool desc,
                    std::optional<std::string> language)>
        getGuilds{*this, "getGuilds"};  // Named.
    // The guild is given as text here, not as the number that acceptInvite and applyToGuild take.
    TsJsonCall<Json(std::string guild, std::string title, std::string text)> createMessage{*this, "createMessage"};

    // The treasury.
    TsJsonCall<std::vector<VOGuildDonationEntry>()> getDonations{*this, "getDonations"};
    // The constructor marks this call as a payment, so a new call that pays in the same way needs
    // the same mark there.
    TsJsonCall<Json(int amount, std::string currency)> payMoney{*this, "payMoney"};
    TsJsonCall<Json(int donationId)> setCurrentDonation{*this, "setCurrentDonation"};
    // Takes no id, so the caller can't say which goal is meant. It is for the current one, which
    // setCurrentDonation chooses by its id.
    TsJsonCall<Json()> instantFinishCurrentDonation{*this, "instantFinishCurrentDonation"};

    // Cards and contests.
    TsJsonCall<Json()> getGuildInventory{*this, "getGuildInventory"};  // Named.
    // The card comes first, then how many of it. releaseCard has the same signature, so neither a
    // swapped pair nor a mix-up of the two calls is caught when compiling.
    TsJsonCall<Json(int cardId, int amount)> donateCard{*this, "donateCard"};
    TsJsonCall<Json(int cardId, int amount)> releaseCard{*this, "releaseCard"};
    TsJsonCall<Json()> getContests{*this, "getContests"};  // Named.
    // Has two ids in a row, the contest's first. offset and name may be left empty, but they still
    // have to be passed, since the signature has no defaults.
    TsJsonCall<GuildContestHighscore(int contestId, int id, int count, std::optional<int> offset,
                                     std::optional<std::string> name)>
        getContestHighscore{*this, "getContestHighscore"};
    TsJsonCall<Json(int id)> joinContest{*this, "joinContest"};
    // Names no contest, just the amount, unlike joinContest, which takes an id.
    TsJsonCall<Json(int amount)> donateToContest{*this, "donateToContest"};

    // The wall and the log: all named. Who changes them gets a page of them.
    TsJsonCall<Json(int count, int offset)> getShouts{*this, "getShouts"};
    // Has a page size but no offset, so a caller can't ask for an older page along with the new
    // note. removeShout and pinShout take both.
    TsJsonCall<Json(std::string text, int count, Json filter)> addShout{*this, "addShout"};
    TsJsonCall<Json(int shoutId, int count, int offset, Json filter)> removeShout{*this, "removeShout"};
    TsJsonCall<Json(int shoutId, int count, int offset, Json filter)> pinShout{*this, "pinShout"};
    // hidden lists what to leave out, in the form that GuildLogFilter::GetFilter returns. An empty
    // list therefore hides nothing.
    TsJsonCall<Json(int count, int offset, std::vector<std::string> hidden)> getSystemNotifications{
        *this, "getSystemNotifications"};
    // Log entries are pinned by this call and shouts by pinShout. An id alone doesn't tell which
    // of the two is meant, so the caller has to look at the type of the entry.
    TsJsonCall<Json(int id, int count, int offset, std::vector<std::string> hidden)> pinNotification{*this,
                                                                                                     "pinNotification"};

    // The back end has these too; nothing in the game needs them yet.
    TsJsonCall<Json(int questInstanceId)> accelerateTask{*this, "accelerateTask"};
    TsJsonCall<Json(int cardId, std::string enclosureType, int amount)> addCardInEnclosureInventory{
        *this, "addCardInEnclosureInventory"};
    TsJsonCall<Json(int questId)> assumeCurrentTaskFinished{*this, "assumeCurrentTaskFinished"};
    TsJsonCall<Json()> cancelCurrentDonation{*this, "cancelCurrentDonation"};
    TsJsonCall<Json(int count, int offset, std::string type)> getCurrentQuests{*this, "getCurrentQuests"};
    TsJsonCall<Json()> getDonationHandler{*this, "getDonationHandler"};
    TsJsonCall<Json()> getGuildEnclosureInventory{*this, "getGuildEnclosureInventory"};
    TsJsonCall<Json()> getGuildPage{*this, "getGuildPage"};
    TsJsonCall<Json()> hasUnreadShouts{*this, "hasUnreadShouts"};
    TsJsonCall<Json()> listAllQuests{*this, "listAllQuests"};
    TsJsonCall<Json(int questId)> makeQuestPublic{*this, "makeQuestPublic"};
    TsJsonCall<Json(int cardId, std::string enclosureType, int amount)> removeCardInEnclosureInventory{
        *this, "removeCardInEnclosureInventory"};
    TsJsonCall<Json()> resetProfessionCooldown{*this, "resetProfessionCooldown"};
    // The field is picked by its name at run time, so a misspelt one is not noticed when
    // compiling.
    TsJsonCall<Json(std::string field, std::string value)> setEditableField{*this, "setEditableField"};
    TsJsonCall<Json(std::string text)> setGuildMotd{*this, "setGuildMotd"};
    TsJsonCall<Json(std::string profession)> setGuildProfession{*this, "setGuildProfession"};
    TsJsonCall<Json(int questId, int priority)> setQuestPrio{*this, "setQuestPrio"};
    TsJsonCall<Json(int questId)> startNextTask{*this, "startNextTask"};
};

}  // namespace Verantis::Pavilo
