#include <gmock/gmock.h>

#include "cards/CardPayments.h"
#include "cards/ICardManager.h"
#include "devserver/calls/Notifications.h"
#include "store/IPaymentManager.h"
#include "tests/Game.h"
#include "ui/popups/IBackendNotificationManager.h"

using namespace Verantis::Pavilo;

namespace {

TEST(CardGiftTest, AGiftIsShownAndAnUnlockedCardIsPaid) {
    Game game;
    game.Start();
    game.Expect("Balance/Value", "5,000");
    game.Server.Visit([](DevServer::World& world) {
        DevServer::Notify(world, world.Players().back(), 171, DevServer::JsonObject{{"cards", {101, 501, 107}}});
    });
    game.Service<Verantis::Core::IBackendNotificationManager>().RefreshNotifications();
    game.UntilShown("FreeCardNotification");
    game.TapText("OK");
    game.UntilGone("FreeCardNotification");

    const CardPointer card = game.Service<ICardManager>().GetCard(101);
    game.Service<IPaymentManager>().ExecuteRequest(std::make_shared<UnlockCardRequest>(
        card, Verantis::Core::VOPrice{.Price = 7, .Kind = Verantis::Core::Currency::Premium}));
    game.UntilShown("StandardNotification");
    game.TapText("No");
    game.UntilGone("StandardNotification");
    game.Expect("PremiumBalance/Value", "50");
}

}  // namespace
