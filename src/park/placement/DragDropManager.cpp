#include "park/placement/DragDropManager.h"

#include <cmath>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "park/model/IInstanceManager.h"
#include "park/objects/ChargeModule.h"
#include "park/placement/PlacementMessages.h"
#include "park/view/effects/FloatingTexts.h"

namespace Verantis::Pavilo {

static const Offer<DragDropManager> offerDragDropManager;
static const Views<DragDropCursor> knownDragDropManager;

void DragDropManager::DoDragDrop(const CardPointer& card) {
    input->StartInputMode(std::make_shared<DragDropInputMode>(bus, card, true));
}
void DragDropManager::DoClickClick(const CardPointer& card) {
    input->StartInputMode(std::make_shared<DragDropInputMode>(bus, card, false));
}

// --- The mode

// Arrows over what runs empty.
void DragDropInputMode::Start() {
    ShowEntityHighlightArrowsMessage arrows(this);
    for (const GameEntityPointer& entity : Service<IInstanceManager>()->Current().EntityManager->GetEntities()) {
        const auto* module = entity->GetModule<ChargeModule>();
        if (module && module->IsChargeable()) arrows.GoodEntities.push_back(entity);
    }
    bus.Publish(arrows);
    isNeeded = !arrows.GoodEntities.empty();
}

// Without arrows nobody knows what to do with it.
void DragDropInputMode::SetStartPosition(Cell middleOfView) {
    if (dragged || isNeeded) return;
    bus.Publish(ShowScrollingMessageMessage(this, "placement_nothing_to_fill", Color{1, 1, 1, 1}, middleOfView));
}

// Who puts it back among the cards means nothing that lies below them.
void DragDropInputMode::SetDown(bool down, Cell cell) {
    if (!dragged || down) return;
    const Input& input = *Input::Current();
    if (!input.WidgetAt(input.Main().Position)) return Drop(cell);
    Service<InputManager>()->StopInputMode(InputModeStop::Cancel);
}
void DragDropInputMode::OnClicked(Cell cell) {
    if (!dragged) Drop(cell);
}

void DragDropInputMode::Drop(Cell cell) {
    bus.Publish(DragDropMessage(this, card, cell));
    Service<InputManager>()->StopInputMode(InputModeStop::Commit);
}

void DragDropInputMode::Clear() { bus.Publish(ShowEntityHighlightArrowsMessage(this)); }

// --- The cursor

void DragDropCursor::Bind(Bindings& bind) { bind("DragDropIcon", dragDropIcon); }

void DragDropCursor::OnAwake() {
    const Service<InputManager> input;
    if (!input) return;  // A screen without a park.
    input->OnInputModeChanged.Connect(this, [this, input] {
        const auto mode = std::dynamic_pointer_cast<DragDropInputMode>(input->GetCurrentInputMode());
        dragDropIcon->SetActive(mode != nullptr);
        if (!mode) return;
        startTouchPosition = Input::Current()->Main().Position;
        dragged = mode->IsDragged();
        dragDropIcon->SetLocalPosition({});
        if (dragged) Follow();
    });
}

// After a tap on the card it waits in the middle of the screen until the finger or the mouse moves.
void DragDropCursor::OnFrame(float) {
    if (!dragDropIcon->Active()) return;
    if (dragged || !(Input::Current()->Main().Position == startTouchPosition)) Follow();
}

void DragDropCursor::Follow() {
    const Vector2 finger = Interface::PointOn(Host(), Input::Current()->Main().Position);
    dragDropIcon->SetLocalPosition({std::nearbyint(finger.x), std::nearbyint(finger.y), 0});
}

}  // namespace Verantis::Pavilo
