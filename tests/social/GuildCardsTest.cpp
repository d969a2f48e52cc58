/*
 * Runs the game client against a development server and checks that a guild's animals, money and
 * contest scores come out right on both sides. The tests change and read the server's state
 * directly through Server.Visit, and drive the client either by taps and typed text or by calling
 * GuildManager. Answers reach the client some time after a call, so steps wait with Until, Expect
 * or UntilGone before later ones build on them. The fixture's counts of animals and coins are the
 * starting point from which the expected numbers are worked out.
 */
#include <gtest/gtest.h>

#include <thread>

#include "cards/ICardManager.h"
#include "devserver/Life.h"
#include "devserver/Players.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/guilds/Contests.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Slider.h"
#include "social/guilds/GuildManager.h"
#include "social/guilds/GuildService.h"
#include "tests/social/GuildGameTest.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;
using DevServer::Whole;

namespace {

// A card missing from the library counts as 0, so callers can compare the result with a client's
// count whether or not there is an entry.
int64_t CardsOf(DevServer::World& world, int64_t player, int64_t card) {
    for (const DevServer::Json& held : world.GetPlayer(player).Read().at("cards").at("library").as_array()) {
        if (Whole(held.at("id")) == card) return Whole(held.at("count"));
    }
    return 0;
}

// The player leads a guild of her own. Both have animals for the contest that began last.
class GuildCardsTest : public testing::Test {
protected:
    // The order matters: the login gives the server a player whose record can be edited, and the
    // game starts after guild, animals and faults are in place, so it loads the finished state.
    GuildCardsTest() {
        Caller player(game.Server.Address());
        player.LogIn("test-device");
        game.Server.Visit([this](DevServer::World& world) {
            // The login just above put her at the end of the list.
            me = world.Players().back();
            DevServer::JsonObject& state = world.GetPlayer(me).Change();
            DevServer::Object(state, "account")["username"] = "Ada";
            DevServer::Object(state, "account")["username_validated"] = true;
            DevServer::Object(state, "level")["xp"] = DevServer::ExperienceOf(6);
            // Ten days back makes the guild older than the contests it is to join. A contest that
            // began before its guild is refused, which another test brings about by moving this
            // date to now.
            DevServer::Guild guild = DevServer::Guild::Found(world,
                                                             {{"name", "The Herd"},
                                                              {"language", "english"},
                                                              {"founder", me},
                                                              {"balance", Treasury},
                                                              {"balance_premium", Treasury},
                                                              {"points", DevServer::PointsOfGuildLevel(10)}},
                                                             world.Now() - int64_t{10} * DevServer::SecondsOfDay);
            guild.Join(me, DevServer::Rank::Leader);
            // The tests join the first contest of the client's list, so the animal has to come
            // from the front of the server's list as well. Otherwise the gifts would be of the
            // wrong kind.
            animal = static_cast<int>(DevServer::RunningContests(world, world.Now()).front().Animal);
            guild.AddCards(animal, AnimalsOfGuild);
            DevServer::AddCards(world, me, animal, AnimalsOfPlayer);
            // The player's share is read back instead of taken as 20, so that animals of this kind
            // she may have had before are part of the total.
            animals = AnimalsOfGuild + CardsOf(world, me, animal);
        });
        // An empty list in place of the real news keeps popups from covering what the tests tap.
        // HearNews later puts another answer in its place.
        game.Server.AddFault(
            {.Kind = FaultKind::Change, .Call = "user.getNotifications", .Times = -1, .Message = "[]"});
        game.Start();
        guilds = &game.Service<GuildManager>();
        // Tests use guilds->Guild and Contests.front() without asking whether they are there, so
        // both have to be loaded before a test begins.
        game.Until("the contests", [&] { return guilds->Guild && !guilds->Contest.Contests.empty(); });
    }

