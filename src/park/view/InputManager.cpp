/*
 * Passes touches on the park to the current mode and sees to the change from one mode to the next.
 * StartInputMode cancels what was going on; StopInputMode ends a mode and falls back to the
 * default one. Beside this it tracks whether the player's hands are full, which outlasts a mode
 * for a moment while kept ones still wait for something.
 */
#include "park/view/InputManager.h"

#include <utility>

#include "core/ICoroutineStarter.h"
#include "core/Initializer.h"
#include "core/ParkSwitchedMessage.h"
#include "core/ServiceManager.h"
#include "engine/widgets/Input.h"
#include "ui/popups/PopupManager.h"
#include "ui/windows/Navigator.h"

namespace Verantis::Pavilo {

static const Offer<InputManager> offerInputManager;

// The hook runs even if the cell is the same; the first cell counts as changed.
void InputMode::SetCurrentCell(Cell cell) {
    const bool changed = currentCell != cell;
    currentCell = cell;
    OnCurrentCellSet(cell, changed);
}

InputManager::InputManager(IMessageBus* bus) {
    // What the player was about to do belongs to the park that was shown.
    const auto cancel = [this](const auto&) { StopInputMode(InputModeStop::Cancel); };
    bus->Subscribe<DeInitializeApplicationMessage>(this, cancel);
    bus->Subscribe<ParkSwitchedMessage>(this, cancel);
}

// Holds the mode, which may start another. NOLINTNEXTLINE(performance-unnecessary-value-param)
void InputManager::StartInputMode(InputModePointer mode, std::optional<Cell> start) {
    // After StopInputMode there is no current mode here, so one that was committed or confirmed is
    // not cancelled as well.
    if (const InputModePointer previous = currentMode) previous->Cancel();
    currentMode = mode;
    if (currentCell) mode->SetCurrentCell(*currentCell);
    mode->Start();
    // Without a view there may be no start at all, and SetStartPosition is left out.
    if (!start && WorldView) start = WorldView->GetCurrentWorldViewCell();
    if (start) mode->SetStartPosition(*start);
    OnInputModeChanged();
    LookAtHands();
    mode->PostStart();
}

// Another mode than the default fills the hands at once, and with nothing kept the default frees
// them at once. Otherwise they stay as they are for up to a second.
void InputManager::LookAtHands() {
    constexpr double LongestPause = 1;  // Seconds to the next copy, which follows the answer.
    restOfHands.Stop();
    if (!IsDefaultInputMode() || kept.empty()) return SetHandsAreFull(!IsDefaultInputMode());
    FreeHandsAfter(RealSeconds(LongestPause));
}

void InputManager::Release(const InputMode* mode) {
    std::erase_if(kept, [mode](const InputModePointer& held) { return held.get() == mode; });
    // Waits for the end of the frame: a mode that starts before then stops the wait in
    // LookAtHands, and the hands do not seem free in between.
    if (handsAreFull && kept.empty() && IsDefaultInputMode()) FreeHandsAfter(EndOfFrame());
}

void InputManager::FreeHandsAfter(SimpleWait pause) {
    restOfHands.Stop();
    restOfHands = Service<ICoroutineStarter>()->StartCoroutine(RunAfter(pause, [this] { SetHandsAreFull(false); }));
}

void InputManager::SetHandsAreFull(bool value) {
    if (std::exchange(handsAreFull, value) != value) OnHandsChanged();
}

bool InputManager::HearsKeys() {
    const PopupManager* popups = PopupManager::Instance();
    const bool isCovered = Navigator::IsWindowOpen() || (popups && popups->IsOverlayShown());
    return !isCovered && !Need(Input::Current()).Focus();
}

void InputManager::StopInputMode(InputModeStop stop) {
    // Cleared before the mode is told, so that a mode which calls this again from its own Cancel,
    // Commit or Confirm finds nothing to stop.
    const InputModePointer stopped = std::exchange(currentMode, nullptr);
    if (!stopped) return;  // It is being stopped already.
    if (stop == InputModeStop::Cancel) stopped->Cancel();
    if (stop == InputModeStop::Commit) stopped->Commit();
    if (stop == InputModeStop::Confirm) stopped->Confirm();
    if (!currentMode) StartInputMode(defaultMode);
}

// A mode may end itself in any of these, so it is held until they return.

void InputManager::InjectCurrentCell(Cell cell) {
    // Remembered even while no mode is current: StartInputMode hands it to the next one.
    currentCell = cell;
    if (const InputModePointer mode = currentMode) mode->SetCurrentCell(cell);
}

void InputManager::InjectDown(Cell cell) {
    if (const InputModePointer mode = currentMode) mode->SetDown(true, cell);
}

void InputManager::InjectUp(Cell cell) {
    if (const InputModePointer mode = currentMode) mode->SetDown(false, cell);
}

void InputManager::InjectClicked(Cell cell) {
    if (const InputModePointer mode = currentMode) mode->OnClicked(cell);
}

void InputManager::InjectTap(Vector3 ground) {
    const Cell cell = Cell::At(ground);
    // Set first, so that the mode can already read the exact point during the four calls.
    HandledTouch = ground;
    InjectDown(cell);
    InjectCurrentCell(cell);
    InjectUp(cell);
    InjectClicked(cell);
}

}  // namespace Verantis::Pavilo
