#pragma once

#include <functional>
#include <map>
#include <vector>

#include "engine/draw/Renderer.h"
#include "engine/widgets/Containers.h"

namespace Engine {

class Camera;
class Scene;
enum class Key : unsigned short;

// The root of all widgets: a stack as large as the screen, with a camera of its own. Screens are 1080 units high; on
// one that is narrower than 4:3 everything gets smaller, so that no width is ever below 1440. The root's scale makes
// the screen 2 world units high.
class Interface : public Stack {
public:
    static constexpr float ScreenHeight = 1080;
    static constexpr float SmallestWidth = 1440;
    // Makes the root and its camera, and draws into that renderer from then on.
    static Interface& Create(Scene& scene, Renderer& renderer);

    Camera& GetCamera() const;
    Edges SafeMargins;  // In interface units: where the device has a notch or round corners. Then MarkChanged.

    // What this refuses lies there as if under glass: nobody gets the touch. Empty: all may be touched.
    std::function<bool(const SceneObject&)> MayTouch;

    // The topmost object with a hit box at a point of the screen, in pixels from the lower left. Null: the park's.
    SceneObject* ObjectAt(Vector2 screen) const;
    // A point of the screen in the space of an object of the interface.
    static Vector2 PointOn(const SceneObject& object, Vector2 screen);
    // Where an object of the interface is, in units from the middle of the screen.
    static Vector2 PlaceOf(const SceneObject& object);
    void ClickByKey(Key key);  // The button that names it.
    // Everything that is to be seen, in drawing order. Siblings follow each other by queue, depth and place in the
    // hierarchy, each with all that is below it. A sorting order lifts an object out of that, above all lower ones.
    const std::vector<DrawItem>& Collect() const;

    void OnLateFrame() override;  // Follows the size of the screen.

private:
    struct Place {
        int order = 0;
        float opacity = 1;
        Rectangle clip;
        bool inScene = false;  // Nothing escapes it.
    };
    void Collect(const SceneObject& object, Place place) const;
    void CollectScene(const SceneObject& object, const Place& place) const;
    void CollectBelow(const SceneObject& object, const Place& place) const;
    // Cuts the clip to an area in the space of an object. False: nothing remains.
    bool Narrow(Rectangle& clip, const Rectangle& area, const SceneObject& object) const;
    bool IsBelowFinger(const Widget& widget, Vector3 world) const;  // A button that is missed by a little.

    Ref<Renderer> renderer;
    Ref<Camera> camera;
    mutable std::map<int, std::vector<DrawItem>> byOrder;  // Kept for its memory.
    mutable std::vector<DrawItem> shown;                   // In the last frame: that is what the player touches.
    mutable unsigned shownVersion = 0;                     // Of the stage then.
    mutable unsigned shownFrame = 0;
};

// Keeps its children off the edges that the device does not show well.
class SafeArea : public Stack {
protected:
    void ArrangeItems(const std::vector<Widget*>& items, Rectangle area) override;
};

}  // namespace Engine
