/*
 * Plays the guild window of a running game against a development server: finding, founding and
 * leaving guilds, the leader's office, the wall and the log. A test changes the server's world
 * directly with game.Server.Visit, or lets Ben act through his own connection, and then watches
 * the client catch up, both in the widgets and in the state behind guilds. Visit changes the
 * server alone, so tests ask again, use HearNews, or wait for the client's own next question.
 * AddFault has to come before the action it disturbs, and without Times it hits one call.
 */
#include <gmock/gmock.h>

#include <boost/json/serialize.hpp>

#include "devserver/Players.h"
#include "devserver/guilds/Guild.h"
#include "devserver/guilds/GuildLife.h"
#include "devserver/guilds/Members.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/TextInput.h"
#include "social/guilds/GuildCardPopups.h"
#include "tests/social/GuildGameTest.h"

using DevServer::FaultKind;

namespace {

// Adds shortcuts to GuildGameTest, from which game, guilds, ben and Found come. Join and
// WriteAsBen work on the server's world, while Open, Usable and UntilFirstIs work on what the
// player sees.
class GuildListsTest : public GuildGameTest {
protected:
    // Puts the first player into a guild on the server without an application or an invitation.
    // The client has to ask before it knows, and the guild and its members are waited for
    // together, so that tests can rely on both afterwards. The number is an index into the
    // server's list of guilds and isn't checked here.
    void Join(int number, const char* rank) {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::MeetGuilds(world);
            DevServer::Guild guild = DevServer::Guild::All(world)[number];
            guild.Join(world.Players().front(), rank);
        });
        guilds->GetGuildDetail();
        game.Until("the guild", [&] { return guilds->Guild && !guilds->Members.Members.empty(); });
    }
    // Writes to the first guild's wall as the last player of the world, so it fits tests that have
    // called Join with 0. The client isn't told and finds the note by asking. An empty answer
    // leaves out the second note.
    void WriteAsBen(const std::string& note, const std::string& answer = "") {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::MeetGuilds(world);
            DevServer::Guild guild = DevServer::Guild::All(world).front();
            guild.Shout(world.Players().back(), note);
            if (!answer.empty()) guild.Shout(world.Players().front(), answer);  // By Ada, on her phone.
        });
    }
    // Opens the window from the main menu and waits until its tabs react. The tab is tapped only
    // when the client knows of a guild. Without one the window stays on the view it opens with,
    // the list of guilds, whatever tab was named.
    void Open(const std::string& tab) {
        game.TapText("Guild");
        game.UntilShown("GuildWindowBase");
        UntilTabsAreUsable(game);
        if (guilds->Guild) game.TapText(tab);
    }
    // Looks at the button as it is now and doesn't wait. Where the state depends on an answer from
    // the server, wait for that answer first.
    bool Usable(const std::string& button) { return game.Get<Engine::Button>(button).Usable(); }
    // Waits until the first row of the list bears this name. As a new order, page or search puts
    // another guild on top, this also tells that its answer has been drawn.
    void UntilFirstIs(const std::string& guild) {
        game.Until(guild, [&] { return game.Read("GuildHighscoreEntry/NameLabel") == guild; });
    }
};

// --- All guilds

