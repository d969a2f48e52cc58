#pragma once

#include <vector>

#include "ui/parts/ChoiceList.h"
#include "ui/windows/BaseWindow.h"
#include "vivarium/IVivariumView.h"
#include "vivarium/VivariumButtonManager.h"
#include "vivarium/VivariumPicture.h"
#include "vivarium/VivariumSlotItem.h"
#include "vivarium/VivariumWindowAction.h"

namespace Engine {
class Label;
}

namespace Verantis::Pavilo {

class CardBar;

// Inside a vivarium house: its tanks in a list, the chosen one from the side, and what can be done there. The player's
// cards stay in reach, filtered to those that fit.
class VivariumWindow : public ActionWindow<VivariumWindowAction>, public IVivariumView {
public:
    VivariumDataProvider* SelectedEnclosureProvider() const override { return tanks.Chosen().Get(); }
    const SceneObject& TankView() const override { return picture->Space(); }
    Rectangle ViewBounds() const override { return picture->ViewBounds(); }
    void LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive) override;
    void ShowEnclosureObjectPreview(bool show, const GameEntityPointer& entity) override;
    const SceneObject* CurrentEnclosureObjectPreview() const override { return picture->ObjectPreview(); }

    void SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) override;

    void UpdateNeeds();  // Of all tanks, in the list.

    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override;
    void OnTimerTick() override;

private:
    CardBar* GetCardBar() const;
    void ReadTanks();
    void RefreshTanks();
    void OnAnimalLeft(VivariumAnimalDataProvider& animal);
    void ShowTank();
    void RefreshList();
    void OnSelected(SceneObject& control);
    void UpdateLabel();
    void ShowHint();
    Task RebuildLater();

    ChoiceList<ListProvider<VivariumSlotItem, Ref<VivariumDataProvider>>> tanks;
    std::vector<Ref<VivariumDataProvider>> dataProviders;  // By their ids.
    Ref<VivariumPicture> picture;
    Ref<VivariumButtonManager> buttonManager;
    Ref<Label> titleLabel, freeSpaceLabel;
    Ref<SceneObject> breedSign, emptyHint;
    Ref<Label> emptyHintText;
};

class TerrariumWindow : public VivariumWindow {};
class AquariumWindow : public VivariumWindow {};
class AviaryWindow : public VivariumWindow {};

}  // namespace Verantis::Pavilo
