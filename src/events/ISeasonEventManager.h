#pragma once

#include <optional>
#include <string>
#include <vector>

#include "core/Namespace.h"
#include "engine/draw/Sprite.h"

namespace Verantis::Pavilo {

// The cards that an event, or a calendar, gives away.
struct EventPrizes {
    std::string Name;  // Of the event's texts.
    std::vector<int> CardIds;
};

// What others ask about the event of the season.
class ISeasonEventManager {
public:
    virtual ~ISeasonEventManager() = default;
    virtual std::string GetEventCurrency() const = 0;           // The key of its name; empty: there is no event.
    virtual int GetEventCurrencyForCard(int cardId) const = 0;  // That the card brings; 0 for most.
    virtual SpritePointer CurrencySprite() const = 0;           // Until the event's own has come, a common one.
    virtual SpritePointer ButtonSprite() const = 0;             // Likewise.
    virtual bool CheckEventDecoration() const = 0;              // There are decorations for the event in the shop.
    virtual bool IsEventDecorationInGiftshop() const = 0;
    virtual std::optional<EventPrizes> GetEventPrizes() const = 0;     // None: there is no event.
    virtual std::optional<EventPrizes> GetCalendarPrizes() const = 0;  // Behind the doors; likewise.
    virtual void OpenPopup() = 0;                                      // Of the event.
};

}  // namespace Verantis::Pavilo
