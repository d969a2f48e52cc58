/*
 * Plays a client against a server of its own for each test and checks what the calls answer. The
 * fixture does not log in, because several tests choose the device name or log in more than once,
 * so each test begins with a login. Where no call can bring about a state, such as a role or a sum
 * of experience, the test writes it into the world directly, and AdvanceTime replaces waiting.
 * Afterwards the effect is read through ordinary calls again.
 */
#include <gmock/gmock.h>

#include "backend/NotificationType.h"
#include "client/StartData.h"
#include "devserver/Server.h"
#include "devserver/World.h"
#include "engine/data/DateTime.h"
#include "tests/BackEnd.h"
#include "tests/devserver/Caller.h"

namespace DevServer {
using testing::IsEmpty;

namespace {

// What the server does for accounts, money and levels.
class PlayerTest : public testing::Test {
protected:
    Json Call(const char* source, const char* method, const JsonList& parameters = {}) {
        return player.Call(source, method, parameters);
    }
    // Asks the server each time, so the answer follows the account that player is logged in to at
    // that moment.
    int64_t Id() { return Call("user", "getAccountSettings").at("id").as_int64(); }
    static JsonObject Device(const char* version) { return {{"deviceOS", "Android"}, {"gameVersion", version}}; }

    // Has to stand before player, whose initializer needs the address.
    Server server{{}};
    Caller player{server.Address()};
};

TEST_F(PlayerTest, GetsAllStartDataAtOnce) {
    player.LogIn();
    const Json data = Call("user", "getStartData");
    using Verantis::Core::StartDataParts;
    EXPECT_EQ(data.as_object().size(), std::size(StartDataParts)) << "the places for breeding, too";
    for (const auto& part : StartDataParts) {
        if (part.Member == std::string_view("Park_getParkSimulation")) continue;  // Clients ask when the park stands.
        ASSERT_TRUE(data.as_object().contains(part.Member)) << part.Member;
        // Compares just the kind of JSON value, so contents that differ between two calls do no
        // harm. Balance and park owner are compared by value below.
        EXPECT_EQ(data.at(part.Member).kind(), Call(part.Source, part.Method).kind()) << part.Member;
    }
    EXPECT_EQ(data.at("User_getBalance"), Call("user", "getBalance"));
    EXPECT_EQ(data.at("Park_getCompleteParkOfUser").at("park").at("user_id"), Id());
    EXPECT_THAT(server.Problems(), IsEmpty());
}

TEST_F(PlayerTest, SeesAllThatTheNextLevelBrings) {
    player.LogIn();
    const Json next = Call("user", "getLevelUnlockRewards").at("rewards").at(0);
    EXPECT_EQ(next.at("money"), 100);
    EXPECT_EQ(next.at("reward"), "card:540:3;premium:2") << "as its news will say";
}

TEST_F(PlayerTest, IsAskedOnlyForLevelsWithinReachHoweverTheFirstOnesCame) {
    server.Visit([](World& world) { world.HasCalendar = true; });
    // Experience on day d, counted from 0, is FirstDay + d * EachDay. The first two paces both end
    // at 2400 (200 + 11 * 200 and 2000 + 4 * 100), yet one is given level 8 as target and the
    // other no challenge, which Target 0 stands for.
    struct Pace {
        int64_t Days, FirstDay, EachDay, Target;
    };
    for (const Pace& pace : {Pace{12, 200, 200, 8}, Pace{5, 2000, 100, 0}, Pace{1, 2500, 0, 10}}) {
        // A device name for each pace gives each its own account.
        player.LogIn(std::to_string(pace.Days));
        for (int64_t day = 0; day < pace.Days; ++day) {
            if (day > 0) server.AdvanceTime(Engine::SecondsOfDay);
            Call("user", "getNotifications");
            SetExperience(server, pace.FirstDay + day * pace.EachDay);
        }
        const JsonList challenges = Call("user", "getLevelChallenge").as_array();
        EXPECT_EQ(challenges.empty() ? 0 : Whole(challenges[0].at("levelTarget")), pace.Target) << pace.Days;
    }
}

TEST_F(PlayerTest, IsRemindedOfWhoHasLeftWhileNobodyDoesTheirWork) {
    constexpr int Dustman = 1;  // For a week.
    player.LogIn();
    const auto farewellsAfter = [&](int64_t days) {
        server.AdvanceTime(days * Engine::SecondsOfDay);
        const Json notifications = Call("user", "getNotifications");
        int count = 0;
        for (const Json& news : notifications.as_array()) {
            count += news.at("type") == static_cast<int>(Verantis::Core::NotificationType::EmployeeExpired);
            // Marks news of every type as fetched, so that the next round counts what is new since
            // then.
            Call("user", "setNotificationFetched", {news.at("id"), nullptr});
        }
        return count;
    };
    Call("Payment", "buyEmployee", {1, Dustman});
    std::vector<int> told;
    // The steps add up to days 6, 7, 7, 8, 9, 10 and 11 after hiring. The farewell comes when the
    // week ends on day 7, not twice on one day, again on days 8 and 9, and then after a pause on
    // day 11.
    for (const int64_t days : {6, 1, 0, 1, 1, 1, 1}) told.push_back(farewellsAfter(days));
    EXPECT_THAT(told, testing::ElementsAre(0, 1, 0, 1, 1, 0, 1));
    Call("Payment", "buyEmployee", {1, Dustman});
    EXPECT_EQ(farewellsAfter(6), 0);
}

TEST_F(PlayerTest, IsServedByStaffUntilItsTimeIsOver) {
    constexpr int Dustman = 1;  // For a week.
    player.LogIn();
    Call("user", "getStartData");
    Call("Payment", "buyEmployee", {1, Dustman});
    std::vector<int64_t> jobs;
    // The week has 168 hours. After 167 one hour is left, and at five minutes each it gives the 12
    // jobs of the second absence; the third finds no time left. The first absence would have time
    // for far more than 30, so there something other than time sets the limit.
    for (const int64_t hours : {7 * 24 - 1, 9, 9}) {
        server.AdvanceTime(hours * Engine::SecondsOfHour);
        Call("user", "getStartData");
        jobs.push_back(Whole(Call("park", "getParkSimulation").at("absence_employee_work").as_object(), "trash"));
    }
    EXPECT_THAT(jobs, testing::ElementsAre(30, 12, 0)) << "One takes five minutes.";
}

TEST_F(PlayerTest, LogsInWithNameAndPasswordOnAnotherDevice) {
    player.LogIn("first device");
    const int64_t id = Id();
    const Json changed = Call("user", "changeLoginAndPassword", {"ada", "sesame"});
    EXPECT_TRUE(changed.at("login").at("success").as_bool() && changed.at("password").at("result").as_bool());
    // The name is reported as unchanged, but the new password counts: below, sesame is refused and
    // sesame2 accepted.
    EXPECT_EQ(Call("user", "changeLoginAndPassword", {"ada", "sesame2"}).at("login").at("state"), "same_name");

    Caller other(server.Address());
    other.LogIn("second device");
    EXPECT_EQ(other.Call("user", "changeLoginAndPassword", {"ada", "mine"}).at("login").at("state"), "user_exists");
    const auto logIn = [&](const char* name, const char* password) {
        return other.Call("user", "loginWithUserDataAction", {name, password, "German", Device("1.0")});
    };
    // A wrong password and an unknown name get the same answer, -3.
    EXPECT_EQ(logIn("ada", "sesame"), -3);
    EXPECT_EQ(logIn("eve", "sesame2"), -3);
    EXPECT_EQ(logIn("Ada", "sesame2"), 1) << "as phones write it";
    EXPECT_EQ(other.Call("user", "getAccountSettings").at("id"), id);
}

TEST_F(PlayerTest, RefusesBannedPlayersAndOldClients) {
    player.LogIn("tester");
    const int64_t id = Id();
    const auto logIn = [&](const char* version) {
        return Call("user", "loginAction", {"tester", "English", Device(version)});
    };
    EXPECT_EQ(logIn("0.9.9"), -8);
    for (const auto& [role, answer] : {std::pair(2, 1), {3, -6}, {5, -7}, {9, -7}}) {
        // The role is set in the stored account, and the login from the same device then has to
        // find it: 2 may play, while 3, 5 and 9 are turned away.
        server.Visit([&](World& world) { Object(world.GetPlayer(id).Change(), "account")["role"] = role; });
        EXPECT_EQ(logIn("1.0.0"), answer);
    }
}

TEST_F(PlayerTest, DeletesTheAccountWhenItsOwnerMeansIt) {
    player.LogIn();
    const int64_t id = Id();
    Call("user", "changeUserName", {"Ada"});
    EXPECT_EQ(Call("user", "privacyDeleteAccount", {true, "yes"}), false);
    EXPECT_EQ(Call("user", "privacyDeleteAccount", {true, "DELETE MY PLAYER"}), true);
    EXPECT_FALSE(Call("park", "getDynamicPins", {true}).is_null()) << "The game asks until it ends.";
    // The same caller logs in once more and must get a new account, not the deleted one.
    player.LogIn();
    EXPECT_NE(Id(), id);
    EXPECT_EQ(Call("user", "changeUserName", {"Ada"}).at("success"), true) << "the name is free again";
}

TEST_F(PlayerTest, PaysForWhatItBuys) {
    player.LogIn();
    const Json bought = Call("Payment", "exchangeMoney", {10});
    EXPECT_EQ(bought.at("result"), 0);
    EXPECT_EQ(bought.at("balance").at("balance"), 5750);
    EXPECT_EQ(bought.at("balance").at("balance_premium"), 40);
    // 40 diamonds are left, so 41 is the smallest amount that is too much. Neither refusal may
    // change the balance, which the last line checks.
    EXPECT_EQ(Call("Payment", "exchangeMoney", {41}).at("error_reason"), 3);
    EXPECT_EQ(Call("Payment", "exchangeMoney", {-1}).at("error_reason"), 4);
    EXPECT_EQ(Call("user", "getBalance"), bought.at("balance"));
}

TEST_F(PlayerTest, GetsTextsInPartsAndInItsLanguage) {
    JsonObject all;
    int64_t size = 100;
    // A part with fewer than 100 texts ends the loop. With 250 texts the offsets are 0, 100 and
    // 200; with exactly 200, the third part is empty and ends it. A key that emplace finds present
    // already would mean that parts overlap.
    for (int64_t offset = 0; size == 100; offset += size) {
        const Json part = Call("util", "getLocalizationPart", {100, offset, nullptr, "German"}).at("Loca");
        size = static_cast<int64_t>(part.as_object().size());
        for (const auto& [key, text] : part.as_object()) EXPECT_TRUE(all.emplace(key, text).second) << key;
    }
    EXPECT_EQ(all.at("alert_button_yes"), "Ja");
    EXPECT_EQ(Call("util", "getLocalization", {"alert_button_yes", "../English"}).at("value"), "Yes");
}

}  // namespace

}  // namespace DevServer
