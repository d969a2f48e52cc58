/*
 * Fills pages with card views and keeps track of the one that is chosen. SetCards, Select and a
 * tap on a card all end in OnSelected, even when the choice is the same as before. An empty list
 * gets one null entry, so that there is a front item to choose, and Choose turns null into no
 * selection. SetCards has to come before Select, which falls back on that front item.
 */
#include "social/guilds/GuildCardList.h"

#include "core/EnumerableExtensions.h"

namespace Verantis::Pavilo {

static const Views<GuildCardList> knownGuildCardList;

void GuildCardList::Bind(Bindings& bind) {
    bind("CardPages", cards)("OnCardSelected", &GuildCardList::OnCardSelected);
    bind.Setting("isGuildCard", isGuildCard).Setting("guildLocked", guildLocked);
    cards.UpdateDelegate = [this](CardViewModel& view, const CardPointer& card, int) {
        view.IsGuildCard = isGuildCard;
        view.GuildLocked = guildLocked;
        view.SetCard(card);
    };
    cards.ResetDelegate = [](CardViewModel& view, int) {
        view.SetCard(nullptr);
        view.SetSelected(false);
    };
}

void GuildCardList::SetCards(std::vector<CardPointer> newCards) {
    // Has to be known before newCards is moved away. If the card is gone, the list goes back to
    // page 0.
    const bool staysSelected = Selected() && FindById(newCards, Selected()->Id);
    if (newCards.empty()) newCards.emplace_back();  // There is a page to be seen all the same.
    cards.UpdateData(std::move(newCards), staysSelected ? cards.CurrentPageIndex() : 0);
    staysSelected ? OnSelected() : Choose(&cards.Items().front());
}

void GuildCardList::Select(int cardId) {
    const CardPointer* card = cards.JumpToItem([&](const CardPointer& each) { return each && each->Id == cardId; });
    if (!card) cards.JumpToPage(0);
    Choose(card ? card : &cards.Items().front());
}

void GuildCardList::OnCardSelected(SceneObject& control) {
    const CardPointer* card = cards.ItemOf(control);
    if (card && *card) Choose(card);
}

void GuildCardList::Choose(const CardPointer* card) {
    cards.Choose(*card ? card : nullptr);
    OnSelected();
}

}  // namespace Verantis::Pavilo
