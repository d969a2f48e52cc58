/*
 * Does things in a running park while the development server delays, drops, refuses or garbles its
 * answers, then compares what client and back end hold. MisbehavingBackEnd furnishes a park and
 * keeps a table of deeds; AnyDeed and SomeDeed run that table, whole or in part, against different
 * faults, and the plain fixture adds cases where requests overlap. A deed from the table is made
 * ready before its fault is added; Try then carries it out, waits for calm, clears the faults and
 * compares. Popups closed on the way set told, which Try reads at the end. Deeds of one test share
 * a park, so places and entities are looked up when needed.
 */
#include "cards/CardPayments.h"
#include "core/IGameRestarter.h"
#include "core/MessageBus.h"
#include "park/objects/EnclosureBuildingDataProvider.h"
#include "park/placement/EntityRemoval.h"
#include "store/IPaymentManager.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "ui/popups/PopupManager.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {
namespace {

using DevServer::Fault;

// Whatever the player does in the park, and however the back end answers: in the end both know the same, and either it
// is done, or the player has been told.
class MisbehavingBackEnd : public PlacingPlayer {
protected:
    // An enclosure with a zebra and a trough, and room for many more; a tree, and some paths.
    MisbehavingBackEnd() : PlacingPlayer("empty") {
        Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
            DevServer::Object(player, "level")["xp"] = 50000;  // No new level comes between.
            Give(player, {"enc_savanna_small", "enc_savanna_attachment", "zebra", "enclitem_savanna_feeding",
                          "tree_oak", "ground_path_sand", "ground_path_none", "food_stall", "bench", "carousel",
                          "terrarium_house", "frog"});
        });
        Place("enc_savanna_small", {60, 60});
        Settle();
        // Widens the enclosure in the stored player itself. It must have been placed and answered
        // by now, or front() has nothing to work on. With 12 cells a side from (60, 60) it reaches
        // to (71, 71), so the zebra and the trough below stand inside.
        Prepare([](DevServer::JsonObject& player, DevServer::World&) {
            auto& enclosures = DevServer::Object(player, "park").at("enclosures").as_array();
            enclosures.front().as_object()["game_object_data"] =
                DevServer::ShapeText(DevServer::Rectangle(0, 0, Side, Side));
        });
        Place("zebra", {61, 61});
        Settle();
        Place("enclitem_savanna_feeding", {63, 61});
        Settle();
        Place("tree_oak", {90, 60});
        Settle();
        // Nine pieces, 2 by 2 cells each, side by side from x = 80 to 97. Path() searches this
        // same row, so both loops must keep the same bounds.
        for (int x = 80; x < 98; x += 2) {
            Place("ground_path_sand", {x, 84});
            Settle();
        }
    }
    static constexpr int Side = 12;

    // One frame, in which the player reads and closes whatever has come up.
    void Look() {
        // Read before anything is closed, and kept once true, since a later frame no longer shows
        // the text.
        told = told || game.ShowsTextWith("hat didn't work out");
        PopupManager* popups = PopupManager::Instance();
        if (!popups || !popups->HasOpenPopup()) return game.Step();
        // A popup without an OK button, or a new level, is closed without counting as told. Any
        // other popup with OK counts as the player having been informed.
        if (!game.ShowsText("OK") || game.Shows("LevelUpNotification")) return popups->CloseCurrentPopup();  // News.
        told = true;
        game.TapText("OK");
        game.Wait(1);  // It vanishes slowly.
    }
    // Looks before it asks, so popups go on being closed while the condition is awaited.
    void LookUntil(const std::string& what, const std::function<bool()>& condition) {
        game.Until(what, [&] {
            Look();
            return condition();
        });
    }
    // Until the back end has answered. The client begins anew after what ends the game.
    void Settle() {
        // Calm must last for eleven frames in a row. After ten calm frames and one with the
        // loading screen the count starts again from 0, so a short gap between two requests does
        // not pass for the end.
        int calmFrames = 0;
        LookUntil("calm", [&] {
            const bool isCalm = game.Shows("MainMenu") && !game.Shows("LoadingScreen") && !IsWaiting();
            calmFrames = isCalm ? calmFrames + 1 : 0;
            return calmFrames > 10;
        });
        // An input mode left over from a deed that came to nothing would otherwise still be there
        // when the next one begins.
        game.Service<InputManager>().StopInputMode(InputModeStop::Cancel);
    }

    // Wherever the last case has left them.
    GameEntityPointer Home() {
        // Told apart by size: 12 * 12 = 144 cells or more. The enclosures from BuildHome are meant
        // for a 4 by 4 place and stay below that, while extensions only make this one larger.
        for (const GameEntityPointer& entity : Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures)) {
            if (entity->Spatial->OccupiedCells().Count() >= Side * Side) return entity;
        }
        throw std::logic_error("there is no large enclosure");
    }
    Cell Inside() {
        const Cell corner = Home()->Spatial->Anchor();
        // Leaves out the outermost ring, so offsets run from 1 to 10 both ways. A cell is free if
        // just one entity is found there, the enclosure itself.
        for (const Cell way : CellSet(1, 1, Side - 2, Side - 2)) {
            if (Park().EntityManager->GetNonGroundEntitiesAt(corner + way, true).size() == 1) return corner + way;
        }
        throw std::logic_error("the enclosure is full");
    }
    Cell Path() {
        // The first piece of the constructor's row with nothing standing on any of its four cells.
        // Each path taken away uses up one piece; AnyDeed tries that deed six times in a park, and
        // there are nine.
        for (int x = 80; x < 98; x += 2) {
            const bool isClean = std::ranges::all_of(CellSet(x, 84, 2, 2), [this](Cell cell) {
                return Park().EntityManager->GetNonGroundEntitiesAt(cell, true).empty();
            });
            if (isClean && Park().Paths->IsBlocked({x, 84})) return {x, 84};
        }
        throw std::logic_error("there is no path left");
    }

    // Relies on the list ending with what was placed last. The list must not be empty, which is
    // why deeds that use this place something in their Prepare.
    GameEntityPointer Newest(GameEntityType type) { return Park().EntityManager->GetEntitiesOfType(type).back(); }
    void BuildHome() {
        // Chosen once for all three cards, as Free would give another place as soon as the
        // enclosure stands. The zebra goes one cell further in, beside the trough in the corner.
        const Cell place = Free(4, 4);
        for (const char* card : {"enc_savanna_small", "zebra", "enclitem_savanna_feeding"}) {
            Place(card, place + (card == std::string("zebra") ? Cell{1, 1} : Cell{}));
            Settle();
        }
    }
    void BuildHouse() {
        Place("terrarium_house", Free(3, 3));
        Settle();
        PlaceInTank("frog");
        CloseWindow();
    }
    // Flips while the entity is held over the new cell, so the back end hears of a move and a flip
    // in one.
    void Flip(const GameEntityPointer& entity, Cell cell) {
        Begin(std::make_shared<MoveEntityInputMode>(entity));
        Hold(cell);
        game.Tap("FlipButton");
        Confirm();
    }

    // Do is the part that runs under the fault, Prepare what must already stand before it. Action
    // is what a Partly fault refuses, so two entries may share the same Do and differ only in
    // which step fails.
    struct Deed {
        const char* Name;
        const char* Action;  // The last that the back end hears of.
        std::function<void()> Do;
        std::function<void()> Prepare = [] {};
    };
    // The lambdas look up cells and entities when they run, not when the table is built: an
    // earlier deed may have moved them, or the client may have begun anew. AnyDeed deals the
    // entries out by index, SomeDeed finds them by name.
    const std::vector<Deed> deeds{
        {"place a tree", "createDecoration", [this] { Place("tree_oak", Free(1, 1)); }},
        {"place a stall", "createBuilding", [this] { Place("food_stall", Free(2, 2)); }},
        {"place an animal", "createAnimal", [this] { Place("zebra", Inside()); }},
        {"move an enclosure", "updateAnimal", [this] { Move(Home(), Free(Side + 4, Side)); }},
        {"move it once more", "updateEnclosure", [this] { Move(Home(), Free(Side + 4, Side)); }},
        {"move an animal", "updateAnimal", [this] { Move(Find(GameEntityType::Animals), Inside()); }},
        {"extend an enclosure", "createEnclosureAttachement",
         [this] {
             // Tries places right of the enclosure in columns of three, each 4 cells apart. With
             // the corner at (60, 60) these are (72, 60), (72, 64), (72, 68), then (76, 60), so
             // repeated tries find the next gap beside the last extension.
             const Cell corner = Home()->Spatial->Anchor();
             Cell place = corner + Cell{Side, 0};
             while (Home()->Spatial->Occupies(place))
                 place = place + (place.Y < corner.Y + 8 ? Cell{0, 4} : Cell{4, -8});
             Take("enc_savanna_attachment");
             Hold(place);
             Confirm();
         }},
        {"lay a path", "setPath", [this] { Place("ground_path_sand", Free(2, 2)); }},
        {"take a path away", "setPath", [this] { Place("ground_path_none", Path()); }},
        {"remove a tree", "removeDecoration", [this] { RemoveFromPark(Find(GameEntityType::Decorations)); },
         [this] { Place("tree_oak", Free(1, 1)); }},
        {"flip an enclosure", "updateAnimal", [this] { Flip(Home(), Free(Side + 4, Side + 4)); }},
        {"flip a bench", "updateDecoration", [this] { Flip(Newest(GameEntityType::Decorations), Free(2, 2)); },
         [this] { Place("bench", Free(2, 2)); }},
        {"remove an enclosure", "removeEnclosure", [this] { RemoveFromPark(Newest(GameEntityType::Enclosures)); },
         [this] { BuildHome(); }},
        {"remove all but an animal", "removeAnimal", [this] { RemoveFromPark(Newest(GameEntityType::Enclosures)); },
         [this] { BuildHome(); }},
        {"place a landmark", "createLandmark", [this] { Place("carousel", Free(3, 3)); }},
        {"flip a landmark", "updateLandmark", [this] { Flip(Newest(GameEntityType::Landmark), Free(3, 3)); },
         [this] { Place("carousel", Free(3, 3)); }},
        {"remove a landmark", "removeLandmark", [this] { RemoveFromPark(Newest(GameEntityType::Landmark)); },
         [this] { Place("carousel", Free(3, 3)); }},
        {"place a house", "createEnclosureBuilding", [this] { Place("terrarium_house", Free(3, 3)); }},
        {"flip a house", "updateEnclosureBuilding",
         [this] { Flip(Newest(GameEntityType::EnclosureBuildings), Free(3, 3)); },
         [this] { Place("terrarium_house", Free(3, 3)); }},
        {"remove a house", "removeEnclosureBuilding",
         [this] { RemoveFromPark(Newest(GameEntityType::EnclosureBuildings)); }, [this] { BuildHouse(); }},
        {"move a house", "updateAnimal", [this] { Move(Newest(GameEntityType::EnclosureBuildings), Free(5, 3)); },
         [this] { BuildHouse(); }},
        {"place a frog in its tank", "createAnimal", [this] { PlaceInTank("frog"); }, [this] { BuildHouse(); }},
        {"place a jar in a tank", "createEnclosureObject", [this] { PlaceInTank("enclitem_terrarium_feeding"); },
         [this] { BuildHouse(); }},
        {"take a frog out", "removeAnimal", [this] { RemoveFromPark(Newest(GameEntityType::Animals)); },
         [this] { BuildHouse(); }},
    };

    // The name must be in the table, since the result of the search is dereferenced unchecked.
    // Names given to SomeDeed have to be spelled as they are there.
    const Deed& Called(std::string_view name) const { return *std::ranges::find(deeds, name, &Deed::Name); }

    // Has to come before the fault is added, and settles at the end; otherwise a request from the
    // preparation could use up the fault meant for the deed.
    void MakeReadyFor(const Deed& deed) {
        if (Navigator::IsWindowOpen()) CloseWindow();
        deed.Prepare();
        Settle();
    }
    // Binds the fault to the call that carries the changes in the park, so other calls, such as
    // buying a card, are answered as usual.
    void Misbehave(Fault fault) {
        fault.Call = "park.executeBatch";
        game.Server.AddFault(fault);
    }
    void Try(const Deed& deed, const Fault& fault) {
        MakeReadyFor(deed);
        Misbehave(fault);
        Try(std::string(deed.Name) + ": " + Engine::EnumName(fault.Kind) + " " + fault.Message, deed.Do);
    }
    // The order matters. Belongings are noted and told is reset after any preparation, so neither
    // counts for the deed. Settle runs with the faults still in place; they are cleared before
    // both sides are compared, along with the errors gathered until then.
    void Try(const std::string& name, const std::function<void()>& deed) {
        SCOPED_TRACE(name);
        const Belongings before = InTheBackEnd();
        told = false;
        deed();
        Settle();
        game.Server.ClearFaults();
        game.Errors.clear();
        ExpectAgreement();
        // Agreement alone would also hold if the deed had silently vanished. So either the back
        // end's belongings differ from before, or a message was seen.
        EXPECT_TRUE(told || InTheBackEnd() != before) << "Nothing has happened, and nobody says so.";
    }

    bool told = false;
};

