/*
 * Provides the data of decorations and gives plants a default sound of their own, while the other
 * types keep that of the base class.
 */
#pragma once

#include "core/SoundManager.h"
#include "park/model/ParkObjectDataProvider.h"

namespace Verantis::Pavilo {

class DecorationDataProvider : public KindDataProvider<VODecorationTemplate, VODecoration> {
public:
    using KindDataProvider::KindDataProvider;

protected:
    std::string DefaultSound() const override {
        return Template().Type == DecorationType::Plant ? Sounds::PlacePlant : KindDataProvider::DefaultSound();
    }
};

}  // namespace Verantis::Pavilo
