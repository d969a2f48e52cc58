#pragma once

#include "ui/Popups.h"

namespace Verantis::Core {

class ErrorNotification;
class InvalidGameVersionNotification;  // The game is too old: its button leads to the store.

// What the two popups show: title and text.
class ErrorNotificationData : public INotificationData {};

}  // namespace Verantis::Core
