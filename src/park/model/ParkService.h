#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

// The calls about parks. A park has the id of its owner.
class ParkService : public Core::BaseService {
public:
    explicit ParkService(Core::IRemoteServices* remoting);
    ~ParkService() override;

    Core::TsJsonCall<GetCompleteParkOfUserResponse(int parkId)> getCompleteParkOfUser{*this, "getCompleteParkOfUser"};
    // A GetGamePrototypesResponse, as it came: the client keeps it for its next start.
    Core::TsJsonCall<Json()> getGamePrototypes{*this, "getGamePrototypes"};
    // The changes that the player made; the id of the batch comes back with its answer.
    Core::TsJsonCall<ExecuteBatchResponse(std::vector<Json> actions, int zero, std::string id)> executeBatch{
        *this, "executeBatch"};
    Core::TsJsonCall<GetParkSimulationResponse()> getParkSimulation{*this, "getParkSimulation"};
    Core::TsJsonCall<GetForeignParkStateResponse(int parkId)> getParkState{*this, "getForeignParkState"};
    Core::TsJsonCall<Json(bool changesOnly)> getDynamicPins{*this, "getDynamicPins"};
    Core::TsJsonCall<Json(int landmarkId)> rechargeLandmark{*this, "rechargeLandmark"};
};

}  // namespace Verantis::Pavilo
