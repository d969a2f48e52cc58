#pragma once

#include "core/Namespace.h"

namespace Verantis::Core {

// What the menu asks of features that it does not know otherwise. The container knows them under these names; while a
// feature is missing its button does nothing.

class ILevelUpPreview {
public:
    virtual ~ILevelUpPreview() = default;
    virtual void ShowLevelUpPreview() = 0;  // What the next level brings.
};

}  // namespace Verantis::Core
