/*
 * Plays several players against one running server and checks what guilds do to them: membership
 * and ranks, letters, treasury, goals, contests, and the neighbours who keep guilds of their own.
 * A test sends the JSON calls of a client, looks at the answers, and often looks again through
 * another player, because a change counts only when the others see it too. Where calls would take
 * too long, it changes the world directly through Visit, and AdvanceTime lets hours or days pass
 * at once. The rights of ranks are tested last and mostly without a server, by comparing two
 * tables of rules.
 */
#include <gmock/gmock.h>

#include <utility>

#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/friends/Friends.h"
#include "devserver/guilds/Guild.h"
#include "social/guilds/GuildMemberPermissions.h"
#include "tests/devserver/Caller.h"

namespace DevServer {

namespace {

constexpr int64_t Sheep = 111;

class GuildTest : public testing::Test {
protected:
    // A logged-in client with enough experience, coins and diamonds for these tests. The order in
    // the constructor matters: the account's calls need the login, and Id must be known before
    // Visit, whose function finds the player by it.
    struct Person : Caller {
        Person(Server& server, const std::string& name) : Caller(server.Address()), Name(name) {
            LogIn(name);
            Call("user", "changeUserName", {name});
            Id = Whole(Call("user", "getAccountSettings").at("id"));
            server.Visit([this](World& world) {
                JsonObject& state = world.GetPlayer(Id).Change();
                Object(state, "level")["xp"] = ExperienceOf(6);
                // Tests count on these sums. Ben, who founds nothing, still has all 100'000 coins
                // after Found, so a gift of 1000 must leave him 99'000.
                Object(state, "balance")["balance"] = 100'000;
                Object(state, "balance")["balance_premium"] = 100;
                AddCards(world, Id, Sheep, 10);
            });
            Count(Sheep);  // Clients ask for their cards first of all.
        }
        Json Guild(const std::string& method, const JsonList& parameters = {}) {
            return Call("guild", method, parameters);
        }
        // Null for a player without a guild, which is how tests see that somebody has left or that
        // a guild has closed.
        Json GuildData() { return Guild("getGuildDetail").at("guildData"); }
        // The answer holds the running goal as "donation" beside the list of members, which is
        // itself called "data". Hence callers write Members().at("data") for the list.
        Json Members() { return Guild("getGuildMembers", {9999, 0, nullptr}).at("data"); }
        // Searches the whole library for the card. One that isn't listed counts as 0, so a prize
        // the player has never held can be compared before and after.
        int64_t Count(int64_t card) {
            const Json cards = Call("Shop", "getLibraryCards");
            for (const Json& held : cards.at("library").as_array()) {
                if (Whole(held.at("id")) == card) return Whole(held.at("count"));
            }
            return 0;
        }
        std::string Name;
        int64_t Id = 0;
    };

    // Ada founds a guild, and Ben accepts her invitation.
    void Found() {
        // The spaces around the name are there on purpose: the invitation below must show it as
        // "The Herd". Likewise "ben" has to find Ben, whatever the case of the letters.
        ASSERT_EQ(ada.Guild("createGuild", {"  The Herd ", "money"}).at("result"), 0);
        ASSERT_EQ(ada.Guild("createInviteByUsername", {"ben", ""}).at("success"), true);
        EXPECT_EQ(ada.GuildData().at("members"), 1) << "Ben hasn't answered yet";
        // The newest notification comes first, so the invitation is at 0. A failed ASSERT here
        // leaves only this function, and the test that called it goes on.
        const Json news = ben.Call("user", "getNotifications").at(0);
        ASSERT_EQ(news.at("type"), 200);
        ASSERT_EQ(news.at("params").at("guildname"), "The Herd");
        ASSERT_EQ(ben.Guild("acceptInvite", {news.at("params").at("id")}).at("success"), true);
    }
    // True only for an answer with an exception. Calls that say no by a "result" of 1 or by a
    // "reason" aren't refused in this sense and need their own check. The type is looked at first
    // because many calls answer with a plain true.
    bool IsRefused(Person& person, const std::string& method, const JsonList& parameters) {
        const Json answer = person.Guild(method, parameters);
        return answer.is_object() && answer.as_object().contains("exception");
    }

