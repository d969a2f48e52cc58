#pragma once

#include <cstdint>
#include <limits>
#include <string>

#include "core/Namespace.h"
#include "engine/data/EnumNames.h"
#include "engine/data/JsonRecord.h"

namespace Verantis::Core {

enum class Currency { Default = 0, Premium = 1 };  // Coins, and the diamonds that cost real money.
ENUM_NAMES(Currency, Default, Premium)

// What something costs, as the back end tells it.
struct VOPrice {
    int Id = 0;
    int64_t Price = 0;  // Sums of many pieces are prices too.
    int64_t SellPrice = 0;
    int MinLevel = 0;  // Of the player, from which the price applies.
    Currency Kind = Currency::Default;
    std::string Identifier = {};  // Of a named buy option.

    bool IsIdProvided() const { return Id > 0; }
    VOPrice Times(int64_t amount) const {  // More than fits into a number is more than anybody has.
        VOPrice total = *this;
        if (__builtin_mul_overflow(Price, amount, &total.Price)) total.Price = std::numeric_limits<int64_t>::max();
        return total;
    }
    const char* GetCurrencyLocaKey() const {  // Of the text "coins".
        return Kind == Currency::Premium ? "currency_premium" : "currency_default";
    }
    void Fields(JsonFields& json) {
        json("id", Id)("price_id", Id)("price", Price)("normalized", SellPrice)("min_level", MinLevel);
        json("currency", Kind)("identifier", Identifier);
    }
};

}  // namespace Verantis::Core
