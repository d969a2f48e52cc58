#pragma once

#include <map>
#include <memory>

#include "tasks/tutorial/Tutorial.h"

namespace Verantis::Pavilo {

// Makes the tutorials from their definitions (content/definitions/tutorials.xml) and from how far the player has come.
class TutorialFactory : public Object {
public:
    explicit TutorialFactory(IMessageBus* bus) : bus(bus) {}

    void Load(const Xml& section);  // The manifest's "tutorials".
    // Null, with a line in the log, for one that isn't defined or can't be read. Steps that the back end doesn't know
    // yet go to the manager.
    std::shared_ptr<Tutorial> CreateTutorial(const TutorialProgress& progress, ITutorialManager& manager);

private:
    TutorialSteps CreateSteps(const Xml& tutorial) const;
    void AddSteps(const Xml& around, int group, TutorialSteps& steps) const;
    std::unique_ptr<TutorialStep> CreateStep(const Xml& definition) const;
    PointerConfig LoadPointer(const Xml& definition) const;

    IMessageBus* bus;
    Xml tutorials;
    std::map<std::string, PointerConfig> pointerPresets;
};

}  // namespace Verantis::Pavilo
