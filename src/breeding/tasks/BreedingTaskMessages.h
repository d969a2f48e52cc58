/*
 * Carries no task or state: listeners read them from the manager.
 */
#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

struct BreedingTaskChangedMessage : MessageBase {};

}  // namespace Verantis::Pavilo
