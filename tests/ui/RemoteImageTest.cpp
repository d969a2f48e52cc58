/*
 * Asks for the same picture once a second while it does not arrive, and counts the downloads to
 * see how long a failed attempt holds back the next.
 */
#include "ui/parts/RemoteImage.h"

#include <gmock/gmock.h>

#include "core/Launch.h"
#include "core/ServiceLocator.h"
#include "engine/widgets/Image.h"
#include "tests/core/content/Content.h"

namespace Verantis::Core {
namespace {

// Buttons in the park show theirs each second.
TEST_F(ContentClientTest, APictureThatDoesNotComeIsTriedAgainAfterAMinute) {
    ContentClient client(data);
    ServiceLocator::Publish(&client.services);
    Launch::CdnUrl = "http://content/";
    client.Files["http://content/cat.png"] = "";
    auto& image = client.application.Scene.Add("Picture").Add<Engine::Image>();
    // Four steps of a quarter second follow each request, so showFor(50) makes 50 requests in 50
    // seconds.
    const auto showFor = [&](int seconds) {
        for (int second = 0; second < seconds; ++second) {
            RemoteImage::Show(image, "cat.png");
            for (int frame = 0; frame < 4; ++frame) client.application.Step(0.25);
        }
    };
    showFor(50);
    EXPECT_THAT(client.Downloads, testing::SizeIs(1));
    client.Files["http://content/cat.png"] = Engine::Picture(3, 2).EncodePng();
    // 50 and 20 seconds make 70, so the minute has passed once and a single new download is due.
    showFor(20);
    EXPECT_THAT(client.Downloads, testing::SizeIs(2));
    EXPECT_TRUE(image.GetSprite());
    Launch::CdnUrl.clear();
}

}  // namespace
}  // namespace Verantis::Core
