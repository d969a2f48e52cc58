#pragma once

#include "engine/base/Math.h"
#include "engine/base/Object.h"
#include "park/model/GameEntity.h"

namespace Engine {
class SceneObject;
}

namespace Verantis::Pavilo {

class VivariumAnimalDataProvider;
class VivariumDataProvider;

// What shows an animal in a tank; its entity is bound to the object that has it.
class IVivariumFigure {
public:
    virtual ~IVivariumFigure() = default;
    virtual void StopAnimation() = 0;
    virtual void ContinueAnimation() = 0;
};

// The window that shows the tanks of a house, as whoever is about to be placed sees it.
//
// All places in a tank, those of the definitions too, are points of its picture in interface units, from the lower left
// corner of the picture: the space of TankView.
class IVivariumView {
public:
    virtual ~IVivariumView() = default;
    // The one in front. The window sets it when it is shown and clears it when it is hidden, also behind another
    // window.
    static inline Ref<IVivariumView> Instance;

    virtual VivariumDataProvider* SelectedEnclosureProvider() const = 0;
    virtual const SceneObject& TankView() const = 0;
    virtual Rectangle ViewBounds() const = 0;  // Of the picture, in the space of TankView.

    virtual void LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive) = 0;
    virtual void ShowEnclosureObjectPreview(bool show, const GameEntityPointer& entity) = 0;
    virtual const SceneObject* CurrentEnclosureObjectPreview() const = 0;  // Where the object will stand; null: none.
};

}  // namespace Verantis::Pavilo
