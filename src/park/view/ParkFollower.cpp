/*
 * Forwards news about entities to the subclass, but only for the park that is shown. Show switches
 * parks: it clears the old picture and reports what already stands in the new one through
 * EntityAdded, so that a subclass needs no second way to draw it.
 */
#include "park/view/ParkFollower.h"

#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

void ParkFollower::OnCreated() {
    auto& bus = *Service<IMessageBus>();
    bus.Subscribe<EntitiesAddedMessage>(this, [this](const auto& message) {
        for (const GameEntityPointer& entity : message.Entities) {
            if (Shows(*entity)) EntityAdded(entity);
        }
    });
    bus.Subscribe<EntitiesRemovedMessage>(this, [this](const auto& message) {
        for (const GameEntityPointer& entity : message.Entities) {
            if (Shows(*entity)) EntityRemoved(entity);
        }
    });
    bus.Subscribe<EntityMovedMessage>(this, [this](const auto& message) {
        if (Shows(*message.Entity)) EntityMoved(message);
    });
    bus.Subscribe<EntityFlippedMessage>(this, [this](const auto& message) {
        if (Shows(*message.Entity)) EntityFlipped(message);
    });
    bus.Subscribe<EntityDeformedMessage>(this, [this](const auto& message) {
        if (Shows(*message.Entity)) EntityDeformed(message);
    });
}

void ParkFollower::Show(IEntityManager* newPark) {
    Clear();
    // Set after Clear, which still sees the old park, and before the entities are added, so that
    // Shows is true for them. With null, Shows refuses all later messages.
    park = newPark;
    if (!newPark) return;
    for (const GameEntityPointer& entity : newPark->GetEntities()) EntityAdded(entity);
}

}  // namespace Verantis::Pavilo
