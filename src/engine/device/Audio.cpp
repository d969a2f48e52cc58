#include "engine/device/Audio.h"

#include <SDL.h>
#include <SDL_mixer.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <limits>
#include <span>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"

namespace Engine {

namespace {

constexpr int Rate = 44100;
constexpr int SamplesAhead = 512;  // A tap is heard at once: within a few hundredths of a second.
constexpr int ChannelCount = 32;
constexpr int MusicChannel = ChannelCount;  // The mixer keeps it apart.

void SayNothing(const char*, int, const char*, int, const char*, ...) {}

// The library below SDL writes to the console what it has tried. That there is no sound the game says itself.
void SilenceAlsa() {
    void* library = SDL_LoadObject("libasound.so.2");
    void* setHandler = library ? SDL_LoadFunction(library, "snd_lib_error_set_handler") : nullptr;
    if (setHandler) reinterpret_cast<int (*)(decltype(&SayNothing))>(setHandler)(&SayNothing);
}

bool OpenMixer() {
    if (Mix_OpenAudioDevice(Rate, AUDIO_S16SYS, 2, SamplesAhead, nullptr, 0) == 0) return true;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);  // So that another driver can be tried.
    return false;
}

// The dummy driver plays into the void, at the same pace.
void ChooseDummyDriver() { SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE); }

// The library turns Ctrl-C into an event, which nobody reads without a window.
void LeaveSignalsAlone() { SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1"); }

// The mixer plays everything at one speed.
std::shared_ptr<Mix_Chunk> AtPitch(const Mix_Chunk& chunk, float pitch) {
    using Frame = std::array<int16_t, 2>;
    const std::span source(reinterpret_cast<const Frame*>(chunk.abuf), chunk.alen / sizeof(Frame));
    const auto count = static_cast<size_t>(static_cast<float>(source.size()) / pitch);
    const auto frames = std::make_shared<std::vector<Frame>>(count);  // They live as long as what is returned.
    for (size_t index = 0; index < count; ++index) {
        const double place = static_cast<double>(index) * pitch;
        const auto before = std::min(static_cast<size_t>(place), source.size() - 1);
        const auto after = std::min(before + 1, source.size() - 1);
        for (size_t side = 0; side < 2; ++side) {
            const double value = std::lerp(source[before][side], source[after][side], place - std::floor(place));
            (*frames)[index][side] = static_cast<int16_t>(std::lround(value));
        }
    }
    auto* bytes = reinterpret_cast<Uint8*>(frames->data());
    Mix_Chunk* bent = Mix_QuickLoad_RAW(bytes, static_cast<Uint32>(count * sizeof(Frame)));
    return {bent, [frames](Mix_Chunk* each) { Mix_FreeChunk(each); }};
}

int ToMixerVolume(float volume) { return static_cast<int>(std::clamp(volume, 0.0F, 1.0F) * MIX_MAX_VOLUME); }
int ToMilliseconds(float seconds) { return static_cast<int>(seconds * 1000); }

}  // namespace

AudioClip::~AudioClip() {
    if (streamed) {
        Mix_FreeMusic(static_cast<Mix_Music*>(samples));
    } else {
        Mix_FreeChunk(static_cast<Mix_Chunk*>(samples));
    }
}

// The last step before the loudspeaker: what stops in the midst of a wave would click.
struct Audio::Fader {
    std::atomic<bool> IsOpen = true;

    static void Pass(void* self, Uint8* stream, int length) {
        static_cast<Fader*>(self)->Pass({reinterpret_cast<int16_t*>(stream), length / sizeof(int16_t)});
    }

private:
    void Pass(std::span<int16_t> samples) {
        constexpr float Step = 1.0F / (2 * SamplesAhead);  // From one end to the other while these are played.
        const float goal = IsOpen ? 1 : 0;
        if (share == 1 && goal == 1) return;
        for (int16_t& sample : samples) {
            share = std::clamp(goal, share - Step, share + Step);
            sample = static_cast<int16_t>(static_cast<float>(sample) * share);
        }
    }
    float share = 1;
};

Audio::Audio(const Clock& clock, Output output)
    : clock(clock), fader(std::make_unique<Fader>()), channels(ChannelCount + 1) {
    if (output == Output::Silent) {
        ChooseDummyDriver();
        LeaveSignalsAlone();
    }
    SilenceAlsa();
    if (!OpenMixer()) {
        Log("There is no sound device: " + std::string(SDL_GetError()));
        ChooseDummyDriver();
        OpenMixer();
    }
    Mix_AllocateChannels(ChannelCount);
    Mix_SetPostMix(&Fader::Pass, fader.get());
}

