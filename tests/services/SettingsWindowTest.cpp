/*
 * Uses the settings window as a player would and checks that the changes reach the account, the
 * device and the next start. The fixture opens the window, and the tests read the user afresh from
 * its manager after each step. Faults in the server delay or refuse single calls to show that what
 * was set is kept. Password, address and deletion are decided by the server, so those tests wait
 * for its answer before they go on.
 */
#include <gtest/gtest.h>

#include "backend/IUserManager.h"
#include "backend/UserService.h"
#include "engine/app/Application.h"
#include "engine/data/Settings.h"
#include "engine/device/Links.h"
#include "services/settings/ISettingsManager.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

class SettingsWindowTest : public testing::Test {
protected:
    SettingsWindowTest() {
        game.Start();
        game.Tap("SettingsButton");
        game.UntilShown("SettingsWindow");
    }
    // Asks the manager each time, so a check after a restart sees the user of that start and holds
    // no reference to an earlier one.
    const IUser& User() { return *game.Service<IUserManager>().User(); }

    Game game;
};

TEST_F(SettingsWindowTest, WhatIsSetOutlivesARestart) {
    const int before = User().AvatarId;
    // The request goes out before the changes and is answered 30 seconds late. What it brings must
    // not replace the newer settings.
    game.Server.AddFault({.Kind = DevServer::FaultKind::Delay, .Call = "user.getAccountSettings", .Seconds = 30});
    game.Service<UserService>().getAccountSettings();  // Its answer will be older than what is set here.
    game.Tap("Avatars/PrevButton");                    // The own one is on this page.
    game.Wait(1);
    game.Tap("AvatarViewModel/Picture");
    game.Tap("GameSettings");
    game.Tap("Music");
    game.Tap("VisitorsMedium");
    game.Tap("AllowMiniquestsFinished");
    const auto askedForPackages = [this] {
        // Counts the calls that have reached the server so far, so two counts can be compared.
        return std::ranges::count(game.Server.Received(), "user.getPaymentConfig");
    };
    const auto packagesBefore = askedForPackages();
    game.Tap("GameSettingsNotification/PopupButton");
    game.UntilGone("GameSettingsNotification");
    game.Tap("SettingsWindow/CloseButton");
    game.UntilGone("SettingsWindow");
    // Saving must not ask for the packages. The wait below ends with the next such request, and
    // only then is the account looked at.
    EXPECT_EQ(askedForPackages(), packagesBefore) << "the store sells the same";
    game.Until("the account", [&] { return askedForPackages() > packagesBefore; });
    EXPECT_NE(User().AvatarId, before);
    EXPECT_EQ(User().VisitorCapLevel, VisitorCap::Medium);
    game.Restart();
    // Checked before and after the restart: first that the late answer changed nothing, then that
    // the server has stored it.
    EXPECT_NE(User().AvatarId, before);
    EXPECT_EQ(User().VisitorCapLevel, VisitorCap::Medium);
    EXPECT_EQ(User().PopupNotificationFilterLevel, NotificationFilter::None);
    EXPECT_TRUE(User().AllowFriendRequests);
    // The default is the opposite of what is expected in both lines, so an entry that was not
    // written fails the test.
    EXPECT_EQ(Application::Current().GetSettings().Number("tambm_music", 1), 0);
    EXPECT_EQ(Application::Current().GetSettings().Number("tambm_sound", 0), 1);
}

TEST_F(SettingsWindowTest, AnotherLanguageCountsFromTheNextStartOnWithAllThatWasSavedWithIt) {
    game.Tap("GameSettings");
    game.Tap("German");
    game.Tap("VisitorsNone");
    game.Tap("NewsNotifications");
    // The first call to save the visitors is made to fail. The level is checked after the restart,
    // so the change has to get through in spite of it.
    game.Server.AddFault({.Call = "user.changeGraphicVisitorCap"});  // The first try.
    game.Tap("GameSettingsNotification/PopupButton");
    // The new language brings up the loading screen by itself; the test does not restart the game.
    game.UntilShown("LoadingScreen");
    game.Start();
    game.Tap("SettingsButton");
    game.Expect("SettingsWindow/Title", "Einstellungen");
    EXPECT_EQ(User().VisitorCapLevel, VisitorCap::None);
    auto& settings = game.Service<ISettingsManager>();
    // Only the news was switched off, and the neighbouring kind must be untouched.
    EXPECT_FALSE(settings.WantsMessages(PushNotificationsFilter::News));
    EXPECT_TRUE(settings.WantsMessages(PushNotificationsFilter::Animals));
}

