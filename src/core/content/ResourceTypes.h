#pragma once

#include "core/Namespace.h"

namespace Verantis::Core {

class ServiceManager;

// Tells the resource manager who fetches resources and who reads which type of them.
void RegisterResourceLoaders(ServiceManager& services);

}  // namespace Verantis::Core
