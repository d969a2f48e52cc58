/*
 * Checks the picture contest and the high scores with two players on one server. A picture is
 * uploaded with a signature, appears in the top list, collects points from votes and leaves the
 * list when the weekly round ends. The winner is then paid and moves to the winners' list, where
 * the picture can still be loaded. Tests act through calls and use Visit where many voters or
 * another level are needed.
 */
#include <gmock/gmock.h>

#include "devserver/Life.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Signature.h"
#include "devserver/voting/Contest.h"
#include "engine/data/Hash.h"
#include "engine/draw/Sprite.h"
#include "tests/devserver/Caller.h"

namespace DevServer {
using testing::HasSubstr;
using testing::StartsWith;

namespace {

constexpr int64_t Round = 7 * SecondsOfDay;

class VotingTest : public testing::Test {
protected:
    // A new player raised to level 9, since uploads are refused below a certain level. The id must
    // be known before the world is changed, so the calls come first.
    struct Client : Caller {
        Client(Server& server, const std::string& name) : Caller(server.Address()) {
            LogIn(name);
            Call("user", "changeUserName", {name});
            Id = Whole(Call("user", "getAccountSettings").at("id"));
            server.Visit(
                [this](World& world) { Object(world.GetPlayer(Id).Change(), "level")["xp"] = ExperienceOf(9); });
        }
        Json Upload(const std::string& picture, const std::string& salt = SignatureSalt) {
            // The signature is the SHA-1 of the player's id in digits, the Base64 text of the
            // picture and the salt, joined in this order. Another salt gives a wrong signature.
            const std::string hash = Engine::Hex(Engine::Sha1(std::to_string(Id) + picture + salt));
            // The spaces and the line break around the message are there to be trimmed: others
            // read "Look!".
            return Call("voting", "uploadScreenshot", {picture, " Look!\n", hash});
        }
        Json Find(const char* list, int64_t owner) {
            JsonList pictures = Call("voting", list, {0, 100}).as_array();
            const JsonObject* found = DevServer::Find(pictures, "user_id", owner);
            // Returns a copy, because found points into the local list. Null means that the owner
            // has no picture in it.
            return found ? Json(*found) : Json();
        }
        int64_t Diamonds() { return Whole(Call("user", "getBalance").at("balance_premium")); }
        int64_t Id = 0;
    };
    std::string Download(const Json& address) { return ada.Finish({.Url = Text(address)})->Bytes(); }

