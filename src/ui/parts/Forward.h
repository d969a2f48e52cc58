#pragma once

#include "engine/widgets/Forward.h"

// The same for the game's own widgets. ViewModelBehavior.h brings it.
namespace Verantis::Core {
class AmountPicker;
class CurrencyLabel;
class LightChaserComponent;
class Pager2;
class ProgressBarWithText;
class RemoteImage;
class SwipeListConfig;
class ToolTip;
}  // namespace Verantis::Core
