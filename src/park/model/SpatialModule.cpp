/*
 * Changes where an entity stands and tells the listeners among its owner's modules. Placed objects
 * keep the cells they covered, change the place, rebuild their cells in the park and only then
 * tell, so listeners get the old cells as an argument and can read the new ones from the module.
 * Characters skip the rebuilding.
 */
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

// --- What all have in common

void ISpatialModule::SetPlace(float x, float y) {
    // Rounds down, also below zero: -0.5 becomes cell -1 with offset 0.5, where a plain cast would
    // give cell 0.
    anchor = {static_cast<int>(std::floor(x)), static_cast<int>(std::floor(y))};
    offset = {x - std::floor(x), y - std::floor(y)};
}

void ISpatialModule::Move(float dx, float dy) {
    const Cell from = anchor;
    // A copy, since AnchorChanged overwrites the cells that OccupiedCells refers to.
    const CellSet oldCells = OccupiedCells();
    offset += {dx, dy};
    // Whole cells pass from the offset to the anchor: 0.75 moved by 0.5 is 1.25, so the anchor
    // goes on by one and 0.25 remains.
    const Cell whole{static_cast<int>(offset.x), static_cast<int>(offset.y)};
    offset = offset - Vector2{static_cast<float>(whole.X), static_cast<float>(whole.Y)};
    anchor = anchor + whole;
    if (anchor == from) return;
    AnchorChanged();
    TellMoved(from, oldCells);
}

void ISpatialModule::TellMoved(Cell from, const CellSet& oldCells) {
    if (from == anchor) return;
    ++stateRevision;
    owner->ForEachModule<ISpatialStateListener>(
        [&](auto& listener) { listener.OnSpatialMoved(from, anchor, oldCells); });
}

void ISpatialModule::TellFlipped(const CellSet& oldCells) {
    ++stateRevision;
    owner->ForEachModule<ISpatialStateListener>([&](auto& listener) { listener.OnSpatialFlipped(oldCells); });
}

void ISpatialModule::TellDeformed(const CellSet& oldCells) {
    ++stateRevision;
    owner->ForEachModule<ISpatialStateListener>([&](auto& listener) { listener.OnDeformed(oldCells); });
}

// --- Placed objects

void SpatialModule::Init(float x, float y, CellSet localCells) {
    const Cell from = anchor;
    const CellSet oldCells = globalOccupiedCells;
    SetPlace(x, y);
    localOccupiedCells = std::move(localCells);
    AnchorChanged();
    ++stateRevision;
    owner->ForEachModule<ISpatialStateListener>([&](auto& listener) {
        listener.OnSpatialMoved(from, anchor, oldCells);
        listener.OnDeformed(oldCells);
    });
}

void SpatialModule::Reset(float x, float y, CellSet localCells) {
    const Cell from = anchor;
    const CellSet oldCells = globalOccupiedCells;
    SetPlace(x, y);
    // Compared before the new cells are moved in. A plain MoveTo passes the present cells and so
    // counts as no deformation.
    const bool deformed = !localOccupiedCells.HasSameCells(localCells);
    if (deformed) localOccupiedCells = std::move(localCells);
    if (deformed || from != anchor) AnchorChanged();
    if (deformed) TellDeformed(oldCells);
    TellMoved(from, oldCells);
}

void SpatialModule::Flip() {
    const CellSet oldCells = globalOccupiedCells;
    flipped = !flipped;
    localOccupiedCells = localOccupiedCells.Flipped();
    AnchorChanged();
    TellFlipped(oldCells);
}

// --- Characters

void SimpleSpatialModule::Reset(float x, float y, CellSet cells) {
    const Cell from = anchor;
    SetPlace(x, y);
    noCells = std::move(cells);
    TellMoved(from, noCells);
}

void SimpleSpatialModule::Flip() {
    flipped = !flipped;
    TellFlipped(noCells);
}

}  // namespace Verantis::Pavilo
