/*
 * Shows a sign while a purchase is pending: each frame asks whether one is, notes when the waiting
 * began, and chooses visibility and text by the time elapsed.
 */
#include "store/PurchaseSign.h"

#include "backend/JsonCall.h"
#include "engine/app/Application.h"
#include "engine/widgets/Label.h"
#include "store/StorePaymentManager.h"

namespace Verantis::Pavilo {

static const Views<PurchaseSign> knownPurchaseSign;

void PurchaseSign::Bind(Bindings& bind) { bind("Sign", sign)("Text", text); }

bool PurchaseSign::IsWaiting() {
    const Service<StorePaymentManager> store;
    return JsonCall::IsPaymentUnderWay() || (store && store->IsBeingCredited());
}

void PurchaseSign::OnFrame(float /*gameSeconds*/) {
    constexpr double Usual = 1.5;
    constexpr double Long = 10;
    if (!IsWaiting()) {
        // Starts the next wait from nothing: after 1 second no sign shows, after 2 the first text,
        // after 11 the second.
        waitsSince = 0;
    } else if (waitsSince == 0) {
        waitsSince = RealTime();
    }
    const double waited = waitsSince == 0 ? 0 : RealTime() - waitsSince;
    sign->SetActive(waited > Usual);
    if (waited > Usual) text->SetKey(waited > Long ? "purchase_takes_long" : "purchase_under_way");
}

}  // namespace Verantis::Pavilo
