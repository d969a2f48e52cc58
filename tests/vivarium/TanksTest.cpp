#include "core/IGameRestarter.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/placement/EntityRemoval.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {
namespace {

class TanksTest : public PlacingPlayer {
protected:
    TanksTest() : PlacingPlayer("empty") {
        Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
            DevServer::Object(player, "level")["xp"] = 50000;  // No new level comes between.
            Give(player, {"terrarium_house", "frog", "enclitem_terrarium_feeding"});
        });
    }

    EnclosureBuildingDataProvider& House() {
        return *Find(GameEntityType::EnclosureBuildings)->GetModule<EnclosureBuildingDataProvider>();
    }
    VivariumDataProvider& Tank(size_t index = 0) {
        return *House().GetVivariumEnclosuresEntities().at(index)->GetModule<VivariumDataProvider>();
    }
    // Place, column and gender agree, and the back end knows where everybody is.
    void ExpectOrder() {
        for (const GameEntityPointer& tank : House().GetVivariumEnclosuresEntities()) {
            const Cell cell = tank->Spatial->Anchor();
            for (const auto* animal : tank->GetModule<VivariumDataProvider>()->Animals()) {
                const Cell own = animal->Owner->Spatial->Anchor();
                EXPECT_TRUE(own == cell || own == cell + Cell(1, 0));
                EXPECT_EQ(animal->Gender(), own.X % 2 == 0 ? AnimalGender::Female : AnimalGender::Male);
                EXPECT_EQ(animal->Gender(),
                          VivariumAnimalDataProvider::GetGenderForStartPosition(animal->StartPosition));
            }
        }
        ExpectAgreement();
    }
};

TEST_F(TanksTest, WhatLivesInATankGoesIntoItsHouse) {
    Begin(MakePlacementMode(Card("frog"), false));
    game.TapText("Build it");
    game.UntilGone("StandardNotification");
    Hold({60, 60});
    Confirm();
    game.Until("the answer", [this] { return !IsWaiting(); });
    Cancel();
    for (const char* card : {"frog", "frog"}) PlaceOne(card, GameEntityType::Animals, {61, 61});
    PlaceOne("enclitem_terrarium_feeding", GameEntityType::EnclosureObjects, {61, 61});
    EXPECT_EQ(Tank().Animals().size(), 2U);
    EXPECT_EQ(Tank().EnclosureObjects().size(), 1U);
    ExpectOrder();

    const auto genders = [this] {
        std::map<int, AnimalGender> all;
        for (const auto* animal : Tank().Animals()) all[animal->Id()] = animal->Gender();
        return all;
    };
    const auto before = genders();
    Move(Find(GameEntityType::EnclosureBuildings), {67, 62});  // An odd way, which would swap the columns.
    game.Until("the answer", [this] { return !IsWaiting(); });
    ExpectOrder();
    game.Service<IGameRestarter>().RestartGame();
    game.Start();
    Tank().PreInitView();
    ExpectOrder();
    EXPECT_EQ(genders(), before);
}

}  // namespace
}  // namespace Verantis::Pavilo
