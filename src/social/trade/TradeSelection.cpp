/*
 * Lets the player pick one part to give and one to get, then asks for a partner and hands the wish
 * to the trade manager. Each list filters its parts and raises Changed whenever its choice may
 * differ; TradeSelection answers by checking whether both sides are chosen. Slot has to be set
 * from outside before the trade is started, since it is copied into the wish.
 */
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

void TradePartList::Init() {
    // Listening comes before ShowAll, so a change reported during that call already reaches
    // ShowCards.
    Listen(filter->Changed, &TradePartList::ShowCards);
    filter->ShowAll();
}

void TradePartList::ShowCards() {
    std::vector<CardPointer> found = filter->Filter(owned, "", true);
    emptyState->SetActive(found.empty());
    // The old choice may not be among the parts found now, so it is dropped before the list gets
    // them. The Changed below then lets the trade button follow.
    cards.Choose(nullptr);
    cards.UpdateData(std::move(found));
    Changed();
}

void TradePartList::CardPartSelected(SceneObject& control) {
    cards.Choose(cards.ItemOf(control));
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
    // Sets the button for the state at the start, without waiting for a first change.
    CheckButton();
}

void TradeSelection::CheckButton() { tradeButton->SetUsable(ownCards->Selected() && requestedCards->Selected()); }

void TradeSelection::OnStartTrade() {
    const TradeWish wish{.Offer = ownCards->Selected(), .Request = requestedCards->Selected(), .Slot = Slot};
    // The wish is captured by value, because the answer comes later and the choice in the lists
    // may be another by then.
    const auto ask = [wish](INotification& popup) {
        TradeWish addressed = wish;
        const TradePartner partner = dynamic_cast<ChooseTradePartnerNotification&>(popup).Partner();
        // Without a partner the friend fields keep their defaults, and the offer is addressed to
        // nobody in particular.
        if (partner) {
            addressed.FriendId = partner->Id;
            addressed.FriendName = partner->Name;
        }
        Service<CardPartTradeManager>()->Trade(addressed);
    };
    auto data = std::make_shared<INotificationData>();
    bus->Publish(Popup<ChooseTradePartnerNotification>(this, std::move(data), {{TextButton("alert_button_ok", ask)}}));
}

}  // namespace Verantis::Pavilo
