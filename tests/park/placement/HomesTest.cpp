/*
 * Plays the life of homes and their inhabitants: placing, moving, enlarging, growing up and
 * removing, with the popups that lead from one to the next. A test usually provides cards with
 * Own, builds its park with PlaceOne, then takes a card with Take, moves it with Hold and ends
 * with Confirm or Cancel. What Take proposes depends on where the player looks, so LookAt comes
 * before it. Answers of the back end arrive later: a test waits for them before it compares
 * positions. Many numbers rest on the small savanna home, which covers four by four cells, with
 * two by two of them inside its fence.
 */
#include "cards/CardNotifications.h"
#include "cards/shop/BuyCardNotification.h"
#include "engine/widgets/Button.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/PinModule.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BabyModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/KindFactories.h"
#include "park/placement/EntityRemoval.h"
#include "park/placement/MissingHome.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PlacementMessages.h"
#include "tests/BackEnd.h"
#include "tests/park/placement/EmptyPark.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {
namespace {

class HomesTest : public PlacingPlayer {
protected:
    GameEntityPointer Baby() {
        const auto animals = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
        // The result of the search is dereferenced at once, so the park of these tests must hold a
        // baby.
        return *std::ranges::find_if(animals,
                                     [](const auto& entity) { return entity->template HasModule<BabyModule>(); });
    }
};

TEST_F(EmptyPark, WhatServesAnEnclosureComesUpInOneThatItSuits) {
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    // Inside the ice home: a trough for the savanna has to come up in the other one all the same.
    LookAt({61, 61});
    game.Step();
    const auto trough = Take("enclitem_savanna_drinking");
    EXPECT_TRUE(trough->CanConfirm());
}

TEST_F(EmptyPark, WhatServesManyIsNotProposedForASingleAnimal) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    PlaceOne("zebra", GameEntityType::Animals, {62, 62});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {66, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {67, 61});
    // The player looks at the giraffe's home, which begins at column 66. The two zebras live in
    // columns 60 to 63, so a trough left of 65 has gone to them.
    LookAt({68, 62});
    game.Step();
    const auto trough = Take("enclitem_savanna_drinking");
    EXPECT_TRUE(trough->CanConfirm());
    EXPECT_LT(trough->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, ANewAnimalShowsAtOnceWhatItNeeds) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    // Checked without any wait after the placement, since the pins must not depend on a later
    // update.
    EXPECT_THAT(zebra->GetModule<PinModule>()->VisiblePins(), testing::SizeIs(3));
}

TEST_F(EmptyPark, HayIsForPlantEatersRatherThanForLions) {
    const auto settle = [this](const char* animal, int x) {
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {x, 60});
        PlaceOne(animal, GameEntityType::Animals, {x + 1, 61});
        PlaceOne(animal, GameEntityType::Animals, {x + 2, 62});
    };
    Own({"enc_savanna_small", "zebra", "lion", "enclitem_savanna_feeding"});
    settle("zebra", 60);
    settle("lion", 66);
    // Inside the lions' home at 66 to 69. A rack left of column 65 therefore shows that the
    // zebras' diet counts for more than the player's view.
    LookAt({68, 61});
    game.Step();
    const auto rack = Take("enclitem_savanna_feeding");
    EXPECT_TRUE(rack->CanConfirm());
    EXPECT_LT(rack->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, WhatServesNoEnclosureSaysWhyAndWhereItBelongs) {
    Own({"enc_ice_small", "enclitem_ice_toy", "enclitem_rocks_toy"});
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enclitem_ice_toy", GameEntityType::EnclosureObjects, {61, 61});
    // The second toy of the same kind: the ice home suits it, but has one already.
    Take("enclitem_ice_toy");
    game.Until("why", [this] { return game.ShowsText("There is one already"); });
    Cancel();
    // No rock enclosure stands in this park, so the reason names the home that is lacking, and the
    // shop opens with that home chosen.
    Take("enclitem_rocks_toy");
    game.Until("its home", [this] { return game.ShowsTextWith("Belongs in: Rock enclosure"); });
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Expect("CardSelection/Title", "Rock enclosure");
}

TEST_F(EmptyPark, AnEnclosureMovesWithAllThatLivesInItOrStays) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    EXPECT_EQ(zebra->GetModule<IEnclosureObjectModule>()->EnclosureEntity(), enclosure.get());
    // Moves the home and waits for its state instead of its position, because a refused move ends
    // in the default state too, only at the old place.
    const auto move = [&](Cell target) {
        Begin(std::make_shared<MoveEntityInputMode>(enclosure));
        Hold(target);
        Confirm();
        game.Until("the answer", [&] { return enclosure->CurrentState() == GameEntityState::Default; });
        PutBack();
        ExpectAgreement();
    };
    move({70, 66});
    EXPECT_EQ(enclosure->Spatial->Anchor(), Cell(70, 66));
    // The home went by ten columns and six rows, from 60, 60 to 70, 66. The zebra keeps its place
    // within it: 61, 61 becomes 71, 67.
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(71, 67));

    // The back end fails the next move. Home and zebra then have to be where the first move left
    // them, not at the target and not apart from each other.
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.executeBatch"});
    move({60, 60});
    EXPECT_EQ(enclosure->Spatial->Anchor(), Cell(70, 66));
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(71, 67));
}

TEST_F(HomesTest, AnAnimalStaysWhereItIsWhenItsMoveIsRefusedOrCancelled) {
    const GameEntityPointer animal = Find(GameEntityType::Animals);
    const GameEntity* home = animal->GetModule<IEnclosureObjectModule>()->EnclosureEntity();
    const Cell cell = animal->Spatial->Anchor();
    Begin(std::make_shared<MoveEntityInputMode>(animal));
    // Thirty columns away from where it lives, so that a cancelled move has both a cell and a home
    // to restore.
    Hold(cell + Cell{30, 0});
    Cancel();
    EXPECT_EQ(animal->Spatial->Anchor(), cell);
    EXPECT_EQ(animal->GetModule<IEnclosureObjectModule>()->EnclosureEntity(), home);
    ExpectAgreement();
}

