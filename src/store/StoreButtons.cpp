/*
 * Opens the premium store on a tap and, where the menu has two buttons for it, swaps them when a
 * message about offers arrives.
 */
#include "store/StoreButtons.h"

#include "store/PaymentMessages.h"
#include "store/StorePaymentManager.h"

namespace Verantis::Pavilo {

static const Views<StoreButton, StoreButtons> knownStoreButtons;

void StoreButton::Bind(Bindings& bind) { bind("OpenStore", &StoreButton::OpenStore); }

void StoreButton::OpenStore() { OpenPremiumStore(); }

void StoreButtons::Bind(Bindings& bind) {
    // The base binds the click, without which neither button could open the store.
    StoreButton::Bind(bind);
    bind("BankButtonDefault", usual)("BankButtonAction", special);
}

void StoreButtons::OnAwake() {
    bus->Subscribe<StoreOfferMessage>(this, [this](const StoreOfferMessage& message) {
        usual->SetActive(!message.IsSpecial);
        special->SetActive(message.IsSpecial);
    });
}

}  // namespace Verantis::Pavilo