    // Twice as wide as the small picture the server makes from it, 1200 against 600.
    const std::string picture = Engine::Base64(Engine::Picture(1200, 675).EncodeJpeg(75));
    Server server{ServerOptions{}};
    Client ada{server, "Ada"};
    Client ben{server, "Ben"};
};

TEST_F(VotingTest, PlayersSeeEachOthersPicturesAndVoteOnce) {
    ASSERT_EQ(ada.Upload(picture).at("result"), true);
    Json seen = ben.Find("getTopList", ada.Id);
    EXPECT_EQ(seen.at("username"), "Ada");
    EXPECT_EQ(seen.at("message"), "Look!");
    EXPECT_EQ(Engine::Picture::Decode(Download(seen.at("imageData"))).Width, 1200);
    EXPECT_EQ(Engine::Picture::Decode(Download(seen.at("thumbnailData"))).Width, 600);

    EXPECT_EQ(ben.Call("voting", "voteScreenshot", {ada.Id, 3}), true);
    // Three votes that must not count: a second one for Ada, one for Ben himself and one for an
    // owner who has no picture. A vote that counts is answered with true, a refused one with an
    // object.
    for (const auto& [owner, points] : {std::pair(ada.Id, 3), {ben.Id, 3}, {int64_t{123'456}, 3}}) {
        EXPECT_TRUE(ben.Call("voting", "voteScreenshot", {owner, points}).is_object()) << owner << " counts no more";
    }
    seen = ben.Find("getTopList", ada.Id);
    EXPECT_EQ(seen.at("voted"), true);
    // One vote of 3 points gives 3, so the refused ones added nothing.
    EXPECT_EQ(seen.at("votes"), 3);
    // Whether somebody has voted depends on who asks.
    EXPECT_EQ(ada.Find("getTopList", ada.Id).at("voted"), false);
    // For an owner without a picture the answer is an entry with the id 0, not an error.
    EXPECT_EQ(ada.Call("voting", "getScreenshot", {ben.Id}).at("user_id"), 0);
}

TEST_F(VotingTest, WhatIsNoPictureOrNotSignedIsRefused) {
    const std::string text = Engine::Base64("no picture");
    // Halving 1200 by 1 for the small picture would leave half a row.
    const std::string strip = Engine::Base64(Engine::Picture(1200, 1).EncodeJpeg(75));
    EXPECT_EQ(ada.Upload(text).at("result"), false);
    EXPECT_EQ(ada.Upload(strip).at("result"), false) << "nothing of it would be left in the small one";
    EXPECT_EQ(ada.Upload(picture, "another salt").at("result"), false);
    // Comes last, as it lowers Ada's level for the rest of the test. The picture and signature are
    // good here, so the level alone is the reason for the refusal.
    server.Visit([this](World& world) { Object(world.GetPlayer(ada.Id).Change(), "level")["xp"] = 0; });
    EXPECT_EQ(ada.Upload(picture).at("result"), false) << "below the level";
    EXPECT_TRUE(ben.Find("getTopList", ada.Id).is_null());
}

TEST_F(VotingTest, ARoundPaysItsWinnersAndRemembersThem) {
    EXPECT_GE(ada.Call("voting", "getWinnersList", {0, 100}).as_array().size(), 9U)
        << "of rounds before the first player";
    ada.Upload(picture);
    server.Visit([this](World& world) {
        constexpr int64_t Fans = 100;
        // The votes go straight into the world, with ids from 1'000'000 up as voters. A hundred
        // times 3 makes 300 points, enough for the first place.
        for (int64_t fan = 0; fan < Fans; ++fan) EXPECT_TRUE(Vote(world, 1'000'000 + fan, ada.Id, 3));
    });
    // Read before time moves on, because the end of this round later serves as the date of the
    // win.
    const int64_t restart = Whole(ada.Call("voting", "getNextRestart"));
    const int64_t diamonds = ada.Diamonds();
    // Rounds last seven days, so a step of that length passes exactly one end of a round, wherever
    // in the round it starts.
    server.AdvanceTime(Round);
    EXPECT_THAT(boost::json::serialize(ada.Call("user", "getNotifications")), HasSubstr(R"("position":1,"amount":50)"));
    EXPECT_EQ(ada.Diamonds(), diamonds + 50);
    EXPECT_EQ(ada.Call("voting", "getNextRestart"), restart + Round);
    EXPECT_TRUE(ben.Find("getTopList", ada.Id).is_null()) << "a new round begins without the old pictures";
    // The newest winner stands first.
    const Json winner = ben.Call("voting", "getWinnersList", {0, 1}).at(0);
    EXPECT_EQ(winner.at("user_id"), ada.Id);
    EXPECT_EQ(winner.at("date"), restart);
    // A JPEG file begins with these two bytes.
    EXPECT_THAT(Download(winner.at("imageData")), StartsWith("\xFF\xD8"));
    // Ada has no picture in the second round, so her balance must stay as it is.
    server.AdvanceTime(Round);
    EXPECT_EQ(ada.Diamonds(), diamonds + 50) << "once";
}

// Ada and Ben have equal experience and so share one place. The row for it tells how many players
// are there.
TEST_F(VotingTest, HighScoresShowWhoSharesAPlace) {
    const Json table = ada.Call("shardHighscores", "getTableForUser");
    JsonList rows = table.at("table").as_array();
    const JsonObject* own = Find(rows, "position", table.at("currentPosition"));
    ASSERT_TRUE(own);
    EXPECT_EQ(own->at("points"), ExperienceOf(9));
    EXPECT_GE(Whole(own->at("usersOnLevel")), 2) << "Ben has as many";
    // Positions must rise from row to row. Two rows with the same position would mean that players
    // with equal points were listed separately.
    int64_t position = 0;
    for (const Json& row : rows) {
        EXPECT_GT(Whole(row.at("position")), position);
        position = Whole(row.at("position"));
    }
}

}  // namespace

}  // namespace DevServer
