// Guilds: founding one, changing it, and the list of all.
#include <algorithm>

#include "devserver/Players.h"
#include "devserver/calls/Payment.h"
#include "devserver/friends/Mail.h"
#include "devserver/guilds/GuildAnswers.h"
#include "devserver/guilds/GuildLife.h"
#include "engine/data/Text.h"

namespace DevServer {

namespace {

// Also the limit for the name of a language in SetLanguage.
constexpr size_t LongestName = 30;
constexpr size_t LongestDescription = 300;

// --- The list of all guilds

JsonObject Guilds(Request& request, int64_t count, const std::optional<int64_t>& offset,
                  const std::optional<std::string>& name, const std::string& order, bool descending,
                  const std::optional<std::string>& language) {
    // Comes before Guild::All, or the first player to look would miss the guilds of neighbours.
    MeetGuilds(request.World);
    JsonList guilds;
    for (const Guild& guild : Guild::All(request.World)) {
        JsonObject answer = GuildAnswer(guild, request.Player());
        // Without a language every guild passes that half of the test; a given one has to match
        // exactly.
        const bool fits = Engine::NameContains(Text(answer, "name"), name.value_or("")) &&
                          (!language || Text(answer, "language") == *language);
        if (fits) guilds.push_back(std::move(answer));
    }
    // Whatever else a client names as the order sorts by points.
    const char* key = order == "guild.members" ? "members" : "points";
    const auto value = [key](const Json& guild) { return Whole(guild.at(key)); };
    // Stable in both directions: guilds with equal values keep the order Guild::All gave them, so
    // they don't jump between pages.
    descending ? std::ranges::stable_sort(guilds, std::greater(), value) : std::ranges::stable_sort(guilds, {}, value);

    const auto own = Guild::Of(request.World, request.Player());
    // Who reads the list without a guild counts as looking for one. The default pause of a day
    // holds here.
    if (!own) InviteLater(request.World, request.Player());
    const auto place =
        std::ranges::find(guilds, own ? own->Id : 0, [](const Json& each) { return Whole(each.at("id")); });
    // The start of the page that shows the player's own guild: at index 23 with 10 to a page, 23 /
    // 10 * 10 = 20. A guild that the filter left out leads to the first page, and a count below 1
    // must not reach the division.
    const int64_t ownPage = place == guilds.end() || count < 1 ? 0 : (place - guilds.begin()) / count * count;
    // An offset from the client wins over the own page.
    JsonObject page = Page(guilds, count, offset.value_or(ownPage));
    page["order"] = order;
    page["desc"] = descending;
    page["searchFilter"] = name ? Json(*name) : Json();
    return Named(request, "highscore", page);
}

// Every start of a client asks for it. Guilds invite whoever could be in one, too, but nobody likes to be urged.
Json GuildDetail(Request& request) {
    // Much longer than the day that reading the list allows, since this call comes without the
    // player having shown interest.
    constexpr int64_t Pause = 30 * Engine::SecondsOfDay;
    const bool isAlone = !Guild::Of(request.World, request.Player());
    // Only for these players are the neighbours' guilds needed here, so everybody else is spared
    // the week that MeetGuilds plays through.
    if (isAlone && HasLevelForGuilds(request.World, request.Player())) {
        MeetGuilds(request.World);
        InviteLater(request.World, request.Player(), Pause);
    }
    return Named(request, "detail");
}

// --- Founding one and changing it

JsonObject CreateGuild(Request& request, const std::string& text, const std::string& currency) {
    // First of all, so that the names of the neighbours' guilds are taken, too.
    MeetGuilds(request.World);
    const std::string name = PlainText(text, LongestName);
    // Names are compared in the form NameAsSeen gives them, on both sides, while the guild keeps
    // the name as PlainText left it.
    const std::string seen = NameAsSeen(name);
    const auto isCalledSo = [&](const Guild& guild) { return NameAsSeen(Text(guild.Read(), "name")) == seen; };
    // Every refusal has to come before Pay, so that nobody pays for a guild they don't get.
    if (Guild::Of(request.World, request.Player())) RefusePurchase("You are in a guild already.");
    // Counts characters, not bytes: "Zoë" has four bytes in UTF-8 but three code points. The seen
    // form is measured, not the typed one.
    if (Engine::CodePoints(seen).size() < 3) RefusePurchase("The name is too short.");
    if (std::ranges::any_of(Guild::All(request.World), isCalledSo)) RefusePurchase("This guild name is taken.");
    // Any currency other than "premium" pays the ordinary price.
    Pay(request, currency == "premium" ? "create_guild_premium" : "create_guild");
    const JsonObject description{{"name", name}, {"language", "english"}, {"founder", request.Player()}};
    Guild guild = Guild::Found(request.World, description, request.World.Now());
    // Being named as founder doesn't make anybody a member; this does. It has to happen before
    // GuildAnswer below, which reads the rank and the number of members.
    guild.Join(request.Player(), Rank::Leader);
    ApplyLater(guild);
    JsonObject answer = Bought(request);
    answer["guild"] = GuildAnswer(guild, request.Player());
    return answer;
}

bool SetDescription(Request& request, const std::string& text) {
    // OwnGuild throws for whoever may not do this, so nothing is written then. The three setters
    // below rely on the same.
    OwnGuild(request, "setGuildDescription").Table()["description"] = PlainText(text, LongestDescription);
    return true;
}
bool SetLanguage(Request& request, const std::string& language) {
    // Only the form is checked, not whether the game has such a language: "pt-br" passes,
    // "English" fails for its capital letter. A language without lines of its own makes neighbours
    // talk English, see Say in GuildLife.cpp.
    const bool isOne = !language.empty() && std::ranges::all_of(language, [](char letter) {
        return (letter >= 'a' && letter <= 'z') || letter == '-';
    });
    if (!isOne || language.size() > LongestName) throw ServerException("There is no such language.");
    OwnGuild(request, "setGuildLanguage").Table()["language"] = language;
    return true;
}
bool BlockMessages(Request& request, bool block) {
    // Kept as a number, because CreateMessage compares it with 0.
    OwnGuild(request, "setGuildBlockMessages").Table()["block_messages"] = block ? 1 : 0;
    return true;
}
bool BlockApplications(Request& request, bool block) {
    // A number as well: Apply compares it with 0 and turns applicants away with "blocked".
    OwnGuild(request, "setGuildBlockApplications").Table()["block_applications"] = block ? 1 : 0;
    return true;
}

// --- Mail to another one. Whoever leads it gets it.

bool CreateMessage(Request& request, const std::string& name, const std::string& title, const std::string& text) {
    constexpr size_t LongestTitle = 60;
    constexpr size_t LongestText = 1000;
    // Found by name, and the sender needn't be in any guild.
    const auto guild = Guild::Called(request.World, name);
    if (!guild) throw ServerException("There is no such guild.");
    if (Whole(guild->Read(), "block_messages") != 0) throw ServerException("This guild wants no mail.");
    // Only the text may have several lines; the title is cut to 60 and the text to 1000.
    const Letter letter{PlainText(title, LongestTitle), PlainText(text, LongestText, Lines::Many), request.World.Now()};
    // Goes to all leaders in one sending, and anything but Sent is reported as a failure.
    const bool sent = Send(request.World, request.Player(), guild->Leaders(), letter) == Delivery::Sent;
    if (!sent) throw ServerException("Your letter could not be sent.");
    return true;
}

}  // namespace

// The names here are the ones clients call. Those of the setters are repeated in their OwnGuild
// calls, where they decide about the rank, so change both together.
static const Answers knownGuildCalls([](Calls& calls) {
    calls.Add("guild", "getGuildDetail", GuildDetail);
    calls.Add("guild", "getGuilds", Guilds);
    calls.Add("guild", "createGuild", CreateGuild);
    calls.Add("guild", "createMessage", CreateMessage);
    calls.Add("guild", "setGuildDescription", SetDescription);
    calls.Add("guild", "setGuildLanguage", SetLanguage);
    calls.Add("guild", "setGuildBlockMessages", BlockMessages);
    calls.Add("guild", "setGuildBlockApplications", BlockApplications);

    // Nothing in the game needs these yet.
    for (const char* method :
         {"accelerateTask", "addCardInEnclosureInventory", "assumeCurrentTaskFinished", "cancelCurrentDonation",
          "getCurrentQuests", "getDonationHandler", "getGuildEnclosureInventory", "getGuildPage", "hasUnreadShouts",
          "listAllQuests", "makeQuestPublic", "removeCardInEnclosureInventory", "resetProfessionCooldown",
          "setEditableField", "setGuildMotd", "setGuildProfession", "setQuestPrio", "startNextTask"}) {
        calls.Add("guild", method, [](Request&) {});
    }
});

}  // namespace DevServer
