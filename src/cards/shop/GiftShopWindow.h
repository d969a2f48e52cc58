#pragma once

#include "cards/shop/CardShopWindow.h"

namespace Verantis::Pavilo {

// Sells cards for a friend.
class GiftShopWindow : public CardShopWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    std::vector<ShopCard> FindCards() override;
    std::shared_ptr<IPaymentRequest> MakePurchase(const CardPointer& card, int amount) override;
    void UpdateButtonsEnabled() override;

private:
    void OnEventToggleChanged() { ShowCards(); }
    bool HasWhatIsLookedFor();

    Ref<Label> titleLabel;
    Ref<SceneObject> tabs;  // There is a choice only while the season has decorations of its own.
    Ref<Toggle> normalTab, eventTab;
    Ref<Image> eventSprite;
    GiftReceiver receiver;
};

}  // namespace Verantis::Pavilo
