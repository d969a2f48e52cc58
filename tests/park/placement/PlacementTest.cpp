#include "cards/CardNotifications.h"
#include "engine/widgets/Button.h"
#include "park/definitions/IFactoryManager.h"
#include "park/model/EffectMessages.h"
#include "park/model/ParkMessages.h"
#include "park/objects/AnimalDataProvider.h"
#include "park/objects/BabyModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/objects/KindFactories.h"
#include "park/objects/ParkScenery.h"
#include "park/placement/EntityRemoval.h"
#include "park/placement/MissingPath.h"
#include "park/placement/Outlook.h"
#include "park/placement/PathPlacementInputMode.h"
#include "park/placement/PathPlan.h"
#include "park/placement/PlacementLayer.h"
#include "park/placement/PlacementMessages.h"
#include "park/placement/PlacementOverlay.h"
#include "park/view/EntityRenderComponent.h"
#include "park/view/ParkExpansions.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/VisualElementComponent.h"
#include "park/view/effects/ScrollingTextManager.h"
#include "park/view/pins/PinLayer.h"
#include "tests/BackEnd.h"
#include "tests/park/placement/PlacingPlayer.h"
#include "ui/OpenView.h"
#include "ui/popups/BackendNotification.h"
#include "ui/popups/BannerNotification.h"
#include "ui/popups/PopupManager.h"
#include "ui/popups/StandardPopup.h"

namespace Verantis::Pavilo {
namespace {

class PlacementTest : public PlacingPlayer {
protected:
    GameEntityPointer Baby() {
        const auto animals = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
        return *std::ranges::find_if(animals,
                                     [](const auto& entity) { return entity->template HasModule<BabyModule>(); });
    }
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

    game.Server.AddFault({.Kind = FaultKind::Partly, .Call = "park.executeBatch", .Message = "createDecoration"});
    Hold(Free(1, 1));
    Confirm();
    game.Until("word of the refusal", [&] { return game.ShowsText("That did not work out"); });
    Cancel();
    EXPECT_EQ(InTheClient().size(), before + 1);
}

TEST_F(PlacementTest, TheGridGoesWithWhatEndsAtItsBeginning) {
    struct NothingToDo : InputMode {
        void Start() override { Core::Service<IMessageBus>()->Publish(ShowGridMessage(this)); }
        void SetStartPosition(Cell) override { Core::Service<InputManager>()->StopInputMode(InputModeStop::Cancel); }
    };
    const auto* overlay = Engine::Application::Current().Scene.FindComponent<PlacementOverlay>();
    const Engine::SceneObject& grid = overlay->Host().Child(0);
    ASSERT_EQ(grid.Name(), "overlay_grid");
    game.Service<InputManager>().StartInputMode(std::make_shared<NothingToDo>());
    EXPECT_FALSE(grid.Get<Engine::MeshRenderer>()->Running());
}

TEST_F(PlacementTest, AnArrowOverAHomeLeadsThere) {
    Begin(MakePlacementMode(Card("enclitem_savanna_lair"), false));
    const auto* layer = Engine::Application::Current().Scene.FindComponent<PlacementLayer>();
    std::vector<EntityHighlightArrow*> arrows = layer->Host().GetAllBelow<EntityHighlightArrow>();
    std::erase_if(arrows, [](const auto* arrow) { return !arrow->GetWorldPosition(); });
    ASSERT_FALSE(arrows.empty());
    arrows.front()->Host().Get<Engine::Button>()->Clicked();
    EXPECT_FALSE(arrows.front()->GetWorldPosition()) << "There is none over the home where it is held.";
}

// Also near the edge of the screen.
TEST_F(PlacementTest, TheNextCopyComesUpBelowTheFingerThatPlacedTheLast) {
    for (const auto& [name, row] : {std::pair("tree_oak", 4), std::pair("ground_path_sand", 8)}) {
        const CardPointer card = Card(name);
        Begin(MakePlacementMode(card, false));
        const Cell place = Free(row, 2);
        Hold(place);
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), place + Cell{-7, 9}));
        game.Step(2);
        const Engine::Vector3 tick = game.Find("ConfirmButton")->Position();
        const int copies = card->Count();
        for (int placed = 1; placed < std::min(copies, 4); ++placed) {
            Confirm();
            game.Until("the next copy", [&] {
                EXPECT_TRUE(game.Service<InputManager>().HandsAreFull()) << "the signs would flicker";
                return card->Count() == copies - placed && game.Shows("ConfirmButton");
            });
            game.Step(2);
            EXPECT_LT((game.Find("ConfirmButton")->Position() - tick).Length(), 5) << name;
        }
        Cancel();
    }
}

// A gift or a new season brings another catalogue while the player holds something.
TEST_F(PlacementTest, TheLastCopyIsTheLastWhateverArrivesMeanwhile) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"tree_oak", "ground_path_sand"});
        for (auto& card : player["cards"].at("library").as_array()) card.as_object()["count"] = 1;
    });
    for (const char* name : {"tree_oak", "ground_path_sand"}) {
        const CardPointer held = Card(name);
        Begin(MakePlacementMode(held, false));
        game.Service<ICardManager>().RefreshCards();
        game.Until("another catalogue", [&] { return Card(name) != held && Card(name)->Count() == 1; });
        Hold(Free(2, 2));
        Confirm();
        game.Until("the answer", [&] { return Card(name)->Count() == 0 && !IsWaiting(); });
        game.Step(5);
        EXPECT_FALSE(game.Shows("ConfirmButton")) << name;
    }
}

TEST_F(PlacementTest, TheSecondHalfOfADoubleTapOnTheLastTickIsNotForThePark) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"tree_oak"});
        player["cards"].at("library").as_array().front().as_object()["count"] = 1;
    });
    auto& menu = game.Get<ContextMenuBase>("ContextMenuBase");
    const Engine::Camera& eye = *Engine::Camera::Watching(Engine::Layer::Park);
    const CellSet& cells = Find(GameEntityType::Enclosures)->Spatial->OccupiedCells();
    const Cell home = cells.Closest(cells.Barycenter()).value();
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold(Free(2, 2));
    game.Step(2);
    const Vector2 tick =
        Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find("ConfirmButton")->Position());
    Confirm();
    const Cell below = Cell::At(eye.ScreenRay(tick).OnGround());
    game.Service<IMessageBus>().Publish(MoveViewMessage(&menu, (home - below).ToVector3()));
    game.TapAt(tick);
    EXPECT_FALSE(menu.IsOpen());
    game.Wait(1);
    game.TapAt(tick);
    EXPECT_TRUE(menu.IsOpen());
}

// In a park without anything, so that there is room.
class EmptyPark : public PlacingPlayer {
protected:
    EmptyPark() : PlacingPlayer("empty") {}

    bool IsHeld(const std::string& card) {
        const auto* mode = dynamic_cast<PlacementMode*>(game.Service<InputManager>().GetCurrentInputMode().get());
        return mode && mode->CardId() == Card(card)->Id;
    }
    static Vector3 PlaceInView(const GameEntity& animal) {  // It walks about.
        const auto* view = Application::Current().Scene.FindComponent<EntityRenderComponent>();
        return view->GetGameObjectByEntity(animal)->GetBelow<VisualElementComponent>()->WorldPosition();
    }
    static Cell Seen(const GameEntity& animal) { return Cell::At(PlaceInView(animal)); }
};

TEST_F(EmptyPark, WhatServesAnEnclosureComesUpInOneThatItSuits) {
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), Cell{61, 61}));
    game.Step();
    const auto trough = MakePlacementMode(Card("enclitem_savanna_drinking"), false);
    Begin(trough);
    EXPECT_TRUE(trough->CanConfirm());
}

TEST_F(EmptyPark, WhatServesManyIsNotProposedForASingleAnimal) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    PlaceOne("zebra", GameEntityType::Animals, {62, 62});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {66, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {67, 61});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), Cell{68, 62}));
    game.Step();
    const auto trough = MakePlacementMode(Card("enclitem_savanna_drinking"), false);
    Begin(trough);
    EXPECT_TRUE(trough->CanConfirm());
    EXPECT_LT(trough->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, HayIsForPlantEatersRatherThanForLions) {
    const auto settle = [this](const char* animal, int x) {
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {x, 60});
        PlaceOne(animal, GameEntityType::Animals, {x + 1, 61});
        PlaceOne(animal, GameEntityType::Animals, {x + 2, 62});
    };
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "lion", "enclitem_savanna_feeding"});
    });
    settle("zebra", 60);
    settle("lion", 66);
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), Cell{68, 61}));
    game.Step();
    const auto rack = MakePlacementMode(Card("enclitem_savanna_feeding"), false);
    Begin(rack);
    EXPECT_TRUE(rack->CanConfirm());
    EXPECT_LT(rack->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, WhatServesNoEnclosureSaysWhyAndWhereItBelongs) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_ice_small", "enclitem_ice_toy", "enclitem_rocks_toy"});
    });
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enclitem_ice_toy", GameEntityType::EnclosureObjects, {61, 61});
    Begin(MakePlacementMode(Card("enclitem_ice_toy"), false));
    game.Until("why", [this] { return game.ShowsText("There is one already"); });
    Cancel();
    Begin(MakePlacementMode(Card("enclitem_rocks_toy"), false));
    game.Until("its home", [this] { return game.ShowsTextWith("Belongs in: Rock enclosure"); });
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Expect("CardSelection/Title", "Rock enclosure");
}

