/*
 * Plays through laying paths and placing what needs one, from the offer to the last piece, and
 * checks what the player holds, reads and sees on the way. The tests take a card, hold it over a
 * cell and confirm, then wait until the answer has come, because the next piece is offered only
 * after that. Faults added to the server delay or refuse the batch call, which lets a test act
 * while an answer is still out. Several tests end by comparing the place of the held piece with
 * the one expected next, others by making sure that a text never shows.
 */
#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/model/ParkMessages.h"
#include "park/placement/EntityRemoval.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementMessages.h"
#include "park/placement/PlacementOverlay.h"
#include "park/view/ParkInputComponent.h"
#include "tests/park/placement/EmptyPark.h"

namespace Verantis::Pavilo {
namespace {

TEST_F(EmptyPark, WhoMovesAHomeAwayFromThePathsReadsWhatOneTakesHoweverBusyTheyAre) {
    Own({"enc_savanna_small", "tree_oak"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 86});
    // The home has to begin at a path, or the move below would not be what takes it away.
    ASSERT_FALSE(LacksPath(*home));
    Move(home, {70, 70});
    UntilAnswered();
    // Taking and cancelling a tree is the interruption. The text has to be back, or still there,
    // four seconds after each one.
    for (int trees = 0; trees < 3; ++trees) {
        game.Wait(4);
        EXPECT_TRUE(game.ShowsTextWith("Sandy path:")) << "after " << trees << " trees";
        Take("tree_oak");
        game.Wait(2);
        Cancel();
    }
}

TEST_F(EmptyPark, WhoBuildsAcrossAStripOfLawnReadsThatVisitorsSeeIt) {
    Own({"enc_savanna_small"});
    // The home without a strip of lawn goes first. Its text must be absent, so that in the second
    // round the text can only come from the second home.
    for (const auto& [place, hasLawnBetween] : {std::pair(Cell{74, 86}, false), {{70, 86}, true}}) {
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, place);
        EXPECT_EQ(game.ShowsText("Visitors can see it from the path"), hasLawnBetween);
    }
}

TEST_F(EmptyPark, NobodyIsRemindedOfThePathToAHomeThatIsSeenAcrossTheLawn) {
    Own({"enc_savanna_small", "ground_path_sand"});
    Move(PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60}), {70, 86});
    game.Until("its new place", [this] { return game.ShowsText("Visitors can see it from the path"); });
    // Forty waits of five seconds, since a reminder might come late. The first one that shows ends
    // the test.
    for (int seconds = 0; seconds < 200; seconds += 5) {
        game.Wait(5);
        ASSERT_FALSE(game.ShowsText("Lay a path")) << "after " << seconds << " s";
    }
}

// Then chains the lion to the home, and the path comes in between unasked. The lion has to follow
// whether the path is confirmed or cancelled; only whether the home touches a path differs.
TEST_F(EmptyPark, AHomeGetsItsPathBeforeSomebodyMovesIn) {
    Own({"enc_savanna_small", "ground_path_sand", "lion"});
    for (const auto& [place, wantsPath] : {std::pair(Cell{74, 80}, true), {{60, 60}, false}}) {
        const auto home = MakePlacementMode(Card("enc_savanna_small"), false);
        home->Then(Card("lion"));
        Begin(home);
        Hold(place);
        Confirm();
        game.Until("its path",
                   [this] { return IsHeld("ground_path_sand") && game.ShowsText("Only a path is missing"); });
        game.Wait(1.5);
        EXPECT_TRUE(game.Service<InputManager>().HandsAreFull());
        wantsPath ? Confirm() : Cancel();
        game.Until("who moves in", [this] { return IsHeld("lion"); });
        // The home just built is taken to be the last in the list; in the second round the first
        // one is still in the park.
        const auto homes = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures);
        EXPECT_EQ(TouchesPath(*homes.back()), wantsPath);
        Cancel();
    }
}

