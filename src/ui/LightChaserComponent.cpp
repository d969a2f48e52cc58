/*
 * Plays a short burst of sparkles over its widget again and again, RepeatTime seconds apart.
 * OnStarted creates the particle system in a child object, and OnFrame checks whether the next
 * burst is due and nothing covers the screen.
 */
#include "ui/LightChaserComponent.h"

#include <algorithm>

#include "engine/app/Application.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Layouts.h"
#include "engine/widgets/Widget.h"
#include "ui/Navigator.h"
#include "ui/PopupManager.h"

namespace Verantis::Core {

namespace {

[[maybe_unused]] const bool known = Engine::RegisterView<LightChaserComponent>();

double Now() { return Engine::Application::Current().Time.RealTime(); }

bool IsCovered() {
    // A manager that does not exist yet counts as covering nothing.
    return (PopupManager::Instance() && PopupManager::Instance()->IsOverlayShown()) ||
           (Navigator::Instance() && Navigator::Instance()->IsOverlayShown());
}

// Everything scales with size: for 80 the radius is 40 and the particles measure 24 to 48.
Engine::ParticleEffect Sparkle(float size, float delay) {
    return {.Look = Engine::FindSprite("sparkle"),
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

void LightChaserComponent::Bind(Engine::Bindings& bind) {
    View::Bind(bind);
    bind.Setting("repeatTime", RepeatTime).Setting("startDelay", startDelay);
}

void LightChaserComponent::OnStarted() {
    particles = &Host().AddChild("Sparkles").Add<Engine::ParticleSystem>();
    particles->PlayAtStart = false;
    SetStartDelay(startDelay);
}

void LightChaserComponent::SetStartDelay(float seconds) {
    startDelay = seconds;
    // The wait starts anew with each call, so the first burst comes RepeatTime after the last
    // change of the delay.
    next = Now() + RepeatTime;
}

void LightChaserComponent::OnFrame(float) {
    // While covered, next is left alone: a burst due at second 5 under a popup that closes at
    // second 12 plays at 12, and the following one comes RepeatTime later.
    if (!IsActive || Now() < next || IsCovered()) return;
    next = Now() + RepeatTime;
    const Engine::Rectangle area = Engine::Need(Host().Get<Engine::Widget>()).LocalArea();
    particles->Host().SetLocalPosition({area.x + area.width / 2, area.y + area.height / 2, 0});
    // Position and size are taken afresh for each burst, so it fits a widget that has moved or
    // grown; the smaller side sets the size.
    particles->Effect = Sparkle(std::min(area.width, area.height), startDelay);
    particles->Play();
}

}  // namespace Verantis::Core