TEST_F(GuildListsTest, APlayerFindsAGuildAndAppliesToIt) {
    // Holds back the first list, so that the window can be seen while it still waits. An empty
    // list must not be taken for a search without results.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.getGuilds"});
    Open("Guilds");
    EXPECT_FALSE(game.Shows("NothingFound"));  // Nobody has looked yet.
    UntilFirstIs("Wombat Republic");
    // Without a guild the player may found one, but has no own place in the list to jump to. Nor
    // can an application be sent before a guild is chosen.
    EXPECT_TRUE(Usable("CreateGuildButton"));
    EXPECT_FALSE(Usable("WhereAreWeButton"));
    EXPECT_FALSE(Usable("SendApplicationButton"));
    game.Tap("GuildHighscoreViewModel/NextButton");
    UntilFirstIs("Bear Necessities");
    // A page has eleven rows, ranks 1 to 11, so the second page begins with rank 12.
    game.Expect("GuildHighscoreEntry/RankLabel", "12");

    game.Tap("MembersOrder");  // It also turns the order round.
    UntilFirstIs("Wombat Republic");
    // The second tap keeps the order by members and reverses it, which brings the other end of the
    // list to the top.
    game.Tap("MembersOrder");
    UntilFirstIs("Paws & Friends");
    game.Tap("CurrentLanguageSprite");
    game.TapText("French");
    UntilFirstIs("Les Amis du Zoo");
    // Text and language work together. French is still set, so "paws" finds nothing, and the
    // change to all languages searches again with the text kept.
    game.Type("FilterInput", "paws");
    game.Tap("SearchButton");
    game.UntilShown("NothingFound");
    game.Tap("CurrentLanguageSprite");
    game.TapText("All languages");
    UntilFirstIs("Paws & Friends");
    // The delay hits the search for "bear" alone, so its answer arrives after the one for "paws".
    // Four seconds are longer than the delay of three: by then the late answer has come, and it
    // must not replace the newer result.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.getGuilds", .Seconds = 3});
    for (const char* wanted : {"bear", "paws"}) {
        game.Type("FilterInput", wanted);
        game.Tap("SearchButton");
    }
    game.Wait(4);
    UntilFirstIs("Paws & Friends");

    game.TapText("Paws & Friends");
    // The player has no guild, and the answer to this question says so again. It must not clear
    // the guild chosen in the list.
    guilds->GetGuildDetail();
    game.Wait(1);
    game.Expect("SelectedGuildNameLabel", "Paws & Friends");
    game.Tap("WriteMessageButton");
    game.Type("SubjectInput", "Knock, knock");
    game.Type("TextInput", "Is there room for one more?");
    game.TapText("Send");
    game.Until("the letter", [&] { return game.ShowsText("Your letter has been sent."); });
    game.UntilGone("BannerNotification");
    game.Tap("SendApplicationButton");
    game.TapText("Yes");
    game.Until("the news", [&] { return game.ShowsText("Sent!"); });
    // The popup says what the client believes, so the server is asked as well. "Paws & Friends" is
    // the first guild of the world, and its list of applications was empty before.
    game.Until("the application", [&] {
        bool applied = false;
        game.Server.Visit([&](DevServer::World& world) {
            const auto all = DevServer::Guild::All(world);
            applied = !all.front().Read().at("applications").as_array().empty();
        });
        return applied;
    });

    EXPECT_FALSE(Usable("SendApplicationButton"));  // Once is enough.

    game.Type("FilterInput", "bear");
    game.Tap("SearchButton");
    UntilFirstIs("Bear Necessities");
    game.Server.Visit([](DevServer::World& world) {  // Meanwhile it has ended.
        // The row on the screen comes from the search before, so the client can still apply to a
        // guild that is gone. The server's refusal then has to reach the player as a readable
        // reason.
        for (DevServer::Guild& guild : DevServer::Guild::All(world)) {
            if (guild.Read().at("name").as_string() == "Bear Necessities") guild.Dissolve();
        }
    });
    game.TapText("Bear Necessities");
    game.Tap("SendApplicationButton");
    game.TapText("Yes");
    game.Until("the reason", [&] { return game.ShowsText("This guild no longer exists."); });
    game.TapText("OK");
    game.Tap("GuildWindowBase/CloseButton");
    game.UntilGone("GuildWindowBase");
    Open("Guilds");
    game.Until("all guilds", [&] { return game.ShowsText("Wombat Republic"); });  // Not only those of the last search.
}

TEST_F(GuildListsTest, WhoLooksAtTheNextGuildMeanwhileCanApplyToItToo) {
    Open("Guilds");
    game.TapText("Paws & Friends");
    // The answer about "Paws & Friends" comes while "Wombat Republic" is chosen. It must lock the
    // button for the guild that was applied to, not for the one that happens to be chosen when the
    // answer arrives.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.applyToGuild"});
    game.Tap("SendApplicationButton");
    game.TapText("Yes");
    game.TapText("Wombat Republic");
    game.Wait(2);
    EXPECT_TRUE(Usable("SendApplicationButton"));
    game.TapText("Paws & Friends");
    EXPECT_FALSE(Usable("SendApplicationButton"));
}

TEST_F(GuildListsTest, WhoeverIsAcceptedWhileLookingAtGuildsComesIn) {
    Open("Guilds");
    game.TapText("Paws & Friends");
    // Long enough for a question that goes out once a minute. Its answer must leave the chosen
    // guild as it is.
    game.Wait(61);
    game.Expect("SelectedGuildNameLabel", "Paws & Friends");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild::All(world).front().Join(world.Players().front(), DevServer::Rank::Member);
    });
    // Nobody taps anything here: the client has to find out by itself that it is in a guild, and
    // change from the list to the overview.
    game.UntilShown("GuildOverviewViewModel");
}

TEST_F(GuildListsTest, WhoeverHasAppliedHearsThatTheyAreIn) {
    // Meant as an id that no guild has. The ids of the others are read from the server, as the
    // test can't know them beforehand.
    constexpr int Dissolved = 987'654;
    std::vector<int> ids;  // The first of several is the fastest.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::MeetGuilds(world);
        for (const DevServer::Guild& guild : DevServer::Guild::All(world)) ids.push_back(static_cast<int>(guild.Id));
    });
    // The first two applications are accepted by the server, the third repeats the second and the
    // fourth goes to no guild. The refusals must not harm the application to ids[0], which is
    // answered below. The wait lets one answer come before the next question.
    for (const int id : {ids[0], ids[1], ids[1], Dissolved}) {  // What is refused changes nothing.
        guilds->ApplyToGuild(id);
        game.Wait(1);
    }
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild guild = DevServer::Guild::All(world).front();
        // The first guild had no applications before, so the one at 0 is the player's own.
        const int64_t application = DevServer::Whole(guild.Read().at("applications").at(0).at("id"));
        EXPECT_EQ(DevServer::AcceptApplication(guild, application), "");
    });
    game.Restart();  // It happened while they were away.
    game.Until("the letter", [&] { return game.ShowsText("The kettle is on"); });
    game.UntilShown("GuildWelcomeSign/Sign");
    game.TapText("Guild");
    game.UntilShown("GuildOverviewViewModel");
    // The welcome sign is still there while the window is open and has to be gone once the guild
    // has been visited and the window closed.
    game.Tap("GuildWindowBase/CloseButton");
    game.UntilGone("GuildWelcomeSign/Sign");
}