TEST_F(EmptyPark, AWayIsOfTheKindThatItContinues) {
    Own({"enc_savanna_small", "ground_path_sand", "ground_path_wood"});
    for (const char* kind : {"ground_path_wood", "ground_path_sand"}) {
        // Both kinds go on the same cells, so sand replaces wood in the second round. The home at
        // {74, 76} ends at y 79, and the way to it continues the piece at {74, 84}, whose kind it
        // must take.
        for (const int y : {86, 84}) {
            Place(kind, {74, y});
            UntilAnswered();
        }
        Begin(MakePlacementMode(Card("enc_savanna_small"), false));
        Hold({74, 76});
        Confirm();
        game.Until(kind, [&] { return IsHeld(kind); });
        Cancel();
        Move(Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back(), {60, 60});
        UntilAnswered();
    }
}

TEST_F(EmptyPark, AGapThatIsTooNarrowForAPathIsToldApartFromWhatStandsThere) {
    Own({"enc_savanna_small", "ground_path_sand"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {71, 71});
    // A piece covers two by two cells and the home covers 71 to 74 both ways. At {70, 72} the
    // column x 70 is free and x 71 is not, so the gap is too narrow; at {72, 72} the whole piece
    // lies on the home.
    for (const auto& [place, reason] : {std::pair(Cell{70, 72}, "Something is in the way: paths take four squares"),
                                        {{72, 72}, "Something is in the way"}}) {
        Take("ground_path_sand");
        Hold(place);
        game.Service<InputManager>().InjectUp(place);
        game.Until(reason, [&] { return game.ShowsText(reason); });
        Cancel();
    }
}

TEST_F(EmptyPark, WhoMovesInAfterThePathIsSeen) {
    Own({"enc_savanna_small", "ground_path_sand", "giraffe"});
    const auto home = MakePlacementMode(Card("enc_savanna_small"), false);
    home->Then(Card("giraffe"));
    Begin(home);
    Hold({74, 80});
    Confirm();
    game.Until("its path", [this] { return IsHeld("ground_path_sand"); });
    game.Wait(1);
    const Camera& camera = Need(Camera::Watching(Layer::Park));
    // The loop below pushes the view away until the home is almost at the edge of the screen. Only
    // then does the last check show that the view came back by itself when the giraffe was
    // offered.
    const auto margin = [&] { return camera.MarginAround(Cell{74, 80}.ToVector3()); };
    while (margin() > 0.1F) game.Service<IMessageBus>().Publish(MoveViewMessage(home.get(), {0, 0, -1}));
    Confirm();
    game.Until("who moves in", [this] { return IsHeld("giraffe"); });
    game.Wait(1);
    EXPECT_GT(margin(), 0.24F);
}

// They have looked across the strip of lawn before.
TEST_F(EmptyPark, TheViewGoesAlongNoFartherThanItMust) {
    Own({"enc_savanna_small"});
    LookAt({70, 70});
    const auto home = Take("enc_savanna_small");
    game.Wait(3);
    const Engine::Camera& camera = Need(Engine::Camera::Watching(Layer::Park));
    const Cell before = Service<InputManager>()->WorldView->GetCurrentWorldViewCell();
    // Walks diagonally from the middle of the view until a cell lies within 0.1 of the edge,
    // whatever the size of the screen. Keeping that cell in view must move the camera, yet not so
    // far that the old middle loses its own margin.
    Cell edge = before;
    while (camera.MarginAround(edge.ToVector3()) > 0.1F) edge = edge + Cell{1, -1};
    home->KeepInView(edge);
    game.Wait(3);
    EXPECT_GT(camera.MarginAround(edge.ToVector3()), 0.24F);
    EXPECT_GT(camera.MarginAround(before.ToVector3()), 0.2F) << "The player has looked there.";
}

TEST_F(EmptyPark, APieceThatOnlyFillsAGapPromisesNoVisitors) {
    Own({"enc_savanna_small", "ground_path_sand"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 70});
    // The loop below brings the home closer, one cell at a time, until a single piece is missing.
    // That piece is the gap, and at() would throw if the home had come to touch the path already.
    const auto way = [&] { return PathPlan(Park()).WayTo(home->Spatial->OccupiedCells()); };
    while (way().size() > 1) home->Spatial->MoveTo(home->Spatial->Anchor() + Cell{0, 1});
    const Cell gap = way().at(0);
    Take("ground_path_sand");
    Hold(gap);
    Confirm();
    UntilAnswered();
    // Asks twenty times within two seconds, so that words which show only briefly are caught as
    // well.
    for (int tenth = 0; tenth < 20; ++tenth) {
        game.Wait(0.1);
        EXPECT_FALSE(game.ShowsText("Here come the visitors!"));
    }
}

TEST_F(EmptyPark, APathToABuildingSitePromisesNoVisitors) {
    Own({"souvenir_shop", "ground_path_sand"});
    Place("souvenir_shop", {74, 80});
    // Nobody takes the path card here; it has to come to hand by itself once the shop is placed.
    game.Until("its path", [this] { return IsHeld("ground_path_sand"); });
    game.Wait(1);
    Confirm();
    game.Until("its end", [this] { return game.ShowsText("The path is ready"); });
}

TEST_F(EmptyPark, NoPathLeadsToAHomeThatIsStoredAwayWhileOneIsOffered) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    // Close to the corner of the area the home is far from the paths, so the offer is sure to be
    // about a way to it.
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X + 3, area.Y + 3});
    game.Until("the offer", [this] { return game.ShowsText("Lay a path"); });
    game.Wait(1.5);
    RemoveFromPark(home);
    // The removal has to be complete first; after that the offer must go without anybody
    // cancelling it.
    game.Until("its end", [&] { return home->Disposed(); });
    game.Until("the end of the offer", [this] { return !game.ShowsText("Lay a path"); });
}

