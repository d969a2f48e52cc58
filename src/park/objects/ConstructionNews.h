#pragma once

#include <vector>

#include "core/Initializer.h"

namespace Verantis::Pavilo {

class BuildingDataProvider;
class IInstanceManager;

// The player hears of what was finished while they were away. For a station, an office or a museum they have waited
// long: that is told also when it stands elsewhere in the park.
class ConstructionNews : public InitializableService {
public:
    ConstructionNews(IMessageBus* bus, IInstanceManager* parks) : InitializableService(bus), parks(parks) {}

    void InitializeSelf() override;

private:
    std::vector<const BuildingDataProvider*> Finished() const;  // Since the last look.
    void Tell();
    void Follow();
    void Greet(const BuildingDataProvider& building);  // And offer to go there.
    void Remember();                                   // What is being built now.

    IInstanceManager* parks;
};

}  // namespace Verantis::Pavilo
