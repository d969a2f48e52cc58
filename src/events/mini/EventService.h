#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "events/IMiniEventManager.h"

namespace Verantis::Pavilo {

class EventService : public BaseService {
public:
    explicit EventService(IRemoteServices* remoting);
    ~EventService() override;

    TsJsonCall<std::vector<VOMiniEvent>()> getCurrentEvents{*this, "getCurrentEvents"};  // Those of the next hours too.
};

}  // namespace Verantis::Pavilo
