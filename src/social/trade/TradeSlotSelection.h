#pragma once

#include "social/trade/TradeRecords.h"
#include "ui/ViewModelBehavior.h"
#include "ui/parts/SwipeList.h"

namespace Verantis::Pavilo {

class CardImage;

// A slot of the player: free, with an offer that waits, or resting after one.
class TradeSlotViewModel : public ViewModelBehavior {
public:
    void SetData(const VOTradeSlot& slot);
    void UpdateRemainingTime();
    bool IsOver() const { return slot.IsOver(); }
    void Bind(Bindings& bind) override;

private:
    void ShowOffer();

    VOTradeSlot slot;
    Ref<SceneObject> empty, occupied, cooldown;
    Ref<CardImage> offerCardImage, requestCardImage;
    Ref<Label> tradeType, tradeInfo, cooldownLabel;
    Ref<CurrencyLabel> insertPrice, skipPrice;
};

// The player's slots.
class TradeSlotSelection : public ViewModelBehavior {
public:
    Event<> Chosen;  // A free one, for a new offer.
    const VOTradeSlot& ChosenSlot() const { return chosen; }
    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void OnTimerTick() override;

private:
    void OnSlotsChanged();
    void SlotSelected(SceneObject& control);
    void CancelOffer(SceneObject& control);
    void OnFinishCooldown(SceneObject& control);

    SwipeListContentProvider<TradeSlotViewModel, VOTradeSlot> slots;
    VOTradeSlot chosen;
    int ticksToWait = 0;  // Before it asks again what became of a slot.
};

}  // namespace Verantis::Pavilo
