#pragma once

#include "core/MessageBus.h"

namespace Verantis::Pavilo {

// The back end has changed a task or a collection.
struct RefreshTaskCollectionEntriesMessage : MessageBase {};

}  // namespace Verantis::Pavilo
