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

// Sells premium currency for real money.
class IPremiumStore {
public:
    virtual ~IPremiumStore() = default;
    virtual void Open() = 0;
    virtual bool HasPaymentEvent() const = 0;  // Something special is to be had right now.
};

}  // namespace Verantis::Core
