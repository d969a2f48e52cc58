/*
 * Tests cross promotion in two ways. The first fixture runs a game against the development server
 * and plays the part of the web page, posting messages to the local address that the page was
 * given. The second drives the module alone, with a fake view, device and configuration and with
 * HTTP answers taken from its own members. There time passes just through Wait, which steps the
 * application, so a test first sets the answers, then acts, then waits and looks at what was
 * asked, called or reported.
 */
#include <gmock/gmock.h>

#include "core/GamePausedMessage.h"
#include "devserver/calls/Level.h"
#include "engine/app/Application.h"
#include "engine/base/Log.h"
#include "engine/data/Hash.h"
#include "engine/data/Settings.h"
#include "engine/data/Text.h"
#include "engine/device/Links.h"
#include "engine/widgets/Button.h"
#include "services/crosspromotion/CrossPromotion2Module.h"
#include "tests/Game.h"
#include "tests/TemporaryFolder.h"

using namespace Engine;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::SizeIs;
using testing::StartsWith;

namespace Tessaly {
namespace {

// The escapes go on before Base64, so Listed has to take them off in the opposite order. They also
// keep letters such as ü within ASCII.
std::string Escaped(const std::string& text) { return Base64(EscapeUrl(text)); }
// As pages read it: a plus sign is one.
Json Listed(const std::string& answer) {
    // Text that is no Base64 becomes empty here instead of stopping the test with an exception
    // from the optional.
    return Json::Parse(UnescapeUrl(Replace(FromBase64(answer).value_or(""), "+", "%2B")))["Data"];
}

// --- With a browser and the development back end

class OtherGamesTest : public testing::Test {
protected:
    OtherGamesTest() {
        opened = LinkOpened().Connect([this](const std::string& address) { Opened.push_back(address); });
        game.Start();
        // The button depends on the level: it is missing for the new player and expected once the
        // experience has been raised below.
        EXPECT_FALSE(game.Shows("CrossPromoButton"));
        game.Server.Visit([](DevServer::World& world) {
            for (const int64_t player : world.Players()) {
                DevServer::Object(world.GetPlayer(player).Change(), "level")["xp"] = DevServer::ExperienceOf(10);
            }
        });
        // The experience was changed in the server's data alone, so the game has to load it anew.
        game.Restart();
    }
    // `Opened` is destroyed before `game`, so no link may reach the handler after this point.
    ~OtherGamesTest() override { opened.Disconnect(); }

    void OpenPage() {
        Opened.clear();
        // Each round closes one popup, and the wait ends when ClosePopup finds none left.
        game.Until("the park", [this] { return !game.ClosePopup(); });
        // Wherever the other buttons have pushed it.
        game.UntilShown("CrossPromoButton");
        game.Find("CrossPromoButton")->GetAllBelow<Engine::Button>().front()->Clicked();
        game.Until("the page", [this] { return !Opened.empty(); });
    }
    // What the page does: it says something to the game, or nothing, and hears what the game wants.
    HttpAnswer Post(const std::string& page, const std::string& message, const std::string& origin) {
        const std::string address = "http://127.0.0.1:" + page.substr(page.find("#game=") + 6);
        const auto request = Application::Current().GetHttp().Send(
            {.Url = address, .Method = "POST", .Headers = {{"Origin", origin}}, .Body = message});
        // The answer comes from the game itself, so the game has to keep running while the request
        // is open.
        game.Until("an answer", [&] { return request->Done(); });
        return {.Status = request->Status(), .Body = request->Text()};
    }
    std::string Say(const std::string& page, const std::string& message = "") {
        // Uses the development server as origin, which is where the page was loaded from; another
        // origin is refused.
        return Post(page, message, game.Server.Address()).Body;
    }
    Json Hear(const std::string& page, const std::string& function) {
        Json heard;
        game.Until(function, [&] {
            // An answer is a list of pairs, function name first and argument second. Calls to
            // other functions in the same answer are passed over, and of several matches the last
            // one counts.
            for (const Json& call : Json::Parse(Say(page)).Items()) {
                if (call[0].Text() == function) heard = call[1];
            }
            return !heard.IsNull();
        });
        return heard;
    }

