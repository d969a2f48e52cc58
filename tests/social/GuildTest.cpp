/*
 * Checks the client's guild state against a development server over the life of a guild: founding,
 * inviting, ranks, goals, payments and leaving. Changes come from the player's own widgets, from
 * Ben's connection or straight from the server's world, and guilds has to follow. Several tests
 * restart the game or break an answer on purpose, to show what must be remembered, told once or
 * left untouched. Nearly everything happens after an answer, so actions are followed by waits for
 * the state or the text they lead to.
 */
#include <gmock/gmock.h>

#include "backend/Balance.h"
#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/Guild.h"
#include "devserver/guilds/Members.h"
#include "engine/widgets/Slider.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildMessages.h"
#include "social/guilds/GuildService.h"
#include "tests/social/GuildGameTest.h"
#include "ui/tools/TestConsole.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

TEST_F(GuildGameTest, AFoundedGuildIsKnownAtOnceAndForgottenWithItsPlayer) {
    EXPECT_FALSE(guilds->Guild);
    // The refusal hits the first question for the goals alone. The client has to ask again by
    // itself, or the wait below runs out.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.getDonations"});
    Found();
    game.Until("its goals, though the first question failed",
               [&] { return guilds->Donation.DonationEntries.has_value(); });
    EXPECT_EQ(guilds->Guild->Name, "The Herd");
    EXPECT_EQ(guilds->Members.Leader()->Username, "Ada");
    guilds->GetGuildDetail();
    game.Until("the language", [&] { return guilds->Guild->Language == "dutch"; });

    ben.Call("guild", "applyToGuild", {guilds->Guild->Id});
    guilds->GetApplications();
    game.Until("an application", [&] { return guilds->Applications.size() == 1; });
    guilds->AcceptApplication(guilds->Applications.front());
    game.Until("Ben", [&] { return guilds->Members.Members.size() == 2; });
    // Ben has joined last, so he is at the back of the list of members.
    const std::string other = std::to_string(guilds->Members.Members.back().Id);
    EXPECT_TRUE(Verantis::Core::TestConsole::Run("guild rank " + other + " coleader"));
    // The console command wants the id of a member and a rank. A name without a rank is refused.
    EXPECT_FALSE(Verantis::Core::TestConsole::Run("guild rank ben"));
    game.Until("a new rank", [&] { return guilds->Members.Members.back().Rank == "coleader"; });

    // The game starts anew for another player while guilds is still in use. Guild, members and
    // applications of the one before must not be left in it.
    game.StartAsSomebodyElse();
    game.Start();
    EXPECT_FALSE(guilds->Guild);
    EXPECT_TRUE(guilds->Members.Members.empty());
    EXPECT_TRUE(guilds->Applications.empty());
}

