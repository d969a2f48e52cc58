/*
 * Plays a picture contest through the game's windows against a development server, with a second
 * client that looks at the list and votes. The fixture prepares both accounts and the server's
 * answers before the game starts, and its helpers chain the taps for opening the contest, taking a
 * picture and closing it. Tests then let calls fail, come late or return something else, or change
 * the server's state and clock, and check what the player sees. Others deal with the picture
 * cache, banners and high scores.
 */
#include <gtest/gtest.h>

#include <boost/json/serialize.hpp>

#include "backend/UserService.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "engine/app/Application.h"
#include "engine/device/Http.h"
#include "engine/draw/Renderer.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/ScrollView.h"
#include "park/view/InputManager.h"
#include "social/highscores/HighscoreManager.h"
#include "social/voting/PictureCache.h"
#include "social/voting/VotingManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/popups/BannerNotification.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {
namespace {

// Ada plays, and Ben is at the same back end with a client of his own.
class VotingGameTest : public testing::Test {
protected:
    // Ben's client logs in as both players, Ada first, which creates the account the game will
    // find and leaves the client logged in as Ben. The experience, too, has to be there before the
    // game starts. The two faults for the topic are used up in order: the first question is
    // dropped, and the next is answered with water.
    VotingGameTest() {
        for (const auto& [device, name] : {std::pair("test-device", "Ada"), std::pair("other-device", "Ben")}) {
            ben.LogIn(device);
            ben.Call("user", "changeUserName", {name});
        }
        game.Server.Visit([](DevServer::World& world) {
            for (const int64_t player : world.Players()) {
                DevServer::Object(world.GetPlayer(player).Change(), "level")["xp"] = DevServer::ExperienceOf(9);
            }
        });
        // With -1 this holds until the faults are cleared, so a test that needs news has to clear
        // them.
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change,  // Nothing new gets in the way.
                              .Call = "user.getNotifications",
                              .Times = -1,
                              .Message = "[]"});
        game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = "voting.getTopic"});
        game.Server.AddFault(
            {.Kind = DevServer::FaultKind::Change, .Call = "voting.getTopic", .Message = R"({"topic": "water"})"});
        game.Start();
        game.Until("the contest", [&] { return contest.VotingEnabled(); });
    }
    void OpenContest() {
        game.TapText("Trophies");
        game.Tap("ContestButton");
    }
    // Needs the contest window open and ends as soon as the picture is on its way, so callers
    // still have to wait for the outcome.
    void TakePicture() {
        game.Tap("NewImageButton");
        game.UntilShown("ShutterButton");
        EXPECT_FALSE(game.Shows("MainMenu")) << "it would be in the picture";
        game.Until("a park without signs", [&] { return !game.Service<InputManager>().IsDefaultInputMode(); });
        game.Tap("ShutterButton");
        game.Type("VotingSharePopup/Input", "Look!");
        game.Tap("VotingSharePopup/ShareButton");
    }
    void ClosePicture() {
        game.Tap("ScreenshotRatingPopup/CloseButton");
        game.UntilGone("ScreenshotRatingPopup");
    }
    // Searches the first 100 entries of the list; an empty object means the name isn't among them.
    DevServer::JsonObject SeenByBen(const std::string& name) {
        const DevServer::Json pictures = ben.Call("voting", "getTopList", {0, 100});
        for (const DevServer::Json& picture : pictures.as_array()) {
            if (DevServer::Text(picture.at("username")) == name) return picture.as_object();
        }
        return {};
    }

    Game game;
    Caller ben{game.Server.Address()};
    // Bound before the game starts and still used after Restart, so the service has to live
    // through both.
    VotingManager& contest = game.Service<VotingManager>();
};

TEST_F(VotingGameTest, APictureOfTheParkTakesPart) {
    OpenContest();
    TakePicture();
    game.Expect("VotingTitleLabel", "Your zoo is in!");
    EXPECT_TRUE(game.Get<Engine::Image>("ScreenshotRatingPopup/ScreenshotPreviewTexture").GetSprite());
    game.Expect("MessageLabel", "Look!");
    EXPECT_TRUE(game.Shows("MainMenu"));
    EXPECT_TRUE(contest.HasImage());
    const DevServer::JsonObject seen = SeenByBen("Ada");
    ASSERT_FALSE(seen.empty());
    ben.Call("voting", "voteScreenshot", {seen.at("user_id"), 2});
    ClosePicture();

    OpenContest();
    game.Tap("ContinueButton");
    game.Tap("OwnImageButton");
    game.Expect("UpperInfoLabel", "Stars: 2");
    ClosePicture();
    game.Tap("NewImageButton");
    game.Until("a warning", [&] { return game.ShowsTextWith("A new one replaces it"); });
}

