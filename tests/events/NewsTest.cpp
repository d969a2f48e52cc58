/*
 * Puts notifications and payment data into the player's record on the server and checks which
 * popups the client makes of them. A notification is fetched by request, shown, and reported back,
 * after which it leaves the server's list. Other popups depend on experience, elapsed time or the
 * last payment, and these tests change the record and restart the game. The last test checks the
 * reading of colours and languages without a game.
 */
#include <gmock/gmock.h>

#include "backend/UserService.h"
#include "devserver/Life.h"
#include "devserver/World.h"
#include "devserver/calls/Notifications.h"
#include "engine/app/Application.h"
#include "engine/device/Links.h"
#include "events/news/NewsManager.h"
#include "store/PaymentNotifications.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::JsonObject;
using DevServer::NotificationType;

class NewsTest : public testing::Test {
protected:
    // The notification has to be on the server before the client asks, because a single request is
    // made here. The game must have been started.
    void Tell(NotificationType type, const JsonObject& parameters) {
        game.LetAnnounce();
        TellPlayer(game.Server, type, parameters);
        game.Service<UserService>().getNotifications();
    }
    // Counts what the server still keeps for the player. It falls to 0 once the client has
    // reported what it was told, so tests wait for that to see that the report has arrived.
    size_t Unread() {
        size_t count = 0;
        ChangePlayer(game.Server, [&](JsonObject& player) { count = DevServer::List(player, "notifications").size(); });
        return count;
    }
    // Changes the record between two sessions, so that the new session begins with it. The game
    // must have been started once before, or there would be no player to change.
    void StartAnewWith(const std::function<void(JsonObject& player)>& change) {
        game.Server.Visit([&](DevServer::World& world) { world.HasCalendar = true; });
        ChangePlayer(game.Server, change);
        game.Restart();
    }

    Game game;
};

TEST_F(NewsTest, TellsNewsOnceAndLeadsToTheStore) {
    game.Start();
    // The card's id is no number on purpose: a broken field must not keep the rest from being
    // shown.
    Tell(NotificationType::News, {{"title", "Hello"}, {"payment_url", "store"}, {"card_id", "no number"}});
    game.UntilPopup("NewsPopup");
    game.Expect("NewsPopup/TitleLabel", "Hello");
    EXPECT_TRUE(game.Shows("NewsPopup/CloseButton"));
    game.TapText("To the diamonds");
    game.UntilShown("PaymentGUI");
    game.Until("the report", [&] { return Unread() == 0; });
    game.Tap("PaymentGUI/CloseButton");

    // Without an address the button just says OK and closes the popup, so there is no need for a
    // separate close button as above.
    Tell(NotificationType::MoreNews, {{"title", "More"}, {"payment_url", ""}});
    game.UntilPopup("NewsPopup");
    game.Expect("NewsPopup/ButtonText", "OK");
    EXPECT_FALSE(game.Shows("NewsPopup/CloseButton"));
}

TEST_F(NewsTest, AdvertsSpeakThePlayersLanguageAndLeadToTheShopAndToPagesOnly) {
    Engine::Application::Current().Device.SystemLanguage = "Norwegian";  // The player has chosen English.
    game.Start();
    std::vector<std::string> opened;
    Engine::Connection links =
        Engine::LinkOpened().Connect([&](const std::string& address) { opened.push_back(address); });
    auto& manager = game.Service<NewsManager>();
    // None of these may open a page: they lack a part, have a letter where a number belongs, or
    // use an address of another kind. A complete shop target looks like "ShopWindow/1/0", and the
    // web address below is the only one that gets through.
    for (const char* nowhere : {"", "ShopWindow", "ShopWindow/x/0", "ShopWindow/1", "file:///etc/passwd", "Http:"}) {
        manager.OpenAdvertPopup(nowhere);
    }
    manager.OpenAdvertPopup("https://zoo.example/page");
    EXPECT_THAT(opened, testing::ElementsAre("https://zoo.example/page"));
    // The handler writes to a local list, so it must not stay connected after the test.
    links.Disconnect();

    const JsonObject animals{{"title", "animals"},
                             {"advert_background", "images/advert/animals_%lang%.png"},
                             {"advert_button", "images/advert/nowhere.png"},
                             {"advert_linktarget", "ShopWindow/1/0"}};
    Tell(NotificationType::Advert, animals);
    game.UntilPopup("AdvertPopup");
    game.Tap("AdvertPopup/PictureButton");  // That of the button is missing.
    game.UntilShown("ShopWindow");
    game.Until("the report", [&] { return Unread() == 0; });
}