    Game game;
    Connection opened;
    std::vector<std::string> Opened;
};

TEST_F(OtherGamesTest, WhoTriesOneFromThePageIsThanked) {
    OpenPage();
    const std::string page = Opened.back();
    EXPECT_THAT(page, StartsWith(game.Server.Address() + "/crosspromo/?crossPromoData="));
    const std::string apps = R"([{"id": 92, "identifier": "org.example.cloudrailway"}])";
    // The list of apps travels as Base64 of escaped JSON inside the JSON message, so its quotation
    // marks cannot end the surrounding string.
    Say(page, R"({"action": "GetInstalledApps", "promotedPackages": ")" + Escaped(apps) + "\"}");
    const Json listed = Listed(Hear(page, "setInstalledAppsBase64").Text());
    EXPECT_EQ(listed[0]["is_installed"].Whole(), 0);
    EXPECT_TRUE(listed[0]["is_new"].Flag());

    // The link has a query of its own, so it is escaped in the message; what the game opens must
    // equal this plain form.
    const std::string store = game.Server.Address() + "/crosspromo/store?app=org.example.cloudrailway&lang=en";
    Say(page, R"({"action": "InstallApp", "targetGameId": 92, "packageName": "org.example.cloudrailway", "url": ")" +
                  EscapeUrl(store) + "\"}");
    game.Until("the store", [&] { return Opened.back() == store; });
    // Plays the return from the store. Only after it does the test expect the installation to be
    // registered and the reward to be shown.
    game.Service<Verantis::Core::IMessageBus>().PublishToAll(
        Verantis::Core::GameResumedMessage(&Application::Current()));
    // The page hears the id of the game as text, though it sent it as a number.
    EXPECT_EQ(Hear(page, "onInstallRegistered").Text(), "92");
    game.UntilShown("PaymentSuccessfulNotification");
    EXPECT_TRUE(game.ShowsTextWith("5 diamonds"));
}

TEST_F(OtherGamesTest, NobodyElseSpeaksToTheGame) {
    OpenPage();
    const std::string first = Opened.back();
    const std::string link = R"({"action": "NavigateToURL", "url": "https%3A%2F%2Fevil.example.org"})";
    // A foreign origin is turned away with a status of its own, even though the address is the
    // right one.
    EXPECT_EQ(Post(first, link, "https://evil.example.org").Status, 403);
    // Keeps the port but replaces the last part of the path. The origin is right this time, so the
    // refusal comes from the path alone.
    EXPECT_EQ(Say(first.substr(0, first.rfind('/')) + "/0123456789abcdef", link), "null");
    // Opening the page again gives it a new address, and the earlier one stops working.
    OpenPage();
    EXPECT_EQ(Say(first, link), "null") << "a page of before";
    const std::string second = Opened.back();
    EXPECT_EQ(Say(second, R"({"action": "Close"})"), "[]");
    // Closing is still answered with an empty list; the address is tried again only after the game
    // has moved on.
    game.Step(3);
    EXPECT_EQ(Say(second, link), "null") << "a page that was closed";
    // OpenPage empties the list, so the single entry is the second page itself. Neither link sent
    // since then was opened.
    EXPECT_THAT(Opened, SizeIs(1));
}

TEST_F(OtherGamesTest, NeedABrowser) {
    HasBrowser() = false;
    game.Restart();
    EXPECT_FALSE(game.Shows("CrossPromoButton"));
    // The switch is global and would otherwise stay off for the tests that follow. The check above
    // is an EXPECT, so this line is reached even when it fails.
    HasBrowser() = true;
}

// --- The module by itself

struct FakeView : WebView {
    void Load(const std::string& address) override { Loaded.push_back(address); }
    void Hide() override {}
    bool CoversTheGame() const override { return true; }
    void Call(const std::string& function, const std::string& argument) override {
        // Function and argument are joined by one space. A test that needs the argument cuts at
        // the first space.
        Calls.push_back(function + " " + argument);
    }
    std::vector<std::string> Loaded, Calls;
};

struct FakeDevice : InstalledApps {
    // One package at most is on this device; a test installs an app by assigning its name to
    // Installed.
    bool IsInstalled(const std::string& package) const override { return package == Installed; }
    void Launch(const std::string&) override {}
    std::string Installed;
};

struct Settled : Verantis::Core::IConfig {
    std::string GetValue(const std::string& path) const override {
        // Any path but the host gets the same word, which Answer also uses at the end of its hash.
        // The two must stay alike or the module will not recognise the registration.
        return path == "crosspromotion/host" ? "http://games.test" : "secret";
    }
};

