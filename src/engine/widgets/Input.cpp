/*
 * Queues what the platform reports and delivers it once per frame, in order. BeginFrame first
 * clears what held for the last frame only, then handles the reports, and updates hovering at the
 * end. A press fixes the pointer's target, which gets the drags and the release too, wherever the
 * pointer goes. Events climb from the target through its parents until an object wants them; keys
 * go to the focus, or to KeyPressed if there is none.
 */
#include "engine/widgets/Input.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

namespace {

constexpr float DragDistance = 16;  // Interface units: a finger that only taps stays within.
constexpr double DoubleClickSeconds = 0.4;
constexpr double SecondClickIgnored = 0.7;  // What was clicked takes a moment to vanish.

Input* current = nullptr;

}  // namespace

// The newest becomes the current one. The destructor clears the entry only if it is its own, so an
// older one may go later.
Input::Input(const Clock& clock, HitTest hitTest) : clock(clock), hitTest(std::move(hitTest)) { current = this; }

Input::~Input() {
    if (current == this) current = nullptr;
}

Input* Input::Current() { return current; }

// --- Reports

void Input::Press(Vector2 position, int pointer) { reports.push_back({Report::Press, pointer, position}); }

void Input::Move(Vector2 position, int pointer) {
    // Only moves in a row and of the same pointer are merged; a press or release between them
    // keeps its place in the order.
    const bool goesOn = !reports.empty() && reports.back().kind == Report::Move && reports.back().pointer == pointer;
    if (goesOn) reports.pop_back();  // A mouse reports far more often than frames come.
    reports.push_back({Report::Move, pointer, position});
}

void Input::Release(Vector2 position, int pointer) { reports.push_back({Report::Release, pointer, position}); }
void Input::Scroll(Vector2 position, float amount) { reports.push_back({Report::Scroll, 0, position, amount}); }
void Input::KeyDown(Key key) { reports.push_back({.kind = Report::KeyDown, .key = key}); }
void Input::KeyUp(Key key) { reports.push_back({.kind = Report::KeyUp, .key = key}); }
void Input::Type(std::string text) { reports.push_back({.kind = Report::Text, .text = std::move(text)}); }

// --- Delivery

void Input::BeginFrame() {
    pressedNow.clear();
    typedNow.clear();
    releasedNow.clear();
    // A lifted pointer stays for one frame, so that others can see ReleasedNow and its target.
    // Pointer 0 stays for good and keeps its position.
    std::erase_if(pointers, [](const PointerState& pointer) { return pointer.Id != 0 && !pointer.Down; });
    for (PointerState& pointer : pointers) {
        pointer.Movement = {};
        pointer.PressedNow = pointer.ReleasedNow = false;
        if (!pointer.Down) pointer.Target = nullptr;
    }
    // The queue is emptied first: what a handler reports waits for the next frame. Each report has
    // its own guard, so a failure does not cost the others.
    for (const Report& report : std::exchange(reports, {})) Guard("Input", [&] { Handle(report); });
    constexpr float LongestFrame = 0.1F;  // A click that came while one took longer waits for its end.
    secondClickIgnoredFor -= std::min(clock.RealFrameTime(), LongestFrame);
    // Moving alone is no use of the game; pressing, holding and typing are.
    if (AnythingPressedNow() || std::ranges::any_of(pointers, &PointerState::Down)) lastUse = clock.RealTime();
    for (PointerState& pointer : pointers) UpdateHovered(pointer);
}

void Input::Handle(const Report& report) {
    // The kinds up to Scroll carry a position, so this comparison depends on their order. The
    // pointer moves there first, which lets a press or release act at its own place.
    if (report.kind <= Report::Scroll) HandleMove(Pointer(report.pointer), report.position);
    switch (report.kind) {
        case Report::Press:
            return HandlePress(Pointer(report.pointer));
        case Report::Move:
            return;
        case Report::Release:
            return HandleRelease(Pointer(report.pointer));
        case Report::Scroll:
            return HandleScroll(report.wheel);
        case Report::KeyDown:
            return HandleKey(report.key);
        case Report::KeyUp:
            held.erase(report.key);
            releasedNow.insert(report.key);
            return;
        case Report::Text:
            if (focus) focus->OnText(report.text);
            return;
    }
}

