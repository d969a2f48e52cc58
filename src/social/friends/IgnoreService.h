/*
 * Declares the three calls about ignored players; the quoted string is the name sent to the back
 * end and differs from the member's name in two of them.
 */
#pragma once

#include "backend/JsonCall.h"
#include "social/friends/IgnoreRecords.h"

namespace Verantis::Pavilo {

class IgnoreService : public BaseService {
public:
    explicit IgnoreService(IRemoteServices* remoting);
    ~IgnoreService() override;

    TsJsonCall<GetIgnoredUsersResult(int count, int offset)> getIgnoredUsers{*this, "getIgnores"};
    TsJsonCall<IgnoreUserByNameResult(std::string name)> ignoreByName{*this, "createIgnoreByUsername"};
    TsJsonCall<bool(int userId)> removeIgnore{*this, "removeIgnore"};
};

}  // namespace Verantis::Pavilo