TEST_F(EmptyPark, ANewHomeAndItsPathLeaveTheOthersRoomToGrow) {
    Own({"enc_savanna_small", "enc_ice_small"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 70});
    // These three close the home at 70, 70 on the left, above and below. It can grow only to the
    // right, into columns 74 to 77.
    for (const Cell side : {Cell{66, 70}, Cell{70, 66}, Cell{70, 74}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    LookAt({75, 72});
    game.Wait(2);
    const auto other = Take("enc_savanna_small");
    // The search for a place may take some frames, so the test waits until the proposed one is
    // free.
    game.Until("free ground", [&] { return other->CanConfirm(); });
    // Exactly the four by four cells that one more piece would need.
    const CellSet lastRoom(74, 70, 4, 4);
    EXPECT_FALSE(other->OccupiedCells().Intersects(lastRoom));
    Cancel();
    // The way is planned to a home that would stand above the kept room, where a path could easily
    // run through it.
    const std::vector<Cell> wayBehindIt = PathPlan(Park()).WayTo({74, 60, 4, 4});
    EXPECT_FALSE(wayBehindIt.empty());
    for (const Cell piece : wayBehindIt) {
        // A piece of path covers more than the cell that names it, so its whole area is compared
        // with the room.
        EXPECT_FALSE(lastRoom.Intersects(PieceOfPath(piece))) << piece.X << ", " << piece.Y;
    }
}

TEST_F(EmptyPark, ALargerHomeLeavesItsNeighbourRoomToGrow) {
    Own({"enc_savanna_small", "enc_ice_small", "enc_savanna_attachment"});
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {70, 70});
    for (const Cell side : {Cell{66, 70}, Cell{70, 66}, Cell{70, 74}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    // Begins at column 78, right behind the gap of columns 74 to 77, which is also the last room
    // of the ice home at 70.
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {78, 70});
    // The home under test was placed last and is taken from the end of the list.
    const GameEntityPointer home = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    // The left edge of the savanna home, next to the gap: the view alone would speak for the wrong
    // side.
    LookAt({78, 71});
    const auto piece = Take("enc_savanna_attachment");
    EXPECT_TRUE(piece->CanConfirm());
    // The home's 16 cells and the 16 of the piece: a piece in the player's hand already counts as
    // the home's ground.
    EXPECT_EQ(home->Spatial->OccupiedCells().Count(), 32);
    EXPECT_FALSE(home->Spatial->OccupiedCells().Intersects({74, 70, 4, 4}));
}

TEST_F(EmptyPark, AHomeWhereNobodyComesSaysSo) {
    Own({"enc_savanna_small", "lion", "ground_path_sand"});
    const Rectangle2D area = Park().Park->ParkData().Area();
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X + 3, area.Y + 3});  // Beside the paths' raster.
    const auto hears = [this] { return game.ShowsTextWith("Only a path is missing"); };
    game.Until("the warning", hears);
    // The warning has to go away first, or the wait for the reminder would find the old text.
    game.Until("its end", std::not_fn(hears));
    game.Wait(150);
    game.Until("the reminder", hears);
    const GameEntityPointer home = Find(GameEntityType::Enclosures);
    game.Service<IMessageBus>().Publish(ShowContextMenuMessage(&game.Service<InputManager>(), home, {}));
    game.Tap("ContextMenuBase/LacksPath");
    game.Until("one in the player's hand", [this] { return IsHeld("ground_path_sand"); });
    Cancel();
    // Somebody lives there now, so the reminder after the restart is about a home in use.
    PlaceOne("lion", GameEntityType::Animals, {area.X + 4, area.Y + 4});
    game.Restart();
    game.Wait(150);
    // Other popups may cover the reminder after a restart, so they are closed until it is heard.
    game.Until("the reminder of the next day", [&] { return hears() || (game.ClosePopup() && false); });
}

TEST_F(EmptyPark, AStallSaysOnlyOnceThatItLacksAPath) {
    Own({"souvenir_shop"});
    const Rectangle2D area = Park().Park->ParkData().Area();
    PlaceOne("souvenir_shop", GameEntityType::Buildings, {area.X + 3, area.Y + 3});
    const auto hears = [this] { return game.ShowsTextWith("Souvenir shop: visitors can't get there yet."); };
    game.Until("the warning", hears);
    game.Until("its end", std::not_fn(hears));
    // Looks once a second, so that a short text isn't missed between two looks. The 200 seconds go
    // beyond the 150 after which a home without a path is mentioned again.
    for (int seconds = 0; seconds < 200; ++seconds) {
        game.Wait(1);
        ASSERT_FALSE(hears()) << "after " << seconds << " s";
    }
}

TEST_F(EmptyPark, AnExtensionGoesWhereItFitsOrSaysWhyNot) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const size_t before = enclosure->Spatial->OccupiedCells().Count();
    const auto extension = Take("enc_savanna_attachment");
    EXPECT_TRUE(extension->CanConfirm()) << "it begins where it fits";
    // Far from any enclosure: Confirm places nothing there and gives the reason instead.
    Hold({80, 80});
    EXPECT_FALSE(extension->CanConfirm());
    Confirm();
    game.Until("the reason", [&] { return game.ShowsText("It fits beside an enclosure of its kind"); });
    Hold(Cell{enclosure->Spatial->OccupiedCells().Bounds().X2() + 1, 61});
    EXPECT_TRUE(extension->CanConfirm());
    // Not confirmed yet, but the held piece has already enlarged the ground by its 16 cells.
    EXPECT_EQ(enclosure->Spatial->OccupiedCells().Count(), before + 16);
}

