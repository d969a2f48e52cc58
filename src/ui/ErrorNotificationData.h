#pragma once

#include "ui/Popups.h"

namespace Verantis::Core {

class ErrorNotification;
class InvalidGameVersionNotification;  // The game is too old: its button leads to the store.

using ErrorNotificationData = INotificationData;  // The two show a title and a text.

}  // namespace Verantis::Core
