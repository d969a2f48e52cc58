/*
 * Declares the map of served needs and the module that enters one entity into it. The module
 * registers when it gets its owner and again after each move, flip or deformation, and withdraws
 * when the owner is disposed or it is destroyed itself. Adding and removing are the same change
 * with opposite signs, so both need equal cells and values.
 */
#pragma once

#include <unordered_map>
#include <vector>

#include "park/life/Influence.h"
#include "park/model/SpatialModule.h"

namespace Verantis::Pavilo {

// What is served on a cell also counts, less and less, two cells around it.
class InfluenceMap : public Object, public IInfluenceMap {
public:
    InfluenceMap();
    void AddInfluence(const CellSet& cells, const InfluenceData& value) override { Change(cells, value, 1); }
    void RemoveInfluence(const CellSet& cells, const InfluenceData& value) override { Change(cells, value, -1); }
    const InfluenceData& GetInfluence(Cell cell) override;

private:
    void Change(const CellSet& cells, const InfluenceData& value, float factor);
    InfluenceData Sample(Cell cell) const;
    std::vector<Cell> CellsServing(JobType need) const;

    // As entered, without the spreading. Cells stay in here after removal, with what the
    // subtraction leaves.
    std::unordered_map<Cell, InfluenceData> raw;
    std::unordered_map<Cell, InfluenceData> sampled;  // Until something changes.
};

// What an entity does for the visitors around it.
class InfluenceModule : public Object, public IGameEntityModule, public ISpatialStateListener {
public:
    explicit InfluenceModule(InfluenceData data) : data(data) {}
    ~InfluenceModule() override { Deregister(); }
    void SetInfluenceValue(JobType type, float value);

    void OnOwnerSet() override { Register(); }
    void OnOwnerDisposed() override { Deregister(); }
    void OnSpatialMoved(Cell, Cell, const CellSet&) override { Register(); }
    void OnSpatialFlipped(const CellSet&) override { Register(); }
    void OnDeformed(const CellSet&) override { Register(); }

private:
    void Register();
    void Deregister();

    InfluenceData data;
    // The cells as they were when registered. The entity may have moved since, so removal can't
    // ask it for them.
    CellSet registered;
};

}  // namespace Verantis::Pavilo
