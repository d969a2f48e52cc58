/*
 * Offers the back end's calls about task collections as members that are invoked like functions
 * and report through their OnComplete and OnError.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "progress/collections/TaskCollectionRecords.h"

namespace Verantis::Pavilo {

class TaskCollectionsService : public BaseService {
public:
    explicit TaskCollectionsService(IRemoteServices* remoting);
    ~TaskCollectionsService() override;
    // Members are built before the constructor's body runs, so it can already configure them.
    TsJsonCall<std::vector<TaskCollectionPointer>()> getTaskCollections{*this, "getTaskCollections"};
    TsJsonCall<Json(int collectionId, bool, bool)> initTaskCollection{*this, "init"};
    TsJsonCall<Json(int entryId, int taskId)> assumeTaskFinish{*this, "assumeTaskFinish"};
    TsJsonCall<Json(int collectionId)> assumeFinish{*this, "assumeFinish"};
};

}  // namespace Verantis::Pavilo
