/*
 * Plays through the life of an account against a DevServer: first login, stored logins, refusals,
 * deletion, names, experience and buffs. A login fills users.User(), so a test logs in before it
 * asks for the player. Failures appear as popups in run, and closing one or calling RestartGame
 * leads to the next login. The device's own identity and a login stored by LoginWithUserdata are
 * separate, and many tests check which of the two decides who plays after a restart.
 */
#include "backend/IUserManager.h"

#include "backend/UserMessages.h"
#include "core/ILocalization.h"
#include "devserver/World.h"
#include "devserver/calls/Buffs.h"
#include "engine/data/Files.h"
#include "engine/data/Settings.h"
#include "tests/backend/BackendRun.h"
#include "ui/popups/ErrorPopups.h"
#include "ui/popups/Popups.h"

using namespace Verantis::Core;
using DevServer::FaultKind;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::MatchesRegex;
using testing::Not;

namespace {

class UserManagerTest : public testing::Test {
protected:
    // Without a name the identity comes from the settings, so it is the same device each time; a
    // name stands for another device. Returns once the login is through, so User() can be read
    // right after it.
    void LogIn(const std::string& device = "") {
        users.Login(device, "English");
        run.Until([&] { return run.LoggedIn; });
    }
    // Waits for one popup only. Who expects two has to wait for both before taking the texts.
    std::vector<std::string> NextTexts() {
        run.Until([&] { return !run.Popups.empty(); });
        return run.TakeTexts();
    }
    // The account has to exist before its role can be changed, hence the login first. The change
    // is made behind the client's back, and the restart makes the next login ask the server
    // afresh.
    void SetRole(const char* identity, UserRole role) {
        LogIn(identity);
        const int player = users.User()->Id;
        server.Visit([&](DevServer::World& world) {
            DevServer::Object(world.GetPlayer(player).Change(), "account")["role"] = static_cast<int>(role);
        });
        run.RestartGame();
    }