// All deeds, in shares that run beside each other.
constexpr size_t Shares = 8;
// The parameter is the number of a share, from 0 to 7.
class AnyDeed : public MisbehavingBackEnd, public testing::WithParamInterface<size_t> {};
INSTANTIATE_TEST_SUITE_P(, AnyDeed, testing::Range<size_t>(0, Shares));

TEST_P(AnyDeed, IsAcceptedRefusedOrAnsweredLate) {
    // Steps by the number of shares: share 3 takes deeds 3, 11 and 19 of the 24. A new deed at the
    // end of the table falls into a share by itself.
    for (size_t index = GetParam(); index < deeds.size(); index += Shares) {
        const Deed& deed = deeds[index];
        for (const Fault& fault :
             {Fault{.Kind = FaultKind::None}, Fault{.Kind = FaultKind::Exception},
              Fault{.Kind = FaultKind::Partly, .Message = deed.Action}, Fault{.Kind = FaultKind::Delay, .Seconds = 0.3},
              Fault{.Kind = FaultKind::Lose}, Fault{.Kind = FaultKind::Drop}}) {
            Try(deed, fault);
        }
    }
}

// The parameter is a deed's name, for tests too slow or too special to run over the whole table.
class SomeDeed : public MisbehavingBackEnd, public testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(, SomeDeed,
                         testing::Values("place a tree", "move an enclosure", "extend an enclosure", "remove a tree",
                                         "remove an enclosure", "place a house", "place a frog in its tank"));

