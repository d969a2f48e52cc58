/*
 * Lets a control's particles play every two seconds and checks that a modal overlay holds them
 * back until it is gone.
 */
#include "ui/parts/LightChaserComponent.h"

#include "tests/ui/ScreenTest.h"
#include "ui/windows/Navigate.h"

using namespace Engine;
using namespace Verantis::Core;

TEST_F(ScreenTest, AControlSparklesWhileNothingCoversIt) {
    Show<Widget>(R"(<Stack><MenuButton name="Offer" icon="icon_sale" text="Offer" align="center"
        view="LightChaserComponent" repeatTime="2"/></Stack>)");
    const auto& sparkles = Need(Find("Offer")->GetBelow<ParticleSystem>());
    Wait(1);
    EXPECT_FALSE(sparkles.Playing());
    Wait(1.5);
    EXPECT_TRUE(sparkles.Playing());
    bus->Publish(ToggleOverlayMessage(&services, true, WindowMode::FullyModal));
    // Longer than one repeat, so a timer that simply ran on would have started the sparkles under
    // the overlay.
    Wait(3);
    EXPECT_FALSE(sparkles.Playing());
    bus->Publish(ToggleOverlayMessage(&services, false, WindowMode::FullyModal));
    Wait(0.8);
    EXPECT_TRUE(sparkles.Playing());
}
