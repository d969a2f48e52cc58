/*
 * Offers the tutorial calls of the back end as members that are invoked like functions and answer
 * later through OnComplete or OnError.
 */
#pragma once

#include <vector>

#include "backend/JsonCall.h"
#include "tasks/tutorial/TutorialRecords.h"

namespace Verantis::Pavilo {

class TutorialService : public BaseService {
public:
    explicit TutorialService(IRemoteServices* remoting);
    ~TutorialService() override;
    // The template argument reads as a signature: the answer's type, then the parameters.
    TsJsonCall<std::vector<TutorialProgress>()> getTutorialProgress{*this, "getTutorialProgress"};
    TsJsonCall<Json(ProgressEntry entry)> updateTutorialProgressEntry{*this, "updateTutorialProgressEntry"};
    TsJsonCall<Json(std::string type)> tutorialFinished{*this, "tutorialFinished"};
    TsJsonCall<std::string()> registerTutorialUser{*this, "registerTutorialUser"};  // Gives the guest's name.
};

}  // namespace Verantis::Pavilo
