/*
 * Turns the tree of widgets into one flat list in drawing order, and finds what lies under a point
 * of the screen from the same list. Collecting goes down the hierarchy with a Place that carries
 * order, opacity and clip, and sorts the items into a list per order. Hit testing reads the joined
 * list backwards, so that what is drawn last is touched first, and collects anew when the stage or
 * the frame is another.
 */
#include "engine/widgets/Interface.h"

#include <algorithm>
#include <climits>
#include <ranges>
#include <typeinfo>
#include <unordered_map>
#include <utility>

#include "engine/draw/Camera.h"
#include "engine/draw/Stage.h"
#include "engine/scene/Scene.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Input.h"

namespace Engine {

Interface& Interface::Create(Scene& scene, Renderer& renderer) {
    SceneObject& root = scene.Add("Interface");
    root.SetLayer(Layer::Interface);
    auto& interface = root.Add<Interface>();
    interface.renderer = &renderer;

    SceneObject& eye = scene.Add("InterfaceCamera");
    eye.SetLocalPosition({0, 0, -10});
    interface.camera = &eye.Add<Camera>();
    interface.camera->Sees = Layer::Interface;
    interface.camera->Order = 10;
    interface.camera->SetSize(1);

    // It holds a Ref, so that the renderer gets an empty list once the root is gone.
    renderer.CollectInterface = [root = Ref(&interface)] {
        return root ? std::span(root->Collect()) : std::span<const DrawItem>();
    };
    interface.OnLateFrame();
    return interface;
}

Camera& Interface::GetCamera() const { return *camera; }

void Interface::OnLateFrame() {
    if (!renderer) return;
    const float ratio = static_cast<float>(renderer->Width()) / static_cast<float>(std::max(1, renderer->Height()));
    // 1920 x 1080 pixels stay 1080 units high; 1000 x 1000 become 1440 x 1440, because there the
    // smallest width decides.
    const float height = std::max(ScreenHeight, SmallestWidth / ratio);
    SetSize({height * ratio, height});
    Host().SetLocalScale({2 / height, 2 / height, 2 / height});
}

// --- Drawing order

namespace {

// All of the interface is asked in every frame, and each class needs to be looked at only once.
const Drawable* AsDrawable(const Component& component) {
    static std::unordered_map<const std::type_info*, bool> drawables;
    // Keyed by the dynamic type: one cast answers for the whole class, and makes the static_cast
    // below valid.
    const auto [found, isNew] = drawables.try_emplace(&typeid(component));
    if (isNew) found->second = dynamic_cast<const Drawable*>(&component) != nullptr;
    return found->second ? static_cast<const Drawable*>(&component) : nullptr;
}

}  // namespace

const std::vector<DrawItem>& Interface::Collect() const {
    for (auto& [order, drawn] : byOrder) drawn.clear();
    Collect(Host(), {});
    shown.clear();
    for (const auto& [order, drawn] : byOrder) shown.insert(shown.end(), drawn.begin(), drawn.end());
    shownVersion = Stage::Current().Version();
    shownFrame = Drawable::LastFrame();
    return shown;
}

// The place is a copy: what a component changes in it holds for later components and for children,
// but not for siblings of the object.
void Interface::Collect(const SceneObject& object, Place place) const {
    if (!object.Active()) return;
    for (const auto& component : object.Components()) {
        const Drawable* drawable = AsDrawable(*component);
        if (!drawable || !drawable->Running()) continue;
        // 0 keeps the order from above. Any other leaves the clip of the parents behind too,
        // except in a scene.
        if (drawable->SortingOrder() != 0) {
            place.order = drawable->SortingOrder();
            if (!place.inScene) place.clip = {};
        }
        // Before the widget's own alpha: an inner widget of 0.5 within one of 0.5 gets an item of
        // 0.5, and ObjectAt multiplies by Alpha again to get 0.25.
        byOrder[place.order].push_back({drawable, place.clip, place.opacity});
        const auto* widget = dynamic_cast<const Widget*>(drawable);
        if (!widget) continue;
        place.opacity *= widget->Alpha();
        const std::optional<Rectangle> clip = widget->ClipArea();
        if (clip && !Narrow(place.clip, *clip, object)) return;
        if (widget->IsScene()) return CollectScene(object, place);
    }
    CollectBelow(object, place);
}

void Interface::CollectScene(const SceneObject& object, const Place& place) const {
    // Collected into an empty map and then put into a single list: a child of order 5 in a scene
    // of order 0 comes last in the scene, yet stays below an outside object of order 1.
    auto outside = std::exchange(byOrder, {});
    CollectBelow(object, {0, place.opacity, place.clip, true});
    const auto scene = std::exchange(byOrder, std::move(outside));
    std::vector<DrawItem>& drawn = byOrder[place.order];
    for (const auto& [order, items] : scene) drawn.insert(drawn.end(), items.begin(), items.end());
}

namespace {

std::pair<int, int> Rank(const SceneObject& object) {
    for (const auto& component : object.Components()) {
        const Drawable* drawable = AsDrawable(*component);
        if (drawable && !drawable->Destroyed()) return {drawable->RenderQueue(), drawable->Depth};
    }
    return {Drawable::Transparent, 0};
}

}  // namespace

// Nearly always the hierarchy gives the order already.
void Interface::CollectBelow(const SceneObject& object, const Place& place) const {
    const size_t count = object.ChildCount();
    bool inOrder = true;
    std::pair<int, int> last{INT_MIN, 0};
    for (size_t index = 0; index < count && inOrder; ++index) {
        const auto rank = Rank(object.Child(index));
        inOrder = last <= rank;
        last = rank;
    }
    if (inOrder) {
        for (size_t index = 0; index < count; ++index) Collect(object.Child(index), place);
        return;
    }
    std::vector<SceneObject*> children = object.Children();
    // Stable, so that equal ranks keep their order in the hierarchy.
    std::ranges::stable_sort(children, [](const SceneObject* a, const SceneObject* b) { return Rank(*a) < Rank(*b); });
    for (const SceneObject* child : children) Collect(*child, place);
}

bool Interface::Narrow(Rectangle& clip, const Rectangle& area, const SceneObject& object) const {
    const Matrix& world = object.ToWorld();
    const Vector2 low = camera->WorldToScreen(world.Point({area.x, area.y, 0}));
    const Vector2 high = camera->WorldToScreen(world.Point({area.Right(), area.Top(), 0}));
    // Screen points count from the bottom, clips from the top: 300 to 500 on a screen of 1080
    // gives y = 580 and a height of 200.
    const Rectangle shown{low.x, static_cast<float>(renderer->Height()) - high.y, high.x - low.x, high.y - low.y};
    // A width of 0 means no clip, so an empty result must not be used as one: the caller leaves
    // out all that is below.
    clip = clip.width > 0 ? clip.Intersection(shown) : shown;
    return clip.width > 0 && clip.height > 0;
}

// --- Pointers

static float Distance(const Widget& widget, Vector3 finger) { return (finger - widget.WorldBounds().center).Length(); }

// A button that the finger has missed, instead of what surrounds it. That may be a button itself.
static bool IsMeant(const Widget& missed, const Widget& hit, Vector3 finger) {
    // A missed button wins only if its centre lies within what was hit. Against another button it
    // must also be at least as near.
    const Vector3 place = hit.Host().WorldToLocal(missed.WorldBounds().center);
    if (!hit.LocalArea().Contains({place.x, place.y})) return false;
    return !dynamic_cast<const Button*>(&hit) || Distance(missed, finger) <= Distance(hit, finger);
}

SceneObject* Interface::ObjectAt(Vector2 screen) const {
    const Vector3 world = camera->ScreenToWorld(screen);
    const Vector2 fromTop{screen.x, static_cast<float>(renderer->Height()) - screen.y};
    // Otherwise some of it may be gone, or nothing was drawn.
    const bool isCurrent = shownVersion == Stage::Current().Version() && shownFrame == Drawable::LastFrame();
    const Widget* missed = nullptr;
    for (const DrawItem& item : std::views::reverse(isCurrent ? shown : Collect())) {
        const auto* widget = dynamic_cast<const Widget*>(item.drawable);
        if (!widget || !widget->HitBox || item.opacity * widget->Alpha() <= 0) continue;
        if (item.clip.width > 0 && !item.clip.Contains(fromTop)) continue;
        if (widget->Hit(world)) {
            SceneObject& hit = (missed && IsMeant(*missed, *widget, world) ? missed : widget)->Host();
            // The root instead of null, which would give the refused touch to the park.
            return MayTouch && !MayTouch(hit) ? &Host() : &hit;
        }
        const bool isNearest = !missed || Distance(*widget, world) < Distance(*missed, world);
        if (isNearest && IsBelowFinger(*widget, world)) missed = widget;
    }
    // A button missed by a little counts only in front of something that is hit.
    return nullptr;
}

// Small buttons take a finger as large ones do. What lies over the park lets it have what is beside them.
bool Interface::IsBelowFinger(const Widget& widget, Vector3 world) const {
    constexpr float WidthOfFinger = 44;  // Pixels.
    if (!dynamic_cast<const Button*>(&widget)) return false;
    // The screen is 2 world units high: at 880 pixels this is 0.1, so a tiny button is taken up to
    // 0.05, or 22 pixels, from its centre.
    const float least = WidthOfFinger * 2 / static_cast<float>(renderer->Height());
    const Bounds bounds = widget.WorldBounds();
    const Vector3 distance = world - bounds.center;
    return std::abs(distance.x) <= std::max(bounds.size.x, least) / 2 &&
           std::abs(distance.y) <= std::max(bounds.size.y, least) / 2;
}

Vector2 Interface::PointOn(const SceneObject& object, Vector2 screen) {
    const Interface& root = Need(object.GetInParents<Interface>());
    const Vector3 local = object.WorldToLocal(root.GetCamera().ScreenToWorld(screen));
    return {local.x, local.y};
}

Vector2 Interface::PlaceOf(const SceneObject& object) {
    // The root's local space undoes its scale, which leaves interface units.
    const Vector3 place = Need(object.GetInParents<Interface>()).Host().WorldToLocal(object.Position());
    return {place.x, place.y};
}

// --- Keys

void Interface::ClickByKey(Key key) {
    std::vector<Button*> meant = Host().GetAllBelow<Button>();
    std::erase_if(meant, [key](const Button* button) { return button->Shortcut != key || !button->InReach(); });
    // Two buttons in reach with the same key: neither is clicked.
    if (meant.size() == 1) Need(Input::Current()).ClickOn(meant.front()->Host());
}

// --- Safe area

void SafeArea::ArrangeItems(const std::vector<Widget*>& items, Rectangle area) {
    const auto* interface = Host().GetInParents<Interface>();
    // Without an interface above there are no margins.
    Stack::ArrangeItems(items, interface ? interface->SafeMargins.Inside(area) : area);
}

}  // namespace Engine
