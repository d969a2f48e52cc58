#pragma once

#include <map>

#include "core/Namespace.h"
#include "park/life/JobType.h"
#include "park/model/CellSet.h"

namespace Verantis::Pavilo {

// How strongly each need of the visitors is served; what is missing is 0.
using InfluenceData = std::map<JobType, float>;

// The same for every cell of the park. What stands beside a path serves it too.
class IInfluenceMap {
public:
    virtual ~IInfluenceMap() = default;
    virtual void AddInfluence(const CellSet& cells, const InfluenceData& value) = 0;
    virtual void RemoveInfluence(const CellSet& cells, const InfluenceData& value) = 0;
    virtual const InfluenceData& GetInfluence(Cell cell) = 0;
};

}  // namespace Verantis::Pavilo
