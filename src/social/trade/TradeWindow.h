#pragma once

#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// Where parts of cards become cards: its layout says what stands in it.
class TradeWindow : public BaseWindow {};

}  // namespace Verantis::Pavilo
