#pragma once

#include <string>

#include "core/Namespace.h"
#include "engine/draw/Sprite.h"

namespace Verantis::Pavilo {

// What others ask about the event of the season.
class ISeasonEventManager {
public:
    virtual ~ISeasonEventManager() = default;
    virtual std::string GetEventCurrency() const = 0;           // The key of its name; empty: there is no event.
    virtual int GetEventCurrencyForCard(int cardId) const = 0;  // That the card brings; 0 for most.
    virtual SpritePointer CurrencySprite() const = 0;           // Pictures of the event; null: none, or not yet.
    virtual SpritePointer ButtonSprite() const = 0;
    virtual bool CheckEventDecoration() const = 0;  // There are decorations for the event in the shop.
    virtual bool IsEventDecorationInGiftshop() const = 0;
};

}  // namespace Verantis::Pavilo