TEST_F(EmptyPark, APathLeadsToWhatHasNoneOrStraightOnUntilItArrives) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    LookAt({76, 82});
    game.Wait(1);
    Take("ground_path_sand");
    // Waits for each piece to be offered before confirming it. Between two pieces nothing may be
    // held, which is why the mode is checked for null on each try.
    const auto layPieces = [&](std::initializer_list<Cell> pieces) {
        for (const Cell expected : pieces) {
            game.Until("the next piece " + expected.ToString(), [&] {
                const auto mode = Held();
                return mode && mode->CanConfirm() && mode->OccupiedCells().Contains(expected);
            });
            Confirm();
        }
    };
    EXPECT_FALSE(Held()->IsHotZone({60, 60})) << "a drag there moves the view";
    Confirm();
    // Looking elsewhere after the confirmation must not stop or divert the way.
    LookAt({60, 60});
    game.Until("the whole way", [this] {
        // The home covers y 80 to 83, so the way runs from y 84 to 89 and is three pieces long.
        // Each cell has to lead to the gate, not only the last piece.
        const CellSet way(74, 84, 2, 6);
        return std::ranges::all_of(way, [this](Cell cell) { return Park().PathNetwork->LeadsToGate(cell); });
    });
    game.Until("its end", [this] { return !IsWaiting() && !IsHeld("ground_path_sand"); });
    // The paving at {70, 74} is something to arrive at: a path that goes from {70, 70} to {70, 72}
    // touches it and must end there.
    Place("ground_path_paving1", {70, 74});
    game.Until("a square in its way", [&] { return Park().Paths->IsBlocked({70, 74}) && !IsWaiting(); });
    Cancel();
    const auto placeFirst = [&](Cell cell) {
        Place("ground_path_sand", cell);
        game.Until("the next copy", [this] { return !IsWaiting() && IsHeld("ground_path_sand"); });
    };
    placeFirst({70, 70});
    Hold({70, 72});
    layPieces({{70, 72}});
    game.Until("its end at the square", [this] { return !IsWaiting() && !IsHeld("ground_path_sand"); });
    // From here on nothing is in the way. The first piece at {68, 70} lies next to {70, 70}, so
    // straight on means away from it, to {66, 70}.
    placeFirst({68, 70});
    layPieces({{66, 70}});
    Cancel();
    placeFirst({80, 80});
    // After a diagonal step from {80, 80} to {82, 82} the path goes on along x, to {84, 82}.
    Hold({82, 82});
    layPieces({{82, 82}, {84, 82}});
}

