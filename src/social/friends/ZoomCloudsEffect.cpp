/*
 * Covers a change of parks with clouds while the camera zooms out, and parts them again while it
 * zooms in. Messages only set the goals: Close and Open change opening, openness and zoomTarget,
 * and OnFrame then moves clouds and camera towards them. The flag isLoading tells whether a closed
 * sky still waits for its park. To open, Part publishes the same message that Open listens to.
 */
#include "social/friends/ZoomCloudsEffect.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "core/ParkSwitchedMessage.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Widget.h"
#include "park/model/ParkMessages.h"
#include "park/view/camera/CameraComponent.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

static const Views<ZoomCloudsEffect> knownZoomCloudsEffect;

namespace {

constexpr int Columns = 6;
constexpr int Rows = 4;
constexpr float HighAbove = 24;
constexpr float HighestAbove = 30;

// From 0 to 1, the same each time.
float Scattered(int index) { return std::fmod(static_cast<float>(index) * 0.618F, 1.0F); }

// From the middle, as shares of the screen: in rows that nobody notices.
Vector2 PlaceOf(int index) {
    // Index 7 is row 1, column 1. Scattered adds 0.326 to the column, and 1.326 / 6 - 0.5 puts it
    // about 0.28 left of the middle.
    const std::div_t cell = std::div(index, Columns);
    const float column = static_cast<float>(cell.rem) + Scattered(index);
    const float row = static_cast<float>(cell.quot) + 0.2F + 0.6F * Scattered(index * 7);
    return {column / Columns - 0.5F, row / Rows - 0.5F};
}

}  // namespace

void ZoomCloudsEffect::Bind(Bindings& bind) {
    bind("Sky", sky, cloud).Setting("tweenDuration", tweenDuration).Setting("zoomSpeed", zoomSpeed);
}

void ZoomCloudsEffect::OnAwake() {
    for (int index = 0; index < Columns * Rows; ++index) clouds.emplace_back(cloud.Instantiate(*sky).Get<Widget>());
    bus->Subscribe<ShowCloudLoadingScreenMessage>(this, [this](const auto& message) { Close(message.AnimateClosing); });
    bus->Subscribe<HideCloudLoadingScreenMessage>(this, &ZoomCloudsEffect::Open);
    bus->Subscribe<HideLoadingScreenMessage>(this, [this](const auto&) {
        if (isLoading) Part();
    });
    bus->Subscribe<ParkMessage>(this, [this](const auto&) {
        // Clearing the flag here keeps a HideLoadingScreenMessage or a second ParkMessage from
        // parting the clouds during this second.
        if (std::exchange(isLoading, false)) After(1, [this] { Part(); });
    });
    bus->Subscribe<ParkSwitchedMessage>(this, [this](const auto& message) {
        // Taking the size resets it to 0, so the next Close remembers a new one. A target of 0
        // means no zoom.
        if (message.IsOwn) zoomTarget = std::exchange(sizeAtHome, 0);
    });
    TestConsole::Commands()["clouds"] = [self = Ref(this)](const TestConsole::Words& words) {
        words.at(1) == "open" ? self->Part() : self->Close(true);
    };
}

// Others want to know as well.
void ZoomCloudsEffect::Part() { bus->Publish(HideCloudLoadingScreenMessage(this)); }

void ZoomCloudsEffect::Close(bool animated) {
    const Camera* camera = Camera::Watching(Layer::Park);
    // Kept only when none is remembered, so going from one friend's park to the next still leads
    // back to the size at home.
    if (camera && sizeAtHome == 0) sizeAtHome = camera->Size();
    isLoading = true;
    opening = false;
    if (animated) {
        zoomTarget = HighestAbove;
    } else {
        openness = 0;
    }
    sky->SetShown(true);
}

void ZoomCloudsEffect::Open() {
    isLoading = false;
    opening = true;
    zoomTarget = CameraComponent::MinOrthographicSize;
    if (Camera* camera = Camera::Watching(Layer::Park)) camera->SetSize(HighAbove);
}

void ZoomCloudsEffect::OnFrame(float gameSeconds) {
    if (sky->Shown()) MoveClouds(gameSeconds);
    if (zoomTarget != 0) MoveCamera(gameSeconds);
}

// Each flies away from the middle, and grows as if the player flew past it.
void ZoomCloudsEffect::MoveClouds(float seconds) {
    const float before = openness;
    openness = std::clamp(openness + (opening ? seconds : -seconds) / tweenDuration, 0.0F, 1.0F);
    const float flown = Eased(Ease::QuadraticIn, openness);
    const Vector2 room = sky->Size();
    for (size_t index = 0; index < clouds.size(); ++index) {
        const Vector2 place = PlaceOf(static_cast<int>(index));
        // The lower bound limits how far clouds near the middle fly: fully open, a length of 0.1
        // gives 7 instead of 13.
        const float distance = 1 + flown * 1.2F / std::max(0.2F, place.Length());
        const float size = (1.05F + 0.4F * Scattered(static_cast<int>(index))) * (1 + flown * 1.5F);
        SceneObject& object = clouds[index]->Host();
        object.SetLocalPosition({place.x * room.x * distance, place.y * room.y * distance, 0});
        object.SetLocalScale({index % 2 == 0 ? size : -size, size, 1});
    }
    // Opaque until openness is 0.5, then fading: 0.75 gives 0.5.
    sky->SetAlpha(std::min(1.0F, 2 * (1 - openness)));
    if (openness >= 1) sky->SetShown(false);
    // True in the one frame that reaches 0. Close without animation sets 0 beforehand, so nothing
    // is published here.
    if (openness <= 0 && before > 0) bus->Publish(CloudsClosedMessage(this));
}

void ZoomCloudsEffect::MoveCamera(float seconds) {
    constexpr float Near = 0.1F;
    Camera* camera = Camera::Watching(Layer::Park);
    auto* limits = InScene().FindComponent<CameraComponent>();
    if (!camera || !limits) return;
    limits->IgnoreZoomRestriction = true;
    // The rest of the way shrinks by a power of time, so the frame rate does not matter: with a
    // speed of 0.1, 1/30 second covers 10% and 1/15 second 19%.
    const float way = (zoomTarget - camera->Size()) * (1 - std::pow(1 - zoomSpeed, 30 * seconds));
    camera->SetSize(camera->Size() + way);
    if (std::abs(zoomTarget - camera->Size()) > Near) return;
    camera->SetSize(zoomTarget);
    // At the highest point the restriction stays lifted until a later zoom with another target
    // ends.
    if (zoomTarget != HighestAbove) limits->IgnoreZoomRestriction = false;
    zoomTarget = 0;
}

}  // namespace Verantis::Pavilo
