/*
 * Binds the resident provider to the template and data types of enclosure decorations, adding
 * nothing else.
 */
#pragma once

#include "park/objects/ResidentDataProvider.h"

namespace Verantis::Pavilo {

class EnclosureDecorationDataProvider
    : public ResidentDataProvider<VOEnclosureDecorationTemplate, VOEnclosureDecoration> {
public:
    using ResidentDataProvider::ResidentDataProvider;
};

}  // namespace Verantis::Pavilo
