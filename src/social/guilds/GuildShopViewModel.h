#pragma once

#include "cards/Card.h"
#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardViewModel;
class GuildCardList;
class GuildProgressViewModel;

// Sells what makes the guild larger. Its treasury pays.
class GuildShopViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    // What a card is good for: these are the bits of its category.
    enum Category : int { Undefined = 0, Members = 1, Inventory = 2, Reservations = 4 };
    Category CurrentCategory = Undefined;
    static void Open(GuildWindowBase& window, Category category);

    void Setup(GuildWindowBase& baseWindow) override;
    void Bind(Bindings& bind) override;

protected:
    void DeInit() override { pausing = false; }
    void OnTimerTick() override;

private:
    void SetCategory(Category category);
    void OnTabClicked(SceneObject& control);
    void ShowCards();
    void ShowCard();
    void OnPurchase();
    void ShowBought(const VOCard& card);

    bool pausing = false;           // After a purchase.
    std::vector<Ref<Toggle>> tabs;  // In the order of Categories.
    Ref<Label> name, balance, premiumBalance, description;
    Ref<GuildProgressViewModel> progress;
    Ref<GuildCardList> cards;
    Ref<CardViewModel> bigCard;
    Ref<Button> purchaseButton;
};

}  // namespace Verantis::Pavilo