TEST_F(NewsTest, AdvertsOfAnEventShowItsEndInTheLastDays) {
    game.Start();
    // Sends an advert that ends the given number of days from now; a negative number gives one
    // that is over already.
    const auto advertise = [&](int days) {
        const int64_t end = Engine::DateTime::Universal().UnixSeconds() + days * DevServer::SecondsOfDay;
        Tell(NotificationType::Advert,
             {{"title", "[payment-event] More"},
              {"body", R"(["", "#F00", "", "[10, 20]", "#FFF", "#000", "[400.4, 60]"])"},
              {"enddate", end},
              {"advert_bgcolor", "00f"},
              {"advert_background", "images/advert/payment_events/coinsOnTop/coinsOnTop_EN.jpg"},
              {"advert_button", "images/advert/animals_button_English.png"}});
    };
    advertise(5);
    game.UntilPopup("AdvertPopup");
    game.UntilShown("AdvertPopup/AdvertButton");
    EXPECT_THAT(game.Read("EndDateLabel"), testing::StartsWith("Until "));
    game.Tap("AdvertPopup/CloseButton");
    game.UntilGone("AdvertPopup");
    // With 5 days left the end was shown, with 10 it is not, so the limit lies between the two.
    advertise(10);
    game.UntilPopup("AdvertPopup");
    game.UntilShown("AdvertPopup/AdvertButton");
    EXPECT_FALSE(game.Shows("EndDateLabel"));
    game.Tap("AdvertPopup/CloseButton");
    game.UntilGone("AdvertPopup");
    // An advert that ended yesterday isn't shown, but it has to be reported all the same, or it
    // would stay in the server's list.
    advertise(-1);
    EXPECT_FALSE(game.Shows("AdvertPopup"));
    game.Until("the report", [&] { return Unread() == 0; });
}

TEST_F(NewsTest, ComesEveryFewDaysToWhoHasSeenTheZoo) {
    game.Start();
    // The test puts no notification on the server: the popup comes by itself, not in the first
    // session with this experience but three days later.
    StartAnewWith([](JsonObject& player) { DevServer::Object(player, "level")["xp"] = 300; });
    game.Wait(3);
    EXPECT_FALSE(game.Shows("NewsPopup"));
    game.Server.AdvanceTime(3 * DevServer::SecondsOfDay);
    game.Restart();
    game.UntilPopup("NewsPopup");
}

TEST_F(NewsTest, AnEventOfTheStoreShowsItselfOnce) {
    game.Start();
    const auto sell = [](JsonObject& player) { DevServer::Object(player, "payments")["event"] = "coinsOnTop"; };
    StartAnewWith([&](JsonObject& player) {
        sell(player);
        // No moment is later than this one, so the payment counts as recent however long the
        // restart takes. The 0 further down is a payment made long ago.
        DevServer::Object(player, "payments")["latest"] = INT64_MAX;
    });
    game.Wait(3);
    EXPECT_FALSE(game.Shows("FullscreenPaymentEventNotification")) << "the player has just paid";
    StartAnewWith([&](JsonObject& player) {
        sell(player);
        DevServer::Object(player, "payments")["latest"] = 0;
    });
    game.UntilShown("FullscreenPaymentEventNotification/SpriteBackground");
    EXPECT_THAT(game.Read("LabelDate"), testing::StartsWith("Until "));
    game.TapText("To the diamonds");
    game.UntilShown("PaymentGUI");
    // The last payment is still at 0, so the popup would be allowed to come. It stays away because
    // this event has been shown before.
    StartAnewWith(sell);
    game.Wait(3);
    EXPECT_FALSE(game.Shows("FullscreenPaymentEventNotification"));
}

TEST(NewsRecordsTest, ReadsColoursAndLanguages) {
    const auto color = NewsManager::ConvertStringToColor;
    const Engine::Color orange = Engine::Color::FromHex(0xFFAA00FF);
    // Short codes double each digit, so "fa0" becomes FFAA00, and "FA0F" carries the opacity as a
    // fourth digit. Without it the colour is opaque. The number sign and the case of the letters
    // don't matter.
    for (const char* code : {"#FFAA00", "ffaa00", "#fa0", "FA0F", "#ffaa00ff"}) EXPECT_EQ(color(code), orange) << code;
    // What can't be read gives the default colour. "-1-1-1" has the right length of six, but a
    // reader that takes pairs as signed numbers would accept it.
    for (const char* code : {"", "#", "orange", "#12345", "-1-1-1"}) EXPECT_EQ(color(code), Engine::Color()) << code;
    const auto language = FullscreenPaymentEventLanguageHelper::GetLanguageCode;
    EXPECT_EQ(language("Czech"), "CS");
    EXPECT_EQ(language("German"), "DE");
    // A real language without a code of its own falls back to English, just like an unknown name.
    EXPECT_EQ(language("Italian"), "EN");
    EXPECT_EQ(language("Unknown"), "EN");
}

}  // namespace
}  // namespace Verantis::Pavilo
