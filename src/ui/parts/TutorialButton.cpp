/*
 * Reports clicks on a named control to the message bus and tells whether the control can be seen
 * and still waits for a touch. It can also make the control pulse for attention. Id and SubId
 * travel with each message, so they must be set before it is published.
 */
#include "ui/parts/TutorialButton.h"

#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/scene/Tween.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Interface.h"
#include "tasks/tutorial/TutorialMessages.h"

namespace Verantis::Pavilo {

static const Views<TutorialButton, TutorialProvider, TutorialAlwaysActiveButton, ExcludeFromTutorial>
    knownTutorialButton;

void TutorialButton::Bind(Bindings& bind) { bind.Setting("tutorial", Id).Setting("tutorialKind", SubId); }

void TutorialProvider::Bind(Bindings& bind) { bind.Setting("tutorial", Type); }

void TutorialButton::Name(const SceneObject& around, const std::string& subId) {
    if (auto* button = around.GetBelow<TutorialButton>(true)) button->SubId = subId;
}

void TutorialButton::MarkInUse(const SceneObject& around, bool value) {
    if (auto* button = around.GetBelow<TutorialButton>(true)) button->inUse = value;
}

void TutorialButton::OnClick(const PointerState&) {
    Logger::Log("TutorialButton '" + Id + "':'" + SubId + "' clicked");
    Publish();
}

void TutorialButton::Publish() {
    // Without a message bus the click goes unreported.
    if (const Service<IMessageBus> bus; bus) bus->Publish(TutorialButtonClickedMessage(this, Id, SubId));
}

void TutorialButton::PublishDelayed() {
    // Id and SubId are read when the task runs, so a change made later in the same frame is
    // reported too.
    Start(RunAfter(EndOfFrame(), [this] { Publish(); }));
}

Vector3 TutorialButton::Middle() const { return Need(Host().Get<Widget>()).WorldBounds().center; }

bool TutorialButton::IsInView() const {
    const auto* interface = Host().GetInParents<Interface>();
    if (!interface || !Host().ActiveInHierarchy()) return false;
    const Vector3 middle = Middle();
    // Only the middle counts: a control 100 wide that sticks out by 40 is in view, one that sticks
    // out by 60 is not.
    if (!interface->WorldBounds().Contains(middle)) return false;
    for (const SceneObject* around = Host().Parent(); around; around = around->Parent()) {
        const auto* widget = around->Get<Widget>();
        const auto shown = widget ? widget->ClipArea() : std::nullopt;
        // Each clip area is in the space of its own object, so the middle is converted anew for
        // every parent.
        const Vector3 place = around->WorldToLocal(middle);
        if (shown && !shown->Contains({place.x, place.y})) return false;
    }
    return true;
}

bool TutorialButton::AwaitsTouch() const {
    const auto* button = Host().Get<Button>();
    // A control without a Button waits for a touch until it is marked as in use.
    return !inUse && (!button || button->Usable());
}

void TutorialButton::Animate(bool value) {
    if (!value) {
        if (pulse) pulse->Reset();
        return;
    }
    // The tween is made at the first call that switches it on and kept for later ones; switching
    // off before that does nothing.
    if (!pulse) {
        pulse = &Host().Add<PropertyTween>(TweenProperty::Scale);
        pulse->From = {1, 1, 1};
        pulse->To = {1.08F, 1.08F, 1};
        pulse->Swing = true;
        pulse->Shape = Ease::QuadraticInOut;
        pulse->Duration = 0.45F;
    }
    pulse->Play();
}

}  // namespace Verantis::Pavilo