// Nobody can tell what has happened: the client begins anew.
TEST_P(SomeDeed, IsAnsweredWithNonsenseOrNever) {
    // Both Change answers are well-formed JSON, one with no results at all, the other with a bare
    // number and an unknown action. Parsing them succeeds, so the mismatch has to be noticed
    // later.
    for (const Fault& fault :
         {Fault{.Kind = FaultKind::Refuse}, Fault{.Kind = FaultKind::Garbage}, Fault{.Kind = FaultKind::Twice},
          Fault{.Kind = FaultKind::Change, .Message = R"({"batch": []})"},
          Fault{.Kind = FaultKind::Change, .Message = R"({"batch": [7, {"action": "nonsense"}]})"},
          Fault{.Kind = FaultKind::Drop, .Times = -1}}) {
        Try(Called(GetParam()), fault);
    }
}

TEST_F(MisbehavingBackEnd, HasManyThingsToDecideAtATime) {
    // No Settle in between, so later deeds are done while earlier ones may still be unanswered,
    // and each builds on what the client believes so far.
    const auto doAll = [this] {
        Place("tree_oak", Free(1, 1));
        Move(Home(), Free(Side + 4, Side));
        Place("food_stall", Free(2, 2));
        Place("ground_path_sand", Free(2, 2));
        RemoveFromPark(Find(GameEntityType::Decorations));
    };
    for (const char* refused :
         {"", "createDecoration", "updateEnclosure", "updateAnimal", "createBuilding", "setPath"}) {
        // The fault is good for several calls, since the five deeds need not travel in a single
        // batch.
        Misbehave({.Kind = FaultKind::Partly, .Times = 9, .Message = refused});
        Try(std::string("all but ") + refused, doAll);
    }
}

