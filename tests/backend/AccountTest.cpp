/*
 * Plays a client against a development back end and checks which account it holds after logins,
 * password changes, restarts and a ban. The tests act by typing and tapping or by calling a
 * service directly, then wait for a notification or a label before they go on, because answers
 * arrive in later frames. The id of the player, taken after a start, tells the accounts apart. The
 * order of the password changes matters, since each builds on the password that the server holds
 * by then.
 */
#include <gmock/gmock.h>

#include "backend/IUserManager.h"
#include "client/Bootstrap.h"
#include "core/IGameRestarter.h"
#include "core/Launch.h"
#include "devserver/World.h"
#include "services/settings/ISettingsManager.h"
#include "tests/Game.h"
#include "tests/devserver/Caller.h"
#include "ui/account/AccountPopups.h"

using namespace Verantis::Core;

namespace {

// The account as the player has it, in the running client.
class AccountTest : public testing::Test {
protected:
    // Opens a popup by its type with empty data, through the message bus, so that a test needn't
    // find the way to it through the interface.
    template <class Popup>
    void Open() {
        game.Service<IMessageBus>().Publish(ShowPopupMessage(
            &Bootstrap::Instance(), {Engine::TypeId::Of<Popup>(), {}, std::make_shared<INotificationData>()}));
    }
    int Player() { return game.Service<IUserManager>().User()->Id; }

    Game game;
};

TEST_F(AccountTest, LeadsToAnotherZooAndBack) {
    game.Start();
    const int own = Player();
    Open<SetAccountDataPopup>();
    game.Type("UsernameInput", "ada");
    game.Type("PasswordInput", "sesame");
    game.Tap("ConfirmButton");
    game.UntilShown("StandardNotification");
    game.Tap("StandardNotification/Text");
    game.UntilGone("StandardNotification");

    // A second player on the same server, who gets a name and a password here so that the game can
    // log in as somebody else.
    Caller other(game.Server.Address());
    other.LogIn("elsewhere");
    other.Call("user", "changeLoginAndPassword", {"eve", "sesame"});
    const int others = static_cast<int>(other.Call("user", "getAccountSettings").at("id").as_int64());
    Open<SwitchAccountPopup>();
    game.UntilShown("SwitchAccountPopup");
    EXPECT_FALSE(game.Shows("BackButton")) << "who is at home has no way back";
    game.Type("UsernameInput", "eve");
    game.Type("PasswordInput", "sesame");
    game.Tap("LoginButton");
    game.Start();
    EXPECT_EQ(Player(), others);
    game.Service<Verantis::Pavilo::ISettingsManager>().ChangePassword("sesame", "simsala");
    game.Expect("StandardNotification/TitleLabel", "Done!");
    game.Restart();
    EXPECT_EQ(Player(), others) << "the device knows the new password, too";

    const auto changeUnheard = [this](const std::string& oldPassword, const std::string& newPassword) {
        // Lose lets the server do its work but drops the answer. A call is tried three times, so
        // three losses make it fail for the client while the password has changed on the server.
        game.Server.AddFault({.Kind = DevServer::FaultKind::Lose, .Call = "user.changePassword", .Times = 3});
        game.Service<Verantis::Pavilo::ISettingsManager>().ChangePassword(oldPassword, newPassword);
        game.Expect("StandardNotification/TitleLabel", "Oh dear!");
        game.Tap("StandardNotification/PopupButton");
        game.UntilGone("StandardNotification");
    };
    changeUnheard("simsala", "abrakadabra");
    game.Restart();
    EXPECT_EQ(Player(), others) << "also when it never heard that the change has worked";

    // The server has taken "hocuspocus" already, so the second try with "abrakadabra" is refused.
    // That refusal must not make the device forget the newer password.
    changeUnheard("abrakadabra", "hocuspocus");
    game.Service<Verantis::Pavilo::ISettingsManager>().ChangePassword("abrakadabra", "hocuspocus");
    game.Expect("StandardNotification/TitleLabel", "Change password");
    game.Restart();
    EXPECT_EQ(Player(), others) << "nor when the player has tried it again, which was refused";

    // Two changes work unheard, so the server holds "shazam". The third names a wrong old password
    // and changes nothing there, and "abc" is too short to be taken. The restart has to find
    // "shazam" among all that was tried.
    changeUnheard("hocuspocus", "fidibus");
    changeUnheard("fidibus", "shazam");
    changeUnheard("no longer right", "never valid");
    game.Service<IUserManager>().SetAccountData("mia", "abc");
    game.Until("the refusal of the password only", [&] { return game.ShowsTextWith("at least four characters"); });
    game.Restart();
    EXPECT_EQ(Player(), others) << "nor of the one after that, nor with another name";

    // The device still knows the account it began with and shows its id. Now there is a way back,
    // unlike at the first switch.
    Open<SwitchAccountPopup>();
    game.Expect("OriginalAccountLabel", std::to_string(own));
    game.Tap("BackButton");
    game.Start();
    EXPECT_EQ(Player(), own);
}

TEST_F(AccountTest, TheBackKeyLeadsOutOfAFailedLogin) {
    game.Start();
    const int own = Player();
    game.Service<IUserManager>().LoginWithUserdata("nobody", "nothing");
    game.UntilShown("StandardNotification");
    game.Wait(1);
    game.Press(Engine::Key::Escape);
    game.Start();
    EXPECT_EQ(Player(), own);
}

TEST_F(AccountTest, BeginsAgainAfterABan) {
    const auto setRole = [this](UserRole role) {
        // Changes all players of the server, so the test needn't know which one is its own.
        game.Server.Visit([&](DevServer::World& world) {
            for (const int64_t player : world.Players()) {
                DevServer::Object(world.GetPlayer(player).Change(), "account")["role"] = static_cast<int>(role);
            }
        });
    };
    game.Start();
    setRole(UserRole::BannedByInsult);
    game.Service<IGameRestarter>().RestartGame();
    game.Expect("ErrorNotification/TextLabel", "This account is closed. Our support team can tell you why.");
    // The role has to change before the tap, because the tap begins the start again and a player
    // who is still banned would be refused once more.
    setRole(UserRole::Admin);
    game.Tap("ErrorNotification/Text");
    game.Start();
    EXPECT_TRUE(Launch::DebugAccess);
}

}  // namespace
