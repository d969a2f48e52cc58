#pragma once

#include <optional>

#include "core/Namespace.h"
#include "engine/base/Math.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// A view that stays beside a point of the park, wherever its camera looks: texts over a cell, the menu of an object. It
// is hidden while the point is off the screen.
class MoveToGameObject : public View {
public:
    void OnLateFrame() override;
    virtual std::optional<Vector3> GetWorldPosition() const = 0;  // None: it is hidden.

protected:
    // From the point, in interface units before the scale.
    virtual Vector2 GetScreenSpaceOffset() const { return {}; }
    virtual float Scale() const { return 1; }
    float ParkMagnification() const;  // A scale with which it grows like the park.
    bool IsHidden() const;

    bool DoKeepInBounds = false;  // Where it would leave the screen, it goes to the other side of its point.
    Vector2 BoundsBorder;         // Free space that it keeps then.

private:
    Vector2 KeepInBounds(Vector2 place) const;
};

}  // namespace Verantis::Core
