#pragma once

#include <memory>
#include <string>

#include "engine/data/EnumNames.h"

namespace Verantis::Pavilo {

class Tutorial;
struct ProgressEntry;

enum class TutorialType { Main, Shop };
ENUM_NAMES(TutorialType, Main, Shop)

// What else happens when a tutorial is finished.
enum class FulfilledActionType { GenerateTasks };
ENUM_NAMES(FulfilledActionType, GenerateTasks)
struct TutorialFulfilledAction {
    FulfilledActionType Type;
    std::string Value;
};
class ITutorialActionExecuter {
public:
    virtual ~ITutorialActionExecuter() = default;
    virtual void ExecuteAction(const TutorialFulfilledAction& action) = 0;
};

class ITutorialManager {
public:
    virtual ~ITutorialManager() = default;
    virtual bool TutorialsInitialized() const = 0;
    virtual bool InTutorial() const = 0;  // At least one is not finished: everything that could disturb it waits.
    virtual std::shared_ptr<Tutorial> GetTutorial(TutorialType type) const = 0;  // Null when it is finished.

    virtual void RegisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) = 0;
    virtual void DeregisterActionExecuter(ITutorialActionExecuter* executer, FulfilledActionType type) = 0;
    virtual void UpdateServerProgressEntry(const ProgressEntry& entry) = 0;
    virtual void ReregisterTutorialUserAndLogin() = 0;  // As a guest who begins anew.
};

bool InTutorial();  // Likewise; false as long as there is no manager.

}  // namespace Verantis::Pavilo
