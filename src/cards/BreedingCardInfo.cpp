/*
 * Reads the breeding data from a card's record, and hands that reader to the card manager when
 * BreedingCards is constructed.
 */
#include "cards/BreedingCardInfo.h"

#include "cards/ICardManager.h"
#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

namespace {

std::shared_ptr<ICardInfo> ReadInfo(const Json& record) {
    auto info = std::make_shared<BreedingCardInfo>(record.As<BreedingCardInfo>());
    // Null for a chance of 0 or less, and 0 is also the default of the field.
    return info->BreedingProb > 0 ? info : nullptr;
}

// Adds it to the cards as they come in.
class BreedingCards : public Object {
public:
    explicit BreedingCards(ICardManager* cards) { cards->RegisterCardInfoHandler(ReadInfo); }
};

}  // namespace

static const Offer<BreedingCards> offerBreedingCards;

void BreedingCardInfo::Fields(JsonFields& json) {
    // The record brings only the amount for fodder, so the currency is set here.
    BreedingFodderPrice.Kind = Currency::Premium;
    json("required_space", RequiredSpace)("favored_by", FavoredBy)("breeding_prob", BreedingProb);
    json("breeding_price", BreedingPrice.Price)("breeding_fodder_premium", BreedingFodderPrice.Price);
}

}  // namespace Verantis::Pavilo