TEST_F(EmptyPark, TheLastCardOfACharacterCanBePulledOutOfTheBar) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"npc_clown"});
        player["cards"].at("library").at(0).as_object()["count"] = 1;
    });
    game.Drag("npc_clown_active/DragItem", {0, 600});
    game.Until("the clown", [&] { return !Park().EntityManager->GetEntitiesOfType(GameEntityType::Npcs).empty(); });
    EXPECT_EQ(Card("npc_clown")->Count(), 0);
}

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

TEST_F(EmptyPark, VisitorsWalkOnTheSquareWhereverItStands) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"fountain_plaza"}); });
    const GameEntityPointer square = PlaceOne("fountain_plaza", GameEntityType::Decorations, {61, 63});
    EXPECT_EQ(square->Spatial->Anchor(), Cell(60, 62)) << "in the grid of the paths";
    const PathNetwork& paths = *Park().PathNetwork;
    EXPECT_TRUE(paths.IsNode({60, 62}) && paths.IsNode({65, 67}));
    EXPECT_FALSE(paths.IsNode({62, 64})) << "in the fountain";
    Move(square, {70, 70});
    game.Until("the answer", [&] { return square->CurrentState() == GameEntityState::Default; });
    EXPECT_TRUE(paths.IsNode({75, 75}));
    EXPECT_FALSE(paths.IsNode({60, 62}));
    Begin(std::make_shared<MoveEntityInputMode>(square));
    Hold({60, 62});
    Cancel();
    EXPECT_TRUE(paths.IsNode({75, 75})) << "it is back";
}

TEST_F(EmptyPark, PeopleAreNotInTheWay) {
    const GameEntityPointer visitor = game.Service<IFactoryManager>().CreateCharacter("visitor.boy");
    Park().EntityManager->AddEntity(visitor);
    visitor->Spatial->MoveTo(Cell{60, 60});
    const auto bench = MakePlacementMode(Card("bench"), false);
    Begin(bench);
    Hold({60, 60});
    EXPECT_TRUE(bench->CanConfirm());
}

TEST_F(EmptyPark, HiddenSignsAreNotInTheWay) {
    const GameEntityPointer stall = PlaceOne("food_stall", GameEntityType::Buildings, {60, 60});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {62, 64}));
    const auto& signs = *Engine::Application::Current().Scene.FindComponent<PinLayer>();
    game.Until("the sign", [&] { return signs.MiddleOf(*stall).has_value(); });
    const Vector3 sign = *signs.MiddleOf(*stall);
    const auto tree = MakePlacementMode(Card("tree_oak"), false);
    Begin(tree);
    Hold({68, 64});
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(sign));
    EXPECT_NE(*tree->OccupiedCells().begin(), Cell(68, 64));
}

TEST_F(EmptyPark, APlaceCanBeTakenOnceItIsFree) {
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {60, 60});
    const auto bench = MakePlacementMode(Card("bench"), false);
    Begin(bench);
    Hold({60, 60});
    EXPECT_FALSE(bench->CanConfirm());
    RemoveFromPark(tree);
    game.Until("the place to be free", [&] { return bench->CanConfirm(); });
}

TEST_F(EmptyPark, WhatIsPlacedAtTheEdgeComesUpBesideWhatStandsThere) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    const Cell edge{area.X2() - 4, 70};
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, edge);
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), edge));
    game.Wait(2);
    const auto other = MakePlacementMode(Card("enc_savanna_small"), false);
    Begin(other);
    game.Until("free ground", [&] { return other->CanConfirm(); });
}

TEST_F(EmptyPark, TheViewCanAlsoBeDraggedByAnArrowOverAHome) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small", "lion"}); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {66, 66});
    Begin(MakePlacementMode(Card("lion"), false));
    Hold({76, 66});
    const auto& view = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    const Vector3 before = view.GetCurrentWorldViewPosition();
    game.Step(2);
    const Vector2 finger = Application::Current().GetInterface().GetCamera().WorldToScreen(
        game.Find("Arrows/Button")->Get<Engine::Widget>()->WorldBounds().center);
    auto& input = Application::Current().GetInput();
    input.Press(finger);
    input.Move(finger + Vector2{200, 0});
    game.Step();
    input.Release(finger + Vector2{200, 0});
    game.Step();
    EXPECT_GT((view.GetCurrentWorldViewPosition() - before).Length(), 1);
}

TEST_F(EmptyPark, ANewHomeLeavesTheOthersRoomToGrow) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "enc_ice_small"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 70});
    for (const Cell side : {Cell{66, 70}, Cell{70, 66}, Cell{70, 74}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {75, 72}));
    game.Wait(2);
    const auto other = MakePlacementMode(Card("enc_savanna_small"), false);
    Begin(other);
    game.Until("free ground", [&] { return other->CanConfirm(); });
    EXPECT_FALSE(other->OccupiedCells().Intersects({74, 70, 4, 4}));
}

TEST_F(EmptyPark, AHomeWhereNobodyComesSaysSo) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X + 3, area.Y + 3});  // Beside the paths' raster.
    const auto hears = [this] { return game.ShowsTextWith("Only a path is missing"); };
    game.Until("the warning", hears);
    game.Until("its end", std::not_fn(hears));
    game.Wait(150);
    game.Until("the reminder", hears);
    const GameEntityPointer home = Find(GameEntityType::Enclosures);
    game.Service<IMessageBus>().Publish(ShowContextMenuMessage(&game.Service<InputManager>(), home, {}));
    game.Tap("ContextMenuBase/LacksPath");
    game.Until("one in the player's hand", [this] { return IsHeld("ground_path_sand"); });
}

TEST_F(EmptyPark, WhoMovesAHomeAwayFromThePathsReadsSoHoweverBusyTheyAre) {
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 86});
    ASSERT_FALSE(LacksPath(*home));
    Move(home, {70, 70});
    game.Until("the answer", [this] { return !IsWaiting(); });
    for (int trees = 0; trees < 3; ++trees) {
        game.Wait(4);
        EXPECT_TRUE(game.ShowsTextWith("Only a path is missing")) << "after " << trees << " trees";
        Begin(MakePlacementMode(Card("tree_oak"), false));
        game.Wait(2);
        Cancel();
    }
}

TEST_F(EmptyPark, APathToABuildingSitePromisesNoVisitors) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"souvenir_shop", "ground_path_sand"});
    });
    PlaceOne("souvenir_shop", GameEntityType::Buildings, {74, 80});
    game.Until("the offer", [this] { return game.ShowsText("Lay a path"); });
    game.Wait(1.5);
    game.TapText("Lay a path");
    game.Until("one in the player's hand", [this] { return IsHeld("ground_path_sand"); });
    Confirm();
    game.Until("its end", [this] { return game.ShowsText("The path is ready"); });
}

TEST_F(EmptyPark, NoPathLeadsToAHomeThatIsStoredAwayWhileOneIsOffered) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X + 3, area.Y + 3});
    game.Until("the offer", [this] { return game.ShowsText("Lay a path"); });
    game.Wait(1.5);
    RemoveFromPark(home);
    game.Until("its end", [&] { return home->Disposed(); });
    game.Until("the end of the offer", [this] { return !game.ShowsText("Lay a path"); });
}

TEST_F(EmptyPark, TheCameraFollowsWhatComesUpFarAway) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small"}); });
    const Rectangle2D area = Park().Park->ParkData().Area();
    const Cell corner{area.X, area.Y};
    for (int place = 0; place < 9; ++place) {
        while (game.ClosePopup()) game.Wait(1);  // A task is solved, a level reached.
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, corner + Cell{place % 3 * 4, place / 3 * 4});
    }
    while (game.ClosePopup()) game.Wait(1);
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), corner));
    game.Wait(2);
    const auto other = MakePlacementMode(Card("enc_savanna_small"), false);
    Begin(other);
    game.Until("free ground", [&] { return other->CanConfirm(); });
    const Cell found = *other->OccupiedCells().begin();
    EXPECT_GT(found.Distance(corner), 11);
    game.Wait(2);
    const auto seen =
        Engine::Application::Current().Scene.FindComponent<ParkInputComponent>()->GetCurrentWorldViewPosition();
    EXPECT_LT(found.Distance(seen.x, -seen.z), 6) << found.ToString() << " " << seen.x << " " << -seen.z;
}

