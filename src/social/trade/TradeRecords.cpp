/*
 * Reads offers and slots from JSON, prices the early end of a rest, and supplies names and
 * placeholder cards for display. A slot's record holds its offer in the same flat object, so the
 * fields that both records name alike are read by one shared method and the others under keys of
 * their own. Reading fills in card ids only; the card pointers stay unset here.
 */
#include "social/trade/TradeRecords.h"

#include <algorithm>

#include "backend/IGameConstants.h"
#include "core/ILocalization.h"
#include "engine/data/Text.h"
#include "engine/draw/Text.h"
#include "store/PriceOfTime.h"

namespace Verantis::Pavilo {

namespace {

int ReadCardId(const Json& card) { return static_cast<int>(card["card_id"].Whole()); }
// A missing card becomes nullopt instead of an id, which keeps "any part" apart from a real card.
std::optional<int> ReadRequestedId(const Json& card) { return card ? std::optional(ReadCardId(card)) : std::nullopt; }

}  // namespace

void VOTradeOffer::Fields(JsonFields& json) {
    FieldsInSlot(json);
    json("id", Id)("offer_id", OfferedCardId)("request_id", RequestedCardId);
}

void VOTradeOffer::FieldsInSlot(JsonFields& json) {
    json("expires_delta", ExpirationDeltaTime, DeltaTime::Read)("state", State)("user_id", UserId);
    json("is_personal", IsPersonalOffer)("username", Username)("amount", Amount);
}

void VOTradeSlot::Fields(JsonFields& json) {
    json("id", Id)("identifier", Identifier)("occupied_delta", OccupiedDeltaTime, DeltaTime::Read);
    json("price_id", Price.Id)("price", Price.Price)("currency", Price.Kind)("min_level", Price.MinLevel);
    Offer.FieldsInSlot(json);
    // In a slot's record "id" is the slot itself, so the offer has another key, and its cards are
    // objects with a card_id instead of plain numbers.
    json("trade_offer_id", Offer.Id)("offer_card", Offer.OfferedCardId, ReadCardId);
    json("request_card", Offer.RequestedCardId, ReadRequestedId);
}

VOPrice VOTradeSlot::FinishPrice() const {
    // No end of rest, or one already past, counts as 0 seconds, so PriceOfTime gets no negative
    // time.
    const int seconds = OccupiedDeltaTime ? std::max(0, OccupiedDeltaTime->GetRemainingSeconds()) : 0;
    const int64_t price = PriceOfTime(static_cast<float>(seconds), Const::GetNumber("trade_slot_accelerate_fac"),
                                      Const::GetNumber("trade_slot_accelerate_pow"));
    return {.Price = price, .Kind = Currency::Premium};
}

std::string NameOfPartner(const std::string& username) {
    return username.empty() ? Loca::Get("username_placeholder") : WithoutMarkup(username);
}

CardPointer RandomPart(const VOCard& like) {
    auto card = std::make_shared<VOCard>();
    // No real card is meant, so the id is -1 and IsRandom marks it. A card without a rarity counts
    // as Common. Each call makes a new object.
    card->Id = -1;
    card->Rarity = like.Rarity.value_or(CardRarity::Common);
    card->Name = "random_part_" + LowerCase(EnumName(*card->Rarity));
    card->Type = CardType::Part;
    card->IsRandom = true;
    return card;
}

}  // namespace Verantis::Pavilo
