/*
 * Tests which signs the layer puts up over the park and who gets a tap near them. A test adds
 * objects with a PinModule, shows pins on them, and lets a frame pass in Stands before it asks
 * where a sign is. Taps reach the layer as HitTestMessage on the bus, or directly through Claims
 * and ReachesAnimal. The layer remembers recent taps, so the frames between two of them are part
 * of what is tested.
 */
#include "park/view/pins/PinLayer.h"

#include <gtest/gtest.h>

#include "core/ServiceLocator.h"
#include "park/definitions/GameEntityFactory.h"
#include "park/model/CameraMessages.h"
#include "park/model/RenderModules.h"
#include "park/model/SpatialModule.h"
#include "park/view/VisualElementComponent.h"
#include "tests/park/view/ParkScene.h"
#include "ui/popups/TapShield.h"

namespace Verantis::Pavilo {
namespace {

class PinLayerTest : public testing::Test {
protected:
    PinLayerTest() { layer.Show(&scene.park, *scene.view); }
    // The module belongs to its entity, which the park keeps alive; the reference is good until
    // the entity is removed.
    PinModule& Add(const char* name, float x, float y) {
        return scene.AddObject(name, x, y)->AddModule<PinModule>(&bus, Engine::Vector2(), PinBase::Standard);
    }
    // The frame lets the layer react to pins that were just shown or hidden. It also moves time on
    // by a thirtieth of a second. No middle means that the object has no sign of its own at the
    // moment.
    bool Stands(const PinModule& pins) {
        scene.Step();
        return layer.MiddleOf(*pins.Owner).has_value();
    }
    // Needs a standing sign, as the middle is used without a check; call Stands first. The
    // distance is in units of the park.
    bool Hits(const PinModule& pins, float below) {  // The middle of its sign.
        return HitsAt(*layer.MiddleOf(*pins.Owner) - Engine::Vector3{0, below, 0});
    }
    // The result is a local variable read right after Publish, so the layer has to answer within
    // that call.
    bool HitsAt(Engine::Vector3 place) {
        HitTestResult result;
        bus.Publish(HitTestMessage(&layer, {place, {0, 0, 1}}, result));
        return result.Handled;
    }

