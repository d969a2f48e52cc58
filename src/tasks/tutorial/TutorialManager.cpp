/*
 * Fetches how far the player has come in each tutorial, builds those still open and starts them
 * together once three things hold: the progress has arrived, the game is initialized and the own
 * park stands. Each of these events leads to Begin, so they may come in any order. From then on
 * every step of a tutorial is sent to the back end, and its end runs the registered actions and is
 * published on the bus. Apart from this, a guest user can be registered and logged in.
 */
#include "tasks/tutorial/TutorialManager.h"

#include <algorithm>

#include "backend/ILevel.h"
#include "backend/IUserManager.h"
#include "core/IConfig.h"
#include "core/Initializer.h"
#include "core/Logger.h"
#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/data/Text.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkMessages.h"
#include "services/IMobileAppTrackingManager.h"
#include "tasks/tutorial/TutorialMessages.h"
#include "tasks/tutorial/TutorialService.h"

namespace Verantis::Pavilo {

static const Offer<ITutorialManager, TutorialManager> offerTutorialManager;

// Of those who play the tutorial anew.
static std::string GuestPassword() { return Service<IConfig>()->GetValue("tutorial/password"); }

TutorialManager::TutorialManager(IMessageBus* bus, TutorialFactory* factory, TutorialService* service,
                                 IUserLevelProvider* levels, IUserManager* users)
    : InitializableService(bus), factory(factory), service(service), levels(levels), users(users) {
    // These handlers belong to the constructor, not to InitializeSelf, so a guest can be
    // registered whether or not the tutorials were initialized. Inside the lambda, this->users is
    // needed because the plain name means the constructor's parameter, which is not captured.
    service->registerTutorialUser.OnComplete.Connect(this, [this](const std::string& name) {
        if (!name.empty()) return this->users->ValidateLogin(name, GuestPassword());
        Logger::Log("[Tutorial]Could not register new dummy tutorial user", LogLevel::Warning);
    });
    service->registerTutorialUser.OnError.Connect(this, [](const WebError& error) {
        Logger::Log("[Tutorial]Error trying to register dummy tutorial user: " + error.message, LogLevel::Warning);
    });
}

void TutorialManager::ReregisterTutorialUserAndLogin() {
    // The password is checked first, so that no guest is registered whom the later login could not
    // let in.
    if (!GuestPassword().empty()) return service->registerTutorialUser();
    Logger::Log("[Tutorial]The configuration has no password for guests", LogLevel::Warning);
}

// --- Life

void TutorialManager::InitializeSelf() {
    Listen(service->getTutorialProgress.OnComplete, &TutorialManager::ReceiveProgress);
    Listen(service->getTutorialProgress.OnError, [](const WebError& error) {
        Logger::Log("[Tutorial]getTutorialProgress failed: " + error.message, LogLevel::Warning);
    });
    Listen<AllInitializedMessage>([this] {
        gameRuns = true;
        Begin();
    });
    Listen<ParkMessage>(&TutorialManager::Begin);
    // Asked for last, when all listeners are in place, so no answer can be missed.
    service->getTutorialProgress();
}

void TutorialManager::DeInitializeSelf() {
    // Executers stay registered; only the tutorials and the three flags go back to their start.
    for (const auto& tutorial : tutorials) tutorial->DeActivate();
    tutorials.clear();
    received = gameRuns = initialized = false;
}

void TutorialManager::ReceiveProgress(const std::vector<TutorialProgress>& answer) {
    constexpr int MaxTutorialLevel = 10;
    // Only the first answer counts; a later one would build the tutorials again.
    if (std::exchange(received, true)) return;
    for (const TutorialProgress& progress : answer) {
        if (progress.Fulfilled) continue;
        // At level 9 an open tutorial is still built; from level 10 it is only reported as
        // finished, without its actions or a TutorialFinishedMessage.
        if (levels->Level().Level >= MaxTutorialLevel) {
            service->tutorialFinished(progress.Type);
            continue;
        }
        const auto tutorial = factory->CreateTutorial(progress, *this);
        if (tutorial && !GetTutorial(tutorial->Type)) Add(tutorial);  // Nobody would see a second one, or its end.
    }
    Begin();
}

void TutorialManager::Add(const std::shared_ptr<Tutorial>& tutorial) {
    tutorials.push_back(tutorial);
    tutorial->OnStepProgressed.Connect(this, [this, type = tutorial->Type](const TutorialStep& step) {
        UpdateServerProgressEntry(step.CurrentProgress(type));
        if (step.Fulfilled && step.StepId == "main26") {
            Service<IMobileAppTrackingManager>()->TrackEvent(IMobileAppTrackingManager::Events::TutorialDone);
        }
    });
    // A shared pointer in the handler would make the tutorial own itself through OnFinish and
    // never be freed.
    const std::weak_ptr<Tutorial> held = tutorial;
    tutorial->OnFinish.Connect(this, [this, held] { Finish(held.lock()); });
}

void TutorialManager::Begin() {
    const bool parkStands = Service<IInstanceManager>()->Own().Park->Stands();
    // The exchange must stand last: it marks the start as done only if the other conditions hold.
    // If the park is still missing, initialized stays false and the next ParkMessage tries again.
    // It is set before Activate, so a nested call returns here.
    if (!received || !gameRuns || !parkStands || std::exchange(initialized, true)) return;
    for (const auto& tutorial : tutorials) tutorial->Activate();
    bus->Publish(TutorialsInitializedMessage(this));
}

void TutorialManager::Finish(const std::shared_ptr<Tutorial>& tutorial) {
    // The back end knows the types in lower case, such as "main".
    service->tutorialFinished(LowerCase(EnumName(tutorial->Type)));
    for (const TutorialFulfilledAction& action : tutorial->FulfilledActions) {
        const auto executer = executers.find(action.Type);
        if (executer != executers.end()) {
            executer->second->ExecuteAction(action);
        } else {
            const std::string name = EnumName(action.Type);
            Logger::Log("[Tutorial]No action executer found for action '" + name + "'", LogLevel::Warning);
        }
    }
    bus->Publish(TutorialFinishedMessage(this, tutorial));
}

// --- For others

bool TutorialManager::InTutorial() const {
    // Tutorials that wait for Begin count too; with an empty list the result is false.
    return std::ranges::any_of(tutorials, [](const auto& tutorial) { return !tutorial->Fulfilled(); });
}

bool InTutorial() {
    const Service<ITutorialManager> tutorials;
    return tutorials && tutorials->InTutorial();
}

std::shared_ptr<Tutorial> TutorialManager::GetTutorial(TutorialType type) const {
    const auto found = std::ranges::find(tutorials, type, [](const auto& tutorial) { return tutorial->Type; });
    return found == tutorials.end() ? nullptr : *found;
}

void TutorialManager::RegisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) {
    // The first executer for a type stays; emplace ignores a second one until the first is
    // deregistered.
    executers.emplace(type, executer);
}

void TutorialManager::DeregisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) {
    const auto registered = executers.find(type);
    // Only the executer that holds the type can remove it, so one that was turned away on
    // registering does no harm here.
    if (registered != executers.end() && registered->second == executer) executers.erase(registered);
}

}  // namespace Verantis::Pavilo