Audio::~Audio() {
    Mix_HaltChannel(-1);
    Mix_HaltMusic();
    channels.clear();
    Mix_SetPostMix(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

// Most sounds of the game are never heard: they are only looked at.
AudioClipPointer Audio::Decode(std::string name, std::span<const std::byte> file) const {
    SDL_RWops* reader = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
    Mix_Music* sound = reader ? Mix_LoadMUS_RW(reader, 1) : nullptr;
    if (!sound) LogWarning("Sound \"" + name + "\" cannot be read: " + SDL_GetError());
    AudioClipPointer clip(new AudioClip(std::move(name), nullptr, sound ? Mix_MusicDuration(sound) : 0));
    if (sound) clip->file.assign(reinterpret_cast<const char*>(file.data()), file.size());
    Mix_FreeMusic(sound);
    return clip;
}

AudioClipPointer Audio::Stream(std::string name, const std::string& file) const {
    Mix_Music* music = Mix_LoadMUS(file.c_str());
    if (!music) LogWarning("Sound \"" + name + "\" cannot be read: " + SDL_GetError());
    return AudioClipPointer(new AudioClip(std::move(name), music, music ? Mix_MusicDuration(music) : 0, true));
}

void* Audio::SamplesOf(const AudioClip& clip) {
    if (!clip.file.empty()) {
        clip.samples = Mix_LoadWAV_RW(SDL_RWFromConstMem(clip.file.data(), static_cast<int>(clip.file.size())), 1);
        clip.file = {};
    }
    return clip.samples;
}

void Audio::Pause(bool pause) {
    constexpr Uint32 Fading = 3 * 1000 * SamplesAhead / Rate;  // Milliseconds, with the samples that wait already.
    fader->IsOpen = !pause;
    silence += clock.RealTime() - pausedAt.value_or(clock.RealTime());
    pausedAt = pause ? std::optional(clock.RealTime()) : std::nullopt;
    if (pause) {
        SDL_Delay(Fading);
        Mix_Pause(-1);
        Mix_PauseMusic();
    } else {
        Mix_Resume(-1);
        Mix_ResumeMusic();
    }
}

void Audio::Miss(double seconds) {
    if (!pausedAt) silence += seconds;
}

double Audio::Time() const { return pausedAt.value_or(clock.RealTime()) - silence; }

bool Audio::HasJustStarted(const AudioClip& clip) const {
    constexpr double Moment = 0.05;
    return std::ranges::any_of(channels, [&](const Channel& channel) {
        return channel.clip.get() == &clip && clock.RealTime() - channel.startedAt < Moment;
    });
}

// Whoever calls next takes the word: several times the same sound would only be too loud.
void Audio::GiveWayTo(const AudioClip& clip) const {
    constexpr int FadeMilliseconds = 120;
    for (int channel = 0; channel < ChannelCount; ++channel) {
        if (channels[channel].clip.get() == &clip) Mix_FadeOutChannel(channel, FadeMilliseconds);
    }
}

// A herd that is fed says the same at once.
Audio::Voice Audio::Start(const AudioClipPointer& clip, const Manner& manner) {
    if (!clip || !SamplesOf(*clip)) return {};
    if (clip->streamed) return StartMusic(clip, manner);
    if (!manner.Loop && HasJustStarted(*clip)) return {};
    const int channel = Mix_GroupAvailable(-1);
    if (channel < 0) return {};  // So many sounds at once that nobody misses this one.
    GiveWayTo(*clip);
    Mix_Volume(channel, ToMixerVolume(manner.Volume));
    auto* chunk = static_cast<Mix_Chunk*>(clip->samples);
    const auto bent = manner.Pitch == 1 ? nullptr : AtPitch(*chunk, manner.Pitch);
    Mix_FadeInChannel(channel, bent ? bent.get() : chunk, manner.Loop ? -1 : 0, ToMilliseconds(manner.FadeSeconds));
    channels[channel] = {++lastNumber, clip, clock.RealTime(), bent};
    const Voice voice{channel, lastNumber};
    Started(*clip);
    return voice;
}

Audio::Voice Audio::StartMusic(const AudioClipPointer& clip, const Manner& manner) {
    Mix_HaltMusic();  // Otherwise the next line would wait for one that fades out.
    Mix_VolumeMusic(ToMixerVolume(manner.Volume));
    Mix_FadeInMusic(static_cast<Mix_Music*>(clip->samples), manner.Loop ? -1 : 1, ToMilliseconds(manner.FadeSeconds));
    channels[MusicChannel] = {++lastNumber, clip, clock.RealTime()};
    return {MusicChannel, lastNumber};
}

void Audio::SetVolume(Voice voice, float volume) const {
    if (!Sounds(voice)) return;
    if (voice.channel == MusicChannel) {
        Mix_VolumeMusic(ToMixerVolume(volume));
    } else {
        Mix_Volume(voice.channel, ToMixerVolume(volume));
    }
}

void Audio::End(Voice voice, float fadeSeconds) const {
    if (!Sounds(voice)) return;
    if (voice.channel == MusicChannel) {
        fadeSeconds > 0 ? Mix_FadeOutMusic(ToMilliseconds(fadeSeconds)) : Mix_HaltMusic();
    } else if (fadeSeconds > 0) {
        Mix_FadeOutChannel(voice.channel, ToMilliseconds(fadeSeconds));
    } else {
        Mix_HaltChannel(voice.channel);
    }
}

// --- AudioSource

void AudioSource::Play(float fadeSeconds) {
    Stop();
    if (!Clip || !audio) return;
    heard = Wanted();
    voice = audio->Start(Clip, {heard, Pitch, Loop, fadeSeconds});
    endsAt = Loop ? std::numeric_limits<double>::infinity() : audio->Time() + Clip->Seconds() / Pitch;
}

void AudioSource::Stop(float fadeSeconds) {
    if (audio) audio->End(voice, fadeSeconds);
    endsAt = 0;
}

bool AudioSource::Playing() const { return audio && audio->Time() < endsAt; }

void AudioSource::OnFrame(float gameSeconds) {
    constexpr float FadeSeconds = 0.3F;
    if (heard == Wanted()) return;
    const float step = gameSeconds / FadeSeconds;
    heard = std::clamp(Wanted(), heard - step, heard + step);
    if (audio) audio->SetVolume(voice, heard);
}

}  // namespace Engine
