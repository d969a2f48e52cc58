#include "vivarium/VivariumDataProvider.h"

#include "core/Logger.h"
#include "engine/base/Contains.h"
#include "park/model/ModuleOf.h"
#include "vivarium/VivariumAnimalDataProvider.h"
#include "vivarium/VivariumEnclosureContainerModul.h"
#include "vivarium/VivariumEnclosureObjectDataProvider.h"

namespace Verantis::Pavilo {

static constexpr const char* BaseViva = "base_viva";

// --- Its looks

void VivariumDataProvider::SetGameObjectDefinition(const GameObjectDefinition& definition) {
    components = definition.Components;
    typeSortedLayers.clear();
    for (const LayerObjectDefinition& set : definition.GetComponent(BaseViva)->Layers) {
        typeSortedLayers[set.Type] = set.InOrder();
    }
    ShowLayersOf(vivariumType);
}

void VivariumDataProvider::ShowLayersOf(const std::string& type) {
    const auto layers = typeSortedLayers.find(type);
    sortedLayers = layers == typeSortedLayers.end() ? Layers() : layers->second;
    if (sortedLayers.empty()) {
        Logger::Log("[Vivarium]" + GameObjectType() + " has no layers for " + type, LogLevel::Warning);
    }
}

void VivariumDataProvider::SetVivariumType(const std::string& type) {
    if (std::exchange(vivariumType, type) != type) ShowLayersOf(type);
}

std::vector<std::string> VivariumDataProvider::LayerNames() const {
    std::vector<std::string> names{BaseViva, "back_viva", "mid_viva"};
    for (std::string& name : MoreLayers()) names.push_back(std::move(name));
    return names;
}

bool VivariumDataProvider::IsVivariumLayer(const std::string& name) const { return Contains(LayerNames(), name); }

std::vector<std::string> TerrariumDataProvider::MoreLayers() const {
    return {"front_terra_lt", "front_terra_rt", "front_terra_b", "pane_terra", "mid_terra"};
}

std::vector<std::string> AquariumDataProvider::MoreLayers() const {
    return {"front_viva", "back_caustics", "bubbles", "caustics_2", "back_viva_2", "be_water_my_friend", "mid_viva_2"};
}

// --- Who is in it

VivariumEnclosureContainerModul* VivariumDataProvider::Container() const {
    return ModuleOf<VivariumEnclosureContainerModul>(Owner);
}

std::vector<VivariumAnimalDataProvider*> VivariumDataProvider::Animals() const {
    const auto* container = Container();
    return container ? container->Animals() : std::vector<VivariumAnimalDataProvider*>();
}

std::vector<VivariumEnclosureObjectDataProvider*> VivariumDataProvider::EnclosureObjects() const {
    const auto* container = Container();
    return container ? container->GetContainedModules<VivariumEnclosureObjectDataProvider>()
                     : std::vector<VivariumEnclosureObjectDataProvider*>();
}

// --- In the window

void VivariumDataProvider::PreInitView() {
    const auto animals = Animals();
    SetVivariumType(animals.empty() ? Normal : animals.front()->VivariumType());
    if (!animals.empty() && !animals.front()->SortedLayers().empty()) sortedLayers = animals.front()->SortedLayers();
    for (VivariumAnimalDataProvider* animal : animals) animal->InitView();
    UpdateVivariumLayers();
    for (VivariumEnclosureObjectDataProvider* object : EnclosureObjects()) object->CheckPlacementPosition();
}

void VivariumDataProvider::UpdateVivariumLayers() {
    if (!Window) return;
    for (const std::string& name : LayerNames()) {
        if (Contains(components, name, &GameObjectComponentRef::Id)) {
            Window->UpdateComponents(name, vivariumType);
        }
    }
    Window->SortLayers();
}

void VivariumDataProvider::ResetEnclosure() {
    SetVivariumType(Normal);
    if (Window) Window->DeleteGameObjects();
}

void VivariumDataProvider::RecreateEnclosure() {
    PreInitView();
    if (Window) Window->InitializeCurrentEnclosure();
}

}  // namespace Verantis::Pavilo