    // Calls something while the back end misbehaves in every way.
    void Try(const std::string& call, const std::function<void()>& act, const std::function<bool()>& agree) {
        using enum FaultKind;
        // The action runs once per kind, nine times in all, with None as the undisturbed case.
        // Whoever calls this needs enough animals or offers for nine runs. Waiting for agreement
        // after each run keeps the aftermath of one fault out of the next.
        for (const FaultKind fault : {None, Lose, Refuse, Exception, Cut, Garbage, Twice, Drop, Delay}) {
            if (fault != None) game.Server.AddFault({.Kind = fault, .Call = call});
            act();
            game.Until("agreement after " + call + " and " + Engine::EnumName(fault), agree);
        }
    }
    // Changes the server's record alone. A test that needs the client to know the new rank has to
    // have the guild fetched again, for example with GetGuildDetail. The player must be a member,
    // as the entry found is used unchecked.
    void SetRank(const char* rank) {
        game.Server.Visit([&](DevServer::World& world) {
            (*DevServer::Guild(world, guilds->Guild->Id).FindMember(me))["rank"] = rank;
        });
    }
    // Waits until the popup has gone, so that the next tap can't land on it.
    void Confirm() {
        game.TapText("OK");
        game.UntilGone("StandardNotification");
    }
    // Can be called again while the window is open; then it just changes the tab.
    void OpenTab(const std::string& tab) {
        if (!game.Shows("GuildWindowBase")) game.TapText("Guild");
        UntilTabsAreUsable(game);
        game.TapText(tab);
    }

