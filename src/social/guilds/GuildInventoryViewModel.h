/*
 * Declares the view of the guild's animals, which is both a bound view model and a page of the
 * guild window that receives its window through Setup.
 */
#pragma once

#include "social/guilds/IGuildWindowViewModel.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardViewModel;
class GuildCardList;

// The animals that the guild holds.
class GuildInventoryViewModel : public ViewModelBehavior, public IGuildWindowViewModel {
public:
    void Setup(GuildWindowBase& baseWindow) override;
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowCard();
    void OnDonateAnimals();
    void OnTrashAnimal();
    void OnUpgrade();

    // Not owned here, and null until Setup has run.
    GuildWindowBase* window = nullptr;
    Ref<GuildCardList> cards;
    Ref<CardViewModel> bigCard;
    Ref<Button> removeButton;
    Ref<ProgressBarWithText> fill;
};

}  // namespace Verantis::Pavilo
