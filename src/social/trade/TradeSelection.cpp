#include "social/trade/TradeSelection.h"

#include "cards/parts/PartFilter.h"
#include "engine/widgets/Button.h"
#include "social/trade/CardPartTradeManager.h"
#include "social/trade/ChooseTradePartnerNotification.h"
#include "social/trade/TradePayments.h"

namespace Verantis::Pavilo {

static const Views<TradePartList, TradeSelection> knownTradeSelection;

// --- One side

void TradePartList::Bind(Bindings& bind) {
    bind("Filter", filter)("Cards", cards)("EmptyState", emptyState);
    bind("CardPartSelected", &TradePartList::CardPartSelected).Setting("owned", owned);
}

void TradePartList::OnAwake() {
    cards.UpdateDelegate = [this](CardViewModel& tile, const CardPointer& card, int) {
        tile.SetCard(card);
        tile.SetSelected(card == selected);
    };
}

void TradePartList::Init() {
    Listen(filter->Changed, &TradePartList::ShowCards);
    filter->ShowAll();
}

void TradePartList::ShowCards() {
    std::vector<CardPointer> found = filter->Filter(owned, "", true);
    emptyState->SetActive(found.empty());
    selected = nullptr;
    cards.UpdateData(std::move(found));
    Changed();
}

void TradePartList::CardPartSelected(SceneObject& control) {
    const CardPointer* card = cards.ItemOf(control);
    if (!card) return;
    selected = *card;
    for (CardViewModel* tile : cards.GetComponents()) tile->SetSelected(tile->Card() == selected);
    Changed();
}

// --- Both

void TradeSelection::Bind(Bindings& bind) {
    bind("OwnCards", ownCards)("RequestedCards", requestedCards)("TradeButton", tradeButton);
    bind("OnStartTrade", &TradeSelection::OnStartTrade);
}

void TradeSelection::Init() {
    Listen(ownCards->Changed, &TradeSelection::CheckButton);
    Listen(requestedCards->Changed, &TradeSelection::CheckButton);
    CheckButton();
}

void TradeSelection::CheckButton() { tradeButton->SetUsable(ownCards->Selected() && requestedCards->Selected()); }

void TradeSelection::OnStartTrade() {
    auto data = std::make_shared<ChooseTradePartnerNotificationData>();
    const TradeWish wish{.Offer = ownCards->Selected(), .Request = requestedCards->Selected(), .Slot = Slot};
    const auto ask = [wish, partner = data.get()](auto&) {
        TradeWish addressed = wish;
        if (partner->Partner) addressed.FriendId = partner->Partner->Id;
        Service<CardPartTradeManager>()->Trade(addressed);
    };
    bus->Publish(Popup<ChooseTradePartnerNotification>(this, data, {{TextButton("alert_button_ok", ask)}}));
}

}  // namespace Verantis::Pavilo
