/*
 * Plays with a house of small tanks as a player would, by cards, taps and drags, and compares the
 * result with the back end. The house is one building whose tanks are entities of their own, and
 * animals and equipment belong to a tank. Gender, column and start position of an animal depend on
 * one another, so ExpectOrder checks them together after steps that could disturb them. Changes on
 * the server go through Prepare or Visit, while the placing helpers work through the game itself.
 */
#include "park/definitions/IFactoryManager.h"
#include "park/definitions/ObjectDefinition.h"
#include "park/model/ObjectModules.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/objects/KindFactories.h"
#include "tests/BackEnd.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {
namespace {

// Starts from an empty park with the cards for a house, its animals and a feeding place already in
// the player's hands. House and Tank look their objects up anew with each call, so they can be
// used again after a restart.
class TanksTest : public PlacingPlayer {
protected:
    TanksTest() : PlacingPlayer("empty") {
        Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
            DevServer::Object(player, "level")["xp"] = 50000;  // No new level comes between.
            Give(player, {"terrarium_house", "frog", "frog_baby", "chameleon", "enclitem_terrarium_feeding"});
        });
    }

    EnclosureBuildingDataProvider& House() {
        return *Find(GameEntityType::EnclosureBuildings)->GetModule<EnclosureBuildingDataProvider>();
    }
    VivariumDataProvider& Tank(size_t index = 0) {
        // An index beyond the house's tanks throws, since at checks the range.
        return *House().GetVivariumEnclosuresEntities().at(index)->GetModule<VivariumDataProvider>();
    }
    // Place, column and gender agree, and the back end knows where everybody is.
    void ExpectOrder() {
        for (const GameEntityPointer& tank : House().GetVivariumEnclosuresEntities()) {
            // A tank is two columns wide: an animal stands on the anchor cell or on the one to its
            // right.
            const Cell cell = tank->Spatial->Anchor();
            for (const auto* animal : tank->GetModule<VivariumDataProvider>()->Animals()) {
                const Cell own = animal->Owner->Spatial->Anchor();
                EXPECT_TRUE(own == cell || own == cell + Cell(1, 0));
                // The column on the map decides: a female stands at an even X such as 60, a male
                // at an odd one such as 61. The start position must give the same answer.
                EXPECT_EQ(animal->Gender(), own.X % 2 == 0 ? AnimalGender::Female : AnimalGender::Male);
                EXPECT_EQ(animal->Gender(),
                          VivariumAnimalDataProvider::GetGenderForStartPosition(animal->StartPosition));
            }
        }
        ExpectAgreement();
    }
};

TEST_F(TanksTest, WhatLivesInATankGoesIntoItsHouse) {
    // There is no house yet, so the frog's card leads to an offer to build one. It is accepted,
    // and the house is set down first.
    Take("frog");
    game.TapText("Build it");
    game.UntilGone("StandardNotification");
    Hold({60, 60});
    Confirm();
    UntilAnswered();
    Cancel();
    // Both frogs are put on the same cell, yet one of each gender is expected, so the second has
    // to go to the free column.
    for (const char* card : {"frog", "frog"}) PlaceOne(card, GameEntityType::Animals, {61, 61});
    PlaceOne("enclitem_terrarium_feeding", GameEntityType::EnclosureObjects, {61, 61});
    EXPECT_EQ(Tank().Animals().size(), 2U);
    EXPECT_GT(Tank().Animals().front()->Data().CurrentFood, 0) << "Its window cares only for all at once.";
    EXPECT_TRUE(Tank().Container()->HasGender(AnimalGender::Male) &&
                Tank().Container()->HasGender(AnimalGender::Female));
    EXPECT_EQ(Tank().EnclosureObjects().size(), 1U);
    ExpectOrder();

    // Kept by id, because the order of the list may differ after the restart.
    const auto genders = [this] {
        std::map<int, AnimalGender> all;
        for (const auto* animal : Tank().Animals()) all[animal->Id()] = animal->Gender();
        return all;
    };
    const auto before = genders();
    // From 60 to 67 are seven columns, so a female's even column becomes an odd one. The animals
    // have to change places within the tank and keep their gender.
    Move(Find(GameEntityType::EnclosureBuildings), {67, 62});  // An odd way, which would swap the columns.
    UntilAnswered();
    ExpectOrder();
    game.Restart();
    Tank().PreInitView();
    ExpectOrder();
    EXPECT_EQ(genders(), before);
}

