/*
 * Runs the notification manager against a development server in the same process and checks which
 * popups the player gets to see. A test registers handlers, puts notifications into the server's
 * world with Notify and calls Poll, which triggers a request and returns the texts shown since.
 * The handlers turn a notification into a popup whose content is its text, so the texts tell both
 * choice and order. Server, run and manager are shared by the steps of a test, which lets it check
 * what the manager remembers from one answer to the next.
 */
#include "backend/IUserManager.h"
#include "core/SimTickMessage.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "engine/widgets/Input.h"
#include "tests/backend/BackendRun.h"
#include "ui/popups/BackendNotificationManager.h"
#include "ui/popups/Popups.h"

using namespace Verantis::Core;
using testing::ElementsAre;

namespace {

class BackendNotificationsTest : public testing::Test {
protected:
    // The manager is initialized before the login, and the tests that restart the game keep to the
    // same order.
    BackendNotificationsTest() {
        manager.Initialize();
        LogIn("first");
    }
    void LogIn(const std::string& device) {
        run.Get<IUserManager>().Login(device, "English");
        run.Until([&] { return run.LoggedIn; });
    }
    // Addresses whoever is logged in at the moment, so the device chosen in LogIn decides who
    // receives it.
    void Notify(NotificationType type, const std::string& text) {
        const int player = run.Get<IUserManager>().User()->Id;
        server.Visit([&](DevServer::World& world) { DevServer::Notify(world, player, type, {{"text", text}}); });
    }
    // A popup that says what the notification says.
    static NotificationConfig Popup(const VOBackendNotification& notification, PopupPriority priority) {
        auto data = std::make_shared<INotificationData>();
        data->Content = notification.Params["text"].Text();
        data->Priority = priority;
        return {{}, {}, data};
    }
    // What the next answer brings.
    std::vector<std::string> Poll() {
        bool answered = false;
        const auto answer =
            run.Get<UserService>().getNotifications.OnComplete.Connect(&run, [&](const auto&) { answered = true; });
        run.Get<IMessageBus>().Publish(SimTickMessage(&run));
        run.Until([&] { return answered; });
        // The callback refers to the local answered, so it must be disconnected before this method
        // returns. The connection is const, hence the copy.
        Engine::Connection(answer).Disconnect();
        return run.TakeTexts();
    }

    // The order of these members matters: the run is built on the server and the manager is
    // fetched from the run. The constructor's body uses all three.
    DevServer::Server server{{}};
    BackendRun run{server};
    BackendNotificationManager& manager =
        dynamic_cast<BackendNotificationManager&>(run.Get<IBackendNotificationManager>());
};

TEST_F(BackendNotificationsTest, ReachTheirFeatureOnceTheMostImportantFirst) {
    std::vector<int> ids;
    std::vector<std::string> invitations;
    // Three kinds get a popup handler, invitations get a list handler that receives them together,
    // and type 999 gets none. The handler that throws and the type nobody knows come before others
    // in the list, so they must not keep the rest from being told.
    manager.AddNotificationHandler(NotificationType::BreedingFinished, [](const auto& notification) {
        return Popup(notification, PopupPriority::PriorityBreeding);
    });
    manager.AddNotificationHandler(NotificationType::PaymentSuccessful, [&](const auto& notification) {
        ids.push_back(notification.Id);
        return Popup(notification, PopupPriority::PriorityError);
    });
    manager.AddNotificationHandler(NotificationType::FreeCards,
                                   [](const auto&) -> NotificationConfig { throw std::runtime_error("no"); });
    manager.AddListHandler(NotificationType::GuildInvitation, [&](const auto& all) {
        for (const auto& one : all) invitations.push_back(one.Params["text"].Text());
    });
    Notify(NotificationType::FreeCards, "a feature that fails");
    Notify(NotificationType::BreedingFinished, "young lions");
    Notify(static_cast<NotificationType>(999), "nobody's");
    Notify(NotificationType::GuildInvitation, "Lions");
    Notify(NotificationType::GuildInvitation, "Tigers");
    Notify(NotificationType::PaymentSuccessful, "diamonds");
    // The error priority puts the diamonds first although they were announced last.
    EXPECT_THAT(Poll(), ElementsAre("diamonds", "young lions"));
    EXPECT_THAT(invitations, ElementsAre("Lions", "Tigers"));
    EXPECT_THAT(Poll(), ElementsAre()) << "the back end lists them until they are fetched";

    bool fetched = false;
    Engine::Input& input = run.Application.GetInput();
    input.KeyDown(Engine::Key::Escape);
    run.Step();
    // Only a request is started here; the callback comes with its answer, so fetched must outlive
    // the wait below.
    manager.SetNotificationFetched(ids.at(0), {}, &run, [&] { fetched = true; });
    EXPECT_LT(input.LastDeed(), 0) << "Reading is no deed.";
    run.Until([&] { return fetched; });
}

TEST_F(BackendNotificationsTest, AreNotToldAnyMoreWhenTheyWereTakenBack) {
    manager.AddNotificationHandler(NotificationType::TradeOffer,
                                   [](const auto& notification) { return Popup(notification, {}); });
    int forgotten = 0;
    run.Get<IMessageBus>().Subscribe<NewsReadMessage>(&run, [&](const auto&) { ++forgotten; });
    Notify(NotificationType::TradeOffer, "a lion for an elephant");
    EXPECT_THAT(Poll(), ElementsAre("a lion for an elephant"));
    Poll();
    EXPECT_EQ(forgotten, 0);
    DevServer::JsonList news;
    // Swaps the player's list with news, which starts out empty: the first visit takes the
    // notifications away and the second puts the same ones back.
    const auto exchange = [&](DevServer::World& world) {
        DevServer::List(world.GetPlayer(world.Players().back()).Change(), "notifications").swap(news);
    };
    server.Visit(exchange);
    Poll();
    Poll();
    // Two answers without the offer bring one message in total, not one for each answer.
    EXPECT_EQ(forgotten, 1);
    server.Visit(exchange);
    EXPECT_THAT(Poll(), ElementsAre("a lion for an elephant")) << "only an answer had lacked it";
}

TEST_F(BackendNotificationsTest, BelongToOnePlayer) {
    // Registered once, before any restart: the handler has to survive both restarts and the
    // repeated Initialize.
    manager.AddNotificationHandler(NotificationType::BreedingFinished,
                                   [](const auto& notification) { return Popup(notification, {}); });
    Notify(NotificationType::BreedingFinished, "for the first");
    EXPECT_THAT(Poll(), ElementsAre("for the first"));
    // The second player must not see the first one's news. When the first logs in again, the old
    // notification is told once more, since it was not marked as fetched and the game has been
    // restarted.
    for (const char* device : {"second", "first"}) {
        run.RestartGame();
        manager.Initialize();
        LogIn(device);
        if (device == std::string("second")) Notify(NotificationType::BreedingFinished, "for the second");
        EXPECT_THAT(Poll(), ElementsAre(std::string("for the ") + device));
    }
}

}  // namespace
