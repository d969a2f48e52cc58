#pragma once

#include "breeding/BreedingSlotModel.h"
#include "breeding/EnclosureBreedingModule.h"
#include "breeding/tasks/BreedingTaskRecords.h"
#include "cards/AnimalSlot.h"
#include "cards/CardViewModel.h"
#include "ui/ViewModelBehavior.h"

namespace Verantis::Pavilo {

class CardImage;
class LockComponent;

std::string TwinsText();  // Empty: babies come alone.

// A place of the station.
class BreedingSlotViewModel : public ViewModelBehavior {
public:
    void SetData(const BreedingSlotModel& model);
    void RefreshTime();
    void SetSelected(bool value);
    void Bind(Bindings& bind) override;

private:
    std::optional<BreedingSlotModel> slot;
    Ref<SceneObject> empty, occupied, locked, selectedSprite;
    Ref<Label> animalName, probValue, time, probGain;
    Ref<CardImage> picture;
    Ref<CurrencyLabel> price;
};

// Something that raises the chance, or has done so already.
class BreedingButton : public ViewModelBehavior {
public:
    struct State {
        std::string Text;
        float Bonus = 0;  // In percent.
        bool IsActive = false;
        bool IsUsable = false;
        std::optional<VOPrice> Price = {};
        CardPointer Card = nullptr;  // That the shop has for it.
    };
    void Show(const State& state);
    void Bind(Bindings& bind) override;

private:
    void ShowLock(const VOCard& card);

    Ref<Button> base;
    Ref<Label> label, bonusLabel;
    Ref<SceneObject> buyIcon, checkIcon;
    Ref<CurrencyLabel> price;
    Ref<LockComponent> lock;
};

// All about what goes on in a place.
class BreedingSelection : public ViewModelBehavior {
public:
    void SetSlot(const BreedingSlotModel* model);  // Null: none is chosen.
    void RefreshTime();                            // And what it costs to skip it.
    void Bind(Bindings& bind) override;

private:
    void ShowChances();
    std::optional<BreedingSlotModel> slot;
    Ref<SceneObject> occupied, empty, progress, activeSection, cooldownSection;
    Ref<CardViewModel> animal;
    Ref<AnimalInfoComponent> animalInfo;
    Ref<Label> hint, time, cooldownTime, finishProb;
    Ref<ProgressBarWithText> chance;
    Ref<BreedingButton> fodder, lair, waterhole, upgrade;
    Ref<SceneObject> successButton;
    Ref<CurrencyLabel> finishPrice, successPrice, skipPrice;
};

// A pair that could be bred.
struct BreedingSelectionData {
    CardPointer Card;
    BreedingState State = BreedingState::Possible;
    int BreedingDuration = 0;  // Minutes.
    float Chance = 0;          // In percent.
    Ref<GameEntity> Enclosure;
    std::optional<VOBreedingSubTask> Wanted;  // What the breeding task still asks for of this species.
    bool IsSame(const BreedingSelectionData& other) const { return Enclosure == other.Enclosure; }
};

class BreedingSelectionSlotViewModel : public AnimalSlot {
public:
    void SetData(const BreedingSelectionData& value);
    void SetSelected(bool value) { selectedSprite->SetActive(value); }
    void Bind(Bindings& bind) override;

private:
    Ref<Label> name, stateText, wantedYoung;
    Ref<SceneObject> selectedSprite, wanted;
};

}  // namespace Verantis::Pavilo
