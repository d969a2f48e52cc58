#pragma once

#include <vector>

#include "core/MessageBus.h"
#include "engine/base/Contains.h"
#include "engine/base/Math.h"
#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Asks the camera of the park to look at a cell.
struct FocusMessage : MessageBase {
    Pavilo::Cell Cell;
};

// Likewise at any point of the world.
struct FocusTransformMessage : MessageBase {
    Vector3 Target;
};

// Likewise, but it glides there.
struct GlideMessage : MessageBase {
    Pavilo::Cell Cell;
};

// Asks it to move by so much of the world.
struct MoveViewMessage : MessageBase {
    Vector3 Way;
};

// What lies under a tap, the foremost first. Handled: something has already acted on it, and nobody else shall.
struct HitTestResult {
    bool Handled = false;
    bool MissesSign = false;                  // There is one right beside the tap.
    const GameEntity* AfterSignOf = nullptr;  // Whose sign has been tapped a moment ago. Only a key: it may be gone.
    std::vector<GameEntityPointer> Entities;

    void ConditionallyAddEntity(const GameEntityPointer& entity) {
        if (!Contains(Entities, entity)) Entities.push_back(entity);
    }
};

// The player taps the park. Whoever shows something there adds to the result before the tap does anything else.
struct HitTestMessage : MessageBase {
    Ray Ray;  // From the camera through the finger.
    HitTestResult& Result;
};
// The player takes hold of something, or drops something there: its picture may reach far beyond its cells. Signs and
// buttons don't count.
struct PicturesAtMessage : MessageBase {
    Ray Ray;
    std::vector<GameEntityPointer>& Entities;  // The foremost first.
};
// Nobody has handled the tap: the foremost that can gives a pulse.
struct EntitiesTappedMessage : MessageBase {
    std::vector<GameEntityPointer> Entities;
};

}  // namespace Verantis::Pavilo
