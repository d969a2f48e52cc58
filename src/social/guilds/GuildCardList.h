#pragma once

#include <vector>

#include "cards/CardViewModel.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

// Pages of cards, one of which is selected. Places without a card stay empty.
class GuildCardList : public ViewModelBehavior {
public:
    // The selected card stays so while it is among them, on the open page; then it is the first one's turn.
    void SetCards(std::vector<CardPointer> cards);
    void Select(int cardId);                                 // On its page. The first one when that card isn't there.
    CardPointer Selected() const { return cards.Chosen(); }  // Null when there are none.
    Event<> OnSelected;                                      // Also by new cards.

    void Bind(Bindings& bind) override;

private:
    void OnCardSelected(SceneObject& control);
    void Choose(const CardPointer* card);

    bool isGuildCard = false;  // See CardViewModel.
    bool guildLocked = false;
    ChoiceList<SwipeListContentProvider<CardViewModel, CardPointer>> cards;
};

}  // namespace Verantis::Pavilo
