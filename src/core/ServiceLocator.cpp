/*
 * Holds the process-wide pointer to the published container without owning it; publishing null
 * clears it and is accepted at any time.
 */
#include "core/ServiceLocator.h"

#include <stdexcept>

namespace Verantis::Core {

static IServiceLocator* published = nullptr;

IServiceLocator* ServiceLocator::Instance() { return published; }

void ServiceLocator::Publish(IServiceLocator* locator) {
    if (published && locator) throw std::logic_error("Only one service Locator may be set!");
    published = locator;
}

}  // namespace Verantis::Core
