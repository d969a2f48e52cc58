/*
 * Plays the placement of things from cards into a park by touches, keys and messages, and checks
 * what the player then sees and what the park holds. A typical test takes a card, holds the piece
 * over a cell, confirms or cancels, and waits for a condition before it looks, since the answer to
 * a placement arrives frames later. Faults are queued on the server ahead of the confirmation they
 * are meant for. What is held already belongs to the park's entities, so tests cancel before they
 * take something else. The fixtures differ in the park they begin with.
 */
#include "engine/widgets/Button.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/ParkMessages.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/ParkScenery.h"
#include "park/placement/EntityRemoval.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementLayer.h"
#include "park/placement/PlacementMessages.h"
#include "park/placement/PlacementOverlay.h"
#include "park/view/EntityRenderComponent.h"
#include "park/view/ParkExpansions.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/effects/ScrollingTextManager.h"
#include "park/view/menu/ContextMenuBase.h"
#include "park/view/pins/PinLayer.h"
#include "tests/park/placement/EmptyPark.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "ui/OpenView.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {
namespace {

// Adds nothing to PlacingPlayer; it gives the tests in that fixture's default park a suite name of
// their own.
class PlacementTest : public PlacingPlayer {};

// The ground below the finger lies far behind it.
TEST_F(EmptyPark, ATreeCanBeTakenByItsCrown) {
    Own({"tree_oak"});
    Take("tree_oak");
    const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    const Vector3 before = Held()->OccupiedCells().WorldCenter().value();
    // The screen position is kept from before the drag, because both checks below compare with it.
    const Engine::Vector2 trunk = eye.WorldToScreen(before);
    // The drag starts 80 above the foot of the tree, so a plain look at the ground below the
    // finger would find a cell that the tree doesn't occupy.
    game.DragAt(trunk + Engine::Vector2{0, 80}, {-200, 0});
    EXPECT_LT(eye.WorldToScreen(Held()->OccupiedCells().WorldCenter().value()).x, trunk.x - 50);
    // The old cell still appears at the same x, so the drag has moved the tree. A moved view would
    // also have shifted this point.
    EXPECT_NEAR(eye.WorldToScreen(before).x, trunk.x, 1) << "the ground hasn't moved";
}

TEST_F(PlacementTest, PlacesCopyAfterCopyAndTakesBackWhatIsRefused) {
    const CardPointer card = Card("tree_oak");
    const size_t before = InTheClient().size();
    const int copies = card->Count();
    // One copy is spent and a second is refused, so a third is needed for the card not to run out
    // in between.
    ASSERT_GT(copies, 2);
    Take(card);
    Hold(Free(1, 1));
    Confirm();
    // Both conditions matter: the count shows that the first copy has been answered, the button
    // that another one is in the hand.
    game.Until("the next copy", [&] { return card->Count() == copies - 1 && game.Shows("ConfirmButton"); });

    // Queued only now, after the first copy has been answered, so that it strikes the second.
    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "createDecoration"});
    Hold(Free(1, 1));
    Confirm();
    game.Until("word of the refusal", [&] { return game.ShowsText("That didn't work out"); });
    Cancel();
    // One more than before: the first copy stays, the refused one is gone again.
    EXPECT_EQ(InTheClient().size(), before + 1);
}

TEST_F(PlacementTest, TheGridGoesWithWhatEndsAtItsBeginning) {
    // Asks for the grid in Start and cancels itself as soon as it is given a start position, so
    // the end follows the beginning with no frame for the player in between.
    struct NothingToDo : InputMode {
        void Start() override { Core::Service<IMessageBus>()->Publish(ShowGridMessage(this)); }
        void SetStartPosition(Cell) override { Core::Service<InputManager>()->StopInputMode(InputModeStop::Cancel); }
    };
    const auto* overlay = Engine::Application::Current().Scene.FindComponent<PlacementOverlay>();
    const Engine::SceneObject& grid = overlay->Host().Child(0);
    // The grid is found by its index among the children. The name is checked first, so that a new
    // order of children fails here and not as a puzzling result below.
    ASSERT_EQ(grid.Name(), "overlay_grid");
    game.Service<InputManager>().StartInputMode(std::make_shared<NothingToDo>());
    // No frame is stepped after the start, so the grid has to stop together with the mode and not
    // at some later update.
    EXPECT_FALSE(grid.Get<Engine::MeshRenderer>()->Running());
}

TEST_F(PlacementTest, AnArrowOverAHomeLeadsThere) {
    Take("enclitem_savanna_lair");
    const auto* layer = Engine::Application::Current().Scene.FindComponent<PlacementLayer>();
    std::vector<EntityHighlightArrow*> arrows = layer->Host().GetAllBelow<EntityHighlightArrow>();
    // An arrow without a world position points at no home at the moment. Those are dropped, so
    // that the one clicked below really leads somewhere.
    std::erase_if(arrows, [](const auto* arrow) { return !arrow->GetWorldPosition(); });
    ASSERT_FALSE(arrows.empty());
    // The click is raised on the button itself, without a touch, so it doesn't matter whether the
    // arrow lies within the screen.
    arrows.front()->Host().Get<Engine::Button>()->Clicked();
    EXPECT_FALSE(arrows.front()->GetWorldPosition()) << "There is none over the home where it is held.";
}

// Also near the edge of the screen.
TEST_F(PlacementTest, TheNextCopyComesUpBelowTheFingerThatPlacedTheLast) {
    for (const auto& [name, row] : {std::pair("tree_oak", 4), std::pair("ground_path_sand", 8)}) {
        const CardPointer card = Card(name);
        Take(card);
        const Cell place = Free(row, 2);
        Hold(place);
        // Looks at a cell 7 to the left and 9 further in Y, so the place isn't in the middle of
        // the view when the copies follow.
        LookAt(place + Cell{-7, 9});
        game.Step(2);
        // A copy of the position, taken once. Every later copy is measured against it, so small
        // shifts can't add up unnoticed.
        const Engine::Vector3 tick = game.Find("ConfirmButton")->Position();
        const int copies = card->Count();
        // Places three copies at most and leaves at least one: with 2 copies only one is placed,
        // with 10 it is three. Without a copy left, the wait for the next button would never end
        // well.
        for (int placed = 1; placed < std::min(copies, 4); ++placed) {
            Confirm();
            game.Until("the next copy", [&] {
                // Checked each time the condition is asked, so even a short moment with empty
                // hands between two copies fails the test.
                EXPECT_TRUE(game.Service<InputManager>().HandsAreFull()) << "the signs would flicker";
                return card->Count() == copies - placed && game.Shows("ConfirmButton");
            });
            game.Step(2);
            EXPECT_LT((game.Find("ConfirmButton")->Position() - tick).Length(), 5) << name;
        }
        Cancel();
    }
}

