/*
 * Checks the reminders shown while the player is away. The park has a building that will soon be
 * ready, and the fixture collects log lines that begin with "[Reminder]". The tests pause the
 * application, let time pass and look at what was logged.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "services/settings/ISettingsManager.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

class RemindersTest : public PlayedPark {
protected:
    RemindersTest() {
        Start([](JsonObject& park, DevServer::World& world) {
            // Ready after 60 seconds, so the waits of 70 pass that moment.
            park.at("buildings").as_array().front().as_object()["completion_time"] = world.Now() + 60;
            LastPlayer(world).at("account").as_object().erase("pushNotificationFilter");  // Nobody has chosen yet.
        });
        log = Logged().Connect([this](auto, const std::string& text, const auto&) {
            if (text.starts_with("[Reminder]")) shown.push_back(text);
        });
    }
    // `shown` goes before the game of the base class does, so the handler has to be removed first.
    ~RemindersTest() override { log.Disconnect(); }
    static void GoAway(bool away) { Application::Current().Paused(away); }

    Connection log;
    std::vector<std::string> shown;
};

TEST_F(RemindersTest, TellWhoIsAwayThatABuildingIsReady) {
    GoAway(true);
    game.Wait(70);
    EXPECT_THAT(shown, testing::ElementsAre(testing::HasSubstr("The building is ready")));
    GoAway(false);
}

TEST_F(RemindersTest, AreForgottenWhenThePlayerIsBackOrDoesNotWantThem) {
    GoAway(true);
    GoAway(false);
    // The building is ready within this time, but the return has already cancelled its reminder.
    game.Wait(70);
    EXPECT_THAT(shown, testing::IsEmpty());
}

TEST_F(RemindersTest, KeepQuietAboutWhatIsSwitchedOff) {
    // News about buildings falls under Employees, so this one switch is enough to silence it.
    game.Service<ISettingsManager>().SetWantsMessages(PushNotificationsFilter::Employees, false);
    GoAway(true);
    game.Wait(70);
    EXPECT_THAT(shown, testing::IsEmpty());
    GoAway(false);
}

}  // namespace
}  // namespace Verantis::Pavilo
