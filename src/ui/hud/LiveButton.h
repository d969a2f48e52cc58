#pragma once

#include "ui/ViewModelBehavior.h"

namespace Verantis::Core {

class LiveButtonBase : public ViewModelBehavior {
public:
    bool Waits() const { return waits; }

protected:
    // Whether there is something to take or to choose: then it is in view among the others of its column.
    void SetWaits(bool value) {
        if (std::exchange(waits, value) != value) Need(Host().Get<Widget>()).MarkChanged();
    }

private:
    bool waits = false;
};

// A button in the park that is there only while its feature has something to show. It hears of changes also while it is
// hidden, and while it is there it follows the time.
template <class ChangedMessage>
class LiveButton : public LiveButtonBase {
protected:
    void OnAwake() override { bus->Subscribe<ChangedMessage>(this, &LiveButton::Refresh); }
    void Init() override { StartTimer(1); }
    void OnTimerTick() override { Refresh(); }

    virtual void Refresh() = 0;  // Shows or hides it, and says how things stand.
};

}  // namespace Verantis::Core