TEST_F(EmptyPark, WhatHasNoRoomLeftWaitsForNewLand) {
    const Rectangle2D area = Park().Park->ParkData().Area();
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {area.X, area.Y});
    Prepare([&](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small"});
        DevServer::Object(player, "balance")["balance"] = 100000;
        DevServer::Object(player, "level")["xp"] = 50000;
        auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
        home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, area.Width, area.Height - 3));
    });
    const auto other = MakePlacementMode(Card("enc_savanna_small"), false);
    Begin(other);
    game.Until("word of it", [&] { return game.ShowsTextWith("No room left"); });
    game.Wait(2);
    const auto signs = game.Find("ParkExpansions")->GetAllBelow<ExpansionButton>();
    const auto seen =
        std::ranges::find_if(signs, [](const auto* sign) { return std::abs(sign->Host().LocalPosition().y) < 540; });
    ASSERT_NE(seen, signs.end());
    (*seen)->Host().Get<Engine::Button>()->Clicked();
    game.TapText("2,000");
    game.Until("a place there", [&] { return other->CanConfirm(); });
}

TEST_F(EmptyPark, TheButtonsKeepClearOfTheMenus) {
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold({75, 75});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {68, 82}));
    game.Wait(2);
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch"});
    Confirm();
    EXPECT_TRUE(IsWaiting());
}

TEST_F(EmptyPark, NewsWaitUntilThePlayerHasPlacedWhatTheyHold) {
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold(Free(1, 1));
    InputManager& input = game.Service<InputManager>();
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
    game.Wait(15);
    EXPECT_FALSE(Core::PopupManager::Instance()->HasOpenPopup());
    Cancel();
    game.Until("the invitation", [&] { return game.ShowsText("Lena waits"); });
    game.ClosePopup();
    game.Until("the news", [&] { return game.ShowsText("News"); });
    game.ClosePopup();
    game.Until("the other news", [&] { return game.ShowsText("All grown up"); });
}

TEST_F(EmptyPark, AnExtensionGoesWhereItFitsOrSaysWhyNot) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const size_t before = enclosure->Spatial->OccupiedCells().Count();
    const auto extension = MakePlacementMode(Card("enc_savanna_attachment"), false);
    Begin(extension);
    EXPECT_TRUE(extension->CanConfirm()) << "it begins where it fits";
    Hold({80, 80});
    EXPECT_FALSE(extension->CanConfirm());
    Confirm();
    game.Until("the reason", [&] { return game.ShowsText("It fits beside an enclosure of its kind"); });
    Hold(Cell{enclosure->Spatial->OccupiedCells().Bounds().X2() + 1, 61});
    EXPECT_TRUE(extension->CanConfirm());
    EXPECT_EQ(enclosure->Spatial->OccupiedCells().Count(), before + 16);
}

TEST_F(EmptyPark, WhoLooksAtAnEnclosureEnlargesItOrHearsWhyItIsAnother) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "enc_savanna_attachment", "enc_ice_small", "tree_oak"});
    });
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 60});
    const GameEntityPointer other = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    const size_t before = home->Spatial->OccupiedCells().Count();
    const auto expectLarger = [&](const GameEntityPointer& enclosure, bool isFree) {
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {61, 61}));
        const auto extension = MakePlacementMode(Card("enc_savanna_attachment"), false);
        Begin(extension);
        EXPECT_EQ(enclosure->Spatial->OccupiedCells().Count(), before + 16);
        EXPECT_EQ(extension->CanConfirm(), isFree);
    };
    expectLarger(home, true);
    Cancel();
    for (const Cell side : {Cell{56, 60}, Cell{60, 56}, Cell{60, 64}}) {
        PlaceOne("enc_ice_small", GameEntityType::Enclosures, side);
    }
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {65, 61});
    expectLarger(home, false);
    game.Until("what to move", [&] { return game.ShowsText("Something is in the way"); });
    Cancel();
    RemoveFromPark(tree);
    game.Until("the answer", [this] { return !IsWaiting(); });
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {64, 60});
    expectLarger(other, true);
    game.Until("the reason", [&] { return game.ShowsText("Savanna enclosure: no room around it. It fits here."); });
}

TEST_F(EmptyPark, APathLeadsToWhatHasNoneOrStraightOnUntilItArrives) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {76, 82}));
    game.Wait(1);
    Begin(MakePlacementMode(Card("ground_path_sand"), false));
    const auto layPieces = [&](std::initializer_list<Cell> pieces) {
        for (const Cell expected : pieces) {
            game.Until("the next piece " + expected.ToString(), [&] {
                const auto mode =
                    std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
                return mode && mode->CanConfirm() && mode->OccupiedCells().Contains(expected);
            });
            Confirm();
        }
    };
    Confirm();
    game.Until("the whole way", [this] {
        const CellSet way(74, 84, 2, 6);
        return std::ranges::all_of(way, [this](Cell cell) { return Park().PathNetwork->LeadsToGate(cell); });
    });
    game.Until("its end", [this] { return !IsWaiting() && !IsHeld("ground_path_sand"); });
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
    placeFirst({68, 70});
    layPieces({{66, 70}});
    Cancel();
    placeFirst({80, 80});
    Hold({82, 82});
    layPieces({{82, 82}, {84, 82}});
}

TEST_F(EmptyPark, APathGoesOnAtItsEndRatherThanAtABend) {
    const auto firstPlace = [this](Cell middleOfView) {
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), middleOfView));
        game.Wait(2);
        const auto path = MakePlacementMode(Card("ground_path_sand"), false);
        Begin(path);
        return *path->OccupiedCells().begin();
    };
    for (const Cell piece : {Cell{74, 88}, Cell{76, 88}, Cell{78, 88}, Cell{78, 86}}) {
        Place("ground_path_sand", piece);
        game.Until("the path", [&] { return Park().PathNetwork->LeadsToGate(piece) && !IsWaiting(); });
        Cancel();
    }
    EXPECT_EQ(firstPlace({80, 88}), Cell(78, 84));
}

TEST_F(EmptyPark, TheRestOfAPathIsOfferedToWhoHasGoneOn) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 72});
    game.TapText("Lay a path");
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    Confirm();
    Begin(MakePlacementMode(Card("tree_oak"), false));
    game.Until("the first piece", [this] { return !IsWaiting(); });
    Cancel();
    game.Wait(5);
    EXPECT_TRUE(game.ShowsText("Lay a path"));
}

// Though a home without a path waits elsewhere.
TEST_F(EmptyPark, APathStaysWhereItsCardIsDraggedTo) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "ground_path_sand"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {62, 62}));
    game.Wait(1);
    const auto& view = Engine::Need(Application::Current().Scene.FindComponent<ParkInputComponent>());
    const Vector3 before = view.GetCurrentWorldViewPosition();
    game.Drag("ground_path_sand_active/DragItem", {0, 500});
    const Vector2 finger = Application::Current().GetInput().Main().Position;
    game.Wait(2);
    EXPECT_EQ(view.GetCurrentWorldViewPosition(), before);
    const auto held = std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
    ASSERT_TRUE(held);
    EXPECT_TRUE(held->OccupiedCells().Contains(
        Cell::At(Engine::Camera::Watching(Engine::Layer::Park)->ScreenRay(finger).OnGround())));
}

TEST_F(EmptyPark, APathInTheWayIsNamedAlsoOnASquare) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"ground_path_sand", "fountain_plaza", "tree_oak"});
    });
    for (const auto& [pavement, place] : {std::pair("ground_path_sand", Cell{60, 60}), {"fountain_plaza", {70, 70}}}) {
        Place(pavement, place);
        game.Until("the path", [&, place = place] { return Park().PathNetwork->IsNode(place) && !IsWaiting(); });
        game.Wait(5);  // Until words about the one before have gone.
        Begin(MakePlacementMode(Card("tree_oak"), false));
        Hold(place);
        game.Tap("ConfirmButton");
        game.Until("the reason", [this] { return game.ShowsText("Not on a path"); });
    }
}

TEST_F(EmptyPark, NobodyReadsWhatWasInTheWayBesideAGreenTick) {
    Place("ground_path_sand", {60, 60});
    game.Until("the path", [&] { return Park().PathNetwork->IsNode({60, 60}) && !IsWaiting(); });
    Cancel();
    const auto tree = MakePlacementMode(Card("tree_oak"), false);
    Begin(tree);
    Hold({61, 61});
    game.Wait(1);
    game.Tap("ConfirmButton");
    game.Until("the reason", [this] { return game.ShowsText("Not on a path"); });
    const Engine::Vector3 lawn = Cell{63, 61}.ToVector3() + Engine::Vector3{0.5F, 0, -0.5F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(lawn));
    EXPECT_TRUE(tree->CanConfirm());
    for (int frame = 0; frame < 60; ++frame, game.Step()) ASSERT_FALSE(game.ShowsText("Not on a path"));
}