// Whoever enlarges a home holds the animal next, and goes on tapping.
TEST_F(PlacementTest, TickAndCrossStandAsFarApartWithoutAnythingToFlip) {
    // Returns how far apart tick and cross stand for one card, and checks on the way whether the
    // flip button shows. It cancels at the end, so the two calls below can run in either order.
    const auto distance = [this](const std::string& name, bool flips) {
        Take(name);
        game.Step(2);
        EXPECT_EQ(game.Shows("FlipButton"), flips) << name;
        const float between = (game.Find("ConfirmButton")->Position() - game.Find("CancelButton")->Position()).Length();
        Cancel();
        return between;
    };
    EXPECT_NEAR(distance("ground_path_sand", false), distance("tree_oak", true), 0.01);
}

// A gift or a new season brings another catalogue while the player holds something.
TEST_F(PlacementTest, TheLastCopyIsTheLastWhateverArrivesMeanwhile) {
    // With a single copy of each, anything that comes into the hand after the tick is one too
    // many.
    Own({"tree_oak", "ground_path_sand"}, 1);
    for (const char* name : {"tree_oak", "ground_path_sand"}) {
        const CardPointer held = Card(name);
        Take(held);
        game.Service<ICardManager>().RefreshCards();
        // The refresh replaces the card objects, so the pointer taken above is out of date from
        // here on. The card is looked up by name again, and a different pointer proves that the
        // new catalogue has arrived.
        game.Until("another catalogue", [&] { return Card(name) != held && Card(name)->Count() == 1; });
        Hold(Free(2, 2));
        Confirm();
        game.Until("the answer", [&] { return Card(name)->Count() == 0 && !IsWaiting(); });
        // Gives a further copy a few frames to come up, for right after the answer its absence
        // would prove little.
        game.Step(5);
        EXPECT_FALSE(game.Shows("ConfirmButton")) << name;
    }
}

TEST_F(EmptyPark, NoCopyFollowsWhileTheLastOneIsOnItsWay) {
    Own({"tree_oak"}, 2);
    // Two delays, one for each of the two placements below, so that the second is confirmed while
    // the first is still unanswered.
    for (int answers = 0; answers < 2; ++answers) {
        game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    }
    Place("tree_oak", {70, 70});
    Place("tree_oak", {74, 74});
    // After the first answer the card still counts 1, but that copy is the one already on its way.
    // The hand therefore has to stay empty at 1 as well as at 0.
    for (const int left : {1, 0}) {
        game.Until("an answer", [&] { return Card("tree_oak")->Count() == left; });
        game.Step(3);
        EXPECT_FALSE(Held());
    }
}

// Also the second half of a double tap.
TEST_F(PlacementTest, TheTapAfterTheLastTickIsNotForThePark) {
    // Number of copies and seconds between taps: one copy with a quick second tap, and three
    // copies placed in a slow, steady rhythm.
    for (const auto& [copies, pace] : {std::pair(1, 0.1), std::pair(3, 1.3)}) {
        Own({"tree_oak"}, copies);
        auto& menu = game.Get<ContextMenuBase>("ContextMenuBase");
        const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
        const CellSet& cells = Find(GameEntityType::Enclosures)->Spatial->OccupiedCells();
        // The middle of a set of cells need not be one of its cells, so the nearest one that is
        // gets chosen.
        const Cell home = cells.Closest(cells.Barycenter()).value();
        Take("tree_oak");
        Hold(Free(2, 2));
        game.Step(2);
        // The place of the tick on the screen is kept, because the button is gone after the last
        // copy and the taps go on in the same spot.
        const Vector2 tick = PlaceOfButton("ConfirmButton");
        for (int placed = 0; placed < copies; ++placed) {
            ReadPraise();
            game.TapAt(tick);
            game.Wait(pace);
        }
        EXPECT_FALSE(Held());
        // Finds the cell that now lies below the old tick and shifts the view by the difference,
        // so that the home gets there. With (60, 60) below and the home at (66, 62), the view
        // moves by (6, 2).
        const Cell below = Cell::At(eye.ScreenRay(tick).OnGround());
        game.Service<IMessageBus>().Publish(MoveViewMessage(&menu, (home - below).ToVector3()));
        game.TapAt(tick);
        // In the second round this tap comes 1.3 seconds after the last tick and must still be
        // ignored, whereas in the first round the one that opens the menu comes after about 1.1.
        // One fixed delay after the last tick can't satisfy both rounds.
        EXPECT_FALSE(menu.IsOpen());
        game.Wait(1);
        game.TapAt(tick);
        // The same tap after a pause opens the menu. This also proves that the home really was
        // below the finger when the earlier tap did nothing.
        EXPECT_TRUE(menu.IsOpen());
    }
}

TEST_F(EmptyPark, TheLastCardOfACharacterCanBePulledOutOfTheBar) {
    Own({"npc_clown"}, 1);
    // The card isn't taken beforehand: the drag alone has to bring the clown from the bar into the
    // park.
    game.Drag("npc_clown_active/DragItem", {0, 600});
    game.Until("the clown", [&] { return !Park().EntityManager->GetEntitiesOfType(GameEntityType::Npcs).empty(); });
    EXPECT_EQ(Card("npc_clown")->Count(), 0);
}

TEST_F(EmptyPark, VisitorsWalkOnTheSquareWhereverItStands) {
    Own({"fountain_plaza"});
    const GameEntityPointer square = PlaceOne("fountain_plaza", GameEntityType::Decorations, {61, 63});
    // The plaza was asked for at (61, 63), and both odd coordinates drop to the even ones before
    // them.
    EXPECT_EQ(square->Spatial->Anchor(), Cell(60, 62)) << "in the grid of the paths";
    const PathNetwork& paths = *Park().PathNetwork;
    // Two opposite corners of the plaza, five cells apart in both directions. The inner cell
    // checked next shows that the middle isn't walkable.
    EXPECT_TRUE(paths.IsNode({60, 62}) && paths.IsNode({65, 67}));
    EXPECT_FALSE(paths.IsNode({62, 64})) << "in the fountain";
    Move(square, {70, 70});
    // The move has to be answered before the next one begins, so this waits until the plaza is
    // back in its default state.
    game.Until("the answer", [&] { return square->CurrentState() == GameEntityState::Default; });
    EXPECT_TRUE(paths.IsNode({75, 75}));
    EXPECT_FALSE(paths.IsNode({60, 62}));
    // Begins a second move, holds the plaza at its first place and gives up. The paths have to
    // return to (75, 75) with it.
    Begin(std::make_shared<MoveEntityInputMode>(square));
    Hold({60, 62});
    Cancel();
    EXPECT_TRUE(paths.IsNode({75, 75})) << "it is back";
}

