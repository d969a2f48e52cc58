/*
 * Turns what the pointer does into events and a look. The pointer callbacks and SetUsable set the
 * flags usable, hovered and held, from which Draw picks a sprite; clicks that pass the checks of
 * OnClick raise Clicked. SetHeld raises Held on a change and, for repeating buttons, OnPress
 * starts a task that clicks while held stays true. Toggle puts a value on top and changes it
 * before it hands the click on to Button.
 */
#include "engine/widgets/Button.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/draw/Camera.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Attributes.h"
#include "engine/widgets/Image.h"
#include "engine/widgets/Input.h"
#include "engine/widgets/Interface.h"
#include "engine/widgets/PlayAnimation.h"

namespace Engine {

// --- Button

Button::Looks Button::FindLooks(const std::string& name) {
    // An empty name means no sprites at all, rather than a search for "_hover" and its like.
    if (name.empty()) return {};
    return {FindSprite(name), FindSprite(name + "_hover"), FindSprite(name + "_pressed"),
            FindSprite(name + "_disabled")};
}

void Button::SetUsable(bool value) {
    usable = value;
    // Lets go of a press under way, which also ends the loop of ClickWhileHeld.
    if (!usable) SetHeld(false);
}

void Button::SetHeld(bool value) {
    if (held == value) return;
    held = value;
    // Only ArrangeItems depends on held, and only through Sink; the sprite is chosen anew in Draw.
    if (Sink != 0) MarkChanged();
    Held(held);
}

bool Button::Hit(Vector3 world) const {
    if (!Stack::Hit(world)) return false;
    // Containers don't count, since they also span the gaps between pictures and texts. The button
    // is a container itself.
    return !HitsContent || std::ranges::any_of(Host().GetAllBelow<Widget>(), [world](const Widget* part) {
        const Vector3 place = part->Host().WorldToLocal(world);
        return !dynamic_cast<const Container*>(part) && part->LocalArea().Contains({place.x, place.y});
    });
}

void Button::OnHover(const PointerState&, bool over) { hovered = over; }

void Button::OnPress(const PointerState& pointer, bool down) {
    constexpr const char* Repetition = "ClickWhileHeld";
    SetHeld(down && usable);
    if (!Repeats) return;
    // Stops the old repetition on press and release alike, so that two never run side by side.
    StopTasks(Repetition);
    if (held) Start(ClickWhileHeld(pointer.Id), Repetition);
}

// Clicks first after 0.4 seconds, then every 0.08: at about 0.4, 0.48, 0.56. It raises Clicked
// directly, so neither ClickDelay nor Sound applies to repetitions.
Task Button::ClickWhileHeld(int pointer) {
    constexpr double Patience = 0.4;
    constexpr double Pace = 0.08;
    co_await Seconds(Patience);
    Need(Input::Current()).CancelClick(pointer);
    for (; held; co_await Seconds(Pace)) Clicked();
}

void Button::OnClick(const PointerState&) {
    if (!usable) return ClickedUnusable();
    const double now = InScene().GetTasks().GetClock().GameTime();
    if (now < nextClick) return;
    // With a delay of 0.5, a click at 10.0 blocks one at 10.3, but not one at 10.5. It is set
    // before Clicked, so it already holds while handlers run.
    nextClick = now + ClickDelay;
    PlaySound(Sound);
    Clicked();
}

bool Button::InReach() const {
    const auto& screen = Need(Host().GetInParents<Interface>());
    // Only the centre is probed: what covers no more than an edge doesn't count.
    const SceneObject* hit = screen.ObjectAt(screen.GetCamera().WorldToScreen(WorldBounds().center));
    return hit && hit->IsBelow(&Host());
}

void Button::OnDisabled() {
    Stack::OnDisabled();
    // Set directly instead of through SetHeld, so Held isn't raised here.
    hovered = held = false;
}

// A picture that can't stretch, like that of a round button, gives the size.
Vector2 Button::Measure(float availableWidth) const {
    const Vector2 content = Stack::Measure(availableWidth);
    if (!looks.Normal || Stretches(*looks.Normal)) return content;
    const Vector2 picture = NaturalSize(*looks.Normal);
    // Content of 80 x 20 and a picture of 64 x 64 give 80 x 64.
    return {std::max(content.x, picture.x), std::max(content.y, picture.y)};
}

void Button::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    // Moves the content only; the sprite is drawn into LocalArea, which stays.
    if (held) area.y -= Sink;
    Stack::ArrangeItems(items, area);
}

