/*
 * Decides how a tank looks and lists who is in it. The definition fills a table of layers by type,
 * and the current type picks the row that SortedLayers hands out. PreInitView takes that type from
 * the first animal, then lets animals and things settle. The residents are looked up through the
 * owner's container at each call, and without a container the lists are empty.
 */
#include "vivarium/VivariumDataProvider.h"

#include "core/Logger.h"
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
    // SetVivariumType does nothing while the type stays the same, so a fresh table has to be
    // applied to the current type here.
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
    // The exchange stores the new type and returns the old one, so layers are chosen anew only on
    // a real change.
    if (std::exchange(vivariumType, type) != type) ShowLayersOf(type);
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
    // Has to follow SetVivariumType, which replaces sortedLayers when the type changes and would
    // overwrite the animal's own layers.
    if (!animals.empty() && !animals.front()->SortedLayers().empty()) sortedLayers = animals.front()->SortedLayers();
    for (VivariumAnimalDataProvider* animal : animals) animal->InitView();
    for (VivariumEnclosureObjectDataProvider* object : EnclosureObjects()) object->CheckPlacementPosition();
}

}  // namespace Verantis::Pavilo
