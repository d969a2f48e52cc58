#include "park/view/ParkAmbience.h"

#include <gtest/gtest.h>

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
    game.TapText("Shop");
    game.Until("silence", [&] { return !wind.Playing(); });
}

}  // namespace
}  // namespace Verantis::Pavilo
