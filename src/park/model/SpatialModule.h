#pragma once

#include "park/model/CellSet.h"
#include "park/model/GameEntity.h"

namespace Verantis::Pavilo {

// Implemented by modules that follow the place and footprint of their entity. The old cells are those of the park that
// it covered before.
class ISpatialStateListener {
public:
    virtual ~ISpatialStateListener() = default;
    virtual void OnSpatialMoved(Cell from, Cell to, const CellSet& oldOccupiedCells) = 0;
    virtual void OnSpatialFlipped(const CellSet& oldOccupiedCells) = 0;
    virtual void OnDeformed(const CellSet& oldOccupiedCells) = 0;
};

// Where an entity stands: its anchor cell with an offset inside of it, its footprint, and whether it is mirrored.
class ISpatialModule : public Object {
public:
    explicit ISpatialModule(GameEntity& owner) : owner(&owner) {}

    Cell Anchor() const { return anchor; }
    float X() const { return static_cast<float>(anchor.X) + offset.x; }
    float Y() const { return static_cast<float>(anchor.Y) + offset.y; }
    bool Flipped() const { return flipped; }
    int StateRevision() const { return stateRevision; }  // Grows with every change that others hear of.
    float Rotation = 0;
    float Scale = 1;

    void MoveTo(Cell cell) { MoveTo(static_cast<float>(cell.X), static_cast<float>(cell.Y)); }
    void MoveTo(float x, float y) { Reset(x, y, LocalCells()); }
    void Move(float dx, float dy);  // Nobody hears of a move inside the cell.
    virtual void Init(float x, float y, CellSet localOccupiedCells) = 0;
    virtual void Reset(float x, float y, CellSet localOccupiedCells) = 0;
    virtual void Flip() = 0;

    virtual const CellSet& LocalCells() const = 0;     // Relative to the anchor.
    virtual const CellSet& OccupiedCells() const = 0;  // In the park.
    bool Occupies(Cell cell) const { return OccupiedCells().Contains(cell); }
    Cell ToGlobal(Cell local) const { return anchor + local; }
    Cell ToLocal(Cell global) const { return global - anchor; }

protected:
    void SetPlace(float x, float y);
    virtual void AnchorChanged() {}                      // Before anybody hears of it.
    void TellMoved(Cell from, const CellSet& oldCells);  // Only when the anchor is another one.
    void TellFlipped(const CellSet& oldCells);
    void TellDeformed(const CellSet& oldCells);

    Ref<GameEntity> owner;
    Cell anchor;
    Vector2 offset;
    bool flipped = false;
    int stateRevision = 0;
};

// Of placed objects.
class SpatialModule : public ISpatialModule {
public:
    using ISpatialModule::ISpatialModule;
    void Init(float x, float y, CellSet localOccupiedCells) override;  // Tells everybody, also when nothing changed.
    void Reset(float x, float y, CellSet localOccupiedCells) override;
    void SilentMoveTo(float x, float y) { SetPlace(x, y); }  // Neither the park's cells nor anybody else follow.
    void Flip() override;
    const CellSet& LocalCells() const override { return localOccupiedCells; }
    const CellSet& OccupiedCells() const override { return globalOccupiedCells; }

protected:
    void AnchorChanged() override { globalOccupiedCells = localOccupiedCells.Translated(anchor); }

private:
    CellSet localOccupiedCells;
    CellSet globalOccupiedCells;
};

// Of characters, which cover no cells.
class SimpleSpatialModule : public ISpatialModule {
public:
    using ISpatialModule::ISpatialModule;
    void Init(float x, float y, CellSet cells) override { Reset(x, y, std::move(cells)); }
    void Reset(float x, float y, CellSet cells) override;
    void Flip() override;
    const CellSet& LocalCells() const override { return noCells; }
    const CellSet& OccupiedCells() const override { return noCells; }

private:
    CellSet noCells;
};

}  // namespace Verantis::Pavilo
