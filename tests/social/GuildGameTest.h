/*
 * Sets up what guild tests share: a fixture with two players, one played by the game client and
 * one by a bare caller, and helpers for news and tabs. The players' records are prepared on the
 * server before the game starts, so the client loads them as they are. Real news is replaced by an
 * empty list until a test asks for some through HearNews.
 */
#pragma once

#include <gtest/gtest.h>

#include <boost/json/serialize.hpp>

#include "backend/UserService.h"
#include "devserver/World.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Level.h"
#include "devserver/calls/Notifications.h"
#include "engine/widgets/Button.h"
#include "social/guilds/GuildManager.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"

// The player hears the news of this type, and no other.
inline void HearNews(Game& game, Verantis::Core::NotificationType type) {
    // A copy, so that leaving out the other types doesn't touch the player's record.
    DevServer::JsonList news;
    game.Server.Visit([&](DevServer::World& world) {
        news = DevServer::List(world.GetPlayer(world.Players().front()).Change(), "notifications");
    });
    DevServer::RemoveIf(news, [&](const DevServer::Json& each) { return DevServer::TypeOf(each.as_object()) != type; });
    // Drops all faults, also those a test has set itself. The fixture's empty list must go, or it
    // would compete with the new answer for the same call.
    game.Server.ClearFaults();
    game.Server.AddFault({.Kind = DevServer::FaultKind::Change,
                          .Call = "user.getNotifications",
                          .Times = -1,
                          .Message = boost::json::serialize(news)});
    game.Service<Verantis::Core::UserService>().getNotifications();
}

// Its tabs can be used when all is there that they show.
inline void UntilTabsAreUsable(Game& game) {
    game.Until("the tabs", [&] { return game.Get<Engine::Toggle>("GuildWindowBase/Tab").Usable(); });
}

// A player who may enter guilds, and another one who does what others do.
class GuildGameTest : public testing::Test {
public:
    static constexpr int Sheep = 111;

protected:
    GuildGameTest() {
        // The game's own player logs in first, which makes her the front of the server's list,
        // where HearNews looks for her.
        for (const auto& [device, name] : {std::pair("test-device", "Ada"), std::pair("other-device", "Ben")}) {
            Caller player(game.Server.Address());
            player.LogIn(device);
            player.Call("user", "changeUserName", {name});
            game.Server.Visit([&](DevServer::World& world) {
                DevServer::JsonObject& state = LastPlayer(world);
                DevServer::Object(state, "level")["xp"] = DevServer::ExperienceOf(6);
                DevServer::Object(state, "balance")["balance"] = 100'000;
                DevServer::AddCards(world, world.Players().back(), Sheep, 20);
            });
        }
        // The callers in the loop are gone by now, so Ben needs a login of his own.
        ben.LogIn("other-device");
        game.Server.AddFault({.Kind = DevServer::FaultKind::Change,  // No news gets between the player and the guild.
                              .Call = "user.getNotifications",
                              .Times = -1,
                              .Message = "[]"});
        game.Start();
        guilds = &game.Service<Verantis::Pavilo::GuildManager>();
    }
    void Found() {
        guilds->CreateGuild("The Herd", "dutch", Verantis::Pavilo::BuyOption::CreateGuild);
        game.TapText("Yes");
        game.Until("the praise", [&] { return game.ShowsText("Your guild is founded!"); });
        game.TapText("OK");
        // The members may arrive later than the guild, and tests may use both right away.
        game.Until("the members", [&] { return guilds->Guild && !guilds->Members.Members.empty(); });
    }

    Game game;
    // Needs the server's address, so it has to be declared after the game.
    Caller ben{game.Server.Address()};
    Verantis::Pavilo::GuildManager* guilds = nullptr;
};
