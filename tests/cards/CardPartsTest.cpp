/*
 * Plays through the life of card parts: the player buys what is missing, turns a full set into the
 * card or drops it, both through the part manager and in the trade window. Popups and answers take
 * time, so the tests wait for a count or a widget before they go on. Two tests follow the news
 * about a full set, which must come neither too early nor for parts already used.
 */
#include <gmock/gmock.h>

#include "backend/ILevel.h"
#include "cards/CardNotifications.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/World.h"
#include "devserver/calls/Level.h"
#include "engine/widgets/Button.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;

namespace {

std::vector<std::string> Names(const std::vector<CardPointer>& cards) {
    std::vector<std::string> names;
    for (const CardPointer& card : cards) names.push_back(card->Name);
    return names;
}

TEST(CardPartsTest, PartsBecomeTheCard) {
    Game game;
    game.Start();
    auto& parts = game.Service<ICardPartManager>();
    const CardPointer part = parts.GetCard(1101);  // Two of three that make a lion.
    const CardPointer lion = game.Service<ICardManager>().GetCard(101);
    ASSERT_EQ(part->Count(), 2);
    const int lions = lion->Count();
    const int64_t price = parts.GetCompletePrice(*part).Price;
    EXPECT_GT(price, 0);

    parts.AskToCompleteCard(part);
    game.Expect("CompleteCardNotification/Price/Value", std::to_string(price));
    game.TapText("Yes");
    game.Until("the last part", [&] { return part->Count() == 3; });
    game.Expect("PremiumBalance/Value", std::to_string(50 - price));
    // Completing a full set must cost nothing. That shows only later, when the premium balance is
    // read again after a wait: still 50 less the first price.
    parts.CompleteCard(part);
    EXPECT_EQ(parts.GetCompletePrice(*part).Price, 0) << "nothing is missing";

    parts.RedeemCard(part->Id);
    game.UntilShown("StandardNotification");
    game.TapText("Yes");
    game.Until("the lion", [&] { return lion->Count() == lions + 1; });
    EXPECT_EQ(part->Count(), 0);
    // Three parts make one lion, so each is worth a third of its price.
    EXPECT_EQ(part->Price.Price, lion->Price.Price / 3);
    game.Wait(1);
    EXPECT_EQ(game.Read("PremiumBalance/Value"), std::to_string(50 - price));

    using enum CardType;
    const auto filter = [&](const std::optional<std::vector<CardType>>& types, const std::string& text) {
        return Names(parts.FilterCards(CardRarity::Uncommon, types, false, text, true));
    };
    // Case and the leading blank don't matter: " LIO" finds lion.
    EXPECT_THAT(filter(std::vector{Animal}, " LIO"), testing::Contains("lion"));
    EXPECT_THAT(filter(std::vector{Decoration}, "lion"), testing::IsEmpty());
    // Empty braces make an empty optional, which sets no limit on the type. The lion's parts are
    // listed though none are left, unlike in GetUserCardParts.
    EXPECT_THAT(filter({}, ""), testing::Contains("lion"));
    EXPECT_THAT(Names(parts.GetUserCardParts()), testing::Not(testing::Contains("lion")));

    game.Service<ICardManager>().RefreshCards();  // Brings new cards: the parts are found among them again.
    game.Until("the new catalogue", [&] { return parts.GetCard(1101) != part && parts.GetCard(1104)->Count() == 3; });
}

TEST(CardPartsTest, NewPlayersHearOfTheirsWhenTheMenuLeadsThere) {
    Game game({.Park = "small"});
    game.Start();
    // Sets the experience on the server only; RefreshLevel makes the client fetch it.
    SetExperience(game.Server, DevServer::ExperienceOf(4));
    game.Service<IUserLevelProvider>().RefreshLevel();
    game.UntilShown("TradeCounter");
    game.TapText("Shop");
    game.UntilShown("ShopWindow");
    // Looks once a second, because a popup that came and went would be missed by one look at the
    // end.
    for (int second = 0; second < 30; ++second) {
        game.Wait(1);
        ASSERT_FALSE(game.ShowsText("All parts collected!")) << "they weren't earned there";
    }
    game.Tap("ShopWindow/CloseButton");
    // The news was held back while the shop was open and comes once it is closed.
    game.Until("news of the giraffe", [&] { return game.ShowsText("All parts collected!"); });
    game.Expect("TradeCounter/Count", "1");
    game.TapText("Have a look");
    game.UntilShown("StandardNotification");
    game.TapText("Yes");
    game.UntilGone("TradeCounter");
}

TEST(CardPartsTest, NobodyHearsOfPartsThatHaveBecomeTheCardMeanwhile) {
    Game game({.Park = "small"});
    game.Start();
    auto& parts = game.Service<ICardPartManager>();
    const CardPointer part = parts.GetCompleteParts().front();
    SetExperience(game.Server, DevServer::ExperienceOf(4));
    game.Service<IUserLevelProvider>().RefreshLevel();
    game.UntilShown("TradeCounter");
    game.Service<ICardManager>().RefreshCards();  // As presents do.
    // New card objects can be there before their counts, so both are waited for; part stays the
    // old object and serves for its id only.
    game.Until("the new catalogue",
               [&] { return parts.GetCard(part->Id) != part && !parts.GetCompleteParts().empty(); });
    parts.RedeemCard(part->Id);
    game.TapText("Yes");
    game.Until("the card", [&] { return parts.GetCompleteParts().empty(); });
    game.TapText("OK");
    // The full set was used before its news was shown, so the whole time must pass without it.
    for (int second = 0; second < 40; ++second) {
        game.Wait(1);
        ASSERT_FALSE(game.ShowsText("All parts collected!"));
    }
}

TEST(CardPartsTest, TheOverviewTurnsThemIntoCardsSellsAndDropsThem) {
    Game game;
    game.Start();
    auto& parts = game.Service<ICardPartManager>();
    const CardPointer lion = parts.GetCard(1101);  // Two of three.
    const auto usable = [&](const std::string& button) { return game.Get<Engine::Button>(button).Usable(); };
    game.TapText("Trade");
    game.UntilShown("TradeWindow");
    EXPECT_FALSE(usable("RedeemButton"));
    game.Tap("TradeWindow/FilterButton");
    game.Tap("FilterPanel/FilterBuildings");
    game.UntilShown("TradeWindow/EmptyState");
    // Choosing a filter closes the panel by itself.
    EXPECT_FALSE(game.Shows("FilterPanel"));
    game.Tap("TradeWindow/AllButton");
    // Tapping the tile selects two of three parts: enough to buy the rest, not to redeem.
    game.TapText("2/3");
    EXPECT_FALSE(usable("RedeemButton"));
    game.Tap("CompleteButton");
    // The first No asks for confirmation, and a No to that leads back to the offer, so the last
    // part can still be bought.
    game.TapText("No");
    game.UntilShown("StandardNotification");  // Are you sure?
    game.TapText("No");
    game.UntilShown("CompleteCardNotification");
    game.TapText("Yes");
    game.Until("the last part", [&] { return lion->Count() == 3; });
    // Built only now because its text depends on the count, which has just become 3 of 3.
    const std::string advice = BuyCardNotificationData(lion->GetCardInfo<CardPartInfo>()->RedeemCard).Content;
    EXPECT_TRUE(advice.ends_with("Lion: all 3 parts are yours. Under “Trade” they become the whole card."));

    game.UntilShown("StandardNotification");  // Shall they become the card?
    game.TapText("No");
    game.UntilGone("StandardNotification");
    // Declining keeps the parts but ends the selection, so they are tapped again below.
    EXPECT_FALSE(usable("CompleteButton") || usable("DeleteButton")) << "none is selected";
    game.Tap("TradeWindow/lion_part");
    game.Tap("RedeemButton");
    game.UntilShown("StandardNotification");
    game.TapText("Yes");
    game.UntilGone("TradeWindow/lion_part");
    EXPECT_EQ(lion->Count(), 0);
    game.Expect("StandardNotification/TitleLabel", "Lion +1");
    game.TapText("OK");

    // Taken after the lion's parts are gone; two kinds are needed, one to drop and one to keep
    // selected.
    const std::vector<CardPointer> others = parts.GetUserCardParts();
    ASSERT_GT(others.size(), 1U);
    game.UntilGone("StandardNotification");
    game.Tap("TradeWindow/" + others[0]->Name + "_part");
    game.Tap("DeleteButton");
    game.UntilShown("StandardNotification");
    game.TapText("Yes");
    game.UntilGone("TradeWindow/" + others[0]->Name + "_part");
    EXPECT_EQ(others[0]->Count(), 0);
    game.UntilGone("StandardNotification");
    game.Tap("TradeWindow/" + others[1]->Name + "_part");
    game.Wait(3);  // The back end tells once more what the player has.
    EXPECT_TRUE(usable("DeleteButton")) << "the player has chosen it";
}

}  // namespace
