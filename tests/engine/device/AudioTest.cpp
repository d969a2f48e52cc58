/*
 * Checks sound playback against the game's clock and SDL_mixer's channels without a sound being
 * heard. Wave makes silent clips of a chosen length, and the fixture builds a scene with one
 * source on a silent output. Whether a source is playing follows from the time given to
 * BeginFrame, so the tests need not wait.
 */
#include "engine/device/Audio.h"

#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <cstring>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Scene.h"

namespace Engine {
namespace {

// So much silence as a WAV file: one channel, 8 bits, 8000 samples a second.
std::vector<std::byte> Wave(double seconds) {
    // The fields are ordered so that the compiler adds no padding: the struct has exactly the 44
    // bytes of a WAV header and can be copied as it is. The numbers must be little-endian, as they
    // are in memory on common machines.
    struct {
        char riff[4] = {'R', 'I', 'F', 'F'};
        uint32_t size = 0;
        char wave[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
        uint32_t formatSize = 16;
        uint16_t format = 1, channels = 1;
        uint32_t rate = 8000, bytesPerSecond = 8000;
        uint16_t blockSize = 1, bits = 8;
        char data[4] = {'d', 'a', 't', 'a'};
        uint32_t dataSize = 0;
    } header;
    header.dataSize = static_cast<uint32_t>(seconds * 8000);
    // Counts what follows this field: the header's 44 bytes without the first 8, and the samples.
    // Half a second gives 4000 samples and a size of 4036.
    header.size = header.dataSize + 36;
    // 8-bit samples are unsigned, so silence is the middle value 128 and not 0.
    std::vector<std::byte> file(sizeof header + header.dataSize, std::byte{128});
    std::memcpy(file.data(), &header, sizeof header);
    return file;
}

class AudioTest : public testing::Test {
protected:
    // The order matters: each member uses ones declared above it, and destruction runs the other
    // way round.
    Clock clock;
    Tasks tasks{clock};
    Scene scene{tasks};
    Audio audio{clock, Audio::Output::Silent};
    AudioSource& source = scene.Add("source").Add<AudioSource>(audio);
};

TEST_F(AudioTest, ASourceIsBusyForTheLengthOfItsClip) {
    source.Clip = audio.Decode("click", Wave(0.5));
    EXPECT_NEAR(source.Clip->Seconds(), 0.5, 0.01);
    EXPECT_FALSE(source.Playing());
    source.Play();
    EXPECT_TRUE(source.Playing());
    clock.BeginFrame(0.4);
    EXPECT_TRUE(source.Playing());
    audio.Pause(true);
    // These 10 seconds pass during the pause and do not count: 0.4 of 0.5 seconds are used up
    // before and after it, and the 0.2 below end the clip.
    clock.BeginFrame(10);
    audio.Pause(false);
    EXPECT_TRUE(source.Playing()) << "it goes on where it was";
    clock.BeginFrame(0.2);
    EXPECT_FALSE(source.Playing());

    // At double pitch the half second lasts 0.25, so 0.3 is enough to end it.
    source.Pitch = 2;
    source.Play();
    clock.BeginFrame(0.3);
    EXPECT_FALSE(source.Playing()) << "what is higher is shorter";
}

TEST_F(AudioTest, MusicGoesOnUntilItIsStoppedOrItsObjectGoes) {
    source.Clip = audio.Decode("music", Wave(0.5));
    source.Loop = true;
    source.Play(1);
    source.SetMuted(true);
    clock.BeginFrame(100);
    EXPECT_TRUE(source.Playing());
    // The source counts as stopped at once, without the clock moving on.
    source.Stop(1);
    EXPECT_FALSE(source.Playing());
    source.Play();
    source.Host().SetActive(false);
    EXPECT_FALSE(source.Playing());
}

TEST_F(AudioTest, AHerdIsNoLouderThanOneAnimal) {
    const AudioClipPointer call = audio.Decode("call", Wave(5)), answer = audio.Decode("answer", Wave(5));
    // Eight starts of one clip within a frame take a single channel; with the other clip that
    // makes 2.
    for (int animal = 0; animal < 8; ++animal) audio.PlayOnce(call);
    audio.PlayOnce(answer);
    EXPECT_EQ(Mix_Playing(-1), 2);
    // After a tenth of a second the same clip may sound again. The 5-second clips are still
    // running, so a third channel is in use.
    clock.BeginFrame(0.1);
    audio.PlayOnce(call);
    EXPECT_EQ(Mix_Playing(-1), 3);
}

TEST_F(AudioTest, IsSilentInTheBackground) {
    audio.PlayOnce(audio.Decode("call", Wave(5)));
    audio.Pause(true);
    EXPECT_EQ(Mix_Paused(-1), 1);
    audio.Pause(false);
    EXPECT_EQ(Mix_Paused(-1), 0);
}

TEST_F(AudioTest, ABrokenSoundIsOneLogLineAndSilence) {
    SetLogSilent(true);
    std::vector<std::string> lines;
    Connection listening =
        Logged().Connect([&](LogType, const std::string& text, const std::string&) { lines.push_back(text); });
    // These bytes have no header of a sound format. The failure is logged once, and using the
    // resulting clip twice afterwards must add no line.
    const std::vector<std::byte> broken(100, std::byte{7});
    source.Clip = audio.Decode("noise", broken);
    source.Play();
    audio.PlayOnce(source.Clip);
    listening.Disconnect();
    SetLogSilent(false);
    ASSERT_EQ(lines.size(), 1U);
    EXPECT_NE(lines[0].find("noise"), std::string::npos);
    EXPECT_FALSE(source.Playing());
}

}  // namespace
}  // namespace Engine
