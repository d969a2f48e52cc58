#pragma once

namespace Verantis::Core {

// How near the player wants to see the park, as this device remembers. Without it nobody has used the wheel yet.
inline constexpr const char* ViewSizeSetting = "park_view_size";

}  // namespace Verantis::Core