TEST_F(EmptyPark, WhatIsInTheWayComesToTheFront) {
    const GameEntityPointer tree = PlaceOne("tree_oak", GameEntityType::Decorations, {62, 62});
    const auto* view = Application::Current().Scene.FindComponent<EntityRenderComponent>();
    const auto isInFront = [&] {
        return view->GetGameObjectByEntity(*tree)->GetBelow<VisualElementComponent>()->SortingOrder() > RedCells;
    };
    Begin(MakePlacementMode(Card("enc_savanna_small"), false));
    Hold({60, 60});
    EXPECT_TRUE(isInFront());
    Hold({66, 60});
    EXPECT_FALSE(isInFront());
}

TEST_F(EmptyPark, APieceOfPathIsAlsoSeenBehindATree) {
    PlaceOne("tree_oak", GameEntityType::Decorations, {60, 60});
    std::optional<bool> inFront;
    game.Service<IMessageBus>().Subscribe<ShowValidCellsMessage>(
        &game.Service<InputManager>(), [&](const ShowValidCellsMessage& message) { inFront = message.InFront; });
    Begin(MakePlacementMode(Card("ground_path_sand"), false));
    Hold({58, 58});
    EXPECT_EQ(inFront, true);
    Hold({64, 64});
    EXPECT_EQ(inFront, false);
}

TEST_F(EmptyPark, WhoReplacesAPathFollowsItToItsEnd) {
    const auto lay = [this](const std::string& card, Cell piece) {
        Place(card, piece);
        game.Until("the answer", [this] { return !IsWaiting(); });
    };
    lay("ground_path_paving1", {70, 74});
    for (const Cell piece : {Cell{70, 72}, {70, 70}, {72, 70}, {72, 68}}) lay("ground_path_sand", piece);
    Place("ground_path_paving1", {70, 72});
    for (const Cell piece : {Cell{70, 70}, {72, 70}, {72, 68}}) {
        game.Until("the next piece " + piece.ToString(), [&] {
            const auto mode =
                std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
            return mode && mode->CanConfirm() && mode->OccupiedCells().Contains(piece);
        });
        Confirm();
    }
    game.Until("its end", [this] { return !IsWaiting() && !IsHeld("ground_path_paving1"); });
}

TEST_F(EmptyPark, AWayGoesOnWithThePathsThatWereBoughtForIt) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small"}); });
    const Rectangle2D area = Park().Park->ParkData().Area();
    Place("enc_savanna_small", {area.X + 3, area.Y + 3});
    game.Until("the answer", [this] { return !IsWaiting(); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {74, 80});
    const GameEntityPointer home = Park().EntityManager->GetEntitiesOfType(GameEntityType::Enclosures).back();
    game.Until("the offer", [&] { return game.ShowsText("Sandy path: 3 more needed"); });
    game.Wait(1.5);
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), {20, 20}));
    game.Tap("ShopWindow/ButtonBuy");
    game.Tap("BuyCardNotification/PopupButton");
    game.Tap("ShopWindow/ButtonPlace");
    Cancel();  // This doesn't mean another one.
    Begin(MakePlacementMode(Card("ground_path_sand"), false));
    Confirm();
    game.Until("the way", [&] { return TouchesPath(*home) && !IsWaiting(); });
    game.Until("the offer of another", [&] { return game.ShowsTextWith("Sandy path:"); });
    Begin(std::make_shared<PathPlacementInputMode>(Card("ground_path_sand"), PathSoFar{.Goal = home}));
    EXPECT_TRUE(IsHeld("ground_path_sand")) << "Others may need one.";
}

TEST_F(EmptyPark, WhatIsInTheWayOfAPathIsMovedAside) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "ground_path_sand", "tree_oak"});
    });
    const Rectangle2D area = Park().Park->ParkData().Area();
    const Cell corner{area.X, area.Y};
    const GameEntityPointer oak = PlaceOne("tree_oak", GameEntityType::Decorations, corner + Cell{6, 4});
    for (const Cell around : {Cell{6, 0}, Cell{0, 6}, Cell{4, 6}, Cell{0, 0}}) {
        PlaceOne("enc_savanna_small", GameEntityType::Enclosures, corner + around);
    }
    game.Wait(1);
    if (game.Shows("CancelButton")) Cancel();  // The next copy.
    game.Until("the only gap", [this] { return game.ShowsText("Move it"); });
    game.Wait(1.5);
    game.TapText("Move it");
    game.Step(2);
    Confirm();
    game.Until("the way", [this] { return game.ShowsText("Lay a path"); });
    EXPECT_GT(oak->Spatial->Anchor().Distance(corner + Cell{6, 4}), 2);
}

TEST_F(EmptyPark, AWayEndsWhereItsGoalIsStoredAway) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "ground_path_sand"});
    });
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {56, 56});
    Begin(std::make_shared<PathPlacementInputMode>(Card("ground_path_sand"), PathSoFar{.Goal = home}));
    Confirm();
    game.Until("the first pieces", [this] { return Card("ground_path_sand")->Count() < 88; });
    RemoveFromPark(home);
    game.Until("the end", [&] { return home->Disposed() && !IsWaiting(); });
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    ExpectAgreement();
}

// Not along the path, as flowers would.
TEST_F(EmptyPark, WhatIsHeldGoesWhereThePlayerTapsAlsoRightBesideIt) {
    const Cell place{70, 70};
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold(place);
    game.Wait(1);
    const auto tapped = [&](Cell cell, float above = 0) {
        const Engine::Vector3 middle = cell.ToVector3() + Engine::Vector3{0.5F, above, -0.5F};
        game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(middle));
        const auto* mode = dynamic_cast<PlacementMode*>(game.Service<InputManager>().GetCurrentInputMode().get());
        return *mode->OccupiedCells().begin();
    };
    EXPECT_EQ(tapped(place + Cell{2, -2}), place + Cell(2, -2));
    EXPECT_EQ(tapped(place + Cell{2, -2}, 2), place + Cell(2, -2)) << "its own crown";
    EXPECT_EQ(tapped(place + Cell{-5, 3}), place + Cell(-5, 3));
}

TEST_F(EmptyPark, AFenceGoesOnInTheLineInWhichItIsDrawn) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"ground_path_sand", "picket_fence"});
    });
    for (const auto& [path, isTurned] : {std::pair(Cell{66, 66}, false), std::pair(Cell{76, 66}, true)}) {
        Place("ground_path_sand", path);
        game.Until("the path", [&, path = path] { return Park().Paths->IsBlocked(path) && !IsWaiting(); });
        Cancel();
        const Cell along = isTurned ? Cell{0, 1} : Cell{1, 0};
        const Cell first = path + along * 2;
        Begin(MakePlacementMode(Card("picket_fence"), false));
        Hold(first);
        if (isTurned) game.Tap("FlipButton");
        for (int placed = 1; placed < 4; ++placed) {
            Confirm();
            game.Until("the next piece", [&] { return !IsWaiting() && IsHeld("picket_fence"); });
            const auto* next = dynamic_cast<PlacementMode*>(game.Service<InputManager>().GetCurrentInputMode().get());
            EXPECT_THAT(next->OccupiedCells().Cells(), testing::ElementsAre(first + along * placed));
        }
        Cancel();
    }
}

TEST_F(EmptyPark, ARowGoesOnInItsDirection) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"flowers_red", "tree_oak"}); });
    const auto placeAndSeeNext = [this](Cell place, const char* card = "flowers_red") {
        Hold(place);
        Confirm();
        game.Until("the next one", [&] { return !IsWaiting() && IsHeld(card); });
        const auto* next = dynamic_cast<PlacementMode*>(game.Service<InputManager>().GetCurrentInputMode().get());
        return *next->OccupiedCells().begin();
    };
    for (const auto& [first, second, third] :
         {std::array{Cell{60, 60}, Cell{60, 59}, Cell{60, 58}}, std::array{Cell{70, 70}, Cell{67, 70}, Cell{66, 70}}}) {
        Begin(MakePlacementMode(Card("flowers_red"), false));
        placeAndSeeNext(first);
        EXPECT_EQ(placeAndSeeNext(second), third);
        Cancel();
    }
    Begin(MakePlacementMode(Card("flowers_red"), false));
    EXPECT_EQ(placeAndSeeNext({60, 58}), Cell(60, 57)) << "It has joined a row.";
    Cancel();
    Begin(MakePlacementMode(Card("tree_oak"), false));
    placeAndSeeNext({60, WallRow - 5}, "tree_oak");
    EXPECT_LT(placeAndSeeNext({60, WallRow - 2}, "tree_oak").Y, WallRow);
}