TEST_F(EmptyPark, PeopleAreNotInTheWay) {
    // The visitor is made and added without a card or input mode, so it can be set on exactly the
    // cell where the bench will be held.
    const GameEntityPointer visitor = game.Service<IFactoryManager>().CreateCharacter("visitor.boy");
    Park().EntityManager->AddEntity(visitor);
    visitor->Spatial->MoveTo(Cell{60, 60});
    const auto bench = Take("bench");
    Hold({60, 60});
    EXPECT_TRUE(bench->CanConfirm());
}

TEST_F(EmptyPark, HiddenSignsAreNotInTheWay) {
    const GameEntityPointer stall = PlaceOne("food_stall", GameEntityType::Buildings, {60, 60});
    LookAt({62, 64});
    const auto& signs = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
    game.Until("the sign", [&] { return signs.MiddleOf(*stall).has_value(); });
    // Read while the sign still shows, before the tree is taken; the tap below needs the place
    // where it was.
    const Vector3 sign = *signs.MiddleOf(*stall);
    const auto tree = Take("tree_oak");
    Hold({68, 64});
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(sign));
    // The tree has left its cell, so the tap went through to the ground instead of ending at the
    // sign.
    EXPECT_NE(*tree->OccupiedCells().begin(), Cell(68, 64));
}

TEST_F(EmptyPark, APlaceCanBeTakenOnceItIsFree) {
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {60, 60});
    const auto bench = Take("bench");
    Hold({60, 60});
    EXPECT_FALSE(bench->CanConfirm());
    RemoveFromPark(tree);
    // The bench isn't held anew after the tree is gone. It has to notice by itself that its cell
    // has become free.
    game.Until("the place to be free", [&] { return bench->CanConfirm(); });
}

TEST_F(EmptyPark, WhatIsPlacedAtTheEdgeComesUpBesideWhatStandsThere) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    // Four cells inside the far side of the area, which leaves the small enclosure room to stand
    // at the edge.
    const Cell edge{area.X2() - 4, 70};
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, edge);
    LookAt(edge);
    game.Wait(2);
    const auto other = Take("enc_savanna_small");
    // Nothing calls Hold here: the second enclosure has to find free ground itself, with the
    // nearest place at the edge already taken.
    game.Until("free ground", [&] { return other->CanConfirm(); });
}

TEST_F(EmptyPark, TheViewCanAlsoBeDraggedByAnArrowOverAHome) {
    Own({"enc_savanna_small", "lion"});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {66, 66});
    Take("lion");
    // Held beside the home and not over it, because the arrow disappears over the home where the
    // animal is held.
    Hold({76, 66});
    const auto& view = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    const Vector3 before = view.GetCurrentWorldViewPosition();
    game.Step(2);
    // The arrow is a widget, so its place on the screen comes from the camera of the interface and
    // not from the one that watches the park.
    const Vector2 finger = Application::Current().GetInterface().GetCamera().WorldToScreen(
        game.Find("Arrows/Button")->Get<Engine::Widget>()->WorldBounds().center);
    auto& input = Application::Current().GetInput();
    // Press, move and release are sent one by one, so that the gesture starts right on the button.
    // It has to become a drag of the view and not a click on the arrow.
    input.Press(finger);
    input.Move(finger + Vector2{200, 0});
    game.Step();
    input.Release(finger + Vector2{200, 0});
    game.Step();
    EXPECT_GT((view.GetCurrentWorldViewPosition() - before).Length(), 1);
}

TEST_F(EmptyPark, TheCameraFollowsWhatComesUpFarAway) {
    Own({"enc_savanna_small"});
    const Rectangle2D area = Park().Park->ParkData().Area();
    const Cell corner{area.X, area.Y};
    // Fills a block of three by three in steps of four cells. Place 5, for instance, goes to the
    // corner plus (8, 4), from 5 % 3 * 4 and 5 / 3 * 4.
    for (int place = 0; place < 9; ++place) {
        while (game.ClosePopup()) game.Wait(1);  // A task is solved, a level reached.
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, corner + Cell{place % 3 * 4, place / 3 * 4});
    }
    while (game.ClosePopup()) game.Wait(1);
    LookAt(corner);
    game.Wait(2);
    const auto other = Take("enc_savanna_small");
    game.Until("free ground", [&] { return other->CanConfirm(); });
    const Cell found = *other->OccupiedCells().begin();
    // The block starts at offsets 0, 4 and 8, so whatever is free lies beyond it and the camera
    // has a real distance to go.
    EXPECT_GT(found.Distance(corner), 11);
    game.Wait(2);
    const auto seen =
        Engine::Application::Current().Scene.FindComponent<ParkInputComponent>()->GetCurrentWorldViewPosition();
    // Cells count Y against the z axis of the world, hence the minus: a view at z = -70 looks at
    // row 70.
    EXPECT_LT(found.Distance(seen.x, -seen.z), 6) << found.ToString() << " " << seen.x << " " << -seen.z;
}

// One enclosure fills it, but for the rows before and behind it.
class FullPark : public EmptyPark {
protected:
    // Places a small enclosure and then stretches it in the server's data over the whole width of
    // the area. It leaves rowsBehind rows on one side and 3 on the other: in an area 40 high, 8
    // rows behind leave 29 for the home. The enclosure has to be placed first, because the data of
    // the first one is edited.
    void Fill(int rowsBehind) {
        const Rectangle2D area = Park().Park->ParkData().Area();
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X, area.Y});
        Prepare([&](DevServer::JsonObject& player, DevServer::World&) {
            Give(player, {"enc_savanna_small"});
            // Enough to pay for the land that is offered for 2,000 further down.
            DevServer::Object(player, "balance")["balance"] = 100000;
            DevServer::Object(player, "level")["xp"] = 50000;
            auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
            home["game_object_data"] =
                DevServer::ShapeText(DevServer::Rectangle(0, rowsBehind, area.Width, area.Height - rowsBehind - 3));
        });
    }
    std::vector<ExpansionButton*> SignsAtLand() { return game.Find("ParkExpansions")->GetAllBelow<ExpansionButton>(); }
    // Takes an enclosure that finds no place, waits for the given words, buys land at a sign and
    // expects the held piece to find a place there by itself. It stays in the hand throughout.
    void ExpectThatLandHelps(int rowsBehind, const std::string& words) {
        Fill(rowsBehind);
        const auto other = Take("enc_savanna_small");
        game.Until("word of it", [&] { return game.ShowsTextWith(words); });
        game.Wait(2);
        const auto signs = SignsAtLand();
        // The view should have moved to the land, so at least one sign has to lie less than 540
        // above or below the middle. That sign is clicked, not simply the first in the list.
        const auto seen = std::ranges::find_if(
            signs, [](const auto* sign) { return std::abs(sign->Host().LocalPosition().y) < 540; });
        ASSERT_NE(seen, signs.end());
        (*seen)->Host().Get<Engine::Button>()->Clicked();
        game.TapText("2,000");
        game.Until("a place there", [&] { return other->CanConfirm(); });
    }
};

