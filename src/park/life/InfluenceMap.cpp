/*
 * Keeps what entities serve on their own cells in one map and derives from it, on demand, what
 * reaches a given cell. Each change adds to or subtracts from the raw values and discards the
 * derived ones, which GetInfluence then works out anew. An InfluenceModule enters its entity's
 * cells and must take out exactly what it put in, so it remembers the cells and keeps its data
 * unchanged in between.
 */
#include "park/life/InfluenceMap.h"

#include <array>
#include <cmath>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "park/placement/PlacementMessages.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

static const Offer<IInfluenceMap, InfluenceMap> offerInfluenceMap;

namespace {

constexpr int Radius = 2;
constexpr int Width = 2 * Radius + 1;
using Kernel = std::array<std::array<float, Width>, Width>;

// The farther, the less; all weights together are 1.
Kernel MakeKernel() {
    Kernel kernel{};
    float sum = 0;
    for (int x = 0; x < Width; ++x) {
        for (int y = 0; y < Width; ++y) {
            const auto distance = std::hypot(static_cast<float>(x - Radius), static_cast<float>(y - Radius));
            // The 1 keeps the middle from dividing by zero. Before scaling the middle weighs 1, a
            // direct neighbour 1/2 and a corner about 0.26.
            sum += kernel[x][y] = 1 / (distance + 1);
        }
    }
    // The sum is about 9.5, so a strength of 10 on a single cell counts about 1.05 there and 0.53
    // next to it. Where all 25 cells have the same strength, the result is that strength.
    for (auto& column : kernel) {
        for (float& weight : column) weight /= sum;
    }
    return kernel;
}

}  // namespace

// "influence food" marks the cells where visitors have lately been served so, "influence" ends that.
InfluenceMap::InfluenceMap() {
    TestConsole::Commands()["influence"] = [self = Ref(this)](const TestConsole::Words& words) {
        const auto need = words.size() > 1 ? ParseEnum<JobType>(words[1]) : std::nullopt;
        Service<IMessageBus>()->Publish(
            ShowInvalidCellsMessage(self.Get(), self->CellsServing(need.value_or(JobType::None))));
    };
}

std::vector<Cell> InfluenceMap::CellsServing(JobType need) const {
    std::vector<Cell> cells;
    // Only cells asked for since the last change are in here.
    for (const auto& [cell, influence] : sampled) {
        if (influence[need] > 0) cells.push_back(cell);
    }
    return cells;
}

void InfluenceMap::Change(const CellSet& cells, const InfluenceData& value, float factor) {
    for (const Cell cell : cells) raw[cell].Add(value, factor);
    // A raw cell counts in all 25 cells around it, so everything derived is dropped rather than
    // picked out.
    sampled.clear();
}

const InfluenceData& InfluenceMap::GetInfluence(Cell cell) {
    const auto known = sampled.find(cell);
    // The reference points into the map and holds only until the next Change.
    return known != sampled.end() ? known->second : sampled[cell] = Sample(cell);
}

InfluenceData InfluenceMap::Sample(Cell cell) const {
    static const Kernel kernel = MakeKernel();
    InfluenceData result;
    for (int x = 0; x < Width; ++x) {
        for (int y = 0; y < Width; ++y) {
            const auto around = raw.find(cell + Cell{x - Radius, y - Radius});
            if (around != raw.end()) result.Add(around->second, kernel[x][y]);
        }
    }
    return result;
}

// --- One entity

void InfluenceModule::Register() {
    Deregister();
    if (!Owner || !Owner->Spatial) return;
    registered = Owner->Spatial->OccupiedCells();
    Service<IInfluenceMap>()->AddInfluence(registered, data);
}

void InfluenceModule::Deregister() {
    const Service<IInfluenceMap> map;
    // Emptying the set makes a second call harmless, as when the destructor follows
    // OnOwnerDisposed.
    if (map && !registered.Empty()) map->RemoveInfluence(std::exchange(registered, {}), data);
}

void InfluenceModule::SetInfluenceValue(JobType type, float value) {
    if (data[type] == value) return;
    // Must come before the new value, as removal subtracts the current data: going from 3 to 5 the
    // other way round would leave -2 behind on each cell. A type that isn't a need has already
    // thrown in data[type] above.
    Deregister();
    data[type] = value;
    Register();
}

}  // namespace Verantis::Pavilo
