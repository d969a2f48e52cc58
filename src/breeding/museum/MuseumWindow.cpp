#include "breeding/museum/MuseumWindow.h"

#include "engine/widgets/Button.h"

namespace Verantis::Pavilo {

static const Views<MuseumWindow> known;

class TradeWindow;

void MuseumWindow::Bind(Bindings& bind) {
    bind("ActiveTab", activeTabs)("Overview", overview)("FossilHunt", fossilHunt)("Laboratory", laboratory);
    bind("ShowOverviewView", &MuseumWindow::ShowOverviewView)("ShowFossilHuntView", &MuseumWindow::ShowFossilHuntView);
    bind("ShowLabView", &MuseumWindow::ShowLabView)("ToTradeWindow", &MuseumWindow::ToTradeWindow);
}

void MuseumWindow::ShowTab(size_t index) {
    for (size_t tab = 0; tab < activeTabs.size(); ++tab) activeTabs[tab]->SetValue(tab == index);
    overview->SetActive(index == 0);
    fossilHunt->SetActive(index == 1);
    laboratory->SetActive(index == 2);
}

void MuseumWindow::ToTradeWindow() {
    OnCloseClicked();
    bus->Publish(OpenWindow<TradeWindow>(this));
}

}  // namespace Verantis::Pavilo
