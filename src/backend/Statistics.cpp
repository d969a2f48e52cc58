/*
 * Adds to a statistic through the registered service, and does nothing when there is none.
 */
#include "backend/Statistics.h"

#include "core/ServiceLocator.h"

namespace Verantis::Pavilo {

void CountStatistic(const std::string& name, float amount) {
    if (const Service<IStatistics> statistics; statistics) statistics->IncrementStat(name, amount);
}

}  // namespace Verantis::Pavilo