// Nothing is lost or doubled on the way from the player to the guild.
TEST_F(GuildGameTest, AnimalsAndMoneyAgreeWhateverTheBackEndAnswers) {
    Found();
    const CardPointer sheep = game.Service<ICardManager>().GetCard(Sheep);
    // A reference, so agree reads the current balance at each call. The amounts below are copies,
    // taken after the founding, so that its price doesn't disturb the sum.
    const auto& balance = game.Service<IBalanceProvider>().GetBalance();
    const int64_t animals = sheep->Count();
    const int64_t coins = balance.Default;
    // Compares server and client: the guild's sheep are the same on both sides, and sheep and
    // coins of guild and player together stay what they were. After a payment of 100 the guild has
    // 100 more and the player 100 less, and the sum is again coins. The new guild holds nothing
    // yet, so the player's amounts are the whole sum.
    const auto agree = [&] {
        bool same = false;
        game.Server.Visit([&](DevServer::World& world) {
            const DevServer::Guild guild(world, guilds->Guild->Id);
            same = guild.CountCards(Sheep) == guilds->Inventory.GetCardAmount(Sheep) &&
                   guild.CountCards(Sheep) + sheep->Count() == animals &&
                   DevServer::Whole(guild.Read(), "balance") + balance.Default == coins;
        });
        return same;
    };
    // None comes first as the plain case. The others differ in whether the server has acted before
    // its answer goes wrong, so the client can't simply undo or keep what it has shown.
    constexpr FaultKind Faults[] = {FaultKind::None, FaultKind::Lose,    FaultKind::Refuse, FaultKind::Exception,
                                    FaultKind::Cut,  FaultKind::Garbage, FaultKind::Twice,  FaultKind::Drop};
    for (const FaultKind fault : Faults) {
        if (fault != FaultKind::None) game.Server.AddFault({.Kind = fault, .Call = "guild.donateCard"});
        guilds->DonateCard(Sheep, 1);
        game.Until("agreement about animals after " + Engine::EnumName(fault), agree);
        if (fault != FaultKind::None) game.Server.AddFault({.Kind = fault, .Call = "guild.payMoney"});
        game.Service<GuildService>().payMoney(100, "default");
        game.Until("agreement about coins after " + Engine::EnumName(fault), agree);
    }
    // Nothing moving at all would agree as well. Of the eight donations, one sheep each, at least
    // half must have arrived.
    EXPECT_GE(guilds->Inventory.GetCardAmount(Sheep), 4);
}

TEST_F(GuildGameTest, WhatOthersBringAboutReachesWhoeverPlays) {
    Found();
    // Ben becomes coleader without an application and the guild gets a premium balance, with which
    // the reached goal can be finished at once below.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild guild = *DevServer::Guild::Of(world, world.Players().front());
        guild.Join(world.Players().back(), DevServer::Rank::Coleader);
        guild.Table()["balance_premium"] = 100;
    });
    ben.Call("guild", "setCurrentDonation", {1});
    game.Until("the goal", [&] { return guilds->Donation.IsActive; });
    // Goal 1 is 2,000 coins, so this single payment reaches it.
    ben.Call("guild", "payMoney", {2000, "default"});
    game.Until("news of it", [&] { return game.ShowsTextWith("Together you have reached your guild's goal!"); });
    // A result of 0 means that it was done. ASSERT ends the test here, as without the finish there
    // would be no bonus to wait for.
    ASSERT_EQ(ben.Call("guild", "instantFinishCurrentDonation").at("result"), 0);
    guilds->GetMembers();  // They tell that there is no goal any more.
    game.Until("news of the bonus", [&] { return game.ShowsText("Your guild's bonus has begun!"); });
    game.ClosePopup();
    int64_t self = 0;
    // Ada has founded the guild and leads it. Her rank is lowered in Ben's name before he removes
    // her, and the farewell must follow when her client asks for the guild.
    game.Server.Visit([&](DevServer::World& world) {
        self = world.Players().front();
        DevServer::Guild guild = *DevServer::Guild::Of(world, self);
        DevServer::ChangeRank(guild, self, DevServer::Rank::Member, world.Players().back());
    });
    ben.Call("guild", "removeMember", {self});
    guilds->GetGuildDetail();
    game.Until("a farewell", [&] { return game.ShowsTextWith("Our guild without you"); });
}

TEST_F(GuildGameTest, WhoeverWasAwayHearsThatTheGoalWasReached) {
    Found();
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild::Of(world, world.Players().front())->Join(world.Players().back(), DevServer::Rank::Coleader);
    });
    ben.Call("guild", "setCurrentDonation", {1});
    ben.Call("guild", "payMoney", {2000, "default"});
    const auto isTold = [&] { return game.ShowsText("Guild goal reached!"); };
    game.Restart();
    game.Until("news of it", isTold);
    game.ClosePopup();
    game.Restart();
    // Waits until the client knows that the goal is reached. Otherwise twenty quiet seconds could
    // just mean that it hasn't heard of the goal yet.
    game.Until("the goal", [&] { return guilds->Donation.IsReached(); });
    game.Wait(20);
    EXPECT_FALSE(isTold()) << "once more";
}

