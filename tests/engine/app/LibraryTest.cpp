/*
 * Checks when the library lets go of textures and sounds. UnloadUnused drops what nobody else
 * holds, and a later search loads it again. Textures adopted together are kept on the device as a
 * group while one of them is still drawn. A silent audio output and a software renderer make a
 * sound card and a window unnecessary.
 */
#include "engine/app/Library.h"

#include <SDL.h>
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
    // Weak pointers watch the texture and the sound without holding them, so they show when the
    // library has dropped its own.
    const std::weak_ptr<const Texture> texture = library.FindTexture("transition1");
    const std::weak_ptr<const AudioClip> sound = library.FindSound("kaching_sound");
    ASSERT_TRUE(held && !texture.expired() && !sound.expired());
    library.UnloadUnused();
    EXPECT_TRUE(texture.expired() && sound.expired());
    EXPECT_EQ(library.FindTexture("grounds.base"), held);
    EXPECT_TRUE(library.FindTexture("transition1"));
}

TEST(Library, KeepsPicturesOfAnAnimalWhileOneOfThemIsSeen) {
    const Clock clock;
    const Audio audio(clock, Audio::Output::Silent);
    Library library(ContentFolder("builtin"), audio);
    const std::unique_ptr<SDL_Surface, decltype(&SDL_FreeSurface)> screen(
        SDL_CreateRGBSurfaceWithFormat(0, 8, 4, 32, SDL_PIXELFORMAT_RGBA32), &SDL_FreeSurface);
    // Draws into the surface above, which is declared first so that it outlives the renderer.
    const std::shared_ptr<SDL_Renderer> device(SDL_CreateSoftwareRenderer(screen.get()), &SDL_DestroyRenderer);
    const std::string file = Picture(1024, 1024).EncodePng();
    const auto standing = std::make_shared<const Texture>("standing", file);
    const auto yawning = std::make_shared<const Texture>("yawning", file);
    library.AdoptTogether({standing, yawning});

    const SDL_Texture* sharp = yawning->OnDevice(device, 1);
    // Three rounds in which standing alone is drawn. Without the group, yawning would count as
    // unused.
    for (int time = 0; time < 3; ++time) {
        standing->OnDevice(device, 1);
        library.UnloadUnused();
    }
    EXPECT_EQ(yawning->OnDevice(device, 1, true), sharp);
    // Now neither is drawn between the calls, so the group is given up and yawning gets a new
    // texture on the device.
    for (int time = 0; time < 2; ++time) library.UnloadUnused();
    EXPECT_NE(yawning->OnDevice(device, 1, true), sharp);
}

}  // namespace
}  // namespace Engine
