#pragma once

#include <optional>

#include "backend/Balance.h"
#include "cards/Card.h"
#include "core/DeltaTime.h"
#include "events/bargain/BargainPrice.h"

namespace Verantis::Pavilo {

// A card that is cheaper for a while.
struct VOBargain {
    int Id = 0;
    int CardId = 0;
    double Discount = 1;  // The factor of the price: 0.8 is 20 % off.
    bool IsNew = false;
    std::optional<DeltaTime> RemainingTime;    // Until the end of the sale.
    std::optional<DeltaTime> NextBargainTime;  // Until there is another one.

    bool IsOnSale() const { return RemainingTime && !RemainingTime->Passed(); }
    bool IsSame(const VOBargain& other) const {
        return Id == other.Id && CardId == other.CardId && Discount == other.Discount;
    }
    VOPrice PriceOf(const VOCard& card, int amount) const {
        VOPrice total = card.Price.Times(amount);
        total.Price = BargainPrice(Discount, total.Price);
        return total;
    }
    void Fields(JsonFields& json) {
        json("id", Id)("card_id", CardId)("faktor", Discount)("new", IsNew);
        json("timer_delta_time", RemainingTime, DeltaTime::Read);
        json("next_bargain_delta_time", NextBargainTime, DeltaTime::Read);
    }
};

struct BargainBuyResponse {
    std::optional<Balance> Money;
    CardPointer Card;  // With what the player has now.
    void Fields(JsonFields& json) { json("balance", Money)("data", Card); }
};

}  // namespace Verantis::Pavilo