// Also of the same one again.
TEST_F(GuildGameTest, MembersHearOnceOfEachGoalThatOthersSet) {
    std::vector<std::string> told;
    game.Service<Verantis::Core::IMessageBus>().Subscribe<Verantis::Core::ShowPopupMessage>(
        guilds, [&](const auto& popup) {
            if (popup.Config.Data->Title == "Your guild has a new goal") told.push_back(popup.Config.Data->Content);
        });
    Found();
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild::Of(world, world.Players().front())->Join(world.Players().back(), DevServer::Rank::Coleader);
    });
    game.Until("the goals", [&] { return guilds->Donation.DonationEntries.has_value(); });
    guilds->StartDonation(guilds->Donation.DonationEntries->front());
    game.Until("her goal", [&] { return guilds->Donation.IsActive; });
    // One round of the regular questions passes. It brings her own goal back from the server,
    // which must not be announced to her as news.
    game.Wait(61);
    EXPECT_THAT(told, testing::IsEmpty()) << "she has set it herself";

    // A day later Ben sets the goal and pays 500 of its 2,000 coins before she returns. The banner
    // therefore has to speak of the 1,500 that are left, not of the whole goal.
    game.Server.AdvanceTime(DevServer::SecondsOfDay);
    ben.Call("guild", "setCurrentDonation", {1});
    ben.Call("guild", "payMoney", {500, "default"});
    game.Restart();
    // After a day away this popup comes first and has to be closed before the banner can be seen.
    game.Until("the news of the night", [&] { return game.ShowsText("News from your zoo"); });
    game.TapText("OK");
    game.Until("the banner", [&] { return game.ShowsText("Your guild has a new goal"); });
    game.TapText("Have a look");
    game.UntilShown("GuildOverviewViewModel");
    // She has heard of this goal, so another start and a minute of waiting must not announce it
    // again. That leaves one entry in told.
    game.Restart();
    game.Wait(61);
    EXPECT_THAT(told, testing::ElementsAre(testing::EndsWith("to collect 1,500 coins.")));

    game.Server.AdvanceTime(DevServer::SecondsOfDay);
    ben.Call("guild", "setCurrentDonation", {1});
    // Thirteen hours after it was set, the same goal is no longer called new, and the banner has
    // another title.
    game.Server.AdvanceTime(13 * DevServer::SecondsOfHour);
    game.Restart();
    game.Until("the banner", [&] { return game.ShowsText("Your guild's goal"); });
}

TEST_F(GuildGameTest, TheLogKnowsWhatAGoalWasCollectedIn) {
    // An entry of the log carries just the amount and the goal's id. How much was wanted, and in
    // which currency, comes from this list, so it has to be there before LogEntry is called.
    guilds->GetDonations();
    game.Until("the goals", [&] { return guilds->Donation.DonationEntries.has_value(); });
    // The amount is 4 in both cases, and the goal decides the rest: goal 1 gives "of 2,000 coins",
    // goal 6 gives "of 10 diamonds".
    for (const auto& [goal, end] :
         {std::pair(1, "Goal missed: 4 of 2,000 coins."), {6, "Goal missed: 4 of 10 diamonds."}}) {
        VOGuildShoutboxEntry entry;
        entry.Type = "donation_fail";
        entry.Params = Engine::Json::Object().Set("amount", 4).Set("donation_id", goal);
        EXPECT_TRUE(entry.LogEntry().ends_with(end)) << entry.LogEntry();
    }
}