// Without rows behind the home only the 3 on the other side are left, too few for the small
// enclosure.
TEST_F(FullPark, WhatHasNoRoomLeftWaitsForNewLand) { ExpectThatLandHelps(0, "No room left!"); }

// Eight rows would be room enough, but the home spans the whole width and cuts them off from the
// visitors.
TEST_F(FullPark, WhatNoPathCouldReachWaitsForNewLand) { ExpectThatLandHelps(8, "No visitor could get here!"); }

TEST_F(FullPark, WhoeverOwnsAllLandHasToPutSomethingAway) {
    Fill(0);
    // Removing the signs stands for owning all land: there is no place left to which the player
    // could be led.
    for (ExpansionButton* sign : SignsAtLand()) sign->Host().Destroy();
    Take("enc_savanna_small");
    game.Until("word of it", [&] { return game.ShowsTextWith("Put something away first"); });
}

TEST_F(EmptyPark, TheButtonsKeepClearOfTheMenus) {
    Take("tree_oak");
    Hold({75, 75});
    LookAt({68, 82});
    game.Wait(2);
    // The delay keeps the answer away, so that IsWaiting can still tell afterwards that the
    // confirmation was sent.
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch"});
    Confirm();
    EXPECT_TRUE(IsWaiting());
}

TEST_F(EmptyPark, NewsWaitUntilThePlayerHasPlacedWhatTheyHold) {
    Take("tree_oak");
    Hold(Free(1, 1));
    InputManager& input = game.Service<InputManager>();
    // Three messages of different kind and priority are published while the tree is held: plain
    // news, an invitation for which somebody waits, and a notification with data of its own.
    const Core::PopupData news{.Title = "News", .Closes = true, .Priority = Core::PopupPriority::PriorityExternal};
    game.Service<IMessageBus>().Publish(Core::Popup(&input, news));
    const Core::PopupData invitation{
        .Title = "Lena waits", .Closes = true, .Priority = Core::PopupPriority::PriorityGuild, .SomebodyWaits = true};
    game.Service<IMessageBus>().Publish(Core::Popup(&input, invitation));
    const auto grownUp = std::make_shared<Core::BackendNotificationData>();
    grownUp->Title = "All grown up";
    grownUp->Priority = Core::PopupPriority::PriorityBreeding;
    game.Service<IMessageBus>().Publish(
        Core::Popup<Core::StandardBackendNotification>(&input, grownUp, {{Core::TextButton("alert_button_ok")}}));
    // Long enough for a popup that is merely slow to appear. None may open while the tree is in
    // the hand.
    game.Wait(15);
    EXPECT_FALSE(Core::PopupManager::Instance()->HasOpenPopup());
    Cancel();
    // The invitation comes first although it was published second, then the others in the order in
    // which they came. Each is closed before the next is awaited.
    game.Until("the invitation", [&] { return game.ShowsText("Lena waits"); });
    game.ClosePopup();
    game.Until("the news", [&] { return game.ShowsText("News"); });
    game.ClosePopup();
    game.Until("the other news", [&] { return game.ShowsText("All grown up"); });
}

TEST_F(EmptyPark, NobodyReadsWhatWasInTheWayBesideAGreenTick) {
    Place("ground_path_sand", {60, 60});
    // Waits for the path in the network as well as for the answer. After that the next piece of
    // path is in the hand and has to be cancelled before the tree is taken.
    game.Until("the path", [&] { return Park().PathNetwork->IsNode({60, 60}) && !IsWaiting(); });
    Cancel();
    const auto tree = Take("tree_oak");
    Hold({61, 61});
    game.Wait(1);
    game.Tap("ConfirmButton");
    game.Until("the reason", [this] { return game.ShowsText("Not on a path"); });
    // ToVector3 gives a corner of the cell; half a cell in x and minus half in z lead to its
    // middle. Cell (63, 61) becomes (63.5, 0, -61.5).
    const Engine::Vector3 lawn = Cell{63, 61}.ToVector3() + Engine::Vector3{0.5F, 0, -0.5F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(lawn));
    EXPECT_TRUE(tree->CanConfirm());
    // The first look comes before a frame is stepped, so words that are already rising have to
    // vanish with the tap and not merely fade out.
    for (int frame = 0; frame < 60; ++frame, game.Step()) ASSERT_FALSE(game.ShowsText("Not on a path"));
}

TEST_F(EmptyPark, WhatIsInTheWayComesToTheFront) {
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {62, 62});
    const auto* view = Application::Current().Scene.FindComponent<EntityRenderComponent>();
    // Compares the drawing order with that of the red cells, which would otherwise cover what
    // stands in the way.
    const auto isInFront = [&] {
        return view->GetGameObjectByEntity(*tree)->GetBelow<VisualElementComponent>()->SortingOrder() > RedCells;
    };
    Take("enc_savanna_small");
    Hold({60, 60});
    EXPECT_TRUE(isInFront());
    // Six cells further the enclosure no longer covers the tree, which has to fall back to its
    // usual order.
    Hold({66, 60});
    EXPECT_FALSE(isInFront());
}

TEST_F(EmptyPark, WhatWillHideAThingIsSeenBeforeItInThePlayersHand) {
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {62, 62});
    const auto* view = Application::Current().Scene.FindComponent<EntityRenderComponent>();
    const auto orderOf = [view](const GameEntity& entity) {
        return view->GetGameObjectByEntity(entity)->GetBelow<VisualElementComponent>()->SortingOrder();
    };
    Take("bench");
    // The held bench is among the park's entities already, and as the latest decoration it is the
    // last in the list.
    const GameEntityPointer bench = Park().EntityManager->GetEntitiesOfType(GameEntityType::Decorations).back();
    Hold({60, 60});
    // What has the higher coordinates is drawn later: the tree at (62, 62) covers a bench at (60,
    // 60), while a bench at (64, 64) covers the tree.
    EXPECT_GT(orderOf(*tree), orderOf(*bench));
    Hold({64, 64});
    EXPECT_LT(orderOf(*tree), orderOf(*bench));
}

