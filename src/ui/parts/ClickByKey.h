#pragma once

#include "core/Namespace.h"
#include "engine/widgets/Button.h"

namespace Verantis::Core {

void ClickByKey(Button& button);  // Unless something covers it, as what shields popups that have just come.

}  // namespace Verantis::Core
