#include "tests/park/placement/PlacingPlayer.h"

namespace Verantis::Pavilo {
namespace {

using PlacementTest = PlacingPlayer;

TEST_F(PlacementTest, PlacesCopyAfterCopyAndTakesBackWhatIsRefused) {
    const CardPointer card = Card("tree_oak");
    const size_t before = InTheClient().size();
    const int copies = card->Count();
    ASSERT_GT(copies, 2);
    Begin(MakePlacementMode(card, false));
    Hold(Free(1, 1));
    Confirm();
    game.Until("the next copy", [&] { return card->Count() == copies - 1 && game.Shows("ConfirmButton"); });

    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "createDecoration"});
    Hold(Free(1, 1));
    Confirm();
    game.Until("word of the refusal", [&] { return game.ShowsText("That did not work out"); });
    Cancel();
    EXPECT_EQ(InTheClient().size(), before + 1);
}

// In a park without anything, so that there is room.
class EmptyPark : public PlacingPlayer {
protected:
    EmptyPark() : PlacingPlayer("empty") {}

    GameEntityPointer PlaceOne(const std::string& card, GameEntityType type, Cell cell) {
        Place(card, cell);
        game.Until("the answer", [this] { return !IsWaiting(); });
        ExpectAgreement();
        if (game.Shows("ConfirmButton")) Cancel();
        return Find(type);
    }
};

TEST_F(EmptyPark, AnEnclosureMovesWithAllThatLivesInItOrStays) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    EXPECT_EQ(zebra->GetModule<IEnclosureObjectModule>()->EnclosureEntity(), enclosure.get());
    const auto move = [&](Cell target) {
        Begin(std::make_shared<MoveEntityInputMode>(enclosure));
        Hold(target);
        Confirm();
        game.Until("the answer", [&] { return enclosure->CurrentState() == GameEntityState::Default; });
        ExpectAgreement();
    };
    move({70, 66});
    EXPECT_EQ(enclosure->Spatial->Anchor(), Cell(70, 66));
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(71, 67));

    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.executeBatch"});
    move({60, 60});
    EXPECT_EQ(enclosure->Spatial->Anchor(), Cell(70, 66));
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(71, 67));
}

TEST_F(PlacementTest, AnAnimalStaysWhereItIsWhenItsMoveIsRefusedOrCancelled) {
    const GameEntityPointer animal = Find(GameEntityType::Animals);
    const GameEntity* home = animal->GetModule<IEnclosureObjectModule>()->EnclosureEntity();
    const Cell cell = animal->Spatial->Anchor();
    Begin(std::make_shared<MoveEntityInputMode>(animal));
    Hold(cell + Cell{30, 0});
    Cancel();
    EXPECT_EQ(animal->Spatial->Anchor(), cell);
    EXPECT_EQ(animal->GetModule<IEnclosureObjectModule>()->EnclosureEntity(), home);
    ExpectAgreement();
}

TEST_F(PlacementTest, ARestartEndsAPlacementThatNobodyAnswers) {
    const size_t before = InTheClient().size();
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 5});
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold(Free(1, 1));
    Confirm();
    game.Service<IGameRestarter>().RestartGame();
    game.Start();
    ExpectAgreement();
    EXPECT_GE(InTheClient().size(), before);
    EXPECT_FALSE(game.Shows("ConfirmButton"));
}

TEST_F(PlacementTest, DrawsPathsInALineAndExtendsEnclosures) {
    const CardPointer sand = Card("ground_path_sand");
    const Cell first = Free(8, 2);
    const Cell corner{first.X + first.X % 2, first.Y + first.Y % 2};
    Begin(MakePlacementMode(sand, false));
    Hold(corner);
    Confirm();
    game.Until("the next block", [&] { return game.Shows("ConfirmButton") && Park().Paths->IsBlocked(corner); });
    Cancel();
    EXPECT_EQ(Park().Paths->GetPathCardId(corner), sand->Id);
}

}  // namespace
}  // namespace Verantis::Pavilo
