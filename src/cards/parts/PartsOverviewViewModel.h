#pragma once

#include "cards/parts/CardPartDetailViewModel.h"
#include "cards/parts/CardPartPayments.h"
#include "ui/parts/ChoiceList.h"

namespace Verantis::Pavilo {

class PartFilter;
struct ToggleWaitingForResponseMessage;

// The parts that the player has, the fullest sets first. A full one becomes the card, the missing parts of others are
// for sale, and what nobody wants goes into the bin.
class PartsOverviewViewModel : public ViewModelBehavior {
public:
    void Bind(Bindings& bind) override;

protected:
    void Init() override;

private:
    void ShowAnew();   // With none selected.
    void ShowCards();  // The player may have selected one already.
    void CardPartSelected(SceneObject& control);
    void CheckButtonsEnabled();

    void RedeemCard();
    void CompleteCard();
    void OnTrashCard();
    void OnCompleted(const PaymentSuccessMessage<CompleteCardPartsResponse>& message);
    void OnWaiting(const ToggleWaitingForResponseMessage& message);
    void OnPurchaseFailed();

    Ref<PartFilter> filter;
    ChoiceList<ListProvider<CardPartDetailViewModel, CardPointer>> cards;
    Ref<Button> redeemButton, completeButton, deleteButton;
    Ref<SceneObject> emptyState;

    bool isWaiting = false;  // For the answer of the back end.
    bool hasRetried = false;
};

}  // namespace Verantis::Pavilo
