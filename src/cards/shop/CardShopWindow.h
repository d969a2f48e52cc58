#pragma once

#include "cards/ShopWindowAction.h"
#include "cards/shop/ShopCardViewModel.h"
#include "store/PaymentRequest.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

struct UserCardChangedMessage;

// What the shops have in common: pages of cards, and beside them the selected one in detail, with a button to buy it.
class CardShopWindow : public ActionWindow<ShopWindowAction> {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;

    virtual std::vector<ShopCard> FindCards() = 0;  // To be listed, in their order.
    virtual std::shared_ptr<IPaymentRequest> MakePurchase(const CardPointer& card, int amount) = 0;
    virtual void BuyLocked(const CardPointer& /*card*/) {}
    virtual void PlaceSelected() {}
    virtual void UpdateButtonsEnabled();
    virtual void OnCardChanged(const UserCardChangedMessage& message);

    static void SortByLevel(std::vector<CardPointer>& cards);
    void ShowCards(int cardId = 0);                                // From the first page, or with that card selected.
    SceneObject& Detail() const { return cardSelection->Host(); }  // Of the selected card.
    void SelectCard(const ShopCard& card);
    const ShopCard& Selected() const;  // Nothing: its card is null.
    const CardPointer& SelectedCard() const { return Selected().Card; }
    bool IsSelectedLocked() const;
    bool MayUnlockSelected() const;
    void Buy(const CardPointer& card, int amount);

    ChoiceList<SwipeListContentProvider<ShopCardViewModel, ShopCard>> Cards;
    Ref<Button> ButtonBuy;
    std::string QuestionTitle;  // Before a purchase. Empty: the usual one.

private:
    void SelectOnPage();
    void OnCardSelected(SceneObject& control);
    void RegardTask(const CardPointer& card, INotificationData& question, NotificationButtons& buttons);
    void OnBuyClicked();
    void OnDisabledBuyClicked();
    void OnAnswer();

    Ref<SwipeListConfig> list;
    Ref<ShopCardViewModel> cardSelection;
    Ref<SceneObject> waitingForResponse;
    bool isWaiting = false;  // For the answer to a purchase.
};

}  // namespace Verantis::Pavilo
