#pragma once

#include <array>

#include "core/Namespace.h"
#include "park/model/CellSet.h"
#include "park/model/JobType.h"

namespace Verantis::Pavilo {

// How strongly each need of the visitors is served.
class InfluenceData {
public:
    InfluenceData() = default;
    InfluenceData(JobType need, float strength) { (*this)[need] = strength; }

    float operator[](JobType need) const { return IsNeed(need) ? strengths[Index(need)] : 0; }
    float& operator[](JobType need) { return strengths.at(Index(need)); }
    void Add(const InfluenceData& other, float factor) {
        for (size_t index = 0; index < Needs; ++index) strengths[index] += factor * other.strengths[index];
    }

private:
    static constexpr auto First = static_cast<size_t>(JobType::Enclosures);
    static constexpr size_t Needs = static_cast<size_t>(JobType::Wastebins) - First + 1;
    static size_t Index(JobType need) { return static_cast<size_t>(need) - First; }
    static bool IsNeed(JobType need) { return Index(need) < Needs; }
    std::array<float, Needs> strengths{};
};

// The same for every cell of the park. What stands beside a path serves it too.
class IInfluenceMap {
public:
    virtual ~IInfluenceMap() = default;
    virtual void AddInfluence(const CellSet& cells, const InfluenceData& value) = 0;
    virtual void RemoveInfluence(const CellSet& cells, const InfluenceData& value) = 0;
    virtual const InfluenceData& GetInfluence(Cell cell) = 0;
};

}  // namespace Verantis::Pavilo