    // A guild has 50 places at first, so these 30 leave room for 20 more. The tests of the slider
    // and of the ranks count on that.
    static constexpr int AnimalsOfGuild = 30;
    static constexpr int AnimalsOfPlayer = 20;
    // Stands for coins and diamonds alike. It has to stay below the 3,000,000 diamonds that one
    // test tries in vain to spend.
    static constexpr int Treasury = 1'000'000;
    Game game;
    // Belongs to the game and is set after its start. The tests that restart the game don't use it
    // afterwards.
    GuildManager* guilds = nullptr;
    int64_t me = 0;
    int animal = 0;
    int64_t animals = 0;  // Of both.
};

TEST_F(GuildCardsTest, AContestThatOthersHaveJoinedIsAnnounced) {
    game.Server.AdvanceTime(DevServer::SecondsOfDay);
    game.Server.Visit([this](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        // Joined in the server's state and not through the client, so to the client it looks like
        // the doing of another member.
        DevServer::JoinContest(guild, me, DevServer::RunningContests(world, world.Now()).front().Id);
    });
    guilds->GetContests();
    const auto isTold = [&] { return game.ShowsTextWith("and win an animal!"); };
    game.Wait(40);
    EXPECT_FALSE(isTold()) << "after the news of the start";
    game.TapText("Trophies");
    game.Wait(10);
    game.Restart();      // Before its turn.
    game.TapText("OK");  // The news of the night.
    game.Until("the news", isTold);
    game.Until("their end", [&] { return !isTold(); });
    game.Restart();
    // Looks every second, because a message that comes and goes would slip through one long wait.
    // The earlier restart came before the announcement, this one after it, so it must not come
    // again.
    for (int second = 0; second < 70; ++second) {
        game.Wait(1);
        ASSERT_FALSE(isTold()) << "once more";
    }
}

TEST_F(GuildCardsTest, WhoeverLeadsAloneHearsOfRacesAndOfAnimalsThatWait) {
    game.Until("the offer", [&] { return game.ShowsText("A race for your guild?"); });
    game.TapText("Have a look");
    game.Tap("JoinContestButton");
    game.TapText("Yes");
    game.UntilShown("DonateToContestButton");
    // After two and a quarter days the contest still runs, while the guild's animals haven't been
    // sent. The three days used in another test would end it.
    game.Server.AdvanceTime(2 * DevServer::SecondsOfDay + DevServer::SecondsOfDay / 4);
    game.Restart();
    game.TapText("OK");
    game.Until("the reminder", [&] { return game.ShowsText("Your guild's animals want to run!"); });
    game.TapText("Have a look");
    game.UntilShown("DonateToContestButton");
}

TEST_F(GuildCardsTest, AGuildSeesWhichContestsBeganBeforeIt) {
    game.Server.Visit([this](DevServer::World& world) {
        // With the founding moved to now, the contests already running began before the guild did.
        world.GetShared("guilds/" + std::to_string(guilds->Guild->Id)).Change()["created"] = world.Now();
    });
    OpenTab("Contest");
    game.Until("one for new guilds", [&] { return guilds->Contest.Contests.size() == 4; });
    game.TapText(GuildContest::GetContestName(guilds->Contest.Contests.back()));
    game.Until("a grey button", [&] { return game.Get<Engine::Button>("JoinContestButton").OutOfReach; });
    // A button out of reach is grey but still takes the tap, and answers with the reason. One that
    // isn't Usable is a different case.
    game.Tap("JoinContestButton");
    EXPECT_TRUE(game.ShowsText("Too late for this one"));
}

TEST_F(GuildCardsTest, NoCardIsLostOrDoubledWhateverTheBackEndAnswers) {
    const CardPointer own = game.Service<ICardManager>().GetCard(animal);
    guilds->JoinContest(guilds->Contest.Contests.front());
    game.Until("a contest", [&] { return guilds->Contest.CurrentContest() != nullptr; });

    // Holds when client and server name the same counts and no animal has appeared or vanished.
    // With 20 and 30 at first, a gift of one makes 19 + 31, and two sent to the contest make 19 +
    // 29 + 2, which is 50 each time. A call that fails altogether agrees as well; one that is half
    // done doesn't.
    const auto animalsAgree = [&] {
        bool same = false;
        game.Server.Visit([&](DevServer::World& world) {
            const DevServer::Guild guild(world, guilds->Guild->Id);
            // Released animals are in nobody's count any more, so the guild's log has to tell how
            // many there were.
            int64_t released = 0;
            for (const DevServer::Json& entry : guild.Read().at("log").as_array()) {
                if (entry.at("type") == "release_animal") released += Whole(entry.at("params").at("amount"));
            }
            const VOGuildContestEntry* contest = guilds->Contest.CurrentContest();
            same = contest && own->Count() == CardsOf(world, me, animal) &&
                   guilds->GetCardAmount(animal) == guild.CountCards(animal) &&
                   own->Count() + guilds->GetCardAmount(animal) + contest->Score + released == animals;
        });
        return same;
    };
    Try(
        "guild.donateCard", [&] { guilds->DonateCard(animal, 1); }, animalsAgree);
    Try(
        "guild.donateToContest", [&] { guilds->DonateToContest(animal, 2); }, animalsAgree);
    Try(
        "guild.releaseCard", [&] { guilds->ReleaseCard(animal, 1); }, animalsAgree);
    // Eight points are four gifts of two. It is a lower bound, since some faults may keep a gift
    // from counting, but it rules out that the sums agreed merely because nothing ever happened.
    EXPECT_GE(guilds->Contest.CurrentContest()->Score, 8);

    // Each card is sold only once.
    std::vector<CardPointer> offered = game.Service<ICardManager>().GetGuildCards();
    const auto purchasesAgree = [&] {
        bool same = false;
        game.Server.Visit([&](DevServer::World& world) {
            const DevServer::Guild guild(world, guilds->Guild->Id);
            // Works out what must be left from the cards the server says the guild has. A card for
            // 500 diamonds, say, leaves 999,500 diamonds and 1,000,000 coins; a client that shows
            // anything else has paid twice or not at all.
            int64_t coins = Treasury;
            int64_t diamonds = Treasury;
            same = true;
            for (const CardPointer& card : game.Service<ICardManager>().GetGuildCards()) {
                const int64_t bought = guild.CountCards(card->Id);
                (card->Price.Kind == Verantis::Core::Currency::Premium ? diamonds : coins) -=
                    bought * card->Price.Price;
                same = same && bought <= 1 && guilds->GetCardAmount(card->Id) == bought;
            }
            same = same && guilds->Guild->Balance == coins && guilds->Guild->BalancePremium == diamonds;
        });
        return same;
    };
    // Takes another card for each try, so that a purchase that went through isn't asked for again.
    // The list must hold at least nine cards, one for each kind of fault.
    const auto buyNext = [&] {
        guilds->BuyGuildCard(offered.back());
        offered.pop_back();
    };
    Try("Shop.buyCard", buyNext, purchasesAgree);
}

TEST_F(GuildCardsTest, AContestIsARaceWithOnesOwnAnimals) {
    OpenTab("Contest");
    game.UntilShown("JoinContestButton");
    EXPECT_FALSE(game.Get<Engine::Button>("JoinContestButton").OutOfReach);
    game.Tap("JoinContestButton");
    game.TapText("Yes");

    game.Tap("DonateToGuildButton");
    game.Type("AmountInput", "5");
    game.Tap("DonateButton");
    game.Until("35 animals", [&] { return guilds->GetCardAmount(animal) == AnimalsOfGuild + 5; });
    game.Tap("DonateAnimalsPopup/CloseButton");
    game.UntilGone("DonateAnimalsPopup");

    game.Tap("ToShopButton");
    game.Tap("ShopWindow/CloseButton");
    game.UntilShown("DonateToContestButton");

    game.Tap("DonateToContestButton");
    // The field starts with all the guild has, 30 + 5.
    EXPECT_EQ(game.Read("AmountInput"), "35");
    game.Type("AmountInput", "12");
    game.Tap("OkayButton");
    game.Expect("CurrentContestInventoryLabel", "In the contest: 12");
    game.Expect("CurrentContestGuildInventoryLabel", "In the guild: 23");
    game.Expect("GuildContestHighscoreEntry/PointsLabel", "12");
    game.Expect("OwnPlaceLabel", "Your guild is in the lead!");

    game.Type("FilterInput", "nobody");
    game.Press(Engine::Key::Return);
    game.UntilGone("GuildContestHighscoreEntry");
    EXPECT_TRUE(game.Shows("NothingFound"));
    // Long enough for the client to refresh by itself, which must not bring the other guilds back
    // into the filtered list.
    game.Wait(15);
    EXPECT_FALSE(game.Shows("GuildContestHighscoreEntry")) << "Whoever looks for a guild stays there.";
    game.Tap("DonateToContestButton");
    game.Type("AmountInput", "1");
    game.Tap("OkayButton");
    // The gift clears the filter, so the guild's own entry is back, now with 12 + 1 points.
    game.Expect("GuildContestHighscoreEntry/PointsLabel", "13");
    game.Expect("OwnPlaceLabel", "Your guild is in the lead!");
    EXPECT_EQ(game.Read("FilterInput"), "");

    // It ends while the player is still counting: the client knows when,
    game.Tap("DonateToContestButton");
    game.UntilShown("OkayButton");
    // Only the client's copy is changed: it believes the time is up while the server's contest
    // goes on. GetContests below brings the true remaining time back.
    for (VOGuildContestEntry& contest : guilds->Contest.Contests) contest.SetDurationDelta(0);
    game.Tap("OkayButton");
    game.Until("the bad news", [&] { return game.ShowsTextWith("The contest is over"); });
    Confirm();
    guilds->GetContests();
    game.Until("the contest", [&] { return guilds->Contest.CurrentContest()->DurationDelta() > 0; });

    // Fetched while there is still a current contest to ask for its reward. Below, the contest is
    // over and another has to be chosen.
    const CardPointer prize = game.Service<ICardManager>().GetCard(guilds->Contest.CurrentContest()->RewardCardId);
    EXPECT_EQ(guilds->Contest.GetReward(1).CardAmount, 2);
    EXPECT_EQ(guilds->Contest.GetReward(99).CardAmount, 1);
    const int before = prize->Count();

    // and if it doesn't, the back end does.
    game.Server.AdvanceTime(3 * DevServer::SecondsOfDay);
    game.Tap("DonateToContestButton");
    game.Tap("OkayButton");
    game.Until("the choice of another contest", [&] { return game.Shows("SelectContest"); });
    // Of 35 animals 13 went into the contest and stay there, so 22 are left. The gift that came
    // too late must not cost any.
    game.Until("the animals to be back", [&] { return guilds->GetCardAmount(animal) == 22; });
    Confirm();

    // The fixture has silenced the news, so the end of the contest has to be let through. The
    // guild was in the lead, hence the two cards of first place.
    HearNews(game, Verantis::Core::NotificationType::GuildContestEnded);
    game.Until("the prize", [&] { return game.ShowsTextWith("Your prize: 2x"); });
    game.Until("its cards", [&] { return prize->Count() == before + 2; });
}

TEST_F(GuildCardsTest, WhoLeadsSendsGivenAnimalsToTheStart) {
    game.Server.Visit([this](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        // A leader other than the player, whom the server moves by itself. She is the one to send
        // the animals off once the player is a mere member.
        guild.Join(DevServer::PlayerCalled(world, "Grandma Rose"), DevServer::Rank::Leader);
        DevServer::JoinContest(guild, me, DevServer::RunningContests(world, world.Now()).front().Id);
        // Empties the guild's stock of this kind, so that the labels below show just what the
        // player gives.
        guild.AddCards(animal, -AnimalsOfGuild);
    });
    SetRank(DevServer::Rank::Member);
    OpenTab("Contest");
    const std::string all = std::to_string(game.Service<ICardManager>().GetCard(animal)->Count());
    game.Tap("DonateToGuildButton");
    game.Type("AmountInput", all);
    game.Tap("DonateButton");
    game.Until("thanks", [&] { return game.Shows("BannerNotification") && game.ShowsText("Thank you!"); });
    game.Expect("CurrentContestGuildInventoryLabel", "In the guild: " + all);
    game.Tap("DonateToGuildButton");  // Others wouldn't count.
    game.Until("why not", [&] { return game.ShowsTextWith("You have no grown-up animal of this kind"); });
    game.ClosePopup();
    // Nobody taps anything here: as the server's time goes on, the other leader puts the given
    // animals into the contest.
    game.Server.AdvanceTime(15);
    game.Expect("CurrentContestInventoryLabel", "In the contest: " + all);
}

TEST_F(GuildCardsTest, TheSliderEndsWhereTheGuildHasNoMoreRoom) {
    auto& cards = game.Service<ICardManager>();
    // With 30 more the player has at least 50, so it is the guild's room, 50 - 30 = 20, that
    // limits the slider and not her own stock.
    cards.AddCard(*cards.GetCard(animal), AnimalsOfGuild);
    OpenTab("Animals");
    game.Tap("GuildInventoryViewModel/DonateButton");
    game.Expect("GuildRoomLabel", "Room for more animals: 20");
    game.Get<Engine::Slider>("AmountSlider").SetValue(1);
    EXPECT_EQ(game.Read("AmountInput"), "20");
    // Typing may go past the end of the slider. The number stays as typed, and the objection comes
    // with the button.
    game.Type("AmountInput", "21");
    EXPECT_EQ(game.Read("AmountInput"), "21");
    game.Tap("DonateAnimalsPopup/DonateButton");
    game.Until("the objection", [&] { return game.ShowsText("No room"); });
}

TEST_F(GuildCardsTest, WhatOthersGiveDisturbsNobody) {
    game.Server.Visit([this](DevServer::World& world) {
        DevServer::Guild guild(world, guilds->Guild->Id);
        int kinds = 0;
        for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
            // Gives one animal each of up to 14 kinds, enough for a second page. Even with the
            // five that follow, the guild has at most 30 + 14 + 5 = 49 and stays within its 50
            // places.
            if (card->Type == CardType::Animal && ++kinds < 15) guild.AddCards(card->Id, 1);
        }
    });
    OpenTab("Animals");
    game.Tap("GuildInventoryViewModel/NextButton");
    game.Wait(1);
    game.Tap("GuildInventoryViewModel/DonateButton");
    game.Type("AmountInput", "");
    // Read here and not taken as 30, since this kind may be among those that just got one more.
    const int before = guilds->GetCardAmount(animal);
    game.Server.Visit(
        [this](DevServer::World& world) { DevServer::Guild(world, guilds->Guild->Id).AddCards(animal, 5); });
    // Nothing is asked for, so the new count has to come with the client's own refresh, while the
    // popup is open and its field empty.
    game.Wait(13);
    EXPECT_EQ(guilds->GetCardAmount(animal), before + 5);
    EXPECT_EQ(game.Read("AmountInput"), "") << "She is about to type.";
    game.Tap("DonateAnimalsPopup/CloseButton");
    game.UntilGone("DonateAnimalsPopup");
    // The first page has no way back, so a usable button means that the second one is still shown.
    EXPECT_TRUE(game.Get<Engine::Button>("GuildInventoryViewModel/PrevButton").Usable()) << "The page stays open.";
}