void Input::HandlePress(PointerState& pointer) {
    if (pointer.Down) return;
    // Compared with the press before, so this must come before Pressed is overwritten.
    const bool isIgnored = secondClickIgnoredFor > 0 && Near(pointer.Position, pointer.Pressed);
    pointer.Down = pointer.PressedNow = true;
    pointer.Dragging = false;
    pointer.Pressed = pointer.Position;
    pointer.Travelled = 0;
    // An ignored press is down all the same, but without a target neither it nor its drag or
    // release reaches a receiver.
    pointer.Target = isIgnored ? nullptr : ReceiverAt(pointer.Position);
    // A press anywhere but on the object with the focus takes the focus away, also one that hits
    // nothing.
    if (focus && !FocusIsAt(pointer.Target.Get())) SetFocus(nullptr);
    Deliver(pointer.Target, [&](IPointerReceiver& receiver) { receiver.OnPress(pointer, true); });
}

void Input::HandleMove(PointerState& pointer, Vector2 position) {
    Vector2 movement = position - pointer.Position;
    if (movement == Vector2{}) return;
    pointer.Position = position;
    pointer.Movement += movement;
    pointer.Travelled += movement.Length();
    if (!pointer.Down) return;
    if (!pointer.Dragging) {
        if (Near(position, pointer.Pressed)) return;
        pointer.Dragging = true;
        // At one pixel per unit, a press at 100 followed by moves to 110 and 130 gives a first
        // step of 30, not 20: the 10 that were held back are included.
        movement = position - pointer.Pressed;  // What is dragged stays under the finger.
        Deliver(pointer.Target, [&](IPointerReceiver& receiver) { receiver.OnDragStart(pointer); });
    }
    // The target is read anew: if OnDragStart redirected the drag, the new receiver gets this
    // step.
    Deliver(pointer.Target, [&](IPointerReceiver& receiver) { receiver.OnDrag(pointer, movement); });
}

void Input::HandleRelease(PointerState& pointer) {
    if (!pointer.Down) return;
    pointer.Down = false;
    pointer.ReleasedNow = true;
    if (pointer.Dragging) Deliver(pointer.Target, [&](IPointerReceiver& receiver) { receiver.OnDragEnd(pointer); });
    Deliver(pointer.Target, [&](IPointerReceiver& receiver) { receiver.OnPress(pointer, false); });
    // A click needs a release over the object that was pressed, without a drag between. It comes
    // after OnPress with false.
    if (!pointer.Dragging && pointer.Target && pointer.Target == ReceiverAt(pointer.Position)) HandleClick(pointer);
    pointer.Dragging = false;
}

void Input::HandleClick(PointerState& pointer) {
    const bool isSecond = lastClick.target == pointer.Target && Near(lastClick.position, pointer.Position) &&
                          clock.RealTime() - lastClick.time <= DoubleClickSeconds;
    // After a double click only the time is kept, so a third click begins a new pair.
    // IgnoreSecondClick still needs the time.
    lastClick = isSecond ? Click{clock.RealTime()} : Click{clock.RealTime(), pointer.Position, pointer.Target};
    const Ref<SceneObject> target = pointer.Target;
    Deliver(target, [&](IPointerReceiver& receiver) { receiver.OnClick(pointer); });
    if (isSecond) Deliver(target, [&](IPointerReceiver& receiver) { receiver.OnDoubleClick(pointer); });
}

void Input::HandleScroll(float amount) {
    lastUse = clock.RealTime();
    const PointerState& pointer = Main();
    Deliver(ReceiverAt(pointer.Position), [&](IPointerReceiver& receiver) { receiver.OnScroll(pointer, amount); });
}

void Input::HandleKey(Key key) {
    lastClick = {};  // The next one is a first one again.
    // A key that is already held is a repeat: it counts as typed and reaches the focus, but is
    // neither pressed anew nor sent to KeyPressed.
    const bool isRepeated = !held.insert(key).second;
    if (!isRepeated) pressedNow.insert(key);
    typedNow.insert(key);
    if (focus) return focus->OnKey(key);
    if (!isRepeated) KeyPressed(key);
}

