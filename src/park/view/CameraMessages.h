#pragma once

#include <algorithm>
#include <vector>

#include "core/MessageBus.h"
#include "engine/base/Math.h"
#include "park/model/Cell.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Asks the camera of the park to look at a cell.
class FocusMessage : public Core::MessageBase {
public:
    FocusMessage(Engine::Object* sender, Pavilo::Cell cell) : MessageBase(sender), Cell(cell) {}
    Pavilo::Cell Cell;
};

// Likewise at any point of the world.
class FocusTransformMessage : public Core::MessageBase {
public:
    FocusTransformMessage(Engine::Object* sender, Engine::Vector3 target) : MessageBase(sender), Target(target) {}
    Engine::Vector3 Target;
};

// What lies under a tap, the foremost first. Handled: something has already acted on it, and nobody else shall.
struct HitTestResult {
    bool Handled = false;
    std::vector<GameEntityPointer> Entities;

    void ConditionallyAddEntity(const GameEntityPointer& entity) {
        if (std::find(Entities.begin(), Entities.end(), entity) == Entities.end()) Entities.push_back(entity);
    }
};

// The player taps the park. Whoever shows something there adds to the result before the tap does anything else.
class HitTestMessage : public Core::MessageBase {
public:
    HitTestMessage(Engine::Object* sender, Engine::Ray ray, HitTestResult& result)
        : MessageBase(sender), Ray(ray), Result(result) {}
    Engine::Ray Ray;  // From the camera through the finger.
    HitTestResult& Result;
};

}  // namespace Verantis::Pavilo
