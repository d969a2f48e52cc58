/*
 * Buys two things through payment requests, a larger park and a refill for an object in it, and
 * checks the balances and the changed data after each question is answered.
 */
#include <gmock/gmock.h>

#include "devserver/World.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/KindFactories.h"
#include "store/IPaymentManager.h"
#include "store/StorePayments.h"
#include "tests/BackEnd.h"
#include "tests/Game.h"

using namespace Verantis::Pavilo;
using DevServer::JsonObject;

namespace {

constexpr int Bowl = 7;

TEST(ParkPurchaseTest, EnlargesTheParkAndRefillsWhatStandsInIt) {
    Game game;
    game.Start();
    // This changes only the server, so the game gets a bowl with the same id built by hand further
    // down.
    ChangePlayer(game.Server, [](JsonObject& player) {
        DevServer::Object(player, "level")["xp"] = 100'000;
        DevServer::List(DevServer::Object(player, "park"), "EnclosureObjects")
            .push_back(JsonObject{{"id", Bowl}, {"charges", 1}});
    });
    auto& payments = game.Service<IPaymentManager>();
    Instance& own = game.Service<IInstanceManager>().Own();
    const int left = own.Park->ParkData().CellX;
    payments.ExecuteRequest(
        std::make_shared<ExpandBuildingZoneRequest>(std::vector{payments.GetBuyOption("expand_park_fee0")}, "nw"));
    game.TapText("2,000");
    game.Expect("Balance/Value", "3,000");
    // The park grows to its left, so its first cell moves down by 20.
    EXPECT_EQ(own.Park->ParkData().CellX, left - 20);

    const auto record = std::make_shared<VOEnclosureObject>();
    record->Id = Bowl;
    record->EnclosureObjectId =
        game.Service<IFactoryManager>().GetFactory<EnclosureObjectFactory>()->Templates.GetTemplates().front()->Id;
    const GameEntityPointer bowl = game.Service<IFactoryManager>().CreateEntity(record);
    own.EntityManager->AddEntity(bowl);
    const auto refill = [&] {
        payments.ExecuteRequest(std::make_shared<RechargeEnclosureObjectRequest>(
            *bowl->GetModule<RechargeEnclosureObjectRequest::Provider>(),
            payments.GetBuyOption(BuyOption::RechargeEnclosureObjectFee), 10));
    };
    refill();
    game.TapText("Yes");
    game.Expect("PremiumBalance/Value", "45");
    // The entity was made from this record, so the refill shows up in it: the server's 1 and the
    // 10 bought make 11.
    EXPECT_EQ(record->Charges, 11);
    // Otherwise the next Yes might meet the old question.
    game.UntilGone("StandardNotification");

    refill();
    game.Wait(1);
    // The test still holds the bowl, but the park doesn't, so the Yes must neither buy nor cost
    // anything: the diamonds stay at 45.
    own.EntityManager->RemoveEntity(bowl);  // While the question is open.
    game.TapText("Yes");
    game.Wait(1);
    EXPECT_EQ(game.Read("PremiumBalance/Value"), "45");
}

}  // namespace