TEST_F(GuildGameTest, WhatCantBeReadCostsNothingElse) {
    Found();
    int updates = 0;
    game.Service<Verantis::Core::IMessageBus>().Subscribe<GuildDataUpdatedMessage>(guilds,
                                                                                   [&](const auto&) { ++updates; });
    // Pairs a broken answer with the question that meets it. They have wrong types, null in place
    // of rows, or text where an object belongs, and the second mixes three rows that are broken in
    // different ways.
    const std::pair<const char*, std::function<void()>> broken[] = {
        {R"({"data": 5, "guildData": {"level_up": 3}})", [&] { guilds->GetMembers(); }},
        {R"({"data": {"data": [{"id": "who?"}, null, {"id": 7, "parkstats": {"count_animal": "many"}, "invited": null}]}})",
         [&] { guilds->GetMembers(); }},
        {R"({"data": {"current": "none", "rewards": []}})", [&] { guilds->GetContests(); }},
        {R"({"data": {"data": null, "total": "x"}})", [&] { guilds->GetShouts(14, 0); }},
        {R"("nothing")", [&] { guilds->GetGuildDetail(); }}};
    for (const auto& [answer, ask] : broken) {
        // Puts the same answer on four calls, so that a further question sent along with the first
        // is broken too. ClearFaults removes those that weren't used.
        for (const char* call : {"getGuildMembers", "getContests", "getShouts", "getGuildDetail"}) {
            game.Server.AddFault({.Kind = FaultKind::Change, .Call = std::string("guild.") + call, .Message = answer});
        }
        const int before = updates;
        ask();
        // A broken answer has to end in an update as well, or whoever waits for one would wait
        // forever. The guild's name shows that what was known before is kept.
        game.Until("an update", [&] { return updates > before; });
        game.Server.ClearFaults();
        EXPECT_EQ(guilds->Guild->Name, "The Herd") << answer;
    }
    // With the faults gone, an ordinary answer must fill in the members and their leader again.
    guilds->GetMembers();
    game.Until("the members", [&] { return guilds->Members.Leader() != nullptr; });
}

TEST_F(GuildGameTest, TheClubHouseOpensForThoseWhoMayEnter) {
    game.TapText("Guild");
    game.UntilShown("GuildWindowBase");
    game.Until("the list of guilds", [&] { return guilds->Highscore && guilds->Highscore->Total == 12; });
    EXPECT_TRUE(game.ShowsText("Guilds"));
    EXPECT_FALSE(game.ShowsText("Overview"));
    // The guild is founded while the window is open. The other tabs have to appear without opening
    // it anew.
    Found();
    game.UntilShown("GuildWindowBase");
    game.Until("all tabs", [&] { return game.ShowsText("Overview"); });

    game.TapText("Overview");
    game.Expect("GuildNameLabel", "The Herd");
    game.TapText("Ada");
    game.Expect("SelectedMemberRankLabel", "Leader");
    game.TapText("Write");
    game.Type("SubjectInput", "Note to self");
    game.Type("TextInput", "Buy hay");
    // The letter is a draft at this point. It must be kept over the restart and be back when she
    // writes to the same member.
    game.Restart();  // The session has ended before it was sent.
    game.TapText("Guild");
    game.UntilShown("GuildOverviewViewModel");
    game.TapText("Ada");
    game.TapText("Write");
    game.Expect("TextInput", "Buy hay");
    game.TapText("Send");
    game.TapText("OK");  // Nobody delivers letters to oneself.
    game.UntilGone("StandardNotification");
    EXPECT_EQ(game.Read("TextInput"), "Buy hay") << "it isn't lost";
    game.Tap("CloseLetterButton");
    game.UntilGone("SubjectInput");

    game.TapText("Pay in");
    // The field is still empty, so the button sends nothing and puts the cursor where the amount
    // belongs.
    game.Tap("PayMoneyButton");
    EXPECT_TRUE(game.Get<Engine::TextInput>("MoneyInput").Focused()) << "it asks how much";
    game.Type("MoneyInput", "500");
    game.Tap("PayMoneyButton");
    game.TapText("Yes");
    game.Until("thanks", [&] { return game.ShowsText("Your guild says thank you for 500 coins."); });
    // The guild was founded with nothing in its balance, so the payment is all there is.
    game.Expect("BalanceLabel", "500");

    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild::Of(world, world.Players().front())->Join(world.Players().back(), DevServer::Rank::Member);
    });
    // With the overview open the members are asked for more often than once a minute, so thirteen
    // seconds are enough to see Ben.
    game.Wait(13);
    EXPECT_TRUE(game.ShowsText("Ben")) << "Whoever looks sees soon who has come.";
    game.Tap("CloseButton");
    game.UntilGone("GuildWindowBase");
}

