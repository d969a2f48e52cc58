#include "park/view/ParkScreen.h"

#include "core/ParkSwitchedMessage.h"
#include "core/ServiceLocator.h"
#include "engine/draw/Camera.h"
#include "engine/scene/SceneObject.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/view/ParkView.h"
#include "ui/LoadingScreenMessages.h"

namespace Verantis::Pavilo {

void ParkScreen::OnCreated() {
    view = &Host().Add<ParkView>();
    auto& eye = Host().AddChild("TemporaryCamera");
    eye.SetLocalRotation(Engine::Quaternion::Euler({30, -45, 0}));
    eye.SetLocalPosition(Engine::Vector3{75, 0, -80} - eye.Rotation().Rotate({0, 0, 100}));
    eye.Add<Engine::Camera>().SetSize(12);
    bus = Core::ServiceLocator::Get<Core::IMessageBus>();
    bus->Subscribe<Core::ParkSwitchedMessage>(this, [this](const auto&) { ShowCurrent(); });
    bus->Subscribe<ParkResizeMessage>(this, [this](const auto&) {
        view->SetArea(Engine::Need(Core::ServiceLocator::Get<IInstanceManager>()).Own().Park->ParkData().Area());
    });
    bus->Subscribe<ParkMessage>(this, [this](const auto&) {
        ShowCurrent();
        Start(RevealWhenDrawn());
    });
}

void ParkScreen::ShowCurrent() {
    const Instance& current = Engine::Need(Core::ServiceLocator::Get<IInstanceManager>()).Current();
    view->Show(current.EntityManager.get());
    view->SetArea(current.Park->ParkData().Area());
}

Engine::Task ParkScreen::RevealWhenDrawn() {
    co_await Engine::Until([this] { return view->Finished(); });
    bus->Publish(Core::HideLoadingScreenMessage(this));
}

}  // namespace Verantis::Pavilo
