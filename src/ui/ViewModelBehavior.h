#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Listener.h"
#include "core/ServiceLocator.h"
#include "engine/layout/Bindings.h"
#include "engine/layout/Views.h"
#include "engine/widgets/View.h"
#include "ui/parts/Forward.h"

namespace Verantis::Core {

// The base of every view of the game: windows, popups, tiles of lists, the menu. What happens to it, and what to
// override for it:
//
//     made           OnAwake        its controls are bound already; it may still be hidden
//     shown          Init, and LateInit a moment later; everything in it is awake
//     hidden         DeInit; then what it listens to ends
//
// Views open popups and windows by messages only.
class ViewModelBehavior : public View, public Listener {
public:
    ViewModelBehavior();

    void OnCreated() final;
    void OnEnabled() final;
    void OnDisabled() final;
    bool IsInitialized() const { return initialized; }  // Its Init has gone well.

protected:
    virtual void OnAwake() {}
    virtual void Init() {}
    virtual void LateInit() {}
    virtual void DeInit() {}

    // What windows and popups as such do at these moments; runs before the above.
    virtual void FrameAwake() {}
    virtual void FrameInit() {}
    virtual void FrameLateInit() {}
    virtual void FrameDeInit() {}

    // Calls OnTimerTick again and again, for the first time after that many seconds of game time.
    void StartTimer(float seconds);
    void StopTimer();
    virtual void OnTimerTick() {}

    // A text to be confirmed. Without a title it is bad news.
    void ShowPopup(const std::string& text, const std::optional<std::string>& title, const std::string& icon);

private:
    Task TimerEvent();

    float timerInterval = 0;
    bool initialized = false;
};

// The view of that class among the children of an object. At its first use it is made, inactive, from the layout of its
// class's name. Null when nobody has written it yet: then the log says so.
View* FindOrMakeView(SceneObject& parent, TypeId type);
View* FindView(const SceneObject& parent, TypeId type);

}  // namespace Verantis::Core
