/*
 * Declares the manager that holds the player's tutorials and links them to the back end, the
 * message bus and the executers of their final actions. Progress comes in through ReceiveProgress,
 * Add hooks up each tutorial, Begin starts them all and Finish handles the end of one. The three
 * flags decide when Begin may act.
 */
#pragma once

#include <map>
#include <vector>

#include "core/Initializer.h"
#include "tasks/tutorial/Tutorial.h"
#include "tasks/tutorial/TutorialFactory.h"
#include "tasks/tutorial/TutorialService.h"

namespace Verantis::Core {
class IUserLevelProvider;
class IUserManager;
}  // namespace Verantis::Core

namespace Verantis::Pavilo {

// Takes the player up where they stopped, and tells the back end of every step. A tutorial begins when the own park
// stands.
class TutorialManager : public InitializableService, public ITutorialManager {
public:
    TutorialManager(IMessageBus* bus, TutorialFactory* factory, TutorialService* service, IUserLevelProvider* levels,
                    IUserManager* users);

    InitPriority Priority() const override { return InitPriority::PreInit; }

    // Stays true after the tutorials are finished, until DeInitializeSelf resets it.
    bool TutorialsInitialized() const override { return initialized; }
    bool InTutorial() const override;
    std::shared_ptr<Tutorial> GetTutorial(TutorialType type) const override;
    void RegisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) override;
    void DeregisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) override;
    void UpdateServerProgressEntry(const ProgressEntry& entry) override { service->updateTutorialProgressEntry(entry); }
    void ReregisterTutorialUserAndLogin() override;

protected:
    void InitializeSelf() override;
    void DeInitializeSelf() override;

private:
    void ReceiveProgress(const std::vector<TutorialProgress>& answer);
    void Add(const std::shared_ptr<Tutorial>& tutorial);
    void Begin();
    void Finish(const std::shared_ptr<Tutorial>& tutorial);

    TutorialFactory* factory;
    TutorialService* service;
    IUserLevelProvider* levels;
    IUserManager* users;
    // Finished tutorials stay in here, so GetTutorial still finds them; InTutorial therefore asks
    // each whether it is fulfilled.
    std::vector<std::shared_ptr<Tutorial>> tutorials;
    // At most one per type, and not owned: an executer has to deregister before it is destroyed.
    std::map<FulfilledActionType, ITutorialActionExecuter*> executers;
    // Set by the first answer, even an empty one.
    bool received = false;
    bool gameRuns = false;
    bool initialized = false;
};

}  // namespace Verantis::Pavilo
