#pragma once

#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "park/model/GameEntity.h"
#include "park/objects/Placable.h"

namespace Verantis::Pavilo {

class IVivariumView;

// How something gets into the tank that a window shows. Points are those of the window.
class VivariumGameObjectSpecialPlacableModul : public Object, public IGameEntityModule {
public:
    std::vector<const NotPlacableReason*> GetNotPlacableReasons(const IVivariumView& view) const;
    // The player holds it there. A place that is near attracts it until it is held far from it.
    void Preview(const IVivariumView& view, Vector2 point);
    std::optional<Vector2> GetSnapPoint() const { return snapPoint ? std::optional(snapPoint->Point) : std::nullopt; }
    void SetEnclosure(const IVivariumView& view);  // In it goes.

protected:
    struct Spot {
        Vector2 Point;
        int Position = 0;  // Of an animal.
    };
    virtual std::vector<Spot> FreeSpots(const IVivariumView& view) const = 0;

private:
    std::optional<Spot> snapPoint;
};

class VivariumAnimalSpecialPlacementModul : public VivariumGameObjectSpecialPlacableModul {
protected:
    std::vector<Spot> FreeSpots(const IVivariumView& view) const override;
};

// The window shows where it will stand.
class VivariumObjectSpecialPlaceableModule : public VivariumGameObjectSpecialPlacableModul {
protected:
    std::vector<Spot> FreeSpots(const IVivariumView& view) const override;
};

}  // namespace Verantis::Pavilo