// As at the edge of the park, where the view can't follow.
TEST_F(EmptyPark, WhoGoesOnTappingTheTickDoesNotHitTheCrossThatComesThere) {
    const auto placeOf = [this](const std::string& button) {
        return Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find(button)->Position());
    };
    const auto groundAt = [](Vector2 screen) {
        return Engine::Camera::Watching(Engine::Layer::Park)->ScreenRay(screen).OnGround();
    };
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold({70, 70});
    game.Step(2);
    const Vector2 tick = placeOf("ConfirmButton");
    game.TapAt(tick);
    game.Until("the next copy", [this] { return IsHeld("tree_oak"); });
    game.Step();
    const Vector2 middle{640, 360};
    const Vector2 slides = tick - placeOf("CancelButton");
    game.Service<IMessageBus>().Publish(
        FocusTransformMessage(&game.Service<InputManager>(), groundAt(middle - slides)));
    game.Step(2);
    ASSERT_LT((placeOf("CancelButton") - tick).Length(), 20);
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
    Begin(MakePlacementMode(card, false));
    Hold({70, 70});
    game.Step(2);
    const Vector2 tick =
        Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find("ConfirmButton")->Position());
    for (const double pause : {0.1, 1.0, 0.1, 1.0}) {
        game.TapAt(tick);
        game.Wait(pause);
    }
    EXPECT_EQ(copies - card->Count(), 2);
}

TEST_F(EmptyPark, WhoPutsDownWhatTheyHoldIsPraisedAtOnce) {
    Begin(MakePlacementMode(Card("tree_oak"), false));
    const ShowPopupMessage praise = Popup(&game.Service<InputManager>(), {.Title = "Well done"});
    praise.Config.Data->IsPraise = true;
    game.Service<IMessageBus>().Publish(praise);
    game.Wait(15);
    EXPECT_FALSE(game.ShowsText("Well done"));
    game.Tap("CancelButton");
    game.Wait(0.5);
    EXPECT_TRUE(game.ShowsText("Well done"));
}

TEST_F(EmptyPark, WordsDontRiseAcrossTheTick) {
    PlaceOne("tree_oak", GameEntityType::Decorations, {70, 70});
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold({70, 70});
    game.Service<IMessageBus>().Publish(
        FocusMessage(&game.Service<InputManager>(), {66, 66}));  // The tick is above it.
    game.Tap("ConfirmButton");
    game.Until("the reason", [&] { return game.ShowsText("Something is in the way"); });
    const float tick = game.Find("ConfirmButton")->Get<Engine::Widget>()->WorldBounds().Low().y;
    const auto& text = game.Find("ScrollingTextManager")->GetBelow<ScrollingTextBehavior>()->Host();
    for (const Ref<const SceneObject> words = &text; words; game.Step()) {
        ASSERT_LT(words->Get<Engine::Widget>()->WorldBounds().High().y, tick + 0.001F);
    }
}

TEST_F(EmptyPark, PraiseDoesntCoverTheTick) {
    game.Service<IMessageBus>().Publish(PraiseBanner(&game.Service<InputManager>(), {.Title = "Well done"}));
    game.Until("praise", [&] { return game.ShowsText("Well done"); });
    Begin(MakePlacementMode(Card("tree_oak"), false));
    const SceneObject& banner = Engine::Need(game.Find("BannerNotification"));
    PopupManager::Instance()->KeepClear(Engine::Need(banner.Get<Engine::Widget>()));
    EXPECT_FALSE(game.ShowsText("Well done"));
    game.Wait(3);
    EXPECT_FALSE(game.ShowsText("Well done"));
    Cancel();
    game.Until("it again", [&] { return game.ShowsText("Well done"); });
}

struct SmallPark : PlacingPlayer {
    SmallPark() : PlacingPlayer("small") {}
};

TEST_F(SmallPark, AShopComesUpWhereVisitorsGetFromTheGate) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"ground_path_sand", "souvenir_shop"});
    });
    constexpr Cell meadow{62, 66};
    Place("ground_path_sand", meadow);
    game.Until("the path", [&] { return Park().Paths->IsBlocked(meadow) && !IsWaiting(); });
    Cancel();
    game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), meadow));
    game.Wait(1);
    const auto shop = MakePlacementMode(Card("souvenir_shop"), false);
    Begin(shop);
    PathNetwork& paths = *Park().PathNetwork;
    const Cell gate = *paths.GetNearestCell(PathNetwork::Gate);
    EXPECT_TRUE(std::ranges::any_of(shop->OccupiedCells().BorderingCells(),
                                    [&](Cell cell) { return paths.Leads(gate, cell); }));
}

TEST_F(SmallPark, LampsStayAtThePath) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"lamp"}); });
    Begin(MakePlacementMode(Card("lamp"), false));
    for (int lamps = 0; lamps < 8; ++lamps) {
        const auto held = std::dynamic_pointer_cast<PlacementMode>(game.Service<InputManager>().GetCurrentInputMode());
        ASSERT_TRUE(held);
        const CellSet place = held->OccupiedCells();
        EXPECT_TRUE(std::ranges::any_of(place.BorderingCells(), [&](Cell cell) {
            return Park().Paths->IsBlocked(cell);
        })) << place.begin()->ToString();
        Confirm();
        game.Until("the next one", [this] { return !IsWaiting() && game.Shows("ConfirmButton"); });
    }
}

TEST_F(SmallPark, WhoMirrorsAHouseFindsTheNextOneMirroredToo) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"toilet"}); });
    const auto isMirrored = [this] {
        const auto all = Park().EntityManager->GetEntities();
        const auto held = std::ranges::find(all, GameEntityState::Placing, &GameEntity::CurrentState);
        return held != all.end() && (*held)->Spatial->Flipped();
    };
    Begin(MakePlacementMode(Card("toilet"), false));
    const bool before = isMirrored();
    game.Tap("FlipButton");
    Confirm();
    game.Until("the next one", [this] { return !IsWaiting() && game.Shows("ConfirmButton"); });
    EXPECT_NE(isMirrored(), before);
}

TEST_F(EmptyPark, AFullHomeIsEnlargedForOneMoreOfItsKind) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "giraffe"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    Begin(MakePlacementMode(Card("giraffe"), false));
    game.Until("the way to a larger home",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
    const CardPointer piece = Card("enc_savanna_attachment");
    game.TapText(piece->Translation() + ": " + std::to_string(piece->Price.Price));
    game.Until("the piece in the player's hand", [&] {
        const auto mode = game.Service<InputManager>().GetCurrentInputMode();
        const auto* placing = dynamic_cast<const PlacementMode*>(mode.get());
        return placing && placing->CardId() == piece->Id;
    });
}

TEST_F(EmptyPark, NobodyNeedsToLiveAloneBesideItsFullHerd) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "giraffe"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    const auto mode = MakePlacementMode(Card("giraffe"), false);
    Begin(mode);
    game.Until("the question",
               [&] { return game.ShowsTextWith("The enclosure of its kind is full") || (game.ClosePopup() && false); });
    game.TapText("Place it here");
    game.Until("the animal alone", [&] { return !game.Shows("Popup") && mode->CanConfirm(); });
    EXPECT_GE(mode->OccupiedCells().Bounds().X, 70);
}

TEST_F(EmptyPark, WhoIsWantedInALargeHerdJoinsIt) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_grass_small", "sheep"}); });
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("sheep", GameEntityType::Animals, {61, 61});
    PlaceOne("sheep", GameEntityType::Animals, {61, 62});
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {70, 60});
    PlaceOne("sheep", GameEntityType::Animals, {71, 61});
    const auto placeOfNext = [this] {
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), Cell{71, 61}));
        game.Wait(2);
        const auto mode = MakePlacementMode(Card("sheep"), false);
        Begin(mode);
        const int column = mode->OccupiedCells().Bounds().X;
        Cancel();
        return column;
    };
    EXPECT_GE(placeOfNext(), 70) << "where the player looks";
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
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "tree_acacia_inside"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    const auto& home = Engine::Need(Find(GameEntityType::Enclosures)->GetModule<EnclosureContainerModule>());
    for (const Cell cell : {Cell{62, 61}, Cell{61, 62}, Cell{62, 62}}) {
        EXPECT_EQ(home.RoomForMoreAnimals(), 1);
        Place("tree_acacia_inside", cell);
        game.Until("the answer", [this] { return !IsWaiting(); });
    }
    EXPECT_EQ(home.RoomForMoreAnimals(), 0);
    Begin(MakePlacementMode(Card("zebra"), false));
    game.Until("the way to a larger home",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
}

TEST_F(EmptyPark, ATapMeansItsPlaceAlsoAfterAFingerHasLeftThePark) {
    auto& input = game.Service<InputManager>();
    const auto tree = MakePlacementMode(Card("tree_oak"), false);
    Begin(tree);
    Hold({60, 60});
    input.InjectDown({60, 60});
    input.InjectCurrentCell({-60, 60});  // The tree stays at the edge.
    input.InjectDown({70, 70});          // Nobody has heard that the finger was lifted.
    input.InjectCurrentCell({70, 70});
    EXPECT_TRUE(tree->OccupiedCells().Contains({70, 70}));
    Cancel();
}