TEST_F(GuildCardsTest, MembersWhoGiveAtOnceLoseNothing) {
    constexpr int Times = 8;
    constexpr int Coins = 100;
    const CardPointer own = game.Service<ICardManager>().GetCard(animal);
    const int before = own->Count();
    Caller ben(game.Server.Address());
    ben.LogIn("other-device");
    int64_t other = 0;
    game.Server.Visit([&](DevServer::World& world) {
        other = world.Players().back();
        DevServer::Guild(world, guilds->Guild->Id).Join(other, DevServer::Rank::Coleader);
        DevServer::AddCards(world, other, animal, Times);
        for (const int64_t player : {me, other}) {
            // Just enough for eight payments of 100, so a payment taken twice would leave too
            // little for the last one.
            DevServer::Object(world.GetPlayer(player).Change(), "balance")["balance"] = Times * Coins;
        }
    });
    // This thread uses Ben's caller alone and leaves the game to the test's own thread. It refers
    // to local variables, so it has to be joined before the test ends.
    std::thread bensHands([&] {
        for (int i = 0; i < Times; ++i) {
            ben.Call("guild", "donateCard", {animal, 1});
            ben.Call("guild", "payMoney", {Coins, "default"});
        }
    });
    for (int i = 0; i < Times; ++i) {
        guilds->DonateCard(animal, 1);
        game.Service<GuildService>().payMoney(Coins, "default");
        game.Step();
    }
    bensHands.join();
    constexpr int Given = AnimalsOfGuild + 2 * Times;
    // Asks for the inventory again on each try, because Ben's gifts are not the client's own
    // doing. It ends at 30 + 16 = 46 animals and 1,001,600 coins.
    game.Until("all animals and coins", [&] {
        guilds->GetInventory();
        game.Wait(0.5);
        return guilds->GetCardAmount(animal) == Given && own->Count() == before - Times &&
               guilds->Guild->Balance == Treasury + 2 * Times * Coins;
    });

    // Ben is quicker: what the player still sees has left the guild.
    guilds->JoinContest(guilds->Contest.Contests.front());
    game.Until("a contest", [&] { return guilds->Contest.CurrentContest() != nullptr; });
    // Leaves one of 46 animals. The client hasn't heard of it and tries to send all 46, which must
    // be refused as a whole: the score stays 0 and the last animal stays in the guild.
    ben.Call("guild", "releaseCard", {animal, Given - 1});
    guilds->DonateToContest(animal, Given);
    Confirm();
    game.Until("the last animal", [&] { return guilds->GetCardAmount(animal) == 1; });
    EXPECT_EQ(guilds->Contest.CurrentContest()->Score, 0);
}