// While it is down, a pointer highlights nothing but what it pressed.
void Input::UpdateHovered(PointerState& pointer) {
    Ref<SceneObject> over = pointer.Down || PointsUnpressed ? ReceiverAt(pointer.Position) : nullptr;
    if (pointer.Down && !(over == pointer.Target)) over = nullptr;
    if (over == pointer.Hovered) return;
    // Hovered is changed before anyone is told, and the old object hears of it before the new one.
    const Ref<SceneObject> before = std::exchange(pointer.Hovered, over);
    Deliver(before, [&](IPointerReceiver& receiver) { receiver.OnHover(pointer, false); });
    Deliver(over, [&](IPointerReceiver& receiver) { receiver.OnHover(pointer, true); });
}

void Input::Deliver(const Ref<SceneObject>& target, const std::function<void(IPointerReceiver&)>& call) {
    // Starts with the target itself and ends at the first object that wanted the event. A null
    // target gets nothing.
    for (SceneObject* object = target.Get(); object && !Offer(*object, call); object = object->Parent()) {
    }
}

// Whether a receiver on this object wanted the event. One that fails is logged and has wanted it.
bool Input::Offer(SceneObject& object, const std::function<void(IPointerReceiver&)>& call) {
    bool wanted = false;
    // By index, because receivers may add components. NOLINTNEXTLINE(modernize-loop-convert)
    for (size_t index = 0; index < object.Components().size(); ++index) {
        Component& component = *object.Components()[index];
        auto* receiver = component.Running() ? dynamic_cast<IPointerReceiver*>(&component) : nullptr;
        if (!receiver) continue;
        // Set anew for each call: a receiver has taken the event unless the flag is cleared
        // meanwhile. All running receivers on the object are called, and one that wants it is
        // enough to stop the climb.
        receiver->wanted = true;
        Guard(TypeNameOf(component) + " on a pointer event", [&] { call(*receiver); });
        wanted |= receiver->wanted;
    }
    return wanted;
}

SceneObject* Input::ReceiverAt(Vector2 position) const {
    if (SceneObject* widget = hitTest(position)) return widget;
    return fallThrough ? &fallThrough->Host() : nullptr;
}

// The distance is in interface units: at 2 pixels per unit, 32 pixels still count as near.
bool Input::Near(Vector2 a, Vector2 b) const { return (a - b).Length() <= DragDistance * PixelsPerUnit; }

PointerState& Input::Pointer(int id) {
    const auto found = std::ranges::find_if(pointers, [id](const auto& known) { return known.Id == id; });
    return found != pointers.end() ? *found : pointers.emplace_back(PointerState{.Id = id});
}

// --- What others ask for

bool Input::AnythingPressedNow() const {
    return !pressedNow.empty() ||
           std::ranges::any_of(pointers, [](const PointerState& pointer) { return pointer.PressedNow; });
}

void Input::NoteDeed() {
    // The release counts as well, because clicks are delivered with it.
    const bool isOfPlayer = current && (current->AnythingPressedNow() || current->Main().ReleasedNow);
    if (isOfPlayer) current->lastDeed = current->clock.RealTime();
}

void Input::ClickOn(SceneObject& control) {
    Deliver(&control, [this](IPointerReceiver& receiver) { receiver.OnClick(Main()); });
}

void Input::IgnoreSecondClick() {
    // Counts from the click, not from this call: 0.1 seconds after it, 0.6 remain.
    secondClickIgnoredFor = static_cast<float>(lastClick.time + SecondClickIgnored - clock.RealTime());
}

void Input::RedirectDrag(int pointer, Component* receiver) {
    PointerState& redirected = Pointer(pointer);
    if (!redirected.Down) return;
    redirected.Target = receiver ? &receiver->Host() : nullptr;
    // Later moves then arrive as OnDrag without an OnDragStart, and the release makes no click.
    // With a null receiver the rest of the drag goes nowhere.
    redirected.Dragging = true;
}

void Input::SetFocus(IKeyReceiver* receiver) {
    if (focus == receiver) return;
    // Exchanged before the calls, so that a handler already finds the new focus. It is read again
    // below, since the first call may change it.
    const Ref<IKeyReceiver> before = std::exchange(focus, Ref<IKeyReceiver>(receiver));
    if (before) before->OnFocus(false);
    if (focus) focus->OnFocus(true);
}

bool Input::FocusIsAt(const SceneObject* object) const {
    // A key receiver need not be a component; one that is not sits on no object, so a press
    // anywhere ends its focus.
    const auto* component = dynamic_cast<const Component*>(focus.Get());
    return component && &component->Host() == object;
}

}  // namespace Engine