TEST_F(VotingGameTest, APageThatComesLateDoesntTakeThePlaceOfTheNext) {
    OpenContest();
    game.Tap("TopVotes");
    game.UntilShown("VotingHighscoreEntry");
    const std::string best = game.Read("VotingHighscoreEntry/LowerLabel");
    // The delay falls on the next page's list. The first page, asked for after it, arrives before
    // it, and the 6 seconds leave room for the late answer to come and be ignored.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "voting.getTopList", .Seconds = 3});
    game.Tap("NextPageButton");
    game.Tap("TopVotes");
    game.Wait(6);
    EXPECT_EQ(game.Read("PageLabel"), "1");
    EXPECT_EQ(game.Read("VotingHighscoreEntry/LowerLabel"), best);
}

TEST_F(VotingGameTest, VotesCountOnceAndFailedOnesDont) {
    OpenContest();
    game.Tap("TopVotes");
    game.Tap("VotingHighscoreEntry");
    const std::string before = game.Read("UpperInfoLabel");
    const auto usable = [this] { return game.Get<Engine::Button>("ScreenshotRatingPopup/VoteButton").Usable(); };
    // The fault is spent on the first vote. It has to leave no trace, neither in the label nor on
    // the button, before the second one counts.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Exception, .Call = "voting.voteScreenshot"});
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Tap("StandardNotification/PopupButton");
    game.Until("the vote is taken back", [&] { return usable() && game.Read("UpperInfoLabel") == before; });
    game.Wait(1);
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Expect("VotingTitleLabel", "Thank you for your vote!");
    EXPECT_FALSE(usable());
    EXPECT_NE(game.Read("UpperInfoLabel"), before);
}

TEST_F(VotingGameTest, AVoteForAPictureThatCameByItselfShowsInTheList) {
    OpenContest();
    game.Tap("TopVotes");
    game.UntilShown("VotingHighscoreEntry");
    // Read before the vote, so the label must show one more than this: 12 votes would become 13.
    // The changed answer makes the picture that comes by itself the same as the first in the list.
    const DevServer::Json best = ben.Call("voting", "getTopList", {0, 1}).at(0);
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "voting.getRandomScreenshot",
                          .Message = boost::json::serialize(best)});
    game.Tap("VotingHighscoreWindow/VoteButton");
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Expect("VotingHighscoreEntry/MiddleLabel", std::to_string(DevServer::Whole(best.at("votes")) + 1));
    game.Expect("VotingHighscoreEntry/ButtonLabel", "Voted");
}

TEST_F(VotingGameTest, WhenARoundEndsTheNextOneIsShown) {
    OpenContest();
    TakePicture();
    ClosePicture();
    OpenContest();
    game.Tap("TopVotes");
    const int64_t round = contest.Round();
    game.Tap("VotingHighscoreEntry");
    game.UntilShown("ScreenshotRatingPopup");
    // Round is the time at which the round ends. The offset puts the server's clock one second
    // past it: with the end at 1000 and the clock at 400 it grows by 601, and the clock reads
    // 1001.
    game.Server.Visit([&](DevServer::World& world) { world.TimeOffset += round - world.Now() + 1; });
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Until("the reason", [&] { return game.ShowsTextWith("This picture is no longer in the contest."); });
    game.Tap("StandardNotification/PopupButton");
    game.Until("the next round", [&] { return contest.Round() > round; });
    ClosePicture();
    EXPECT_FALSE(contest.HasImage());
    game.Tap("VotingHighscoreEntry");
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Wait(1);
    game.Expect("VotingTitleLabel", "Thank you for your vote!");
}

TEST_F(VotingGameTest, AnUploadThatFailsIsToldAndDoesntCount) {
    // Refused once: the game must not count the picture, and the text she typed is still there, so
    // sharing again needs no new picture.
    game.Server.AddFault(
        {.Kind = DevServer::FaultKind::Change, .Call = "voting.uploadScreenshot", .Message = R"({"result": false})"});
    OpenContest();
    TakePicture();
    game.Until("the truth", [&] { return game.ShowsTextWith("Your picture didn't arrive"); });
    EXPECT_FALSE(contest.HasImage());
    game.TapText("OK");
    game.Expect("VotingSharePopup/Input", "Look!");
    game.Tap("VotingSharePopup/ShareButton");
    game.Expect("VotingTitleLabel", "Your zoo is in!");
}