// The animal stays behind, so the enclosure would go back to it: but there a stall stands by now.
TEST_F(MisbehavingBackEnd, HasGivenTheOldPlaceAway) {
    // The path laid first gives the delay something to hold up; the move and the stall follow
    // without waiting for that answer.
    Misbehave({.Kind = FaultKind::Delay, .Seconds = 0.5});
    Misbehave({.Kind = FaultKind::Partly, .Message = "updateAnimal"});
    Try("move an enclosure and build a stall in its place", [this] {
        Place("ground_path_sand", Free(2, 2));
        // Read before the move, because afterwards the anchor is the new place.
        const Cell old = Home()->Spatial->Anchor();
        Move(Home(), Free(Side + 4, Side));
        Place("food_stall", old);
    });
}

// Each answer says how many trees the player has, and the late one knows less.
TEST_F(MisbehavingBackEnd, HasNotYetTakenTheLastCard) {
    // With a single tree owned, placing it uses up the card. The delay keeps the answer away while
    // the test checks that the card cannot be taken up again.
    Own({"tree_oak"}, 1);
    Misbehave({.Kind = FaultKind::Delay, .Seconds = 2});
    Place("tree_oak", Free(1, 1));
    UseCard(&game.Service<InputManager>(), Card("tree_oak"), false);
    game.Step();
    EXPECT_FALSE(Held());
    UntilAnswered();
    ExpectAgreement();
}

