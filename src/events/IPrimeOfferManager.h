#pragma once

#include <string>

#include "core/Namespace.h"

namespace Verantis::Pavilo {

// What others ask about the special offers.
class IPrimeOfferManager {
public:
    virtual ~IPrimeOfferManager() = default;
    virtual std::string CurrentPayout() const = 0;  // Of the first one: "card:812;card:101". Empty: there is none.
};

}  // namespace Verantis::Pavilo
