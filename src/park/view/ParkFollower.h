#pragma once

#include "engine/scene/Component.h"
#include "park/model/EntityMessages.h"
#include "park/model/IEntityManager.h"

namespace Verantis::Pavilo {

// The base of what draws a part of the park: hears what comes, goes and changes in the park that is shown.
class ParkFollower : public Component {
public:
    void Show(IEntityManager* newPark);  // With all that stands there already. Null: no park at all.
    void OnCreated() override;           // Subclasses that override it call it first.

protected:
    virtual void Clear() = 0;  // Before another park is shown.
    virtual void EntityAdded(const GameEntityPointer& entity) = 0;
    virtual void EntityRemoved(const GameEntityPointer& entity) = 0;
    virtual void EntityMoved(const EntityMovedMessage& message) = 0;
    virtual void EntityFlipped(const EntityFlippedMessage& message) = 0;
    virtual void EntityDeformed(const EntityDeformedMessage& message) = 0;

    bool Shows(const GameEntity& entity) const { return park && park == &entity.EntityManager(); }

private:
    Ref<IEntityManager> park;
};

}  // namespace Verantis::Pavilo