TEST_F(EmptyPark, WhoLooksAtAnEnclosureEnlargesItOrHearsWhyItIsAnother) {
    Own({"enc_savanna_small", "enc_savanna_attachment", "enc_ice_small", "tree_oak"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 60});
    const GameEntityPointer other = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    const size_t before = home->Spatial->OccupiedCells().Count();
    // Always looks at the first home and takes a piece, then checks which enclosure has grown by
    // it. "before" serves for both homes, since they come from the same card.
    const auto expectLarger = [&](const GameEntityPointer& enclosure, bool isFree) {
        LookAt({61, 61});
        const auto extension = Take("enc_savanna_attachment");
        EXPECT_EQ(enclosure->Spatial->OccupiedCells().Count(), before + 16);
        EXPECT_EQ(extension->CanConfirm(), isFree);
    };
    expectLarger(home, true);
    Cancel();
    // Only the right side stays open, and the oak at 65, 61 stands in the piece's way there.
    for (const Cell side : {Cell{56, 60}, Cell{60, 56}, Cell{60, 64}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    PlaceOne("tree_oak", GameEntityType::Decorations, {65, 61});
    const auto tellsOfOak = [&] { return game.ShowsText("This is in its way: Oak"); };
    // This piece is pulled over the home and let go, unlike one that comes up by itself. Both ways
    // have to name the oak.
    const auto pulled = MakePlacementMode(Card("enc_savanna_attachment"), true);
    Begin(pulled);
    Hold({61, 61});
    pulled->SetDown(false, {61, 61});
    game.Until("what to move", tellsOfOak);
    Cancel();
    // The text must be gone before the next piece brings it up again, or the second wait would
    // prove nothing.
    game.Until("the end of it", [&] { return !tellsOfOak(); });
    expectLarger(home, false);
    game.Until("what to move", tellsOfOak);
    // The oak goes into the player's hand, Confirm puts it down elsewhere, and the piece comes
    // back by itself.
    game.TapText("Move it");
    game.Step(2);
    Confirm();
    game.Until("the piece in its place", [this] { return IsHeld("enc_savanna_attachment"); });
    EXPECT_EQ(home->Spatial->OccupiedCells().Count(), before + 16);
    // The oak's former cell belongs to the enlarged home now.
    EXPECT_TRUE(home->Spatial->OccupiedCells().Contains({65, 61}));
    Cancel();
    // Closes the last side of the first home. The player still looks there, but the piece has to
    // go to the other one.
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {64, 60});
    std::vector<GameEntityPointer> closedIn;  // Their arrows are yellow.
    Object listener;
    game.Service<IMessageBus>().Subscribe<ShowEntityHighlightArrowsMessage>(
        &listener, [&](const auto& arrows) { closedIn = arrows.MedEntities; });
    expectLarger(other, true);
    // The arrows point out the home that can't grow, not the one that gets the piece.
    EXPECT_THAT(closedIn, testing::ElementsAre(home));
    game.Until("the reason", [&] { return game.ShowsText("Savanna enclosure: no room around it. It fits here."); });
}

TEST_F(EmptyPark, AFullHomeIsEnlargedForOneMoreOfItsKind) {
    Own({"enc_savanna_small", "giraffe"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    // One giraffe fills the small home, so the next one leads to the offer of a larger home.
    BuyRoomFor("giraffe", "enc_savanna_attachment");
    game.Until("the piece in the player's hand", [this] { return IsHeld("enc_savanna_attachment"); });
}

TEST_F(EmptyPark, AnAnimalFollowsItsRoomAlsoWhenATreeHasToMakeWay) {
    Own({"enc_savanna_small", "enc_ice_small", "giraffe", "tree_oak"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell side : {Cell{56, 60}, Cell{60, 56}, Cell{60, 64}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    PlaceOne("tree_oak", GameEntityType::Decorations, {65, 61});
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    BuyRoomFor("giraffe", "enc_savanna_attachment");
    // Three things take turns in the player's hand: first the oak that makes room, then the bought
    // piece, at last the giraffe for which it was bought. Each Confirm has to bring up the next
    // one.
    game.TapText("Move it");
    game.Step(2);
    Confirm();
    game.Until("the piece", [this] { return IsHeld("enc_savanna_attachment"); });
    Confirm();
    game.Until("the giraffe", [this] { return IsHeld("giraffe"); });
}

TEST_F(EmptyPark, NobodyNeedsToLiveAloneBesideItsFullHerd) {
    Own({"enc_savanna_small", "giraffe"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    const auto mode = Take("giraffe");
    // The empty home at column 70 would do, but the giraffe would be alone there, so the player is
    // asked first.
    game.Until("the question", [&] {
        return game.ShowsTextWith("The enclosure for its kind is full") || (game.ClosePopup() && false);
    });
    game.TapText("Place it here");
    // The place counts only after the popup has closed: from column 70 on it lies in the second
    // home.
    game.Until("the animal alone", [&] { return !game.Shows("Popup") && mode->CanConfirm(); });
    EXPECT_GE(mode->OccupiedCells().Bounds().X, 70);
}

TEST_F(EmptyPark, WhoIsWantedInALargeHerdJoinsIt) {
    Own({"enc_grass_small", "sheep"});
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    // Two sheep live on the left and one on the right, where the player looks. Without a task the
    // view decides.
    PlaceOne("sheep", GameEntityType::Animals, {61, 61});
    PlaceOne("sheep", GameEntityType::Animals, {61, 62});
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {70, 60});
    PlaceOne("sheep", GameEntityType::Animals, {71, 61});
    // Returns the column that the game proposes and cancels, so that both calls find the same
    // three sheep.
    const auto placeOfNext = [this] {
        LookAt({71, 61});
        game.Wait(2);
        const auto mode = Take("sheep");
        const int column = mode->OccupiedCells().Bounds().X;
        Cancel();
        return column;
    };
    EXPECT_GE(placeOfNext(), 70) << "where the player looks";
    // With this unfinished task the larger herd counts for more than the view: the next sheep
    // belongs to the two on the left.
    Prepare([](DevServer::JsonObject& player, DevServer::World&) {
        constexpr int SixSheepTogether = 271;
        DevServer::List(player, "story_tasks")
            .push_back(DevServer::JsonObject{{"id", 1},
                                             {"story_sub_task_id", SixSheepTogether},
                                             {"count", 0},
                                             {"read", true},
                                             {"was_fullfilled", false},
                                             {"sub_task_done", false}});
    });
    EXPECT_LT(placeOfNext(), 70);
}

TEST_F(EmptyPark, AHomeFullOfThingsIsEnlargedToo) {
    Own({"enc_savanna_small", "zebra", "tree_acacia_inside"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    const auto& home = Engine::Need(Find(GameEntityType::Enclosures)->GetModule<EnclosureContainerModule>());
    // With the zebra at 61, 61 these are the last inner cells. Three, two and then one of them are
    // free, and there is room for one more animal each time, until the third tree takes the last
    // cell.
    for (const Cell cell : {Cell{62, 61}, Cell{61, 62}, Cell{62, 62}}) {
        EXPECT_EQ(home.RoomForMoreAnimals(), 1);
        Place("tree_acacia_inside", cell);
        UntilAnswered();
    }
    EXPECT_EQ(home.RoomForMoreAnimals(), 0);
    // Three cases for the end of the question before a purchase: a full home for an animal, no
    // free place for a thing, and a thing whose homes are not in the park at all. Only the end is
    // compared, as other text comes before it.
    const std::vector<std::pair<const char*, const char*>> advice{
        {"zebra", "\nThe home for its kind is full: it needs more room, or a second one."},
        {"tree_acacia_inside", "\nIts places in your zoo are all taken: enlarge a home first, or clear a spot in one."},
        {"tree_cherry_inside", "\nBelongs in: Forest enclosure, Meadow enclosure\nYour zoo has none yet."}};
    for (const auto& [card, text] : advice) {
        const std::string beforeBuying = BuyCardNotificationData(Card(card)).Content;
        EXPECT_TRUE(beforeBuying.ends_with(text)) << beforeBuying;
    }
    Take("zebra");
    game.Until("the way to a larger home",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
}

TEST_F(EmptyPark, NobodyIsPlacedOnAnAnimalThatHasWalkedThere) {
    Own({"enc_savanna_small", "lion"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    auto& lion = *PlaceOne("lion", GameEntityType::Animals, {61, 62})->GetModule<AnimalDataProvider>();
    // First the lion stands on its own cell, then it has walked one column to the right and one
    // row up. The next lion must keep its distance from where it is seen, not only from its
    // anchor.
    for (const Cell way : {Cell{}, Cell{1, -1}}) {
        lion.Walked = way;
        const auto mate = Take("lion");
        // The column of the offset tells in a failure which case it was, 0 or 1.
        EXPECT_GE(DistanceInView(*mate->OccupiedCells().begin(), lion.SeenAt()), 1) << way.X;
        Cancel();
    }
}

TEST_F(EmptyPark, WhoHasWalkedToWhereANewOneComesUpMakesRoom) {
    Own({"enc_savanna_small", "lion"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer first = PlaceOne("lion", GameEntityType::Animals, {61, 61});
    auto& resident = *first->GetModule<AnimalDataProvider>();
    Take("lion");
    Hold({62, 62});
    // The resident walks from 61, 61 to 62, 62 only after that cell was chosen for the new one, so
    // choosing another cell can't solve it: somebody has to step aside after Confirm.
    resident.Walked = {1, 1};
    Confirm();
    UntilAnswered();
    game.Wait(0.5);
    const auto lions = Park().EntityManager->GetModules<AnimalDataProvider>(GameEntityType::Animals);
    ASSERT_EQ(lions.size(), 2U);
    // Compares where the two are seen. Their anchors differ in any case.
    EXPECT_NE(lions[0]->SeenAt(), lions[1]->SeenAt());
}

// Also when the player looks at another home, which has room.
TEST_F(EmptyPark, AShelterIsForThePairThatBreeds) {
    Own({"enc_savanna_small", "lion", "tree_acacia_inside", "enclitem_savanna_lair"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    PlaceOne("lion", GameEntityType::Animals, {62, 62});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    const int id = home->GetModule<ParkObjectDataProvider>()->Id();
    // Writes a breeding that still runs, with its end 3600 ahead of the world's clock, into the
    // first slot. It names the first home by its id, which is how the shelter finds the pair.
    Prepare([id](DevServer::JsonObject& player, DevServer::World& world) {
        auto& slot = DevServer::List(player, "slots").front().as_object();
        slot["active"] = 1;
        slot["animal_id"] = 1;
        slot["enclosure_instance_id"] = id;
        slot["ends"] = world.Now() + 3600;
    });
    game.Wait(1);  // Until the breeding station has told of them.
    // Goes to the other home before the shelter is taken, so that the view speaks against the
    // pair's home.
    const auto hold = [this] {
        Hold({71, 61});
        game.Step();
        return Take("enclitem_savanna_lair");
    };
    const auto shelter = hold();
    EXPECT_TRUE(shelter->CanConfirm());
    // The pair's home covers columns 60 to 63, the empty one begins at 70.
    EXPECT_LT(shelter->OccupiedCells().Bounds().X, 65);
    Cancel();
    // Two lions and two trees fill the four inner cells. The shelter must now lead to more room
    // for the pair, not move to the empty home.
    for (const Cell cell : {Cell{62, 61}, Cell{61, 62}}) {
        Place("tree_acacia_inside", cell);
        UntilAnswered();
    }
    const auto inFullHome = hold();
    game.Until("the way to more room",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
    EXPECT_LT(inFullHome->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, AFullHomeIsEnlargedForWhatServesItToo) {
    Own({"enc_savanna_small", "tree_acacia_inside", "enclitem_savanna_feeding"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    // All four inner cells, so that nothing is left for the rack although no animal lives here.
    for (const Cell cell : {Cell{61, 61}, Cell{62, 61}, Cell{61, 62}, Cell{62, 62}}) {
        Place("tree_acacia_inside", cell);
        UntilAnswered();
    }
    Take("enclitem_savanna_feeding");
    game.Until("the way to more room",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
}

TEST_F(EmptyPark, WhatServesAnimalsComesUpWhereSomeLive) {
    Own({"enc_savanna_small", "zebra", "enclitem_savanna_feeding"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    PlaceOne("zebra", GameEntityType::Animals, {62, 61});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 60});
    // Two columns from the empty home at 74, but nine from the zebras' last column at 63. The rack
    // has to choose the zebras.
    LookAt({72, 66});  // Nearer to the empty one.
    game.Wait(1);
    const auto rack = Take("enclitem_savanna_feeding");
    EXPECT_LT(rack->OccupiedCells().Bounds().X, 66);
}

TEST_F(EmptyPark, NobodyEnlargesAHomeForMoreThanMayLiveTogether) {
    Own({"enc_savanna_small", "enc_savanna_attachment", "zebra"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    const auto* animals = game.Service<IFactoryManager>().GetFactoryByCard(CardType::Animal);
    // The template is shared with the running game, so the new limit below works at once and
    // without a restart.
    const auto zebras = std::dynamic_pointer_cast<VOAnimalsTemplate>(animals->GetTemplateByCardID(Card("zebra")->Id));
    const std::string forThings = "Room for plants and things. Animals: at most 1";
    const auto question = [&] { return BuyCardNotificationData(Card("enc_savanna_attachment")).Content; };
    LookAt({66, 61});  // On the way there.
    // The same question is asked before and after the limit changes, so only the limit can have
    // brought the sentence.
    EXPECT_FALSE(question().ends_with(forThings));
    // One zebra lives there already: from now on a larger home gives no room for a second one.
    zebras->MaxRoommates = 1;
    EXPECT_TRUE(question().ends_with(forThings));
    // Too far from the home for the question to be about it, so the sentence has to be missing
    // again.
    LookAt({70, 61});
    EXPECT_FALSE(question().ends_with(forThings));

    // More ground wouldn't help this zebra, so the game speaks of another enclosure and not of
    // pieces.
    Take("zebra");
    game.Until("the reason",
               [&] { return game.ShowsTextWith("build another enclosure") || (game.ClosePopup() && false); });
    game.TapText("Not now");
    LookAt({61, 61});
    // The player may still enlarge the home for plants and things, and is told so while the piece
    // is held.
    const auto extension = Take("enc_savanna_attachment");
    EXPECT_TRUE(extension->CanConfirm());
    game.Until("what it is good for", [&] { return game.ShowsText(forThings); });
    Cancel();
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 60});
    // Three columns from the first home and eight from the second. A piece beside the first would
    // begin at 64, so a place beyond 68 shows that the limit has outweighed the nearness.
    LookAt({66, 62});
    game.Wait(1);
    const auto next = Take("enc_savanna_attachment");
    EXPECT_GT(next->OccupiedCells().Bounds().X, 68) << "Beside the other home more may live then.";
}

TEST_F(EmptyPark, NobodyIsToldToEnlargeAHomeThatHasNoRoomAround) {
    Own({"enc_savanna_small", "wastebin", "giraffe"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    // One bin right outside each of the four fences, so that no side is free for a piece.
    for (const Cell side : {Cell{59, 61}, Cell{64, 61}, Cell{61, 59}, Cell{61, 64}}) {
        Place("wastebin", side);
        UntilAnswered();
    }
    // The next bin may still be in the player's hand and would get in the way of the question.
    Cancel();
    const GameEntityPointer home = Find(GameEntityType::Enclosures);
    // The callback must not run, since the player answers "Not now": if it does, the test fails.
    AskBeforeEnlarging(*home, [] { ADD_FAILURE() << "Nobody has asked the player."; });
    game.Until("the question", [this] { return game.ShowsTextWith("Nothing is free around this enclosure"); });
    game.TapText("Not now");
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    Take("giraffe");
    game.Until("the reason", [&] {
        return game.ShowsTextWith("no room around it to make it larger") || (game.ClosePopup() && false);
    });
    game.TapText("Move it");
    // The test goes on only when the home itself is held, or Confirm would be meant for something
    // else.
    game.Until("the home in the player's hand", [&] { return home->CurrentState() == GameEntityState::Placing; });
    Confirm();  // The game has found a place with more room.
    game.Until("the way to more room", [&] { return game.ShowsTextWith("The shop has pieces to enlarge it"); });
}

TEST_F(EmptyPark, NobodyIsAskedAboutAHomeForTheNextCopy) {
    Own({"enc_savanna_small", "lion"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    // The second lion fills the home. With no room for a third, the game has to let go of the card
    // quietly instead of asking for a larger home.
    Place("lion", {62, 62});
    UntilAnswered();
    // Gives an unwanted popup the time to appear before the test looks for it.
    game.Wait(1);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    EXPECT_FALSE(game.ShowsTextWith("pieces to enlarge it"));
    ExpectAgreement();
}

TEST_F(EmptyPark, EachSpeciesIsGreetedOnceAndWhileItsNextCopyIsInHand) {
    Own({"enc_savanna_small", "zebra"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const auto isGreeted = [this] { return game.ShowsText("New in your zoo: Zebra!"); };
    Place("zebra", {61, 61});
    game.Until("the greeting", isGreeted);
    // The next zebra is already in the player's hand: the greeting doesn't interrupt the placing.
    EXPECT_FALSE(game.Service<InputManager>().IsDefaultInputMode());
    // Without this wait the old greeting could pass for a second one below.
    game.Until("the end of it", [&] { return !isGreeted(); });
    Hold({62, 62});
    Confirm();
    game.Wait(2);
    EXPECT_FALSE(isGreeted());
}

TEST_F(EmptyPark, WhoMakesAPairIsGreetedAndNoneAfterThem) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    const auto isGreeted = [this] { return game.ShowsText("A pair!"); };
    PlaceOne("zebra", GameEntityType::Animals, {62, 62});
    game.Until("the greeting", isGreeted);
    game.Until("the end of it", [&] { return !isGreeted(); });
    // A third zebra in the same home makes no new pair.
    PlaceOne("zebra", GameEntityType::Animals, {61, 62});
    game.Wait(2);
    EXPECT_FALSE(isGreeted());
}

TEST_F(EmptyPark, ANewLevelLetsThePlayerSeeWhoBringsIt) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra"});
        // The zebra was given last, so it is the last entry. With a single card no next copy
        // follows into the player's hand.
        DevServer::Object(player, "cards").at("library").as_array().back().as_object()["count"] = 1;
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    game.Wait(3);  // Who has just come hears the news first.
    const ILevel& level = game.Service<IUserLevelProvider>().Level();
    // One point short of the next level, so that the zebra's experience brings it.
    SetExperience(game.Server, level.NextLevelXp - 1);
    Place("zebra", {61, 61});
    game.Until("the greeting", [this] { return game.ShowsText("New in your zoo: Zebra!"); });
    // The greeting comes first: after 1.4 seconds the new level is still held back, one second
    // later it shows.
    game.Wait(1.4);
    EXPECT_FALSE(game.Shows("LevelUpNotification"));
    game.Wait(1);
    EXPECT_TRUE(game.Shows("LevelUpNotification"));
}

TEST_F(EmptyPark, WhoHadDiedOutIsCelebrated) {
    Own({"enc_grass_small", "dodo"});
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("dodo", GameEntityType::Animals, {61, 61});
    game.Until("the popup", [this] { return game.ShowsTextWith("Nobody alive had ever seen one"); });
    // This one is a popup over the park, more than the line of text that greets other species.
    EXPECT_TRUE(PopupManager::Instance()->CoversPark());
}

TEST_F(EmptyPark, AnAnimalMayBeMovedWhileThePlayerHoldsItsHome) {
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    // Keeps the zebra's move unanswered for a second, long enough for the player to pick up its
    // home.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    Move(zebra, {62, 62});
    Begin(std::make_shared<MoveEntityInputMode>(home));
    Hold({70, 66});
    // The answer about the zebra arrives while its home is held over another place. It must not
    // put the zebra back at the old one.
    UntilAnswered();
    Confirm();
    game.Until("the next answer", [this] { return !IsWaiting(); });
    PutBack();
    EXPECT_EQ(home->Spatial->Anchor(), Cell(70, 66));
    // Both moves add up: the zebra went to 62, 62, and its home then took it along by ten columns
    // and six rows.
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(72, 68));
    ExpectAgreement();
}

TEST_F(EmptyPark, ABabyGrowsUpWhileThePlayerHoldsItsHome) {
    Own({"enc_savanna_small", "zebra_baby"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer baby = PlaceOne("zebra_baby", GameEntityType::Animals, {61, 61});
    Begin(std::make_shared<MoveEntityInputMode>(home));
    Hold({70, 66});
    // Grows up between Hold and Confirm, so the home in the player's hand has to take the grown
    // animal along in place of the baby.
    LetGrowUp(baby);
    Confirm();
    UntilAnswered();
    PutBack();
    EXPECT_EQ(home->Spatial->Anchor(), Cell(70, 66));
    // Looked up anew, since the grown animal stands in for the baby: from 61, 61 it has come along
    // to 71, 67.
    EXPECT_EQ(Find(GameEntityType::Animals)->Spatial->Anchor(), Cell(71, 67));
    ExpectAgreement();
}

TEST_F(EmptyPark, WhoHasOutgrownTheirHomeMayStillMoveAboutInIt) {
    Own({"enc_savanna_small", "giraffe_baby"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell cell : {Cell{61, 61}, Cell{62, 62}}) {
        PlaceOne("giraffe_baby", GameEntityType::Animals, cell);
    }
    // One grown giraffe fills this home, so two of them are more than would be let in. Moving
    // within it has to work all the same.
    for (const GameEntityPointer& baby : Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals)) {
        LetGrowUp(baby);
    }
    while (game.ClosePopup()) game.Wait(1);
    const GameEntityPointer giraffe = Find(GameEntityType::Animals);
    Move(giraffe, {61, 62});
    UntilAnswered();
    EXPECT_EQ(giraffe->Spatial->Anchor(), Cell(61, 62));
    ExpectAgreement();
}

TEST_F(EmptyPark, AnAnimalLetGoOnTheFenceSlipsInside) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    // A copy of the ground, to compare with the zebra's cells while it is held.
    const CellSet ground = Find(GameEntityType::Enclosures)->Spatial->OccupiedCells();
    auto& input = game.Service<InputManager>();
    const auto zebra = Take("zebra");
    const struct {
        Cell Place;
        bool SlipsInside;
    } cases[]{{{60, 62}, true}, {{59, 62}, true}, {{50, 62}, false}};
    for (const auto& each : cases) {
        Hold(each.Place);
        EXPECT_FALSE(zebra->CanConfirm()) << each.Place.ToString();
        input.InjectUp(each.Place);
        EXPECT_EQ(zebra->CanConfirm(), each.SlipsInside) << each.Place.ToString();
        EXPECT_EQ(ground.Contains(zebra->OccupiedCells()), each.SlipsInside) << each.Place.ToString();
    }

    // Arrows lead it across, step by step.
    Hold({61, 62});
    input.InjectUp({61, 62});
    game.Service<IMessageBus>().Publish(MoveArrowClickedMessage(&input, Cell{-1, 0}));
    input.InjectDown({59, 62});
    input.InjectCurrentCell({59, 62});
    input.InjectUp({59, 62});
    EXPECT_FALSE(zebra->CanConfirm());
}

TEST_F(EmptyPark, PlacesBesideABabyAreCountedForGrownAnimals) {
    Own({"enc_savanna_small", "zebra", "zebra_baby"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const auto& home = Engine::Need(Find(GameEntityType::Enclosures)->GetModule<EnclosureContainerModule>());
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    // Beside one grown zebra there is room for one more, and the baby uses up that place. Counted
    // as a small animal, it would leave room for somebody who can't stay once it has grown.
    EXPECT_EQ(home.RoomForMoreAnimals(), 1);
    Place("zebra_baby", {62, 62});
    UntilAnswered();
    ASSERT_TRUE(home.HasBaby());
    EXPECT_EQ(home.RoomForMoreAnimals(), 0);
}

TEST_F(EmptyPark, AnAnimalWithoutAHomeIsPutBackWhenThePlayerBuildsNone) {
    Take("zebra");
    game.TapText("Not now");
    // Refusing to build must also end the placing, or the zebra would stay in the player's hand
    // without a home.
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    ExpectAgreement();
}

TEST_F(EmptyPark, WhoHasStoredAnAnimalByMistakePutsItBack) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    ReadPraise();
    RemoveFromPark(zebra);
    game.TapText("Put it back");
    // Back in the player's hand is not enough: the place proposed for it has to be one that can be
    // confirmed.
    game.Until("the zebra", [&] { return IsHeld("zebra") && game.Get<Button>("ConfirmButton").Usable(); });
}

TEST_F(EmptyPark, WhoLacksAHomeForAnAnimalFindsItChosenInTheShop) {
    Take("clownfish");
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    // The shop has to open with the home for this animal selected, not just with a list of homes.
    game.Expect("StateOccupied/Title", "Aquarium house");
}

TEST_F(EmptyPark, AMissingHomeIsBoughtAndBuiltWithOneTapMore) {
    Own({"lion"});
    Take("lion");
    game.UntilShown("PopupButton");
    EXPECT_FALSE(game.Shows("ScrollingTextManager/Text")) << "The popup says the same.";
    game.TapText("Savanna enclosure: 400");
    game.Until("the home", [this] { return IsHeld("enc_savanna_small"); });
    // Kept to tell the home that came up by itself from the one that is pulled from the bar.
    const auto proposed = Held();
    game.Drag("enc_savanna_small_active/DragItem", {100, 500});
    EXPECT_TRUE(IsHeld("enc_savanna_small") && Held() != proposed) << "Taken from the bar once more.";
    Confirm();
    // The lion has to be remembered although the home in the player's hand was replaced by another
    // copy on the way.
    game.Until("who waits for it", [this] { return IsHeld("lion"); });
}

TEST_F(EmptyPark, AHomeThatIsBoughtLateLeavesThePlayersHandsAlone) {
    Own({"lion", "tree_oak"});
    Take("lion");
    // Three seconds in which the player can take up something else before the home is paid for.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.buyCard", .Seconds = 3});
    game.TapText("Savanna enclosure: 400");
    Take("tree_oak");
    // The home has arrived in the library by now, and only then does the held oak prove anything.
    game.Until("the home", [this] { return Card("enc_savanna_small")->Count() == 1; });
    EXPECT_TRUE(IsHeld("tree_oak"));
}

TEST_F(EmptyPark, WhoeverIsPlacedComesUpWhereTheyCanLive) {
    Own({"enc_savanna_small", "zebra", "terrarium_house", "frog"});
    // The two homes stand 38 columns apart and nobody looks at either, so each animal has to be
    // led to its own kind of home.
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {52, 52});
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {90, 52});
    for (const char* animal : {"zebra", "frog"}) {
        Take(animal);
        EXPECT_TRUE(game.Get<Button>("ConfirmButton").Usable()) << animal;
        Cancel();
    }
}

TEST_F(EmptyPark, AnimalsStandApartWhereThereIsRoom) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"zebra"});
        auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
        // Stretches the small home to eight by eight cells, so that there is room to keep a
        // distance.
        home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, 8, 8));
    });
    Take("zebra");
    constexpr size_t Zebras = 4;
    const auto zebras = [&] { return Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals); };
    for (size_t placed = 1; placed <= Zebras; ++placed) {
        Confirm();
        // One more than placed: the next zebra in the player's hand is in the list too.
        game.Until("the next one", [&] { return zebras().size() == placed + 1 && !IsWaiting(); });
    }
    // Takes the held zebra out of the park, so that only the four placed ones are compared.
    Cancel();
    for (const GameEntityPointer& one : zebras()) {
        for (const GameEntityPointer& other : zebras()) {
            EXPECT_TRUE(one == other || one->Spatial->Anchor().Distance(other->Spatial->Anchor()) >= 2);
        }
    }
}

// In a small pen, beside its parents: it comes up in front of them, or goes there from behind their backs.
TEST_F(EmptyPark, ABabyIsSeen) {
    Own({"enc_jungle_small", "monkey", "monkey_baby"});
    PlaceOne("enc_jungle_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("monkey", GameEntityType::Animals, {61, 62});
    PlaceOne("monkey", GameEntityType::Animals, {62, 61});
    const auto placing = Take("monkey_baby");
    // The parents stand at 61, 62 and 62, 61. Of the two cells left, 62, 62 lies in front of them
    // and 61, 61 behind.
    EXPECT_TRUE(placing->OccupiedCells().Contains({62, 62}));
    Hold({61, 61});
    Confirm();
    UntilAnswered();
    // Before the list of animals is made, or the held copy would be in it.
    Cancel();  // Another one.
    const auto animals = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    const GameEntity& baby = **std::ranges::find(
        animals, Cell{61, 61}, [](const GameEntityPointer& animal) { return animal->Spatial->Anchor(); });
    const auto isInView = [&] {
        return std::ranges::none_of(animals, [&](const auto& other) {
            // Where the other one is, counted from the baby. With the baby at 61, 61, a monkey at
            // 62, 61 gives 1, 0 and hides it, while one at 60, 61 doesn't.
            const Cell way = Seen(*other) - Seen(baby);
            return way == Cell{1, 1} || way == Cell{1, 0} || way == Cell{0, 1};
        });
    };
    int seconds = 0;
    game.Until("a baby that stays in view", [&] {
        game.Wait(1);
        // Ten seconds in a row: a single look at a hidden baby starts the count again, so passing
        // by in front isn't enough.
        seconds = isInView() ? seconds + 1 : 0;
        return seconds == 10;
    });
}

// They fill the place of two by two cells, but not the room up to its fence.
TEST_F(EmptyPark, FourSheepAreNoBallOfWool) {
    Own({"enc_grass_small", "sheep"});
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    // The four inner cells, one sheep on each.
    for (const Cell cell : CellSet(61, 61, 2, 2)) PlaceOne("sheep", GameEntityType::Animals, cell);
    const auto sheep = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    ASSERT_EQ(sheep.size(), 4U);
    game.Until("room between them", [&] {
        // All pairs have to be apart at the same moment, and a sheep isn't compared with itself.
        // The distance is measured between the pictures, since the anchors stay on neighbouring
        // cells.
        return std::ranges::all_of(sheep, [&](const auto& one) {
            return std::ranges::all_of(sheep, [&](const auto& other) {
                return one == other || (PlaceInView(*one) - PlaceInView(*other)).Length() > 2;
            });
        });
    });
}

// In a home that is full with the two of them, and also when one has been put behind the other.
TEST_F(EmptyPark, ACoupleWalksAboutSideBySide) {
    Own({"enc_savanna_small", "lion"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    PlaceOne("lion", GameEntityType::Animals, {62, 62});
    const auto lions = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    const auto areSideBySide = [&] { return DistanceInView(Seen(*lions[0]), Seen(*lions[1])) >= 2; };
    game.Until("room for both", areSideBySide);
    const Vector3 before = PlaceInView(*lions[0]);
    // Proves that the first lion has left its place. Otherwise a couple that stands still would
    // pass the last wait as well.
    game.Until("a walk", [&] { return (PlaceInView(*lions[0]) - before).Length() > 1; });
    game.Until("their return", areSideBySide);
}

TEST_F(EmptyPark, ALargeAnimalAsksForALargerEnclosure) {
    Own({"enc_ice_small", "enc_ice_attachment", "mammoth"});
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    const auto& species = game.Service<IFactoryManager>().GetFactory<AnimalFactory>()->Templates;
    // Asks for more space than the small ice home has. The piece to enlarge it is in the library,
    // so the game can offer to build at once.
    species.GetTemplateByType("mammoth")->RequiredSpace = 6;
    Take("mammoth");
    game.TapText("Build it");
    game.Until("the larger enclosure", [this] { return game.Shows("ConfirmButton"); });
    Confirm();
    game.Until("the mammoth's turn", [&] { return IsHeld("mammoth"); });
    // The mammoth may come up before its place is ready, so the test also waits for the button.
    game.Until("room for it", [&] { return game.Get<Button>("ConfirmButton").Usable(); });
}

TEST_F(EmptyPark, AnAnimalComesIntoTheHomeThatWasBoughtForIt) {
    Own({"zebra"});
    Take("zebra");
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Wait(1);
    game.Tap("ButtonBuy");
    game.Tap("BuyCardNotification/PopupButton");
    // The purchase is answered later. Only then is there an enclosure to place from the shop.
    game.Until("the enclosure", [this] { return Card("enc_grass_small")->Count() > 0; });
    game.Wait(1);
    game.Tap("ButtonPlace");
    game.UntilGone("ShopWindow");
    Hold({60, 60});
    Confirm();
    // Nobody took the zebra again: the game has remembered it through the shop, the purchase and
    // the building.
    game.Until("the zebra's turn", [&] { return IsHeld("zebra"); });
}

TEST_F(EmptyPark, AnAnimalComesIntoTheHomeThatWasBuiltForIt) {
    Take("zebra");
    game.TapText("Build it");
    game.UntilGone("StandardNotification");
    Hold({74, 86});
    game.Step(2);
    // The place on the screen, not the button, since the same spot is tapped again after the zebra
    // has taken the home's turn.
    const Vector2 tick = PlaceOfButton("ConfirmButton");
    game.TapAt(tick);
    game.Until("the zebra's turn", [&] { return IsHeld("zebra"); });
    const int zebras = Card("zebra")->Count();
    // A quick second tap, meant for the home, lands on the zebra's button and must not place it.
    // The tap after a second's pause does.
    game.TapAt(tick);
    game.Wait(1);
    EXPECT_EQ(Card("zebra")->Count(), zebras) << "nobody has seen it yet";
    game.TapAt(tick);
    game.Until("the answer", [&] { return Card("zebra")->Count() == zebras - 1 && !IsWaiting(); });
    const auto* zebra = Find(GameEntityType::Animals)->GetModule<IEnclosureObjectModule>();
    EXPECT_EQ(zebra->EnclosureEntity(), Find(GameEntityType::Enclosures).get());
    ExpectAgreement();
}

// Its parents' kind takes its place where the back end knows it, and stays there.
TEST_F(HomesTest, ABabyGrowsUpInThePlayersHand) {
    const GameEntityPointer baby = Baby();
    GameEntity* home = baby->GetModule<IEnclosureObjectModule>()->EnclosureEntity();
    Begin(std::make_shared<MoveEntityInputMode>(baby));
    // Twenty columns away, so that the grown animal could wrongly be left where the baby was held.
    Hold(baby->Spatial->Anchor() + Cell{20, 0});
    LetGrowUp(baby);
    Hold({60, 60});
    // The held baby no longer exists, so its move has ended, and this Hold moves nothing.
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());

    // Picking up the home and cancelling touches everybody who lives in it, which would show a
    // grown animal with a wrong place.
    Begin(std::make_shared<MoveEntityInputMode>(home->shared_from_this()));
    game.Service<InputManager>().StopInputMode(InputModeStop::Cancel);
    ExpectAgreement();
}

TEST_F(HomesTest, HeartsGreetABaby) {
    std::vector<EffectType> effects;
    auto token = game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(
        &game.Service<InputManager>(), [&](const ShowEffectMessage& message) { effects.push_back(message.Effect); });
    Baby()->GetModule<ParkObjectDataProvider>()->CommitUpdate();
    // Ends the subscription before the check, so that the list can't change any more.
    token.Dispose();
    EXPECT_THAT(effects, testing::Contains(EffectType::BabyPlacementEffect));
}

TEST_F(EmptyPark, WhatIsBeingRemovedCanNotBeExtended) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    // Leaves half a second in which the enclosure still stands there but is already on its way
    // out.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 0.5});
    RemoveFromPark(enclosure);
    const auto extension = Take("enc_savanna_attachment");
    // Right beside the enclosure, where the piece would fit if nobody were removing it.
    Hold({64, 60});
    EXPECT_FALSE(extension->CanConfirm());
    game.Until("it to go", [&] { return enclosure->Disposed(); });
    // The piece outlives the enclosure it was held against: it is still in the player's hand at
    // the same cell and can be cancelled.
    EXPECT_TRUE(extension->IsHotZone({64, 60}));
    Cancel();
    ExpectAgreement();
}

}  // namespace
}  // namespace Verantis::Pavilo
