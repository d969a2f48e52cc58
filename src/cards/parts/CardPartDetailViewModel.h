#pragma once

#include "cards/CardViewModel.h"

namespace Engine {
class Label;
}

namespace Verantis::Core {
class ProgressBarWithText;
}

namespace Verantis::Pavilo {

// A part card: what it becomes, and how many of the parts the player has.
class CardPartDetailViewModel : public CardViewModel {
public:
    void Bind(Bindings& bind) override;
    void Refresh() override;

private:
    Ref<ProgressBarWithText> progressBar;
    Ref<Label> rarity;
};

}  // namespace Verantis::Pavilo
