#pragma once

#include "ui/windows/BaseWindow.h"

namespace Verantis::Core {

// A window that one looks into on the way: what was open comes back, as it was, when this one closes.
class CoveringWindow : public BaseWindow {};

}  // namespace Verantis::Core
