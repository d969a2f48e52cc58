#pragma once

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/scene/Component.h"

namespace Engine {

class Clock;

// What tweens and springs share: they move something of their object, each by its own clock, frame by frame. They stand
// still while the object is inactive and end with it. Where two move the same thing, the one that began later wins.
class Motion : public Component {
public:
    bool RealTime = false;  // Also while the game is paused.
    Event<> Finished;

    bool Moving() const { return moving; }
    void Stop() { moving = false; }  // Where it is now; nothing is raised.

    static void StepAll(const Clock& clock);  // Once per frame, after the tasks and before the late steps.

protected:
    void Begin();
    void Finish();
    virtual void Step(float seconds) = 0;

private:
    bool moving = false;
    bool listed = false;
};

}  // namespace Engine
