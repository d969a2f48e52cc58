#pragma once

#include <utility>

#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Core {

// A popup or window that the player has asked for, until the back end's answer can open it. Whoever opens or closes a
// window before that, or begins to place something, has gone on: nothing comes up in front of what they do now.
//
//     previewOfLevel.Await();                         // With the tap.
//     if (previewOfLevel.Arrives()) ShowPreview();    // With the answer.
class AwaitedView : public Object {
public:
    explicit AwaitedView(IMessageBus* bus) {
        bus->Subscribe<WindowOpenedMessage>(this, [this](const auto&) { Forget(); });
        bus->Subscribe<WindowClosedMessage>(this, [this](const auto&) { Forget(); });
    }

    void Await() {
        isAwaited = true;
        wasPlacing = IsPlacing();
    }
    void Forget() { isAwaited = false; }
    bool IsAwaited() const { return isAwaited; }
    bool Arrives() { return std::exchange(isAwaited, false) && (wasPlacing || !IsPlacing()); }

private:
    static bool IsPlacing() {
        const PopupManager* popups = PopupManager::Instance();
        return popups && popups->HandsAreFull();
    }

    bool isAwaited = false;
    bool wasPlacing = false;
};

}  // namespace Verantis::Core
