#include "social/trade/TradeWindow.h"

#include "cards/MissingBuilding.h"
#include "engine/widgets/Button.h"
#include "park/model/IInstanceManager.h"
#include "park/model/ParkManager.h"
#include "social/trade/TradeMessages.h"
#include "social/trade/TradeSelection.h"
#include "social/trade/TradeSlotSelection.h"

namespace Verantis::Pavilo {

static const Views<TradeWindow> known;

void TradeWindow::Bind(Bindings& bind) {
    bind("PartsTab", partsTab)("OffersTab", offersTab)("SlotsTab", slotsTab);
    bind("PartsOverview", partsOverview)("TradeOffersSelection", offersOverview);
    bind("SlotSelection", slotSelection)("TradeSelection", tradeSelection);
    bind("ShowPartsOverview", &TradeWindow::ShowPartsOverview);
    bind("ShowTradeOffersSelection", &TradeWindow::ShowTradeOffersSelection);
    bind("ShowTradeSlotsOverview", &TradeWindow::ShowTradeSlotsOverview);
}

void TradeWindow::Init() {
    Listen<TradeOfferAcceptedMessage>(&TradeWindow::ShowPartsOverview);
    Listen<TradeOfferInserted>(&TradeWindow::ShowPartsOverview);
    Listen(slotSelection->Chosen, &TradeWindow::ShowTradeSelection);
    ShowPartsOverview();
}

void TradeWindow::ShowPartsOverview() { Show(partsOverview, partsTab); }

void TradeWindow::ShowTradeOffersSelection() {
    Show(offersOverview, offersTab);
    CheckRights();
}

void TradeWindow::ShowTradeSlotsOverview() {
    Show(&slotSelection->Host(), slotsTab);
    CheckRights();
}

void TradeWindow::ShowTradeSelection() {
    tradeSelection->Slot = slotSelection->ChosenSlot();
    Show(&tradeSelection->Host(), slotsTab);
}

void TradeWindow::Show(const Ref<SceneObject>& page, const Ref<Toggle>& tab) {
    tab->SetValue(true);
    for (SceneObject* each :
         {partsOverview.Get(), offersOverview.Get(), &slotSelection->Host(), &tradeSelection->Host()}) {
        each->SetActive(each == page.Get());
    }
}

void TradeWindow::CheckRights() {
    if (Service<IInstanceManager>()->Own().Park->ParkData().CanTrade) return;
    AskForBuilding(*this, BuildingType::Transport, "trade_unlock_feature", [this] { OnCloseClicked(); });
}

}  // namespace Verantis::Pavilo
