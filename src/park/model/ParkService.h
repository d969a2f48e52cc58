#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

// The calls about parks. A park has the id of its owner.
class ParkService : public BaseService {
public:
    explicit ParkService(IRemoteServices* remoting);
    ~ParkService() override;

    TsJsonCall<GetCompleteParkOfUserResponse(int parkId)> getCompleteParkOfUser{*this, "getCompleteParkOfUser"};
    // A GetGamePrototypesResponse, as it came: the client keeps it for its next start.
    TsJsonCall<Json()> getGamePrototypes{*this, "getGamePrototypes"};
    // The changes that the player made; the id of the batch comes back with its answer.
    TsJsonCall<ExecuteBatchResponse(std::vector<Json> actions, int zero, std::string id)> executeBatch{*this,
                                                                                                       "executeBatch"};
    TsJsonCall<GetParkSimulationResponse()> getParkSimulation{*this, "getParkSimulation"};
    TsJsonCall<GetForeignParkStateResponse(int parkId)> getParkState{*this, "getForeignParkState"};
    TsJsonCall<Json(bool changesOnly)> getDynamicPins{*this, "getDynamicPins"};
    TsJsonCall<Json(int landmarkId)> rechargeLandmark{*this, "rechargeLandmark"};
};

}  // namespace Verantis::Pavilo
