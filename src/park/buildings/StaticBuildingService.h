/*
 * Declares the backend calls for static buildings: one fetches them all as records, the other
 * levels one up by its type and returns plain JSON.
 */
#pragma once

#include <string>
#include <vector>

#include "backend/JsonCall.h"
#include "park/buildings/StaticBuildingRecords.h"

namespace Verantis::Pavilo {

class StaticBuildingService : public BaseService {
public:
    explicit StaticBuildingService(IRemoteServices* remoting);
    ~StaticBuildingService() override;
    TsJsonCall<std::vector<VOStaticBuilding>()> getStaticBuildings{*this, "getStaticBuildings"};
    TsJsonCall<Json(std::string buildingType)> levelUpStaticBuilding{*this, "levelUpStaticBuilding"};
};

}  // namespace Verantis::Pavilo
