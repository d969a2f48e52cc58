/*
 * Runs three drawing helpers through stepped frames: one sets a widget's place in the drawing
 * order, one starts an effect on a tap and one shifts a picture within its widget. The tests build
 * their objects under the interface that the ScreenTest fixture has set up, let frames pass, and
 * read back a queue number, a playing state or pixels.
 */
#include "engine/widgets/AnimateUITexture.h"
#include "tests/ui/ScreenTest.h"
#include "ui/parts/PointerParticleSystemPlayer.h"
#include "ui/parts/RenderQueueModifier.h"

using namespace Engine;

namespace Verantis::Core {
namespace {

TEST_F(ScreenTest, AQueueFollowsThePanelAround) {
    // Without settings the queue lies one below Transparent; in front with an offset of 2 it lies
    // 1 + 2 = 3 above; a queue given as a number is taken as it is.
    const struct {
        const char* settings;
        int queue;
    } cases[] = {{"", Drawable::Transparent - 1},
                 {"inFront='true' queueOffset='2'", Drawable::Transparent + 3},
                 {"queue='4000'", 4000}};
    for (const auto& [settings, queue] : cases) {
        const std::string element = "<Panel><Space view='RenderQueueModifier' " + std::string(settings) + "/></Panel>";
        SceneObject& panel = application.GetLayouts().Read(element).Instantiate(application.GetInterface());
        Wait(0.1);
        const auto& modifier = Need(panel.GetBelow<RenderQueueModifier>());
        EXPECT_EQ(Need(modifier.Host().Get<Widget>()).RenderQueue(), queue) << settings;
        panel.Destroy();
    }
}

TEST_F(ScreenTest, ATapPlaysAnEffect) {
    Show<Widget>(R"(<Stack><Button name="Fountain" text="Fountain" align="center" view="PointerParticleSystemPlayer"
        click="PlayParticleSystem"/></Stack>)");
    SceneObject& fountain = Need(Find("Fountain"));
    Tap(fountain);  // Nothing to play yet.
    auto& water = fountain.AddChild("Water").Add<ParticleSystem>();
    // If it started by itself, the check before the second tap would prove nothing.
    water.PlayAtStart = false;
    Need(fountain.Get<PointerParticleSystemPlayer>()).ParticleSystemToPlay = &water;
    Wait(0.5);
    EXPECT_FALSE(water.Playing());
    Tap(fountain);
    EXPECT_TRUE(water.Playing());
}

TEST_F(ScreenTest, APictureWandersAndComesInAgain) {
    Picture halves(2, 1);  // Red and blue.
    // Four bytes make a pixel: red, green, blue and opacity.
    halves.Pixels = {std::byte{255}, std::byte{0}, std::byte{0},   std::byte{255},
                     std::byte{0},   std::byte{0}, std::byte{255}, std::byte{255}};
    SceneObject& object = application.GetInterface().Host().AddChild("clouds");
    auto& clouds = object.Add<AnimateUITexture>();
    clouds.SetSprite(Sprite::Whole(std::make_shared<Texture>("halves", halves, Texture::Detail::Full)));
    clouds.SetSize({400, 200});
    // Half the picture's width at a time, so red and blue change sides with one step and are back
    // after two.
    clouds.Step = {0.5F, 0};
    const auto redOnTheLeft = [&] {
        application.Step(1.0 / 30);
        const Picture screen = application.GetRenderer().Screenshot();
        // Middle row, 100 pixels left of the centre, which is well inside the left half of the 400
        // wide picture. Times four, the index points at the pixel's red byte.
        const size_t pixel = static_cast<size_t>(screen.Height / 2) * screen.Width + screen.Width / 2 - 100;
        return screen.Pixels[pixel * 4] > std::byte{127};
    };
    // Which colour comes first is left open; the test compares the frames with one another.
    const bool first = redOnTheLeft();
    EXPECT_NE(redOnTheLeft(), first);
    EXPECT_EQ(redOnTheLeft(), first);
}

}  // namespace
}  // namespace Verantis::Core
