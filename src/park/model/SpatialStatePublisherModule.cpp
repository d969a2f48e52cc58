/*
 * Passes what the spatial module tells its listeners on to the message bus, with the entity itself
 * and its old cells; shared_from_this requires that a shared pointer already owns the entity.
 */
#include "park/model/SpatialStatePublisherModule.h"

#include "park/model/EntityMessages.h"

namespace Verantis::Pavilo {

void SpatialStatePublisherModule::OnSpatialMoved(Cell from, Cell to, const CellSet& oldCells) {
    messageBus->Publish(EntityMovedMessage(this, Owner->shared_from_this(), from, to, oldCells));
}

void SpatialStatePublisherModule::OnSpatialFlipped(const CellSet& oldCells) {
    messageBus->Publish(EntityFlippedMessage(this, Owner->shared_from_this(), oldCells));
}

void SpatialStatePublisherModule::OnDeformed(const CellSet& oldCells) {
    messageBus->Publish(EntityDeformedMessage(this, Owner->shared_from_this(), oldCells));
}

}  // namespace Verantis::Pavilo