TEST_F(MisbehavingBackEnd, AnswersOneOfTwoLate) {
    const auto place = [this] { Place("tree_oak", Free(1, 1)); };
    const auto buy = [this] {
        game.Service<IPaymentManager>().ExecuteRequest(std::make_shared<BuyCardRequest>(Card("tree_oak"), 2));
    };
    // Adds the fault directly, as Misbehave would replace the call's name. The three frames let
    // the first request set out before the second. The wait for delayed answers belongs to the
    // deed, so that Try does not compare while one is still held back.
    const auto both = [this](const char* late, const auto& first, const auto& second) {
        game.Server.AddFault({.Kind = FaultKind::Delay, .Call = late, .Seconds = 0.5});
        Try(late, [&] {
            first();
            game.Step(3);
            second();
            game.Until("both answers", [this] { return game.Server.DelayedAnswers() == 0; });
        });
    };
    // The delayed call is the first one in both orders, so the second answer can overtake it.
    both("park.executeBatch", place, buy);
    both("Payment.buyCard", buy, place);
}

TEST_P(SomeDeed, IsAnsweredWhileThePlayerIsElsewhere) {
    const auto isOwn = [this] { return game.Service<IInstanceManager>().IsOwn(); };
    // Leaves while the batch is unanswered and lets the answer arrive in the friend's park. The
    // ten frames after it give a message time to come up and be read there, before going home.
    const auto visit = [&] {
        Core::TestConsole::Run("visit 1");
        LookUntil("the friend's park", [&] { return !isOwn() && !game.Shows("LoadingScreen"); });
        LookUntil("the answer", [this] { return !IsWaiting(); });
        for (int frame = 0; frame < 10; ++frame) Look();
        Core::TestConsole::Run("home");
    };
    const auto restart = [this] { game.Service<Core::IGameRestarter>().RestartGame(); };
    const Deed& deed = Called(GetParam());
    for (const char* refused : {"", deed.Action}) {
        // Outside of Try, so that the preparation is neither delayed nor refused, and is already
        // part of the belongings noted before the deed.
        MakeReadyFor(deed);
        Try(std::string(deed.Name) + " and visit a friend, without " + refused, [&] {
            Misbehave({.Kind = FaultKind::Delay, .Seconds = 0.5});
            Misbehave({.Kind = FaultKind::Partly, .Message = refused});
            Place("ground_path_sand", Free(2, 2));
            deed.Do();
            visit();
        });
    }
    MakeReadyFor(deed);
    // Three frames pass before the restart, so the request is under way but its answer is still
    // held back. The client that begins anew has to learn the outcome from the back end.
    Try(std::string(deed.Name) + " and begin anew", [&] {
        Misbehave({.Kind = FaultKind::Delay, .Seconds = 0.5});
        deed.Do();
        game.Step(3);
        restart();
    });
}

}  // namespace
}  // namespace Verantis::Pavilo
