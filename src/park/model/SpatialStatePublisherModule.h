#pragma once

#include "core/MessageBus.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

// Tells the rest of the client when its entity moves, flips or changes its footprint.
class SpatialStatePublisherModule : public Object, public IGameEntityModule, public ISpatialStateListener {
public:
    explicit SpatialStatePublisherModule(IMessageBus* messageBus) : messageBus(messageBus) {}
    void OnSpatialMoved(Cell from, Cell to, const CellSet& oldOccupiedCells) override;
    void OnSpatialFlipped(const CellSet& oldOccupiedCells) override;
    void OnDeformed(const CellSet& oldOccupiedCells) override;

private:
    IMessageBus* messageBus;
};

}  // namespace Verantis::Pavilo
