#include "ui/popups/StandardNotification.h"

namespace Verantis::Core {

static const Views<StandardNotification> known;

void StandardNotification::Bind(Bindings& bind) { bind("StandardContent", content); }

}  // namespace Verantis::Core