    // Must stay above the players: members are built in the order of their declaration, and each
    // Person calls the server while it is being built. For the same reason the server is destroyed
    // after them.
    Server server{{}};
    Person ada{server, "Ada"};
    Person ben{server, "Ben"};
};

TEST_F(GuildTest, TwoPlayersShareAGuild) {
    Found();
    // An invitation is accepted by the id of its guild, so Ben can try again with the id of the
    // guild he is in.
    EXPECT_EQ(ben.Guild("acceptInvite", {ben.GuildData().at("id")}).at("reason"), "guild") << "twice";
    EXPECT_EQ(ben.GuildData().at("rank"), "member");
    EXPECT_EQ(ada.Guild("createGuild", {"Another", "money"}).at("result"), 1);

    // The control character at the end has to vanish, while the markup comes back as it was
    // written.
    ada.Guild("addShout", {"Hello <b>Ben</b>\x07", 14, nullptr});
    const Json wall = ben.Guild("getShouts", {14, 0}).at("data");
    EXPECT_EQ(wall.at("data").at(0).at("params").at("shout"), "Hello <b>Ben</b>");
    EXPECT_EQ(wall.at("data").at(0).at("params").at("memberName"), "Ada");

    EXPECT_TRUE(IsRefused(ben, "setGuildMemberRank", {ada.Id, "junior"}));
    EXPECT_EQ(ben.Guild("setGuildMemberRank", {ben.Id, "member"}), true) << "he has looked, and changes nothing";
    EXPECT_TRUE(IsRefused(ben, "setGuildDescription", {"Mine"}));
    // The leader may do what Ben was refused above, and he sees his new rank with his next call.
    ada.Guild("setGuildMemberRank", {ben.Id, "coleader"});
    EXPECT_EQ(ben.GuildData().at("rank"), "coleader");

    EXPECT_EQ(ada.Guild("removeMember", {ada.Id}), true);
    EXPECT_EQ(ben.GuildData().at("rank"), "leader") << "somebody has to";
    EXPECT_TRUE(ada.GuildData().is_null());
    // The guild lives on under Ben, so its name is still in use. The invisible zero-width space at
    // the end doesn't make it a different one.
    EXPECT_EQ(ada.Guild("createGuild", {"The Herd\u200B", "money"}).at("detail"), "This guild name is taken.");
    const Json answer = ben.Guild("setGuildMemberRank", {ada.Id, "junior"});
    EXPECT_EQ(answer.at("exception").at("message"), "This player isn't a member.");
    EXPECT_EQ(ben.Guild("removeAllMembers"), true);
    EXPECT_TRUE(ben.GuildData().is_null());
}

TEST_F(GuildTest, WhatBecomesOfAMemberIsTold) {
    // Returns the title of Ben's newest letter and checks on the way that the guild, and not Ada,
    // is named as its sender. Each step below must therefore bring a new letter before this is
    // called again.
    const auto lastLetter = [this] {
        const Json letter = ben.Call("friends", "getMessages", {1, 0}).at("data").at(0);
        EXPECT_EQ(letter.at("sender"), "The Herd") << "Ada doesn't know of it.";
        return Text(letter.at("title"));
    };
    Found();
    ben.Call("ignore", "createIgnoreByUsername", {"Ada"});  // It isn't what she writes.
    ada.Guild("setGuildMemberRank", {ben.Id, "coleader"});
    EXPECT_EQ(lastLetter(), "You are co-leader now");
    ada.Guild("removeMember", {ben.Id});
    EXPECT_EQ(lastLetter(), "Our guild without you");
    // A rejected application is gone, so Ben can apply again below. Ada's list holds only his,
    // which is why she finds it at 0 both times.
    ben.Guild("applyToGuild", {ada.GuildData().at("id")});
    ada.Guild("removeGuildApplication", {ada.Guild("getGuildApplications").at(0).at("id")});
    EXPECT_EQ(lastLetter(), "About your application");
    ben.Guild("applyToGuild", {ada.GuildData().at("id")});
    ada.Guild("acceptGuildApplication", {ada.Guild("getGuildApplications").at(0).at("id")});
    EXPECT_EQ(lastLetter(), "The kettle is on");
    ben.Call("ignore", "removeIgnore", {ada.Id});
    // The guild's name serves as an address: the letter arrives at Ada, who leads it, with Ben as
    // the sender.
    EXPECT_EQ(ben.Call("friends", "createMessage", {"The Herd", "Hello!", "And thank you."}), 1);
    EXPECT_EQ(ada.Call("friends", "getMessages", {1, 0}).at("data").at(0).at("sender"), "Ben");
    // Asks about the newest letter each time. The first is the welcome of a guild that exists, the
    // second the farewell of one that has just closed.
    const auto canAnswer = [this] {
        const Json letter = ben.Call("friends", "getMessages", {1, 0}).at("data").at(0);
        return ben.Call("friends", "getMessage", {letter.at("id")}).at("can_answer") == true;
    };
    EXPECT_TRUE(canAnswer());
    ada.Guild("removeAllMembers");
    EXPECT_EQ(lastLetter(), "Our guild has closed");
    EXPECT_FALSE(canAnswer()) << "nobody would read it";
    // Founding "The Herd" once more works because the closed guild has given its name back. This
    // time the leader goes alone, so the guild remains and Ben inherits it.
    Found();
    ada.Guild("removeMember", {ada.Id});
    EXPECT_EQ(lastLetter(), "The guild is in your hands");
}

TEST_F(GuildTest, InvitationsEndWithTheirGuildAndWhenThePlayerHasOne) {
    // Counts Ben's open invitations, which are the notifications of type 200. The list is copied
    // because the answer it comes from ends with the statement.
    const auto invitations = [this] {
        const JsonList news = ben.Call("user", "getNotifications").as_array();
        return std::ranges::count_if(news, [](const Json& each) { return each.at("type") == 200; });
    };
    Person eve{server, "Eve"};
    eve.Guild("createGuild", {"The Flock", "money"});
    eve.Guild("createInviteByUsername", {"Ben", ""});
    ASSERT_EQ(invitations(), 1);
    eve.Guild("removeAllMembers");
    EXPECT_EQ(invitations(), 0);

    eve.Guild("createGuild", {"The Pack", "money"});
    eve.Guild("createInviteByUsername", {"Ben", ""});
    ada.Guild("createGuild", {"The Herd", "money"});
    // Ben joins by an application, not by the invitation of The Pack. That one must disappear all
    // the same, since he can't be in two guilds.
    ben.Guild("applyToGuild", {ada.GuildData().at("id")});
    ada.Guild("acceptGuildApplication", {ada.Guild("getGuildApplications").at(0).at("id")});
    EXPECT_EQ(ben.GuildData().at("name"), "The Herd");
    EXPECT_EQ(invitations(), 0);
}

TEST_F(GuildTest, WhoDeletesTheirAccountLeaves) {
    Found();
    ada.Guild("addShout", {"Good night", 14, nullptr});
    // Deleting the account has to do all that leaving does: Ben inherits the guild and is its only
    // member. Ada's shout goes with her, so that the wall doesn't name a player who no longer
    // exists.
    ada.Call("user", "privacyDeleteAccount", {true, "DELETE MY PLAYER"});
    EXPECT_EQ(ben.GuildData().at("rank"), "leader");
    EXPECT_EQ(ben.Members().at("data").as_array().size(), 1);
    EXPECT_TRUE(ben.Guild("getShouts", {14, 0}).at("data").at("data").as_array().empty()) << "by nobody";
}

TEST_F(GuildTest, MembersMayHelpInEachOthersParks) {
    // Ada reports three jobs in the park of the given owner. The same call is refused before the
    // two share a guild, and for her own park even afterwards.
    const auto help = [this](int64_t owner) { return ada.Call("friends", "guildJobDone", {owner, 0, 0, 3}); };
    EXPECT_TRUE(help(ben.Id).as_object().contains("exception")) << "strangers";
    Found();
    EXPECT_TRUE(help(ada.Id).as_object().contains("exception")) << "at home";
    EXPECT_EQ(help(ben.Id).at("jobs_done"), 3);
}

TEST_F(GuildTest, NothingIsLostOrDoubled) {
    Found();
    const int64_t sheep = ben.Count(Sheep);
    EXPECT_EQ(ben.Guild("donateCard", {Sheep, 5}), true);
    // Ben gave 5 away a moment ago, so the number he had before is now 5 too many. A negative
    // number would turn a gift into a withdrawal, and taking cards out openly isn't for his rank.
    EXPECT_TRUE(IsRefused(ben, "donateCard", {Sheep, sheep}));
    EXPECT_TRUE(IsRefused(ben, "donateCard", {Sheep, -3}));
    EXPECT_TRUE(IsRefused(ben, "releaseCard", {Sheep, 1}));
    EXPECT_EQ(ben.Count(Sheep), sheep - 5);
    EXPECT_EQ(ada.Guild("getGuildInventory").at("data").at(0).at("count"), 5);

    // Both calls carry the number 500, as when a client repeats a request whose answer was lost.
    // The second gets the same answer, but the coins move once: Ben ends with 99'000 and not
    // 98'000, the guild with 1000 and not 2000.
    const Json paid = ben.Post(500, "guild", "payMoney", {1000, "default"});
    EXPECT_EQ(paid.at("result").at("result"), 0);
    EXPECT_EQ(ben.Post(500, "guild", "payMoney", {1000, "default"}, true).at("result").at("result"), 0)
        << "asked again";
    // Payments that can't be made answer with result 1 instead of an exception, and the balances
    // checked below show that they moved nothing.
    EXPECT_EQ(ben.Guild("payMoney", {1'000'000, "default"}).at("result"), 1);
    EXPECT_EQ(ben.Guild("payMoney", {-5, "premium"}).at("result"), 1);
    EXPECT_EQ(ben.Call("user", "getBalance").at("balance"), 99'000);
    EXPECT_EQ(ada.GuildData().at("balance"), 1000);

    constexpr int64_t MorePlaces = 921;
    EXPECT_TRUE(ada.Call("Shop", "buyCard", {MorePlaces, 1}).as_object().contains("exception")) << "too dear";
    // With Ben's 1000 the treasury now holds 10'000. The places cost 4000 of it, which leaves the
    // 6000 expected below.
    ada.Guild("payMoney", {9000, "default"});
    EXPECT_EQ(ada.Call("Shop", "buyCard", {MorePlaces, 1}), true);
    EXPECT_EQ(ada.GuildData().at("max_members"), 15);
    EXPECT_EQ(ada.GuildData().at("balance"), 6000) << "the guild pays";
}

TEST_F(GuildTest, AReachedGoalBringsAllMembersTheBonusOnce) {
    Found();
    ada.Guild("setCurrentDonation", {1});
    // A guild has one goal at a time, so a second is refused while the first is running.
    EXPECT_TRUE(IsRefused(ada, "setCurrentDonation", {2}));
    // These 2000 coins are enough for goal 1, yet the bonus comes only when the goal's day is
    // over, so nobody has a buff until then.
    ben.Guild("payMoney", {2000, "default"});
    EXPECT_EQ(ada.Members().at("donation").at("donation_amount"), 2000);
    EXPECT_EQ(ada.Guild("instantFinishCurrentDonation").at("result"), 1) << "an empty treasury";
    EXPECT_TRUE(ben.Call("user", "getBuffs").as_array().empty());

    // The goal ends after 24 hours and its bonus lasts 24 more. One hour of it has passed by now,
    // which leaves 23, with ten minutes allowed for the time between the calls.
    server.AdvanceTime(25 * SecondsOfHour);
    for (Person* each : {&ada, &ben}) {
        const Json buffs = each->Call("user", "getBuffs");
        ASSERT_EQ(buffs.as_array().size(), 1);
        EXPECT_EQ(buffs.at(0).at("factor"), 1.1);
        EXPECT_NEAR(Number(buffs.at(0).at("delta_expire")), 23 * SecondsOfHour, 600) << "from the end of the goal";
    }
    EXPECT_EQ(ada.Members().at("donation"), false);

    ada.Guild("payMoney", {90, "premium"});
    ada.Guild("setCurrentDonation", {6});
    ada.Guild("payMoney", {10, "premium"});
    EXPECT_EQ(ada.Guild("instantFinishCurrentDonation").at("result"), 1) << "there is a bonus already";
    // The first bonus ran from hour 24 to hour 48, and this brings the clock from 25 to 48. It has
    // just ended, while goal 6, set at hour 25, would still run until 49, so it can be finished
    // early.
    server.AdvanceTime(23 * SecondsOfHour);
    EXPECT_EQ(ada.Guild("instantFinishCurrentDonation").at("result"), 0);
    EXPECT_EQ(ben.Call("user", "getBuffs").at(0).at("factor"), 1.2);

    // Lets the hour pass that goal 6 had left when it was finished. Goal 7 then starts at hour 49
    // and must get a full day of its own.
    server.AdvanceTime(SecondsOfHour);
    ada.Guild("setCurrentDonation", {7});
    server.AdvanceTime(SecondsOfDay);
    EXPECT_EQ(ada.Members().at("donation"), false) << "it ends in time, though the last one ended early";
}

TEST_F(GuildTest, ASmallerBonusAddsToTheBetterOneThatIsRunning) {
    Found();
    // Sets a goal, pays it in diamonds, waits until its day is over and returns Ben's first buff.
    const auto reach = [this](int64_t goal, int64_t diamonds) {
        ada.Guild("setCurrentDonation", {goal});
        ada.Guild("payMoney", {diamonds, "premium"});
        server.AdvanceTime(SecondsOfDay);
        return ben.Call("user", "getBuffs").at(0);
    };
    reach(7, 25);  // 1.3 for two days.
    // When this goal ends, 24 of the 48 hours of 1.3 are left. Its own 24 hours of 1.2 are
    // converted by the gain, 0.2 / 0.3 * 24 = 16, so the better factor stays and runs for 40
    // hours.
    const Json bonus = reach(6, 10);
    EXPECT_EQ(bonus.at("factor"), 1.3);
    EXPECT_NEAR(Number(bonus.at("delta_expire")), (24 + 16) * SecondsOfHour, 600)
        << "a day of 1.2 is worth two thirds of it";
}

TEST_F(GuildTest, AContestPaysItsPrizesOnce) {
    Found();
    const Json contests = ada.Guild("getContests").at("data").at("current");
    EXPECT_TRUE(IsRefused(ada, "joinContest", {contests.at(1).at("id")})) << "it began before the guild did";
    const Json& contest = contests.at(0);
    const int64_t animal = Whole(contest.at("card_id"));
    const int64_t prize = Whole(contest.at("reward_card_id"));
    EXPECT_EQ(ada.Guild("joinContest", {contest.at("id")}), true);
    EXPECT_EQ(ada.Guild("joinContest", {contest.at("id")}), true) << "whoever else has agreed to it, too";
    constexpr int64_t Most = 400;  // No neighbours give so many.
    // Puts the animals straight into the guild's inventory, exactly as many as Ada gives below.
    // One more than that must be refused.
    server.Visit([&](World& world) { Guild::Of(world, ben.Id)->AddCards(animal, Most); });
    EXPECT_TRUE(IsRefused(ada, "donateToContest", {Most + 1}));
    EXPECT_EQ(ada.Guild("donateToContest", {Most}), true);
    const Json ranking = ben.Guild("getContestHighscore", {contest.at("id"), contest.at("id"), 10, nullptr, nullptr});
    EXPECT_EQ(ranking.at("data").at(0).at("score"), Most);

    Person eve{server, "Eve"};
    ada.Guild("createInviteByUsername", {"Eve", ""});
    ASSERT_EQ(eve.Guild("acceptInvite", {ada.GuildData().at("id")}).at("success"), true);
    // Ada gave the animals, so leaving and coming back mustn't cost her the prize. Ben leads the
    // guild meanwhile and can invite her.
    ada.Guild("removeMember", {ada.Id});
    ben.Guild("createInviteByUsername", {"Ada", ""});
    ASSERT_EQ(ada.Guild("acceptInvite", {ben.GuildData().at("id")}).at("success"), true);
    // Counted before Ada gets one more copy of the prize card. She must end with that 1 and the 2
    // of the prize, so the prize has to add to what she holds and not replace it.
    const int64_t before = ada.Count(prize), beforeOfBen = ben.Count(prize), beforeOfEve = eve.Count(prize);
    server.Visit([&](World& world) { AddCards(world, ada.Id, prize, 1); });  // From a pack.
    server.AdvanceTime(400 * SecondsOfDay);                                  // Nobody plays meanwhile.
    // The second look must find the same numbers as the first: asking for the contests again may
    // not pay again. Notifications of type 303 tell of a prize.
    for (int look = 0; look < 2; ++look) {
        ada.Guild("getContests");
        const auto countPrizes = [](Person& person) {
            const Json news = person.Call("user", "getNotifications");
            return std::ranges::count_if(news.as_array(), [](const Json& each) { return each.at("type") == 303; });
        };
        EXPECT_EQ(countPrizes(ada), 1) << "she has left and come back";
        EXPECT_EQ(countPrizes(ben), 0);
        EXPECT_EQ(ada.Count(prize), before + 1 + 2) << "as promised";
        EXPECT_EQ(ben.Count(prize), beforeOfBen) << "he gave nothing";
        EXPECT_EQ(eve.Count(prize), beforeOfEve) << "she came when the race had begun";
        EXPECT_EQ(countPrizes(eve), 0);
    }
}

TEST_F(GuildTest, WhenAGuildEndsDuringAContestTheOthersMoveUp) {
    Found();
    Person eve{server, "Eve"};
    ASSERT_EQ(eve.Guild("createGuild", {"The Flock", "money"}).at("result"), 0);
    server.AdvanceTime(SecondsOfDay);
    const Json contest = ada.Guild("getContests").at("data").at("current").at(0);
    // Eve's guild gives one animal more than Ada's, 401 against 400, and would win if it lasted
    // until the end.
    for (const auto& [leader, amount] : {std::pair(&ada, 400), std::pair(&eve, 401)}) {
        ASSERT_EQ(leader->Guild("joinContest", {contest.at("id")}), true);
        server.Visit([&](World& world) { Guild::Of(world, leader->Id)->AddCards(Whole(contest.at("card_id")), 401); });
        ASSERT_EQ(leader->Guild("donateToContest", {amount}), true);
    }
    eve.Guild("removeAllMembers");
    const Json ranking = ada.Guild("getContestHighscore", {contest.at("id"), contest.at("id"), 10, nullptr, nullptr});
    EXPECT_EQ(ranking.at("data").at(0).at("name"), "The Herd");
    const int64_t before = ada.Count(Whole(contest.at("reward_card_id")));
    // Nobody asks for the contests after this. The prize must have arrived all the same when Ada
    // merely looks at her cards.
    server.AdvanceTime(3 * SecondsOfDay);
    EXPECT_EQ(ada.Count(Whole(contest.at("reward_card_id"))), before + 2) << "the first prize, as the ranking says";
}

TEST_F(GuildTest, NeighboursRaceInEveryContest) {
    Found();
    const Json over = ada.Guild("getContests").at("data").at("history");
    ASSERT_GE(over.as_array().size(), 5);
    int64_t next = Whole(over.at(0).at("id"));
    for (const Json& contest : over.as_array()) {
        // The newest contest comes first and the ids fall by one without a gap: 9, 8, 7 would
        // pass, while 9, 7 would fail at the second.
        EXPECT_EQ(Whole(contest.at("id")), next--) << "nobody took part in this one";
        EXPECT_GT(Whole(contest.at("members")), 1);
    }
}

TEST_F(GuildTest, NeighboursHaveGuildsAndAnswer) {
    const Json guilds = ada.Guild("getGuilds", {11, 0, nullptr, "guild.points", true, nullptr}).at("data");
    EXPECT_EQ(guilds.at("total"), 12);
    EXPECT_GT(Whole(guilds.at("data").at(0).at("points")), Whole(guilds.at("data").at(1).at("points")));
    // The search ignores the space in front and the case of the letters, and finds one guild by a
    // part of its name.
    const Json found = ada.Guild("getGuilds", {11, 0, " savanna", "guild.points", true, "english"}).at("data");
    ASSERT_EQ(found.at("total"), 1);
    const Json& id = found.at("data").at(0).at("id");

    EXPECT_EQ(ada.Guild("applyToGuild", {id}).at("success"), true);
    EXPECT_EQ(ada.Guild("applyToGuild", {id}).at("reason"), "invited");
    // The neighbours take their time: the application is open at first, which is why a second one
    // is turned down, and accepted within half an hour.
    EXPECT_TRUE(ada.GuildData().is_null());
    server.AdvanceTime(SecondsOfHour / 2);
    EXPECT_EQ(ada.GuildData().at("name"), "Savanna Sunrise");
    EXPECT_EQ(ada.Call("friends", "getMessages", {1, 0}).at("data").at(0).at("title"), "The kettle is on");
    EXPECT_EQ(ada.Members().at("data").as_array().size(), 4);
    EXPECT_EQ(ada.Guild("getContests").at("data").at("current").as_array().size(), 3);
    EXPECT_GT(Whole(ada.Guild("getSystemNotifications", {10, 0, JsonList()}).at("data").at("total")), 30);
    EXPECT_GT(Whole(ada.Guild("getShouts", {14, 0}).at("data").at("total")), 5);

    Json reply;
    for (int time = 0; time < 12; ++time) {
        ada.Guild("addShout", {"A new bench!", 14, nullptr});
        server.AdvanceTime(60);
        const Json last = ada.Guild("getShouts", {1, 0}).at("data").at("data").at(0);
        EXPECT_NE(last.at("user_id"), ada.Id);
        // std::exchange stores the new reply and hands back the one before, so each is compared
        // with its predecessor. The first is compared with null and differs from it in any case.
        EXPECT_NE(last.at("shout"), std::exchange(reply, last.at("shout"))) << "They listen to each other.";
    }
    Person eve{server, "Eve"};
    eve.Guild("applyToGuild", {id});
    server.AdvanceTime(SecondsOfHour / 2);
    // A shout that names another player gets no answer from the neighbours within the minute in
    // which they otherwise reply, so Ada's own remains the last.
    ada.Guild("addShout", {"Eve, where are you?", 14, nullptr});
    server.AdvanceTime(60);
    EXPECT_EQ(ada.Guild("getShouts", {1, 0}).at("data").at("data").at(0).at("user_id"), ada.Id) << "She may answer.";

    ben.Guild("createGuild", {"Ben's", "premium"});
    EXPECT_EQ(ada.Guild("createMessage", {"Ben's", "Hello", "Let's swap animals!"}), true);
    EXPECT_EQ(ben.Call("friends", "getMessages", {4, 0}).at("data").at(0).at("title"), "Hello");
    // Three ways an invitation can go: Kwame already has a guild, nobody is called Nobody, and
    // Ngozi is free and joins within the hour.
    EXPECT_EQ(ben.Guild("createInviteByUsername", {"Kwame", ""}).at("reason"), "guild");
    EXPECT_EQ(ben.Guild("createInviteByUsername", {"Nobody", ""}).at("reason"), "unknown");
    EXPECT_EQ(ben.Guild("createInviteByUsername", {"ngozi", ""}).at("success"), true);
    server.AdvanceTime(SecondsOfHour);
    EXPECT_EQ(ben.Members().at("data").at(1).at("username"), "Ngozi");
    EXPECT_EQ(ben.Members().at("data").at(1).at("rank"), "member");
    // Neighbours also apply by themselves, and their applications wait until Ben decides.
    EXPECT_EQ(ben.Guild("getGuildApplications").as_array().size(), 3);
}

TEST_F(GuildTest, NeighboursDontAskForEver) {
    const auto hasInvitation = [this] {
        const JsonList news = ada.Call("user", "getNotifications").as_array();
        return std::ranges::any_of(news, [](const Json& each) { return each.at("type") == 200; });
    };
    for (const char* name : {"", "Ada"}) {
        server.Visit([&](World& world) { Object(world.GetPlayer(ada.Id).Change(), "account")["username"] = name; });
        // Looking through the guilds without having one is what leads to an invitation within the
        // next hour. A day later it has to be gone again, though Ada never answered it.
        ada.Guild("getGuilds", {11, 0, nullptr, "guild.points", true, nullptr});
        server.AdvanceTime(SecondsOfHour);
        EXPECT_EQ(hasInvitation(), name == ada.Name) << "nobody knows how to address who has no name yet";
    }
    server.AdvanceTime(SecondsOfDay);
    EXPECT_FALSE(hasInvitation());
}

// The back end decides by the same table as the client.
TEST(GuildRightsTest, ClientsOfferWhatTheBackEndAllows) {
    using Permissions = Verantis::Pavilo::GuildMemberPermissions;
    // Pairs each call with the right that a client checks before it offers it. Several calls share
    // a right, such as the two for pinning. A new call that depends on a rank needs a row here, or
    // the two sides can drift apart unnoticed.
    const std::pair<const char*, Permissions::Permissions> rights[] = {
        {"createInviteByUsername", Permissions::ActionInvite},
        {"removeInvite", Permissions::ActionInvite},
        {"donateCard", Permissions::DonateAnimal},
        {"releaseCard", Permissions::ActionChangeAnimals},
        {"donateToContest", Permissions::ActionChangeAnimals},
        {"setGuildDescription", Permissions::ActionChangeDesc},
        {"setGuildLanguage", Permissions::ActionChangeDesc},
        {"buyCard", Permissions::ActionBuy},
        {"setCurrentDonation", Permissions::ActionChangeDonation},
        {"instantFinishCurrentDonation", Permissions::AccelerateDonation},
        {"pinShout", Permissions::ActionPinShout},
        {"pinNotification", Permissions::ActionPinShout},
        {"removeShout", Permissions::ActionDeleteShout},
        {"joinContest", Permissions::JoinContest},
        {"removeAllMembers", Permissions::DeleteGuild},
        {"setGuildBlockMessages", Permissions::BlockMessages},
        {"setGuildBlockApplications", Permissions::BlockApplications},
        {"acceptGuildApplication", Permissions::HandleApplications},
        {"removeGuildApplication", Permissions::HandleApplications}};
    const std::string ranks[] = {"leader", "coleader", "deputy", "member", "junior"};
    for (const std::string& rank : ranks) {
        const Permissions own(rank);
        for (const auto& [method, right] : rights) EXPECT_EQ(MayCall(rank, method), own.Check(right)) << rank << method;
        for (const std::string& other : ranks) {
            // The client's check knows only who is moved, not which rank they get. The back end is
            // therefore asked about "junior", so that the new rank doesn't decide the result.
            const bool mayMove = own.Check(Permissions::ActionChangeUserRank, other);
            EXPECT_EQ(MayChangeRank(rank, other, "junior"), mayMove) << rank << " moves " << other;
        }
    }
    // The new rank matters to the back end as well: a co-leader can't raise others to their own
    // rank, while a leader may even hand over the lead.
    EXPECT_FALSE(MayChangeRank("coleader", "member", "coleader"));
    EXPECT_TRUE(MayChangeRank("leader", "member", "leader"));
}

TEST_F(GuildTest, OneLetterReachesSomeFriendsAndFromARankOnAllMembers) {
    enum { Sent = 1, UnknownRecipient = 2, NotSent = 3 };
    Found();
    const auto write = [](Person& from, const JsonList& to) {
        return Whole(from.Call("friends", "createMultiMessage", {to, "Hello", std::to_string(to.size())}));
    };
    // The parentheses make a list of one id. With braces, 1 would become a recipient too.
    EXPECT_EQ(write(ada, JsonList(1, ben.Id)), Sent);
    EXPECT_EQ(write(ben, JsonList(1, ada.Id)), UnknownRecipient) << "he is a junior";

    JsonList neighbours;
    while (neighbours.size() < 11) neighbours.push_back(neighbours.size() + 1);
    // All eleven become Ben's friends, so that the letter can fail only because of their number.
    // Without the last one there are ten, and it is sent.
    server.Visit([&](World& world) {
        for (const Json& neighbour : neighbours) Befriend(world, ben.Id, Whole(neighbour));
    });
    EXPECT_EQ(write(ben, neighbours), NotSent);
    neighbours.pop_back();
    EXPECT_EQ(write(ben, neighbours), Sent);
}

}  // namespace

}  // namespace DevServer