// Pages come as the back end sends them, also when it sends too much, or nothing at all.
TEST_F(GuildListsTest, PagesOfGuildsFollowTheAnswers) {
    Join(0, DevServer::Rank::Junior);
    DevServer::JsonList many;
    // These entries strain the list in several ways: markup and 200 letters in a name, an odd
    // language, no level, and a thousand guilds for a page of eleven rows. Guild 1 has one free
    // place, 19 of 20, and the others are full.
    for (int id = 1; id <= 1000; ++id) {
        many.push_back(DevServer::JsonObject{{"id", id},
                                             {"name", "[b]" + std::string(200, 'w')},
                                             {"language", "klingon"},
                                             {"members", id == 1 ? 19 : 20},
                                             {"max_members", 20}});
    }
    // The outer data is the answer's envelope, the inner one holds the rows. Offset 22 makes the
    // first row rank 23, and as 22 + 11 = 33 is below the total of 40, there is a next page to ask
    // for further down.
    const DevServer::JsonObject page{{"data", {{"offset", 22}, {"total", 40}, {"data", many}}}};
    game.Server.AddFault(
        {.Kind = FaultKind::Change, .Call = "guild.getGuilds", .Message = boost::json::serialize(page)});
    Open("Guilds");
    game.Expect("GuildHighscoreEntry/RankLabel", "23");
    // The entries carry no level, and what is missing is shown as zero.
    game.Expect("GuildHighscoreEntry/LevelLabel", "0 (0)");
    // The grid stops at its eleven rows, however many guilds the answer holds.
    EXPECT_EQ(game.Find("ContentGrid")->ChildCount(), 11);

    // A lost answer leaves the page as it is.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.getGuilds"});
    game.Tap("GuildHighscoreViewModel/NextButton");
    game.Wait(1);
    game.Expect("GuildHighscoreEntry/RankLabel", "23");

    // Both faults are used up by now, so this is a true answer from the server. It brings the page
    // on which the player's own guild stands.
    game.Tap("WhereAreWeButton");
    UntilFirstIs("Wombat Republic");
    game.TapText("Paws & Friends");
    EXPECT_FALSE(Usable("WriteMessageButton"));  // That is the own one.
    game.TapText("Pinguinparade");
    // Other guilds can be written to, but whoever is in a guild can't apply to another.
    EXPECT_TRUE(Usable("WriteMessageButton"));
    EXPECT_FALSE(Usable("SendApplicationButton"));
}

TEST_F(GuildListsTest, AGuildIsFoundedWithItsLanguage) {
    Open("Guilds");
    game.Tap("CreateGuildButton");
    game.UntilShown("GuildCreateNotification");
    EXPECT_EQ(game.Read("SelectedLanguageLabel"), "English");
    game.Type("GuildNameInput", "Ox");  // That's too short.
    EXPECT_FALSE(Usable("MoneyButton"));
    game.Tap("SelectedLanguageSprite");
    game.TapText("Dutch");
    // There is a "Paws & Friends" already, and small letters don't make it a different name. The
    // form can't tell, so the refusal comes from the server after the player has agreed to pay.
    game.Type("GuildNameInput", "paws & friends");
    game.Tap("PriceMoneyLabel");
    game.TapText("Yes");
    game.Until("a refusal", [&] { return game.ShowsText("This guild name is taken."); });
    game.TapText("OK");
    game.UntilGone("StandardNotification");

    game.Tap("CreateGuildButton");
    // What was entered before the refusal is still there, so that the player needs to change just
    // what was wrong.
    game.Expect("GuildNameInput", "paws & friends");
    game.Expect("SelectedLanguageLabel", "Dutch");
    game.Tap("SelectedLanguageSprite");
    game.TapText("Danish");
    game.Type("GuildNameInput", "Hygge");
    game.Tap("PriceMoneyLabel");
    game.TapText("Yes");
    game.UntilShown("GuildOverviewViewModel");
    guilds->GetGuildDetail();
    // The menu says "Danish", but the guild holds the server's word for it in small letters. The
    // detail is asked for again and waited for, as the overview can be shown before the language
    // is known.
    game.Until("the language", [&] { return guilds->Guild->Language == "danish"; });
}

TEST_F(GuildListsTest, WhoeverHasMissedAnInvitationIsAskedInTheGuildsWindow) {
    game.Server.Visit([](DevServer::World& world) {
        DevServer::MeetGuilds(world);
        // The founder of each guild signs its invitation, so the popup gets several rows to choose
        // from.
        for (DevServer::Guild& guild : DevServer::Guild::All(world)) {
            DevServer::InvitePlayer(guild, world.Players().front(), DevServer::Whole(guild.Read().at("founder")));
        }
    });
    game.Wait(31);  // Later news are banners.
    HearNews(game, Verantis::Core::NotificationType::GuildInvitation);
    // The banner is seen but left alone. Opening the guild window has to bring up the question by
    // itself.
    game.UntilShown("TeaserBanner");
    game.Wait(3);
    game.TapText("Guild");
    game.Tap("GuildInvitesListNotification/GuildnameLabel");
    game.TapText("Join");
    game.UntilShown("GuildOverviewViewModel");
    game.Wait(1);
    EXPECT_FALSE(game.Shows("GuildInvitesListNotification")) << "Nobody can be in two.";
}

