#pragma once

#include <vector>

#include "ui/parts/ListProvider.h"
#include "ui/windows/BaseWindow.h"
#include "vivarium/VivariumButtonManager.h"
#include "vivarium/VivariumPicture.h"
#include "vivarium/VivariumSlotItem.h"
#include "vivarium/VivariumWindowAction.h"

namespace Engine {
class Label;
}

namespace Verantis::Pavilo {

// Inside a vivarium house: its tanks in a list, the chosen one from the side, and what can be done there. The player's
// cards stay in reach, filtered to those that fit.
class VivariumWindow : public ActionWindow<VivariumWindowAction>, public IVivariumView {
public:
    VivariumDataProvider* SelectedEnclosureProvider() const override { return selected.Get(); }
    const SceneObject& TankView() const override { return picture->Space(); }
    Rectangle ViewBounds() const override { return picture->ViewBounds(); }
    CardBar* GetCardBar() const override;

    void UpdateComponents(const std::string& layerName, const std::string& type) override;
    void SortLayers() override { picture->SortLayers(); }
    void DeleteGameObjects() override { picture->Clear(); }
    void InitializeCurrentEnclosure() override;
    void ForceUpdate() override;
    void ForceListUpdate() override;
    void RemoveAnimalVisual(VivariumAnimalDataProvider& animal) override;

    void LoadAnimalPreview(VivariumAnimalDataProvider& animal, bool isActive) override;
    void ShowEnclosureObjectPreview(bool show, const GameEntityPointer& entity) override;
    const SceneObject* CurrentEnclosureObjectPreview() const override { return picture->ObjectPreview(); }

    void SetWindowAction(const std::shared_ptr<BaseWindowAction>& action) override;

    void UpdateNeeds();               // Of all tanks, in the list.
    std::function<void()> WayBack();  // To the same tank, from another window.

    void Bind(Bindings& bind) override;

protected:
    void Init() override;
    void DeInit() override;
    void OnTimerTick() override;

private:
    void ReadTanks();
    void OnSelected(SceneObject& control);
    void Select(VivariumDataProvider& tank);
    void UpdateLabel();
    void ShowHint();
    Task RebuildLater();

    ListProvider<VivariumSlotItem, Ref<VivariumDataProvider>> tanks;
    std::vector<Ref<VivariumDataProvider>> dataProviders;  // By their ids.
    Ref<VivariumDataProvider> selected;
    Ref<VivariumPicture> picture;
    Ref<VivariumButtonManager> buttonManager;
    Ref<Label> titleLabel, freeSpaceLabel;
    Ref<SceneObject> breedSign, emptyHint;
};

class TerrariumWindow : public VivariumWindow {};
class AquariumWindow : public VivariumWindow {};
class AviaryWindow : public VivariumWindow {};

}  // namespace Verantis::Pavilo
