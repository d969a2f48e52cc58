#pragma once

#include <cmath>
#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "engine/base/Task.h"
#include "park/model/Cell.h"

namespace Verantis::Core {
class IMessageBus;
}

namespace Verantis::Pavilo {

class GameEntity;

enum class InputModeStop { Cancel, Commit, Confirm };

// What taps and drags on the park do. The default mode, this class itself, leaves them to the camera and the selection
// of objects; each other mode serves one task: to move an object, to place a card, to draw paths.
class InputMode : public Object {
public:
    virtual int CardId() const { return 0; }  // Of the card that the player is using; 0: none.

    virtual void Start() {}
    // One of these ends it.
    virtual void Confirm() {}  // The player has decided: now the back end is asked.
    virtual void Commit() {}   // The result is final.
    virtual void Cancel() {}   // What it has changed is to be undone.

    virtual void SetStartPosition(Cell) {}  // After its start.
    virtual void PostStart() {}             // Everybody knows that it has started.
    void SetCurrentCell(Cell cell);         // Under the finger; also before its start.
    virtual void TakeHold(const std::vector<std::shared_ptr<GameEntity>>& /*seen*/) {
    }  // A drag is about to begin there.
    virtual void SetDown(bool /*down*/, Cell) {}
    virtual void OnClicked(Cell) {}
    virtual bool IsHotZone(Cell) const { return true; }  // A drag that begins there is the mode's, not the camera's.
    // While something is dragged to the edge of the screen.
    virtual bool ShouldScrollAtBorder() const { return false; }

protected:
    virtual void OnCurrentCellSet(Cell, bool /*changed*/) {}

private:
    std::optional<Cell> currentCell;
};
using InputModePointer = std::shared_ptr<InputMode>;

class IWorldPositionProvider {
public:
    virtual ~IWorldPositionProvider() = default;
    virtual Cell GetCurrentWorldViewCell() const = 0;  // In the middle of the view.
};

// Knows what the player is doing in the park: exactly one mode is current at any time.
class InputManager : public Object {
public:
    explicit InputManager(IMessageBus* bus);

    // Cancels the current one. It begins there, or else in the middle of the view.
    void StartInputMode(InputModePointer mode, std::optional<Cell> start = {});
    void StopInputMode(InputModeStop stop);  // The default one follows, unless the mode has started another.
    Event<> OnInputModeChanged;

    const InputModePointer& GetCurrentInputMode() const { return currentMode; }  // Null while one is being stopped.
    bool IsDefaultInputMode() const { return currentMode == defaultMode; }
    bool HandsAreFull() const { return handsAreFull; }  // Or are so in a moment: another copy of a card follows.
    Event<> OnHandsChanged;
    // The keys are for the park: nothing lies over it, and nobody types.
    static bool HearsKeys();

    // For the current mode.
    void InjectHold(const std::vector<std::shared_ptr<GameEntity>>& seen) { currentMode->TakeHold(seen); }
    void InjectCurrentCell(Cell cell);
    void InjectDown(Cell cell);
    void InjectUp(Cell cell);
    void InjectClicked(Cell cell);
    void InjectTap(Vector3 ground);  // All of it.
    bool Handles(Cell cell) const { return currentMode && currentMode->IsHotZone(cell); }
    bool ShouldScrollAtBorder() const { return currentMode && currentMode->ShouldScrollAtBorder(); }

    // It is over for the player, but still waits for something.
    void Keep(InputModePointer mode) { kept.push_back(std::move(mode)); }
    const std::vector<InputModePointer>& Kept() const { return kept; }
    void Release(const InputMode* mode);

    double ViewHeldAt = -HUGE_VAL;  // By the player's fingers or keys, at last; on the real-time clock.
    Vector3 HandledTouch;           // The point of the ground that a mode was touched at last.
    Ref<IWorldPositionProvider> WorldView;

private:
    void LookAtHands();
    void FreeHandsAfter(SimpleWait pause);
    void SetHandsAreFull(bool value);

    const InputModePointer defaultMode = std::make_shared<InputMode>();
    InputModePointer currentMode = defaultMode;
    std::optional<Cell> currentCell;
    std::vector<InputModePointer> kept;
    bool handsAreFull = false;
    TaskHandle restOfHands;
};

}  // namespace Verantis::Pavilo
