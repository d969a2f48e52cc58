#pragma once

namespace Engine {}

// The game names what the engine offers without its prefix.
namespace Verantis {
using namespace Engine;
}
