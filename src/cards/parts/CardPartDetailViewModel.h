#pragma once

#include "cards/CardViewModel.h"

namespace Verantis::Pavilo {

// A part in a small place, for choosing one: what it becomes, and what that is worth.
class CardPartSelectionViewModel : public CardViewModel {
public:
    void Bind(Bindings& bind) override;
    void Refresh() override;

protected:
    bool ShowsPrice() const override { return Card()->Price.Price > 0; }

private:
    Ref<Label> title;
};

// And how many of the parts the player has.
class CardPartDetailViewModel : public CardPartSelectionViewModel {
public:
    void Bind(Bindings& bind) override;
    void Refresh() override;

private:
    Ref<ProgressBarWithText> progressBar;
    Ref<Label> rarity;
};

}  // namespace Verantis::Pavilo
