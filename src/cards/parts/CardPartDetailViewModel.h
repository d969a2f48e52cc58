#pragma once

#include "cards/CardViewModel.h"

namespace Verantis::Pavilo {

// A part card: what it becomes, what that is worth, and how many of the parts the player has.
class CardPartDetailViewModel : public CardViewModel {
public:
    void Bind(Bindings& bind) override;
    void Refresh() override;

protected:
    bool ShowsPrice() const override { return Card()->Price.Price > 0; }

private:
    Ref<ProgressBarWithText> progressBar;
    Ref<Label> rarity;
};

// The same in a small place, for choosing one.
class CardPartSelectionViewModel : public CardViewModel {};

}  // namespace Verantis::Pavilo
