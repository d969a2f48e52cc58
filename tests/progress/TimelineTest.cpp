/*
 * Checks that the timeline opens past the levels already reached, stays where the player has
 * scrolled to, and appears for a second player as well. Experience is set on the server, and the
 * restart brings it to the client.
 */
#include <gtest/gtest.h>

#include "cards/CardMessages.h"
#include "devserver/calls/Level.h"
#include "engine/widgets/ScrollView.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

using namespace Verantis;

TEST(Timeline, ShowsWhatLevelsBringAndStaysWhereThePlayerLooks) {
    Game game;
    game.Start();
    SetExperience(game.Server, DevServer::ExperienceOf(6));
    game.Restart();
    game.Tap("TimelineView/Arrow");
    game.Wait(1);
    auto& list = game.Get<Engine::ScrollView>("TimelineView/View");
    EXPECT_GT(list.Offset().y, 0) << "The player knows what the first levels have brought.";
    // Back to the top, so that the tap below finds a picture in view.
    list.SetOffset({});
    game.Tap("TimelineView/Picture");
    game.Until("what it is",
               [&] { return game.Shows("TimelineNotification") || game.Shows("TimelineCardPreviewNotification"); });
    game.ClosePopup();

    list.SetOffset({0, 300});
    Engine::Object news;
    // New cards make the list refresh, which must not move it.
    game.Service<Core::IMessageBus>().Publish(Pavilo::UserCardsUpdateRequired(&news));
    game.Wait(2);
    EXPECT_EQ(list.Offset().y, 300);

    // Escape may close the panel, but must not also bring up a notification.
    game.Press(Engine::Key::Escape);
    EXPECT_FALSE(game.Shows("TimelineView/Panel"));
    EXPECT_FALSE(game.Shows("StandardNotification"));
}

TEST(Timeline, TellsTheNextPlayerOfTheirOwnLevels) {
    Game game;
    game.Start();
    SetExperience(game.Server, DevServer::ExperienceOf(20));
    game.Restart();
    game.UntilShown("TimelineView/Arrow");
    // The second player is on a lower level than the first, whose progress must not hide the
    // arrow.
    game.StartAsSomebodyElse();
    SetExperience(game.Server, DevServer::ExperienceOf(6));
    game.Restart();
    game.UntilShown("TimelineView/Arrow");
}
