/*
 * Lets the back end lose, cut, garble, alter, refuse or delay its answers to card calls and checks
 * that the client recovers. Both sides are reduced to the same kind of map, so a single comparison
 * covers cards, parts, coins and experience. The first test runs its deeds one after another in
 * one game, each starting from what the former left behind. The second spoils the answers that
 * bring the catalogue and the library and waits for the cards all the same.
 */
#include <gmock/gmock.h>

#include <map>

#include "backend/ILevel.h"
#include "cards/CardMessages.h"
#include "cards/CardPayments.h"
#include "cards/CardService.h"
#include "cards/ICardManager.h"
#include "cards/parts/ICardPartManager.h"
#include "devserver/World.h"
#include "store/IPaymentManager.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;
using DevServer::FaultKind;

namespace {

using Holdings = std::map<int64_t, int64_t>;    // Counts, by the ids of their cards.
constexpr int64_t Coins = -1, Experience = -2;  // Which cards are given away for.

// The back end and the client have to agree about it after all that follows.
Holdings KnownToBackEnd(Game& game) {
    DevServer::JsonObject player = ReadPlayer(game.Server);
    Holdings holdings{{Coins, DevServer::Whole(player.at("balance").at("balance"))},
                      {Experience, DevServer::Whole(player.at("level").at("xp"))}};
    for (const char* list : {"library", "parts"}) {
        for (const auto& card : DevServer::List(DevServer::Object(player, "cards"), list)) {
            const int64_t count = DevServer::Whole(card.at("count"));
            // Leaves out empty holdings, as the client's side does: an entry of 0 against a
            // missing entry would make the maps unequal.
            if (count > 0) holdings[DevServer::Whole(card.at("id"))] = count;
        }
    }
    return holdings;
}
Holdings KnownToClient(Game& game) {
    Holdings holdings;
    for (const CardPointer& card : game.Service<ICardManager>().GetCards()) {
        // Only zero is skipped, so a count that fell below it stays in the map and shows up as a
        // difference.
        if (card->Count() != 0) holdings[card->Id] = card->Count();
    }
    holdings[Coins] = game.Service<IBalanceProvider>().GetBalance().Default;
    holdings[Experience] = game.Service<Verantis::Core::IUserLevelProvider>().Level().Xp;
    return holdings;
}

TEST(CardFaultsTest, CountsAgreeWhateverTheBackEndAnswers) {
    constexpr int Oak = 501, Lamp = 537, Zebra = 103, Lion = 1101, Giraffe = 1104, Fountain = 1543;  // Parts from 1000.
    Game game;
    game.Start();
    auto& cards = game.Service<ICardManager>();
    auto& parts = game.Service<ICardPartManager>();
    auto& service = game.Service<CardService>();
    // Finds the card anew at each call, since a refresh can put new objects in the catalogue.
    const auto buy = [&] {
        game.Service<IPaymentManager>().ExecuteRequest(std::make_shared<BuyCardRequest>(cards.GetCard(Oak), 2));
    };
    const auto redeem = [&] {
        parts.RedeemCard(Giraffe);
        game.TapText("Yes");
    };
    const auto sellTwo = [&] {
        for (int sold = 0; sold < 2; ++sold) {
            cards.SellCard(cards.GetCard(Oak), 1);
            game.Step(3);
        }
    };
    // Call says which call the fault hits and names the deed when it fails; Fault has no Call
    // until the loop fills it in.
    struct Deed {
        const char* Call;
        std::function<void()> Do;
        DevServer::Fault Fault;
    };
    // Each deed has to change what the back end holds, because the loop waits for that. The stocks
    // must last for all rows: those for Lamp ask to sell 2 + 1 + 1 = 4.
    const std::vector<Deed> deeds{
        {"Payment.buyCard", buy, {.Kind = FaultKind::Lose}},
        {"Payment.buyCard", buy, {.Kind = FaultKind::Change, .Message = R"({"data": null})"}},
        {"Shop.sellCard", [&] { cards.SellCard(cards.GetCard(Lamp), 2); }, {.Kind = FaultKind::Cut}},
        {"Shop.sellCard",
         [&] { cards.SellCard(cards.GetCard(Lamp), 1); },
         {.Kind = FaultKind::Change, .Message = R"({"card": null})"}},
        {"Shop.sellCard",
         [&] { cards.SellCard(cards.GetCard(Lamp), 1); },
         {.Kind = FaultKind::Change, .Message = "[]"}},
        {"Shop.releaseCard", [&] { service.releaseCard(Zebra, 1); }, {.Kind = FaultKind::Change, .Message = "[]"}},
        {"Shop.releaseCard",
         [&] { service.releaseCard(Zebra, 1); },
         {.Kind = FaultKind::Change, .Message = R"({"card": null, "granted_xp": null})"}},
        {"Payment.completeCardParts",
         [&] { parts.CompleteCard(parts.GetCard(Lion)); },
         {.Kind = FaultKind::Change, .Message = R"({"data": {}})"}},
        {"trade.redeemParts", redeem, {.Kind = FaultKind::Garbage}},
        {"Shop.trashCard",
         [&] { service.trashCard(Fountain, 1); },
         {.Kind = FaultKind::Change, .Message = R"({"card": null})"}},
        // What comes late knows less than what came before it.
        {"Shop.sellCard", sellTwo, {.Kind = FaultKind::Delay}},
        {"Shop.getLibraryCards", sellTwo, {.Kind = FaultKind::Delay}},
        {"trade.getCardParts", [&] { service.trashCard(Fountain, 1); }, {.Kind = FaultKind::Delay}},
    };
    for (const Deed& deed : deeds) {
        const Holdings before = KnownToBackEnd(game);
        DevServer::Fault fault = deed.Fault;
        fault.Call = deed.Call;
        game.Server.AddFault(fault);
        // Asks for the library just before the deed, so that its answer can cross with the change.
        // The fault is added earlier because it may be meant for this very question.
        game.Service<Verantis::Core::IMessageBus>().Publish(UserCardsUpdateRequired(&service));
        deed.Do();
        // Both sides can agree before the deed too; without now != before the wait could end at
        // once.
        game.Until(deed.Call, [&] {
            const Holdings now = KnownToBackEnd(game);
            return now != before && now == KnownToClient(game);
        });
        // A late answer could still undo the agreement, so some time passes before the last
        // comparison.
        game.Wait(3);
        EXPECT_EQ(KnownToClient(game), KnownToBackEnd(game)) << deed.Call;
    }
    // Takes the errors out and leaves the list empty; having none at all passes too.
    for (const std::string& error : std::exchange(game.Errors, {})) {
        EXPECT_THAT(error, testing::HasSubstr("Card parts: the response is")) << "the player sees that they are gone";
    }
}

TEST(CardFaultsTest, ThePlayersCardsAreAskedForUntilTheyCome) {
    constexpr int Oak = 501;
    Game game;
    // Two answers without cards, a refusal and an empty list, set up before Start because the
    // catalogue is asked for there.
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "Shop.getAllCards"});
    game.Server.AddFault({.Kind = FaultKind::Change, .Call = "Shop.getAllCards", .Message = "[]"});
    game.Start();
    auto& cards = game.Service<ICardManager>();
    ASSERT_TRUE(cards.HasCatalogue());

    // Changes the count on the server alone, so 77 can reach the client only with a later answer.
    ChangePlayer(game.Server, [](DevServer::JsonObject& player) {
        DevServer::Find(player["cards"].at("library").as_array(), "id", Oak)->at("count") = 77;
    });
    game.Server.AddFault({.Kind = FaultKind::Refuse, .Call = "Shop.getLibraryCards"});
    game.Service<Verantis::Core::IMessageBus>().Publish(UserCardsUpdateRequired(&game.Service<CardService>()));
    game.Until("the gift", [&] { return cards.GetCard(Oak)->Count() == 77; });
    EXPECT_TRUE(game.Shows("CardBar") && !game.Shows("LoadingScreen")) << "the game goes on";
}

}  // namespace
