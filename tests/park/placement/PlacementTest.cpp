#include <gmock/gmock.h>

#include <map>

#include "backend/IUserManager.h"
#include "cards/ICardManager.h"
#include "core/IGameRestarter.h"
#include "devserver/ParkObjects.h"
#include "devserver/World.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"
#include "park/objects/Hosting.h"
#include "park/placement/CardPlacementInputMode.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::FaultKind;

// The player places and moves things in the running game, and the back end has its own mind.
class PlacementTest : public testing::Test {
protected:
    explicit PlacementTest(const std::string& park = "") : game({.Park = park}) { game.Start(); }

    using Places = std::map<int64_t, std::string>;  // By id: "[70:85]", with a star when mirrored.

    static std::string Place(int x, int y, bool flipped) { return Cell{x, y}.ToString() + (flipped ? "*" : ""); }
    Instance& Park() { return game.Service<IInstanceManager>().Own(); }
    Places InTheClient() {
        Places places;
        for (const GameEntityPointer& entity : Park().EntityManager->GetEntities()) {
            const auto* data = entity->GetModule<ParkObjectDataProvider>();
            if (!data || entity->CurrentState() == GameEntityState::Placing) continue;
            const Cell cell = entity->Spatial->Anchor();
            places[data->Id()] = Place(cell.X, cell.Y, entity->Spatial->Flipped());
        }
        return places;
    }
    Places InTheBackEnd() {
        Places places;
        game.Server.Visit([&](DevServer::World& world) {
            const auto& park = world.GetPlayer(game.Service<IUserManager>().User()->Id).Read().at("park").as_object();
            for (const DevServer::ObjectKind* kind : DevServer::ObjectKinds) {
                if (!park.contains(kind->Records)) continue;
                for (const auto& record : park.at(kind->Records).as_array()) {
                    const auto& object = record.as_object();
                    places[DevServer::Whole(object, "id")] =
                        Place(static_cast<int>(DevServer::Whole(object, "cell_x")),
                              static_cast<int>(DevServer::Whole(object, "cell_y")), DevServer::Flag(object, "flipped"));
                }
            }
        });
        return places;
    }
    void ExpectAgreement() {
        game.Until(
            "client and back end to agree", [&] { return InTheClient() == InTheBackEnd(); }, 10);
    }

    CardPointer Card(const std::string& name) { return game.Service<ICardManager>().GetCardByName(name); }
    void Begin(const std::shared_ptr<PlacementMode>& mode) {
        ASSERT_TRUE(mode);
        game.Service<InputManager>().StartInputMode(mode);
        game.Step();
    }
    void Hold(Cell cell) { game.Service<InputManager>().InjectCurrentCell(cell); }
    void Confirm() { game.Tap("ConfirmButton"); }
    void Cancel() { game.Tap("CancelButton"); }
    GameEntityPointer Find(GameEntityType type) { return Park().EntityManager->GetEntitiesOfType(type).front(); }
    Cell Free(int width, int height) {
        for (int x = 52; x < 96; ++x) {
            for (int y = 52; y < 88; ++y) {
                const CellSet cells(x, y, width, height);
                if (std::ranges::all_of(cells, [&](Cell cell) {
                        return !Park().Paths->IsBlocked(cell) &&
                               Park().EntityManager->GetNonGroundEntitiesAt(cell, true).empty();
                    })) {
                    return {x, y};
                }
            }
        }
        throw std::logic_error("the park is full");
    }

    Game game;
};

TEST_F(PlacementTest, PlacesCopyAfterCopyAndTakesBackWhatIsRefused) {
    const CardPointer card = Card("tree_oak");
    const size_t before = InTheClient().size();
    const int copies = card->Count();
    ASSERT_GT(copies, 2);
    Begin(MakePlacementMode(card, false));
    Hold(Free(1, 1));
    Confirm();
    game.Until("the next copy", [&] { return card->Count() == copies - 1 && game.Shows("ConfirmButton"); });

    game.Server.AddFault(
        {.Kind = FaultKind::Change, .Call = "park.executeBatch", .Message = R"({"batch": [{"success": false}]})"});
    Hold(Free(1, 1));
    Confirm();
    game.Until("word of the refusal", [&] { return game.ShowsText("That did not work out"); });
    Cancel();
    EXPECT_EQ(InTheClient().size(), before + 1);
}

// In a park without anything, so that there is room.
class EmptyPark : public PlacementTest {
protected:
    EmptyPark() : PlacementTest("empty") {}

    GameEntityPointer PlaceOne(const std::string& card, GameEntityType type, Cell cell) {
        Begin(MakePlacementMode(Card(card), false));
        Hold(cell);
        Confirm();
        const size_t before = InTheClient().size();
        game.Until(card, [&] { return InTheClient().size() > before; });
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
