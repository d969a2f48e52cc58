#pragma once

#include <vector>

#include "core/Namespace.h"
#include "engine/base/Object.h"

namespace Verantis::Core {

class IUpdater;

// Something that works a little in every frame. The container gives the updater to each one that it makes.
class IUpdatable {
public:
    virtual ~IUpdatable() = default;
    virtual void SetUpdater(IUpdater* updater) = 0;
    virtual bool TimedUpdate(float seconds) = 0;  // False: not to be called any more.
};

class IUpdater {
public:
    virtual ~IUpdater() = default;
    virtual void AddUpdatable(IUpdatable* item) = 0;
    virtual void RemoveUpdatable(IUpdatable* item) = 0;
    virtual void Update(float seconds) = 0;
};

// Calls its items in the order of their addition; those added during a pass have their turn in it.
class ApplicationUpdater : public Object, public IUpdater {
public:
    void AddUpdatable(IUpdatable* item) override;
    void RemoveUpdatable(IUpdatable* item) override;
    void Update(float seconds) override;

private:
    std::vector<Ref<IUpdatable>> updatables;
};

}  // namespace Verantis::Core
