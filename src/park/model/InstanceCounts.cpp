/*
 * Adds a counter to the memory tool's list that tallies the entities of the own and the visited
 * park, and their modules by class name. It is registered during static initialization and looks
 * the parks up anew at each call.
 */
#include <set>

#include "core/ServiceLocator.h"
#include "engine/base/TypeName.h"
#include "park/model/IEntityManager.h"
#include "park/model/IInstanceManager.h"
#include "ui/tools/MemoryData.h"

namespace Verantis::Pavilo {

namespace {

void CountEntities(MemoryData::InstanceCounts& counts) {
    const Service<IInstanceManager> instances;
    if (!instances) return;
    std::set<const Object*> modules;  // Some are shared.
    for (const Instance* park : {&instances->Own(), instances->Friend()}) {
        if (!park || !park->EntityManager) continue;
        for (const GameEntityPointer& entity : park->EntityManager->GetEntities()) {
            ++counts["GameEntity"];
            for (const Object* module : entity->GetModules<Object>()) {
                // The set spans both parks: a definition shared by ten entities counts once.
                if (modules.insert(module).second) ++counts[TypeNameOf(*module)];
            }
        }
    }
}

const auto& known = MemoryData::InstanceCounters().emplace_back(CountEntities);

}  // namespace

}  // namespace Verantis::Pavilo