TEST_F(GuildGameTest, OnlyFriendsWhoMayComeAreListedForAnInvitation) {
    Found();
    game.Server.Visit([](DevServer::World& world) {
        for (const char* name : {"Lena", "Tom", "Ayşe"}) {
            DevServer::Befriend(world, world.Players().front(), DevServer::PlayerCalled(world, name));
        }
    });
    // Tom is in the list at first, as the client learns of his guild from the refusal. It has to
    // remember that when the popup is opened the second time.
    game.TapText("Guild");
    game.UntilShown("GuildOverviewViewModel");
    game.TapText("Invite somebody");
    game.TapText("Tom");
    game.TapText("Yes");
    game.Until("the refusal", [&] { return game.ShowsText("This player is in a guild already."); });
    game.TapText("OK");
    game.TapText("Invite somebody");
    game.Until("a friend", [&] { return game.ShowsText("Lena"); });
    EXPECT_FALSE(game.ShowsText("Tom")) << "He has told that he is in another guild.";
    EXPECT_FALSE(game.ShowsText("Ayşe")) << "She hasn't reached the level.";
}

TEST_F(GuildGameTest, ALeaderLooksAfterMembersAndGoals) {
    Found();
    game.TapText("Guild");
    game.UntilShown("GuildOverviewViewModel");
    game.TapText("Invite somebody");
    // The spaces around the name have to be cut off, as the question shows. The name itself is
    // sent as typed, and the server finds Ben in spite of the small letter.
    game.Type("GuildInviteNotification/InputField", " ben ");
    game.TapText("Invite");
    game.Until("the question", [&] { return game.ShowsText("Would you like ben to join your guild?"); });
    game.TapText("Yes");
    game.Until("Ben", [&] { return game.ShowsText("Ben"); });
    game.TapText("Ben");
    // Somebody invited stands in the list of members before they have accepted, but can't be
    // visited yet.
    EXPECT_TRUE(game.ShowsTextWith("Invited on"));
    EXPECT_FALSE(game.Get<Engine::Button>("VisitFriendButton").Usable());
    ben.Call("guild", "acceptInvite", {guilds->Guild->Id});
    game.Until("news of him", [&] { return game.ShowsText("Welcome, Ben!"); });
    game.Expect("SelectedMemberRankLabel", "Member");

    // Gives the chosen member another rank, so somebody has to be chosen before. It ends when the
    // popup has closed, not when the server has answered; whoever calls it waits for the new rank.
    const auto choose = [&](const char* rank) {
        game.TapText("Rank");
        game.UntilShown("GuildRankNotification");
        game.TapText(rank);
        game.TapText("OK");
        game.UntilGone("GuildRankNotification");
    };
    choose("Deputy");
    game.Expect("SelectedMemberRankLabel", "Deputy");
    game.TapText("Rank");
    game.UntilShown("GuildRankNotification");
    game.Server.Visit([&](DevServer::World& world) {  // By another leader.
        (*DevServer::Guild(world, guilds->Guild->Id).FindMember(world.Players().back()))["rank"] =
            DevServer::Rank::Member;
    });
    // The popup was opened while Ben was a deputy, and nothing is chosen in it. OK must not write
    // the old rank over the one another leader has just given him.
    game.TapText("OK");
    game.Expect("SelectedMemberRankLabel", "Member");
    // The first visit is to a stranger who can be invited, the second to one who has the
    // invitation already, the third to a friend. Help is offered on the third alone. The
    // friendship is made on the server after the second visit, and Ben has to be chosen anew after
    // coming back.
    for (const int visit : {1, 2, 3}) {
        const bool areFriends = visit == 3;
        game.Tap("VisitFriendButton");
        game.UntilShown("FriendParkUi");
        game.UntilGone("LoadingScreen");
        EXPECT_EQ(game.Shows("GiftshopButton"), areFriends);
        EXPECT_EQ(game.Shows("FocusButton"), areFriends) << "Only friends help.";
        EXPECT_EQ(game.Shows("InviteButton"), visit == 1);
        if (visit == 1) {
            // The exception hits one try. The button has to stay usable after it, so that the
            // second tap can succeed.
            game.Server.AddFault({.Kind = DevServer::FaultKind::Exception, .Call = "friends.validateInvite"});
            game.Tap("InviteButton");
            game.TapText("OK");  // It didn't work, but may the next time.
            game.Tap("InviteButton");
            game.Until("the answer", [&] { return game.ShowsTextWith("Ben has your invitation."); });
            game.TapText("Close");
        }
        game.Tap("LeaveButton");
        game.UntilShown("GuildOverviewViewModel");
        if (areFriends) break;
        if (visit == 2) {
            game.Server.Visit([](DevServer::World& world) {
                DevServer::Befriend(world, world.Players().front(), world.Players().back());
            });
        }
        game.TapText("Ben");
    }

    const auto& slider = game.Get<Engine::Slider>("DonationGoalSlider");
    // The amounts beside the slider can be tapped and move it: 6,000 takes it away from its start,
    // and 2,000 is the goal that is then set.
    game.TapText("6,000");
    EXPECT_GT(slider.Value(), 0);
    game.TapText("2,000");
    game.Tap("DonationStartButton");
    game.TapText("Yes");
    game.Expect("CurrentDonationGoalLabel", "Goal: 2,000 coins");
    // The goal has to be reached before it can be finished at once. Ben's 2,000 coins do that
    // further down.
    EXPECT_FALSE(game.Get<Engine::Button>("InstantFinishDonationButton").Usable());
    ben.Call("guild", "payMoney", {2000, "default"});
    game.Until("praise", [&] { return game.ShowsText("Guild goal reached!"); });
    game.TapText("OK");
    EXPECT_TRUE(game.Get<Engine::Button>("InstantFinishDonationButton").Usable());
    // The premium balance changes on the server alone, so the client taps with an older number in
    // hand. The server decides whether it is enough.
    game.Server.Visit([](DevServer::World& world) {  // Somebody pays just now.
        DevServer::Guild::Of(world, world.Players().front())->Table()["balance_premium"] = 100;
    });
    game.Tap("InstantFinishDonationButton");
    game.TapText("Yes");
    // The bonus lasts a day, and as a moment has passed it shows 23 hours and 59 minutes. With it
    // running, the next goal can be set.
    game.Until("the bonus", [&] { return game.ShowsTextWith("for another 23h 59m"); });
    game.UntilShown("DonationStartButton");

    game.Server.AddFault(
        {.Kind = FaultKind::Change, .Call = "guild.payMoney", .Message = R"({"result": 1})"});  // Her coins are gone.
    guilds->Donate(5, false);
    game.TapText("Yes");
    // A result other than 0 is a refusal, even though the call itself went through, and the player
    // has to hear of it.
    game.Until("the refusal", [&] { return game.ShowsTextWith("That did not work."); });
    game.TapText("OK");

    game.TapText("Ben");
    // Handing over the lead asks first, and No has to leave Ben as he was. Removing him is offered
    // in the same popup as the ranks and goes through choose as well.
    choose("Leader");
    game.Until("a question", [&] { return game.ShowsTextWith("Ben can then do everything"); });
    game.TapText("No");
    game.Expect("SelectedMemberRankLabel", "Member");
    choose("Remove from the guild");
    game.TapText("Yes");
    game.Until("nobody else", [&] { return guilds->Members.Members.size() == 1 && !game.ShowsText("Ben"); });
}

}  // namespace
