#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/base/Object.h"
#include "engine/data/Json.h"
#include "park/model/Cell.h"

namespace Verantis::Pavilo {

// Shows over a cell what a landmark or a character has given: {"rewards": [{"type": "xp", "value": 20}, …]}.
void ShowRewards(Object& sender, const Json& answer, Cell cell);

// Why so little isn't worth collecting: for the button's tool tip, and in a popup.
std::string EmptyTillText(int amount, int enough);
void ExplainEmptyTill(Object& sender, int amount, int enough);

}  // namespace Verantis::Pavilo
