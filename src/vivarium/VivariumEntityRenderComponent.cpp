/*
 * Turns a tap on the tank picture into a context menu for the resident under the finger. OnClick
 * first closes the open menu, then FindAt casts a ray from the interface's camera against the
 * bounds of the selected tank's residents. The hit is published together with the park cell under
 * the same screen point, which needs the park's camera.
 */
#include "vivarium/VivariumEntityRenderComponent.h"

#include <algorithm>

#include "core/ServiceLocator.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Drawable.h"
#include "engine/scene/SceneObject.h"
#include "engine/widgets/Interface.h"
#include "park/model/ObjectModules.h"
#include "park/model/ParkObjectDataProvider.h"
#include "park/view/InputManager.h"
#include "park/view/menu/ContextMenu.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {

// None: it isn't there, or the back end doesn't know it yet.
static std::optional<Bounds> BoundsOf(const GameEntity& entity) {
    const auto* binding = entity.GetModule<VisualElementBinding>();
    if (!binding || !binding->BoundObject || !Need(binding->DataProvider.Get()).IsServerKnown()) return {};
    std::optional<Bounds> all;
    // A figure may consist of several drawables, so the box that is tested encloses all of them.
    for (const Drawable* part : binding->BoundObject->GetAllBelow<Drawable>()) {
        const Bounds bounds = part->WorldBounds();
        all = all ? all->Union(bounds) : bounds;
    }
    return all;
}

// Where they swim past each other, the one whose middle is nearest.
GameEntityPointer VivariumEntityRenderComponent::FindAt(Vector2 screen) const {
    const auto& view = IVivariumView::Instance;
    const auto* tank =
        view && view->SelectedEnclosureProvider() ? view->SelectedEnclosureProvider()->Container() : nullptr;
    if (!tank) return nullptr;
    const Ray ray = Need(Host().GetInParents<Interface>()).GetCamera().ScreenRay(screen);
    GameEntityPointer nearest;
    float least = 0;
    for (const GameEntityPointer& entity : tank->ContainedEntities()) {
        const std::optional<Bounds> bounds = BoundsOf(*entity);
        if (!bounds || !bounds->Intersects(ray)) continue;
        // Measured in x and y only, so depth plays no part. Of two hits at distances 3 and 5 the
        // first wins; on a tie the one found earlier stays.
        const float distance = Vector2{bounds->center.x - ray.origin.x, bounds->center.y - ray.origin.y}.Length();
        if (nearest && distance >= least) continue;
        nearest = entity;
        least = distance;
    }
    return nearest;
}

void VivariumEntityRenderComponent::OnClick(const PointerState& pointer) {
    if (!Service<InputManager>()->IsDefaultInputMode()) return;  // The player holds something.
    const Service<IMessageBus> bus;
    // Sent before the search, so a tap on empty water closes the menu too.
    bus->Publish(HideContextMenuMessage(this));
    const GameEntityPointer tapped = FindAt(pointer.Position);
    const Camera* park = Camera::Watching(Layer::Park);
    if (!tapped || !park) return;
    const Cell below = Cell::At(park->ScreenRay(pointer.Position).OnGround());
    bus->Publish(ShowContextMenuMessage(this, tapped, below));
}

}  // namespace Verantis::Pavilo
