/*
 * Reads an offer from the back end's JSON, derives its price and sets up the three calls for
 * fetching, buying and marking offers as seen.
 */
#include "events/offers/PrimeOfferService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<PrimeOfferService> offerPrimeOfferService;

void VOPrimeOffer::Fields(JsonFields& json) {
    json("id", Id)("name", Name)("payout", Payout)("seen", Seen)("identifier", Identifier)("behaviour", Behaviour);
    json("price", Price)("currency", Currency)("original_price", OriginalPrice);
    // Comes as a span counted from now, not as a date.
    json("expires", Expires, DeltaTime::FromNow);
}

VOPrice VOPrimeOffer::GetPrice() const {
    return {.Price = Price, .Kind = Currency == "premium" ? Core::Currency::Premium : Core::Currency::Default};
}

// Expires and Seen are left out on purpose of the comparison: an offer fetched again with a new
// remaining time still matches the one on screen.
bool VOPrimeOffer::SellsTheSameAs(const VOPrimeOffer& other) const {
    return Id == other.Id && Payout == other.Payout && Price == other.Price && Currency == other.Currency;
}

PrimeOfferService::PrimeOfferService(IRemoteServices* remoting) : BaseService(remoting, "primeOffer") {
    OnlyLogFailuresOf(getOffers, setOfferSeen);
    buyOffer.IsPayment = true;
}
PrimeOfferService::~PrimeOfferService() = default;

}  // namespace Verantis::Pavilo