// Guilds that ask one after the other stand in one list, and who has joined one is left alone.
TEST_F(GuildListsTest, InvitationsWaitInOnePopup) {
    // The guilds invite one after the other. In the first round there is one row, which counts as
    // chosen, so Accept is usable at once. In the second round there are two, and the player has
    // to choose first.
    for (const size_t number : {0, 1}) {
        std::string name;
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::MeetGuilds(world);
            DevServer::Guild guild = DevServer::Guild::All(world)[number];
            name = DevServer::Text(guild.Read(), "name");
            const int64_t leader = DevServer::Whole(guild.Read().at("founder"));
            EXPECT_EQ(DevServer::InvitePlayer(guild, world.Players().front(), leader), "");
        });
        HearNews(game, Verantis::Core::NotificationType::GuildInvitation);
        game.Until(name, [&] { return game.ShowsText(name); });
        guilds->OpenInvitationsPopup();
        EXPECT_EQ(Usable("GuildInvitesListNotification/AcceptButton"), number == 0) << "Which one?";
    }
    // The second guild takes its invitation back. After the news one row is left, and it has to
    // count as chosen again without a tap.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild guild = DevServer::Guild::All(world)[1];
        EXPECT_TRUE(DevServer::WithdrawInvitation(guild, world.Players().front()));
    });
    HearNews(game, Verantis::Core::NotificationType::GuildInvitation);
    game.Until("the other one", [&] { return guilds->InvitationBackendData.size() == 1; });
    EXPECT_TRUE(Usable("GuildInvitesListNotification/AcceptButton"));
    // The client tries a call three times before it gives up, so three drops make one failure for
    // the player. With Drop the server doesn't act, and the invitation stays open.
    game.Server.AddFault({.Kind = FaultKind::Drop, .Call = "guild.acceptInvite", .Times = 3});
    game.TapText("Paws & Friends");
    game.TapText("Join");
    game.TapText("OK");  // Without a connection nobody joins, and both ask again.
    // With Lose the server does act and just its answer is missing. The player is told of a
    // failure although they are in, so the client has to learn of the guild afterwards and forget
    // the invitations.
    game.Server.AddFault({.Kind = FaultKind::Lose, .Call = "guild.acceptInvite", .Times = 3});
    guilds->OpenInvitationsPopup();
    game.TapText("Paws & Friends");
    game.TapText("Join");
    game.TapText("OK");  // Only the answer is lost.
    game.Until("the guild", [&] { return guilds->Guild && guilds->InvitationBackendData.empty(); });
    game.Wait(1);
    EXPECT_FALSE(game.Shows("GuildInvitesListNotification"));
}

TEST_F(GuildListsTest, WhoGoesOnBeforeTheyAreInHearsOfItThere) {
    game.Server.Visit([](DevServer::World& world) {
        DevServer::MeetGuilds(world);
        DevServer::Guild guild = DevServer::Guild::All(world).front();
        const int64_t leader = DevServer::Whole(guild.Read().at("founder"));
        EXPECT_EQ(DevServer::InvitePlayer(guild, world.Players().front(), leader), "");
    });
    HearNews(game, Verantis::Core::NotificationType::GuildInvitation);
    // Four seconds are enough to reach the shop before the acceptance is answered.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.acceptInvite", .Seconds = 4});
    game.TapText("Join");
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    game.Until("the guild", [&] { return guilds->Guild.has_value(); });
    // Gives the guild window time to open. It must not push itself in front of the shop, and the
    // news waits until the shop is closed.
    game.Wait(1);
    EXPECT_TRUE(game.Shows("ShopWindow"));
    EXPECT_FALSE(game.Shows("GuildWindowBase"));
    game.Tap("ShopWindow/CloseButton");
    game.Until("the news", [&] { return game.ShowsText("You are one of us!"); });
}

// --- Info