TEST_F(VotingGameTest, APictureThatTakesLongDisturbsNobody) {
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "voting.uploadScreenshot", .Seconds = 4});
    OpenContest();
    TakePicture();
    // She leaves the contest during the 4 seconds of the upload, so its success is told by a note
    // and must not open the picture over the shop.
    game.TapText("Shop");
    game.Until("the note", [&] { return game.ShowsText("Your zoo is in!"); });
    EXPECT_TRUE(game.Shows("ShopWindow"));
    EXPECT_FALSE(game.Shows("ScreenshotRatingPopup"));
}

TEST_F(VotingGameTest, AnotherPlayerOfTheDeviceHasNotTakenPart) {
    OpenContest();
    TakePicture();
    game.UntilShown("ScreenshotRatingPopup");
    ClosePicture();
    game.StartAsSomebodyElse();
    EXPECT_TRUE(contest.HasImage()) << "what the device remembers";
    // The new account gets the experience the first one had, as the fixture gave it only to those
    // that existed then. After the restart the back end's answer replaces what the device
    // remembers.
    SetExperience(game.Server, DevServer::ExperienceOf(9));
    game.Restart();
    game.Until("the back end's word", [&] { return !contest.HasImage(); });
}

TEST_F(VotingGameTest, ANewRoundIsAnnouncedOnce) {
    // 45 seconds. After 35 nothing has come; 15 more, 50 in all, pass in an open window, so the
    // popup is due but held back until shortly after the window closes. The 90 seconds at the end
    // are two such spans without a second popup.
    constexpr double Ticks = 15 * 3;
    game.Wait(Ticks - 10);
    EXPECT_FALSE(game.Shows("VotingTeaserPopup"));
    game.TapText("Trophies");
    game.Wait(15);
    game.Tap("AchievementWindow/CloseButton");
    game.Wait(1);
    EXPECT_FALSE(game.Shows("VotingTeaserPopup")) << "in front of the next tap";
    game.UntilPopup("VotingTeaserPopup");
    EXPECT_EQ(contest.GetTopic(), "water") << "the first question got lost";
    game.Tap("VotingTeaserPopup/VoteButton");
    game.UntilShown("ScreenshotRatingPopup");
    ClosePicture();
    game.Wait(2 * Ticks);
    EXPECT_FALSE(game.Shows("VotingTeaserPopup"));
    OpenContest();
    EXPECT_TRUE(game.ShowsTextWith("this round may get wet")) << "announcements are skipped, too";
}

TEST_F(VotingGameTest, WhoeverLeavesBeforeTheyHearOfARoundHearsOfItTheNextTime) {
    const auto isTold = [&] { return game.ShowsText("The picture contest"); };
    game.TapText("Trophies");
    game.Wait(60);
    game.Restart();
    game.Until("the banner", isTold);
    game.Until("its end", [&] { return !isTold(); });
    game.Restart();
    // Looks each second, since a banner that comes and goes would escape a single look at the end.
    for (int second = 0; second < 70; ++second) {
        game.Wait(1);
        ASSERT_FALSE(isTold()) << "whoever ignores it has seen it";
    }
}

TEST_F(VotingGameTest, WinnersHearOfItAndTheOthersOfTheirPlace) {
    game.Server.ClearFaults();
    for (const auto& [place, diamonds, text] :
         {std::tuple(23, 0, "Your picture came in at no. 23"),
          {2, 30, "No. 2 in the picture contest! The jury of all directors sends you 30 diamonds"}}) {
        game.Server.Visit([&](DevServer::World& world) {
            for (const int64_t player : world.Players()) {
                // The balance already contains the reward when the news arrives: 1204, then 1204 +
                // 30 = 1234. Adding the 30 once more on hearing of it would show 1,264.
                DevServer::Object(world.GetPlayer(player).Change(), "balance")["balance_premium"] = 1204 + diamonds;
                DevServer::Notify(world, player, DevServer::NotificationType::VotingReward,
                                  DevServer::JsonObject{{"position", place}, {"amount", diamonds}});
            }
        });
        game.Service<UserService>().getNotifications();
        game.Until(text, [&] { return game.ShowsTextWith(text); });
    }
    game.Expect("PremiumBalance/Value", "1,234");
}

