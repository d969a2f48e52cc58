#pragma once

#include "ui/popups/BackendNotification.h"

namespace Verantis::Pavilo {

class BreedingFinishedNotificationData : public BackendNotificationData {
public:
    bool Success = false;
};

// Tells how a breeding went.
class BreedingFinishedNotification : public StandardBackendNotification {};

}  // namespace Verantis::Pavilo