TEST_F(GuildListsTest, ALeaderRunsTheOffice) {
    Found();
    game.Until("the contests", [&] { return !guilds->Contest.Contests.empty(); });  // They are asked for last.
    // Ben applies through his own connection, and the counter in the main menu has to show it
    // before the guild window was ever opened.
    ben.Call("guild", "applyToGuild", {guilds->Guild->Id});
    game.Expect("MainMenu/ApplicationCounterLabel", "1");
    Open("Info");
    game.Expect("LeaderLabel", "Leader: Ada");
    EXPECT_FALSE(Usable("MassMailButton")) << "Ada is alone.";
    game.Expect("LastDonationLabel", "Last payment: none yet");

    // This text isn't saved yet. When the detail arrives with another leader's motto, the guild's
    // description changes, but the field must keep what is being typed.
    game.Type("MottoInput", "Hay [b]for all");
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild(world, guilds->Guild->Id).Table()["description"] = "Carrots";  // By another leader.
    });
    guilds->GetGuildDetail();
    game.Until("the other one's", [&] { return guilds->Guild->Description == "Carrots"; });
    EXPECT_EQ(game.Read("MottoInput"), "Hay [b]for all");
    // The refusal hits the first try alone. The second tap saves without typing again, which shows
    // that the text has stayed in the field.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.setGuildDescription"});
    game.Tap("ChangeMottoButton");
    game.TapText("OK");
    game.UntilGone("StandardNotification");
    EXPECT_FALSE(game.ShowsText("The motto is saved"));
    game.Tap("ChangeMottoButton");
    game.Until("the news", [&] { return game.ShowsText("The motto is saved"); });
    game.Until("the motto", [&] { return guilds->Guild->Description == "Hay [b]for all"; });
    game.Tap("CurrentLanguageSprite");
    game.TapText("Greek");
    game.Until("the language", [&] { return guilds->Guild->Language == "greek"; });

    // Both toggles are on while something is blocked, the first one too, in spite of its name. One
    // tap on each takes BlockMessages and BlockApplications to 1.
    game.Tap("AllowMessagesToggle");
    game.Tap("BlockApplicationsToggle");
    game.Until("both", [&] { return guilds->Guild->BlockMessages == 1 && guilds->Guild->BlockApplications == 1; });
    // This tap would allow messages again, but the server refuses. BlockMessages stays 1 there, so
    // the toggle has to return to on.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.setGuildBlockMessages"});
    game.Tap("AllowMessagesToggle");
    game.TapText("OK");
    game.UntilGone("StandardNotification");
    game.Until("the truth", [&] { return game.Get<Engine::Toggle>("AllowMessagesToggle").Value(); });

    // Whether declining or accepting is refused, the application must come back to the list. The
    // popup closes with the failure and is opened anew in each round.
    for (const char* call : {"guild.removeGuildApplication", "guild.acceptGuildApplication"}) {
        game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = call});
        game.Tap("ApplicationsButton");
        // The std::string makes this a comparison of letters. Two const char* would be compared by
        // their addresses.
        game.Tap(call == std::string("guild.removeGuildApplication") ? "DeclineButton" : "AcceptButton");
        game.TapText("OK");
        game.UntilGone("StandardNotification");
        game.Expect("ApplicationCounterLabel", "1");  // He still waits for an answer.
    }
    game.Tap("ApplicationsButton");
    game.TapText("Ben");
    // Three answers cross here. The list is asked for first and comes after three seconds, still
    // with Ben in it, and the acceptance is answered after six. The counter has to go at the tap,
    // and after four seconds the old list must not have brought it back.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.getGuildApplications", .Seconds = 3});
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.acceptGuildApplication", .Seconds = 6});
    guilds->GetApplications();  // The answer still names him.
    game.TapText("Accept");
    game.UntilGone("ApplicationCounterLabel");
    game.Wait(4);
    EXPECT_FALSE(game.Shows("ApplicationCounterLabel"));
    game.Until("a welcome", [&] { return game.ShowsText("Welcome, Ben!"); });
    EXPECT_FALSE(Usable("ApplicationsButton"));
    game.Until("a reader for letters", [&] { return Usable("MassMailButton"); });

    // The second argument chooses the currency: false means coins, as the label below shows.
    guilds->Donate(250, false);
    game.TapText("Yes");
    game.Until("the payment",
               [&] { return game.Read("LastDonationLabel").starts_with("Last payment: 250 coins by Ada"); });

    game.Tap("DeleteGuildButton");
    game.TapText("Yes");
    game.UntilGone("GuildWindowBase");
    game.Until("no guild", [&] { return !guilds->Guild; });
}

TEST_F(GuildListsTest, AJuniorOnlyLooksIntoTheOffice) {
    Join(0, DevServer::Rank::Junior);
    Open("Info");
    game.Expect("GuildNameLabelUpper", "Paws & Friends");
    for (const char* button : {"ChangeMottoButton", "SetLanguageButton", "ApplicationsButton", "MassMailButton",
                               "AllowMessagesToggle", "BlockApplicationsToggle", "DeleteGuildButton"}) {
        EXPECT_FALSE(Usable(button)) << button;
    }
    EXPECT_FALSE(game.Get<Engine::TextInput>("MottoInput").Usable());

    // Who leads next is the server's choice, so the test remembers the old label and waits for a
    // different one.
    const std::string leader = game.Read("LeaderLabel");
    // A new rank and the leader's departure happen on the server while the window is open. The
    // client has to notice both by itself and unlock what a deputy may do.
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Guild guild = DevServer::Guild::All(world)[0];
        (*guild.FindMember(world.Players().front()))["rank"] = DevServer::Rank::Deputy;
        guild.Remove(guild.Leaders().front());
    });
    game.Until("what a deputy may do", [&] { return Usable("MassMailButton"); });
    game.Until("the next leader", [&] { return game.Read("LeaderLabel") != leader; });

    game.Tap("LeaveGuildButton");
    game.TapText("Yes");
    game.UntilGone("GuildWindowBase");
    game.Until("no guild", [&] { return !guilds->Guild; });
}

