#pragma once

#include <map>
#include <string_view>

#include "engine/base/Event.h"
#include "park/definitions/ObjectKinds.h"
#include "park/model/JobType.h"
#include "park/model/ParkAnswers.h"

namespace Verantis::Pavilo {

namespace ParkFeature {
inline constexpr const char* Administration = "administration";
inline constexpr const char* Transport = "transport";
inline constexpr const char* Breeding = "breeding";
}  // namespace ParkFeature

// How the park is doing, from the latest simulation of the back end. Everything is 0 before the first.
class ParkState {
public:
    Event<> OnDataReceived;

    void SetData(const GetParkSimulationResponse& answer);
    const GetParkSimulationResponse& Data() const { return data; }

    int TargetVisitorCount() const;    // To be shown in the park.
    int CountVisitors() const;         // The angry ones are already leaving.
    float CalcHappinessLevel() const;  // From 0, all sad, to 0.75, all very happy; 1 without visitors.
    bool HasFeature(std::string_view feature) const;
    float GetBuildingCoverage(BuildingType type) const;
    // In coins a minute. Shops that serve the same need share the visitors: all together earn no more than that.
    float IncomeOf(const VOBuildingTemplate& building) const;
    float IncomeOfAll(float fullIncome, float coverage) const;  // That serve one need.
    int GetNeedCount(JobType need) const;                       // Visitors who miss something.
    // How many of the visitors that are shown should show the need.
    int GetNormalizedNeedCount(JobType need, int visualVisitorCount) const;

    float Minutes = 1;  // That have passed since the simulation before. Incomes are those of one.

    // Others keep these up to date.
    float TrashToSpawn = 0;  // Litter that the client should still drop.
    int WasteCount = 0;      // Litter that lies in the park.
    float BestEnclosureRating = 0;

private:
    void LimitTrash();

    GetParkSimulationResponse data;
    std::map<JobType, int> needs;
};

}  // namespace Verantis::Pavilo
