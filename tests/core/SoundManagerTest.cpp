/*
 * Runs the sound manager inside a client and judges it by its log lines, by the state of the
 * background music and by what SDL_mixer reports. The fixture gives the manager two audio sources
 * and gathers the log lines that begin with "[Sound". NextFrame steps the client, then the
 * updater, and returns the lines of that frame alone. The tests of the music step the application
 * instead and look at the BackgroundMusic object in the scene.
 */
#include "core/SoundManager.h"

#include <SDL_mixer.h>
#include <gmock/gmock.h>

#include "core/Logger.h"
#include "engine/data/Settings.h"
#include "engine/device/Audio.h"
#include "engine/widgets/Services.h"
#include "tests/core/content/Content.h"

namespace Verantis::Core {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class SoundTest : public ContentClientTest {
protected:
    SoundTest() {
        // With two sources, the third of three sounds wanted at once finds none free.
        client.Get<ISoundManager>().SetAudioSource({&AddSource("first"), &AddSource("second")});
        Logger::LoggingMessage().Connect(&client.cache, [this](const LogEventArgs& entry) {
            if (entry.message.starts_with("[Sound")) diary.push_back(entry.message);
        });
    }
    Engine::AudioSource& AddSource(const std::string& name) {
        return client.application.Scene.Add(name).Add<Engine::AudioSource>(client.application.GetAudio());
    }
    std::vector<std::string> NextFrame() {
        diary.clear();
        client.Step();
        client.Get<IUpdater>().Update(0.03F);
        return diary;
    }
    ContentClient client{data};
    std::vector<std::string> diary;
};

TEST_F(SoundTest, PlaysOnFreeSources) {
    client.Load(
        R"(<resources><resource name="kaching_sound" loader="resources" type="sound" url="sounds/kaching_sound"/>
                   </resources>)");
    auto& sounds = client.Get<ISoundManager>();
    // The manager does its work in Update, so it has to be known to the updater. The interface
    // does not show that side of it, hence the cast.
    client.Get<IUpdater>().AddUpdatable(dynamic_cast<IUpdatable*>(&sounds));
    for (int time = 0; time < 3; ++time) sounds.PlaySound(Sounds::CollectMoney);
    const std::string playing = "[SoundManager] Now playing: kaching_sound";
    // PlaySound only queues: NextFrame empties the diary first, so these lines were written during
    // the frame and not by the calls above.
    EXPECT_THAT(NextFrame(), ElementsAre(playing, playing, "[Sound] Audiosource not found"));

    // Time for both sounds to end, so that their sources are free again.
    client.Step(100);
    sounds.PlaySound("unknown");
    sounds.PlaySound(Sounds::CollectMoney);
    // A missing clip ends the round for this frame. The valid sound queued behind it is not lost
    // but plays in the next one.
    EXPECT_THAT(NextFrame(), ElementsAre("[Sound] Audioclip not found - \"unknown\""));
    EXPECT_THAT(NextFrame(), ElementsAre(playing));

    sounds.PlaySound(Sounds::CollectMoney, 0.01F);
    EXPECT_THAT(NextFrame(), IsEmpty());
    // A negative value is refused by the call itself, not later in the frame.
    EXPECT_THROW(sounds.PlaySound("any", -1), std::out_of_range);
}

TEST_F(SoundTest, FollowsThePlayersSwitches) {
    SoundManager::AddToScene(client.Get<ISoundManager>());
    const auto& music = *client.application.Scene.Find("BackgroundMusic")->Get<Engine::AudioSource>();
    EXPECT_TRUE(music.Playing());
    Engine::Settings& settings = client.application.GetSettings();
    // Off first and then on again, so that both directions of the switches are seen.
    for (const bool on : {false, true}) {
        settings.SetNumber("tambm_sound", on ? 1 : 0);
        settings.SetNumber("tambm_music", on ? 1 : 0);
        // These two calls take no arguments; they go by the settings, which therefore have to be
        // written before.
        SoundManager::SetSound();
        SoundManager::SetMusic();
        EXPECT_EQ(music.Muted(), !on);
        client.Get<ISoundManager>().PlaySound("unknown");
        client.Get<IUpdater>().AddUpdatable(dynamic_cast<IUpdatable*>(&client.Get<ISoundManager>()));
        // The unknown sound serves as a probe: with sound on it gives one line about the missing
        // clip, and with sound off the request vanishes without a line.
        EXPECT_EQ(NextFrame().size(), on ? 1 : 0);

        // With -1, Mix_Playing counts all channels in use, so the difference shows whether the
        // button's sound got one.
        const int before = Mix_Playing(-1);
        Engine::PlaySound("button_01_sound");  // As buttons do.
        EXPECT_EQ(Mix_Playing(-1) - before, on ? 1 : 0);
    }
}

TEST_F(SoundTest, MusicStepsBackForFanfaresAndFadesWhenItIsSwitchedOff) {
    SoundManager::AddToScene(client.Get<ISoundManager>());
    // Goes in steps of a tenth of a second, so that a fade passes through its stages. With -1,
    // Mix_VolumeMusic reads the volume without changing it.
    const auto volumeAfter = [&](double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) client.application.Step(0.1);
        return Mix_VolumeMusic(-1);
    };
    const int usual = volumeAfter(1);
    Engine::PlaySound("button_01_sound");
    EXPECT_EQ(volumeAfter(0.5), usual);
    // The fanfare lowers the music, which the button's sound did not, and three seconds later the
    // volume is back.
    Engine::PlaySound("level_up_sound");
    EXPECT_LT(volumeAfter(0.5), usual);
    EXPECT_EQ(volumeAfter(3), usual);

    SoundManager::Switch(true, false);
    // Still audible after the first step and silent half a second later, so the music fades
    // instead of breaking off.
    EXPECT_GT(volumeAfter(0.1), 0);
    EXPECT_EQ(volumeAfter(0.5), 0);
}

TEST_F(SoundTest, PausesBetweenTwoPiecesOfMusic) {
    SoundManager::AddToScene(client.Get<ISoundManager>());
    auto& music = *client.application.Scene.Find("BackgroundMusic")->Get<Engine::AudioSource>();
    const auto secondsUntil = [&](bool plays) {
        int seconds = 0;
        // The limit ends the loop if the music never changes its state.
        for (; music.Playing() != plays && seconds < 1000; ++seconds) client.application.Step(1);
        return seconds;
    };
    const Engine::AudioClipPointer first = music.Clip;
    // A piece lasts longer than a minute, and more than five seconds of silence follow before the
    // next one.
    EXPECT_GT(secondsUntil(false), 60);
    EXPECT_GT(secondsUntil(true), 5);
    const Engine::AudioClipPointer second = music.Clip;
    EXPECT_NE(second, first);

    // From here on `music` refers to a destroyed object, which is why the clips were kept in
    // pointers of their own. The step lets the old object go before a new one of the same name is
    // added.
    music.Host().Destroy();
    client.application.Step(1);
    SoundManager::AddToScene(client.Get<ISoundManager>());
    const auto& next = *client.application.Scene.Find("BackgroundMusic")->Get<Engine::AudioSource>();
    EXPECT_NE(next.Clip, first) << "who plays often for a short time hears all of them";
    EXPECT_NE(next.Clip, second);
}

}  // namespace
}  // namespace Verantis::Core
