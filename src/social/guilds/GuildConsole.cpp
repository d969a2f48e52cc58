// What developers can do with guilds in the command line of the debug panel: "guild donate 111 2".

#include "social/guilds/GuildManager.h"
#include "store/IPaymentManager.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

namespace {

using Words = TestConsole::Words;
using Run = void (*)(GuildManager& guilds, const Words& words);

// Throws when the word is missing or doesn't begin with a number, so that the deed isn't done with
// a made-up value. Digits followed by something else pass: 12x is read as 12.
int Number(const Words& words, size_t place) { return std::stoi(words.at(place)); }

// Place 1 is the key here, and what the deed needs follows from place 2 on: in "guild donate 111
// 2" the card is 111 and the amount 2. The lambdas must not capture anything, or they no longer
// turn into the plain function pointer Run.
const std::map<std::string, Run> Deeds{
    {"accept", [](auto& guilds, const Words& words) { guilds.AcceptInvite(Number(words, 2)); }},
    {"decline", [](auto& guilds, const Words& words) { guilds.DeclineInvite(Number(words, 2)); }},
    {"invite", [](auto& guilds, const Words& words) { guilds.CreateInviteByUsername(words.at(2), words.at(3)); }},
    {"create",
     [](auto& guilds, const Words& words) { guilds.CreateGuild(words.at(2), words.at(3), BuyOption::CreateGuild); }},
    {"donate", [](auto& guilds, const Words& words) { guilds.DonateCard(Number(words, 2), Number(words, 3)); }},
    {"members", [](auto& guilds, const Words&) { guilds.GetMembers(); }},
    {"leave", [](auto& guilds, const Words&) { guilds.LeaveGuild(); }},
    {"detail", [](auto& guilds, const Words&) { guilds.GetGuildDetail(); }},
    {"rank", [](auto& guilds, const Words& words) { guilds.SetRank(Number(words, 2), words.at(3)); }},
    {"donation", [](auto& guilds, const Words&) { guilds.GetDonations(); }},
    {"remove", [](auto& guilds, const Words& words) { guilds.RemoveMember(Number(words, 2)); }},
    {"contests", [](auto& guilds, const Words&) { guilds.GetContests(); }},
    {"inventory", [](auto& guilds, const Words&) { guilds.GetInventory(); }}};

}  // namespace

void GuildManager::OfferCommands() {
    TestConsole::Commands()["guild"] = [self = Ref(this)](const Words& words) {
        // An unknown deed does nothing. The word "guild" alone throws, as at() checks the place.
        const auto deed = Deeds.find(words.at(1));
        if (deed != Deeds.end()) deed->second(*self, words);
    };
}

}  // namespace Verantis::Pavilo
