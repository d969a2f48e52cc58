#pragma once

#include <deque>
#include <set>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "core/Updater.h"
#include "engine/base/Object.h"

namespace Engine {
class AudioSource;
}

namespace Verantis::Core {

class IResourceManager;
class SoundRepository;

// The sounds of the interface and of common actions. Park objects and people name their own.
namespace Sounds {
inline constexpr const char* Click = "button_01_sound";
inline constexpr const char* AccelerateBuilding = "haemmern_sound";
inline constexpr const char* CollectMoney = "kaching_sound";
inline constexpr const char* CardTurn = "card_turn_2_sound";
inline constexpr const char* CardsPlace = "cards_place_sound";
inline constexpr const char* RemoveWaste = "fegen_sound";
inline constexpr const char* HandleWater = "giessen_sound";
inline constexpr const char* HandleToilet = "klospuelung_sound";
inline constexpr const char* PlaceBuilding = "gebaeude_platzieren_sound";
inline constexpr const char* PlacePlant = "pflanze_platzieren_sound";
inline constexpr const char* EmptyDustbin = "muelleimer_sound";
inline constexpr const char* Feed = "futter_sound";
inline constexpr const char* Success = "success_sound";
inline constexpr const char* Shutter = "shutter_sound";
}  // namespace Sounds

class ISoundManager {
public:
    virtual ~ISoundManager() = default;
    // Tried once. Behind one that finds no place it waits for the next frame, at most this many seconds.
    virtual void PlaySound(const std::string& name, float maxDelay = 0.5F) = 0;
    virtual void SetAudioSource(const std::vector<AudioSource*>& sources) = 0;
};

// Plays short effects, one on each free audio source. A clip is loaded when it is first asked for.
class SoundManager : public Object, public ISoundManager, public IUpdatable {
public:
    SoundManager(SoundRepository* sounds, IResourceManager* resources) : sounds(sounds), resources(resources) {}

    // Starts the music and adds the sources of the effects to the scene.
    static void AddToScene(ISoundManager& sounds);
    // The player's switches outlive the run.
    static bool EffectsAreOn();
    static bool MusicIsOn();
    static void Switch(bool effects, bool music);
    // Read them: for effects, and for the scene object "BackgroundMusic".
    static void SetSound();
    static void SetMusic();

    void PlaySound(const std::string& name, float maxDelay = 0.5F) override;
    void SetAudioSource(const std::vector<AudioSource*>& sources) override;
    void SetUpdater(IUpdater* updater) override { updater->AddUpdatable(this); }
    bool TimedUpdate(float seconds) override;

private:
    struct PlayRequest {
        double MaxTime;
        std::string Name;
    };
    bool Play(const std::string& name);
    void LoadOnce(const std::string& name);

    SoundRepository* sounds;
    IResourceManager* resources;
    std::vector<Ref<AudioSource>> audioSources;
    std::deque<PlayRequest> playQueue;
    std::set<std::string> requestedSounds;
};

}  // namespace Verantis::Core