TEST_F(GuildListsTest, WhoDeclinesTooLateHearsOfIt) {
    Found();
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        EXPECT_EQ(DevServer::Apply(guild, DevServer::PlayerCalled(world, "Ngozi")), "");
    });
    ben.Call("guild", "applyToGuild", {guilds->Guild->Id});
    guilds->GetApplications();
    Open("Info");
    game.Until("both", [&] { return guilds->Applications.size() == 2; });
    game.Tap("ApplicationsButton");
    game.UntilShown("GuildApplicationsPopup");
    game.TapText("Ben");
    const auto& all = guilds->Applications;
    // Reads the id from the client's list and uses the iterator without comparing it with the end.
    // That relies on the wait for two applications above.
    const int bens = std::ranges::find(all, "Ben", &Verantis::Pavilo::VOGuildApplicationEntry::Username)->Id;
    // Another leader accepts Ben while he is still chosen in the open popup. The decline that
    // follows meets an application that is already answered.
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        EXPECT_EQ(DevServer::AcceptApplication(guild, bens), "");
    });
    game.Tap("DeclineButton");
    game.Until("the truth", [&] { return game.ShowsTextWith("it has been answered"); });
    game.TapText("OK");
    game.Until("the other one", [&] { return game.ShowsText("Ngozi"); });

    // Ngozi is chosen before Lena applies. The list is filled anew when her application arrives,
    // and the choice has to follow the person.
    game.TapText("Ngozi");
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        EXPECT_EQ(DevServer::Apply(guild, DevServer::PlayerCalled(world, "Lena")), "");
    });
    game.Until("a new one", [&] { return game.ShowsText("Lena"); });
    EXPECT_TRUE(Usable("DeclineButton")) << "Ngozi is still chosen";
}

// --- The wall and the log