    // The scene comes first because it publishes the services from which the bus is fetched, and
    // the layer is added to its application.
    ParkScene scene;
    Core::IMessageBus& bus = *Core::Service<Core::IMessageBus>();
    PinLayer& layer = scene.application.Scene.Add("pins").Add<PinLayer>();
};

// All four objects stand so close that one sign has to do. Between equals the first keeps it;
// otherwise "build" goes before "collect" and "collect" before "water". As pins are hidden one by
// one, the sign passes down the same order until the second tree gets its turn.
TEST_F(PinLayerTest, OneSignStandsForThoseThatItWouldCover) {
    PinModule& first = Add("tree_oak", 10, 10);
    PinModule& second = Add("tree_oak", 11, 10);
    PinModule& shop = Add("food_stall", 10, 10);
    first.ShowPin("water");
    second.ShowPin("water");
    EXPECT_TRUE(Stands(first));
    EXPECT_FALSE(Stands(second));
    shop.ShowPin("collect");
    EXPECT_TRUE(Stands(shop));
    EXPECT_FALSE(Stands(first)) << "Plants can wait.";
    PinModule& site = Add("toilet", 11, 10);
    site.ShowPin("build");
    EXPECT_TRUE(Stands(site)) << "A hammer has just been promised.";
    EXPECT_FALSE(Stands(shop));
    site.HidePin("build");
    EXPECT_TRUE(Stands(shop));
    shop.HidePin("collect");
    EXPECT_TRUE(Stands(first));
    first.HidePin("water");
    EXPECT_TRUE(Stands(second));
}

TEST_F(PinLayerTest, ATroughCallsBeforeTheAnimalsThatItServes) {
    PinModule& animal = Add("tree_oak", 10, 10);
    // Both objects are oaks with the same pin, so the base alone makes the difference: Variant1
    // goes before Standard.
    PinModule& trough =
        scene.AddObject("tree_oak", 11, 10)->AddModule<PinModule>(&bus, Engine::Vector2(), PinBase::Variant1);
    animal.ShowPin("feed");
    EXPECT_TRUE(Stands(animal));
    trough.ShowPin("feed");
    EXPECT_TRUE(Stands(trough));
    EXPECT_FALSE(Stands(animal));
}

TEST_F(PinLayerTest, ARowOfTapsOpensAWindowOnlyWhereItIsMeant) {
    PinModule& lion = Add("lion", 10, 10);
    PinModule& station = Add("food_stall", 16, 10);
    // The order of showing counts: the first tap takes "feed", and the second finds
    // "breed_sign_n", which opens a window.
    for (const char* pin : {"feed", "breed_sign_n"}) lion.ShowPin(pin);
    station.ShowPin("breed_sign_n");
    ASSERT_TRUE(Stands(lion) && Stands(station));
    EXPECT_TRUE(Hits(lion, 0));
    ASSERT_TRUE(Stands(lion));
    // Just one frame after the first tap, the second is taken without effect: the pin stays, and
    // the window stays closed.
    EXPECT_TRUE(Hits(lion, 0)) << "Nobody else shall take it.";
    EXPECT_FALSE(lion.VisiblePins().empty()) << "It has come up below the finger.";
    // The first round steps no frames and the second a full second. A tap 0.9 units off the
    // station is refused in both, though the row of taps is still fresh in the first.
    for (const int second : {0, 1}) {
        scene.Step(30 * second);
        EXPECT_FALSE(Hits(station, 0.9F)) << "The finger was for somebody beside it.";
    }
    int shields = 0;
    bus.Subscribe<Core::ShieldTapsMessage>(&layer, [&](const auto&) { ++shields; });
    EXPECT_TRUE(Hits(station, 0));
    EXPECT_TRUE(station.VisiblePins().empty());
    EXPECT_EQ(shields, 1) << "The next tap may be for another sign, and would buy something in the window.";
}

TEST_F(PinLayerTest, WhoeverCaresForAnimalsMeansThemRatherThanAWindow) {
    PinModule& home = Add("lion", 10, 10);
    PinModule& lion = Add("lion", 12, 10);
    scene.LookAt(10, 10, 28);  // From afar a finger covers both signs.
    home.ShowPin("breed_sign_n");
    for (const char* pin : {"feed", "clean"}) lion.ShowPin(pin);
    ASSERT_TRUE(Stands(home) && Stands(lion));
    const Engine::Vector3 heart = *layer.MiddleOf(*home.Owner);
    // This place lies at 40 percent of the way to the lion and so is nearer to home, yet the
    // lion's two pins are taken first.
    const Engine::Vector3 atItsEdge = heart + (*layer.MiddleOf(*lion.Owner) - heart) * 0.4F;
    EXPECT_TRUE(HitsAt(atItsEdge));
    scene.Step(30);
    EXPECT_TRUE(HitsAt(atItsEdge));
    EXPECT_TRUE(lion.VisiblePins().empty());
    // No time has passed since the last tap, so even the middle of home's sign swallows this one
    // and keeps its pin. A second later a tap at the edge is enough.
    EXPECT_TRUE(HitsAt(heart));
    EXPECT_FALSE(home.VisiblePins().empty()) << "A quick tap was for the lion, who has walked on.";
    scene.Step(30);
    EXPECT_TRUE(HitsAt(atItsEdge));
    EXPECT_TRUE(home.VisiblePins().empty()) << "Nobody else is there any more.";

    home.ShowPin("breed_sign_n");
    lion.ShowPin("feed");
    // Three seconds end the row of taps. Now both have a pin again, and the exact hit goes to home
    // although the lion also has a wish.
    scene.Step(90);
    EXPECT_TRUE(HitsAt(heart));
    EXPECT_TRUE(home.VisiblePins().empty()) << "It was hit exactly.";
}

TEST_F(PinLayerTest, ASignWinsOverAWishThatWalksBy) {
    PinModule& till = Add("food_stall", 10, 10);
    till.ShowPin("collect");
    ASSERT_TRUE(Stands(till));
    const Engine::Vector3 sign = *layer.MiddleOf(*till.Owner);
    // A claim is more than a question: it takes the pin as well, as the check of VisiblePins below
    // shows. The order of the calls therefore matters. At 3 units the first claim fails, but after
    // the hit at 0.9 the same place is claimed though no pin is left.
    const auto claims = [&](float above) { return layer.Claims({sign + Engine::Vector3{0, above, 0}, {0, 0, 1}}); };
    EXPECT_FALSE(claims(3));
    EXPECT_TRUE(claims(0.9F));
    EXPECT_TRUE(till.VisiblePins().empty());
    EXPECT_TRUE(claims(3)) << "It is one of a row of taps.";
}

TEST_F(PinLayerTest, ATapIsForTheOldestPin) {
    PinModule& pins = Add("lion", 10, 10);
    pins.ShowPin("feed");
    pins.ShowPin("clean");
    ASSERT_TRUE(Stands(pins));
    const auto tap = [&] {
        const bool isHit = Hits(pins, 0);
        // The frame lets the layer move on to the next pin before the sign is asked for its middle
        // again.
        scene.Step();
        return isHit;
    };
    EXPECT_TRUE(tap());
    EXPECT_EQ(pins.VisiblePins(), std::vector<std::string>{"clean"});
    EXPECT_TRUE(tap());
    EXPECT_FALSE(Stands(pins));
}

TEST_F(PinLayerTest, AFingerMayMissTheMiddleOfASignBy22Points) {
    PinModule& pins = Add("lion", 10, 10);
    // The way is in pixels of the screen: the middle is projected, shifted there and brought back
    // into the world. The pin is shown anew because a hit takes it away.
    const auto hits = [&](Engine::Vector2 way) {
        scene.Step(60);  // Otherwise it is a row of taps.
        pins.ShowPin("feed");
        EXPECT_TRUE(Stands(pins));
        const Engine::Vector2 middle = scene.camera->WorldToScreen(*layer.MiddleOf(*pins.Owner));
        return HitsAt(scene.camera->ScreenToWorld(middle + way));
    };
    struct Screen {
        int Width, Height;
        Engine::DeviceKind Device;
        // Used here to turn points into pixels; the layer itself is given just the size of the
        // renderer and the kind of device.
        float PixelsPerPoint;
    };
    for (const Screen& screen : {Screen{844, 390, Engine::DeviceKind::Desktop, 1},
                                 {1280, 800, Engine::DeviceKind::Desktop, 1},
                                 {2532, 1170, Engine::DeviceKind::Phone, 3}}) {
        SCOPED_TRACE(screen.Width);
        scene.application.GetRenderer().Resize(screen.Width, screen.Height);
        scene.application.Device.Kind = screen.Device;
        // Goes back to the near view, since the round before ended with the far one.
        scene.LookAt(10, 10, 8);
        for (const Engine::Vector2 way : {Engine::Vector2{-1, 0}, {1, 0}, {0, 1}, {0, -1}}) {
            // On the phone 22 points are 66 pixels and have to hit, while 45 points are 135 pixels
            // and have to miss, in all four directions.
            EXPECT_TRUE(hits(way * (22 * screen.PixelsPerPoint)));
            EXPECT_FALSE(hits(way * (45 * screen.PixelsPerPoint)));
        }
        // From farther away the same finger covers more of the park, so a limit in units has to
        // hold too: 1.2 units beside the middle is a miss.
        scene.LookAt(10, 10, 20);
        EXPECT_FALSE(hits({0, -1.2F * scene.camera->PixelsPerUnit(screen.Height)})) << "That is for the lion.";
    }
}

TEST_F(PinLayerTest, ARowOfTapsAlsoHitsWhoHasWalkedOn) {
    PinModule& pins = Add("lion", 10, 10);
    const auto hits = [&](float below) {
        pins.ShowPin("feed");
        EXPECT_TRUE(Stands(pins));
        return Hits(pins, below);
    };
    // The same distance misses before the exact hit and counts after it, as just a frame lies
    // between the taps.
    EXPECT_FALSE(hits(0.9F));
    EXPECT_TRUE(hits(0));
    EXPECT_TRUE(hits(0.9F));
}

TEST_F(PinLayerTest, ASignIsStillHitWhereItStoodAMomentAgo) {
    PinModule& pins = Add("lion", 10, 10);
    pins.ShowPin("feed");
    ASSERT_TRUE(Stands(pins));
    const Engine::Vector3 before = *layer.MiddleOf(*pins.Owner);
    // The old place still takes a tap one second after the lion left, but not after six.
    for (const int seconds : {1, 6}) {
        pins.Owner->Spatial->MoveTo(Cell{14, 10});
        scene.Step(30 * seconds);
        EXPECT_EQ(HitsAt(before), seconds == 1);
        // The second round needs the first state again: the pin, which the hit has taken, the old
        // cell, and six seconds for earlier taps and places to be forgotten.
        pins.ShowPin("feed");
        pins.Owner->Spatial->MoveTo(Cell{10, 10});
        scene.Step(180);
    }
}

// Makes an entity count as an animal by giving the type name of animals as its template name. The
// entities of the scene do not get this by themselves.
struct AnimalKind : Engine::Object, ITemplateNameProviderModule {
    std::string_view TemplateName() const override { return GameEntityType::Animals.TypeString; }
};

TEST_F(PinLayerTest, ATapAtTheGroundIsForTheAnimalThatHasWalkedOn) {
    // Puts up one object, taps to the right of its sign and removes it again, so that the next
    // call finds the cell free. The module must not be used after the removal.
    const auto reaches = [this](const char* name, const char* pin, float beside) {
        PinModule& pins = Add(name, 10, 10);
        if (name == std::string("lion")) pins.Owner->AddModule<AnimalKind>();
        pins.ShowPin(pin);
        EXPECT_TRUE(Stands(pins)) << name;
        const Engine::Vector3 right = VisualElementComponent::ToTheRight();
        const Engine::Vector3 place = *layer.MiddleOf(*pins.Owner) + right * beside;
        const bool isReached = layer.ReachesAnimal({place, {0, 0, 1}});
        // Being reached also takes the pin; a miss leaves it.
        EXPECT_EQ(pins.VisiblePins().empty(), isReached) << name;
        scene.park.RemoveEntity(pins.Owner->shared_from_this());
        return isReached;
    };
    // The limit lies between 1.4 and 2 units. The other two cases fail even at 0.9, one because of
    // its pin and the other because it is no animal.
    EXPECT_TRUE(reaches("lion", "feed", 1.4F));
    EXPECT_FALSE(reaches("lion", "feed", 2));
    EXPECT_FALSE(reaches("lion", "breed_sign_n", 0.9F)) << "It opens a window.";
    EXPECT_FALSE(reaches("food_stall", "collect", 0.9F)) << "It stands still.";
}

TEST_F(PinLayerTest, WhoeverIsAtWorkAndMissesASignWantsNoMenu) {
    PinModule& first = Add("lion", 10, 10);
    PinModule& next = Add("lion", 14, 10);
    for (PinModule* pins : {&first, &next}) pins->ShowPin("feed");
    ASSERT_TRUE(Stands(first) && Stands(next));
    // Taps below the second sign and reports whether the layer calls it a miss. The same 0.9 units
    // give no miss before the first sign was hit and one after it; 3 units are too far to have
    // meant the sign.
    const auto wantsNone = [&](float below) {
        HitTestResult result;
        const Engine::Vector3 place = *layer.MiddleOf(*next.Owner) - Engine::Vector3{0, below, 0};
        bus.Publish(HitTestMessage(&layer, {place, {0, 0, 1}}, result));
        return result.MissesSign;
    };
    EXPECT_FALSE(wantsNone(0.9F));
    EXPECT_TRUE(Hits(first, 0));
    scene.Step(60);
    EXPECT_TRUE(wantsNone(0.9F)) << "right beside it, two seconds later";
    EXPECT_FALSE(wantsNone(3));
}

TEST_F(PinLayerTest, WhoWalksAwayHasALargerSign) {
    const GameEntityPointer magician = GameEntityFactory::Create("npc_magician", RenderLayer::Agent);
    auto& pins = magician->AddModule<PinModule>(&bus, Engine::Vector2(), PinBase::NpcStar);
    // The factory takes no position, so the cell is set before the park gets the entity.
    magician->Spatial->MoveTo(Cell{10, 10});
    scene.park.AddEntity(magician);
    pins.ShowPin(PinBase::NpcStar);
    ASSERT_TRUE(Stands(pins));
    // It is the first tap, so no row of taps helps: a lion with a standard base is missed at this
    // distance.
    EXPECT_TRUE(Hits(pins, 0.9F));
}

TEST_F(PinLayerTest, SignsOutsideTheViewWaitForThePlayer) {
    PinModule& far = Add("tree_oak", 100, 10);
    far.ShowPin("water");
    EXPECT_FALSE(Stands(far));
    // The pin has stayed on its module all the time; moving the camera is enough to bring up its
    // sign.
    scene.LookAt(100, 10, 8);
    EXPECT_TRUE(Stands(far));
}

}  // namespace
}  // namespace Verantis::Pavilo
