#include "ui/parts/MoveToGameObject.h"

#include <algorithm>
#include <cmath>

#include "engine/draw/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Interface.h"

namespace Verantis::Core {

namespace {

constexpr float UnitsPerCellUnmagnified = 45;
constexpr Vector3 FarOutside{0, 1e5F, 0};

// Along one axis: a widget that reaches from low to high around its place goes to the other side of its point when its
// offset pushes it out of the room, which goes to both sides of zero. Where that has no room either, it comes closer.
float Mirrored(float place, float offset, float low, float high, float room) {
    const bool isPushedOut = offset > 0 ? place + high > room : place + low < -room;
    if (isPushedOut) place -= 2 * offset + low + high;
    return std::max(-room - low, std::min(place, room - high));
}

bool IsInView(Vector3 viewport) {
    return viewport.z > 0 && viewport.x > 0 && viewport.x < 1 && viewport.y > 0 && viewport.y < 1;
}

}  // namespace

float MoveToGameObject::ParkMagnification() const {
    const Camera* camera = Camera::Watching(Layer::Park);
    const int height = static_cast<int>(Need(Host().GetInParents<Interface>()).Height());
    return camera ? camera->PixelsPerUnit(height) / UnitsPerCellUnmagnified : 1;
}

bool MoveToGameObject::IsHidden() const { return Host().LocalPosition() == FarOutside; }

void MoveToGameObject::OnLateFrame() {
    const Camera* camera = Camera::Watching(Layer::Park);
    if (!camera) return;
    const std::optional<Vector3> position = GetWorldPosition();
    if (!position || !IsInView(camera->WorldToViewport(*position))) return Host().SetLocalPosition(FarOutside);
    const Vector2 screen = camera->WorldToScreen(*position);
    const Vector2 place = KeepInBounds(Interface::PointOn(*Host().Parent(), screen) +  //
                                       GetScreenSpaceOffset() * Scale());
    Host().SetLocalPosition({place.x, place.y, 0});
    Host().SetLocalScale({Scale(), Scale(), 1});
}

Vector2 MoveToGameObject::KeepInBounds(Vector2 place) const {
    const auto* widget = Host().Get<Widget>();
    const auto* bounds = Host().Parent()->Get<Widget>();
    if (!DoKeepInBounds || !widget || !bounds) return place;
    const Rectangle own = widget->LocalArea();
    const Vector2 offset = GetScreenSpaceOffset() * Scale();
    const Vector2 room = bounds->Size() * 0.5F - BoundsBorder;
    return {Mirrored(place.x, offset.x, own.x, own.Right(), room.x),
            Mirrored(place.y, offset.y, own.y, own.Top(), room.y)};
}

}  // namespace Verantis::Core
