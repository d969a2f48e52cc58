#include <gmock/gmock.h>

#include <boost/json/serialize.hpp>

#include "devserver/guilds/Guild.h"
#include "devserver/guilds/GuildLife.h"
#include "engine/widgets/Button.h"
#include "tests/social/GuildGameTest.h"

using DevServer::FaultKind;

namespace {

class GuildListsTest : public GuildGameTest {
protected:
    GuildListsTest() {  // Nobody invites the player meanwhile.
        game.Server.AddFault(
            {.Kind = FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
    }
    void Join(int number, const char* rank) {
        game.Server.Visit([&](DevServer::World& world) {
            DevServer::MeetGuilds(world);
            DevServer::Guild guild = DevServer::Guild::All(world)[number];
            guild.Join(world.Players().front(), rank);
        });
        guilds->GetGuildDetail();
        game.Until("the guild", [&] { return guilds->Guild && !guilds->Members.Members.empty(); });
    }
    void Open(const std::string& tab) {
        game.TapText("Guild");
        game.UntilShown("GuildWindowBase");
        game.Until("the tab", [&] { return game.ShowsText(tab); });
        if (guilds->Guild) game.TapText(tab);
    }
    bool Usable(const std::string& button) { return game.Get<Engine::Button>(button).Usable(); }
    void UntilFirstIs(const std::string& guild) {
        game.Until(guild, [&] { return game.Read("GuildHighscoreEntry/NameLabel") == guild; });
    }
};

// --- All guilds

TEST_F(GuildListsTest, APlayerFindsAGuildAndAppliesToIt) {
    Open("Guilds");
    UntilFirstIs("Wombat Republic");
    EXPECT_TRUE(Usable("CreateGuildButton"));
    EXPECT_FALSE(Usable("WhereAreWeButton"));
    EXPECT_FALSE(Usable("SendApplicationButton"));
    game.Tap("GuildHighscoreViewModel/NextButton");
    UntilFirstIs("Bear Necessities");
    game.Expect("GuildHighscoreEntry/RankLabel", "12");

    game.Tap("MembersOrder");  // It also turns the order round.
    UntilFirstIs("Wombat Republic");
    game.Tap("MembersOrder");
    UntilFirstIs("Paws & Friends");
    game.Tap("CurrentLanguageSprite");
    game.TapText("French");
    UntilFirstIs("Les Amis du Zoo");
    game.Type("FilterInput", "paws");
    game.Tap("SearchButton");
    game.UntilShown("NothingFound");
    game.Tap("CurrentLanguageSprite");
    game.TapText("All languages");
    UntilFirstIs("Paws & Friends");

    game.TapText("Paws & Friends");
    game.Expect("SelectedGuildNameLabel", "Paws & Friends");
    EXPECT_TRUE(Usable("WriteMessageButton"));
    game.Tap("SendApplicationButton");
    game.TapText("Yes");
    game.Until("the application", [&] {
        bool applied = false;
        game.Server.Visit([&](DevServer::World& world) {
            const auto all = DevServer::Guild::All(world);
            applied = !all.front().Read().at("applications").as_array().empty();
        });
        return applied;
    });
}

// Pages come as the back end sends them, also when it sends too much, or nothing at all.
TEST_F(GuildListsTest, PagesOfGuildsFollowTheAnswers) {
    Join(0, DevServer::Rank::Junior);
    DevServer::JsonList many;
    for (int id = 1; id <= 1000; ++id) {
        many.push_back(DevServer::JsonObject{{"id", id},
                                             {"name", "[b]" + std::string(200, 'w')},
                                             {"language", "klingon"},
                                             {"members", id == 1 ? 19 : 20},
                                             {"max_members", 20}});
    }
    const DevServer::JsonObject page{{"data", {{"offset", 22}, {"total", 40}, {"data", many}}}};
    game.Server.AddFault(
        {.Kind = FaultKind::Change, .Call = "guild.getGuilds", .Message = boost::json::serialize(page)});
    Open("Guilds");
    game.Expect("GuildHighscoreEntry/RankLabel", "23");
    game.Expect("GuildHighscoreEntry/LevelLabel", "0 (0)");
    EXPECT_EQ(game.Find("ContentGrid")->ChildCount(), 11);

    // A lost answer leaves the page as it is.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "guild.getGuilds"});
    game.Tap("GuildHighscoreViewModel/NextButton");
    game.Wait(1);
    game.Expect("GuildHighscoreEntry/RankLabel", "23");

    game.Tap("WhereAreWeButton");
    UntilFirstIs("Wombat Republic");
    game.TapText("Paws & Friends");
    EXPECT_FALSE(Usable("WriteMessageButton"));  // That is the own one.
    game.TapText("Pinguinparade");
    EXPECT_TRUE(Usable("WriteMessageButton"));
    EXPECT_FALSE(Usable("SendApplicationButton"));
}

TEST_F(GuildListsTest, AGuildIsFoundedWithItsLanguage) {
    Open("Guilds");
    game.Tap("CreateGuildButton");
    game.UntilShown("GuildCreateNotification");
    EXPECT_EQ(game.Read("SelectedLanguageLabel"), "English");
    EXPECT_FALSE(Usable("MoneyButton"));
    game.Tap("SelectedLanguageSprite");
    game.TapText("Dutch");
    game.Type("GuildNameInput", "paws & friends");
    game.Tap("PriceMoneyLabel");
    game.TapText("Yes");
    game.Until("a refusal", [&] { return game.ShowsText("There is a guild of this name."); });
    game.TapText("OK");
    game.UntilGone("StandardNotification");

    game.Tap("CreateGuildButton");
    game.Tap("SelectedLanguageSprite");
    game.TapText("Danish");
    game.Type("GuildNameInput", "Hygge");
    game.Tap("PriceMoneyLabel");
    game.TapText("Yes");
    game.Until("all tabs", [&] { return game.ShowsText("Overview"); });
    guilds->GetGuildDetail();
    game.Until("the language", [&] { return guilds->Guild->Language == "danish"; });
    EXPECT_FALSE(Usable("CreateGuildButton"));
}

}  // namespace