TEST_F(GuildCardsTest, WhatARankMayNotDoIsExplained) {
    OpenTab("Animals");
    game.Expect("InventoryFillProgressBar", "30 / 50");
    game.Tap("RemoveButton");
    // The amount starts at 1, so one tap makes it 2 and leaves 28 of 30.
    game.Tap("IncreaseAmountButton");
    game.Tap("OkayButton");
    game.Expect("InventoryFillProgressBar", "28 / 50");
    game.TapText("More room");
    game.Tap("PurchaseButton");
    game.Until("a stable", [&] { return guilds->Guild->MaxStorage > 50; });
    game.Until("a word about it", [&] { return game.ShowsText("New for your guild!"); });
    // Asks twice, as a double tap would, and has to get a single message: closing it once is
    // enough below. The callback must not run, since the price is beyond the treasury.
    for (int taps = 0; taps < 2; ++taps) {
        guilds->SpendTreasury({.Price = 3'000'000, .Kind = Verantis::Core::Currency::Premium}, [] { ADD_FAILURE(); });
    }
    game.Until("the price", [&] { return game.ShowsTextWith("This costs 3,000,000 diamonds"); });
    game.Tap("StandardNotification/CloseButton");
    game.UntilGone("StandardNotification");

    SetRank(DevServer::Rank::Junior);
    guilds->GetGuildDetail();
    game.Until("a new rank", [&] { return guilds->Guild->Rank == DevServer::Rank::Junior; });
    game.Wait(1);  // Nobody buys twice by accident.
    game.Tap("PurchaseButton");
    Confirm();
    OpenTab("Overview");
    // Three taps lead to the fourth page, where the offer of more places is found.
    for (int page = 1; page < 4; ++page) game.Tap("Members/NextButton");
    game.TapText("More places");
    game.UntilShown("GuildShopViewModel");
    EXPECT_TRUE(game.Get<Engine::Toggle>("CategoryTab").Value()) << "of all that is for members";
    OpenTab("Animals");
    game.Tap("DonateButton");
    game.Until("the reason", [&] { return game.ShowsTextWith("Juniors can't give animals yet"); });
    Confirm();
    EXPECT_FALSE(game.Get<Engine::Button>("RemoveButton").Usable());
    OpenTab("Contest");
    game.UntilShown("JoinContestButton");
    EXPECT_FALSE(game.Get<Engine::Button>("JoinContestButton").Usable());
}

}  // namespace