class CrossPromotionTest : public testing::Test {
protected:
    CrossPromotionTest() {
        // Silence is a global setting, so the destructor has to undo it for later tests.
        SetLogSilent(true);
        application.GetHttp().Answerer = [this](const HttpCall& call) {
            Asked.push_back(call.Url);
            // Three kinds of request are told apart: the lookup by its exact address, the
            // registration by a part of it, and the rest get the list of games. The bodies are
            // read from the members at each call, so a test can change them between two requests.
            const bool isLookup = call.Url == "http://games.test/api/crosspromo/endpoint";
            const bool isBatch = call.Url.find("registerinstallbatch") != std::string::npos;
            return std::make_unique<HttpAnswer>(HttpAnswer{.Status = 200,
                                                           .Body = isLookup  ? Endpoint
                                                                   : isBatch ? Registered
                                                                             : List});
        };
        module.Configure(Settled());
        module.EventError.Connect([this](const std::string& error) { Errors.push_back(error); });
        module.EventInstallationRegistered.Connect([this](int game) { Thanked.push_back(game); });
    }
    ~CrossPromotionTest() override { SetLogSilent(false); }

    // Logs in a player of game 82, which the default List marks as active. The wait gives the
    // requests time to be answered, first the lookup and then the list.
    void Play(int64_t user) {
        module.SetGameData(user, 82, 1);
        Wait(0.5);
    }
    void Wait(double seconds) {
        // Steps in tenths of a second: 0.5 makes 5 steps and 11 makes 110. Many small steps let
        // timers and answers take turns as they would in a running game.
        for (int tenth = 0; tenth < seconds * 10; ++tenth) application.Step(0.1);
    }
    void Install(int target, const std::string& package) {
        view.Received(R"({"action": "InstallApp", "url": "https%3A%2F%2Fstore.test", "targetGameId": )" +
                      std::to_string(target) + R"(, "packageName": ")" + package + "\"}");
    }
    std::string Answer(int64_t user, int target, bool status, int tries) {
        // The hash ties an answer to one installation. For player 1001 and target 7 the hashed
        // text is "1001827secret"; the order of the parts matters.
        const std::string hash = Hex(Sha1(std::to_string(user) + "82" + std::to_string(target) + "secret"));
        return Json::List({Json::Object({{"Hash", hash}, {"Status", status}, {"TriesToRegister", tries}})}).Compact();
    }
    // Counts what is stored in the settings and not what the module holds in memory, so it covers
    // the installations of players who are not logged in too.
    size_t Pending() { return Json::Parse(application.GetSettings().Text("CrosspromoInstalls", "{}"))["Data"].Size(); }

    // The order of the members matters: the application needs the folder's path when it is built,
    // and the folder must outlast it.
    TemporaryFolder folder;
    Application application{{.DataFolder = folder.Path}};
    Verantis::Core::MessageBus bus;
    FakeView view;
    FakeDevice device;
    std::string Endpoint = R"({"endpoint": "https://api.test/games"})";
    std::string List = R"([{"id": 82, "crosspromotion_active": true}, {"id": 7, "identifier": "seven"}])";
    std::string Registered;
    std::vector<std::string> Asked, Errors;
    std::vector<int> Thanked;
    // Stands last because it takes the addresses of the bus, the view and the device. Members are
    // destroyed in reverse, so it also goes before them.
    CrossPromotion2Module module{&bus, &view, &device};
};

TEST_F(CrossPromotionTest, AnAppIsNewUntilThePageHasListedItFiveTimes) {
    Play(1001);
    EXPECT_TRUE(module.IsActive());
    // %22 is a quotation mark, so the player's id is sent in quotes. The comparison stops at
    // "no-cache=" and leaves its value open.
    EXPECT_THAT(Asked.back(), StartsWith("https://api.test/games?game=82&lang=en&os=android&store=google&userId="
                                         "%221001%22&show_all=1&no-cache="));
    std::string isNew;
    for (int time = 0; time < 7; ++time) {
        // The header holds a percent sign, a plus and an umlaut, which are the characters that a
        // wrong order of escaping would spoil on the way there or back.
        view.Received(R"({"action": "GetInstalledApps", "promotedPackages": ")" +
                      Escaped(R"([{"identifier": "seven", "header": "100 % + ü"}])") + "\"}");
        const Json app = Listed(view.Calls.back().substr(view.Calls.back().find(' ') + 1))[0];
        EXPECT_EQ(app["header"].Text(), "100 % + ü");
        isNew += app["is_new"].Flag() ? "1" : "0";
    }
    // One digit for each of the seven listings: the first five still call the app new, the last
    // two do not.
    EXPECT_EQ(isNew, "1111100");
}

