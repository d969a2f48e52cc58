#pragma once

#include "core/MessageBus.h"

namespace Verantis::Core {

// The player takes a picture of the park: whatever has the view "HiddenInPictures", and the signs in the park, go
// meanwhile.
struct PictureModeMessage : MessageBase {
    bool IsOn;
};

}  // namespace Verantis::Core