TEST_F(EmptyPark, NobodyIsPlacedOnAnAnimalThatHasWalkedThere) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small", "lion"}); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    auto& lion = *PlaceOne("lion", GameEntityType::Animals, {61, 62})->GetModule<AnimalDataProvider>();
    for (const Cell way : {Cell{}, Cell{1, -1}}) {
        lion.Walked = way;
        const auto mate = MakePlacementMode(Card("lion"), false);
        Begin(mate);
        EXPECT_GE(DistanceInView(*mate->OccupiedCells().begin(), lion.SeenAt()), 1) << way.X;
        Cancel();
    }
}

// Also when the player looks at another home, which has room.
TEST_F(EmptyPark, AShelterIsForThePairThatBreeds) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "lion", "tree_acacia_inside", "enclitem_savanna_lair"});
    });
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    PlaceOne("lion", GameEntityType::Animals, {62, 62});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {70, 60});
    const int id = home->GetModule<ParkObjectDataProvider>()->Id();
    Prepare([id](DevServer::JsonObject& player, DevServer::World& world) {
        auto& slot = DevServer::List(player, "slots").front().as_object();
        slot["active"] = 1;
        slot["animal_id"] = 1;
        slot["enclosure_instance_id"] = id;
        slot["ends"] = world.Now() + 3600;
    });
    const auto hold = [this] {
        Hold({71, 61});
        game.Step();
        const auto shelter = MakePlacementMode(Card("enclitem_savanna_lair"), false);
        Begin(shelter);
        return shelter;
    };
    const auto shelter = hold();
    EXPECT_TRUE(shelter->CanConfirm());
    EXPECT_LT(shelter->OccupiedCells().Bounds().X, 65);
    Cancel();
    for (const Cell cell : {Cell{62, 61}, Cell{61, 62}}) {
        Place("tree_acacia_inside", cell);
        game.Until("the answer", [this] { return !IsWaiting(); });
    }
    const auto inFullHome = hold();
    game.Until("the way to more room",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
    EXPECT_LT(inFullHome->OccupiedCells().Bounds().X, 65);
}

TEST_F(EmptyPark, AFullHomeIsEnlargedForWhatServesItToo) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "tree_acacia_inside", "enclitem_savanna_feeding"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell cell : {Cell{61, 61}, Cell{62, 61}, Cell{61, 62}, Cell{62, 62}}) {
        Place("tree_acacia_inside", cell);
        game.Until("the answer", [this] { return !IsWaiting(); });
    }
    Begin(MakePlacementMode(Card("enclitem_savanna_feeding"), false));
    game.Until("the way to more room",
               [&] { return game.ShowsTextWith("pieces to enlarge it") || (game.ClosePopup() && false); });
}

TEST_F(EmptyPark, NobodyEnlargesAHomeForMoreThanMayLiveTogether) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "enc_savanna_attachment", "zebra"});
    });
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    const auto* animals = game.Service<IFactoryManager>().GetFactoryByCard(CardType::Animal);
    const auto zebras = std::dynamic_pointer_cast<VOAnimalsTemplate>(animals->GetTemplateByCardID(Card("zebra")->Id));
    const std::string forThings = "Only for plants and things: at most 1 live together";
    const auto lookAt = [&](Cell cell) {
        game.Service<IMessageBus>().Publish(FocusMessage(&game.Service<InputManager>(), cell));
    };
    const auto question = [&] { return BuyCardNotificationData(Card("enc_savanna_attachment")).Content; };
    lookAt({66, 61});  // On the way there.
    EXPECT_FALSE(question().ends_with(forThings));
    zebras->MaxRoommates = 1;
    EXPECT_TRUE(question().ends_with(forThings));
    lookAt({70, 61});
    EXPECT_FALSE(question().ends_with(forThings));

    Begin(MakePlacementMode(Card("zebra"), false));
    game.Until("the reason",
               [&] { return game.ShowsTextWith("build another enclosure") || (game.ClosePopup() && false); });
    game.TapText("Not now");
    lookAt({61, 61});
    const auto extension = MakePlacementMode(Card("enc_savanna_attachment"), false);
    Begin(extension);
    EXPECT_TRUE(extension->CanConfirm());
    game.Until("what it is good for", [&] { return game.ShowsText(forThings); });
}

TEST_F(EmptyPark, NobodyIsToldToEnlargeAHomeThatHasNoRoomAround) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "tree_oak", "giraffe"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell side : {Cell{59, 61}, Cell{64, 61}, Cell{61, 59}, Cell{61, 64}}) {
        Place("tree_oak", side);
        game.Until("the answer", [this] { return !IsWaiting(); });
    }
    Cancel();
    PlaceOne("giraffe", GameEntityType::Animals, {61, 61});
    Begin(MakePlacementMode(Card("giraffe"), false));
    game.Until("the reason", [&] {
        return game.ShowsTextWith("no room around it to make it larger") || (game.ClosePopup() && false);
    });
    const GameEntityPointer home = Find(GameEntityType::Enclosures);
    game.TapText("Move it");
    game.Until("the home in the player's hand", [&] { return home->CurrentState() == GameEntityState::Placing; });
    Confirm();  // The game has found a place with more room.
    game.Until("the way to more room", [&] { return game.ShowsTextWith("The shop has pieces to enlarge it"); });
}

TEST_F(EmptyPark, NobodyIsAskedAboutAHomeForTheNextCopy) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small", "lion"}); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    Place("lion", {62, 62});
    game.Until("the answer", [this] { return !IsWaiting(); });
    game.Wait(1);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    EXPECT_FALSE(game.ShowsTextWith("pieces to enlarge it"));
    ExpectAgreement();
}

TEST_F(EmptyPark, EachSpeciesIsGreetedOnceAndWhileItsNextCopyIsInHand) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small", "zebra"}); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const auto isGreeted = [this] { return game.ShowsText("New in your zoo") && game.ShowsText("Zebra"); };
    Place("zebra", {61, 61});
    game.Until("the greeting", isGreeted);
    EXPECT_FALSE(game.Service<InputManager>().IsDefaultInputMode());
    game.Until("the end of it", [&] { return !isGreeted(); });
    Hold({62, 62});
    Confirm();
    game.Wait(2);
    EXPECT_FALSE(isGreeted());
}

TEST_F(EmptyPark, WhoIsNewIsGreetedBeforeTheLevelThatTheyBring) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra"});
        DevServer::Object(player, "cards").at("library").as_array().back().as_object()["count"] = 1;
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    game.Wait(3);  // Who has just come hears the news first.
    const ILevel& level = game.Service<IUserLevelProvider>().Level();
    SetExperience(game.Server, level.NextLevelXp - 1);
    Place("zebra", {61, 61});
    game.Until("the greeting", [this] { return game.ShowsText("New in your zoo"); });
    EXPECT_FALSE(game.Shows("LevelUpNotification"));
    game.UntilShown("LevelUpNotification");
    game.Tap("LevelUpNotification/PopupButton");
    game.Wait(3);
    EXPECT_FALSE(game.ShowsText("New in your zoo"));
}

TEST_F(EmptyPark, WhoHadDiedOutIsCelebrated) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_grass_small", "dodo"}); });
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("dodo", GameEntityType::Animals, {61, 61});
    game.Until("the popup", [this] { return game.ShowsTextWith("Nobody alive had ever seen one"); });
    EXPECT_TRUE(PopupManager::Instance()->CoversPark());
}

TEST_F(EmptyPark, AnAnimalMayBeMovedWhileThePlayerHoldsItsHome) {
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 1});
    Move(zebra, {62, 62});
    Begin(std::make_shared<MoveEntityInputMode>(home));
    Hold({70, 66});
    game.Until("the answer", [this] { return !IsWaiting(); });
    Confirm();
    game.Until("the next answer", [this] { return !IsWaiting(); });
    EXPECT_EQ(home->Spatial->Anchor(), Cell(70, 66));
    EXPECT_EQ(zebra->Spatial->Anchor(), Cell(72, 68));
    ExpectAgreement();
}

TEST_F(EmptyPark, ABabyGrowsUpWhileThePlayerHoldsItsHome) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra_baby"});
    });
    const GameEntityPointer home = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer baby = PlaceOne("zebra_baby", GameEntityType::Animals, {61, 61});
    Begin(std::make_shared<MoveEntityInputMode>(home));
    Hold({70, 66});
    LetGrowUp(baby);
    Confirm();
    game.Until("the answer", [this] { return !IsWaiting(); });
    EXPECT_EQ(home->Spatial->Anchor(), Cell(70, 66));
    EXPECT_EQ(Find(GameEntityType::Animals)->Spatial->Anchor(), Cell(71, 67));
    ExpectAgreement();
}

