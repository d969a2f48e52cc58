/*
 * Plays one small park through levels 3 and 4 and follows the menu buttons and their "New!" mark.
 * Experience is changed on the server first and the client refreshes afterwards, so the buttons
 * are seen to follow the level. Each restart then shows whether the client remembers what has been
 * tapped.
 */
#include <gmock/gmock.h>

#include "backend/ILevel.h"
#include "core/Initializer.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/OpenView.h"

using namespace Verantis;

TEST(LaterMenuButtons, AppearWithTheirLevelAndSayThatTheyAreNew) {
    Game game({.Park = "small"});
    game.Start();
    EXPECT_TRUE(game.ShowsText("Shop"));
    EXPECT_FALSE(game.ShowsText("Friends"));
    EXPECT_FALSE(game.ShowsText("Guild"));
    SetExperience(game.Server, DevServer::ExperienceOf(3));
    game.Service<Core::IUserLevelProvider>().RefreshLevel();
    game.Until("the button", [&] { return game.ShowsText("Friends"); });
    Core::OpenView(game.Service<Core::IMessageBus>(), "FriendsWindow");  // As news do.
    game.UntilShown("FriendsWindow");
    EXPECT_FALSE(game.ShowsText("Guild"));
    EXPECT_TRUE(game.ShowsText("New!")) << "nobody has tapped the cards";

    game.Restart();
    EXPECT_TRUE(game.ShowsText("New!"));
    game.TapText("Cards");

    const Engine::Object listener;  // News of the time away bring experience while the park is still loading.
    // Subscribed before the restart, so that the refresh falls into the loading itself. If the
    // level seen then were taken for a new one, the mark on the tapped cards would be back.
    game.Service<Core::IMessageBus>().Subscribe<Core::AllInitializedMessage>(
        &listener, [&](const auto&) { game.Service<Core::IUserLevelProvider>().RefreshLevel(); });
    game.Restart();
    EXPECT_FALSE(game.ShowsText("New!"));

    SetExperience(game.Server, DevServer::ExperienceOf(4));
    game.Service<Core::IUserLevelProvider>().RefreshLevel();
    game.Until("the trophies", [&] { return game.ShowsText("New!"); });
    game.Restart();
    game.TapText("Trophies");
    EXPECT_FALSE(game.ShowsText("New!")) << "trade, of the same level, says nothing";
}
