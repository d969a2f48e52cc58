#pragma once

#include "store/PaymentCards.h"
#include "store/PaymentItems.h"
#include "ui/windows/BaseWindow.h"

namespace Engine {
class ScrollView;
}

namespace Verantis::Pavilo {

// The window of the store. Its layout says where which package stands; those that the back end doesn't sell are left
// out.
class PaymentGUI : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowPackages();
    void ShowOffer(bool hasPaidBefore);

    Ref<ScrollView> packages;
    std::vector<Ref<PaymentItem>> items;
    Ref<PaymentItemFlatrate> flatrateItem;
    Ref<PaymentItemAction> actionItem;
    Ref<SceneObject> videoItem;
    Ref<SceneObject> rabbit;   // Greets those who have never paid,
    Ref<SceneObject> diamond;  // and stands there for the others.
};

}  // namespace Verantis::Pavilo