TEST_F(TanksTest, WhatServesAnimalsGoesToThem) {
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {60, 60});
    PlaceOne("frog", GameEntityType::Animals, {61, 61});
    // The id of the second tank, into which the frog is moved on the server. The first tank, where
    // the player put it, is empty after that.
    const int second = Tank(1).Owner->GetModule<EnclosureDataProvider>()->Id();
    Prepare([second](DevServer::JsonObject& player, DevServer::World&) {
        auto& frogs = DevServer::List(DevServer::Object(player, "park"), "animals");
        frogs.back().as_object()["enclosure_instance_id"] = second;
    });
    // Put down on the same cell as the frog before, but the feeding place must end up in the
    // second tank, where the animal now lives.
    PlaceOne("enclitem_terrarium_feeding", GameEntityType::EnclosureObjects, {61, 61});
    EXPECT_EQ(Tank(1).EnclosureObjects().size(), 1U);
}

// Where an animal of that kind would sit.
Vector2 PlaceOf(const std::string& species, int position) {
    const auto& animals = *Service<IFactoryManager>()->GetFactory<AnimalFactory>();
    const auto places = animals.GetGameObjectDefinition(species)->GetComponent("base")->Positions;
    // The position has to be one of those the species' definition lists.
    return std::ranges::find(places, position, &PositionElementDefinition::Suffix)->Offset;
}

TEST_F(TanksTest, ThePlayerChoosesThePlaceByMouseAndByFinger) {
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {61, 60});
    LookIntoHouse();
    ReadPraise();
    const std::string card = "frog_active/DragItem";
    game.Tap(card);
    EXPECT_EQ(Tank().VivariumType(), "pond") << "An empty tank shows how the frog would like it.";
    // Position 4 belongs to a female and 3 to a male. Taking 4 first by tap and 3 by drag shows
    // that the chosen place counts.
    game.TapAt(InTank(PlaceOf("frog", 4)));
    game.Until("a female", [this] { return Tank().Container()->GetAnimalPosition(4) != nullptr; });

    game.Wait(1);  // The card sinks back.
    ReadPraise();
    // The place is given within the tank, so the view's transform turns it into a point in the
    // world, where the card's position can be subtracted.
    const Vector3 goal =
        IVivariumView::Instance->TankView().ToWorld().Point({PlaceOf("frog", 3).x, PlaceOf("frog", 3).y, 0});
    // A distance of 1 in the world is half the screen's height, hence the factor that turns the
    // way into screen units.
    const Vector3 way = (goal - game.Find(card)->Position()) * (Interface::ScreenHeight / 2);
    game.Drag(card, {way.x, way.y});
    game.Until("a male", [this] { return Tank().Container()->GetAnimalPosition(3) != nullptr; });
    game.UntilPopup("StoryTaskDoneNotification");  // Two frogs were wanted.
    ReadPraise();
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    game.Drag(card, {0, 870});  // Past the tank: it returns.
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    EXPECT_EQ(Tank().Animals().size(), 2U);
    // The tap takes a frog in hand and the window closes before it is placed. Two frames later the
    // input must be back in its normal mode.
    game.Tap(card);
    CloseWindow();
    game.Step(2);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode()) << "Nobody holds a frog for ever.";
    ExpectOrder();
}