TEST_F(EmptyPark, WhoHasOutgrownTheirHomeMayStillMoveAboutInIt) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "giraffe_baby"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell cell : {Cell{61, 61}, Cell{62, 62}}) {
        PlaceOne("giraffe_baby", GameEntityType::Animals, cell);
    }
    for (const GameEntityPointer& baby : Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals)) {
        LetGrowUp(baby);
    }
    while (game.ClosePopup()) game.Wait(1);
    const GameEntityPointer giraffe = Find(GameEntityType::Animals);
    Move(giraffe, {61, 62});
    game.Until("the answer", [this] { return !IsWaiting(); });
    EXPECT_EQ(giraffe->Spatial->Anchor(), Cell(61, 62));
    ExpectAgreement();
}

TEST_F(EmptyPark, AnAnimalLetGoOnTheFenceSlipsInside) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const CellSet ground = Find(GameEntityType::Enclosures)->Spatial->OccupiedCells();
    auto& input = game.Service<InputManager>();
    const auto zebra = MakePlacementMode(Card("zebra"), false);
    Begin(zebra);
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

TEST_F(EmptyPark, ArrowsAndTheirKeysMoveByOneCellAndWhatLiesBesideThemIsGround) {
    const auto tree = MakePlacementMode(Card("tree_oak"), false);
    Begin(tree);
    Hold({60, 60});
    game.Step();
    const auto place = [&] { return *tree->OccupiedCells().begin(); };
    const Vector3 arrow{61.9F, 0, -60.5F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(arrow));
    EXPECT_EQ(place(), Cell(61, 60));
    game.Press(Engine::Key::Left);
    EXPECT_EQ(place(), Cell(60, 60));
    const Vector3 besideArrow{62.3F, 0, -61.2F};
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(besideArrow));
    EXPECT_EQ(place(), Cell(62, 61));
    for (int step = 0; step < 25; ++step) game.Press(Engine::Key::Up);
    EXPECT_EQ(place(), Cell(62, 50)) << "The edge of the park.";
    game.Wait(1);
    EXPECT_TRUE(game.Shows("ConfirmButton"));
}

TEST_F(EmptyPark, WhatCanNotStandThereSaysWhy) {
    using Reason = NotPlacableReason;
    using Reasons = std::vector<const Reason*>;
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "elephant", "penguin", "enclitem_savanna_feeding",
                      "enclitem_ice_toy", "tree_acacia_inside", "tree_palm_inside", "tree_oak"});
        auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
        home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, 6, 12));
    });
    PlaceOne("zebra", GameEntityType::Animals, {62, 62});
    PlaceOne("enclitem_savanna_feeding", GameEntityType::EnclosureObjects, {62, 66});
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
        const GameEntityPointer held = game.Service<IFactoryManager>().CreateNewEntityFromCard(card->Id, card->Type);
        held->Spatial->MoveTo(each.Place);
        EXPECT_EQ(reasonsOf(held), each.Expected) << each.Card << each.Place.ToString();
        if (card->Type == CardType::EnclosureDecoration) {
            EXPECT_EQ(home.ValidEnclosureDecorationCheck(*held), each.Expected.empty()) << each.Card;
        }
        held->EntityManager().RemoveEntity(held);
    }

    // Nobody comes from another home for the decoration alone: first the old one has to look after them.
    PlaceOne("tree_acacia_inside", GameEntityType::EnclosureDecorations, {62, 69});
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {80, 60});
    Place("zebra", {82, 62});
    game.Until("the answer", [this] { return !IsWaiting(); });
    const GameEntityPointer hungry = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals).at(1);
    hungry->Spatial->MoveTo(Cell{62, 64});
    EXPECT_EQ(reasonsOf(hungry), Reasons{&Reason::EnclosureDecorationWithNeeds});
    auto& needs = Engine::Need(hungry->GetModule<AnimalDataProvider>()).Data();
    needs.CurrentFood = needs.CurrentCare = needs.CurrentFun = 70;
    EXPECT_EQ(reasonsOf(hungry), Reasons()) << "Nobody can look after it before it needs something.";
}

TEST_F(EmptyPark, PlacesBesideABabyAreCountedForGrownAnimals) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "zebra_baby"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const auto& home = Engine::Need(Find(GameEntityType::Enclosures)->GetModule<EnclosureContainerModule>());
    PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    EXPECT_EQ(home.RoomForMoreAnimals(), 1);
    Place("zebra_baby", {62, 62});
    game.Until("the answer", [this] { return !IsWaiting(); });
    ASSERT_TRUE(home.HasBaby());
    EXPECT_EQ(home.RoomForMoreAnimals(), 0);
}

TEST_F(EmptyPark, AnAnimalWithoutAHomeIsPutBackWhenThePlayerBuildsNone) {
    Begin(MakePlacementMode(Card("zebra"), false));
    game.TapText("Not now");
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    ExpectAgreement();
}

TEST_F(EmptyPark, WhoHasStoredAnAnimalByMistakePutsItBack) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    const GameEntityPointer zebra = PlaceOne("zebra", GameEntityType::Animals, {61, 61});
    ReadPraise();
    RemoveFromPark(zebra);
    game.TapText("Put it back");
    game.Until("the zebra", [&] { return IsHeld("zebra") && game.Get<Button>("ConfirmButton").Usable(); });
}

TEST_F(EmptyPark, TheKeyboardPlacesWhatThePlayerHoldsAndPutsItBack) {
    const CardPointer tree = Card("tree_oak");
    const int copies = tree->Count();
    Begin(MakePlacementMode(tree, false));
    game.Press(Engine::Key::Return);
    game.Until("the next copy", [&] { return tree->Count() == copies - 1 && !IsWaiting() && IsHeld("tree_oak"); });
    ReadPraise();
    game.Press(Engine::Key::Escape);
    game.Wait(1);
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    EXPECT_FALSE(Core::PopupManager::Instance()->HasOpenPopup());
}

TEST_F(EmptyPark, WhoLacksAHomeForAnAnimalFindsItChosenInTheShop) {
    Begin(MakePlacementMode(Card("clownfish"), false));
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Expect("StateOccupied/Title", "Aquarium house");
}

TEST_F(EmptyPark, AMissingHomeIsBoughtAndBuiltWithOneTapMore) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"lion"}); });
    Begin(MakePlacementMode(Card("lion"), false));
    game.TapText("Savanna enclosure: 400");
    game.Until("the home", [this] { return IsHeld("enc_savanna_small"); });
    Confirm();
    game.Until("who waits for it", [this] { return IsHeld("lion"); });
}

TEST_F(EmptyPark, AHomeThatIsBoughtLateLeavesThePlayersHandsAlone) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"lion", "tree_oak"}); });
    Begin(MakePlacementMode(Card("lion"), false));
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "Payment.buyCard", .Seconds = 3});
    game.TapText("Savanna enclosure: 400");
    Begin(MakePlacementMode(Card("tree_oak"), false));
    game.Until("the home", [this] { return Card("enc_savanna_small")->Count() == 1; });
    EXPECT_TRUE(IsHeld("tree_oak"));
}

TEST_F(EmptyPark, TheTickStaysBelowTheFingerWhileFrogsMoveIntoTheirHouse) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"terrarium_house", "frog"}); });
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {60, 60});
    const CardPointer frog = Card("frog");
    const int copies = frog->Count();
    ASSERT_GT(copies, 2);
    Begin(MakePlacementMode(frog, false));
    game.Wait(3);
    const Engine::Vector3 tick = game.Find("ConfirmButton")->Position();
    for (int placed = 1; placed < 3; ++placed) {
        Confirm();
        game.Until("the next frog", [&] { return frog->Count() == copies - placed && game.Shows("ConfirmButton"); });
        game.Step(2);
        EXPECT_LT((game.Find("ConfirmButton")->Position() - tick).Length(), 5);
    }
}

TEST_F(EmptyPark, WhoeverIsPlacedComesUpWhereTheyCanLive) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_savanna_small", "zebra", "terrarium_house", "frog"});
    });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {52, 52});
    PlaceOne("terrarium_house", GameEntityType::EnclosureBuildings, {90, 52});
    for (const char* animal : {"zebra", "frog"}) {
        Begin(MakePlacementMode(Card(animal), false));
        EXPECT_TRUE(game.Get<Button>("ConfirmButton").Usable()) << animal;
        Cancel();
    }
}

TEST_F(EmptyPark, AnimalsStandApartWhereThereIsRoom) {
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"zebra"});
        auto& home = DevServer::Object(player, "park").at("enclosures").as_array().front().as_object();
        home["game_object_data"] = DevServer::ShapeText(DevServer::Rectangle(0, 0, 8, 8));
    });
    Begin(MakePlacementMode(Card("zebra"), false));
    constexpr size_t Zebras = 4;
    const auto zebras = [&] { return Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals); };
    for (size_t placed = 1; placed <= Zebras; ++placed) {
        Confirm();
        game.Until("the next one", [&] { return zebras().size() == placed + 1 && !IsWaiting(); });
    }
    Cancel();
    for (const GameEntityPointer& one : zebras()) {
        for (const GameEntityPointer& other : zebras()) {
            EXPECT_TRUE(one == other || one->Spatial->Anchor().Distance(other->Spatial->Anchor()) >= 2);
        }
    }
}

