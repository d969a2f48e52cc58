/*
 * Declares a window that switches between the places of the station and the pairs for one of them.
 * Two lists hold what is shown and what is chosen, and the handlers of the buttons act on the
 * chosen item. Handlers that buy something all go through one purchase member, and the window
 * changes when the news of it arrives.
 */
#pragma once

#include "breeding/BreedingMessages.h"
#include "breeding/BreedingViews.h"
#include "breeding/BreedingWindowAction.h"
#include "store/IPaymentManager.h"
#include "ui/parts/ChoiceList.h"
#include "ui/parts/SwipeList.h"
#include "ui/windows/BaseWindow.h"

namespace Verantis::Pavilo {

// The breeding station: its places with what goes on in them, and the pairs of the zoo that could be next.
class BreedingWindow : public ActionWindow<BreedingWindowAction> {
public:
    WindowMode Mode() const override { return WindowMode::ResourcesUsable; }
    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;
    void Init() override;
    void OnTimerTick() override;
    void OnCloseClicked() override;  // The pairs lead back to the places.

private:
    // Where it begins
    void CloseImmediatly() { ActionWindow::OnCloseClicked(); }
    void CheckRights();
    void HandleWindowAction();
    void ShowOverview(const BreedingSlotModel* selected = nullptr);
    void ShowPairs(const BreedingSlotModel& place);
    void RefreshPairs();
    void RefreshPairsHint();
    void ListPairs(const std::vector<BreedingSelectionData>& found, int page);
    bool IsMissing(const BreedingSelectionData& pair) const;
    void RefreshSlots();
    // Refreshes only the view that is open.
    void OnUpdate();
    void Cheer(const char* icon, const char* text);

    // The places
    void OnBreedingSlotClicked(SceneObject& control);
    // Use this rather than choosing in the list directly, or the details would show another place.
    void SelectSlot(const BreedingSlotModel* slot);
    void UnlockSlot(const BreedingSlotModel& slot);
    void OnUpgradeClicked();
    void OnFodderClicked();
    void OnLairClicked() { ShowInShop(EnclosureObjectType::Lair); }
    void OnWaterholeClicked() { ShowInShop(EnclosureObjectType::Waterhole); }
    void ShowInShop(EnclosureObjectType type);
    void OnInstandFinishClicked();
    void OnInstandSuccessFinishClicked();
    void OnSkipCooldownClicked();

    // The pairs
    void OnAnimalSlotClicked(SceneObject& control);
    // Null or a pair that can't breed clears the choice.
    void UpdateSelectedAnimal(const BreedingSelectionData* animal);
    void OnBreedClicked();
    void OnBackClicked() { ShowOverview(); }

    // Fodder, finishing and skipping all apply to the place chosen here, and do nothing if there
    // is none.
    ChoiceList<ListProvider<BreedingSlotViewModel, BreedingSlotModel>> slots;
    Ref<BreedingSelection> selection;

    ChoiceList<SwipeListContentProvider<BreedingSelectionSlotViewModel, BreedingSelectionData>> animals;
    // The place that the next pair will go into. It is set just while the pairs are shown.
    std::optional<BreedingSlotModel> slotForBreeding;
    SinglePurchase purchase;

    Ref<SceneObject> overview, pairs, noPairs, noPairSelected, animalDetail, cheer;
    Ref<CardViewModel> animalCard;
    Ref<CardImage> partner;
    Ref<AnimalInfoComponent> animalInfo;
    Ref<Image> cheerIcon;
    Ref<Label> pairsHint, breedingDuration, cheerText;
    Ref<CurrencyLabel> breedingPrice, fodderPrice;
    Ref<Button> breedButton;
};

}  // namespace Verantis::Pavilo