// Each piece may change which way would be the best.
TEST_F(EmptyPark, TheWayIsLaidAsItWasShown) {
    Own({"enc_savanna_small", "enc_ice_small", "ground_path_sand"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 70});
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {70, 74});
    // Four apart, these continue the row of the home at {70, 70} to the left. The goal lies right
    // behind that row, at y 66 to 69, so its way has to go round.
    for (const int x : {66, 62, 58, 54}) PlaceOne("enc_ice_small", GameEntityType::Enclosures, {x, 70});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {62, 66});
    const CellSet goal(62, 66, 4, 4);
    // Planned before the first piece is laid. Asking again later would give the plan of a changed
    // park and prove nothing.
    const std::vector<Cell> way = PathPlan(Park()).WayTo(goal);
    EXPECT_FALSE(way.empty());
    LookAt({60, 64});
    game.Wait(1);
    Take("ground_path_sand");
    Confirm();
    game.Until("its end", [this] { return !IsWaiting() && !IsHeld("ground_path_sand"); });
    for (const Cell piece : way) {
        EXPECT_TRUE(Park().PathNetwork->LeadsToGate(piece)) << piece.X << ", " << piece.Y;
    }
}

TEST_F(EmptyPark, APathGoesOnAtItsEndRatherThanAtABend) {
    const auto firstPlace = [this](Cell middleOfView) {
        LookAt(middleOfView);
        game.Wait(2);
        const auto path = Take("ground_path_sand");
        return *path->OccupiedCells().begin();
    };
    // The path runs along y 88 and turns at {78, 88} to end at {78, 86}. The view is then centred
    // beside the bend, which makes the bend tempting, but the next piece belongs at {78, 84},
    // straight on from the end.
    for (const Cell piece : {Cell{74, 88}, Cell{76, 88}, Cell{78, 88}, Cell{78, 86}}) {
        Place("ground_path_sand", piece);
        game.Until("the path", [&] { return Park().PathNetwork->LeadsToGate(piece) && !IsWaiting(); });
        Cancel();
    }
    EXPECT_EQ(firstPlace({80, 88}), Cell(78, 84));
}

TEST_F(EmptyPark, TheRestOfAPathIsOfferedToWhoHasGoneOn) {
    Own({"enc_savanna_small", "ground_path_sand", "tree_oak", "flowers_mixed"});
    Place("enc_savanna_small", {74, 72});
    game.Until("its path", [this] { return IsHeld("ground_path_sand"); });
    game.Wait(1);
    // The delay keeps the answer out while the tree is taken, so the player has already gone on
    // when the first piece arrives. The home at y 72 to 75 needs more than that one piece, hence
    // there is a rest to offer.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    Confirm();
    Take("tree_oak");
    game.Until("the first piece", [this] { return !IsWaiting(); });
    Cancel();
    game.Wait(5);
    EXPECT_TRUE(game.ShowsText("Lay a path"));
}

