#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// The player takes a picture of the park: whatever has the view "HiddenInPictures" goes meanwhile.
struct PictureModeMessage : MessageBase {
    bool IsOn;
};

}  // namespace Verantis::Core
