/*
 * Declares the remote call that asks the back end for notifications by count, offset and a JSON
 * filter.
 */
#pragma once

#include "backend/JsonCall.h"
#include "tasks/log/SystemLogRecords.h"

namespace Verantis::Pavilo {

class SystemLogService : public BaseService {
public:
    explicit SystemLogService(IRemoteServices* remoting);
    ~SystemLogService() override;
    TsJsonCall<GetSystemNotificationsResponse(int count, int offset, Json filter)> getSystemNotifications{
        *this, "getSystemNotifications"};
};

}  // namespace Verantis::Pavilo