// Though a home without a path waits elsewhere.
TEST_F(EmptyPark, APathStaysWhereItsCardIsDraggedTo) {
    Own({"enc_savanna_small", "ground_path_sand"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    LookAt({62, 62});
    game.Wait(1);
    const auto& view = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    const Vector3 before = view.GetCurrentWorldViewPosition();
    game.Drag("ground_path_sand_active/DragItem", {0, 500});
    // Read right after the drag, as the held path is compared with the ground under this very
    // point once the view has had two seconds to wander off.
    const Vector2 finger = Application::Current().GetInput().Main().Position;
    game.Wait(2);
    EXPECT_EQ(view.GetCurrentWorldViewPosition(), before);
    const auto held = Held();
    ASSERT_TRUE(held);
    EXPECT_TRUE(held->OccupiedCells().Contains(
        Cell::At(Engine::Camera::Watching(Engine::Layer::Park)->ScreenRay(finger).OnGround())));
}

TEST_F(EmptyPark, APathInTheWayIsNamedAlsoOnASquare) {
    Own({"ground_path_sand", "fountain_plaza", "tree_oak"});
    for (const auto& [pavement, place] : {std::pair("ground_path_sand", Cell{60, 60}), {"fountain_plaza", {70, 70}}}) {
        Place(pavement, place);
        // The plaza is not laid with a path card, yet it becomes a node of the same network, and a
        // tree on it must be refused with the same words.
        game.Until("the path", [&, place = place] { return Park().PathNetwork->IsNode(place) && !IsWaiting(); });
        game.Wait(5);  // Until words about the one before have gone.
        Take("tree_oak");
        Hold(place);
        game.Tap("ConfirmButton");
        game.Until("the reason", [this] { return game.ShowsText("Not on a path"); });
    }
}

TEST_F(EmptyPark, APieceOfPathIsAlsoSeenBehindATree) {
    PlaceOne("tree_oak", GameEntityType::Decorations, {60, 60});
    // Empty until a message comes, and empty equals neither true nor false, so the first check
    // also fails if no message was sent.
    std::optional<bool> inFront;
    game.Service<IMessageBus>().Subscribe<ShowValidCellsMessage>(
        &game.Service<InputManager>(), [&](const ShowValidCellsMessage& message) { inFront = message.InFront; });
    Take("ground_path_sand");
    // The tree stands at {60, 60}: {58, 58} lies diagonally behind it, where the cells must be
    // drawn in front, and {64, 64} lies before it, where they need not be.
    Hold({58, 58});
    EXPECT_EQ(inFront, true);
    Hold({64, 64});
    EXPECT_EQ(inFront, false);
}

TEST_F(EmptyPark, WhoMakesAPathWiderFollowsItRoundTheBend) {
    Own({"ground_path_sand"});
    // An L that runs along y 70 and turns down at x 74. The second row starts inside the bend at
    // {70, 72} and {72, 72}; straight on, {74, 72} is path already, so the next piece is {72, 74},
    // beside {74, 74}.
    for (const Cell piece : {Cell{70, 70}, {72, 70}, {74, 70}, {74, 72}, {74, 74}}) {
        Place("ground_path_sand", piece);
        UntilAnswered();
    }
    Take("ground_path_sand");
    Hold({70, 72});
    Confirm();
    game.Until("the next piece", [this] { return !IsWaiting() && IsHeld("ground_path_sand"); });
    Hold({72, 72});
    Confirm();
    game.Until("the bend", [this] { return !IsWaiting(); });
    ASSERT_TRUE(IsHeld("ground_path_sand"));
    EXPECT_EQ(*Held()->OccupiedCells().begin(), Cell(72, 74));
}

TEST_F(EmptyPark, WhoReplacesAPathFollowsItToItsEnd) {
    const auto lay = [this](const std::string& card, Cell piece) {
        Place(card, piece);
        UntilAnswered();
    };
    lay("ground_path_paving1", {70, 74});
    // These join the paving at {70, 74} and lead away from it with two bends. Replacing the first
    // one must offer the other three in the same order, and then let go of the card, because the
    // old path ends there.
    for (const Cell piece : {Cell{70, 72}, {70, 70}, {72, 70}, {72, 68}}) lay("ground_path_sand", piece);
    Place("ground_path_paving1", {70, 72});
    for (const Cell piece : {Cell{70, 70}, {72, 70}, {72, 68}}) {
        game.Until("the next piece " + piece.ToString(), [&] {
            const auto mode = Held();
            return mode && mode->CanConfirm() && mode->OccupiedCells().Contains(piece);
        });
        Confirm();
    }
    game.Until("its end", [this] { return !IsWaiting() && !IsHeld("ground_path_paving1"); });
}

TEST_F(EmptyPark, ARefusedPathLeavesNothingWhereAnotherIsHeld) {
    Own({"ground_path_sand", "ground_path_wood"});
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "setPath"});
    Place("ground_path_sand", {60, 60});
    Place("ground_path_sand", {70, 70});
    // Wood is held over {70, 70} while the sand there is still unanswered. A refusal then has to
    // take back the sand without being confused by the piece that is held over it.
    Take("ground_path_wood");
    Hold({70, 70});
    EXPECT_TRUE(IsWaiting());
    UntilAnswered();
    Cancel();
    // Checked only after the wood is cancelled, so that whatever still blocks the cell would be
    // left from the refused piece.
    EXPECT_FALSE(Park().Paths->IsBlocked({70, 70}));
    ExpectAgreement();
}

