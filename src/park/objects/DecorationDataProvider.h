#pragma once

#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

class DecorationDataProvider : public KindDataProvider<VODecorationTemplate, VODecoration> {
public:
    DecorationDataProvider(GameEntityType type, const std::shared_ptr<VODecorationTemplate>& objectTemplate,
                           const std::shared_ptr<VODecoration>& data, ExecutionBatchManager* batches)
        : KindDataProvider(type, objectTemplate, data, batches) {
        if (objectTemplate->Type == DecorationType::Plant) defaultSound = "pflanze_platzieren_sound";
    }
};

}  // namespace Verantis::Pavilo
