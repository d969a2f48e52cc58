/*
 * Shows one tank as a small entry: SetData chooses the tank, and UpdatePreview brings the marks,
 * the animal and the picture up to date. The marks are set at each refresh, but the layers are
 * loaded only when the tank's type differs from the remembered one. They arrive through callbacks,
 * and clearing the remembered type is how the code asks for another load.
 */
#include "vivarium/VivariumSlotItem.h"

#include <algorithm>

#include "breeding/EnclosureBreedingModule.h"
#include "engine/draw/Renderers.h"
#include "engine/widgets/Containers.h"
#include "engine/widgets/Image.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumAssetsHandler.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumPicture.h"

namespace Verantis::Pavilo {

static const Views<VivariumSlotItem> knownVivariumSlotItem;

void VivariumSlotItem::Bind(Bindings& bind) {
    bind("Background", background)("Animal", animalCloseUp)("Male", maleInfo)("Female", femaleInfo)("Baby", babyInfo);
    bind("Info", infoIcon)("Breeding", breedIcon)("Selected", selectedFrame);
}

void VivariumSlotItem::OnAwake() {
    background->LaidOut.Connect(this, [this] {
        if (layers) FitLayers();
    });
}

void VivariumSlotItem::SetData(const Ref<VivariumDataProvider>& value) {
    // Another tank may have the same type but other layers, so forgetting the type forces a load.
    if (tank != value) vivariumType.clear();
    tank = value;
    UpdatePreview();
}

void VivariumSlotItem::SetSelected(bool selected) { selectedFrame->SetActive(selected); }

void VivariumSlotItem::UpdatePreview() {
    if (!tank) return;
    UpdateGender();
    UpdateNeeds();
    ShowAnimal();
    // The new type is stored before LoadVisuals runs, which builds the names of the sets from it.
    if (std::exchange(vivariumType, tank->VivariumType()) != tank->VivariumType()) LoadVisuals();
}

void VivariumSlotItem::UpdateGender() {
    const auto* container = tank ? tank->Container() : nullptr;
    if (!container) return;
    const auto mark = [](Image& marker, bool isThere) { marker.SetAlpha(isThere ? 1 : 0.3F); };
    mark(*maleInfo, container->HasAdultGender(AnimalGender::Male));
    mark(*femaleInfo, container->HasAdultGender(AnimalGender::Female));
    mark(*babyInfo, container->HasBaby());
}

void VivariumSlotItem::UpdateNeeds() {
    const auto animals = tank ? tank->Animals() : std::vector<VivariumAnimalDataProvider*>();
    const auto allNeed = [&animals](const AnimalNeed* need) {
        return std::ranges::all_of(animals, [need](const auto* animal) { return animal->MayHandleNeed(*need); });
    };
    // One need must suit all animals: if one may handle A and B and the other B and C, B shows the
    // icon; with only A and only C, nothing does. An empty tank is ruled out first, as all_of is
    // true for an empty list.
    infoIcon->SetActive(!animals.empty() && std::ranges::any_of(AnimalNeed::All, allNeed));
}

void VivariumSlotItem::ShowAnimal() {
    const auto animals = tank->Animals();
    const CardPointer card = animals.empty() ? nullptr : animals.front()->Card();
    animalCloseUp->Host().SetActive(card != nullptr);
    if (card) animalCloseUp->SetCard(card);
    const auto* breeding = tank->Owner->GetModule<EnclosureBreedingModule>();
    breedIcon->SetActive(breeding && breeding->IsBreeding());
}

// --- The picture: what doesn't move in the large one

void VivariumSlotItem::LoadVisuals() {
    if (layers) layers->Destroy();
    layers = &background->Host().AddChild("Layers");
    FitLayers();
    const Service<VivariumAssetsHandler> assets;
    for (const GameObjectComponentRef& layer : tank->Components()) {
        // Skin "reef" and type "salt" ask for "reef_salt". The layer's name is copied, because the
        // answer may come after the loop.
        assets->LoadEnclosureLayer(layers.Get(), layer.Skin + "_" + vivariumType, tank->VivariumCategory(),
                                   [this, name = layer.Id](const auto& set) { ShowLayer(name, set); });
    }
}

void VivariumSlotItem::FitLayers() { VivariumPicture::Fit(*layers, background->LocalArea()); }

void VivariumSlotItem::ShowLayer(const std::string& name, const VivariumResourceDataSet& set) {
    if (!tank) return;
    const auto& definitions = tank->SortedLayers();
    const auto layer = std::ranges::find(definitions, name, &LayerElementDefinition::Name);
    // A set with figures but no images isn't lost: it is just not drawn here.
    const bool isLost = layer != definitions.end() && set.Images.empty() && set.Templates.empty();
    if (isLost) vivariumType.clear();  // The next refresh tries again.
    if (set.Images.empty()) return;
    const LayerElementDefinition place = layer == definitions.end() ? LayerElementDefinition{} : *layer;
    SceneObject& object = layers->AddChild(set.Name);
    object.SetLocalPosition({static_cast<float>(place.OffsetX), static_cast<float>(place.OffsetY), 0});
    auto& picture = object.Add<SpriteRenderer>();
    picture.SetSprite(Sprite::Whole(set.Images.front(), {0, 0}));
    // The same shift for each layer keeps their order: depths 1 and 3 become 3 and 5.
    picture.SetSortingOrder(place.Depth + 2);
}

}  // namespace Verantis::Pavilo
