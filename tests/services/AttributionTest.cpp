/*
 * Checks what the attribution service hears: nothing before the player allows it, then the
 * installation once, then later events. The tests give or withdraw permission and track events on
 * the client, then read on the server what has arrived. UntilHeard compares the whole list, so an
 * event too many or in the wrong order keeps it waiting.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "devserver/World.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "services/IMobileAppTrackingManager.h"
#include "services/consent/SDKConsentManagementModule.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using Events = IMobileAppTrackingManager::Events;

class AttributionTest : public testing::Test {
protected:
    AttributionTest() { game.Start(); }

    void Allow(bool allowed) {
        game.Service<Tessaly::SDKConsentManagementModule>().SetUserHasAllowedToTrack(Tessaly::SDKIdentifier::Tally,
                                                                                     allowed);
    }
    void Track(Events event, const TrackedDetails& details = {}) {
        game.Service<IMobileAppTrackingManager>().TrackEvent(event, details);
    }
    // What the service has heard: "level1 12", with the level that came along.
    std::vector<std::string> Heard() {
        std::vector<std::string> events;
        game.Server.Visit([&](DevServer::World& world) {
            for (const auto& event : DevServer::List(world.GetShared("attribution").Change(), "events")) {
                const auto& fields = event.as_object();
                // Checked at each reading, so every event on the list has to carry the game and a
                // user.
                EXPECT_EQ(DevServer::Text(fields, "parameter_gameID"), "82");
                EXPECT_GT(DevServer::Whole(fields, "parameter_userID"), 0);
                const std::string level = DevServer::Text(fields, "parameter_value");
                // The level follows after a space, the revenue directly: "money1" and "0.99 EUR"
                // become "money10.99 EUR". The price of 990000 micros is 0.99.
                events.push_back(DevServer::Text(fields, "event") + (level.empty() ? "" : " " + level) +
                                 DevServer::Text(fields, "revenue"));
            }
        });
        return events;
    }
    void UntilHeard(const std::vector<std::string>& events) {
        game.Until(testing::PrintToString(events), [&] { return Heard() == events; });
    }
    Game game;
};

TEST_F(AttributionTest, HearsOfTheInstallationOnceAndOfWhatFollowsWhileItIsAllowed) {
    Track(Events::TutorialDone);  // Nothing is allowed yet.
    Allow(true);
    // The tutorial, tracked too early, is not sent belatedly.
    UntilHeard({"start1"});
    Track(Events::LevelUp, {.NewLevel = 12});
    UntilHeard({"start1", "level1 12"});
    Track(Events::Payment, {.Paid = {.Id = "diamonds_1", .Currency = "EUR", .PriceMicros = 990000}});
    UntilHeard({"start1", "level1 12", "money10.99 EUR"});

    game.Restart();
    Allow(false);
    Track(Events::TutorialDone);
    game.Wait(5);
    // Still three: the restart hasn't reported the installation again, and nothing was sent once
    // permission was gone.
    EXPECT_EQ(Heard().size(), 3U);
}

TEST_F(AttributionTest, TriesTheInstallationAgainWhenNobodyHasHeardIt) {
    game.Server.AddFault({.Kind = DevServer::FaultKind::Status, .Call = "attribution/event", .Times = 2, .Code = 503});
    Allow(true);
    // The first two tries are answered with 503. After 50 seconds none has succeeded, so nothing
    // may be noted as tracked; within the 80 after that the third has to get through.
    game.Wait(50);
    EXPECT_FALSE(Application::Current().GetSettings().Has("tallyInstallTracked"));
    game.Wait(80);
    UntilHeard({"start1"});
    EXPECT_TRUE(Application::Current().GetSettings().Has("tallyInstallTracked"));
}

}  // namespace
}  // namespace Verantis::Pavilo
