/*
 * Sets up the services behind the calls about cards, one for the shop and one for payments, and
 * what holds for single calls.
 */
#include "cards/CardService.h"

#include "core/ServiceManager.h"

namespace Verantis::Pavilo {

static const Offer<CardService> offerCardService;

CardService::CardService(IRemoteServices* remoting) : BaseService(remoting, "Shop") {
    AskUntilAnswered(getAllCards, getLibraryCards, getUnlockCardPrice);
    // The library isn't among these: CardManager asks for it once the catalogue is there.
    getAllCards.NeededToStart = getUnlockCardPrice.NeededToStart = true;
    OnlyLogFailuresOf(buyCard);
}
CardService::~CardService() = default;

static const Offer<CardPaymentService> offerPayments;

CardPaymentService::CardPaymentService(IRemoteServices* remoting) : BaseService(remoting, "Payment") {}
CardPaymentService::~CardPaymentService() = default;

}  // namespace Verantis::Pavilo