TEST_F(VotingGameTest, PicturesAreDownloadedOnceAndMakeRoom) {
    auto& pictures = game.Service<PictureCache>();
    int downloads = 0;
    const std::string file = Engine::Picture(1200, 1000).EncodeJpeg(50);
    Engine::Application::Current().GetHttp().Answerer = [&](const Engine::HttpCall& call) {
        if (!call.Url.starts_with("picture")) return std::unique_ptr<Engine::HttpAnswer>();
        ++downloads;
        const bool isBroken = call.Url == "picture broken";
        return std::make_unique<Engine::HttpAnswer>(Engine::HttpAnswer{.Status = 200, .Body = isBroken ? "?" : file});
    };
    int received = 0;
    Engine::Object owner;
    // Only a picture 1200 wide counts, so nothing that comes of the broken one can.
    const auto count = [&](const TexturePointer& picture) { received += picture->Width() == 1200; };
    // Two requests for picture 0 share one download, and a third belongs to an object that dies
    // before the answer and gets none. That makes 2 received, and 2 downloads with the broken one.
    for (int time = 0; time < 2; ++time) pictures.Load(&owner, "picture 0", count);
    {
        const auto gone = std::make_unique<Engine::Object>();
        pictures.Load(gone.get(), "picture 0", count);
    }
    pictures.Load(&owner, "picture broken", count);
    game.Until("both answers", [&] { return received == 2; });
    pictures.Load(&owner, "picture 0", count);
    EXPECT_EQ(received, 3) << "within the call";
    constexpr int Many = 15;
    // After 15 more, 18 are received and 17 downloaded. They push picture 0 out to stay within the
    // limit, so asking for it starts download 18.
    for (int number = 1; number <= Many; ++number) pictures.Load(&owner, "picture " + std::to_string(number), count);
    game.Until("all", [&] { return received == 3 + Many; });
    EXPECT_LE(pictures.Bytes(), PictureCache::MostBytes);
    EXPECT_EQ(downloads, 2 + Many);
    pictures.Load(&owner, "picture 0", count);
    game.Until("it is loaded again", [&] { return downloads == 3 + Many; });
}

TEST_F(VotingGameTest, NothingCoversTheFinder) {
    game.Service<VotingManager>().TakeScreenshot();
    game.UntilShown("ShutterButton");
    game.Wait(1);
    // The banner is held back while the finder is open, not thrown away: it must appear once the
    // window is closed.
    game.Service<IMessageBus>().Publish(PraiseBanner(&game.Service<VotingManager>(), {.Title = "Well done"}));
    game.Wait(3);
    EXPECT_FALSE(game.ShowsText("Well done"));
    Navigator::Instance()->CloseCurrentWindow();
    game.Until("the praise", [this] { return game.ShowsText("Well done"); });
}

TEST_F(VotingGameTest, HighScoresTellHowThePlayerHasClimbed) {
    game.Server.AddFault({.Kind = DevServer::FaultKind::Drop, .Call = "shardHighscores.getTableForUser"});
    game.TapText("Trophies");
    game.Tap("HighscoreTab");
    game.Expect("RankIndicatorLabel", "+0");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Object(world.GetPlayer(world.Players().front()).Change(), "level")["xp"] = 1'000'000;
    });
    game.TapText("Trophies");
    game.Tap("HighscoreTab");
    game.Expect("TitleLabel", "You are number 1");
    // std::stoi accepts the leading plus of such a label, so +12 reads as 12.
    EXPECT_GT(std::stoi(game.Read("RankIndicatorLabel")), 1);

    auto& list = game.Get<Engine::ScrollView>("HighscoreWindow/List");
    list.SetOffset(list.Farthest());
    game.Service<HighscoreManager>().GetHighscoreTable();
    game.Wait(1);
    EXPECT_EQ(list.Offset().y, list.Farthest().y) << "the player looks at others";
}

// Stands outside the fixture because that gives the player a name. Voting works without one;
// taking a picture asks for it first and then goes on to the finder.
TEST(VotingNameTest, WhoHasNoNameYetVotesAndIsAskedBeforeThePicture) {
    Game game;
    game.Start();
    SetExperience(game.Server, DevServer::ExperienceOf(9));
    game.Service<VotingManager>().GetRandomScreenshot(true);
    game.Tap("ScreenshotRatingPopup/VoteButton");
    game.Wait(1);
    game.Expect("VotingTitleLabel", "Thank you for your vote!");
    game.Tap("ScreenshotRatingPopup/CloseButton");
    game.Service<VotingManager>().TakeScreenshot();
    game.Type("ChangeUserNameNotification/Input", "Ada");
    game.TapText("Continue");
    game.UntilShown("ShutterButton");
}

}  // namespace
}  // namespace Verantis::Pavilo
