#pragma once

#include <cstddef>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace Engine {

class Clock;

// A sound, ready to play.
class AudioClip {
public:
    ~AudioClip();
    AudioClip(const AudioClip&) = delete;
    const std::string& Name() const { return name; }
    double Seconds() const { return seconds; }

private:
    friend class Audio;
    AudioClip(std::string name, void* samples, double seconds, bool streamed = false)
        : name(std::move(name)), samples(samples), streamed(streamed), seconds(seconds) {}
    std::string name;
    mutable void* samples;
    mutable std::string file;  // Until it first sounds: its samples take four times as much.
    bool streamed;
    double seconds;
};
using AudioClipPointer = std::shared_ptr<const AudioClip>;

// The loudspeaker. Without one everything goes on alike, only nobody hears it.
class Audio : public Object {
public:
    enum class Output { Device, Silent };
    Audio(const Clock& clock, Output output);
    Audio(const Audio&) = delete;
    ~Audio() override;

    // WAV or OGG. What cannot be read is logged and gives an empty clip.
    AudioClipPointer Decode(std::string name, std::span<const std::byte> file) const;
    // Music, which is read while it plays. Only one sounds at a time.
    AudioClipPointer Stream(std::string name, const std::string& file) const;
    void PlayOnce(const AudioClipPointer& clip, float volume = 1) {
        if (PlaysOnce) Start(clip, {.Volume = volume});
    }
    void Pause(bool pause);           // Everything that sounds.
    void Miss(double seconds);        // The computer has slept: what sounded goes on where it was.
    bool PlaysOnce = true;            // The player's switch for such sounds. Sources are muted one by one.
    Event<const AudioClip&> Started;  // For whatever steps back meanwhile. Music says nothing.

private:
    friend class AudioSource;
    struct Fader;
    struct Voice {
        int channel = -1;
        int number = 0;  // A channel has another voice as soon as this one has ended.
    };
    struct Manner {
        float Volume = 1;
        float Pitch = 1;
        bool Loop = false;
        float FadeSeconds = 0;
    };
    struct Channel {
        int number = 0;
        AudioClipPointer clip;  // Lives as long as it sounds.
        double startedAt = 0;
        std::shared_ptr<void> samples = {};  // Of its own, at another pitch.
    };
    static void* SamplesOf(const AudioClip& clip);
    bool HasJustStarted(const AudioClip& clip) const;
    void GiveWayTo(const AudioClip& clip) const;
    Voice StartMusic(const AudioClipPointer& clip, const Manner& manner);
    Voice Start(const AudioClipPointer& clip, const Manner& manner);
    void SetVolume(Voice voice, float volume) const;
    void End(Voice voice, float fadeSeconds) const;
    bool Sounds(Voice voice) const { return voice.channel >= 0 && channels[voice.channel].number == voice.number; }

    double Time() const;  // In which it wasn't paused.

    const Clock& clock;
    std::unique_ptr<Fader> fader;
    double silence = 0;  // Seconds of earlier pauses.
    std::optional<double> pausedAt;
    std::vector<Channel> channels;
    int lastNumber = 0;
};

// Plays one clip at a time, also background music. Ends with the activity of its object.
class AudioSource : public Component {
public:
    explicit AudioSource(Audio& audio) : audio(&audio) {}

    AudioClipPointer Clip;
    bool Loop = false;
    float Pitch = 1;  // 2 is an octave higher, and takes half as long. Music has but one.

    void Play(float fadeSeconds = 0);  // From the beginning.
    void Stop(float fadeSeconds = 0);
    bool Playing() const;  // From the call of Play on, for the length of the clip.
    float Volume() const { return volume; }
    void SetVolume(float value) { volume = value; }  // Softly, as all that changes what sounds already.
    bool Muted() const { return muted; }
    void SetMuted(bool value) { muted = value; }

    void OnFrame(float gameSeconds) override;
    void OnDisabled() override { Stop(); }

private:
    float Wanted() const { return muted ? 0 : volume; }

    Ref<Audio> audio;
    Audio::Voice voice;
    double endsAt = 0;
    float volume = 1;
    bool muted = false;
    float heard = 1;  // On its way to what is wanted.
};

}  // namespace Engine
