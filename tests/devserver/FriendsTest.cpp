/*
 * Plays out what two players, Ada and Ben, can do to each other at one server: ask, accept,
 * decline, part, help, write, ignore and give presents. Each test acts through the calls of a
 * Client and reads the outcome from the other side, mostly by News, which takes notifications of
 * one type out of the box. Where a state would take too long to reach by calls, it is set up
 * inside the World by Visit. The last tests let time pass and watch how the neighbours that the
 * server plays behave over minutes and months.
 */
#include <gmock/gmock.h>

#include "devserver/Catalogue.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/ParkSimulation.h"
#include "devserver/friends/Friends.h"
#include "tests/devserver/Caller.h"

namespace DevServer {
using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace {

// What validateInvite answers as the state between the one who asks and the name that was given.
// The numbers have to match those of the server.
enum InvitationState {
    New = 0,
    Unknown = 2,
    Oneself = 3,
    Accepted = 4,
    Deleted = 5,
    Blocked = 8,
    Pending = 10,
    Unwanted = 11
};

// Two players at one server, as clients see them.
class FriendsTest : public testing::Test {
protected:
    // A Caller that is logged in and carries its name by the time the constructor ends. Id comes
    // from the server, since tests pass it to calls and use it to find the player in the World.
    struct Client : Caller {
        Client(const Server& server, const std::string& name) : Caller(server.Address()), Name(name) {
            LogIn(name);
            Call("user", "changeUserName", {name});
            Id = Whole(Call("user", "getAccountSettings").at("id"));
        }
        // The notifications of a type, which are read then.
        std::vector<JsonObject> News(int type) {
            std::vector<JsonObject> found;
            // Only the wanted type is marked as fetched, so a second News of that type shows just
            // what came since, and the other types stay for later checks.
            const Json all = Call("user", "getNotifications");
            for (const Json& news : all.as_array()) {
                if (news.at("type") != type) continue;
                found.push_back(news.at("params").as_object());
                Call("user", "setNotificationFetched", {news.at("id"), nullptr});
            }
            return found;
        }
        int64_t Validate(const std::string& name) {
            return Whole(Call("friends", "validateInvite", {name}).at("state"));
        }
        JsonList Friends() { return Call("friends", "getFriends", {50, 0}).at("data").as_array(); }
        int64_t Write(const std::string& name, const std::string& text) {
            return Whole(Call("friends", "createMessage", {name, "Hello", text}));
        }
        std::string Name;
        int64_t Id = 0;
    };

    int64_t CountCards(const Client& player, const Json& card) {
        int64_t count = 0;
        server.Visit([&](World& world) {
            JsonObject& cards = Object(world.GetPlayer(player.Id).Change(), "cards");
            // A card that isn't in the library counts as 0.
            if (const JsonObject* holding = Find(List(cards, "library"), "id", card)) count = Whole(*holding, "count");
        });
        return count;
    }
    void LeaveOnePlaceFor(const Client& player) {
        // Befriends new players until one more would reach the limit: with a limit of 50 it would
        // stop at 49.
        server.Visit([&](World& world) {
            const auto most = static_cast<size_t>(Whole(world.Data("constants").at("max_friend_amount")));
            while (FriendsOf(world, player.Id).size() + 1 < most) Befriend(world, player.Id, world.AddPlayer());
        });
    }
    void BecomeFriends() {
        // Goes past the invitation. The news that this causes is read at once, so that tests find
        // only what they bring about themselves.
        server.Visit([this](World& world) { Befriend(world, ada.Id, ben.Id); });
        ada.News(101);
        ben.News(100);
    }

    // The server comes first, since both clients take its address and log in while they are
    // constructed.
    Server server{{}};
    Client ada{server, "Ada"};
    Client ben{server, "Ben"};
};

TEST_F(FriendsTest, FindAskAndAcceptEachOther) {
    // Capitals don't matter when a name is looked up: ben finds Ben.
    EXPECT_EQ(ada.Validate("ben"), New);
    EXPECT_EQ(ada.Validate("Ada"), Oneself);
    EXPECT_EQ(ada.Validate("nobody"), Unknown);
    const Json suggestions = ada.Call("friends", "getFriendSuggestions").at("data");
    EXPECT_EQ(suggestions.at(0).at("username"), "Ben") << "players come before neighbours";
    EXPECT_EQ(suggestions.at(1).at("username"), "Grandma Rose") << "whom everybody knows";

    EXPECT_EQ(ada.Call("friends", "createInviteByUsername", {"ben"}), true);
    EXPECT_EQ(ada.Validate("Ben"), Pending);
    EXPECT_EQ(ada.Call("friends", "createInviteByUsername", {"Ben"}), false);
    const std::vector<JsonObject> invitations = ben.News(100);
    ASSERT_THAT(invitations, SizeIs(1));
    EXPECT_EQ(Text(invitations[0], "username"), "Ada");
    EXPECT_THAT(ben.Friends(), IsEmpty()) << "asked only";

    const Json& id = invitations[0].at("id");
    EXPECT_EQ(ada.Call("friends", "acceptInvite", {id}).at("success"), false) << "it isn't hers";
    // Accepting twice succeeds twice, but must leave a single friendship and a single piece of
    // news.
    for (int repeated = 0; repeated < 2; ++repeated) {
        EXPECT_EQ(ben.Call("friends", "acceptInvite", {id}).at("success"), true);
    }
    EXPECT_THAT(ada.News(101), SizeIs(1));
    ASSERT_THAT(ada.Friends(), SizeIs(1));
    EXPECT_EQ(ada.Friends()[0].at("userId"), ben.Id);
    EXPECT_EQ(ben.Friends()[0].at("username"), "Ada");
    // Asks anew each time it is used, so it sees the change in Ada's park below.
    const auto buddy = [this] { return ben.Call("friends", "getBuddies").at("friends").at(0); };
    EXPECT_EQ(buddy().at("userId"), ada.Id);
    EXPECT_EQ(buddy().at("trading_possible"), true);
    server.Visit([this](World& world) { List(Object(world.GetPlayer(ada.Id).Change(), "park"), "buildings").clear(); });
    EXPECT_EQ(buddy().at("trading_possible"), false) << "she has no train any more";
    EXPECT_THAT(server.Problems(), IsEmpty());
}

TEST_F(FriendsTest, WhoWantsNoQuestionsMayStillAskOthers) {
    // Either setting alone is enough to keep questions away. It is turned on again at the end, or
    // the second round would start with both off.
    for (const char* wish : {"changeInvite", "changeFriendFeatureEnabled"}) {
        ada.Call("user", wish, {false});
        EXPECT_EQ(ben.Validate("Ada"), Unwanted) << wish;
        EXPECT_EQ(ada.Validate("Ben"), New) << wish;
        ada.Call("user", wish, {true});
    }
    ada.Call("user", "changeInvite", {false});
    ada.Call("friends", "createInviteByUsername", {"Ben"});
    EXPECT_EQ(ben.Validate("Ada"), New) << "She has asked him.";
}

TEST_F(FriendsTest, NobodyLooksLikeSomebodyElse) {
    // Two blanks here and one in ADA ROSE below: blanks in a row count as one.
    ada.Call("user", "changeUserName", {"Ada  Rose"});
    // Differences that are hard to see don't make a new name: capitals, a soft hyphen, wide blanks
    // and letters, a control character, and Cyrillic or Greek letters that look Latin. The last
    // three names show nothing, or accents without a letter, and are refused with the same answer.
    for (const char* name : {"ADA ROSE", "A\u00ADda Rose", "Ada\u3000 Rose", "Ada Rose\u200B", "\uFF21da Rose",
                             "Ada \x01Rose", "\u0410d\u0430 R\u03BFse", "\u3164", "\u2800\u2800", "\u0301\u0301"}) {
        EXPECT_EQ(ben.Call("user", "changeUserName", {name}).at("state"), "user_exists") << name;
    }
    // Names in other scripts stay possible, and an umlaut is a difference that counts.
    for (const char* name : {"Анна", "Том", "Νίκος", "ნინო", "Սона", "Ada Röse"}) {
        EXPECT_EQ(ben.Call("user", "changeUserName", {name}).at("username"), name);
    }
}

TEST_F(FriendsTest, BothHearOfItWhenTheyHaveAskedEachOther) {
    LeaveOnePlaceFor(ada);  // It is kept for him.
    // Removes the news about the players who filled her list, so that just the one about Ben is
    // left to count.
    ada.News(101);
    ada.Call("friends", "createInviteByUsername", {"Ben"});
    // His question crosses hers and is taken as the answer; nobody calls acceptInvite.
    ben.Call("friends", "createInviteByUsername", {"Ada"});
    for (Client* each : {&ada, &ben}) EXPECT_THAT(each->News(101), SizeIs(1)) << each->Name;
}

TEST_F(FriendsTest, WhoHasLeftTakesNobodysPlaceInTheList) {
    LeaveOnePlaceFor(ada);
    server.Visit([this](World& world) {
        const JsonObject first = TiesOf(world, ada.Id).front();
        Part(world, OtherOf(first, ada.Id), Whole(first, "id"));
        Befriend(world, ada.Id, world.AddPlayer());
        // The list was one short of the limit; one has left and two have come, so it is exactly
        // full with Ben. If the one who left still counted, there would be one too many.
        Befriend(world, ada.Id, ben.Id);
    });
    EXPECT_EQ(ada.Friends().back().at("username"), "Ben");
}

TEST_F(FriendsTest, AskEachOtherByMail) {
    ben.Call("user", "changeEmail", {"", "ben@example.org"});
    const auto send = [this](const char* address) { return ada.Call("friends", "sendInviteMail", {address}); };
    EXPECT_EQ(send("ben"), false) << "no address";
    EXPECT_EQ(send("nobody@example.org"), true) << "who plays is nobody's business";
    for (int repeated = 0; repeated < 2; ++repeated) EXPECT_EQ(send("ben@example.org"), true);
    EXPECT_THAT(ada.Friends(), IsEmpty()) << "she doesn't learn whose address it is";
    EXPECT_EQ(ada.Validate("Ben"), New);
    std::vector<JsonObject> asked = ben.News(100);
    ASSERT_THAT(asked, SizeIs(1));
    ben.Call("friends", "declineInvite", {asked[0].at("id")});
    // After a question by mail she isn't told that he declined, as that would show her that the
    // address belongs to a player.
    EXPECT_THAT(ada.News(102), IsEmpty());

    // Asked by mail and by name, Ben still sees one question, and accepting it makes one
    // friendship.
    send("ben@example.org");
    ada.Call("friends", "createInviteByUsername", {"Ben"});
    asked = ben.News(100);
    ASSERT_THAT(asked, SizeIs(1)) << "asked once";
    ben.Call("friends", "acceptInvite", {asked[0].at("id")});
    EXPECT_THAT(ada.Friends(), SizeIs(1));
}

TEST_F(FriendsTest, DeclineWithdrawAndPart) {
    ada.Call("friends", "createInviteByUsername", {"Ben"});
    EXPECT_EQ(ben.Call("friends", "declineInvite", {ben.News(100)[0].at("id")}), true);
    EXPECT_THAT(ada.News(102), SizeIs(1));

    ada.Call("friends", "createInviteByUsername", {"Ben"});
    // A question by name is in the asker's list at once, unlike one by mail, and removing it there
    // withdraws it.
    ada.Call("friends", "removeFriend", {ada.Friends()[0].at("id")});
    EXPECT_THAT(ben.News(100), IsEmpty()) << "taken back before he saw it";

    BecomeFriends();
    // Both sides know the friendship by the same id: Ben uses the one from Ada's list below.
    const Json id = ada.Friends()[0].at("id");
    ben.Call("friends", "updateFriendNote", {id, "likes lions"});
    EXPECT_EQ(ben.Friends()[0].at("note"), "likes lions");
    // This call writes the same note as updateFriendNote, and the control character is dropped
    // from it.
    ben.Call("friends", "updateNote", {id, "likes \x01zebras"});
    EXPECT_EQ(ben.Friends()[0].at("note"), "likes zebras");
    EXPECT_EQ(ada.Friends()[0].at("note"), "") << "notes are private";
    EXPECT_EQ(ada.Call("friends", "removeFriend", {id}), true);
    EXPECT_THAT(ada.Friends(), IsEmpty());
    EXPECT_EQ(ben.Friends()[0].at("state"), 2);
    EXPECT_EQ(ben.News(105)[0].at("users"), Json(JsonList{"Ada"}));
    EXPECT_EQ(ben.Validate("Ada"), Deleted) << "which can be mended";
}

TEST_F(FriendsTest, HelpEachOtherAndHearOfItWhenAllIsDone) {
    EXPECT_TRUE(ada.Call("friends", "jobDone", {ben.Id, 0, 0, 10}).as_object().contains("exception"));
    BecomeFriends();
    // The count is the total for the day, not an addition, and stops at the 10 jobs there are.
    // Each job brings 4 XP: 4 jobs give 16, 4 again give nothing, and 1000 counts as 10, so the 6
    // new ones give 24.
    const auto help = [this](int count) { return ada.Call("friends", "jobDone", {ben.Id, 0, 0, count}); };
    EXPECT_EQ(help(4).at("granted_xp").at("xp_granted"), 16);
    EXPECT_EQ(help(4).at("granted_xp").at("xp_granted"), 0) << "done before";
    EXPECT_THAT(ben.News(104), IsEmpty()) << "there may be more to come";
    const Json done = help(1000);
    EXPECT_EQ(done.at("granted_xp").at("xp_granted"), 24);
    EXPECT_EQ(done.at("jobs_open"), 0);
    EXPECT_EQ(ada.Call("friends", "getStars"), 0.5);
    EXPECT_EQ(ada.Call("Payment", "completeFriendJobs", {ben.Id}).at("result"), 1) << "nothing left to pay for";
    EXPECT_EQ(ben.Friends()[0].at("friend_collected_star"), true);
    EXPECT_EQ(ben.News(104)[0].at("users"), Json(JsonList{JsonObject{{"count", 0.5}, {"username", "Ada"}}}));
    const auto today = [this](const char* which) {
        return ada.Call("friends", "getFriendJobsLog", {ben.Id}).at(0).at(which);
    };
    EXPECT_EQ(today("jobs_done"), 10);
    EXPECT_EQ(today("jobs_done_player"), false) << "Ben has done nothing for her";

    // The next day the jobs are open again, and help that was told already isn't told twice. Ben
    // has half a star as well, though he has done no job himself yet.
    server.AdvanceTime(SecondsOfDay);
    EXPECT_THAT(ben.News(104), IsEmpty());
    EXPECT_EQ(ben.Call("friends", "getStars"), 0.5);
    EXPECT_EQ(ada.Friends()[0].at("jobs_open"), 10);

    const Json before = ben.Call("user", "getBalance").at("balance_premium");
    // Ben pays instead of doing the jobs. The log then counts them as done by him, while Ada's own
    // count for the new day is still 0.
    const Json bought = ben.Call("Payment", "completeAllFriendJobs");
    EXPECT_EQ(bought.at("data").at("stars"), 0.5);
    EXPECT_EQ(Whole(bought.at("balance").at("balance_premium")), Whole(before) - 3) << "for one friend";
    EXPECT_EQ(ben.Call("friends", "getFriends", {50, 0}).at("friend_jobs"), 0);
    EXPECT_EQ(today("jobs_done"), 0);
    EXPECT_EQ(today("jobs_done_player"), true);
}

TEST_F(FriendsTest, BringEveryThirdStarACardThatCountsOnce) {
    server.Visit([this](World& world) { world.GetPlayer(ada.Id).Change()["stars"] = 3; });
    const Json news = ada.Call("user", "getNotifications");
    // Searched by hand, since News would mark the offer as fetched at once, and the card would be
    // there before the first count.
    const auto offer = std::ranges::find(news.as_array(), 103, [](const Json& each) { return Whole(each.at("type")); });
    ASSERT_NE(offer, news.as_array().end());
    const JsonList cards = offer->at("params").at("cards").as_array();
    ASSERT_THAT(cards, SizeIs(3));
    const int64_t before = CountCards(ada, cards[0]);
    // With null as the choice, the first of the three cards is handed out. The second call must
    // change nothing, or repeating a request would bring another card.
    for (int repeated = 0; repeated < 2; ++repeated)
        ada.Call("user", "setNotificationFetched", {offer->at("id"), nullptr});
    EXPECT_EQ(CountCards(ada, cards[0]), before + 1);
    EXPECT_THAT(ada.News(103), IsEmpty());
}

TEST_F(FriendsTest, BringAnimalsThatNeedNoHouseOfTheirOwn) {
    server.Visit([this](World& world) {
        JsonObject& player = world.GetPlayer(ada.Id).Change();
        // 60 stars make the 20 offers expected below, one for every third star.
        player["stars"] = 60;
        Object(player, "level")["xp"] = 13000;
        List(Object(player, "cards"), "library").clear();  // No aquariums and the like.
    });
    const std::vector<JsonObject> offers = ada.News(103);
    ASSERT_THAT(offers, SizeIs(20));
    server.Visit([&](World& world) {
        // An animal lives outside if some card of the type enclosure shares a category bit with
        // it. All cards of the game are searched, not those of the player.
        const auto livesOutside = [&world](const JsonObject& animal) {
            return std::ranges::any_of(Cards(world), [&animal](const Json& home) {
                return home.at("type") == "enclosure" && (Whole(home.at("category")) & Whole(animal, "category")) != 0;
            });
        };
        for (const JsonObject& offer : offers) {
            const JsonObject& card = *FindCard(world, Whole(offer.at("cards").at(0)));
            EXPECT_TRUE(Text(card, "type") != "animal" || livesOutside(card)) << Text(card, "name");
        }
    });
}

TEST_F(FriendsTest, WriteToEachOther) {
    enum { Sent = 1, UnknownRecipient = 2, NotSent = 3, BlockedByOther = 4, TooMany = 6, Again = 7, Ignored = 8 };
    EXPECT_EQ(ada.Write("ben", "How are\nyou? <b>\x1B"), Sent);
    // The same text to the same person is refused, which is why the loop at the end numbers its
    // letters.
    EXPECT_EQ(ada.Write("ben", "How are\nyou? <b>\x1B"), Again);
    EXPECT_EQ(ada.Write("nobody", "?"), UnknownRecipient);
    // Control characters are dropped, so nothing of this letter is left to send. Line breaks and
    // angle brackets stay, as the text that Ben reads shows.
    EXPECT_EQ(ada.Write("Ben", "\x01"), NotSent);
    EXPECT_EQ(ben.Call("friends", "getUnreadMessageCount"), 1);
    const Json box = ben.Call("friends", "getMessages", {0, 0});
    ASSERT_EQ(box.at("total"), 1);
    // Opening the letter is what marks it as read: the count of unread ones goes from 1 to 0.
    const Json letter = ben.Call("friends", "getMessage", {box.at("data").at(0).at("id")});
    EXPECT_EQ(letter.at("data"), "How are\nyou? <b>");
    EXPECT_EQ(letter.at("sender"), "Ada");
    EXPECT_EQ(ben.Call("friends", "getUnreadMessageCount"), 0);
    EXPECT_TRUE(ada.Call("friends", "getMessage", {letter.at("id")}).as_object().contains("exception")) << "not hers";
    // The only parameter is itself a list of ids, hence a list within a list. What Ben deletes
    // stays in Ada's outbox.
    ben.Call("friends", "deleteMessages", JsonList(1, JsonList{letter.at("id")}));
    EXPECT_EQ(ben.Call("friends", "getMessages", {4, 0}).at("total"), 0);
    EXPECT_EQ(ada.Call("friends", "getOutboxMessages", {4, 0}).at("data").at(0).at("receiver"), "Ben");

    ada.Call("friends", "createInviteByUsername", {"Ben"});
    EXPECT_EQ(ben.Call("ignore", "createIgnoreByUsername", {"ada"}).at("success"), true);
    EXPECT_THAT(ben.News(100), IsEmpty()) << "what she has asked before";
    EXPECT_EQ(ben.Call("ignore", "createIgnoreByUsername", {"nobody"}).at("success"), false);
    EXPECT_EQ(ada.Write("ben", "Hello?"), BlockedByOther);
    EXPECT_EQ(ben.Write("ada", "No."), Ignored);
    EXPECT_EQ(ada.Validate("ben"), Blocked);
    // The entry belongs to the player, not to the name: after she changes it, his list shows the
    // new one.
    ada.Call("user", "changeUserName", {"Ada Lovelace"});
    const Json ignored = ben.Call("ignore", "getIgnores", {10, 0}).at("data").at(0);
    EXPECT_EQ(ignored.at("username"), "Ada Lovelace");
    EXPECT_EQ(ben.Call("ignore", "removeIgnore", {ignored.at("id")}), true);
    int64_t result = Sent;
    // Writes until the server refuses, and the first refusal has to be the one for too many
    // letters. That is why Ben has to stop ignoring her before.
    for (int each = 0; result == Sent; ++each) result = ada.Write("ben", "Letter " + std::to_string(each));
    EXPECT_EQ(result, TooMany);
}

// The answer is lost, and the client asks again; or the server refuses.
TEST_F(FriendsTest, GiveEachPresentOnce) {
    constexpr int Zebra = 103;
    constexpr int64_t PriceOfTwo = 460;
    BecomeFriends();
    const int64_t before = CountCards(ben, Zebra);
    const Json coins = ada.Call("user", "getBalance").at("balance");
    // The call takes effect, but its answer is dropped. The client repeats it under the same id,
    // 900, and the server has to recognise it: two zebras for 460 coins, not four for 920.
    server.AddFault({.Kind = FaultKind::Lose, .Call = "Payment.buyGiftCardForFriend"});
    EXPECT_TRUE(ada.Post(900, "Payment", "buyGiftCardForFriend", {Zebra, ben.Id, 2}).is_null());
    const Json answer = ada.Post(900, "Payment", "buyGiftCardForFriend", {Zebra, ben.Id, 2}, true);
    EXPECT_EQ(answer.at("result").at("balance").at("balance"), Whole(coins) - PriceOfTwo);
    EXPECT_EQ(CountCards(ben, Zebra), before + 2);
    EXPECT_THAT(ben.News(122), SizeIs(1));

    // This time the call fails on the server, and neither cards nor coins may change.
    server.AddFault({.Kind = FaultKind::Exception, .Call = "Payment.buyGiftCardForFriend"});
    ada.Call("Payment", "buyGiftCardForFriend", {Zebra, ben.Id, 2});
    EXPECT_EQ(CountCards(ben, Zebra), before + 2);
    EXPECT_EQ(ada.Call("user", "getBalance").at("balance"), Whole(coins) - PriceOfTwo);
}

// --- Neighbours, whom the server plays

TEST_F(FriendsTest, HearFromNeighboursAfterAWhile) {
    constexpr int64_t Minute = 60;
    ada.Call("user", "getNotifications");
    ada.Call("friends", "createInviteByUsername", {"Zoë"});
    ada.Write("Zoë", "Are you there?");
    EXPECT_THAT(ada.News(101), IsEmpty());
    ada.Call("friends", "createInviteByUsername", {"Grandma Rose"});
    ada.Call("friends", "createInviteByUsername", {"Wombat_77"});
    server.AdvanceTime(5 * Minute);
    EXPECT_THAT(ada.News(101), SizeIs(2));
    EXPECT_EQ(Text(ada.News(102).at(0), "username"), "Wombat_77") << "who is far above her";
    EXPECT_THAT(ada.News(100), SizeIs(1)) << "another one has asked by himself";
    const auto writers = [this] {
        std::vector<std::string> senders;
        const Json letters = ada.Call("friends", "getMessages", {10, 0}).at("data");
        for (const Json& letter : letters.as_array()) senders.push_back(Text(letter.at("sender")));
        return senders;
    };
    EXPECT_THAT(writers(), ElementsAre("Zoë")) << "New players have no button for friends.";
    // At level 3 the letter of Grandma Rose comes too. It stands before the older one of Zoë, as
    // the newest is first.
    server.Visit([this](World& world) { Object(world.GetPlayer(ada.Id).Change(), "level")["xp"] = ExperienceOf(3); });
    ada.Call("user", "getNotifications");
    server.AdvanceTime(Minute);
    EXPECT_THAT(writers(), ElementsAre("Grandma Rose", "Zoë"));
}

TEST_F(FriendsTest, AreNotAskedAgainByWhomTheyHaveDeclined) {
    ada.Call("user", "getNotifications");
    std::set<std::string> asked;
    for (int day = 0; day < 30; ++day) {
        ada.Call("user", "getStartData");
        for (const JsonObject& invitation : ada.News(100)) {
            // insert tells whether the name is new, so this fails when somebody asks a second time
            // within the 30 days.
            EXPECT_TRUE(asked.insert(Text(invitation, "username")).second) << Text(invitation, "username");
            ada.Call("friends", "declineInvite", {invitation.at("id")});
        }
        server.AdvanceTime(SecondsOfDay);
    }
    EXPECT_THAT(asked, SizeIs(testing::Gt(2)));
}

// A month in which the player looks in every day.
TEST_F(FriendsTest, HaveNeighboursWhoHelpButNeverOverrunThem) {
    server.Visit([this](World& world) {
        // With all neighbours as friends at once, too much help, mail or presents would show in
        // the numbers below.
        for (const Json& neighbour : Neighbours(world)) Befriend(world, ada.Id, Whole(neighbour.at("id")));
        ParkOf(world, ada.Id);
        JsonObject& park = Object(world.GetPlayer(ada.Id).Change(), "park");
        // Without enclosures there is no place for cards whose type starts with enclosure_, which
        // is what the loop checks.
        for (const char* list : {"enclosures", "animals"}) park[list] = JsonList();
    });
    std::map<int64_t, int> news;
    for (int day = 0; day < 30; ++day) {
        ada.Call("user", "getStartData");
        const Json today = ada.Call("user", "getNotifications");
        for (const Json& each : today.as_array()) {
            ++news[Whole(each.at("type"))];
            const JsonObject& parameters = each.at("params").as_object();
            // Offers for stars keep their cards under another name than the rest. News without a
            // list of cards passes with nothing to check.
            const Json& cards = Member(parameters, Whole(each.at("type")) == 103 ? "cards" : "card");
            server.Visit([&](World& world) {
                for (const Json& card : cards.is_array() ? cards.as_array() : JsonList()) {
                    const std::string type = Text(*FindCard(world, Whole(card)), "type");
                    EXPECT_FALSE(type.starts_with("enclosure_")) << "Nowhere is a place for it.";
                }
            });
            // Fetched each day, so that nothing is counted again on the next.
            ada.Call("user", "setNotificationFetched", {each.at("id"), nullptr});
        }
        server.AdvanceTime(SecondsOfDay);
    }
    EXPECT_THAT(news[104], testing::AllOf(testing::Gt(20), testing::Le(30))) << "help, told once a day";
    EXPECT_THAT(news[120], testing::AllOf(testing::Gt(3), testing::Le(30))) << "presents";
    EXPECT_THAT(news[103], testing::Gt(3)) << "cards for stars";
    const Json letters = ada.Call("friends", "getMessages", {10, 0}).at("total");
    EXPECT_THAT(Whole(letters), testing::AllOf(testing::Gt(3), testing::Le(31)));
    EXPECT_THAT(server.Problems(), IsEmpty());

    server.AdvanceTime(100 * SecondsOfDay);
    EXPECT_THAT(ada.News(120), SizeIs(testing::Le(1))) << "whoever is away isn't showered with presents";
}

}  // namespace

}  // namespace DevServer
