/*
 * Sets up the layers of the park screen and keeps them on the park that the instance manager calls
 * current. A switch of parks, or a message sent by the current park, shows it anew and starts the
 * wait that ends with the loading screen taken away. A change of size goes only to the land and
 * the camera. The other handlers tell the signs and the popups when the player's hands fill or
 * empty, and the popups when a sign is clicked or something is being chosen.
 */
#include "park/view/ParkScreen.h"

#include <utility>

#include "cards/ICardManager.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "core/ServiceLocator.h"
#include "core/TerminateGameMessage.h"
#include "engine/app/Application.h"
#include "engine/scene/SceneObject.h"
#include "park/model/EffectMessages.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "park/placement/MissingPath.h"
#include "park/placement/PlacementOverlay.h"
#include "park/view/InputManager.h"
#include "park/view/ParkAmbience.h"
#include "park/view/ParkInputComponent.h"
#include "park/view/ParkView.h"
#include "park/view/effects/ParkEffects.h"
#include "park/view/pins/PinLayer.h"
#include "ui/hud/LoadingScreenMessages.h"
#include "ui/popups/PopupManager.h"

namespace Verantis::Pavilo {

void ParkScreen::OnCreated() {
    pins = &Host().AddChild("pins").Add<PinLayer>();  // They are asked for taps before what lies below them.
    view = &Host().Add<ParkView>();
    Host().AddChild("effects").Add<ParkEffects>();
    Host().AddChild("ambience").Add<ParkAmbience>();
    Host().AddChild("placement").Add<PlacementOverlay>();
    camera = &Host().AddChild("camera rig").Add<ParkInputComponent>();
    bus = Service<IMessageBus>();
    bus->Subscribe<ParkSwitchedMessage>(this, &ParkScreen::ShowCurrent);
    // The next reveal counts as a first start again and repeats the reminder of lonely animals.
    bus->Subscribe<DeInitializeApplicationMessage>(this, [this](const auto&) { hasStarted = false; });
    bus->Subscribe<ParkResizeMessage>(this, [this](const auto&) {
        ShowLand();
        constexpr double TimeToLookAround = 0.8;  // In seconds, before the praise for it.
        if (auto* popups = PopupManager::Instance()) popups->LetWatch(TimeToLookAround);
    });
    const Service<InputManager> input;
    // The signs are told even when there are no popups. NoteEndOfWork is for hands that have
    // become empty, not for every change.
    input->OnHandsChanged.Connect(this, [this, input] {
        pins->SetHandsAreFull(input->HandsAreFull());
        auto* popups = PopupManager::Instance();
        if (!popups) return;
        popups->SetHandsAreFull(input->HandsAreFull());
        if (!input->HandsAreFull()) popups->NoteEndOfWork();
    });
    bus->Subscribe<PinClickedMessage>(this, [](const auto&) {
        if (auto* popups = PopupManager::Instance()) popups->NoteSign();
    });
    bus->Subscribe<HighlightEntityMessage>(this, [](const auto& message) {
        if (auto* popups = PopupManager::Instance()) popups->SetIsChoosing(message.Entity != nullptr);
    });
    bus->Subscribe<ParkMessage>(this, [this](const auto& message) {
        const Instance& current = Service<IInstanceManager>()->Current();
        if (message.Sender() == current.Park.get()) ShowCurrent();  // A friend's park is switched to later.
    });
}

void ParkScreen::ShowCurrent() {
    const Instance& current = Service<IInstanceManager>()->Current();
    view->Show(current.EntityManager.get());
    pins->Show(current.EntityManager.get(), *view);
    ShowLand();
    Start(RevealWhenDrawn());
}

void ParkScreen::ShowLand() {
    const Instance& current = Service<IInstanceManager>()->Current();
    view->SetArea(current.Park->ParkData().Area());
    camera->ShowPark(current.EntityManager.get(), current.Park->ParkData().Area(), current.IsOwn);
}

// Waits three times in a row: without limit until the park stands and is drawn, then at most 60
// seconds for cards, then at most 4 for pictures. Each end is worked out when its lambda is made,
// so it counts from the start of its own wait. If the cards come 10 seconds after the park is
// drawn, the loading screen goes about 14 seconds after it at the latest.
Task ParkScreen::RevealWhenDrawn() {
    co_await EndOfFrame();
    co_await Until([this] {
        IInstanceManager& parks = *Service<IInstanceManager>();
        return !parks.Switching() && parks.Current().Park->Stands() && view->Finished();
    });
    // Nobody could play without any cards, and they are asked for again and again.
    constexpr double LongestWait = 60;  // Seconds.
    const auto hasCards = [] { return Service<ICardManager>()->HasCatalogue(); };
    co_await Until([hasCards, end = RealTime() + LongestWait] { return hasCards() || RealTime() >= end; });
    // The wait above also ends when its time is up, so the cards are asked for once more. On this
    // path the loading screen is not taken away here.
    if (!hasCards()) {
        const WebError problem{"there are no cards"};
        bus->Publish(TerminateGameMessage(this, TerminateError::CriticalCommunicationTimeout, problem));
        co_return;
    }
    // Animals that turn up one after the other are no welcome; but a picture that never comes is no reason to stay out.
    constexpr double Patience = 4;  // Seconds, however slow the frames are.
    co_await Until([this, end = RealTime() + Patience] { return view->HasPictures() || RealTime() >= end; });
    bus->Publish(HideLoadingScreenMessage(this));
    // The exchange gives the old value, so the reminder comes with the first reveal and not with
    // later switches of parks.
    if (!std::exchange(hasStarted, true)) RemindOfLonelyAnimals();
}

}  // namespace Verantis::Pavilo
