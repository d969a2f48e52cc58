/*
 * Declares the view of a card in a shop, which keeps the shop's entry beside the card and lets its
 * flags change the lock, price and count that CardViewModel shows.
 */
#pragma once

#include "cards/CardViewModel.h"
#include "cards/ShopCard.h"

namespace Verantis::Pavilo {

// A card in a shop.
class ShopCardViewModel : public CardViewModel {
public:
    void SetData(const ShopCard& value);
    const ShopCard& Entry() const { return entry; }
    void Refresh() override;
    void Bind(Bindings& bind) override;

protected:
    // In the library even a card that is still locked looks like any other.
    bool LooksLocked() const override { return Locked() && !entry.InLibrary; }
    VOPrice ShownPrice() const override;
    int ShownCount() const override { return entry.IsGift ? 0 : CardViewModel::ShownCount(); }

private:
    void ShowEventCurrency();
    void ShowFemale();
    void ShowSale();

    ShopCard entry;
    Ref<Widget> inPark, newLabel, eventBackground, sale;
    Ref<Image> eventCurrencyTexture;
    Ref<SceneObject> females;
    Ref<CardImage> female;
};

}  // namespace Verantis::Pavilo
