/*
 * Tests how a fodder card fills a feeding place in a played park. The first test seeds an empty
 * trough and two cards, then spends one card by a tap on the trough, and afterwards sends drop
 * messages that have to be refused with a reason. The second one starts without any enclosure
 * objects and follows the two buttons of the popup, to the placement of a feeding rack or to the
 * shop. The park data has to be edited inside Start, before the game plays it.
 */
#include "cards/ICardManager.h"
#include "cards/UseCard.h"
#include "devserver/Catalogue.h"
#include "devserver/ParkObjects.h"
#include "engine/draw/Camera.h"
#include "park/model/CameraMessages.h"
#include "park/objects/ChargeModule.h"
#include "park/objects/EnclosureContainerModule.h"
#include "park/placement/PlacementMessages.h"
#include "tests/park/PlayedPark.h"

namespace Verantis::Pavilo {
namespace {

using DragDropTest = PlayedPark;

TEST_F(DragDropTest, FodderFillsWhatRunsEmptyWhereItIsDropped) {
    Start([this](JsonObject& park, DevServer::World& world) {
        using DevServer::EnclosureObjects;
        const JsonObject& home = park.at("enclosures").as_array().front().as_object();
        // One cell inwards from the home's corner on both axes, so that the new trough doesn't lie
        // on the corner itself.
        const auto coordinate = [&](const char* name) { return static_cast<int>(DevServer::Whole(home, name)) + 1; };
        const auto& kind = DevServer::Prototypes(world).at(EnclosureObjects.Prototypes).as_array().front();
        JsonObject empty = DevServer::NewRecord(world, EnclosureObjects, kind.as_object(),
                                                {coordinate("cell_x"), coordinate("cell_y")});
        empty["charges"] = 0;
        DevServer::List(park, EnclosureObjects.Records).push_back(empty);
        JsonObject& player = LastPlayer(world);
        const int id = game.Service<ICardManager>().GetCardByName("fodder_small")->Id;
        // Replaces the whole library: with exactly two cards, the counts 2 and 1 below show
        // whether a drop has used one up.
        DevServer::List(DevServer::Object(player, "cards"), "library") = {JsonObject{{"id", id}, {"count", 2}}};
    });
    const CardPointer fodder = game.Service<ICardManager>().GetCardByName("fodder_small");
    auto& trough =
        First<ChargeModule>(GameEntityType::EnclosureObjects, [](auto& object) { return object.IsChargeable(); });
    const Cell place = trough.Owner->Spatial->Anchor();
    game.Service<IMessageBus>().Publish(FocusMessage(game.Find("MainMenu"), place));
    game.Wait(2);

    game.Drag("fodder_small_active/DragItem", {0, 250});  // Onto the street.
    EXPECT_FALSE(game.Shows("DragDropIcon"));
    EXPECT_EQ(fodder->Count(), 2);

    game.Tap("fodder_small_active/DragItem");
    EXPECT_TRUE(game.Shows("DragDropIcon"));
    EXPECT_TRUE(game.Shows("fodder_small_active/SelectedSprite"));
    // The tap needs a point on the screen, so the trough's cell goes through the camera of the
    // park layer.
    game.TapAt(Engine::Camera::Watching(Engine::Layer::Park)->WorldToScreen(place.ToVector3()));
    game.Until("a full trough", [&] { return !trough.IsChargeable(); });
    EXPECT_EQ(fodder->Count(), 1);
    EXPECT_FALSE(game.Shows("DragDropIcon"));

    // Sends the drop as a message to a cell, without a finger's way there that could miss the
    // home.
    const auto drop = [&](const GameEntity& home) {
        game.Service<IMessageBus>().Publish(DragDropMessage(game.Find("MainMenu"), fodder, home.Spatial->Anchor()));
    };
    // The home must have ground to drop on and no chargeable thing inside, or another reason could
    // show up.
    const auto& bare = First<EnclosureContainerModule>(GameEntityType::Enclosures, [](auto& home) {
        return !home.Owner->Spatial->OccupiedCells().Empty() &&
               home.template GetContainedModules<ChargeModule>().empty();
    });
    drop(*bare.Owner);
    game.Until("the reason", [&] { return game.ShowsText("There is no feeding place here"); });
    game.Tap("fodder_small_active/DragItem");
    game.Until("the reason", [&] { return game.ShowsTextWith("All of yours are still full enough"); });
    game.ClosePopup();
    // The trough was filled above, so this drop is refused and the last card stays.
    drop(*trough.Owner);
    game.Until("the reason", [&] { return game.ShowsText("There is still some left"); });
    EXPECT_EQ(fodder->Count(), 1);
}

// The button to tap, and the name of what has to show after it.
struct FodderWithoutPlace : PlayedPark, testing::WithParamInterface<std::pair<const char*, const char*>> {};

TEST_P(FodderWithoutPlace, SaysWhatItIsForAndLeadsToAFeedingPlace) {
    const auto [button, shown] = GetParam();
    Start([&](JsonObject& park, DevServer::World& world) {
        DevServer::List(park, DevServer::EnclosureObjects.Records).clear();
        const int rack = game.Service<ICardManager>().GetCardByName("enclitem_savanna_feeding")->Id;
        // With one rack in the library the popup offers to place it, with none it leads to the
        // shop. The std::string makes this a comparison of text, not of two pointers.
        const int owned = button == std::string("Place") ? 1 : 0;
        DevServer::List(DevServer::Object(LastPlayer(world), "cards"),
                        "library") = {JsonObject{{"id", rack}, {"count", owned}}};
    });
    UseCard(game.Find("MainMenu"), game.Service<ICardManager>().GetCardByName("fodder_small"), false);
    game.TapText(button);
    game.UntilShown(shown);
}

INSTANTIATE_TEST_SUITE_P(EachWay, FodderWithoutPlace,
                         testing::Values(std::pair("Place", "PlacementButtonProvider/ConfirmButton"),
                                         std::pair("To the shop", "ShopWindow")));

}  // namespace
}  // namespace Verantis::Pavilo
