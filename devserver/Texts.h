#pragma once

#include "engine/data/TextFiles.h"

namespace DevServer {
using Engine::ReadTexts;
using Engine::Texts;
}  // namespace DevServer