// Not along the path, as flowers would.
TEST_F(EmptyPark, WhatIsHeldGoesWhereThePlayerTapsAlsoRightBesideIt) {
    const Cell place{70, 70};
    Take("tree_oak");
    Hold(place);
    game.Wait(1);
    // Taps the middle of a cell, if wanted at some height above the ground, and returns the first
    // cell that the held piece occupies afterwards.
    const auto tapped = [&](Cell cell, float above = 0) {
        const Engine::Vector3 middle = cell.ToVector3() + Engine::Vector3{0.5F, above, -0.5F};
        game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(middle));
        const auto mode = Held();
        return *mode->OccupiedCells().begin();
    };
    EXPECT_EQ(tapped(place + Cell{2, -2}), place + Cell(2, -2));
    // Two units above its foot the finger meets the tree itself, although the ground seen there
    // belongs to a cell behind. The tree must stay where it is.
    EXPECT_EQ(tapped(place + Cell{2, -2}, 2), place + Cell(2, -2)) << "its own crown";
    EXPECT_EQ(tapped(place + Cell{-5, 3}), place + Cell(-5, 3));
}

TEST_F(EmptyPark, AFenceGoesOnInTheLineInWhichItIsDrawn) {
    Own({"ground_path_sand", "picket_fence"});
    for (const auto& [path, isTurned] : {std::pair(Cell{66, 66}, false), std::pair(Cell{76, 66}, true)}) {
        Place("ground_path_sand", path);
        game.Until("the path", [&, path = path] { return Park().Paths->IsBlocked(path) && !IsWaiting(); });
        Cancel();
        // The direction in which the fence should go on. The first piece stands two cells from the
        // corner of the path: (68, 66) for the straight one, (76, 68) for the turned one.
        const Cell along = isTurned ? Cell{0, 1} : Cell{1, 0};
        const Cell first = path + along * 2;
        Take("picket_fence");
        Hold(first);
        if (isTurned) game.Tap("FlipButton");
        for (int placed = 1; placed < 4; ++placed) {
            Confirm();
            game.Until("the next piece", [&] { return !IsWaiting() && IsHeld("picket_fence"); });
            const auto next = Held();
            // From (68, 66) the next pieces have to come at (69, 66), (70, 66) and (71, 66), each
            // on a single cell. The turned fence does the same in Y.
            EXPECT_THAT(next->OccupiedCells().Cells(), testing::ElementsAre(first + along * placed));
        }
        Cancel();
    }
}

TEST_F(EmptyPark, ARowGoesOnInItsDirection) {
    Own({"flowers_red", "tree_oak"});
    // Places the held copy and returns the cell at which the next one comes up. It waits for the
    // answer first, since until then the hand may be empty or hold the old copy.
    const auto placeAndSeeNext = [this](Cell place, const char* card = "flowers_red") {
        Hold(place);
        Confirm();
        game.Until("the next one", [&] { return !IsWaiting() && IsHeld(card); });
        const auto next = Held();
        return *next->OccupiedCells().begin();
    };
    // Two places set by the player and the third that should follow. In the second row the player
    // leaves a gap from 70 to 67, yet the next comes right beside the last, at 66: the direction
    // counts, not the distance.
    for (const auto& [first, second, third] :
         {std::array{Cell{60, 60}, Cell{60, 59}, Cell{60, 58}}, std::array{Cell{70, 70}, Cell{67, 70}, Cell{66, 70}}}) {
        Take("flowers_red");
        placeAndSeeNext(first);
        EXPECT_EQ(placeAndSeeNext(second), third);
        Cancel();
    }
    // A fresh card has no last copy to go by. The direction has to come from the flowers that
    // already stand at (60, 60) and (60, 59).
    Take("flowers_red");
    EXPECT_EQ(placeAndSeeNext({60, 58}), Cell(60, 57)) << "It has joined a row.";
    Cancel();
    Take("tree_oak");
    placeAndSeeNext({60, WallRow - 5}, "tree_oak");
    // The two trees stand three rows apart, and another step of three would end at WallRow + 1.
    // The row must not go on past the wall.
    EXPECT_LT(placeAndSeeNext({60, WallRow - 2}, "tree_oak").Y, WallRow);
}

TEST_F(EmptyPark, ARefusedCopyLeavesNoGapInItsRow) {
    Own({"flowers_red"});
    Take("flowers_red");
    // The player chooses the first two cells, the rest has to follow by itself. 62 appears twice
    // because its first copy is refused and the same cell has to be offered again before 63.
    for (const int x : {60, 61, 62, 62, 63}) {
        if (x < 62) Hold({x, 60});
        EXPECT_EQ(*Held()->OccupiedCells().begin(), Cell(x, 60));
        Confirm();
        game.Until("the next one", [this] { return !IsWaiting() && IsHeld("flowers_red"); });
        // Queued once the copy at 61 has been answered, so that it strikes the first one at 62.
        if (x == 61) {
            game.Server.AddFault(
                {.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "createDecoration"});
        }
    }
    Cancel();
    ExpectAgreement();
}

TEST_F(EmptyPark, ABedGoesStraightOnPastATreeAndTheEndOfAPath) {
    Own({"flowers_red", "tree_oak", "ground_path_sand"});
    PlaceOne("tree_oak", GameEntityType::Decorations, {69, 62});
    Place("ground_path_sand", {80, 70});
    UntilAnswered();
    Cancel();
    // The first bed runs from 64 to 68 in row 60, with the tree close by at (69, 62). The second
    // starts beside the path at (80, 70) and runs on to 84, well past its end.
    for (const Cell first : {Cell{64, 60}, Cell{80, 72}}) {
        Take("flowers_red");
        for (int placed = 0; placed < 5; ++placed) {
            const Cell place = first + Cell{placed, 0};
            // Two places are enough to set the direction; the last three have to come up in line
            // without help.
            if (placed < 2) Hold(place);
            EXPECT_EQ(*Held()->OccupiedCells().begin(), place);
            Confirm();
            game.Until("the next one", [this] { return !IsWaiting() && IsHeld("flowers_red"); });
        }
        Cancel();
    }
}

TEST_F(EmptyPark, WhoPutsOneHutOnTheLawnGetsTheNextBesideIt) {
    Own({"cocoa_hut"});
    Take("cocoa_hut");
    const Cell place{60, 60};
    Hold(place);
    Confirm();
    game.Until("the next one", [&] { return !IsWaiting() && IsHeld("cocoa_hut"); });
    // A single hut makes no row and gives no direction, so this asks for nearness and not for a
    // certain cell.
    EXPECT_LT(Held()->OccupiedCells().begin()->Distance(place), 6);
}

