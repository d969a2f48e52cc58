#pragma once

#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class TradeSelection;
class TradeSlotSelection;

// Where parts of cards become cards, and where players trade them. One of four pages is shown: the player's parts,
// what others offer, the player's own offers, and a new one.
class TradeWindow : public BaseWindow {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowPartsOverview();
    void ShowTradeOffersSelection();
    void ShowTradeSlotsOverview();
    void ShowTradeSelection();
    void Show(const Ref<SceneObject>& page, const Ref<Toggle>& tab);
    void CheckRights();

    Ref<Toggle> partsTab, offersTab, slotsTab;
    Ref<SceneObject> partsOverview, offersOverview;
    Ref<TradeSlotSelection> slotSelection;
    Ref<TradeSelection> tradeSelection;
};

}  // namespace Verantis::Pavilo
