#pragma once

#include <string>

namespace Verantis::Pavilo {

// What others ask about the event of the season.
class ISeasonEventManager {
public:
    virtual ~ISeasonEventManager() = default;
    virtual std::string GetEventCurrency() const = 0;           // The key of its name; empty: there is no event.
    virtual int GetEventCurrencyForCard(int cardId) const = 0;  // That the card brings; 0 for most.
};

}  // namespace Verantis::Pavilo