TEST_F(EmptyPark, ARefusedPieceLeavesNoGapInThePath) {
    Own({"ground_path_sand"});
    // Checks the offered piece before confirming it, so a sequence of calls also states the order
    // in which pieces are offered.
    const auto lay = [this](Cell piece) {
        EXPECT_EQ(*Held()->OccupiedCells().begin(), piece);
        Confirm();
        game.Until("the next piece", [this] { return !IsWaiting() && IsHeld("ground_path_sand"); });
    };
    Take("ground_path_sand");
    Hold({70, 70});
    lay({70, 70});
    Hold({70, 72});
    lay({70, 72});
    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "setPath"});
    // The piece at y 74 is refused the first time and must be offered again; only once it is laid
    // may y 76 follow. Going straight on to 76 would leave the gap.
    for (const int y : {74, 74, 76}) lay({70, y});
    Cancel();
    ExpectAgreement();
}

TEST_F(EmptyPark, WhoVisitsAFriendSeesNothingOfWhatArrivesAtHome) {
    Own({"enc_savanna_small", "ground_path_sand"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    Take("ground_path_sand");
    Hold({60, 60});  // Not the whole way.
    Hold({74, 88});
    for (int pieces = 0; pieces < 2; ++pieces) {
        Confirm();
        game.Until("the next piece", [this] { return !IsWaiting() && IsHeld("ground_path_sand"); });
    }
    // Six seconds leave time to reach the friend's park before the answer to the last piece comes.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 6});
    Confirm();
    game.Service<IMessageBus>().Publish(SwitchToFriendParkMessage(&game.Service<InputManager>(), 1));
    game.Until("the friend's park",
               [this] { return !game.Service<IInstanceManager>().IsOwn() && !game.Shows("LoadingScreen"); });
    const auto& view = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    LookAt({68, 74});
    const Vector3 before = view.GetCurrentWorldViewPosition();
    // If the answer had come before the switch was complete, the checks below would pass without
    // having tested anything.
    ASSERT_TRUE(IsWaiting());
    UntilAnswered();
    for (int tenth = 0; tenth < 20; ++tenth) {
        game.Wait(0.1);
        EXPECT_FALSE(game.ShowsText("Here come the visitors!"));
    }
    EXPECT_EQ(view.GetCurrentWorldViewPosition(), before);
}

TEST_F(EmptyPark, AMissingPathIsBoughtAndLaidInOneGo) {
    Own({"enc_savanna_small"});
    const Rectangle2D area = Park().Park->ParkData().Area();
    // This first home in the corner stays without a path, so that something is left to offer after
    // the second one has its way.
    Place("enc_savanna_small", {area.X + 3, area.Y + 3});
    UntilAnswered();
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    const GameEntityPointer home = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    // The home ends at y 83 and the way covers y 84 to 89, which makes three pieces. None are
    // owned, so the 60 on the button pays for these three.
    game.Until("the offer", [&] { return game.ShowsText("Sandy path: 3 more needed"); });
    game.Wait(1.5);
    game.TapText("Lay it: 60");
    game.Until("the path", [this] { return IsHeld("ground_path_sand"); });
    Confirm();
    game.Until("the way", [&] { return TouchesPath(*home) && !IsWaiting(); });
    game.Until("the offer of another", [&] { return game.ShowsTextWith("Sandy path:"); });
}

TEST_F(EmptyPark, AHomeWouldCloseOffWhatLiesBehindIt) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    const PathPlan paths(Park());
    // A home in the open closes off nothing. A strip over the full width cuts off what lies behind
    // it, and one that leaves four cells free still counts, because the way round becomes so long,
    // though for less.
    EXPECT_EQ(paths.PiecesBehind(CellSet(area.X + 10, area.Y + 10, 4, 4)), 0);
    EXPECT_GT(paths.PiecesBehind(CellSet(area.X, area.Y + 20, area.Width, 2)), 200) << "from wall to wall";
    EXPECT_GT(paths.PiecesBehind(CellSet(area.X + 4, area.Y + 20, area.Width - 4, 2)), 100) << "a long way round";
}

TEST_F(EmptyPark, WhatIsInTheWayOfAPathIsMovedAside) {
    Own({"enc_savanna_small", "ground_path_sand", "tree_oak", "flowers_mixed"});
    const Rectangle2D area = Park().Park->ParkData().Area();
    const Cell corner{area.X, area.Y};
    const GameEntityPointer other = PlaceOne("tree_oak", GameEntityType::Decorations, {70, 70});
    PlaceOne("flowers_mixed", GameEntityType::Decorations, corner + Cell{8, 4});
    PlaceOne("tree_oak", GameEntityType::Decorations, corner + Cell{6, 4});
    const GameEntityPointer oak = Park().EntityManager->GetEntitiesOfType(GameEntityType::Decorations).back();
    // The last home, at the corner, is the one to reach. Its neighbours begin at x 6 and at y 6,
    // and the one at {4, 6} shuts the way down, so the only way out runs along y 4 and 5, where
    // the oak and the flowers stand.
    for (const Cell around : {Cell{6, 0}, Cell{0, 6}, Cell{4, 6}, Cell{0, 0}}) {
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, corner + around);
    }
    game.Wait(1);
    if (game.Shows("CancelButton")) Cancel();  // The next copy.
    const GameEntityPointer home = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    // Things that can be moved aside must not make the way count as missing, neither here nor in
    // the detour below.
    EXPECT_TRUE(FindWay(*home).Exists());
    constexpr float AsIfNoWayLedThere = 1000;
    EXPECT_LT(Outlook(Park(), *home).Detour(home->Spatial->OccupiedCells()), AsIfNoWayLedThere);
    // Another popup may cover the offer. Closing it is a side effect of asking, and the "&& false"
    // keeps the answer negative until the offer itself shows.
    const auto isOffered = [this] { return game.ShowsText("Move it") || (game.ClosePopup() && false); };
    game.Until("the only gap", isOffered);
    // Holds back the answer to the next move, so that "Move it" is tapped while the park is still
    // waiting.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 6});
    Move(other, {72, 70});
    game.Until("the offer once more", isOffered);
    game.Wait(1.5);
    game.TapText("Move it");
    EXPECT_TRUE(IsWaiting());
    UntilAnswered();
    // Puts the oak down at its new place. After the answer the flowers, next in the same gap, come
    // to hand by themselves, and after them the path.
    Confirm();
    UntilAnswered();
    game.Until("the next one in its way", [this] { return Held() != nullptr; });
    game.Wait(0.5);  // Taps in a row would hit it unseen.
    Confirm();
    game.Until("the way", [this] { return IsHeld("ground_path_sand"); });
    EXPECT_GT(oak->Spatial->Anchor().Distance(corner + Cell{6, 4}), 2);
}

TEST_F(EmptyPark, AWayEndsWhereItsGoalIsStoredAway) {
    Own({"enc_savanna_small", "ground_path_sand"});
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {56, 56});
    BeginPath(home);
    Confirm();
    // A count below 88 shows that laying has begun; the home is far enough away that it is removed
    // before its way is complete.
    game.Until("the first pieces", [this] { return Card("ground_path_sand")->Count() < 88; });
    RemoveFromPark(home);
    game.Until("the end", [&] { return home->Disposed() && !IsWaiting(); });
    // With its goal gone the path must not stay in hand, although nobody cancels it here.
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    ExpectAgreement();
}

}  // namespace
}  // namespace Verantis::Pavilo
