#pragma once

#include <vector>

#include "park/model/GameEntity.h"
#include "ui/windows/Navigate.h"

namespace Verantis::Pavilo {

class EnclosureBuildingDataProvider;

// The house whose tanks the window shows.
class VivariumWindowAction : public BaseWindowAction {
public:
    std::vector<GameEntityPointer> Enclosures;
    Ref<EnclosureBuildingDataProvider> DataProvider;
};

}  // namespace Verantis::Pavilo