    // The run needs the server, and the two references below need the run, so the order of these
    // members matters. Tests go on using the references after RestartGame.
    DevServer::Server server{{}};
    BackendRun run{server};
    IUserManager& users = run.Get<IUserManager>();
    Engine::Settings& settings = run.Application.GetSettings();
};

TEST_F(UserManagerTest, GoesByTheClockOfTheBackEnd) {
    LogIn();
    const Engine::DateTime before = users.ServerTime();
    Engine::SetWallClock([] { return 0.0; });  // While the game runs, the player sets the device to 1970.
    // No frame has passed in between, so the times must be equal to the last digit.
    EXPECT_EQ(users.ServerTime(), before);
}

TEST_F(UserManagerTest, KnowsTheDeviceAgain) {
    LogIn();
    const int id = users.User()->Id;
    const std::string identity = settings.Secret("TambMobile_SSID");
    EXPECT_THAT(identity, MatchesRegex("[0-9A-F]{128}"));
    // The identity lets anybody in as this player, so it must not stand in the file as plain text.
    EXPECT_THAT(*Engine::ReadFile(run.Application.DataFolder / "settings.json"), Not(HasSubstr(identity)));
    // As long as the player has chosen no name, the id as text takes its place.
    EXPECT_EQ(users.GetOriginalAccountIdentifier(), std::to_string(id));
    EXPECT_EQ(users.User()->Username(), "username_placeholder");

    run.RestartGame();
    LogIn();
    EXPECT_EQ(users.User()->Id, id);
}

TEST_F(UserManagerTest, ReplacesIdentitiesThatManyDevicesShare) {
    // It has the usual form, 128 hexadecimal digits, so it has to be recognised by its value.
    const std::string shared =
        "B32E3A64905F935B1BCEC9BE515946D374BC539BC7682636E121D1D5594D6AE9"
        "68AA63BFCBCB8E5F79EEB82C761B82551CA1BF5B8214B0C6EB0145479C4C9D7E";
    settings.SetText("TambMobile_SSID", shared);
    LogIn();
    EXPECT_NE(settings.Secret("TambMobile_SSID"), shared);
}

TEST_F(UserManagerTest, SaysWhyALoginFails) {
    SetRole("banned", UserRole::BannedByCheat);
    SetRole("deleted", UserRole::Deleted);
    const std::pair<const char*, const char*> cases[] = {{"banned", "account_error_banned_text"},
                                                         {"deleted", "account_error_identity_text"}};
    for (const auto& [device, text] : cases) {
        users.Login(device, "English");
        run.Until([&] { return !run.Popups.empty(); });
        EXPECT_EQ(run.Popups.front().Data->Content, text);
        EXPECT_EQ(run.Popups.front().Buttons->size(), 2) << "the second one leads to the support";
        // SetRole has restarted the game too, so the count is compared with the one just before
        // closing.
        const int restarts = run.Restarts;
        run.ClosePopup();
        EXPECT_EQ(run.Restarts, restarts + 1) << "the player can try again";
    }
    // This is settled by the version and not by the account, and shows a popup of its own type.
    run.Application.Device.Version = "0.1";
    users.Login("old client", "English");
    run.Until([&] { return !run.Popups.empty(); });
    EXPECT_EQ(run.Popups.front().Type, Engine::TypeId::Of<InvalidGameVersionNotification>());
}

TEST_F(UserManagerTest, SwitchesBetweenAccounts) {
    LogIn();
    const int own = users.User()->Id;
    users.SetAccountData("eve", "simsala");
    users.SetAccountData("ada", "sesame");  // Waits for the first: the later one counts.
    // Each of the two changes confirms itself, so both popups have to be there before the texts
    // are taken.
    run.Until([&] { return run.Popups.size() == 2; });
    EXPECT_THAT(run.TakeTexts(), ElementsAre("set_account_success_text", "set_account_success_text"));

    run.RestartGame();
    LogIn("another device");
    const int other = users.User()->Id;
    EXPECT_NE(other, own);
    // The name belongs to the first device's player now, which also shows that "ada" replaced
    // "eve".
    users.SetAccountData("ada", "mine");
    EXPECT_THAT(NextTexts(), ElementsAre("user_exists_error_text"));

    // A name of nothing but spaces counts as empty.
    users.LoginWithUserdata(" ", "sesame");
    EXPECT_THAT(NextTexts(), ElementsAre("name_or_password_empty_error"));
    users.LoginWithUserdata("ada", "sesame");
    // One restart was asked for above; the other comes from LoginWithUserdata itself, before it
    // returns.
    EXPECT_EQ(run.Restarts, 2);
    LogIn("another device");
    EXPECT_EQ(users.User()->Id, own);
    // Although the first player's zoo is open, the identifier still names the account of this
    // device.
    EXPECT_EQ(users.GetOriginalAccountIdentifier(), std::to_string(other));
    EXPECT_THAT(*Engine::ReadFile(run.Application.DataFolder / "settings.json"), Not(HasSubstr("sesame")));

    // The stored login has to take over the new password, otherwise the next start would be
    // refused.
    users.SetAccountData("ada", "sesame2");
    EXPECT_THAT(NextTexts(), ElementsAre("set_account_success_text"));
    run.RestartGame();
    LogIn();  // With the new password.
    EXPECT_EQ(users.User()->Id, own);

    // Drops the stored login; after that the name of the device decides again.
    users.SwitchToOriginalAccount();
    LogIn("another device");
    EXPECT_EQ(users.User()->Id, other);
}

// The back end may refuse it with a result or with an error.
TEST_F(UserManagerTest, ReturnsToTheDeviceWhenAStoredLoginIsRefused) {
    for (const int error : {0, -3, -6, -7}) {
        // At 0 no fault is added: the server itself then refuses the unknown name, with a result.
        // The other codes arrive as errors.
        if (error) server.AddFault({.Kind = FaultKind::Refuse, .Call = "user.loginWithUserDataAction", .Code = error});
        users.LoginWithUserdata("nobody", "nothing");
        users.Login("", "English");
        run.Until([&] { return !run.Popups.empty(); });
        // A cast to a reference throws when the popup is of another kind, which fails the test at
        // this place.
        const auto& popup = dynamic_cast<INotificationData&>(*run.Popups.front().Data);
        EXPECT_EQ(popup.Content, "switch_account_error_text");
        EXPECT_EQ(popup.Icon, "error");
        run.ClosePopup();
        // The refused login must be forgotten by now, or this would end in the same popup again.
        LogIn();
    }
    // Four rounds of two: one restart by LoginWithUserdata and one by closing the popup.
    EXPECT_EQ(run.Restarts, 8);
    EXPECT_THAT(run.Terminations, IsEmpty());
}

TEST_F(UserManagerTest, KeepsAStoredLoginUntilItIsRefusedForGood) {
    // Makes one login fail, clears away what it shows and starts once more without the fault. The
    // id it returns is that of the stored account only if the stored login has survived, because
    // "elsewhere" is a device with a player of its own.
    const auto fail = [&](const DevServer::Fault& fault) {
        server.AddFault(fault);
        users.Login("elsewhere", "English");
        run.Until([&] { return !run.Popups.empty(); });
        if (run.Popups.front().Data->OnClose) run.ClosePopup();  // Otherwise it leads to the store.
        run.Popups.clear();
        run.RestartGame();
        LogIn("elsewhere");
        return users.User()->Id;
    };
    LogIn();
    const int ada = users.User()->Id;
    users.SetAccountData("ada", "sesame");
    NextTexts();
    users.LoginWithUserdata("ada", "sesame");
    LogIn();
    constexpr const char* Call = "user.loginWithUserDataAction";
    // Answers that are neither a proper yes nor a clear no must not cost the player the stored
    // login.
    for (const char* hiccup : {"0", "null", "-8"}) {
        EXPECT_EQ(fail({.Kind = FaultKind::Change, .Call = Call, .Message = hiccup}), ada) << hiccup;
    }
    users.LoginWithUserdata("ada", "a typing error");
    // A delay of no seconds changes nothing; it is there because fail wants a fault. The wrong
    // password is refused in earnest, and the login that worked before has to come back.
    EXPECT_EQ(fail({.Kind = FaultKind::Delay, .Call = Call, .Seconds = 0}), ada);
    // This code refuses for good, so the stored login goes and "elsewhere" gets its own player.
    EXPECT_NE(fail({.Kind = FaultKind::Refuse, .Call = Call, .Code = -7}), ada);
}

// Each start would begin another one.
TEST_F(UserManagerTest, BeginsNoAccountThatAFullDeviceCantKeep) {
    const std::filesystem::path file = run.Application.DataFolder / "settings.json";
    std::filesystem::remove(file);
    // A folder, and not an empty one, in the place of the file keeps the settings from being
    // written.
    std::filesystem::create_directories(file / "in the way");
    users.Login("", "English");
    // There is no waiting here: the popup must be there as soon as Login returns.
    ASSERT_EQ(run.Popups.size(), 1);
    EXPECT_EQ(run.Popups.front().Data->Content, "account_not_kept_text");
    // With the way free again, the restart can save an identity and begin the account.
    std::filesystem::remove_all(file);
    run.ClosePopup();
    EXPECT_EQ(run.Restarts, 1);
    LogIn();
}

TEST_F(UserManagerTest, BeginsAnewAfterADeletion) {
    LogIn();
    const int id = users.User()->Id;
    // The second argument is what the player typed; anything but the demanded words leaves the
    // account alone.
    users.DeleteAccount(true, "no");
    EXPECT_THAT(NextTexts(), ElementsAre("popup_delete_account_fail"));
    users.DeleteAccount(true, "DELETE MY PLAYER");
    run.Until([&] { return !run.Popups.empty(); });
    run.ClosePopup();
    EXPECT_EQ(run.Restarts, 1);
    LogIn();
    // The device must not lead back to the deleted player.
    EXPECT_NE(users.User()->Id, id);
}

TEST_F(UserManagerTest, KeepsTheDevicesOwnZooWhenAnotherIsDeleted) {
    // Another device sets up "ada", so that this one can visit an account that isn't its own.
    LogIn("elsewhere");
    users.SetAccountData("ada", "sesame");
    NextTexts();
    run.RestartGame();
    LogIn();
    const int own = users.User()->Id;
    users.LoginWithUserdata("ada", "sesame");
    LogIn();
    ASSERT_NE(users.User()->Id, own);
    users.DeleteAccount(true, "DELETE MY PLAYER");
    run.Until([&] { return !run.Popups.empty(); });
    run.ClosePopup();
    LogIn();
    // The deletion takes the stored login with it but leaves the identity of the device, which
    // leads back to its own zoo.
    EXPECT_EQ(users.User()->Id, own);
}

TEST_F(UserManagerTest, ChangesThePlayersName) {
    LogIn("first");
    std::vector<std::string> states;
    // The subscription outlasts the restart below: the second answer is counted in the same list.
    run.Get<IMessageBus>().Subscribe<UserNameChangedMessage>(
        &run, [&](const UserNameChangedMessage& message) { states.push_back(message.Response.State); });
    users.ChangeUserName("Ada");
    run.Until([&] { return states.size() == 1; });
    EXPECT_EQ(users.User()->Username(), "Ada");
    // Once there is a name, it replaces the number as identifier.
    EXPECT_EQ(users.GetOriginalAccountIdentifier(), "Ada");

    run.RestartGame();
    LogIn("second");
    users.ChangeUserName("Ada");
    // The new name counts at once and is taken back when the server finds that somebody has it.
    EXPECT_TRUE(users.User()->UsernameValidated) << "until the answer says otherwise";
    run.Until([&] { return states.size() == 2; });
    EXPECT_EQ(states.back(), ChangeUserNameResponse::ChangeNameStateUserExists);
    EXPECT_FALSE(users.User()->UsernameValidated);
}

TEST_F(UserManagerTest, AppliesExperience) {
    LogIn("first");
    std::string heard;
    auto& bus = run.Get<IMessageBus>();
    bus.Subscribe<XpChanged>(&run, [&](const XpChanged& message) {
        heard += std::to_string(message.OldXp) + ">" + std::to_string(message.NewXp) + " ";
    });
    bus.Subscribe<LevelUp>(&run, [&](const LevelUp& message) {
        heard += "level " + std::to_string(message.OldLevel) + ">" + std::to_string(message.NewLevel.Level) + " ";
    });
    // Publishes experience as though an answer had just brought it, so each case can be given as
    // bare JSON.
    const auto grant = [&](const char* json) {
        bus.Publish(XpReceivedMessage(&run, Engine::ReadJson<std::shared_ptr<ReceivedXp>>(json)));
    };
    grant(R"({"new_xp": 50, "new_level": 1})");
    // A plain 0 is read as no experience at all, so the message carries a null pointer and nothing
    // may be heard.
    grant("0");
    // One grant may skip a level. The experience is announced first, then the step from 1 to 3.
    grant(R"({"new_xp": 350, "new_level": 3, "level_up": true, "current_level_xp": {"xp_needed": 300},
              "next_level_xp": {"xp_needed": 600}})");
    // 340 is less than the 350 already reached, so it is an older answer that came later.
    grant(R"({"new_xp": 340, "new_level": 3})");  // Late.
    grant(R"({"new_xp": 360, "new_level": 0})");  // Broken, like the next ones.
    // Nine thousand million doesn't fit into 32 bits. The next one claims that the coming level
    // needs 300, less than the 360 already reached, and the last one leaps to level 40 with 360.
    grant(R"({"xp": 350, "xp_granted": 10, "new_xp": 9000000000, "new_level": 3})");
    grant(R"({"new_xp": 360, "new_level": 3, "next_level_xp": {"xp_needed": 300}})");
    grant(R"({"level": 3, "new_level": 40, "new_xp": 360})");
    bool answered = false;  // By a back end that hasn't heard of it.
    run.Get<UserService>().getLevelInfo.Call(&run, [&](const auto&) { answered = true; }, {});
    run.Until([&] { return answered; });
    EXPECT_EQ(heard, "0>50 50>350 level 1>3 ");
    // Still from the grant of 350: neither the broken ones nor the server's own answer has changed
    // it.
    EXPECT_EQ(users.Level().NextLevelXp, 600);

    run.RestartGame();
    LogIn("second");
    EXPECT_EQ(users.Level().NextLevelXp, 100) << "another player begins at the first level";
}

TEST_F(UserManagerTest, CountsBuffsDown) {
    LogIn();
    EXPECT_THAT(users.GetBuffs(), IsEmpty());
    server.Visit([&](DevServer::World& world) {
        DevServer::GrantBuff(world, users.User()->Id, "animal_needs", 1.5, 60);
        // Lasts no time at all, so it must be missing from the list, which then has one entry.
        DevServer::GrantBuff(world, users.User()->Id, "over", 2, 0);
    });
    bool answered = false;  // The login may have asked as well: its answer comes first.
    run.Get<UserService>().getBuffs.Call(&run, [&](const auto&) { answered = true; }, {});
    run.Until([&] { return answered; });
    ASSERT_EQ(users.GetBuffs().size(), 1);
    EXPECT_EQ(users.GetBuffs()[0].Factor, 1.5F);
    run.Step(700);  // 21 seconds.
    // 60 seconds less the 21 that were stepped; the tolerance covers the time the answers took.
    EXPECT_NEAR(users.GetBuffs()[0].ExpireDelta(), 39, 1.5);
}

}  // namespace
