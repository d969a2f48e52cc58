#pragma once

#include <vector>

#include "tasks/log/SystemLogRecords.h"

namespace Verantis::Pavilo {

class ILogManager {
public:
    virtual ~ILogManager() = default;
    virtual const std::vector<VOSystemNotification>& GetEntries() const = 0;  // The page that came last.
    virtual int TotalMessages() const = 0;
    virtual int Offset() const = 0;                                 // Of that page.
    virtual void RetrieveNotifications(int count, int offset) = 0;  // SystemNotificationsReceivedMessage follows.
};

}  // namespace Verantis::Pavilo
