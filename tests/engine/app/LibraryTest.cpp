#include "engine/app/Library.h"

#include <gtest/gtest.h>

#include "engine/base/Clock.h"
#include "engine/device/Audio.h"
#include "tests/Folders.h"

namespace Engine {
namespace {

TEST(Library, UnloadsWhatNobodyHolds) {
    const Clock clock;
    const Audio audio(clock, Audio::Output::Silent);
    Library library(ContentFolder("builtin"), audio);
    const auto held = library.FindTexture("grounds.base");
    const std::weak_ptr<const Texture> texture = library.FindTexture("transition1");
    const std::weak_ptr<const AudioClip> sound = library.FindSound("kaching_sound");
    ASSERT_TRUE(held && !texture.expired() && !sound.expired());
    library.UnloadUnused();
    EXPECT_TRUE(texture.expired() && sound.expired());
    EXPECT_EQ(library.FindTexture("grounds.base"), held);
    EXPECT_TRUE(library.FindTexture("transition1"));
}

}  // namespace
}  // namespace Engine
