#pragma once

#include <string>
#include <vector>

#include "cards/CardImage.h"
#include "ui/ViewModelBehavior.h"
#include "vivarium/VivariumDataProvider.h"

namespace Engine {
class Image;
class Panel;
}  // namespace Engine

namespace Verantis::Pavilo {

struct VivariumResourceDataSet;

// A tank in the list of its house: a small picture of it, who lives there, and whether they need something.
class VivariumSlotItem : public ViewModelBehavior {
public:
    void SetData(const Ref<VivariumDataProvider>& value);
    void SetSelected(bool selected);

    void UpdatePreview();
    void UpdateNeeds();

    void Bind(Bindings& bind) override;

protected:
    void OnAwake() override;

private:
    void UpdateGender();
    void ShowAnimal();
    void LoadVisuals();
    void FitLayers();
    void ShowLayer(const std::string& name, const VivariumResourceDataSet& set);

    Ref<VivariumDataProvider> tank;
    std::string vivariumType;  // For which the pictures were loaded.
    Ref<Panel> background;
    Ref<SceneObject> layers;  // Of the current pictures.
    Ref<CardImage> animalCloseUp;
    Ref<Image> maleInfo, femaleInfo, babyInfo;
    Ref<SceneObject> infoIcon, breedIcon, selectedFrame;
};

}  // namespace Verantis::Pavilo
