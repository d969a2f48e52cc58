#pragma once

#include "core/Initializer.h"

namespace Verantis::Pavilo {

class IInstanceManager;

// The player waits long for a station, an office or a museum: they hear of it when it was finished while they were
// away.
class ConstructionNews : public InitializableService {
public:
    ConstructionNews(IMessageBus* bus, IInstanceManager* parks) : InitializableService(bus), parks(parks) {}

    void InitializeSelf() override;

private:
    void Tell();
    void Remember();  // What is being built now.

    IInstanceManager* parks;
};

}  // namespace Verantis::Pavilo
