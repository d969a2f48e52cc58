#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/layout/Template.h"
#include "engine/widgets/Pointer.h"
#include "park/model/Cell.h"
#include "store/IPaymentManager.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/MoveToGameObject.h"

namespace Verantis::Pavilo {

// A sign outside of the park's edge: here it can grow.
class ExpansionButton : public MoveToGameObject, public IPointerReceiver {
public:
    void OnDragStart(const PointerState& pointer) override;  // Whoever drags there moves the park.
    void Show(Vector3 place, std::string growsTo);
    std::optional<Vector3> GetWorldPosition() const override { return position; }
    std::string Direction;  // "nw", "ne" or "se".

protected:
    float Scale() const override { return ParkMagnification(); }

private:
    Vector3 position;
};

// The signs along three edges of the player's own park. The street runs along the fourth.
class ParkExpansions : public ViewModelBehavior {
public:
    void OnVisibleButtons(bool visible);
    std::optional<Cell> NearestTo(Cell place) const;  // A sign. None: the park is as large as it may be.
    static bool CanHandleExpansion();                 // The device has enough memory for a very large park.
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void CreateButtons();
    void Add(const Template& sign, int x, int y, const char* direction);
    void Expand(SceneObject& control);
    Template signNorthWest, signNorthEast, signSouthEast;
    SinglePurchase expansion;
};

}  // namespace Verantis::Pavilo
