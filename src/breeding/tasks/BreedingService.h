/*
 * Declares the remote calls for the breeding task: fetching, starting, restarting and finishing
 * it, and changing its reward. Most of them answer with the task itself.
 */
#pragma once

#include "backend/JsonCall.h"
#include "breeding/tasks/BreedingTaskRecords.h"

namespace Verantis::Pavilo {

class BreedingService : public BaseService {
public:
    explicit BreedingService(IRemoteServices* remoting);
    ~BreedingService() override;
    TsJsonCall<VOBreedingTask()> getBreedingTask{*this, "getBreedingTask"};
    TsJsonCall<VOBreedingTask(int difficulty)> startBreedingTask{*this, "startBreedingTask"};
    TsJsonCall<RestartBreedingTaskResponse()> restartBreedingTask{*this, "restartBreedingTask"};
    TsJsonCall<VOBreedingTask()> assumeBreedingTaskFinished{*this, "assumeBreedingTaskFinished"};
    // Unlike its neighbours, it is marked in the constructor neither as a payment nor as a call
    // whose failures are only logged.
    TsJsonCall<VOBreedingTask()> finishBreedingTask{*this, "finishBreedingTask"};
    TsJsonCall<ChangeRewardResponse(int cardId)> changeBreedingTaskReward{*this, "changeBreedingTaskReward"};
};

}  // namespace Verantis::Pavilo