// As at the edge of the park, where the view can't follow.
TEST_F(EmptyPark, WhoGoesOnTappingTheTickDoesNotHitTheCrossThatComesThere) {
    const auto groundAt = [](Vector2 screen) {
        return Engine::Camera::Watching(Engine::Layer::Park)->ScreenRay(screen).OnGround();
    };
    Take("tree_oak");
    Hold({70, 70});
    game.Step(2);
    const Vector2 tick = PlaceOfButton("ConfirmButton");
    game.TapAt(tick);
    game.Until("the next copy", [this] { return IsHeld("tree_oak"); });
    game.Step();
    const Vector2 middle{640, 360};
    // The way the picture has to slide for the cross to reach the old place of the tick. With the
    // tick at x = 600 and the cross at 700 that is -100, so the ground now seen at 740 is brought
    // to the middle at 640.
    const Vector2 slides = tick - PlaceOfButton("CancelButton");
    game.Service<IMessageBus>().Publish(
        FocusTransformMessage(&game.Service<InputManager>(), groundAt(middle - slides)));
    game.Step(2);
    // Makes sure that the cross really lies below the finger, as otherwise the taps that follow
    // would prove nothing.
    ASSERT_LT((PlaceOfButton("CancelButton") - tick).Length(), 20);
    // Four taps, 0.3 seconds apart. The last comes 0.9 seconds after the first and is still
    // ignored, but a pause of 0.8 is enough for the cross to work: what counts is the time since
    // the last tap.
    for (int taps = 0; taps < 4; ++taps) {
        game.TapAt(tick);
        game.Wait(0.3);
        EXPECT_TRUE(IsHeld("tree_oak"));
    }
    game.Wait(0.5);
    game.TapAt(tick);
    EXPECT_FALSE(IsHeld("tree_oak"));
}

TEST_F(EmptyPark, ADoubleTapOnTheTickPlantsOneTree) {
    const CardPointer card = Card("tree_oak");
    const int copies = card->Count();
    Take(card);
    Hold({70, 70});
    game.Step(2);
    const Vector2 tick = PlaceOfButton("ConfirmButton");
    // Two double taps with a second between them. Four taps plant two trees, since the second tap
    // of each pair must not count.
    for (const double pause : {0.1, 1.0, 0.1, 1.0}) {
        game.TapAt(tick);
        game.Wait(pause);
    }
    EXPECT_EQ(copies - card->Count(), 2);
}

TEST_F(EmptyPark, WhoPutsDownWhatTheyHoldIsPraisedAtOnce) {
    Take("tree_oak");
    const ShowPopupMessage praise = Popup(&game.Service<InputManager>(), {.Title = "Well done"});
    // The message is constant, but its data is reached through a pointer and can still be marked
    // as praise before it is published.
    praise.Config.Data->IsPraise = true;
    game.Service<IMessageBus>().Publish(praise);
    game.Wait(15);
    EXPECT_FALSE(game.ShowsText("Well done"));
    game.Tap("CancelButton");
    // Half a second is little on purpose: praise may have waited for the hand to be empty, but
    // then has to come without further delay.
    game.Wait(0.5);
    EXPECT_TRUE(game.ShowsText("Well done"));
}

TEST_F(EmptyPark, WordsDontRiseAcrossTheTick) {
    // A tree on the same cell, so that the tick is refused and the words with the reason start to
    // rise.
    PlaceOne("tree_oak", GameEntityType::Decorations, {70, 70});
    Take("tree_oak");
    Hold({70, 70});
    game.Service<IMessageBus>().Publish(
        FocusMessage(&game.Service<InputManager>(), {66, 66}));  // The tick is above it.
    game.Tap("ConfirmButton");
    game.Until("the reason", [&] { return game.ShowsText("Something is in the way"); });
    const Engine::Bounds tick = game.Find("ConfirmButton")->Get<Engine::Widget>()->WorldBounds();
    const auto& text = game.Find("ScrollingTextManager")->GetBelow<ScrollingTextBehavior>()->Host();
    // Follows the words frame by frame until their object is gone, at which point the reference
    // becomes false and the loop ends.
    for (const Ref<const SceneObject> words = &text; words; game.Step()) {
        const Engine::Bounds place = words->Get<Engine::Widget>()->WorldBounds();
        // The words must lie wholly below or wholly above the tick, even if they pass beside it.
        // The small margin allows for rounding.
        ASSERT_TRUE(place.High().y < tick.Low().y + 0.001F || place.Low().y > tick.High().y - 0.001F);
    }
}

TEST_F(EmptyPark, WordsRiseBelowABanner) {
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {70, 70}));
    // Three lines make the banner tall, so that it reaches down to where the words would rise.
    game.Service<IMessageBus>().Publish(
        PraiseBanner(&game.Service<InputManager>(), {.Title = "Well done", .Content = "Three\nlong\nlines"}));
    game.Until("praise", [&] { return game.ShowsText("Well done"); });
    game.Service<IMessageBus>().Publish(
        ShowScrollingMessageMessage(&game.Service<InputManager>(), "Too close", {1, 1, 1, 1}, {54, 64}));
    game.Until("words", [&] { return game.ShowsText("Too close"); });
    const auto& text = game.Find("ScrollingTextManager")->GetBelow<ScrollingTextBehavior>()->Host();
    for (const Ref<const SceneObject> words = &text; words; game.Step()) {
        const Engine::Widget* banner = PopupManager::Instance()->ShownBanner();
        // The banner has to outlast the words, or the comparison of their edges would lose its
        // meaning halfway.
        ASSERT_TRUE(banner);
        ASSERT_LE(words->Get<Engine::Widget>()->WorldBounds().High().y, banner->WorldBounds().Low().y + 0.001F);
    }
}

TEST_F(EmptyPark, PraiseDoesntCoverTheTick) {
    game.Service<IMessageBus>().Publish(PraiseBanner(&game.Service<InputManager>(), {.Title = "Well done"}));
    game.Until("praise", [&] { return game.ShowsText("Well done"); });
    Take("tree_oak");
    const SceneObject& banner = Engine::Need(game.Find("BannerNotification"));
    // The banner's own widget is the one to be kept clear, so the two overlap for certain,
    // wherever the banner stands.
    PopupManager::Instance()->KeepClear(Engine::Need(banner.Get<Engine::Widget>()));
    EXPECT_FALSE(game.ShowsText("Well done"));
    game.Wait(3);
    EXPECT_FALSE(game.ShowsText("Well done"));
    Cancel();
    // The praise was only put off: it comes back once the hand is empty.
    game.Until("it again", [&] { return game.ShowsText("Well done"); });
}

// The same player, in the park that is called "small".
struct SmallPark : PlacingPlayer {
    SmallPark() : PlacingPlayer("small") {}
};

