#pragma once

#include "social/trade/TradeWindowAction.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

class OffersOverviewViewModel;
class TradeSelection;
class TradeSlotSelection;
struct VOTradeOffer;

// Where parts of cards become cards, and where players trade them. One of four pages is shown: the player's parts,
// what others offer, the player's own offers, and a new one.
class TradeWindow : public ActionWindow<TradeWindowAction> {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;
    // Asks whether to offer the same trade from the player's side.
    void AcceptTradeConfirm(const VOTradeOffer& offer);

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    struct Texts {
        const char *Title, *AdvisorTitle, *AdvisorContent;
    };

    void ShowPartsOverview();
    void ShowPartsAfter(const ViewModelBehavior& page);  // On which the player has traded.
    void ShowTradeOffersSelection();
    void ShowTradeSlotsOverview();
    void ShowTradeSelection();
    void Show(const Ref<SceneObject>& page, const Ref<Toggle>& tab, const Texts& texts);
    void CheckRights();

    Ref<Label> title, advisorTitle, advisorContent;
    Ref<Toggle> partsTab, offersTab, slotsTab;
    Ref<SceneObject> partsOverview;
    Ref<OffersOverviewViewModel> offersOverview;
    Ref<TradeSlotSelection> slotSelection;
    Ref<TradeSelection> tradeSelection;
};

}  // namespace Verantis::Pavilo
