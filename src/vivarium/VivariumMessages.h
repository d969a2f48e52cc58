#pragma once

#include "park/model/CameraMessages.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// The player has tapped past all controls while a vivarium is open. Whoever shows what lies there opens its menu and
// says so in Result.Handled. The ray is that of the interface's camera.
struct VivariumHitTestMessage : MessageBase {
    Ray Ray;
    Pavilo::Cell Cell;  // Of the park below, for the menu.
    HitTestResult& Result;
};

}  // namespace Verantis::Pavilo
