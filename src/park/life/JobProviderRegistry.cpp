/*
 * Records which providers can be reached on which cells, and keeps those records in step with the
 * entities and paths. A JobProviderModule works out its cells, registers them and remembers them;
 * whenever its entity or a path nearby changes, it withdraws the remembered cells and starts over.
 * The registry holds plain pointers, so a module has to withdraw before its provider goes.
 */
#include "park/life/JobProviderRegistry.h"

#include <algorithm>
#include <cstdlib>

#include "core/ServiceLocator.h"
#include "core/ServiceManager.h"
#include "engine/base/Contains.h"
#include "park/model/IInstanceManager.h"
#include "park/placement/PlacementMessages.h"
#include "ui/tools/TestConsole.h"

namespace Verantis::Pavilo {

static const Offer<IJobProviderRegistry, JobProviderRegistry> offerJobProviderRegistry;

// "jobs" marks the cells where staff and visitors find something to do, "jobs off" ends that.
JobProviderRegistry::JobProviderRegistry() {
    TestConsole::Commands()["jobs"] = [self = Ref(this)](const TestConsole::Words& words) {
        const std::vector<Cell> cells = words.size() > 1 ? std::vector<Cell>() : self->GetCellsWithJobProviders();
        Service<IMessageBus>()->Publish(ShowInvalidCellsMessage(self.Get(), cells));
    };
}

void JobProviderRegistry::RegisterJobProviderAt(IJobProvider* provider, Cell cell) {
    // A pair is entered once at most, so a single deregistration is enough to remove it.
    if (!Contains(GetJobProvidersAt(cell), provider)) registry.emplace(cell, provider);
}

void JobProviderRegistry::DeregisterJobProviderFrom(IJobProvider* provider, Cell cell) {
    const auto [first, last] = registry.equal_range(cell);
    const auto entry = std::find_if(first, last, [provider](const auto& known) { return known.second == provider; });
    if (entry != last) registry.erase(entry);
}

std::vector<IJobProvider*> JobProviderRegistry::GetJobProvidersAt(Cell cell) const {
    std::vector<IJobProvider*> providers;
    const auto [first, last] = registry.equal_range(cell);
    for (auto entry = first; entry != last; ++entry) providers.push_back(entry->second);
    return providers;
}

std::vector<Cell> JobProviderRegistry::GetCellsWithJob(Cell around, JobType type) const {
    constexpr int Farthest = 24;
    // Counted along the axes, as there are no diagonal steps in it: 3 across and 4 down are 7.
    const auto distance = [around](Cell cell) { return std::abs(cell.X - around.X) + std::abs(cell.Y - around.Y); };
    std::vector<Cell> cells;
    // A cell appears once for each provider with such work, so it may be listed twice. Cells
    // equally far away come in no particular order.
    for (const auto& [cell, provider] : registry) {
        if (distance(cell) <= Farthest && provider->HasJob(type)) cells.push_back(cell);
    }
    std::ranges::sort(cells, {}, distance);
    return cells;
}

std::vector<Cell> JobProviderRegistry::GetCellsWithJobProviders() const {
    std::vector<Cell> cells;
    for (const auto& [cell, provider] : registry) cells.push_back(cell);
    return cells;
}

// --- One provider

// The next path straight away from a side of an object, at most so many steps behind that cell.
static std::optional<Cell> PathBeside(const CellSet& object, Cell border, int range, const PathNetwork& paths) {
    const std::optional<Cell> away = object.DirectionTo(border);
    // The border cell itself doesn't count towards the range: with border (5, 3), direction (1, 0)
    // and range 2, the cells (5, 3), (6, 3) and (7, 3) are tried. Without a direction it is the
    // only one.
    if (paths.IsNode(border)) return border;
    Cell cell = border;
    for (int step = 0; away && step < range; ++step) {
        cell = cell + *away;
        if (paths.IsNode(cell)) return cell;
    }
    return {};
}

JobProviderModule::JobProviderModule(IJobProvider& provider, std::optional<int> range)
    : provider(&provider), range(range) {
    Service<IMessageBus>()->Subscribe<PathNetworkChangedMessage>(this, [this](const auto& message) {
        if (IsNear(message.Cells)) ReRegister();
    });
}

JobProviderModule::~JobProviderModule() { Deregister(); }

void JobProviderModule::ReRegister() {
    Deregister();
    // After the withdrawal, so that an entity being placed can't be reached anywhere until a later
    // change of state registers it.
    if (!Owner || !Owner->Spatial || Owner->CurrentState() == GameEntityState::Placing) return;
    registered = Reachable().Cells();
    const Service<IJobProviderRegistry> registry;
    for (const Cell cell : registered) registry->RegisterJobProviderAt(provider, cell);
}

void JobProviderModule::Deregister() {
    const Service<IJobProviderRegistry> registry;
    if (!registry) return;  // The client ends.
    // The list is emptied first, so the destructor finds nothing left to do after OnOwnerDisposed.
    for (const Cell cell : std::exchange(registered, {})) registry->DeregisterJobProviderFrom(provider, cell);
}

CellSet JobProviderModule::Reachable() const {
    const CellSet& own = Owner->Spatial->OccupiedCells();
    if (!range) return own;
    const Instance* park = Service<IInstanceManager>()->GetInstanceByGameEntity(*Owner);
    CellSet found;
    // Outside a park, or without paths, a provider with a range is reachable nowhere.
    if (!park || !park->PathNetwork) return found;
    for (const Cell border : own.BorderingCells()) {
        if (const auto path = PathBeside(own, border, *range, *park->PathNetwork)) found.Add(*path);
    }
    return found;
}

bool JobProviderModule::IsNear(const CellSet& cells) const {
    // Has to exceed the ranges in use: the search starts one cell outside the footprint, so a
    // range of 9 reaches 10 cells away. Path changes farther off don't lead to a new registration.
    constexpr int Distance = 10;
    if (!Owner || !Owner->Spatial) return false;
    const Rectangle2D around = Owner->Spatial->OccupiedCells().Bounds().WidenedBy(Distance);
    // The bounds are compared first, which spares going through the cells of distant changes. They
    // may overlap without any changed cell being near, hence the second test.
    return around.Intersects(cells.Bounds()) && std::ranges::any_of(cells, [&](Cell c) { return around.Contains(c); });
}

}  // namespace Verantis::Pavilo
