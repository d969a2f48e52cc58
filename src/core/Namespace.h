#pragma once

namespace Engine {}
namespace Verantis::Core {}

// The game names what the engine offers without its prefix, and its features likewise what the core offers.
namespace Verantis {
using namespace Engine;
}
namespace Verantis::Pavilo {
using namespace Core;
}