TEST_F(SettingsWindowTest, TheBackEndDecidesAboutPasswordAndAddress) {
    // Goes through the whole dialogue once and compares the title of the reply. "Done!" means
    // success, "Change password" a refusal.
    const auto change = [this](const std::string& old, const std::string& next, const std::string& answer) {
        game.Tap("ChangePassword");
        game.Type("OldPassword", old);
        game.Type("NewPassword", next);
        game.Tap("ChangePasswordNotification/PopupButton");
        game.Expect("StandardNotification/TitleLabel", answer);
        game.Tap("StandardNotification/PopupButton");
        game.UntilGone("StandardNotification");
    };
    // The account has no password yet, so the old one is left empty.
    change("", "sesame", "Done!");
    change("wrong", "simsala", "Change password");
    // The new password is typed with spaces and an invisible joiner around it. The change of
    // address below succeeds with plain "simsala", so they are not kept.
    change("sesame", " simsala\u200D ", "Done!");

    game.Tap("ChangeEmail");
    game.Type("Email", "ada@example.org");
    game.Type("Password", "simsala");
    game.Tap("ChangeEmailNotification/PopupButton");
    game.Until("the new address", [this] { return User().Email == "ada@example.org"; });
    game.Tap("VerifyEmail");
    game.Until("the letter", [this] { return game.ShowsTextWith("An e-mail is on its way to ada@example.org"); });
    game.Tap("StandardNotification/PopupButton");
    // The confirmation happens outside the game, which learns of it when the player comes back.
    game.GoAway(60);  // To read it.
    game.UntilGone("VerifyEmail");
    EXPECT_TRUE(User().IsVerified);
    // Only the ending differs from the confirmed address, which is enough to lose the
    // confirmation.
    game.Service<ISettingsManager>().ChangeEmail("ada@example.com", "simsala");
    game.Until("another address", [this] { return User().Email == "ada@example.com"; });
    EXPECT_FALSE(User().IsVerified) << "nobody has confirmed this one";
}

TEST_F(SettingsWindowTest, TheAccountIsDeletedOnlyByThoseWhoConfirm) {
    const int before = User().Id;
    // Called on the service directly to show that the server refuses a wrong password whatever the
    // window allows.
    game.Service<ISettingsManager>().DeleteAccount("wrong password");
    game.Until("a refusal", [this] { return game.ShowsTextWith("Your account could not be deleted."); });
    game.Tap("StandardNotification/PopupButton");
    game.UntilGone("StandardNotification");
    game.Tap("DeleteAccount");
    game.Tap("DeleteButton");
    game.Wait(1);
    // Without the confirmation the button does nothing and the dialogue stays open.
    EXPECT_TRUE(game.Shows("DeleteAccountNotification"));
    game.Tap("Confirmation");
    game.Tap("DeleteButton");
    game.UntilShown("StandardNotification");
    game.Tap("StandardNotification/PopupButton");
    game.Start();
    // The next start makes a new account, recognised by its other id.
    EXPECT_NE(User().Id, before);
}

TEST(InfoPopup, OpensThePagesAboutTheGame) {
    Game game;
    game.Start();
    std::string opened;
    auto connection = Engine::LinkOpened().Connect([&opened](const std::string& address) { opened = address; });
    game.Tap("InfoButton");
    game.TapText("Privacy");
    EXPECT_EQ(opened, "https://example.org/privacy");
    // The handler refers to a local string that is destroyed before `game`, so it must be
    // disconnected before the test returns.
    connection.Disconnect();
}

}  // namespace
}  // namespace Verantis::Pavilo
