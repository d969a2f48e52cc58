/*
 * Sells cards in a running game through the popup that SellCard opens, and checks the amount, the
 * reward and what is left afterwards. A tree comes first, then an animal, which can also be
 * released for experience.
 */
#include <gmock/gmock.h>

#include "cards/CardNotifications.h"
#include "cards/ICardManager.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;

namespace {

TEST(SellCardTest, SellsCardsAndSetsAnimalsFree) {
    Game game;
    game.Start();
    auto& cards = game.Service<ICardManager>();
    const auto open = [&](const CardPointer& card) {
        cards.SellCard(card);
        game.UntilShown("SellCardNotification");
    };
    const auto tree = cards.GetCard(537);  // Six of them.
    const int64_t worth = tree->Price.SellPrice;
    open(tree);
    EXPECT_FALSE(game.Shows("SellOptions")) << "only animals can be set free";
    game.Tap("DecreaseAmountButton");
    EXPECT_EQ(game.Read("AmountInput"), "1");
    game.Type("AmountInput", "9");
    game.Expect("AmountInput", "6");
    game.Tap("DecreaseAmountButton");
    // Nine was cut to the six in stock, then lowered to five. Multiplying before halving rounds
    // only once: a worth of 5 gives 12, not 10.
    game.Expect("RewardLabel", std::to_string(worth * 5 / 2));
    game.TapText("OK");
    game.Until("the sale", [&] { return tree->Count() == 1; });
    game.Until("the money", [&] { return game.Read("Balance/Value") != "5,000"; });

    const auto zebra = cards.GetCardByNameAndType("zebra", CardType::Animal);
    const int before = zebra->Count();
    open(zebra);
    game.Tap("ReleaseToggle");
    game.Expect("RewardLabel", std::to_string(zebra->ReleaseXp()));
    game.TapText("OK");
    game.Until("the farewell", [&] { return zebra->Count() == before - 1; });
    const int xp = zebra->ReleaseXp();
    // Release is chosen from the start here, so the label must show experience without a tap on
    // the toggle.
    AskWhatToGiveAway(game.Find("MainMenu"), zebra, SellCardNotificationData::Options::Release);
    game.Expect("RewardLabel", std::to_string(xp));
}

}  // namespace
