/*
 * Turns each simulation answer of the back end into figures that the game can show: counts of
 * unmet needs, litter still to drop, mood and income. SetData replaces the answer and the needs
 * together, and the questions below only read them. The litter figure also depends on WasteCount,
 * which has to be current when SetData runs.
 */
#include "park/model/ParkState.h"

#include <algorithm>
#include <climits>
#include <cmath>

namespace Verantis::Pavilo {

namespace {

// Drops the fraction towards zero. The clamp comes first because casting a double that an int
// can't hold is undefined.
int WholePart(double number) { return static_cast<int>(std::clamp(number, double{INT_MIN}, double{INT_MAX})); }

}  // namespace

void ParkState::SetData(const GetParkSimulationResponse& answer) {
    data = answer;
    needs = {{JobType::Souvenirs, WholePart(data.UnhappyVisitorsSouvenir)},
             {JobType::Toilets, WholePart(data.UnhappyVisitorsToilet)},
             {JobType::Wastebins, WholePart(data.UnhappyVisitorsTrash)},
             {JobType::Food, WholePart(data.UnhappyVisitorsFood)},
             {JobType::Enclosures, WholePart(data.UnhappyVisitorsAnimal)},
             {JobType::Decorations, WholePart(data.UnhappyVisitorsDecoration)}};
    // A negative count would shrink the sum that GetNormalizedNeedCount divides by.
    for (auto& [need, count] : needs) count = std::max(count, 0);
    LimitTrash();
    // Comes last, so that listeners find the needs and TrashToSpawn already renewed.
    OnDataReceived();
}

// A park with few visitors never drowns in litter.
void ParkState::LimitTrash() {
    const float cap = static_cast<float>(TargetVisitorCount()) * 0.1F + 10;
    // With 200 visitors the cap is 30: 25 pieces on the ground and 12 announced make 37, so only 5
    // are still to drop.
    const bool tooMuch = cap < data.TrashInPark + static_cast<float>(WasteCount);
    TrashToSpawn = tooMuch ? std::trunc(cap) - static_cast<float>(WasteCount) : data.TrashInPark;
}

int ParkState::TargetVisitorCount() const { return WholePart(data.Visitors) - data.Happiness.Angry; }

int ParkState::CountVisitors() const {
    const auto& moods = data.Happiness;
    return moods.Sad + moods.Neutral + moods.Happy + moods.VeryHappy;
}

float ParkState::CalcHappinessLevel() const {
    if (CountVisitors() == 0) return 1;
    const auto& moods = data.Happiness;
    // Two sad and two very happy visitors give 2.5 / 4 - 0.25 = 0.375.
    const double sum = 0.25 * moods.Sad + 0.5 * moods.Neutral + 0.75 * moods.Happy + moods.VeryHappy;
    return static_cast<float>(sum / CountVisitors() - 0.25);
}

bool ParkState::HasFeature(std::string_view feature) const {
    if (feature == ParkFeature::Administration) return data.CoverageAdministration > 0;
    if (feature == ParkFeature::Breeding) return data.CoverageBreeding > 0;
    return feature == ParkFeature::Transport && data.CoverageTransport > 0;
}

float ParkState::GetBuildingCoverage(BuildingType type) const {
    const auto coverage = [&]() -> double {
        switch (type) {
            case BuildingType::Trash:
                return data.CoverageTrash;
            case BuildingType::Food:
            case BuildingType::Shop:
                return data.CoverageFood;
            case BuildingType::Souvenir:
                return data.CoverageSouvenir;
            case BuildingType::Toilet:
                return data.CoverageToilet;
            case BuildingType::Administration:
                return data.CoverageAdministration;
            case BuildingType::Breeding:
                return data.CoverageBreeding;
            case BuildingType::Transport:
                return data.CoverageTransport;
            default:
                return 0;
        }
    };
    return static_cast<float>(coverage());
}

float ParkState::IncomeOf(const VOBuildingTemplate& building) const {
    return IncomeOfAll(building.Income, GetBuildingCoverage(building.Type));
}

float ParkState::IncomeOfAll(float fullIncome, float coverage) const {
    // A coverage of 1 or less leaves the full income, and 0 never gets into the division. At 1.5
    // an income of 90 becomes 60, before the modifier.
    return fullIncome / std::max(1.0F, coverage) * static_cast<float>(data.IncomeModifier);
}

int ParkState::GetNeedCount(JobType need) const {
    const auto found = needs.find(need);
    return found == needs.end() ? 0 : found->second;
}

int ParkState::GetNormalizedNeedCount(JobType need, int visualVisitorCount) const {
    double sum = 0;
    for (const auto& [type, count] : needs) sum += count;
    if (sum == 0) return 0;
    const int count = GetNeedCount(need);
    // All needs together claim about half of the shown visitors: with 20 shown, a need that has 30
    // of 100 complaints gets 3. Rounding up lets a rare need still show.
    const int shown = WholePart(std::ceil(double{0.5} * visualVisitorCount * count / sum));
    return std::min({shown, count, visualVisitorCount});
}

}  // namespace Verantis::Pavilo
