#pragma once

#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

class DecorationDataProvider : public KindDataProvider<VODecorationTemplate, VODecoration> {
public:
    using KindDataProvider::KindDataProvider;

protected:
    std::string DefaultSound() const override {
        return Template().Type == DecorationType::Plant ? "pflanze_platzieren_sound" : KindDataProvider::DefaultSound();
    }
};

}  // namespace Verantis::Pavilo