TEST_F(CrossPromotionTest, WhatThePageSaysWronglyChangesNothing) {
    Play(1001);
    module.Open();
    // The second call comes before the first has loaded anything and the third after it, so both a
    // page on its way and a page on show are covered.
    module.Open();
    Wait(0.5);
    module.Open();
    Wait(0.5);
    EXPECT_THAT(view.Loaded, SizeIs(1)) << "it is shown already";
    for (const char* nonsense :
         {"", "undefined", "{", "[]", R"({"action": "Explode"})", R"({"action": "PageChanged", "page": "Nowhere"})",
          R"({"action": "GetInstalledApps", "promotedPackages": "?"})",
          R"({"action": "NavigateToURL", "url": "file%3A%2F%2F%2Fetc"})"}) {
        view.Received(nonsense);
    }
    EXPECT_THAT(view.Calls, IsEmpty());
    EXPECT_THAT(Errors, IsEmpty());
}

TEST_F(CrossPromotionTest, TheServiceMustBeSafeOrTheConfiguredHost) {
    // Plain HTTP is accepted from the configured host alone, which is games.test here. The default
    // Endpoint shows the other case: another host is fine with HTTPS.
    Endpoint = R"({"endpoint": "http://elsewhere.test/games"})";
    Play(1001);
    EXPECT_THAT(Errors, ElementsAre("No API Endpoint available!"));
    // The lookup is the one request made; the refused address is not asked for the list.
    EXPECT_THAT(Asked, SizeIs(1));
    Endpoint = R"({"endpoint": "http://games.test/games"})";
    // The list is now broken JSON. The request still goes out to the accepted address, but the
    // module does not become active.
    List = "[";
    Play(1001);
    EXPECT_THAT(Asked.back(), StartsWith("http://games.test/games?"));
    EXPECT_FALSE(module.IsActive());
}

TEST_F(CrossPromotionTest, AfterAnErrorThePageClosesWithoutQuestions) {
    Play(1001);
    module.Open();
    Wait(0.5);
    // Only requests caused by closing are of interest from here on.
    Asked.clear();
    view.Failed("no network");
    module.Close();
    Wait(0.5);
    EXPECT_THAT(Errors, ElementsAre("no network"));
    EXPECT_THAT(Asked, IsEmpty());
    module.Close();  // The error is forgotten.
    Wait(0.5);
    EXPECT_THAT(Asked, SizeIs(1));
}

TEST_F(CrossPromotionTest, InstallationsWaitForTheirPlayerAndTheirApp) {
    Play(1001);
    Install(7, "seven");
    // The same player and target again adds nothing: with that of player 1002 there are two
    // entries, not three.
    Install(7, "seven");
    Play(1002);
    Install(7, "seven");
    EXPECT_EQ(Pending(), 2U);
    // Forgets the requests of the logins, so any entry after the wait would be an attempt to
    // register.
    Asked.clear();
    Wait(11);
    EXPECT_THAT(Asked, IsEmpty()) << "it is not on the device";

    device.Installed = "seven";
    // A refusal with no tries counted leaves the entry waiting, and nobody is thanked.
    Registered = Answer(1002, 7, false, 0);  // Not yet.
    Wait(11);
    // Only the installations of the player who is logged in are sent, though that of player 1001
    // is stored as well.
    EXPECT_THAT(UnescapeUrl(Asked.back()), HasSubstr(R"("UserId":"1002")"));
    EXPECT_THAT(UnescapeUrl(Asked.back()), Not(HasSubstr(R"("UserId":"1001")")));
    EXPECT_THAT(Thanked, IsEmpty());
    // An empty body is no answer at all. The entry has to outlast it, or the success that follows
    // would find nothing to thank for.
    Registered = "";
    Wait(11);
    Registered = Answer(1002, 7, true, 1);
    Wait(11);
    EXPECT_THAT(Thanked, ElementsAre(7));
    EXPECT_EQ(Pending(), 1U) << "that of the other player";

    Play(1001);
    // The status is the same as in the first refusal, but the count of 4 tries makes the module
    // drop the entry, again without thanks.
    Registered = Answer(1001, 7, false, 4);
    Wait(11);
    EXPECT_EQ(Pending(), 0U) << "given up";
    EXPECT_THAT(Thanked, SizeIs(1));
}

}  // namespace
}  // namespace Tessaly
