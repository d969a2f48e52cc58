#pragma once

#include "core/Namespace.h"
#include "engine/widgets/View.h"

namespace Verantis::Core {

// What the player has opened over the park, a window or a popup, such as a list to choose from. The back key closes it
// before that: <GuildLanguageSelection view="ClosedFirst" active="false"/>
class ClosedFirst : public View {};

}  // namespace Verantis::Core
