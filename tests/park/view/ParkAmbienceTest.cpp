/*
 * Listens to a started game: wind plays while the park is in view, animals call now and then, and
 * opening the shop ends the wind.
 */
#include "park/view/ParkAmbience.h"

#include <gmock/gmock.h>

#include "engine/app/Application.h"
#include "engine/device/Audio.h"
#include "tests/Game.h"

namespace Verantis::Pavilo {
namespace {

TEST(ParkAmbienceTest, IsHeardWhileNothingCoversThePark) {
    Game game;
    game.Start();
    auto& ambience = Engine::Need(Engine::Application::Current().Scene.FindComponent<ParkAmbience>());
    const auto& wind = Engine::Need(ambience.Host().Get<Engine::AudioSource>());
    game.Until("wind", [&] { return wind.Playing(); });

    // Collects clip names in the order they start, so a sound that follows itself shows up as two
    // equal neighbours.
    std::vector<std::string> voices;
    Engine::Application::Current().GetAudio().Started.Connect(
        &ambience, [&](const Engine::AudioClip& clip) { voices.push_back(clip.Name()); });
    game.Wait(120);
    EXPECT_EQ(std::ranges::adjacent_find(voices), voices.end()) << "nobody speaks twice in a row";
    EXPECT_THAT(voices, testing::Contains(testing::AnyOf("penguin_sound", "monkey_sound", "elephant_sound")));

    game.TapText("Shop");
    game.Until("silence", [&] { return !wind.Playing(); });
}

}  // namespace
}  // namespace Verantis::Pavilo
