/*
 * Follows a gift from the server through its popup to the client's count, and then an unlocking
 * that the player first declines and then pays for. The server's stock is changed before the
 * notification is sent and fetched.
 */
#include <gmock/gmock.h>

#include "cards/CardPayments.h"
#include "cards/ICardManager.h"
#include "devserver/calls/Cards.h"
#include "devserver/calls/Notifications.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"
#include "ui/popups/IBackendNotificationManager.h"

using namespace Verantis::Pavilo;

namespace {

TEST(CardGiftTest, AGiftIsShownAndAnUnlockedCardIsPaid) {
    Game game;
    game.Start();
    game.Expect("Balance/Value", "5,000");
    game.Server.Visit([](DevServer::World& world) { DevServer::AddCards(world, world.Players().back(), 501, 2); });
    TellPlayer(game.Server, DevServer::NotificationType::FreeCards, {{"cards", {103, 501, 107}}});
    game.Service<Verantis::Core::IBackendNotificationManager>().RefreshNotifications();
    game.UntilShown("FreeCardNotification");
    game.TapText("OK");
    game.UntilGone("FreeCardNotification");
    auto& cards = game.Service<ICardManager>();
    // The popup can be gone before the new count is known, so the count is waited for separately.
    game.Until("the gift", [&] { return cards.GetCard(501)->Count() == 5; });

    const CardPointer penguin = cards.GetCardByNameAndType("penguin", CardType::Animal);
    const auto unlock = [&] {
        const auto request =
            std::make_shared<UnlockCardRequest>(penguin, cards.CalcUnlockPriceForCard(*penguin).value());
        game.Service<IPaymentManager>().ExecuteRequest(request);
    };
    unlock();
    game.Expect("StandardNotification/Price/Value", "3,828");
    game.TapText("No");
    game.UntilGone("StandardNotification");
    unlock();
    game.TapText("Yes");
    // 5,000 - 3,828 = 1,172: the declined question cost nothing and the accepted one was paid
    // once.
    game.Expect("Balance/Value", "1,172");
    EXPECT_TRUE(penguin->ManuallyUnlocked);
}

}  // namespace
