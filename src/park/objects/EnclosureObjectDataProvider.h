#pragma once

#include "park/objects/ResidentDataProvider.h"

namespace Verantis::Pavilo {

// Of feeding places, toys and what breeding needs.
class EnclosureObjectDataProvider : public ResidentDataProvider<VOEnclosureObjectTemplate, VOEnclosureObject> {
public:
    using ResidentDataProvider::ResidentDataProvider;
};

}  // namespace Verantis::Pavilo
