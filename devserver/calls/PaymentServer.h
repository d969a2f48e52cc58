#pragma once

#include "devserver/Calls.h"

namespace DevServer {

// Who has bought diamonds for every day gets those of the days that have passed.
void PayDailyDiamonds(Request& request, int64_t days);

}  // namespace DevServer