TEST_F(SmallPark, AShopComesUpWhereVisitorsGetFromTheGate) {
    Own({"ground_path_sand", "souvenir_shop"});
    constexpr Cell Meadow{62, 66};
    Place("ground_path_sand", Meadow);
    game.Until("the path", [&] { return Park().Paths->IsBlocked(Meadow) && !IsWaiting(); });
    Cancel();
    LookAt(Meadow);
    game.Wait(1);
    const auto shop = Take("souvenir_shop");
    PathNetwork& paths = *Park().PathNetwork;
    const Cell gate = *paths.GetNearestCell(PathNetwork::Gate);
    // One bordering cell that can be reached from the gate is enough. The place is the one the
    // game has chosen, as nothing is held anywhere by hand.
    EXPECT_TRUE(std::ranges::any_of(shop->OccupiedCells().BorderingCells(),
                                    [&](Cell cell) { return paths.Leads(gate, cell); }));
}

TEST_F(SmallPark, LampsAndBenchesStayAtThePathsAndHomesNearThem) {
    Own({"lamp", "bench", "enc_savanna_small"});
    // Card, number of copies, and how many pieces of path may at most be missing to the place.
    // Lamps and benches have to stand right at a path, homes may be up to 3 pieces away.
    for (const auto& [card, copies, farthest] :
         {std::tuple("lamp", 8, 0), {"bench", 7, 0}, {"enc_savanna_small", 4, 3}}) {
        Take(card);
        CellSet around;
        for (int copy = 0; copy < copies; ++copy) {
            const auto held = Held();
            ASSERT_TRUE(held);
            // A copy, because the place is still needed for the checks and the surroundings while
            // the mode moves on to the next piece.
            const CellSet place = held->OccupiedCells();
            EXPECT_TRUE(farthest > 0 || !place.Intersects(around))
                << card << " beside another at " << place.begin()->ToString();
            // Remembers the place with a border of one cell. After a lamp on (60, 60), the cells
            // from 59 to 61 in both directions are closed to the next one. Homes are exempt from
            // this check.
            for (const Cell cell : CellSet(place.Bounds().WidenedBy(1))) around.Add(cell);
            // A place to which no path can lead has no number of pieces and counts as 100, which
            // is beyond every limit here.
            EXPECT_LE(PathPlan(Park()).PiecesTo(place).value_or(100), farthest)
                << card << " at " << place.begin()->ToString();
            Confirm();
            game.Until("the next one", [this] { return !IsWaiting() && game.Shows("ConfirmButton"); });
        }
        Cancel();
    }
}

TEST_F(SmallPark, FlowersComeUpWhereThePlayerLooks) {
    for (const Cell view : {Cell{74, 74}, Cell{74, 62}}) {  // At the square, and at the meadow behind it.
        LookAt(view);
        game.Wait(1);
        const auto flowers = Take("flowers_red");
        EXPECT_LT(flowers->OccupiedCells().begin()->Distance(view), 6);
        Cancel();
    }
}

TEST_F(SmallPark, WhoMirrorsAHouseFindsTheNextOneMirroredToo) {
    Own({"toilet"});
    // Looks for the entity that is being placed. With nothing in the hand it answers false, so it
    // should be asked only while something is held.
    const auto isMirrored = [this] {
        const auto all = Park().EntityManager->GetEntities();
        const auto held = std::ranges::find(all, GameEntityState::Placing, &GameEntity::CurrentState);
        return held != all.end() && (*held)->Spatial->Flipped();
    };
    Take("toilet");
    const bool before = isMirrored();
    game.Tap("FlipButton");
    Confirm();
    game.Until("the next one", [this] { return !IsWaiting() && game.Shows("ConfirmButton"); });
    // Compared with the state before the flip and not with a fixed value, so it doesn't matter
    // which way the first house faced.
    EXPECT_NE(isMirrored(), before);
}

TEST_F(EmptyPark, ATapMeansItsPlaceAlsoAfterAFingerHasLeftThePark) {
    auto& input = game.Service<InputManager>();
    const auto tree = Take("tree_oak");
    Hold({60, 60});
    input.InjectDown({60, 60});
    input.InjectCurrentCell({-60, 60});  // The tree stays at the edge.
    input.InjectDown({70, 70});          // Nobody has heard that the finger was lifted.
    input.InjectCurrentCell({70, 70});
    // The second press has to start afresh from its own cell. Carried on from the unfinished
    // gesture, the tree would keep the distance that it had from the finger outside.
    EXPECT_TRUE(tree->OccupiedCells().Contains({70, 70}));
    Cancel();
}

TEST_F(EmptyPark, ArrowsAndTheirKeysMoveByOneCellAndWhatLiesBesideThemIsGround) {
    const auto tree = Take("tree_oak");
    Hold({60, 60});
    game.Step();
    const auto place = [&] { return *tree->OccupiedCells().begin(); };
    // Right of the tree, whose middle is at (60.5, -60.5).
    const Vector3 arrow{61.9F, 0, -60.5F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(arrow));
    EXPECT_EQ(place(), Cell(61, 60));
    game.Press(Engine::Key::Left);
    EXPECT_EQ(place(), Cell(60, 60));
    // Less than a cell away from where the arrow was tapped. It has to count as a tap on the
    // ground, which sends the tree to the cell below the finger.
    const Vector3 besideArrow{62.3F, 0, -61.2F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(besideArrow));
    EXPECT_EQ(place(), Cell(62, 61));
    // More steps than there are rows: from 61 the tree can go up to 50, and the remaining presses
    // must leave it there.
    for (int step = 0; step < 25; ++step) game.Press(Engine::Key::Up);
    EXPECT_EQ(place(), Cell(62, 50)) << "The edge of the park.";
    game.Wait(1);
    EXPECT_TRUE(game.Shows("ConfirmButton"));
}

