#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Core {

// What the back end recognises this device by. It is as good as a password: whoever knows it plays the player's zoo.
class UniqueIdentifier {
public:
    // Made at the first call, and kept on the device. Empty when it can't be: the next start would begin a new account.
    static std::string GetUniqueDeviceIdentifier();
    static void DeleteIdentifier();

    // The account that it leads to; 0 before the first login with it.
    static int Owner();
    static void SetOwner(int userId);  // On the disk with the next change of the settings.
};

}  // namespace Verantis::Core
