#include "social/trade/TradeWindow.h"

namespace Verantis::Pavilo {

static const Views<TradeWindow> known;

}  // namespace Verantis::Pavilo