TEST_F(EmptyPark, WhatCanNotStandThereSaysWhy) {
    using Reason = NotPlacableReason;
    using Reasons = std::vector<const Reason*>;
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    // Stretches the home to 6 by 12 cells, so that it covers (60, 60) to (65, 71). This comes
    // before the zebra and the feeding place, which need the room.
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "elephant", "penguin", "enclitem_savanna_feeding",
                      "enclitem_ice_toy", "tree_acacia_inside", "tree_palm_inside", "tree_oak"});
        auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
        home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, 6, 12));
    });
    PlaceOne("zebra", GameEntityType::Animals, {62, 62});
    PlaceOne("enclitem_savanna_feeding", GameEntityType::EnclosureObjects, {62, 66});
    // The reasons are compared as pointers and in their order, so a row has to name them in the
    // sequence in which the check reports them. An empty list means that the piece may stand
    // there.
    const struct {
        const char* Card;
        Cell Place;
        Reasons Expected;
    } cases[]{
        {"zebra", {62, 69}, {}},
        {"zebra", {90, 60}, {&Reason::NoEnclosure}},
        {"zebra", {60, 69}, {&Reason::PlacedOnFence}},
        {"zebra", {62, 62}, {&Reason::PlaceOccupied}},
        {"elephant", {62, 69}, {&Reason::NoMatchingEnclosure, &Reason::WrongSpecies}},
        {"penguin", {62, 69}, {&Reason::NoMatchingEnclosure, &Reason::WrongSpecies, &Reason::WrongEnclosureType}},
        {"enclitem_savanna_feeding", {62, 69}, {&Reason::AlreadyPlaced}},
        {"enclitem_ice_toy", {62, 69}, {&Reason::WrongEnclosureType}},
        {"tree_acacia_inside", {62, 69}, {}},
        {"tree_palm_inside", {62, 69}, {&Reason::NoMatchingEnclosure, &Reason::WrongEnclosureType}},
        {"tree_oak", {62, 69}, {&Reason::PlaceOccupied}},
        {"tree_oak", {90, 60}, {}},
    };
    const auto reasonsOf = [](const GameEntityPointer& held) {
        return Engine::Need(held->GetModule<IPlacableModule>()).GetInvalidCells().Reasons;
    };
    const auto& home = Engine::Need(Find(GameEntityType::Enclosures)->GetModule<EnclosureContainerModule>());
    for (const auto& each : cases) {
        const CardPointer card = Card(each.Card);
        // The piece is made directly and set on its cell without an input mode, so nothing
        // corrects the place before the reasons are read.
        const GameEntityPointer held = game.Service<IFactoryManager>().CreateNewEntityFromCard(card->Id, card->Type);
        held->Spatial->MoveTo(each.Place);
        EXPECT_EQ(reasonsOf(held), each.Expected) << each.Card << each.Place.ToString();
        // The home has a check of its own for decorations, which must come to the same result as
        // the list of reasons.
        if (card->Type == CardType::EnclosureDecoration) {
            EXPECT_EQ(home.ValidEnclosureDecorationCheck(*held), each.Expected.empty()) << each.Card;
        }
        // Removed again, so that the next row meets the same park and not the piece of the row
        // before.
        held->EntityManager().RemoveEntity(held);
    }

    // Nobody comes from another home for the decoration alone: first the old one has to look after them.
    PlaceOne("tree_acacia_inside", GameEntityType::EnclosureDecorations, {62, 69});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {80, 60});
    Place("zebra", {82, 62});
    UntilAnswered();
    // The first animal is the zebra placed at (62, 62); index 1 is the one that has just moved
    // into the second home.
    const GameEntityPointer hungry = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals).at(1);
    hungry->Spatial->MoveTo(Cell{62, 64});
    EXPECT_EQ(reasonsOf(hungry), Reasons{&Reason::EnclosureDecorationWithNeeds});
    auto& needs = Engine::Need(hungry->GetModule<AnimalDataProvider>()).Data();
    needs.CurrentFood = needs.CurrentCare = needs.CurrentFun = 70;
    EXPECT_EQ(reasonsOf(hungry), Reasons()) << "Nobody can look after it before it needs something.";
}

TEST_F(EmptyPark, TheKeyboardPlacesWhatThePlayerHoldsAndPutsItBack) {
    const CardPointer tree = Card("tree_oak");
    const int copies = tree->Count();
    Take(tree);
    // No cell was chosen beforehand, so the key has to place the tree where the game itself had
    // put it.
    game.Press(Engine::Key::Return);
    game.Until("the next copy", [&] { return tree->Count() == copies - 1 && !IsWaiting() && IsHeld("tree_oak"); });
    // Done before Escape, so that the key meets the tree in the hand and not a popup in front of
    // it.
    ReadPraise();
    game.Press(Engine::Key::Escape);
    game.Wait(1);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    EXPECT_FALSE(Core::PopupManager::Instance()->HasOpenPopup());
}

TEST_F(EmptyPark, TheTickStaysBelowTheFingerWhileFrogsMoveIntoTheirHouse) {
    Own({"terrarium_house", "frog"});
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {60, 60});
    const CardPointer frog = Card("frog");
    const int copies = frog->Count();
    ASSERT_GT(copies, 2);
    Take(frog);
    // Time for the view to come to rest, as the place of the tick is taken once and then used for
    // both frogs.
    game.Wait(3);
    const Engine::Vector3 tick = game.Find("ConfirmButton")->Position();
    for (int placed = 1; placed < 3; ++placed) {
        Confirm();
        game.Until("the next frog", [&] { return frog->Count() == copies - placed && game.Shows("ConfirmButton"); });
        game.Step(2);
        EXPECT_LT((game.Find("ConfirmButton")->Position() - tick).Length(), 5);
    }
}

TEST_F(PlacementTest, NoCopyFollowsWhenThePlayerHasLeft) {
    // Confirms a tree whose answer takes 3 seconds, leaves in the given way while it is on its
    // way, and expects the hand to be empty after the answer. Coming back with a new copy then
    // would disturb whatever the player is doing.
    const auto placeAnd = [&](const std::function<void()>& leave) {
        game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 3});
        Place("tree_oak", Free(1, 1));
        leave();
        UntilAnswered();
        game.Step();
        EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    };
    placeAnd([&] {
        game.TapText("Shop");
        game.UntilShown("ShopWindow");
    });
    game.Tap("ShopWindow/CloseButton");
    game.UntilGone("ShopWindow");
    // Last, because it takes the player out of their own park, where the other case has to begin.
    placeAnd([&] { game.Service<IMessageBus>().Publish(SwitchToFriendParkMessage(&game.Service<InputManager>(), 1)); });
}

TEST_F(PlacementTest, ARefusalIsToldAlsoOverAWindow) {
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.executeBatch"});
    const CardPointer oak = Card("tree_oak");
    Take(oak);
    Hold(Free(1, 1));
    // Confirmed without the button and followed at once by the window, so that the refusal arrives
    // when the shop is already open.
    game.Service<InputManager>().StopInputMode(InputModeStop::Confirm);
    Core::OpenView(game.Service<IMessageBus>(), "ShopWindow");
    // The words carry the name of the card, since over a window the player can't see which piece
    // is meant.
    game.Until(
        "the refusal", [&] { return game.ShowsText(oak->Translation() + ": that didn't work out"); }, 5);
}

TEST_F(PlacementTest, ARestartEndsAPlacementThatNobodyAnswers) {
    const size_t before = InTheClient().size();
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 5});
    Take("tree_oak");
    Hold(Free(1, 1));
    Confirm();
    // Restarts without waiting for the answer, so the client has to learn the outcome from the
    // state it loads.
    game.Restart();
    ExpectAgreement();
    // The placement may or may not have been carried out by then, and both are allowed. What was
    // there before must not be lost, though.
    EXPECT_GE(InTheClient().size(), before);
    EXPECT_FALSE(game.Shows("ConfirmButton"));
}

}  // namespace
}  // namespace Verantis::Pavilo
