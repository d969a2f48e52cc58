/*
 * Declares the remote calls about mini tasks as callable fields, each tied to the service and to
 * the method name it is sent under, with its arguments and the type of its answer spelled out in
 * the signature.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "tasks/mini/MiniTaskRecords.h"

namespace Verantis::Pavilo {

class TaskService : public BaseService {
public:
    explicit TaskService(IRemoteServices* remoting);
    ~TaskService() override;
    TsJsonCall<std::vector<std::shared_ptr<VOMiniTask>>()> getTasks{*this, "getTasks"};
    TsJsonCall<std::vector<UserTaskAndProgress>()> getUserTasksAndProgress{*this, "getUserTasksAndProgress"};
    TsJsonCall<EvaluateUserTaskResponse(int zero, int userTaskId)> evaluateUserTask{*this, "evaluateUserTask"};
    TsJsonCall<std::vector<UserMiniTaskPointer>(int zero)> generateTask{*this, "generateTask"};
    TsJsonCall<Json(int userTaskId)> ignoreUserTask{*this, "ignoreUserTask"};
};

}  // namespace Verantis::Pavilo
