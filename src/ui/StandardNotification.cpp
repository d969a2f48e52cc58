/*
 * Registers the standard popup's view and binds the content part that its ProcessData fills.
 */
#include "ui/StandardNotification.h"

namespace Verantis::Core {

namespace {
[[maybe_unused]] const bool known = Engine::RegisterView<StandardNotification>();
}

void StandardNotification::Bind(Engine::Bindings& bind) {
    // Binds what the base class needs; this override would otherwise replace that.
    AbstractNotification::Bind(bind);
    bind("StandardContent", content);
}

}  // namespace Verantis::Core
