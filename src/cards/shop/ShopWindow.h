#pragma once

#include "cards/shop/CardShopWindow.h"

namespace Verantis::Pavilo {

class CardFilterList;

// Sells cards by their kinds, and shows those that the player has.
class ShopWindow : public CardShopWindow {
public:
    // "library" shows the player's own cards.
    std::shared_ptr<BaseWindowAction> ActionFor(const std::string& words) const override;
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override;
    std::vector<ShopCard> FindCards() override;
    std::shared_ptr<IPaymentRequest> MakePurchase(const CardPointer& card, int amount) override;
    void BuyLocked(const CardPointer& card) override;
    void PlaceSelected() override;
    void UpdateButtonsEnabled() override;
    void OnCardChanged(const UserCardChangedMessage& message) override;

private:
    // What is listed
    void ShowCardsAnew();
    bool BringsEventMoney(const VOCard& card) const;
    void Preselect(const CardFilter& wanted, int cardId);
    void SelectMainTab(SceneObject& control);
    void ShowTabs(const SceneObject& shown);
    void FilterCards(SceneObject& control);
    void ShowUserLibraryCards();
    void ShowSearchResults();
    void OnSearchSubmit();
    void ShowCollectionProgress();
    void SetupEventDecoButton();

    // What is done with a card
    void ShowUnlocking();
    void BuyCollected();
    void OnUnlockClicked();
    void OnDisabledUnlockClicked();
    void OnSellClicked();
    void OnDisabledPlaceClicked();
    void OnDisabledSellClicked();
    void Explain(const std::string& text);
    void CelebratePurchase(const VOCard& card, int amount);

    Ref<Label> title;
    std::vector<Ref<Toggle>> mainTabs;      // Each has the categories of its kind below it:
    std::vector<Ref<CardFilterList>> tabs;  // in the same order.
    Ref<Toggle> buttonStorage;
    Ref<CardFilterList> libraryFilters;
    Ref<SceneObject> eventDecoTab;
    Ref<Image> eventDecoSprite;
    Ref<TextInput> searchField;
    Ref<ProgressBarWithText> progressBar;
    Ref<Button> buttonPlace, buttonSell, buttonUnlock;
    Ref<CurrencyLabel> unlockPrice;

    CardFilter filter;
    bool libraryActive = false;
    std::string searched;                   // Empty: nothing.
    Ref<Toggle> preselected, chosenBefore;  // Where others have led to, and where the player was.

    CardPointer collectedCard;  // Of quick clicks, which are one purchase.
    int collectedClicks = 0;
};

}  // namespace Verantis::Pavilo
