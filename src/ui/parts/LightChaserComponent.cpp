/*
 * Plays a burst of sparkles over a widget at a fixed interval of real time. OnStarted creates the
 * particle system on a child object and sets the clock; OnFrame then waits for the time in next,
 * moves the particles to the middle of the widget, builds the effect for its current size and
 * plays it. An overlay of the popups or windows holds this back.
 */
#include "ui/parts/LightChaserComponent.h"

#include <algorithm>

#include "engine/app/Application.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/Widget.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Core {

namespace {

ParticleEffect Sparkle(float size, float delay) {
    return {.Look = FindSprite("sparkle"),
            .StartColor = {1, 0.85F, 0.3F, 1},
            .Delay = delay,
            .Duration = 0.8F,
            .Rate = 18,
            .Life = {0.4F, 0.8F},
            .Speed = {0, size * 0.1F},
            .Spread = 180,
            .Radius = size * 0.5F,
            .Size = {size * 0.3F, size * 0.6F},
            .Growth = 0.3F,
            .Spin = {-90, 90},
            .FadeIn = 0.3F};
}

}  // namespace

static const Views<LightChaserComponent> knownLightChaserComponent;

void LightChaserComponent::Bind(Bindings& bind) {
    bind.Setting("isActive", IsActive).Setting("repeatTime", RepeatTime).Setting("startDelay", startDelay);
}

void LightChaserComponent::OnStarted() {
    particles = &Host().AddChild("Sparkles").Add<ParticleSystem>();
    particles->PlayAtStart = false;
    SetStartDelay(startDelay);
}

bool LightChaserComponent::IsCovered() {
    return (PopupManager::Instance() && PopupManager::Instance()->IsOverlayShown()) ||
           (Navigator::Instance() && Navigator::Instance()->IsOverlayShown());
}

void LightChaserComponent::SetStartDelay(float seconds) {
    startDelay = seconds;
    // Also starts a new full wait. The delay itself isn't in this time: it goes into the effect,
    // so each burst comes that much after Play.
    next = RealTime() + RepeatTime;
}

void LightChaserComponent::OnFrame(float) {
    // While covered, next stays in the past, so a burst that fell due plays in the first free
    // frame.
    if (!IsActive || RealTime() < next || IsCovered()) return;
    next = RealTime() + RepeatTime;
    const Rectangle area = Need(Host().Get<Widget>()).LocalArea();
    particles->Host().SetLocalPosition({area.x + area.width / 2, area.y + area.height / 2, 0});
    particles->Effect = Sparkle(std::min(area.width, area.height), startDelay);
    particles->Play();
}

}  // namespace Verantis::Core
