#include "social/guilds/GuildCardList.h"

#include <algorithm>

namespace Verantis::Pavilo {

static const Views<GuildCardList> knownGuildCardList;

void GuildCardList::Bind(Bindings& bind) {
    bind("CardPages", cards)("OnCardSelected", &GuildCardList::OnCardSelected);
    bind.Setting("isGuildCard", isGuildCard).Setting("guildLocked", guildLocked);
    cards.UpdateDelegate = [this](CardViewModel& view, const CardPointer& card, int) {
        view.IsGuildCard = isGuildCard;
        view.GuildLocked = guildLocked;
        view.SetCard(card);
        view.SetSelected(card && card->Id == selected);
    };
    cards.ResetDelegate = [](CardViewModel& view, int) {
        view.SetCard(nullptr);
        view.SetSelected(false);
    };
}

void GuildCardList::SetCards(std::vector<CardPointer> newCards) {
    if (newCards.empty()) newCards.emplace_back();  // There is a page to be seen all the same.
    const bool staysSelected =
        std::ranges::any_of(newCards, [&](const auto& card) { return card && card->Id == selected; });
    if (!staysSelected) selected = newCards.front() ? newCards.front()->Id : 0;
    cards.UpdateData(std::move(newCards), staysSelected ? cards.CurrentPageIndex() : 0);
    OnSelected();
}

void GuildCardList::Select(int cardId) {
    const CardPointer* card = cards.JumpToItem([&](const CardPointer& each) { return each && each->Id == cardId; });
    if (!card) cards.JumpToPage(0);
    const CardPointer& chosen = card ? *card : cards.Items().front();
    selected = chosen ? chosen->Id : 0;
    ShowSelected();
}

void GuildCardList::OnCardSelected(SceneObject& control) {
    const CardPointer* card = cards.ItemOf(control);
    if (!card || !*card) return;
    selected = (*card)->Id;
    ShowSelected();
}

void GuildCardList::ShowSelected() {
    for (CardViewModel* view : cards.GetComponents()) view->SetSelected(view->Card() && view->Card()->Id == selected);
    OnSelected();
}

CardPointer GuildCardList::Selected() const {
    const auto card =
        std::ranges::find_if(cards.Items(), [&](const auto& each) { return each && each->Id == selected; });
    return card == cards.Items().end() ? nullptr : *card;
}

}  // namespace Verantis::Pavilo