TEST_F(TanksTest, ATankTellsWhyItTakesNoMore) {
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {60, 60});
    LookIntoHouse();
    const auto use = [this](const std::string& name) {
        ReadPraise();
        game.Tap(name + "_active/DragItem");
        // A card that is refused at once leaves nothing in hand, so the tap into the tank follows
        // just when the input mode says that something is held.
        if (!game.Service<InputManager>().IsDefaultInputMode()) game.TapAt(InTank({600, 300}));
        UntilAnswered();
    };
    // After the message is closed, client and back end must still agree, so a refusal may not
    // leave half an action behind.
    const auto expectRefusal = [&](const std::string& name, const std::string& reason) {
        use(name);
        game.Until(reason, [&] { return game.ShowsText(reason); });
        game.TapText("OK");
        game.UntilGone("StandardNotification");
        ExpectAgreement();
    };
    // The order builds up the grounds for each refusal: a feeding place before the second one, a
    // frog before the chameleon, a full herd before one frog more.
    use("enclitem_terrarium_feeding");
    expectRefusal("enclitem_terrarium_feeding", "There is one already");
    use("frog");
    expectRefusal("chameleon", "Another species lives here");
    // Counts from 1 because one frog already lives here: with a limit of 4, three more follow.
    for (int count = 1; count < Tank().Animals().front()->MaxRoommates(); ++count) use("frog");
    expectRefusal("frog", "The herd is large enough");
    EXPECT_EQ(Tank().Animals().size(), static_cast<size_t>(Tank().Animals().front()->MaxRoommates()));
    ExpectOrder();
}

TEST_F(TanksTest, ABabyGrowsUpInItsTankAndGoesBackToTheCards) {
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {61, 60});
    PlaceInTank("frog_baby");
    UntilAnswered();
    // Asked for anew each time, since the button's state changes when the baby has grown up.
    const auto remove = [this] { return House().GetBaseButtonConfigs().front(); };
    EXPECT_FALSE(remove().Enabled);
    EXPECT_EQ(remove().ToolTip, "tt_context_menu_enclosure_inventory_disabled_baby");
    auto& record = Tank().Animals().front()->Data();
    // A copy, because the record is a reference and the gender is compared after the growth.
    const AnimalGender gender = record.Gender;
    // The time of growing up is set one second into the past on the server and in the client's
    // record below. Changed on one side alone, the two would disagree about the frog's age.
    game.Server.Visit([&](DevServer::World& world) {
        auto& park = DevServer::Object(LastPlayer(world), "park");
        (*DevServer::Find(DevServer::List(park, "animals"), "id", record.Id))["adult_time"] = world.Now() - 1;
    });
    record.AdultTime = DeltaTime(-1);
    // The tank may be empty for a moment while the baby gives way to the grown animal, so that is
    // ruled out before front is called.
    game.Until("a grown frog", [this] { return !Tank().Animals().empty() && !Tank().Animals().front()->IsBaby(); });
    const auto& frog = *Tank().Animals().front();
    EXPECT_FALSE(frog.IsBaby());
    EXPECT_TRUE(remove().Enabled);
    EXPECT_EQ(frog.Gender(), gender);
    ExpectOrder();

    const auto visual = [&] { return frog.Owner->GetModule<VisualElementBinding>()->BoundObject; };
    // The picture is bound some time after the animal exists, and the tap below needs its bounds.
    game.Until("its picture", [&] { return visual() != nullptr; });
    // The centre of the picture is turned from world into screen coordinates, so the tap hits the
    // frog itself and opens its menu.
    game.TapAt(Application::Current().GetInterface().GetCamera().WorldToScreen(
        visual()->GetBelow<Drawable>()->WorldBounds().center));
    game.Tap("ContextMenuBase/ContextMenuButton");
    game.Until("an empty tank", [this] { return Tank().Animals().empty(); });
    // With its last animal gone the tank goes back to its neutral look.
    EXPECT_EQ(Tank().VivariumType(), VivariumDataProvider::Normal);
    ExpectAgreement();
}

}  // namespace
}  // namespace Verantis::Pavilo
