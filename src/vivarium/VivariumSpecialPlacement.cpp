/*
 * Answers whether the selected tank takes something in and which place attracts it, and puts it
 * there. Preview has to run before GetSnapPoint and SetEnclosure, as it alone sets the snap point
 * that both use; the derived classes give it the places to choose from.
 */
#include "vivarium/VivariumSpecialPlacement.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"

namespace Verantis::Pavilo {

static VivariumEnclosureContainerModul* TankOf(const IVivariumView& view) {
    const VivariumDataProvider* tank = view.SelectedEnclosureProvider();
    return tank ? tank->Container() : nullptr;
}

std::vector<const NotPlacableReason*> VivariumGameObjectSpecialPlacableModul::GetNotPlacableReasons(
    const IVivariumView& view) const {
    auto* tank = TankOf(view);
    if (!tank) return {&NotPlacableReason::NoMatchingEnclosure};
    return tank->CanHost(*Owner) ? std::vector<const NotPlacableReason*>() : tank->Reasons();
}

void VivariumGameObjectSpecialPlacableModul::Preview(const IVivariumView& view, Vector2 point) {
    constexpr float SnapRadius = 108;
    const auto isNear = [point](const Spot& spot) { return (spot.Point - point).Length() <= SnapRadius; };
    // The old place holds on even if another is nearer. With places at 0 and 150, a point moved
    // from 0 to 100 stays with the first; at 110 it is beyond 108 and goes to the second, 40 away.
    if (snapPoint && isNear(*snapPoint)) return;
    const std::vector<Spot> spots = FreeSpots(view);
    // The first near place in the list wins, not the nearest.
    const auto spot = std::ranges::find_if(spots, isNear);
    snapPoint = spot == spots.end() ? std::nullopt : std::optional(*spot);
}

void VivariumGameObjectSpecialPlacableModul::SetEnclosure(const IVivariumView& view) {
    Need(TankOf(view)).TakeIn(*Owner, snapPoint ? snapPoint->Position : 0);
}

auto VivariumAnimalSpecialPlacementModul::FreeSpots(const IVivariumView& view) const -> std::vector<Spot> {
    const auto& animal = Need(Owner->GetModule<VivariumAnimalDataProvider>());
    const auto* tank = TankOf(view);
    std::vector<Spot> spots;
    if (!tank) return spots;
    for (const int position : tank->GetFreeAnimalPlacementPositions(animal)) {
        // A free position that the animal's definition doesn't list is left out.
        const auto place = std::ranges::find(animal.PositionDefinition(), position, &PositionElementDefinition::Suffix);
        if (place != animal.PositionDefinition().end()) spots.push_back({place->Offset, position});
    }
    return spots;
}

auto VivariumObjectSpecialPlaceableModule::FreeSpots(const IVivariumView& view) const -> std::vector<Spot> {
    const SceneObject* preview = view.CurrentEnclosureObjectPreview();
    if (!preview) return {};
    // The preview's place in the world becomes a point of the tank's view, to be compared with the
    // held point.
    const Vector3 point = view.TankView().WorldToLocal(preview->Position());
    return {{{point.x, point.y}}};
}

}  // namespace Verantis::Pavilo