// In a small pen, beside its parents: it comes up in front of them, or goes there from behind their backs.
TEST_F(EmptyPark, ABabyIsSeen) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_jungle_small", "monkey", "monkey_baby"});
    });
    PlaceOne("enc_jungle_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("monkey", GameEntityType::Animals, {61, 62});
    PlaceOne("monkey", GameEntityType::Animals, {62, 61});
    const auto placing = MakePlacementMode(Card("monkey_baby"), false);
    Begin(placing);
    EXPECT_TRUE(placing->OccupiedCells().Contains({62, 62}));
    Hold({61, 61});
    Confirm();
    game.Until("the answer", [this] { return !IsWaiting(); });
    Cancel();  // Another one.
    const auto animals = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    const GameEntity& baby = **std::ranges::find(
        animals, Cell{61, 61}, [](const GameEntityPointer& animal) { return animal->Spatial->Anchor(); });
    const auto isInView = [&] {
        return std::ranges::none_of(animals, [&](const auto& other) {
            const Cell way = Seen(*other) - Seen(baby);
            return way == Cell{1, 1} || way == Cell{1, 0} || way == Cell{0, 1};
        });
    };
    int seconds = 0;
    game.Until("a baby that stays in view", [&] {
        game.Wait(1);
        seconds = isInView() ? seconds + 1 : 0;
        return seconds == 10;
    });
}

// They fill the place of two by two cells, but not the room up to its fence.
TEST_F(EmptyPark, FourSheepAreNoBallOfWool) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_grass_small", "sheep"}); });
    PlaceOne("enc_grass_small", GameEntityType::Enclosures, {60, 60});
    for (const Cell cell : CellSet(61, 61, 2, 2)) PlaceOne("sheep", GameEntityType::Animals, cell);
    const auto sheep = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    ASSERT_EQ(sheep.size(), 4U);
    game.Until("room between them", [&] {
        return std::ranges::all_of(sheep, [&](const auto& one) {
            return std::ranges::all_of(sheep, [&](const auto& other) {
                return one == other || (PlaceInView(*one) - PlaceInView(*other)).Length() > 2;
            });
        });
    });
}

// In a home that is full with the two of them, and also when one has been put behind the other.
TEST_F(EmptyPark, ACoupleWalksAboutSideBySide) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"enc_savanna_small", "lion"}); });
    PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    PlaceOne("lion", GameEntityType::Animals, {61, 61});
    PlaceOne("lion", GameEntityType::Animals, {62, 62});
    const auto lions = Park().EntityManager->GetEntitiesOfType(GameEntityType::Animals);
    const auto areSideBySide = [&] { return DistanceInView(Seen(*lions[0]), Seen(*lions[1])) >= 2; };
    game.Until("room for both", areSideBySide);
    const Vector3 before = PlaceInView(*lions[0]);
    game.Until("a walk", [&] { return (PlaceInView(*lions[0]) - before).Length() > 1; });
    game.Until("their return", areSideBySide);
}

TEST_F(EmptyPark, ALargeAnimalAsksForALargerEnclosure) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) {
        Give(player, {"enc_ice_small", "enc_ice_attachment", "mammoth"});
    });
    PlaceOne("enc_ice_small", GameEntityType::Enclosures, {60, 60});
    const auto& species = game.Service<IFactoryManager>().GetFactory<AnimalFactory>()->Templates;
    species.GetTemplateByType("mammoth")->RequiredSpace = 6;
    Begin(MakePlacementMode(Card("mammoth"), false));
    game.TapText("Build it");
    game.Until("the larger enclosure", [this] { return game.Shows("ConfirmButton"); });
    Confirm();
    game.Until("the mammoth's turn", [&] { return IsHeld("mammoth"); });
    game.Until("room for it", [&] { return game.Get<Button>("ConfirmButton").Usable(); });
}

TEST_F(EmptyPark, AnAnimalComesIntoTheHomeThatWasBoughtForIt) {
    Prepare([this](DevServer::JsonObject& player, DevServer::World&) { Give(player, {"zebra"}); });
    Begin(MakePlacementMode(Card("zebra"), false));
    game.TapText("To the shop");
    game.UntilShown("ShopWindow");
    game.Wait(1);
    game.Tap("ButtonBuy");
    game.Tap("BuyCardNotification/PopupButton");
    game.Until("the enclosure", [this] { return Card("enc_grass_small")->Count() > 0; });
    game.Wait(1);
    game.Tap("ButtonPlace");
    game.UntilGone("ShopWindow");
    Hold({60, 60});
    Confirm();
    game.Until("the zebra's turn", [&] { return IsHeld("zebra"); });
}

TEST_F(EmptyPark, AnAnimalComesIntoTheHomeThatWasBuiltForIt) {
    Begin(MakePlacementMode(Card("zebra"), false));
    game.TapText("Build it");
    game.UntilGone("StandardNotification");
    Hold({60, 60});
    game.Step(2);
    const Vector2 tick =
        Application::Current().GetInterface().GetCamera().WorldToScreen(game.Find("ConfirmButton")->Position());
    game.TapAt(tick);
    game.Until("the zebra's turn", [&] { return IsHeld("zebra"); });
    const int zebras = Card("zebra")->Count();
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
TEST_F(PlacementTest, ABabyGrowsUpInThePlayersHand) {
    const GameEntityPointer baby = Baby();
    GameEntity* home = baby->GetModule<IEnclosureObjectModule>()->EnclosureEntity();
    Begin(std::make_shared<MoveEntityInputMode>(baby));
    Hold(baby->Spatial->Anchor() + Cell{20, 0});
    LetGrowUp(baby);
    Hold({60, 60});
    EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());

    Begin(std::make_shared<MoveEntityInputMode>(home->shared_from_this()));
    game.Service<InputManager>().StopInputMode(InputModeStop::Cancel);
    ExpectAgreement();
}

TEST_F(PlacementTest, HeartsGreetABaby) {
    std::vector<EffectType> effects;
    auto token = game.Service<IMessageBus>().Subscribe<ShowEffectMessage>(
        &game.Service<InputManager>(), [&](const ShowEffectMessage& message) { effects.push_back(message.Effect); });
    Baby()->GetModule<ParkObjectDataProvider>()->CommitUpdate();
    token.Dispose();
    EXPECT_THAT(effects, testing::Contains(EffectType::BabyPlacementEffect));
}

TEST_F(EmptyPark, WhatIsBeingRemovedCanNotBeExtended) {
    const GameEntityPointer enclosure = PlaceOne("enc_savanna_small", GameEntityType::Enclosures, {60, 60});
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 0.5});
    RemoveFromPark(enclosure);
    const auto extension = MakePlacementMode(Card("enc_savanna_attachment"), false);
    Begin(extension);
    Hold({64, 60});
    EXPECT_FALSE(extension->CanConfirm());
    game.Until("it to go", [&] { return enclosure->Disposed(); });
    EXPECT_TRUE(extension->IsHotZone({64, 60}));
    Cancel();
    ExpectAgreement();
}

TEST_F(PlacementTest, NoCopyFollowsWhenThePlayerHasLeft) {
    const auto placeAnd = [&](const std::function<void()>& leave) {
        game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 3});
        Place("tree_oak", Free(1, 1));
        leave();
        game.Until("the answer", [this] { return !IsWaiting(); });
        game.Step();
        EXPECT_TRUE(game.Service<InputManager>().IsDefaultInputMode());
    };
    placeAnd([&] {
        game.TapText("Shop");
        game.UntilShown("ShopWindow");
    });
    game.Tap("ShopWindow/CloseButton");
    game.UntilGone("ShopWindow");
    placeAnd([&] { game.Service<IMessageBus>().Publish(SwitchToFriendParkMessage(&game.Service<InputManager>(), 1)); });
}

TEST_F(PlacementTest, ARefusalIsToldAlsoOverAWindow) {
    game.Server.AddFault({.Kind = FaultKind::Exception, .Call = "park.executeBatch"});
    const CardPointer oak = Card("tree_oak");
    Begin(MakePlacementMode(oak, false));
    Hold(Free(1, 1));
    game.Service<InputManager>().StopInputMode(InputModeStop::Confirm);
    Core::OpenView(game.Service<IMessageBus>(), "ShopWindow");
    game.Until(
        "the refusal", [&] { return game.ShowsText(oak->Translation() + ": that did not work out"); }, 5);
}

TEST_F(PlacementTest, ARestartEndsAPlacementThatNobodyAnswers) {
    const size_t before = InTheClient().size();
    game.Server.AddFault({.Kind = FaultKind::Delay, .Call = "park.executeBatch", .Seconds = 5});
    Begin(MakePlacementMode(Card("tree_oak"), false));
    Hold(Free(1, 1));
    Confirm();
    game.Restart();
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
