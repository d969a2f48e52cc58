/*
 * Plays the background music in an endless turn and short effects on a fixed pool of audio
 * sources. AddToScene sets both up: it starts the task that goes through the pieces and hands the
 * effect sources to the manager. From then on PlaySound only queues a name with a deadline, and
 * TimedUpdate, called by the updater, drops what is too late and passes the rest to Play. Two
 * stored switches decide what is heard; SetSound and SetMusic carry them to the audio device and
 * to the music source.
 */
#include "core/SoundManager.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "core/content/Repositories.h"
#include "core/content/ResourceManager.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/base/Contains.h"
#include "engine/data/Random.h"
#include "engine/data/Settings.h"
#include "engine/device/Audio.h"

namespace Verantis::Core {

static const Offer<ISoundManager, SoundManager> offerSoundManager;

namespace {

constexpr const char* MusicObject = "BackgroundMusic";
constexpr const char* EffectsSwitch = "tambm_sound";
constexpr const char* MusicSwitch = "tambm_music";
constexpr int EffectSources = 8;
constexpr std::array Pieces{"background_music", "siesta_music", "waltz_music", "island_music",
                            "pond_music",       "stroll_music", "dance_music"};

// The fallback of 1 means that a switch nobody has touched counts as on.
bool SwitchedOn(const char* key) { return Application::Current().GetSettings().Number(key, 1) > 0; }

// In the pauses between them one hears the park. Each start goes on with the next one. Behind another window the music
// plays on, though the game stands still.
Task PlayInTurn(AudioSource& music) {
    constexpr const char* NextPiece = "next_music";
    Settings& settings = Application::Current().GetSettings();
    constexpr double Pause = 20;
    float fadeSeconds = 2;  // Only where the game begins with it.
    for (;;) {
        // The stored number may be one past the end: after the last piece, 6, it is 7, and 7 % 7
        // leads back to the first.
        const size_t piece = static_cast<size_t>(settings.Whole(NextPiece)) % Pieces.size();
        // Stored before the piece is heard, so that a game ended in the middle of it doesn't begin
        // with the same one again.
        settings.SetWhole(NextPiece, static_cast<int32_t>(piece + 1));
        settings.SaveSoon();
        music.Clip = Application::Current().GetLibrary().FindSound(Pieces[piece]);
        // The exchange hands over 2 in the first round and leaves 0 for all later ones.
        music.Play(std::exchange(fadeSeconds, 0));
        co_await Until([&music] { return !music.Playing(); });
        co_await RealSeconds(Pause);
    }
}

// The tune steps back for fanfares, which have one of their own, until they fade away.
void GiveWay(AudioSource& music, const AudioClip& clip) {
    constexpr std::array Fanfares{"level_up_sound", "praise_sound", Sounds::Success};
    constexpr float Behind = 0.5F;
    if (!Contains(Fanfares, clip.Name())) return;
    music.SetVolume(Behind);
    // A second fanfare may start while the first still holds the music down. Without this, the
    // first one's timer would bring back the full volume in the middle of the second.
    music.StopTasks("GiveWay");
    // Half the length of the clip: a fanfare of 4 seconds holds the music back for 2.
    music.After(
        clip.Seconds() / 2, [&music] { music.SetVolume(1); }, "GiveWay");
}

// What is heard often is never quite the same. Bells and jingles keep to their notes: the till's may begin on D or A.
float PitchFor(const std::string& sound) {
    // Static, so that each call draws the next number; a new generator with the same seed would
    // give the same pitch every time.
    static Random random{1};  // The game's own dice are for what counts.
    constexpr std::array TillSteps{0, -5};
    constexpr std::array Tuned{Sounds::CardTurn, Sounds::Success, "magician_sound"};
    const float semitones = sound == Sounds::CollectMoney ? static_cast<float>(random.Pick(TillSteps))
                            : Contains(Tuned, sound)      ? 0
                                                          : random.Between(-1.0F, 1.0F);
    // Twelve semitones double the frequency. 0 gives 1, the till's -5 gives about 0.75, and the
    // random range of one semitone either way lies between about 0.94 and 1.06.
    return std::exp2(semitones / 12);
}

}  // namespace

void SoundManager::AddToScene(ISoundManager& sounds) {
    Application& client = Application::Current();
    auto& music = client.Scene.Add(MusicObject).Add<AudioSource>(client.GetAudio());
    // SetMusic looks the source up in the scene by its name, so it has to come after the object is
    // added. It comes before the task is started so that a player who switched the music off
    // doesn't hear the first piece.
    SetMusic();
    SetSound();
    music.Start(PlayInTurn(music));
    // Called for whatever clip the device reports as started; GiveWay itself passes over all that
    // are no fanfares.
    client.GetAudio().Started.Connect(&music, [&music](const AudioClip& clip) { GiveWay(music, clip); });

    SceneObject& effects = client.Scene.Add("SoundEffectSource");
    std::vector<AudioSource*> sources(EffectSources);
    // The loop variable is a reference to the pointer, which is how the null entries of the vector
    // are replaced by the new sources.
    for (auto*& source : sources) source = &effects.Add<AudioSource>(client.GetAudio());
    sounds.SetAudioSource(sources);
}

bool SoundManager::EffectsAreOn() { return SwitchedOn(EffectsSwitch); }
bool SoundManager::MusicIsOn() { return SwitchedOn(MusicSwitch); }

void SoundManager::Switch(bool effects, bool music) {
    Settings& settings = Application::Current().GetSettings();
    settings.SetNumber(EffectsSwitch, effects ? 1 : 0);
    settings.SetNumber(MusicSwitch, music ? 1 : 0);
    settings.SaveSoon();
    // The two setters read the settings again, so they must follow the writing above.
    SetMusic();
    SetSound();
}

// Also of the interface, which plays its sounds without this manager.
void SoundManager::SetSound() { Application::Current().GetAudio().PlaysOnce = EffectsAreOn(); }

void SoundManager::SetMusic() {
    const SceneObject* music = Application::Current().Scene.Find(MusicObject);
    // Without the object there is nothing to mute yet, and AddToScene calls this again once it
    // exists. Muting leaves the task of PlayInTurn running, so the turn of the pieces goes on
    // unheard.
    if (music) Need(music->Get<AudioSource>()).SetMuted(!MusicIsOn());
}

void SoundManager::SetAudioSource(const std::vector<AudioSource*>& sources) {
    audioSources.assign(sources.begin(), sources.end());
}

void SoundManager::PlaySound(const std::string& name, float maxDelay) {
    // With the effects switched off, a request is neither queued nor does it load its clip.
    if (!Application::Current().GetAudio().PlaysOnce) return;
    if (maxDelay < 0) throw std::out_of_range("maxDelay");
    LoadOnce(name);
    // The deadline is stored, not the time of the call: at game time 10 with a delay of 0.5 the
    // request is good until 10.5.
    playQueue.push_back({Application::Current().Time.GameTime() + maxDelay, name});
}

void SoundManager::LoadOnce(const std::string& name) {
    // The insertion succeeds only for a name not asked for before, so a clip that is still on its
    // way isn't requested a second time.
    if (!sounds->Contains(name) && requestedSounds.insert(name).second) resources->LoadResource(name);
}

bool SoundManager::TimedUpdate(float) {
    const double now = Application::Current().Time.GameTime();
    while (!playQueue.empty() && playQueue.front().MaxTime < now) playQueue.pop_front();
    // The request is removed after each try, whether it was played or not, and only then is the
    // result tested. If the second of three fails, the first two are gone and the third waits for
    // the next update.
    for (bool played = true; played && !playQueue.empty(); playQueue.pop_front()) played = Play(playQueue.front().Name);
    return true;
}

bool SoundManager::Play(const std::string& name) {
    constexpr float AmongOthers = 0.7F;  // A row of calls would drown the music.
    // A reference whose source no longer exists is empty and counts as not free.
    const auto isFree = [](const Ref<AudioSource>& source) { return source && !source->Playing(); };
    const auto free = std::ranges::find_if(audioSources, isFree);
    if (free == audioSources.end()) {
        Logger::Log("[Sound] Audiosource not found", LogLevel::Warning);
        return false;
    }
    if (!sounds->Contains(name)) {
        Logger::Log("[Sound] Audioclip not found - \"" + name + "\"", LogLevel::Warning);
        return false;
    }
    (*free)->Clip = sounds->GetEntry(name);
    (*free)->Pitch = PitchFor(name);
    (*free)->SetVolume(std::ranges::all_of(audioSources, isFree) ? 1 : AmongOthers);
    (*free)->Play();
    Logger::Log("[SoundManager] Now playing: " + name);
    return true;
}

}  // namespace Verantis::Core