void Button::Draw(Canvas& canvas) const {
    const Looks& shown = CurrentLooks();
    // Unusable goes before held, and held before hovered.
    const SpritePointer& special = !usable || OutOfReach ? shown.Unusable
                                   : held                ? shown.Pressed
                                   : hovered             ? shown.Hovered
                                                         : nullptr;
    const SpritePointer& sprite = special ? special : shown.Normal;
    if (sprite) DrawInto(canvas, *this, LocalArea(), *sprite, Tint);
}

void Button::ListAttributes(Attributes& has) {
    Stack::ListAttributes(has);
    has("click", Clicked)("clickUnusable", ClickedUnusable)("hold", Held)("sound", Sound)("sink", Sink);
    has("usable", usable)("clickDelay", ClickDelay)("repeats", Repeats)("hitsContent", HitsContent)("key", Shortcut);
    // Only the name of the sprite is used, to find its variants with it.
    has.Setter("sprite", [this](const SpritePointer& sprite) { SetSpriteName(sprite ? sprite->Name : ""); });
}

// --- Toggle

namespace {

// What the groups of a toggle belong to: the window or popup around it, or else the whole screen.
const SceneObject& RootOfGroups(const Toggle& toggle) {
    // Begins with the toggle's own object, so a PlayAnimation there makes it a root by itself.
    const SceneObject* around = &toggle.Host();
    while (around->Parent() && !around->Get<PlayAnimation>()) around = around->Parent();
    return *around;
}

}  // namespace

// The value is set first, then the others of the group go off, so their Changed(false) comes
// before this one's Changed(true). Switching off never enters the loop, so the calls don't go
// round in circles.
void Toggle::SetValue(bool newValue) {
    if (value == newValue) return;
    value = newValue;
    if (value && Group != 0) {
        const SceneObject& root = RootOfGroups(*this);
        const std::vector<Toggle*> all = root.GetAllBelow<Toggle>(true);  // Hidden ones count too.
        const std::vector<Ref<Toggle>> others(all.begin(), all.end());
        for (const Ref<Toggle>& other : others) {  // What is switched off may run code that ends others.
            // From the root of the screen, toggles in popups are found too; their own root keeps
            // them apart, even with the same group number.
            if (other && other != this && other->Group == Group && &RootOfGroups(*other) == &root) {
                other->SetValue(false);
            }
        }
    }
    ShowParts();
    Changed(value);
}

void Toggle::ShowParts() {
    // Asks for inactive parts too, or what was hidden once could never be shown again.
    for (Widget* part : Host().GetAllBelow<Widget>(true)) {
        if (part->Host().Name() == "On") part->Host().SetActive(value);
        if (part->Host().Name() == "Off") part->Host().SetActive(!value);
    }
}

void Toggle::OnClick(const PointerState& pointer) {
    // Comes before Button::OnClick, so that handlers of Clicked read the new value. A click on the
    // active one of a group may change nothing, but is still passed on.
    if (Usable() && (!value || Group == 0 || MayBeNone)) SetValue(!value);
    Button::OnClick(pointer);
}

void Toggle::OnCreated() {
    Button::OnCreated();
    // SetValue does nothing while the value stays the same, so the parts have to be matched to the
    // first value here.
    ShowParts();
}

void Toggle::ListAttributes(Attributes& has) {
    Button::ListAttributes(has);
    has("value", value)("group", Group)("mayBeNone", MayBeNone)("change", Changed);
    has.Setter("spriteOn", [this](const SpritePointer& sprite) { looksOn = FindLooks(sprite ? sprite->Name : ""); });
}

}  // namespace Engine
