/*
 * Switches between the three tabs of the museum's window, which are told apart by index alone: 0
 * overview, 1 fossil hunt, 2 laboratory. Opening it also checks that the museum has been built.
 */
#include "breeding/museum/MuseumWindow.h"

#include "cards/MissingBuilding.h"
#include "engine/widgets/Button.h"
#include "engine/widgets/Image.h"
#include "park/model/IInstanceManager.h"

namespace Verantis::Pavilo {

static const Views<MuseumWindow> knownMuseumWindow;

class TradeWindow;

void MuseumWindow::Bind(Bindings& bind) {
    bind("ActiveTab", activeTabs)("Overview", overview)("FossilHunt", fossilHunt)("Laboratory", laboratory);
    bind("Room", room);
    bind("ShowOverviewView", &MuseumWindow::ShowOverviewView)("ShowFossilHuntView", &MuseumWindow::ShowFossilHuntView);
    bind("ShowLabView", &MuseumWindow::ShowLabView)("ToTradeWindow", &MuseumWindow::ToTradeWindow);
}

void MuseumWindow::Init() {
    CheckBuilding();
    ShowOverviewView();
}

void MuseumWindow::CheckBuilding() {
    // Without a finished museum the player is asked for the building, and the window passes along
    // its own closing as the callback.
    if (Service<IInstanceManager>()->Own().Park->HasFinished(BuildingType::Museum)) return;
    AskForBuilding(*this, BuildingType::Museum, "museum_unlock_feature", [this] { OnCloseClicked(); });
}

void MuseumWindow::ShowTab(size_t index) {
    // The toggles have to be bound in the order of the indices. Hunt and overview share one room
    // picture.
    for (size_t tab = 0; tab < activeTabs.size(); ++tab) activeTabs[tab]->SetValue(tab == index);
    overview->SetActive(index == 0);
    fossilHunt->SetActive(index == 1);
    laboratory->SetActive(index == 2);
    room->SetSpriteName(index == 2 ? "museum_laboratory" : "museum_hall");
}

void MuseumWindow::ToTradeWindow() {
    OnCloseClicked();
    bus->Publish(OpenWindow<TradeWindow>(this));
}

}  // namespace Verantis::Pavilo