TEST_F(GuildListsTest, MembersTalkOnTheWall) {
    Found();
    ben.Call("guild", "applyToGuild", {guilds->Guild->Id});
    guilds->GetApplications();
    game.Until("an application", [&] { return guilds->Applications.size() == 1; });
    guilds->AcceptApplication(guilds->Applications.front());
    game.Until("Ben", [&] { return guilds->Members.Members.size() == 2; });

    Open("Wall");
    // A note of nothing but spaces goes first, and the real one must get through after it.
    game.Type("InputField", "  ");
    game.Tap("SendButton");
    game.Type("InputField", "[b]Hay[/b] is here");
    game.Tap("SendButton");
    // The newest note stands on top, so the first label in the grid is the latest one.
    const auto newest = [&] { return game.Read("ChatContentGrid/TextLabel"); };
    // Something has to stand between the opening bracket and "b]", so that the note is shown as
    // written. That is why "b]Hay[" is found but "[b]Hay" isn't.
    game.Until("the note", [&] { return newest().find("b]Hay[") != std::string::npos; });
    EXPECT_EQ(newest().find("[b]Hay"), std::string::npos);  // It is no markup.
    EXPECT_EQ(game.Read("InputField"), "");
    EXPECT_FALSE(Usable("PinButton"));

    // Two notes with three tries each make six drops. Both fail, each with a popup of its own, and
    // both texts return to the input field joined by a space instead of one replacing the other.
    game.Server.AddFault({.Kind = FaultKind::Drop, .Call = "guild.addShout", .Times = 6});
    for (const char* note : {"A long note", "and another"}) {
        game.Type("InputField", note);
        game.Tap("SendButton");
    }
    for (int each = 0; each < 2; ++each) game.TapText("OK");
    game.UntilGone("StandardNotification");
    game.Until("both notes", [&] {  // Whichever failed first.
        const std::string text = game.Read("InputField");
        return text == "A long note and another" || text == "and another A long note";
    });

    // The 14 is the number of notes on a page, the same step by which Shoutbox.Offset moves when
    // the page is turned.
    ben.Call("guild", "addShout", {"Coming!", 14, nullptr});
    ben.Call("guild", "payMoney", {12'000, "default"});
    // The client asks for news of the wall and the log once a minute, so Ben's note and payment
    // are there after 61 seconds at the latest.
    game.Wait(61);
    game.Until("Ben's note", [&] { return newest().ends_with("Coming!"); });
    EXPECT_TRUE(game.ShowsTextWith("Ben has paid 12,000 coins."));
    game.Tap("ChatContentGrid/TextLabel");
    game.Tap("PinButton");
    game.Until("the pin", [&] { return guilds->Shoutbox.Entries->front().Pinned == 1; });
    EXPECT_TRUE(game.Shows("ChatContentGrid/Pin"));
    game.Tap("RemoveButton");
    game.Until("no note", [&] { return !game.ShowsTextWith("Coming!"); });
    // The removed note was the chosen one, so nothing is chosen any more.
    EXPECT_FALSE(Usable("RemoveButton"));

    // Entries of the log can be pinned but not removed, not even by the leader.
    game.Tap("LogContentGrid/TextLabel");
    EXPECT_FALSE(Usable("RemoveButton"));
    game.Tap("PinButton");
    game.Until("the pin", [&] { return guilds->Log.Entries->front().Pinned == 1; });
    game.Tap("LogFilterButton");
    game.TapText("Members");
    game.TapText("OK");
    game.Until("the rest", [&] { return !game.ShowsTextWith("has joined"); });
    // The filter holds the kinds that are left out, not those that are shown: with "member" in it,
    // the line about who has joined disappears.
    EXPECT_EQ(guilds->LogFilter.GetFilter(), std::vector<std::string>{"member"});
}

TEST_F(GuildListsTest, PlayersHearOnceWhatOthersWriteOnTheWall) {
    std::vector<std::string> told;
    // Listens for the popup messages themselves and keeps their contents, so a banner counts even
    // if it has gone from the screen when the test looks.
    game.Service<Verantis::Core::IMessageBus>().Subscribe<Verantis::Core::ShowPopupMessage>(
        guilds, [&](const auto& popup) {
            if (popup.Config.Data->Title.ends_with("on the guild's wall")) told.push_back(popup.Config.Data->Content);
        });
    WriteAsBen("From before Ada came");
    Join(0, DevServer::Rank::Junior);
    game.Wait(2);
    WriteAsBen("Hello, Ada!");
    WriteAsBen("Is anybody here?");
    game.Until("the news", [&] { return !told.empty(); });
    // Forgets the banner from before the restart. She hasn't opened the wall, so the same news has
    // to come once more afterwards.
    told.clear();
    game.Restart();  // Before she could read them.
    game.Until("the banner", [&] { return game.ShowsText("Ben on the guild's wall"); });
    game.TapText("Have a look");
    game.Until("the wall", [&] { return game.ShowsTextWith("Hello, Ada!"); });
    // Written while she looks at the wall, so it must appear there without a banner. The same
    // holds for her own note below.
    WriteAsBen("Ah, there you are");
    game.Until("the next one", [&] { return game.ShowsTextWith("Ah, there you are"); });
    guilds->AddShout("At last!", 14);
    game.Until("her words", [&] { return game.ShowsTextWith("At last!"); });
    game.Tap("GuildWindowBase/CloseButton");
    game.UntilGone("GuildWindowBase");
    // Two unread notes have made one banner, with the text of the newer one. Neither the note from
    // before she joined nor those written with the wall open are among them.
    EXPECT_THAT(told, testing::ElementsAre("Is anybody here?"));
    // This test writes no answer to her note; it comes from the server's side. It makes the second
    // entry within 75 seconds, and a further 250 seconds must not bring a third.
    game.Wait(75);
    EXPECT_EQ(told.size(), 2) << "who has written there hears soon that somebody has answered";
    game.Wait(250);
    EXPECT_EQ(told.size(), 2);
}

TEST_F(GuildListsTest, NotesAreCountedUntilTheWallWasSeen) {
    WriteAsBen("From before Ada came");
    Join(0, DevServer::Rank::Junior);
    game.Wait(2);
    WriteAsBen("Hello, Ada!");
    WriteAsBen("Is anybody here?");
    game.Until("the banner", [&] { return game.ShowsText("Ben on the guild's wall"); });
    // Two notes are unread. The one from before she joined isn't counted.
    game.Expect("MainMenu/ApplicationCounterLabel", "2");
    game.UntilGone("BannerNotification");
    game.Restart();  // She has heard of them, but not read them.
    game.Expect("MainMenu/ApplicationCounterLabel", "2");
    game.Wait(15);
    EXPECT_FALSE(game.ShowsText("Ben on the guild's wall")) << "again";
    Open("Overview");
    game.Expect("WallCounter/ApplicationCounterLabel", "2");
    game.TapText("Wall");
    // Looking at the wall makes the notes read, and the counter in the main menu has to go
    // together with the one on the tab.
    game.UntilGone("WallCounter/ApplicationCounterLabel");
    EXPECT_FALSE(game.Shows("MainMenu/ApplicationCounterLabel"));

    WriteAsBen("Now you are");
    // The lambda runs again and again until the note is drawn and adds one whenever the counter
    // shows. A few frames may pass between the count and the visit, but the counter mustn't stay
    // while the wall is open.
    int framesWithCount = 0;
    game.Until("his note", [&] {
        framesWithCount += game.Shows("WallCounter/ApplicationCounterLabel");
        return game.ShowsTextWith("Now you are");
    });
    EXPECT_LT(framesWithCount, 10) << "it counts what she sees";

    game.Tap("GuildWindowBase/CloseButton");
    // Ada's own answer from another device means that she has read what stood before it. Ben's
    // question therefore must not count as unread here.
    WriteAsBen("Shall we race?", "Yes!");
    game.Wait(65);
    EXPECT_EQ(guilds->UnreadShouts, 0U);
}

TEST_F(GuildListsTest, PagesOfTheWallFollowTheAnswers) {
    Join(0, DevServer::Rank::Junior);
    game.Server.Visit([&](DevServer::World& world) {
        DevServer::Guild guild = DevServer::Guild::All(world).front();
        // Thirty long notes and a last one make 31. With 14 to a page, the pages begin at 0, 14
        // and 28, and the third holds three notes.
        for (int note = 1; note <= 30; ++note) guild.Shout(world.Players().front(), std::string(500, 'w'));
        guild.Shout(world.Players().front(), "The last one");
    });
    Open("Wall");
    game.Until("the wall", [&] { return game.ShowsTextWith("The last one"); });
    game.Tap("ChatPager/NextButton");
    game.Until("the second page", [&] { return guilds->Shoutbox.Offset == 14; });
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.getShouts"});
    game.Tap("ChatPager/NextButton");
    game.Wait(1);
    // The refused question leaves the wall on the page that is shown.
    EXPECT_EQ(guilds->Shoutbox.Offset, 14);
    // The page before is asked for first but answered last. The later taps have to win at offset
    // 28, and the two seconds after that let the old answer arrive, which must not turn the page
    // back.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "guild.getShouts", .Seconds = 2});
    game.Tap("ChatPager/PrevButton");  // Its answer comes last.
    game.Tap("ChatPager/NextButton");
    game.Tap("ChatPager/NextButton");
    game.Until("the third page", [&] { return guilds->Shoutbox.Offset == 28; });
    game.Wait(2);
    EXPECT_EQ(guilds->Shoutbox.Offset, 28);
    game.Tap("LogPager/NextButton");
    // The log has ten entries to a page and turns independently of the wall.
    game.Until("the second page of the log", [&] { return guilds->Log.Offset == 10; });
    game.Wait(61);  // News are asked for without turning the page.
    EXPECT_EQ(guilds->Shoutbox.Offset, 28);
    EXPECT_EQ(guilds->Log.Offset, 10);
    // The notes are Ada's own, but a junior may neither pin nor remove them.
    game.Tap("ChatContentGrid/TextLabel");
    EXPECT_FALSE(Usable("PinButton"));
    EXPECT_FALSE(Usable("RemoveButton"));

    // A popup of the guild is open when she is sent away. It has to close with the membership, as
    // there is no guild left to give to.
    game.Service<Verantis::Core::IMessageBus>().Publish(
        Verantis::Pavilo::GuildCardPopup<Verantis::Pavilo::DonateAnimalsPopup>(guilds, nullptr));
    game.UntilShown("DonateAnimalsPopup");
    game.Server.Visit(
        [&](DevServer::World& world) { DevServer::Guild::All(world).front().Remove(world.Players().front()); });
    game.Wait(61);  // Who is sent away finds themselves among all guilds.
    game.UntilShown("GuildHighscoreViewModel");
    EXPECT_FALSE(game.Shows("DonateAnimalsPopup"));
    EXPECT_TRUE(Usable("CreateGuildButton"));
}

TEST_F(GuildListsTest, TheOpenWallIsReadOnceAMinute) {
    Join(0, DevServer::Rank::Junior);
    Open("Wall");
    const auto countQuestions = [&] {
        return std::ranges::count(game.Server.Received(), "guild.getSystemNotifications");
    };
    // Opening the wall has asked already, so the difference counts. In 301 seconds a question once
    // a minute fits five times, at 60, 120, 180, 240 and 300.
    const auto before = countQuestions();
    game.Wait(301);
    EXPECT_LE(countQuestions(), before + 5);
}

TEST_F(GuildListsTest, WhoWritesAfterTheyWereSentAwaySeesItAtOnce) {
    Join(0, DevServer::Rank::Junior);
    Open("Wall");
    // The client doesn't know yet that she is out, and the wall is still open. The refused note
    // tells it, so the change to the list doesn't wait for the next question.
    game.Server.Visit(
        [&](DevServer::World& world) { DevServer::Guild::All(world).front().Remove(world.Players().front()); });
    game.Type("InputField", "Hello");
    game.Tap("SendButton");
    game.Until("the reason", [&] { return game.ShowsTextWith("You aren't in a guild."); });
    game.UntilShown("GuildHighscoreViewModel");
}

// --- All of them

TEST_F(GuildListsTest, TheTabsBearWhateverTheBackEndAnswers) {
    Join(0, DevServer::Rank::Leader);
    Open("Guilds");
    constexpr FaultKind Faults[] = {FaultKind::Refuse,  FaultKind::Delay, FaultKind::Lose, FaultKind::Cut,
                                    FaultKind::Garbage, FaultKind::Twice, FaultKind::Drop};
    for (const FaultKind fault : Faults) {
        SCOPED_TRACE(Engine::EnumName(fault));
        // Ties a tab to the view it must show and to the call that fills it. The fault is set on
        // that call.
        for (const auto& [tab, view, call] : {std::tuple("Guilds", "GuildHighscoreViewModel", "guild.getGuilds"),
                                              std::tuple("Info", "GuildInfoViewModel", "guild.getGuildDetail"),
                                              std::tuple("Wall", "GuildShoutboxViewModel", "guild.getShouts")}) {
            game.Server.AddFault({.Kind = fault, .Call = call});
            guilds->GetGuildDetail();
            game.TapText(tab);
            game.Tap("GuildWindowBase/CloseButton");  // The answer finds nobody.
            game.UntilGone("GuildWindowBase");
            // Opens the window again after the disturbed answer. It has to start with the
            // overview, and the tab has to work, whatever became of the first question.
            game.TapText("Guild");
            game.UntilShown("GuildOverviewViewModel");
            game.TapText(tab);
            game.UntilShown(view);
        }
    }
}

}  // namespace
