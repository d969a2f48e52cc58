/*
 * Plays the park's background sounds while effects are enabled. ToggleEffectsMessage fades the
 * wind in or out through GoOutside, and OnFrame does nothing more until that has switched it on.
 * From then on each frame sets the strength of the wind and counts down to the next single sound,
 * which Speak takes from something in view or from a bird. The sound played last is remembered, so
 * that both sources can avoid it.
 */
#include "park/view/ParkAmbience.h"

#include <array>
#include <cmath>

#include "core/MessageBus.h"
#include "core/ServiceLocator.h"
#include "engine/app/Application.h"
#include "engine/app/Library.h"
#include "engine/device/Audio.h"
#include "engine/draw/Camera.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ModuleOf.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

static constexpr std::array Birds{"blackbird_sound", "thrush_sound", "titmouse_sound",
                                  "sparrow_sound",   "cuckoo_sound", "dove_sound"};

void ParkAmbience::OnCreated() {
    Application& client = Application::Current();
    wind = &Host().Add<AudioSource>(client.GetAudio());
    wind->Clip = client.GetLibrary().FindSound("wind_sound");
    wind->Loop = true;
    Service<IMessageBus>()->Subscribe<ToggleEffectsMessage>(
        this, [this](const auto& message) { GoOutside(message.EnableEffects); });
}

void ParkAmbience::GoOutside(bool value) {
    constexpr float Fade = 1.5F;
    isOutside = value;
    isOutside ? wind->Play(Fade) : wind->Stop(Fade);
}

void ParkAmbience::OnFrame(float gameSeconds) {
    if (!isOutside) return;
    const Application& client = Application::Current();
    const double time = client.Time.GameTime();
    // Swings slowly and irregularly between 0.2 and 1, so the wind never dies down by itself.
    const double gusts = 0.6 + 0.4 * std::sin(time / 3) * std::sin(time / 7);
    // The loop runs on without a sound while single sounds are off.
    wind->SetVolume(client.GetAudio().PlaysOnce ? static_cast<float>(gusts) : 0);
    // Starts at 0, so the first sound comes with the first frame outside; later pauses last 3 to
    // 12 seconds.
    untilNext -= gameSeconds;
    if (untilNext > 0) return;
    untilNext = random.Between(3.0F, 12.0F);
    Speak();
}

// A bird or something in view, but nobody twice in a row.
void ParkAmbience::Speak() {
    constexpr float Aside = 0.35F;  // What an animal says by itself is no answer to the player.
    Audio& audio = Application::Current().GetAudio();
    // Half of the time only birds are considered; a bird also steps in when nothing in view has a
    // voice to offer.
    const AudioClipPointer voice = random.Fraction() < 0.5F ? SomethingInView() : nullptr;
    last = voice ? voice : Bird();
    audio.PlayOnce(last, voice ? Aside : random.Between(0.4F, 1.0F));
}

AudioClipPointer ParkAmbience::Bird() {
    const AudioClipPointer bird = Application::Current().GetLibrary().FindSound(random.Pick(Birds));
    // Draws again after a repetition, which ends only because Birds names more than one sound. A
    // missing sound is returned as null.
    return bird && bird == last ? Bird() : bird;
}

// Most things have no voice: it asks one after the other.
AudioClipPointer ParkAmbience::SomethingInView() {
    const Camera* camera = Camera::Watching(Layer::Park);
    if (!camera) return nullptr;
    IEntityManager::Entities things = Service<IInstanceManager>()->Current().EntityManager->GetEntities();
    std::erase_if(things, [camera](const GameEntityPointer& thing) {
        return camera->MarginAround(thing->Spatial->Anchor().ToVector3()) < 0;
    });
    for (; !things.empty(); things.pop_back()) {
        // The drawn one goes to the end, where the loop removes it: each is asked once at most, in
        // random order.
        std::swap(random.Pick(things), things.back());
        const auto* data = ModuleOf<ParkObjectDataProvider>(things.back());
        const auto voice =
            data ? Application::Current().GetLibrary().FindSound(data->GameObjectType() + "_sound") : nullptr;
        if (voice && voice != last) return voice;
    }
    return nullptr;
}

}  // namespace Verantis::Pavilo
